#pragma once

#include "Stereo.h"
#include "StereoEffect.h"

namespace fennik
{

/** A chain of all-passes whose common frequency a triangle sweeps.

    input + feedback -> 2 to 12 all-passes -> wet level -> + dry level * input
*/
class Phaser final : public StereoEffect
{
public:
    enum Parameter
    {
        wetLevel,   ///< also sets the dry level to the rest
        stageCount, ///< 0 to 5, for 2 to 12 all-passes
        rate,       ///< of the triangle, in half cycles a sample
        depth,      ///< like the centre
        centre,     ///< 0 to 1 for the notes 0 to 128
        spacing,    ///< the width of each all-pass, 0.1 to 1
        feedback,   ///< -1 to 1
        spread,     ///< half cycles between the triangles of right and left
        dryLevel
    };

    Phaser();

    void reset() override;
    void prepare (std::size_t newBlockSize, float newSampleRate) override;
    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) override;

private:
    /** Two all-passes in a row, each with a band-pass and a low-pass memory. */
    struct StagePair
    {
        Stereo band1 {}, low1 {}, band2 {}, low2 {};
    };

    /** For 16 samples of left and right in turn. */
    struct Coefficients
    {
        using Values = std::array<float, 2 * stepSize>;
        alignas (16) Values frequency, bandFromBand, bandFromLow, bandFromInput, direct, damping;
    };

    void settle() override;
    void processStep (Step& sound, StepPart) override;
    std::size_t getMemoryLength() const override { return (std::size_t) sampleRate; }

    void updateTargets();
    Coefficients sweep (StepPart);
    std::size_t getWantedPairs() const;

    static constexpr std::size_t maxPairs = 6;
    std::array<StagePair, maxPairs> pairs;
    Stereo fedBack {};

    std::size_t numPairs = 1, nextNumPairs = 1; ///< while they differ, the sound fades from one to the other
    float fade = 0.0f;

    double phase = 0.0;
    FilterValue centreValue, depthValue, spreadValue, widthValue, wet, dry, feedbackValue;
    GlideCurve sweepGlide { 1e-4f }, levelGlide { 1e-2f };
};

} // namespace fennik
