/*
 * Builds and lays out the reverb's window. The columns table drives both passes: the constructor
 * makes a knob and two sliders for each column, and resized() places them from left to right.
 * Responses arrive through the callback of wave, which hands the same one to both plots. From top
 * to bottom the middle shows waterfall, controls and tail, with the meters at the sides.
 */
#include "HalvaneEditor.h"

namespace corvane
{

using Effect = ReverbAudioProcessor;

struct Column
{
    int knob, upperSlider, lowerSlider;
};

constexpr Column columns[] { { Effect::decay, Effect::predelay, Effect::size },
                             { Effect::damping, Effect::bandwidth, Effect::density },
                             { Effect::mix, Effect::earlyLate, Effect::gain } };

ReverbAudioProcessorEditor::ReverbAudioProcessorEditor (ReverbAudioProcessor& p)
    : CorvaneAudioProcessorEditor (p),
      inputMeters (*this, p.inputLevels, p.getMainBusNumInputChannels(), LevelMeters::ScaleSide::right),
      outputMeters (*this, p.outputLevels, p.getMainBusNumOutputChannels(), LevelMeters::ScaleSide::left),
      wave (p, [this] (auto response)
      {
          waterfall.setResponse (response);
          tail.setResponse (response);
      })
{
    for (auto& column : columns)
    {
        addRotaryControl (column.knob);
        addLinearControl (column.upperSlider);
        addLinearControl (column.lowerSlider);
    }

    addAndMakeVisible (waterfall);
    addAndMakeVisible (tail);
    // setSize() calls resized(), which needs the controls that the loop has made, so it comes
    // last.
    setSize (1013, 418);
}

void ReverbAudioProcessorEditor::resized()
{
    CorvaneAudioProcessorEditor::resized();
    clearLines();

    constexpr auto meterStripWidth = 70, margin = 10, controlHeight = 142, tailHeight = 50, knobWidth = 98, knobSize = 60;

    auto area = getContentBounds();
    inputMeters.setBounds (area.removeFromLeft (meterStripWidth).withTrimmedLeft (margin).withWidth (inputMeters.getWidth()));
    auto outputStrip = area.removeFromRight (meterStripWidth).withTrimmedRight (margin);
    outputMeters.setBounds (outputStrip.removeFromRight (outputMeters.getWidth()));
    addFaintLine (area.withWidth (1));
    addFaintLine (area.withX (area.getRight() - 1).withWidth (1));

    tail.setBounds (area.removeFromBottom (tailHeight));
    addFaintLine (area.removeFromBottom (1));
    // The divider above the tail took one pixel, so the controls get 141 and both together 142.
    auto controlArea = area.removeFromBottom (controlHeight - 1);
    addFaintLine (controlArea.withHeight (1));
    waterfall.setBounds (area);

    // A remainder of the division stays free at the right.
    const auto columnWidth = controlArea.getWidth() / (int) std::size (columns);

    for (auto& column : columns)
    {
        auto cell = controlArea.removeFromLeft (columnWidth);

        // The address tells the first column, which gets no divider; this needs the loop to go by
        // reference.
        if (&column != columns)
            addFaintLine (cell.withWidth (1));

        layoutControl (column.knob, cell.removeFromLeft (knobWidth), knobSize);
        offsetLabelAndReadout (*getControlForParameter (column.knob), 10, 6);
        cell.removeFromRight (20);
        layoutControl (column.upperSlider, cell.removeFromTop (cell.getHeight() / 2));
        // Of 141 pixels the upper slider took 70, so 71 are left here.
        layoutControl (column.lowerSlider, cell);
    }
}

juce::AudioProcessorEditor* ReverbAudioProcessor::createEditor()
{
    return new ReverbAudioProcessorEditor (*this);
}

} // namespace corvane
