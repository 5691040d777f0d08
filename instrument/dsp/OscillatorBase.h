#pragma once

#include "AudioObject.h"
#include "SyncedPhase.h"

#include <algorithm>

namespace fennik
{

/** What the voice's oscillators share: a pitch, and two phases of which one restarts the other. An input modulates both.

    They play in steps of 16 samples.
*/
class OscillatorBase : public AudioObject
{
public:
    enum Parameter
    {
        pitch = 0,           ///< MIDI note, fractions included
        modulationDepth = 1, ///< half cycles a sample for an input of 1
        startPhase = 2,      ///< where in its cycle a note begins, 0 to 1; 0 goes on from the note before, or begins anywhere
        masterIncrement = 4  ///< half cycles a sample, follows from the pitch
    };

    void prepare (std::size_t newBlockSize, float newSampleRate) final;
    bool wantsNoteEvents() const final { return true; }

protected:
    explicit OscillatorBase (std::size_t numParameters) : AudioObject (numParameters) {}

    /** Takes over the pitch and returns the increment of what is heard, which lies the sync offset (in semitones) above. */
    float updatePhase (float syncOffset, float frequencyScale) noexcept;

    /** The waves begin their cycles at different places. */
    void startNote (float beginOfCycle) noexcept;

    /** Calls render (numUsed, modulationHere, output) for each step; the output has room for 16 samples in any case. */
    template <class Render>
    void inSteps (const float* in, float* out, std::size_t numSamples, Render&& render)
    {
        const auto* modulation = parameters[modulationDepth] > 0.0f ? in : nullptr;

        for (std::size_t position = 0; position < numSamples; position += SyncedPhase::numSteps)
        {
            const auto numUsed = std::min (numSamples - position, SyncedPhase::numSteps);
            const auto* modulationHere = modulation != nullptr ? modulation + position : nullptr;

            if (numUsed == SyncedPhase::numSteps)
            {
                render (numUsed, modulationHere, out + position);
            }
            else
            {
                float rest[SyncedPhase::numSteps];
                render (numUsed, modulationHere, rest);
                std::copy_n (rest, numUsed, out + position);
            }
        }
    }

    SyncedPhase phase;
    bool dirty = true;

private:
    bool hasPlayed = false;
};

} // namespace fennik
