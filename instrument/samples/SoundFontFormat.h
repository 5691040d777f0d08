#pragma once

#include "MultiSampleSet.h"

namespace fennik
{

/** SoundFont 2 banks. Each preset becomes a group; the audio stays in the file as 16-bit words. */
class SoundFontFormat : public MultiSampleFormat
{
public:
    juce::StringArray getFileExtensions() const override    { return { ".sf2" }; }
    std::optional<MultiSampleSet> read (juce::InputStream&) const override;
};

} // namespace fennik
