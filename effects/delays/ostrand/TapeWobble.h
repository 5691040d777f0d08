#pragma once

#include "effects/framework/SyncedLFO.h"

namespace corvane
{

/** One unsteadiness of the tape's speed, slow or fast: it moves the tape to and fro, by 10 ms at most. */
class TapeWobble
{
public:
    void prepare (double sampleRate) noexcept
    {
        oscillator.prepare (sampleRate);
        amplitude.reset (sampleRate, 0.01);
    }

    /** The depth is 0 to 1. Above 1 Hz the way gets shorter with the rate, so that the pitch moves as far as before. */
    void set (float rateHz, float depth) noexcept
    {
        SyncedLFO::Parameters parameters;
        parameters.mode = SyncedLFO::lockedToTime;
        parameters.rate = rateHz;
        oscillator.setParameters (parameters);
        amplitude.setTarget (depth * 0.01f / std::max (1.0f, rateHz));
    }

    bool isStill() const noexcept { return ! amplitude.isRamping() && amplitude.getTarget() == 0.0f; }

    /** Adds how far the tape is off its place to the seconds; the scratch memory is as long. */
    void add (const HostPosition& position, float* seconds, float* scratch, int numSamples) noexcept
    {
        if (isStill())
            return;

        oscillator.renderBlock (position, scratch, numSamples);

        for (int i = 0; i < numSamples; ++i)
            seconds[i] += amplitude.next() * scratch[i];
    }

private:
    SyncedLFO oscillator;
    LinearRamp amplitude;
};

} // namespace corvane
