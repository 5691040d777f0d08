#pragma once

#include "MultiSampleSet.h"

#include <juce_audio_formats/juce_audio_formats.h>

namespace fennik
{

enum class LoadError
{
    none = 0,
    notFound = 1,   ///< no such file
    notReadable = 2 ///< a file of no kind that we know, or a damaged one
};

/** Opens a sample or set, plain or from a scrambled container. Null for what isn't a regular file or can't be read. */
std::unique_ptr<juce::InputStream> openSampleFile (const juce::File&);

/** Reads 16-bit words as samples. What the stream lacks stays as it was; false when it doesn't reach the offset. */
bool decodeWords (juce::InputStream&, juce::int64 byteOffset, float* samples, size_t numSamples);

/** Reads single samples. The audio of the same place in the same file is held once for the whole process. */
class SampleManager
{
public:
    SampleManager();

    Ostrake::Reference<Sample> loadSample (const juce::File&, LoadError&);

    /** The sample of a zone whose audio lies inside the set's own file. */
    Ostrake::Reference<Sample> loadSampleFromSet (const juce::File& set, const Zone&, LoadError&);

    /** Such as "*.wav;*.aif". */
    juce::String getPatternList() const;

private:
    Ostrake::Reference<Sample> readImage (const juce::File&, juce::int64 byteOffset, LoadError&);
    static Ostrake::Reference<Sample> readWords (const juce::File&, const Zone&, LoadError&);

    juce::AudioFormatManager formats;
};

} // namespace fennik
