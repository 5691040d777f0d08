/*
 * Paints a filled strip with one centred line of text, looking up both colours on each paint.
 */
#pragma once

#include "PluginLookAndFeel.h"

namespace corvane
{

/** The heading above a group of controls. */
class SectionLabel : public juce::Component
{
public:
    // The text is kept as the component's name, which paint() reads back.
    explicit SectionLabel (const juce::String& text) : Component (text) { setInterceptsMouseClicks (false, false); }

    void paint (juce::Graphics& g) override
    {
        g.fillAll (findColour (PluginLookAndFeel::sectionFillColourId));
        g.setColour (findColour (PluginLookAndFeel::textColourId));
        g.setFont (22.0f);
        g.drawFittedText (getName(), getLocalBounds(), juce::Justification::centred, 1);
    }
};

} // namespace corvane
