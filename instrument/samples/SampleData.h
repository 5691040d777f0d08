#pragma once

#include <juce_core/juce_core.h>

#include <functional>
#include <memory>
#include <vector>

namespace fennik
{

/** The audio of a sample as floats, with silence on both sides, so that an interpolator may read a little beyond the ends. */
class SampleData
{
public:
    static constexpr int guardFrames = 32;
    static constexpr int mostChannels = 2; ///< nothing plays more

    SampleData (int numChannels, juce::int64 numFrames);

    int getNumChannels() const noexcept    { return (int) channels.size(); }
    juce::int64 getLengthInSamples() const noexcept    { return length; }

    /** Keeps the frames that are there; new ones are silent. */
    void setLength (juce::int64 numFrames);

    /** Gives back memory that was taken for a greater length. */
    void freeUnused();

    /** Frame 0 of a channel; frames -guardFrames to length + guardFrames - 1 can be read. */
    const float* getReadPointer (int channel) const noexcept    { return channels[(size_t) channel].data() + guardFrames; }
    float* getWritePointer (int channel) noexcept    { return channels[(size_t) channel].data() + guardFrames; }

    juce::int64 bytesOfSilence = 0; ///< memory beyond what audio packed like this usually takes

private:
    juce::int64 length = 0;
    std::vector<std::vector<float>> channels;
};

/** Hands out the data that belongs to a key, and has it read when nobody in this process holds it yet. Two threads that want
    the same data at the same time read it once. Nothing is remembered when the reading fails.
*/
std::shared_ptr<const SampleData> findOrReadSampleData (const juce::String& key, const std::function<std::unique_ptr<SampleData>()>& read);

} // namespace fennik
