#pragma once

#include "platform/controls/FineSlider.h"
#include "ParamLabel.h"
#include "ParamReadout.h"

namespace corvane
{

/** A low cut and a high cut on one slider with two thumbs, under a caption and both values. */
class LowHiCutSlider : public juce::Component
{
public:
    LowHiCutSlider (const juce::String& caption, CorvaneAudioProcessor&, int lowCutParameter, int highCutParameter);

private:
    void resized() override;
    void showValues();
    void applyThumbs();

    BoundParameter lowCut, highCut;
    FineSlider slider { juce::Slider::TwoValueHorizontal };
    ParamLabel label;
    ParamReadout lowReadout, highReadout;
};

} // namespace corvane
