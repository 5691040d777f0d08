#pragma once

#include "instrument/samples/MultiSampleManager.h"

#include <map>

namespace fennik
{

/** The menus in which one chooses among the presets of a bank that an oscillator plays. Their first entry is the whole bank. */
class SamplePresets
{
public:
    /** The entry with this number, for the sample at a stored path. Empty beyond the last one. */
    juce::String getText (const juce::String& samplePath, int number);

    /** The entry that a stored path plays. */
    int getNumber (const juce::String& samplePath);

    /** Where the entry is to be found. */
    juce::String getPath (const juce::String& samplePath, int number);

    /** Banks that were missing may be there again. */
    void lookAgain();

private:
    struct Bank
    {
        juce::String path;
        juce::StringArray presets, formerNames;
    };

    /** Reads each bank once. */
    const Bank& getBank (const juce::String& samplePath);

    juce::SharedResourcePointer<MultiSampleManager> manager;
    std::map<juce::String, Bank> banks; ///< by the paths that lead to them
};

} // namespace fennik
