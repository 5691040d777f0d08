#pragma once

#include "AudioObject.h"
#include "GlideCurve.h"
#include "NanReporter.h"

#include <array>

namespace fennik
{

/** An effect of a bus or sound: two channels in, two out, in steps of 16 samples. They begin with the sound, not with the block:
    a step may be played in parts, and its controls move as if it were whole.

    Input that isn't finite counts as 0, and an effect that runs into such numbers all the same clears itself. When nothing has
    been heard for as long as it remembers, it clears itself, too, and sleeps until there is sound again.
*/
class StereoEffect : public AudioObject
{
public:
    void process (const float* const* in, float* const* out, std::size_t numSamples) final;
    void reset() override { settled = false; }

    /** Nothing is left of what it heard. As long as its input stays silent, its output will, too. */
    bool isAsleep() const noexcept { return asleep; }

protected:
    static constexpr auto stepSize = StepPart::stepSize;

    struct Step
    {
        alignas (16) std::array<float, stepSize> left, right;
    };

    /** At 1, a tone that fits the loop would grow without end. */
    static constexpr float maxFeedback = 0.98f;

    /** -1 to 1, finest near the ends. */
    static float feedbackFrom0to1 (float normalised);

    /** A state-variable filter at full resonance would ring for ever, too. Here it takes this many seconds for 60 dB at most. */
    static constexpr float longestRing = 10.0f;
    static float limitResonance (float resonance, float cutoffInHz);

    StereoEffect (std::size_t numParameters, NanReporter& reporterOfItsClass) : AudioObject (numParameters), reporter (reporterOfItsClass) {}

    /** Before the first sound and after a reset: what glides starts at its target. */
    virtual void settle() = 0;

    /** Replaces the dry sound by the output. There are 16 samples in any case, of which the first ones count: as many as the part
        is long. */
    virtual void processStep (Step& sound, StepPart) = 0;

    /** For how many samples a sound lives on inside. */
    virtual std::size_t getMemoryLength() const = 0;

private:
    std::size_t processNext (const float* const* in, float* const* out, std::size_t position, std::size_t end);
    static bool isLouder (const Step& sound, float level) noexcept;
    void removeBadNumbers (Step& sound) noexcept;

    NanReporter& reporter;
    std::size_t silentSamples = 0;
    std::size_t stepPosition = 0; ///< how much of the step has been played
    bool settled = false, asleep = true;
};

} // namespace fennik
