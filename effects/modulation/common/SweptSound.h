#pragma once

#include "effects/framework/ScratchBuffer.h"
#include "effects/framework/SyncedLFO.h"

namespace corvane
{

/** A device and what sweeps it, as SoundFade wants them. */
template <typename Device>
struct SweptSound
{
    void prepare (double sampleRate)
    {
        oscillator.prepare (sampleRate);
        device.prepare (sampleRate);
    }

    /** The sweep goes on from where the old sound's is. */
    void follow (const SweptSound& old, double sampleRate)
    {
        oscillator = old.oscillator;
        prepare (sampleRate);
    }

    void process (juce::AudioBuffer<float>& buffer, const HostPosition& position) noexcept
    {
        const ScratchBuffer sweep (1, buffer.getNumSamples());
        auto* const sweepValues = sweep.buffer.getWritePointer (0);
        oscillator.renderBlock (position, sweepValues, buffer.getNumSamples());
        device.process (buffer.getArrayOfWritePointers(), sweepValues, buffer.getNumSamples());
    }

    SyncedLFO oscillator;
    Device device;
};

} // namespace corvane
