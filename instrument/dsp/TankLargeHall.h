#pragma once

#include "DelayModulator.h"
#include "ReverbBase.h"

namespace fennik
{

/** A large hall: a loop of seven all-passes, four of which have others nested in them, with a channel entering at each end. */
class TankLargeHall final : public ReverbBase
{
public:
    enum Parameter
    {
        decay = 3, ///< seconds for 60 dB
        diffusion,
        density,
        slope,
        highCut, ///< cutoffs as parts of the sample rate; the first two shape the output, the others the loop
        lowCut,
        highDamping,
        lowDamping,
        pan
    };

    TankLargeHall();

    float convertFrom0to1 (std::size_t index, float normalised) const override;

private:
    int updateDelayLengths (float newSize) override;
    void updateCoefficients() override;
    void processNetwork (Step& sound, std::size_t numSamples) override;

    template <class Count>
    void run (Step& sound, Count count);

    std::array<DelayStage, maxStages> stages; ///< all-passes from 2 on in the order of the signal, the loop's end, output taps
    DelayModulator slowModulator, fastModulator;
};

} // namespace fennik
