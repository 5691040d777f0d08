#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** Shows a value beside the hand that changes it. */
class ValueBubble : public juce::Component
{
public:
    /** Lies in front of everything else in the component's window. */
    explicit ValueBubble (juce::Component& owner);

    enum class Side { above, right };

    /** `target` lies within the owner. */
    void show (const juce::String& text, juce::Rectangle<int> target, Side);

private:
    void paint (juce::Graphics&) override;

    juce::Component& owner;
};

} // namespace corvane
