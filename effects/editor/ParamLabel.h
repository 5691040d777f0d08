/*
 * Sets up a juce::Label with the shared text font and a chosen justification.
 */
#pragma once

#include "TextFont.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** The name beside a control. */
class ParamLabel : public juce::Label
{
public:
    explicit ParamLabel (const juce::String& text, juce::Justification side = juce::Justification::centred)
        : Label ({}, text)
    {
        setFont (getTextFont());
        setJustificationType (side);
        // Presses and hovering go through to whatever lies beneath the label.
        setInterceptsMouseClicks (false, false);
    }
};

} // namespace corvane
