#pragma once

#include "ModulatedDelayLine.h"
#include "StereoEffect.h"
#include "StereoOnePole.h"

namespace fennik
{

/** A short delay for each channel, which an LFO shortens, with feedback at the longer of the two.

    input -> tone -> line (+ tone <- feedback) -> tap -> wet level -> + the rest of the input
*/
class ShortModDelay final : public StereoEffect
{
public:
    enum Parameter
    {
        wetLevel,
        time,        ///< seconds, up to 1
        feedback,    ///< -1 to 1
        stereoRatio, ///< 0.5 for equal times; below, the right one gets shorter, above, the left one
        rate,        ///< cycles a sample
        modulation,  ///< the change of the delay, in samples a sample
        inputHighPass = 7, ///< cutoffs as parts of the sample rate
        inputLowPass,
        feedbackHighPass,
        feedbackLowPass,
        wetBalance ///< 0 is left, 1 is right
    };

    ShortModDelay();

    void reset() override;
    void prepare (std::size_t newBlockSize, float newSampleRate) override;
    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) override;

private:
    void settle() override;
    void processStep (Step& sound, StepPart) override;
    std::size_t getMemoryLength() const override { return leftLine.getMaxDelay(); }

    void updateTargets();

    /** Each line has a tap at its own delay, which is heard, and one at the longer delay, which is fed back. */
    struct Memory
    {
        float left = 0.0f, right = 0.0f, leftBack = 0.0f, rightBack = 0.0f;
    };

    ModulatedDelayLine leftLine, rightLine;
    Memory taps;
    StereoOnePole inputLow, inputHigh, feedbackLow, feedbackHigh;

    FilterValue leftDelay, rightDelay, depth; ///< samples
    FilterValue leftWet, rightWet, feedbackLevel;
    GlideCurve slowGlide { 1e-4f }, levelGlide { 1e-2f };
    std::uint32_t phase = 0; ///< 32 bits span a cycle
};

} // namespace fennik
