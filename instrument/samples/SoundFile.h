#pragma once

#include "LoadLimits.h"
#include "Sample.h"

#include <optional>

namespace fennik
{

/** What a WAV or AIFF file says of its audio. All of it lies within the file, whatever the headers claim. */
struct SoundFile
{
    enum class Coding
    {
        integers,
        floats,
        vorbis ///< an Ogg stream
    };

    Coding coding = Coding::integers;
    bool isBigEndian = false;
    int bytesPerSample = 0, numChannels = 0;
    double sampleRate = 0.0;
    juce::int64 byteOffset = 0, numBytes = 0; ///< where the audio is

    float rootNote = Sample::unknownNote;
    std::vector<SampleLoop> loops;

    juce::int64 getNumFrames() const;
};

/** Nothing for other files, and for those without audio that can be played. */
std::optional<SoundFile> readSoundFile (juce::InputStream&);

/** The first two channels of the audio. Null when it was given up. */
std::unique_ptr<SampleData> readPlainAudio (juce::InputStream&, const SoundFile&, const LoadLimits::GoOn&);

/** What no recording reaches was damaged, and comes down to where no ear and no loudspeaker suffers. */
float withoutDamage (float sample) noexcept;

} // namespace fennik
