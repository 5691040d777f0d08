#pragma once

#include "Sample.h"

#include <optional>

namespace fennik
{

/** One sample of a set, placed on keys and velocities. */
struct Zone
{
    /** Where the audio is. */
    enum class Source
    {
        file,      ///< a sample file of its own, at `path`
        imageInSet, ///< a whole sample file inside the set's own file
        wordsInSet  ///< bare 16-bit words inside the set's own file
    };

    Source source = Source::file;
    juce::String path, relativePath; ///< as the set has them; the file may lie elsewhere by now
    juce::int64 byteOffset = 0, byteCount = 0;
    std::optional<juce::int64> rightByteOffset; ///< of the second channel's words
    float sampleRate = 44100.0f;                ///< of words

    int lowKey = 0, highKey = 127;
    int lowVelocity = 1, highVelocity = 127;

    /** What the set says about pitch, level and loops; without it, the sample file's own data counts. */
    struct Playback
    {
        float rootNote = Sample::unknownNote;
        float gain = 1.0f;
        juce::int64 start = 0, end = 0; ///< in frames; crossed or equal: all of the sample
        std::vector<SampleLoop> loops;
    };

    std::optional<Playback> playback;
    float fallbackRootNote = Sample::unknownNote; ///< for sample files that don't know theirs
    float weight = 0.0f;        ///< among a bank's zones that lie over one another
    bool hasFixedPitch = false; ///< plays its only key at the recording's own pitch
};

/** A program, group or preset. */
struct ZoneGroup
{
    juce::String name;
    std::vector<Zone> zones; ///< later ones lie on top
    int presetNumber = 0; ///< among those of a bank
    juce::String formerName {}; ///< of a bank's preset, in older projects
};

struct MultiSampleSet
{
    std::vector<ZoneGroup> groups;
    bool isBank = false; ///< The groups are instruments of their own, and not parts of one. Their names may stand in paths.
};

/** Knows one kind of multisample file by its content, whatever the file is called. */
class MultiSampleFormat
{
public:
    virtual ~MultiSampleFormat() = default;

    /** With their points, such as ".exs". */
    virtual juce::StringArray getFileExtensions() const = 0;

    /** Reads from the stream's start. Nothing when the content is of another kind, damaged or empty. */
    virtual std::optional<MultiSampleSet> read (juce::InputStream&) const = 0;
};

} // namespace fennik
