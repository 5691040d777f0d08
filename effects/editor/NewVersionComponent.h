#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** A call-out under the version number that offers the newer one. A press anywhere else closes it. */
class NewVersionComponent : public juce::Component
{
public:
    /** Points at a place in `window`. Without an address there is no button. */
    NewVersionComponent (const juce::String& version, const juce::String& downloadAddress,
                         juce::Component& window, juce::Point<int> target);
    ~NewVersionComponent() override;

private:
    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;

    juce::String text;
    const SafePointer<juce::Component> window;
    juce::Path outline;
    juce::TextButton updateButton { "Update" };
};

} // namespace corvane
