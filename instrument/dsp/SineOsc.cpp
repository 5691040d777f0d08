/*
 * Makes a sine from a phase that is bent and shifted on the way. Setters store values and mark the
 * settings as dirty; update, run by noteOn or the next processChannel, turns them into a bend and
 * a gain. processChannel then works in steps of a fixed size, with phases counted in half cycles
 * from -1 to 1.
 */
#include "SineOsc.h"
#include "instrument/common/ValueMeanings.h"

#include <cmath>

namespace fennik
{

namespace
{

constexpr float pi = 3.1415927f;

/** sin (pi x) for x from -1 to 1, off by less than 2e-7. */
inline float sinPi (float x) noexcept
{
    // The factor x - x^3 is 0 at -1, 0 and 1, so the curve keeps its zeros exactly and the ends of
    // the cycle join without a step.
    const float x2 = x * x, x4 = x2 * x2;
    const float curve = (3.1415913f - 2.0260838f * x2) + x4 * ((0.52378045f - 0.07445937f * x2) + 0.00597329f * x4);
    return (x - x * x2) * curve;
}

/** Brings a phase of a few cycles back to -1 to 1. */
inline float wrap (float x) noexcept
{
    // Next to 1.5 * 2^23 a float has no bits for fractions, so the sum rounds to a whole number:
    // for x = 1.2, 0.6 becomes 1 and the result is -0.8. Compiler options that reorder float sums
    // would cancel the constant.
    constexpr float roundToInteger = 0x1.8p23f;
    return x - 2.0f * ((0.5f * x + roundToInteger) - roundToInteger);
}

/** -1 to 1 over a cycle. */
inline float toHalfCycles (std::uint32_t phase) noexcept
{
    // The flipped top bit turns 0 into -1 and half a cycle, 0x80000000, into 0.
    return (float) (std::int32_t) (phase ^ 0x80000000u) * 0x1p-31f;
}

} // namespace

SineOsc::SineOsc() : OscillatorBase (12)
{
    parameters[syncOffset] = 1.0f;
    parameters[frequencyScale] = 880.0f;
}

float SineOsc::convertFrom0to1 (std::size_t index, float normalised) const
{
    const float bipolar = std::clamp (2.0f * normalised - 1.0f, -1.0f, 1.0f);

    switch (index)
    {
        case shape:      return pi * bipolar;
        case asymmetry:  return std::clamp (normalised, 0.0f, 1.0f);
        case saturation: return bipolar * bipolar * bipolar;
        case syncOffset: return toSyncSemitones (normalised);
        default:         return normalised;
    }
}

void SineOsc::setParameter (std::size_t index, float value)
{
    parameters[index] = std::isfinite (value) ? value : 0.0f;

    if (index == masterPhase)
        phase.start (0.5 * parameters[masterPhase] + 0.5);
    else
        dirty = dirty || index == pitch || (index >= asymmetry && index <= syncOffset);
}

float SineOsc::getParameter (std::size_t index) const
{
    return index == masterPhase ? toHalfCycles (phase.getMasterPhase())
         : index == slavePhase  ? toHalfCycles (phase.getSlavePhase())
                                : parameters[index];
}

void SineOsc::noteOn (std::int64_t, int, int, int, int, float, float)
{
    update();
    startNote (0.5f);
}

void SineOsc::update() noexcept
{
    const float increment = updatePhase (parameters[syncOffset], parameters[frequencyScale]);
    parameters[slaveIncrement] = increment;

    // The steep part of the cycle takes two samples at least, and high notes are driven less: both save them from aliases.
    const float width = parameters[asymmetry] + (1.0f - parameters[asymmetry]) * 2.0f * increment;
    const float drive = parameters[saturation];

    // The lines meet at half the width with the value 0.5, and the outer one ends at 1. A width of
    // 0.5 gives slopes of 2 and 2/3, and a phase of 0.25 becomes 0.5 by either.
    bend.middleSlope = width > 0.0f ? 1.0f / width : -0.5f;
    bend.outerSlope = 1.0f / (2.0f - width);
    bend.halfWidth = 0.5f * width;

    if (drive >= 0.0f)
    {
        outputGain = 1.0f + 10.0f * std::max (0.0f, drive - 7.5f * increment * drive);
    }
    else
    {
        // Only the nearly straight parts around the zero crossings are left, as loud as the whole was.
        const float part = std::clamp (drive + 1.0f - 7.5f * increment * drive, 0.1f, 1.0f);
        outputGain = 1.0f / std::sin (0.5f * pi * part);
        bend.middleSlope *= part;
        bend.outerSlope *= part;
    }

    // With part below 1 the bent phase jumps at the half width: from 0.25 to 0.75 if part is 0.5.
    // Both have the same sine, so without shape the output has no step there.
    bend.outerOffset = bend.outerSlope - 1.0f;
}

void SineOsc::processChannel (const float* in, float* out, std::size_t numSamples)
{
    if (dirty)
        update();

    const auto map = bend;
    const float gain = outputGain, shapeAmount = parameters[shape] / pi;

    inSteps (in, out, numSamples, [&] (std::size_t numUsed, const float* modulation, float* output)
    {
        SyncedPhase::Steps phases;

        if (modulation != nullptr)
            phase.advanceModulated<SyncedPhase::Backwards::restartsPerCycle> (phases, numUsed, modulation, parameters[modulationDepth]);
        else
            phase.advance (phases, numUsed);

        std::array<float, SyncedPhase::numSteps> bent;

        // Covers the whole step even if fewer samples are used, so output needs room for numSteps.
        for (std::size_t i = 0; i < bent.size(); ++i)
        {
            const float x = toHalfCycles (phases[i]);
            const float outer = std::abs (x) * map.outerSlope - map.outerOffset;
            const float inner = std::abs (x) * map.middleSlope;
            bent[i] = std::copysign (std::abs (x) > map.halfWidth ? outer : inner, x);
        }

        // Twice the phase reaches 2, and the shifted phase can pass 1, but sinPi holds only from
        // -1 to 1: hence both wraps.
        if (shapeAmount != 0.0f)
            for (auto& x : bent)
                x = wrap (x + shapeAmount * sinPi (wrap (2.0f * x)));

        for (std::size_t i = 0; i < bent.size(); ++i)
            output[i] = std::clamp (gain * sinPi (bent[i]), -1.0f, 1.0f);
    });
}

} // namespace fennik
