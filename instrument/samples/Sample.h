#pragma once

#include "SampleData.h"
#include "instrument/dsp/ReferenceCountedObject.h"

namespace fennik
{

struct SampleLoop
{
    bool isActive = false;
    int count = 0;                  ///< how often playback jumps back before it moves on to the next loop; 0: for ever
    double start = 0.0, end = 0.0;  ///< in frames; playback jumps back when it reaches the end
};

/** One playable recording: its audio, pitch and loops. Loaders fill it in; from then on it is only read.

    Whoever plays it holds a reference. The last one may be dropped on the audio thread: the sample is then put aside, and
    freeUnused() deletes it later on another thread.
*/
class Sample final : public Ostrake::ReferenceCountedObject
{
public:
    static constexpr float unknownNote = -1000.0f; ///< further down than any tuning reaches

    /** Audio that others may play too, each from a frame of its own. */
    struct Channel
    {
        std::shared_ptr<const SampleData> data;
        int index;              ///< in the data
        juce::int64 firstFrame;
    };

    Sample (juce::String pathOfFile, std::vector<Channel>, juce::int64 lengthInSamples);

    /** Plays all of the data. */
    Sample (juce::String pathOfFile, const std::shared_ptr<const SampleData>&);

    /** Deletes what nobody holds any more. Not for the audio thread. */
    static void freeUnused();

    int getNumChannels() const noexcept    { return (int) channels.size(); }
    juce::int64 getLengthInSamples() const noexcept    { return length; }

    /** Frame 0 of a channel. As many frames before the first and behind the last as the data guards can be read, too. */
    const float* getReadPointer (int channel) const noexcept
    {
        const auto& c = channels[(size_t) channel];
        return c.data->getReadPointer (c.index) + c.firstFrame;
    }

    const juce::String path;
    float sampleRate = 44100.0f;
    float rootNote = unknownNote;   ///< the MIDI note that plays the recording at its own pitch, with fractions
    float gain = 1.0f;
    juce::int64 start, end;         ///< the part that plays, in frames; all of it unless a loader says otherwise
    std::vector<SampleLoop> loops;  ///< in playing order

private:
    void lastReferenceDropped() override;

    const std::vector<Channel> channels;
    const juce::int64 length;
    Sample* nextUnused = nullptr;
};

} // namespace fennik
