#pragma once

#include "MultiSample.h"
#include "SampleManager.h"

namespace fennik
{

/** Loads whatever a sample source can play: a single sample, or a set of them. One serves the whole process:
    juce::SharedResourcePointer<MultiSampleManager>. Any thread but the audio thread may load, several at once.
*/
class MultiSampleManager
{
public:
    MultiSampleManager();

    /** Told the share that is done, from 0 to 1, again and again on the loading thread. Answers false to give the loading up. */
    using Progress = std::function<bool (float done)>;

    /** A set's path may go on with the name of one of its groups: "/library/bank.sf2/Glass Pad" loads that preset alone.
        Null with an error when nothing can be played. All files of one instrument share what they may take for packed silence.
    */
    std::unique_ptr<MultiSample> loadMultiSample (const juce::File&, LoadError&, PackedSilence&, const Progress& = {});
    std::unique_ptr<MultiSample> loadMultiSample (const juce::File&, LoadError&, const Progress& = {});

    /** The names of a bank's presets, in the order of their numbers. None for other files. */
    juce::StringArray getPresetNames (const juce::File&, juce::String ZoneGroup::* kind = &ZoneGroup::name) const;

    /** The names of all files that can be loaded, such as "*.exs;*.sf2". */
    juce::String getWildcardForAllFormats() const;

private:
    std::unique_ptr<MultiSample> loadSampleSet (const juce::File&, const juce::String& groupName, LoadError&, PackedSilence&, const Progress&) const;

    const std::vector<std::unique_ptr<const MultiSampleFormat>> formats;
};

} // namespace fennik
