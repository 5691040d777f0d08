#pragma once

#include <juce_data_structures/juce_data_structures.h>

namespace corvane
{

/** An effect's settings, in a file of the form that juce::PropertiesFile has. A change is in the file at once: the host may crash, or
    be killed. Without a file they last as long as the effect.
*/
class SettingsFile : public juce::PropertySet, public juce::ChangeBroadcaster
{
public:
    explicit SettingsFile (const juce::File&);

private:
    void propertyChanged() override;

    const juce::File file;
};

} // namespace corvane
