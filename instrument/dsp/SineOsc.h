#pragma once

#include "OscillatorBase.h"

namespace fennik
{

/** A sine that can lean towards a saw, be driven into a square or cut down to a triangle, and modulates its own phase.

    phase -> bent phase t -> sin (pi t + shape sin (2 pi t)) -> gain -> limit
*/
class SineOsc final : public OscillatorBase
{
public:
    enum Parameter
    {
        masterPhase = 3, ///< -1 to 1
        shape = 5,       ///< radians
        asymmetry = 6,   ///< 1 is a plain sine, 0 a saw
        saturation = 7,  ///< above 0 towards a square, below towards a triangle
        syncOffset = 8,  ///< semitones from the master to what is heard
        slaveIncrement = 9,
        slavePhase = 10,
        frequencyScale = 11 ///< twice the frequency of note 69
    };

    SineOsc();

    void setFrequencyScale (float frequencyOfNote69) override { setParameter (frequencyScale, 2.0f * frequencyOfNote69); }
    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) override;
    float getParameter (std::size_t index) const override;
    void noteOn (std::int64_t, int, int, int, int, float, float) override;
    void processChannel (const float* in, float* out, std::size_t numSamples) override;

private:
    void update() noexcept;

    /** A straight steep part in the middle of the cycle, and two flatter ones that lead to its ends. */
    struct Bend
    {
        float middleSlope = 1.0f, outerSlope = 1.0f, outerOffset = 0.0f, halfWidth = 0.5f;
    };

    Bend bend;
    float outputGain = 1.0f;
};

} // namespace fennik
