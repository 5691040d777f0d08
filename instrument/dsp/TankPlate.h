#pragma once

#include "DelayModulator.h"
#include "ReverbBase.h"

namespace fennik
{

/** A plate: both channels pass four all-passes into a tank of two halves, each two all-passes and two long delays. */
class TankPlate final : public ReverbBase
{
public:
    enum Parameter
    {
        decay = 3, ///< seconds for 60 dB
        diffusion, ///< in the tank
        density,   ///< before it
        slope,
        highCut, ///< cutoffs as parts of the sample rate; the first two shape the output, the others the tank
        lowCut,
        highDamping,
        lowDamping,
        pan
    };

    TankPlate();

    float convertFrom0to1 (std::size_t index, float normalised) const override;

private:
    int updateDelayLengths (float newSize) override;
    void updateCoefficients() override;
    void processNetwork (Step& sound, std::size_t numSamples) override;

    template <class Count>
    void run (Step& sound, Count count);

    std::array<DelayStage, maxStages> stages; ///< all-passes from 1 on in the order of the signal, the loop's return, output taps
    DelayModulator slowModulator, fastModulator;
};

} // namespace fennik
