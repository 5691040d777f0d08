/*
 * Joins two mono processors into one stereo object. Settings, notes and resets go to both units
 * through forBoth, while process gives channel 0 to the left unit and channel 1 to the right. The
 * units exchange no samples here, so the two channels stay independent.
 */
#pragma once

#include "AudioObject.h"

#include <memory>

namespace fennik
{

/** Two units for one channel each, which are set alike and process a stereo signal. */
class StereoAudioObject final : public AudioObject
{
public:
    StereoAudioObject (std::unique_ptr<AudioObject> leftUnit, std::unique_ptr<AudioObject> rightUnit)
        : left (std::move (leftUnit)), right (std::move (rightUnit))
    {
        numOutputChannels = 2;
    }

    // Ignored: with one unit for each side, the number of outputs stays at the 2 set in the
    // constructor.
    void setNumOutputChannels (std::size_t) override {}
    // The left unit answers for both, which is right as long as both are of the same kind.
    bool wantsNoteEvents() const override { return left->wantsNoteEvents(); }

    void prepare (std::size_t newBlockSize, float newSampleRate) override
    {
        AudioObject::prepare (newBlockSize, newSampleRate);
        forBoth ([&] (AudioObject& unit) { unit.prepare (newBlockSize, newSampleRate); });
    }

    void reset() override
    {
        forBoth ([] (AudioObject& unit) { unit.reset(); });
    }

    void setParameter (std::size_t index, float value) override
    {
        forBoth ([&] (AudioObject& unit) { unit.setParameter (index, value); });
    }

    void setParameterFrom0to1 (std::size_t index, float normalised) override
    {
        forBoth ([&] (AudioObject& unit) { unit.setParameterFrom0to1 (index, normalised); });
    }

    void noteOn (std::int64_t source, int channel, int note, int retrigger, int tag, float pitchOffset, float velocity) override
    {
        forBoth ([&] (AudioObject& unit) { unit.noteOn (source, channel, note, retrigger, tag, pitchOffset, velocity); });
    }

    void noteOff (std::int64_t source, int channel, int note, int tag, float releaseVelocity) override
    {
        forBoth ([&] (AudioObject& unit) { unit.noteOff (source, channel, note, tag, releaseVelocity); });
    }

    void process (const float* const* in, float* const* out, std::size_t numSamples) override
    {
        // Two channels are read and written without a check, so both arrays need at least two
        // pointers.
        left->processChannel (in[0], out[0], numSamples);
        right->processChannel (in[1], out[1], numSamples);
    }

private:
    template <typename Action>
    void forBoth (Action&& action)
    {
        action (*left);
        action (*right);
    }

    // Neither may be null, as calls are passed on without a check.
    const std::unique_ptr<AudioObject> left, right;
};

} // namespace fennik
