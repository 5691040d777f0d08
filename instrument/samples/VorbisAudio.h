#pragma once

#include "SoundFile.h"

namespace fennik
{

/** The Ogg stream in a WAV file, as far as it is whole. */
struct VorbisStream
{
    juce::int64 numFrames, numBytes; ///< as the stream itself has them
};

/** Nothing when decoding the stream would take more memory than any good one needs. */
std::optional<VorbisStream> findVorbisStream (juce::InputStream&, const SoundFile&);

/** The first two channels. Null when there is no audio, when there are more frames than that, and when it was given up. */
std::unique_ptr<SampleData> readVorbisAudio (juce::InputStream&, juce::int64 byteOffset, const VorbisStream&, juce::int64 mostFrames, const LoadLimits::GoOn&);

} // namespace fennik
