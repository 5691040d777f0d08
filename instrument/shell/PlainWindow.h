/*
 * Draws the processor's name in white, centred on a dark editor of 600 by 360.
 */
#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

namespace fennik
{

/** Shows the instrument's name. */
class PlainWindow : public juce::AudioProcessorEditor
{
public:
    explicit PlainWindow (juce::AudioProcessor& owner) : AudioProcessorEditor (owner) { setSize (600, 360); }

    void paint (juce::Graphics& g) override
    {
        g.fillAll (juce::Colour (0xff20242a));
        g.setColour (juce::Colours::white);
        g.setFont (48.0f);
        // The name is asked for at each paint, so a repaint shows a changed one.
        g.drawText (processor.getName(), getLocalBounds(), juce::Justification::centred);
    }
};

} // namespace fennik
