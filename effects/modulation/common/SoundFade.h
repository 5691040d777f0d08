#pragma once

#include "effects/framework/HostPosition.h"
#include "effects/framework/LinearRamp.h"
#include "effects/framework/ScratchBuffer.h"

#include <array>

namespace corvane
{

/** Lets one whole sound follow another within 10 ms, in an effect that hardly rings on. The old one goes on as it was and fades
    out. The new one starts empty, and its input fades in: on a full signal that begins at once, a resonance would ping.

    A Sound has prepare (sampleRate), which jumps to what was set; follow (oldSound, sampleRate), which begins anew without
    allocating; and process (buffer, position), which works in place on two channels.
*/
template <typename Sound>
class SoundFade
{
public:
    void prepare (double sampleRate)
    {
        constexpr double seconds = 0.01;

        for (auto& sound : sounds)
            sound.prepare (sampleRate);

        rate = sampleRate;
        newShare.reset (rate, seconds);
        newShare.jumpTo (1.0f);
        hasStarted = false;
    }

    /** The sound that takes the present settings, by the effect's getNumValueChanges(). Null for a moment while many values move,
        or while the sound before this one still fades.
    */
    Sound* getSoundToSet (unsigned numValueChanges) noexcept
    {
        const auto isNewSound = numValueChanges != number && hasStarted;

        if (numValueChanges % 2 != 0 || (isNewSound && newShare.isRamping()))
            return nullptr;

        if (isNewSound)
        {
            sounds[1 - current].follow (sounds[current], rate);
            current = 1 - current;
            newShare.jumpTo (0.0f);
            newShare.setTarget (1.0f);
        }

        number = numValueChanges;
        return &sounds[current];
    }

    void process (juce::AudioBuffer<float>& buffer, const HostPosition& position) noexcept
    {
        const auto numSamples = buffer.getNumSamples();

        if (numSamples == 0)
            return;

        hasStarted = true;

        if (! newShare.isRamping())
        {
            sounds[current].process (buffer, position);
            return;
        }

        const ScratchBuffer old (buffer), shares (1, numSamples);
        auto* const share = shares.buffer.getWritePointer (0);
        newShare.fill (share, numSamples);

        // A resonance would also answer the corners of a straight line.
        for (int i = 0; i < numSamples; ++i)
            share[i] *= share[i] * (3.0f - 2.0f * share[i]);

        for (int channel = 0; channel < 2; ++channel)
            juce::FloatVectorOperations::multiply (buffer.getWritePointer (channel), share, numSamples);

        sounds[current].process (buffer, position);
        sounds[1 - current].process (old.buffer, position);

        for (int channel = 0; channel < 2; ++channel)
        {
            auto* const output = buffer.getWritePointer (channel);
            const auto* const oldOutput = old.buffer.getReadPointer (channel);

            for (int i = 0; i < numSamples; ++i)
                output[i] += (1.0f - share[i]) * oldOutput[i];
        }
    }

private:
    std::array<Sound, 2> sounds;
    size_t current = 0;
    unsigned number = 0;          ///< of value changes that the current sound stands for
    LinearRamp newShare { 1.0f }; ///< of the input
    bool hasStarted = false;
    double rate = 44100.0;
};

} // namespace corvane
