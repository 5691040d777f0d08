#pragma once

#include "ModulatedDelayLine.h"
#include "RandomSequence.h"
#include "StereoEffect.h"

namespace fennik
{

/** One to three voices a channel, read from a delay line at places that an LFO and a slow random drift move.

    input + feedback -> line -> voices -> wet level -> + dry level * input
*/
class Chorus final : public StereoEffect
{
public:
    enum Parameter
    {
        wetLevel,  ///< also sets the dry level to the rest
        voices,    ///< 0 to 2, for one to three
        depthMode, ///< from 0.5 on, slower is deeper
        rate,      ///< cycles a sample
        depth,
        driftDepth,
        spread,    ///< cycles between the LFOs of right and left; detunes the voices, too
        baseDelay, ///< samples
        feedback,  ///< -1 to 1
        dryLevel
    };

    Chorus();

    void reset() override;
    void prepare (std::size_t newBlockSize, float newSampleRate) override;
    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) override;

private:
    static constexpr std::size_t numVoices = 3;
    using Steps = GlideCurve::Steps;

    struct Voice
    {
        FilterValue delay, depth, driftDepth; ///< samples
        FilterValue wet, feedback;            ///< levels

        std::uint32_t phase = 0, increment = 0; ///< 32 bits span a cycle
        float drift = 0.0f, driftTarget = 1.0f, driftSlope = 1e-4f;
        float leftMemory = 0.0f, rightMemory = 0.0f;

        bool isHeard() const noexcept
        {
            const float level = std::max (wet.current, wet.target);
            return std::max ({ level, std::abs (feedback.current), std::abs (feedback.target) }) > 1e-6f;
        }
    };

    struct Taps
    {
        std::array<ModulatedDelayLine::Tap, stepSize> left, right;
        Steps wet, feedback;
    };

    void settle() override;
    void processStep (Step& sound, StepPart) override;
    std::size_t getMemoryLength() const override { return leftLine.getMaxDelay(); }

    void updateTargets();
    void alignPhases();
    Steps drift (Voice&, std::size_t firstLook, std::size_t numSamples);
    void moveTaps (Voice&, Taps&, const Steps& drifts, const Steps& spreads, StepPart);

    ModulatedDelayLine leftLine, rightLine;
    std::array<Voice, numVoices> voiceStates;
    FilterValue spreadValue, dry;
    GlideCurve slowGlide { 1e-4f }, levelGlide { 1e-2f };

    RandomSequence random;
    std::size_t driftTurn = 0;
    bool dirty = true;
};

} // namespace fennik
