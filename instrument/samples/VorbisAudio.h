#pragma once

#include "SoundFile.h"

namespace fennik
{

/** How many frames the Ogg stream in a WAV file says it has. */
juce::int64 getNumVorbisFrames (juce::InputStream&, const SoundFile&);

/** The first two channels. Null when there is no audio, when there are more frames than that, and when it was given up. */
std::unique_ptr<SampleData> readVorbisAudio (juce::InputStream&, const SoundFile&, juce::int64 mostFrames, const LoadLimits::GoOn&);

} // namespace fennik
