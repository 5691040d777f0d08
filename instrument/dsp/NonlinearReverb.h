#pragma once

#include "ReverbBase.h"

namespace fennik
{

/** A reverb without a loop, for gated and reversed rooms: twelve all-passes in a row, whose outputs rise or fall along it. */
class NonlinearReverb final : public ReverbBase
{
public:
    enum Parameter
    {
        slope = 3, ///< below 0.5 it dies away, above it swells until it stops
        diffusion, ///< without effect
        density,
        highCut, ///< cutoffs as parts of the sample rate, all before the room
        lowCut,
        highDamping,
        lowDamping,
        pan
    };

    NonlinearReverb();

private:
    int updateDelayLengths (float newSize) override;
    void updateCoefficients() override;
    void processNetwork (Step& sound, std::size_t numSamples) override;

    template <class Count>
    void run (Step& sound, Count count);

    static constexpr std::size_t numStages = 12;
    std::array<DelayStage, numStages> stages;
};

} // namespace fennik
