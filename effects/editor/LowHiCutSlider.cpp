#include "LowHiCutSlider.h"

namespace corvane
{

LowHiCutSlider::LowHiCutSlider (const juce::String& caption, CorvaneAudioProcessor& processor, int lowCutParameter,
                                int highCutParameter)
    : lowCut (processor, lowCutParameter, [this] { showValues(); }),
      highCut (processor, highCutParameter, [this] { showValues(); }),
      label (caption), lowReadout (processor, lowCutParameter, juce::Justification::centredLeft),
      highReadout (processor, highCutParameter, juce::Justification::centredRight)
{
    slider.setRange (0.0, 1.0);
    slider.setSkewFactor (lowCut.range.skew); // on top of the range's own: low frequencies get half of the way
    // The slider tells its last movement only after the drag has ended.
    slider.onValueChange = [this]
    {
        if (slider.isMouseButtonDown())
            applyThumbs();
    };
    slider.onDragEnd = [this]
    {
        applyThumbs();
        lowCut.endGesture();
        highCut.endGesture();
    };
    showValues();

    for (auto* child : std::initializer_list<juce::Component*> { &slider, &label, &lowReadout, &highReadout })
        addAndMakeVisible (child);
}

void LowHiCutSlider::showValues()
{
    slider.setMinAndMaxValues (lowCut.getNormalised(), highCut.getNormalised(), juce::dontSendNotification);
}

void LowHiCutSlider::applyThumbs()
{
    // The other thumb stays out of the host's automation unless this one pushes it.
    const auto apply = [] (BoundParameter& parameter, double thumb)
    {
        if ((float) thumb != parameter.getNormalised())
            parameter.setNormalisedWithinGesture ((float) thumb);
    };

    apply (lowCut, slider.getMinValue());
    apply (highCut, slider.getMaxValue());
}

void LowHiCutSlider::resized()
{
    slider.setBounds (getLocalBounds().removeFromBottom (getHeight() / 2).reduced (3));

    auto row = slider.getBounds().withHeight (20).translated (0, -25).reduced (5, 0);
    label.setBounds (row);
    lowReadout.setBounds (row.removeFromLeft (row.getWidth() / 3));
    highReadout.setBounds (row.removeFromRight (row.getWidth() / 2));
}

} // namespace corvane
