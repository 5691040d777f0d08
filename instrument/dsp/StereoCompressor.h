#pragma once

#include "StereoEffect.h"

namespace fennik
{

/** Both channels follow the louder one.

    input gain -> power (100 Hz) -> level -> attack and release -> soft knee -> gain -> make-up gain
*/
class StereoCompressor final : public StereoEffect
{
public:
    enum Parameter
    {
        threshold,  ///< amplitude
        ratio,
        attack,     ///< ms
        release,    ///< ms
        inputGain,  ///< factor
        makeUpGain, ///< factor
        softKnee,   ///< dB on each side of the threshold
        envelope,   ///< meter
        gain        ///< meter
    };

    StereoCompressor();

    void reset() override;
    void prepare (std::size_t newBlockSize, float newSampleRate) override;
    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) override;

    /** The curve for a display, where 0 to 1 stands for -60 to 0 dB on both axes. */
    float getTransferValue (float level) const;

private:
    /** In octaves, like levels and reductions inside. */
    struct Curve
    {
        float threshold, slope, knee;
    };

    void settle() override;
    void processStep (Step& sound, StepPart) override;
    std::size_t getMemoryLength() const override;

    void updateTimes();
    void updateTargets();
    Curve getCurve() const;

    float leftPower = 0.0f, rightPower = 0.0f;
    float powerRate = 0.0f, attackRate = 0.0f, releaseRate = 0.0f;

    FilterValue inputGainValue, makeUpGainValue, thresholdValue, slopeValue, kneeValue;
    GlideCurve glide { 1e-2f };
};

} // namespace fennik
