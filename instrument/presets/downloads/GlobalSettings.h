#pragma once

#include <juce_data_structures/juce_data_structures.h>

#include <functional>

namespace corvane_utilities
{

/** A few texts in a file that all instances in all processes share. Each change reads the file anew, so that nobody's is lost, and
    what others change is noticed within a second. Message thread.
*/
class GlobalSettings : public juce::ChangeBroadcaster, private juce::Timer
{
public:
    explicit GlobalSettings (juce::File);

    juce::String getValue (const juce::Identifier& name) const    { return state[name].toString(); }

    /** Makes the new text of the newest one. False when the file can't be written; the change then counts in this process alone. */
    bool change (const juce::Identifier& name, const std::function<juce::String (const juce::String&)>&);
    bool setValue (const juce::Identifier& name, const juce::String& text);

private:
    void read();
    juce::String getSignature() const;
    void timerCallback() override;

    const juce::File file;
    juce::ValueTree state { "SETTINGS" };
    juce::String signature; ///< changes with the file
};

} // namespace corvane_utilities
