#pragma once

#include "AudioObject.h"

namespace fennik
{

/** Scales a channel by a level, the product of two factors, and moves to a new one without a click: over a whole step of 16
    samples in a voice, over 10 ms elsewhere. */
class Gain : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        level, ///< the only one with a normalised form
        factor,
        target,
        increment, ///< per sample, in a ramp of 10 ms
        current,
        lastOutput,
        numParameters
    };

    Gain();

    bool wantsNoteEvents() const override { return true; }

    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) override;

    /** Whether anything gets through, or still did in the last call. */
    bool isAudible() const { return parameters[target] + parameters[current] > 0.0f; }

    /** The next call starts at its target. */
    void noteOn (std::int64_t, int, int, int, int, float, float) override { snapToTarget(); }
    virtual void snapToTarget() { snapRequested = true; }
    void reset() override { snapToTarget(); }

    /** Plans the 10 ms from the current gain to the target. New levels do it on their own. */
    virtual void startRamp();

    void processChannel (const float* in, float* out, std::size_t numSamples) override;
    void processChannel16 (const float* in, float* out) override;

protected:
    template <class Write>
    void run (const float* in, float* out, std::size_t numSamples, Write);

    template <class Write>
    void run16 (const float* in, float* out, Write);

    void snapIfRequested();

private:
    bool rampRequested = false, snapRequested = true;
    std::size_t rampSamplesLeft = 0;
};

/** A gain that adds to what the output holds, so that several sources make one sum. */
class Mix final : public Gain
{
public:
    void processChannel (const float* in, float* out, std::size_t numSamples) override;
    void processChannel16 (const float* in, float* out) override;

    /** For the first source of a sum: overwrites the output. */
    void processChannel16Replace (const float* in, float* out) { Gain::processChannel16 (in, out); }

    /** The same for a left and a right channel, which move together. */
    void processStereo16Replace (const float* const* in, float* const* out);
};

} // namespace fennik
