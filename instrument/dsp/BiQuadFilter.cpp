/*
 * Filters a channel, through one filter or four in a row, with a second-order loop of two
 * integrators. Settings become targets of three ramps; at the start of a block the ramps move one
 * step, design() makes an analogue transfer function of them and updateLoop() turns that into the
 * numbers the loop runs on. The output weights then slide to their new values sample by sample,
 * while the loop's own factors change at once. A new note, another type or a switch of resonance
 * skips the glide in the next block.
 */
#include "BiQuadFilter.h"
#include "Denormals.h"
#include "NanReporter.h"
#include "instrument/common/ValueMeanings.h"

#include <algorithm>
#include <cmath>
#include <type_traits>

namespace fennik
{

namespace
{

constexpr double pi = 3.14159265358979;
constexpr double highestAngle = 1.57; ///< just below half the sample rate, where the tangent has its pole

} // namespace

BiQuadFilter::BiQuadFilter() : AudioObject (numParameters)
{
    setParameter (cutoff, 1.0f);
    setParameter (type, (float) Type::lowPass);
    prepare (blockSize, sampleRate);
}

void BiQuadFilter::reset()
{
    loop.integrator1 = loop.integrator2 = 0.0f;
    parameters[lastOutput] = 0.0f;
}

void BiQuadFilter::prepare (std::size_t newBlockSize, float newSampleRate)
{
    AudioObject::prepare (newBlockSize, newSampleRate);
    // The ramps move once a block, so the rate grows with its duration: 0.58 for 256 samples at
    // 44100 Hz, 0.036 for 16.
    cutoffRamp.rate = resonanceRamp.rate = gainRamp.rate = 100.0f * blockDuration;
}

float BiQuadFilter::convertFrom0to1 (std::size_t index, float normalised) const
{
    switch (index)
    {
        // A quarter of the sample rate gives pi / 4, whose tangent is 1. The floor is about 3.2 Hz
        // at any rate and keeps k2, by which updateLoop() divides, above zero.
        case cutoff: return std::clamp ((float) pi * normalised, 10.0f / sampleRate, (float) pi / 2.0f);
        case resonance: return std::clamp (normalised, 0.0f, 1.0f);
        case gain: return std::clamp (normalised, -1.0f, 1.0f);
        default: return normalised;
    }
}

void BiQuadFilter::setParameter (std::size_t index, float value)
{
    parameters[index] = value;

    switch (index)
    {
        case cutoff: cutoffRamp.target = value; break;
        case resonance: resonanceRamp.target = value; break;
        case gain: gainRamp.target = value; break;

        case type:
            // Has to compare before currentType is replaced. Setting the same type again leaves a
            // glide alone.
            jumpPending = jumpPending || currentType != (Type) std::lround (value);
            currentType = (Type) std::lround (value);
            break;

        default: break;
    }
}

void BiQuadFilter::noteOn (std::int64_t, int, int, int, int, float, float)
{
    reset();
    // reset() leaves the ramps alone, so without this a note would begin with the rest of an
    // earlier glide.
    jumpPending = true;
}

void BiQuadFilter::setResonantBands (bool shouldHaveResonance)
{
    jumpPending = jumpPending || resonantBands != shouldHaveResonance;
    resonantBands = shouldHaveResonance;
}

bool BiQuadFilter::isGliding() const
{
    return cutoffRamp.current != cutoffRamp.target || resonanceRamp.current != resonanceRamp.target
           || gainRamp.current != gainRamp.target;
}

void BiQuadFilter::jumpToTargets()
{
    for (auto* ramp : { &cutoffRamp, &resonanceRamp, &gainRamp })
        ramp->current = ramp->target;

    updateLoop();
    jumpPending = false;
}

/** A cut is a boost upside down. */
BiQuadFilter::Design BiQuadFilter::design() const
{
    const double angle = std::clamp ((double) cutoffRamp.current, 0.0, highestAngle), k = std::tan (angle), k2 = k * k;
    const double boost = std::pow (10.0, std::abs (gainRamp.current)), root = std::sqrt (2.0 * boost);
    const double shelfResonance = resonanceRamp.current * std::abs (gainRamp.current);

    const auto dampingFor = [k] (double r) { return k / toQuality (r); };
    const double damping = dampingFor (resonanceRamp.current), shelfDamping = dampingFor (shelfResonance);
    const double bandDamping = dampingFor (resonantBands ? resonanceRamp.current : 0.0);

    // The boost comes from the size of the gain, the sign is dealt with here. With gain -0.5, the
    // peak's damping * 3.16 moves below the line, and the middle of the band comes out at 1 /
    // 3.16, or -10 dB.
    const auto boostOrCut = [&] (Design d)
    { return gainRamp.current < 0.0f ? Design { d.d2, d.d1, d.d0, d.n2, d.n1, d.n0 } : d; };

    // For the first-order types. Their factor s + 1 cancels, and the low-pass comes to y = rest *
    // x + pole * the last y, which has a gain of 1 at 0 Hz.
    const double pole = std::exp (-2.0 * angle), rest = 1.0 - pole;

    switch (currentType)
    {
        case Type::lowShelf: return boostOrCut ({ 1.0, root * k, boost * k2, 1.0, shelfDamping, k2 });
        case Type::highShelf: return boostOrCut ({ boost, root * k, k2, 1.0, shelfDamping, k2 });
        case Type::peak: return boostOrCut ({ 1.0, damping * boost, k2, 1.0, damping, k2 });
        case Type::lowPass: return { 0.0, 0.0, k2, 1.0, bandDamping, k2 };
        case Type::bandPass: return { 0.0, k, 0.0, 1.0, bandDamping, k2 };
        case Type::highPass: return { 1.0, 0.0, 0.0, 1.0, bandDamping, k2 };
        case Type::notch: return { 1.0, 0.0, k2, 1.0, damping, k2 };

        // One pole is that of a resistor and a capacitor, the other one has a zero upon it.
        case Type::firstOrderLowPass: return { rest, 2.0 * rest, rest, 1.0 + pole, 2.0, rest };
        case Type::firstOrderHighPass: return { 1.0 + pole, 1.0 + pole, 0.0, 1.0 + pole, 2.0, rest };
    }

    // For a number that is no type: equal numerator and denominator let the input through.
    return { 1.0, 0.0, 1.0, 1.0, 0.0, 1.0 };
}

void BiQuadFilter::updateLoop()
{
    current = design();

    // Scales the design so that both integrators share the factor g, and splits the output into
    // high, band and low. With n = 0, 0, 1 and d = 1, 1, 1, a1, a2 and a3 are 1/3, so direct is
    // 1/3, from1 1/3 and from2 2/3. A constant input settles with integrator1 at 0 and integrator2
    // at the input, which gives y = x.
    const double g = std::sqrt (current.d0 / current.d2), perBand = g / current.d0, damping = current.d1 * perBand;
    const double high = current.n2 / current.d2, low = current.n0 / current.d0 - high, band = current.n1 * perBand - high * damping;
    const double a1 = 1.0 / (1.0 + g * (g + damping)), a2 = g * a1, a3 = g * a2;

    loop.keep1 = (float) (2.0 * a1 - 1.0);
    loop.keep2 = (float) (1.0 - 2.0 * a3);
    loop.exchange = (float) (2.0 * a2);
    loop.follow = (float) (2.0 * a3);
    loop.parts.direct = (float) (high + band * a2 + low * a3);
    loop.parts.from1 = (float) (band * a1 + low * a2);
    loop.parts.from2 = (float) (low * (1.0 - a3) - band * a2);
}

/** False when the settings are where they were, or jump. */
bool BiQuadFilter::advanceGlides()
{
    if (jumpPending)
    {
        jumpToTargets();
        return false;
    }

    if (! isGliding())
        return false;

    for (auto* ramp : { &cutoffRamp, &resonanceRamp, &gainRamp })
        ramp->getNextValue();

    updateLoop();
    return true;
}

/** Each filter waits for itself most of the time, and four take turns. */
template <std::size_t numFilters>
void BiQuadFilter::processInSeries (BiQuadFilter* filters, const float* in, float* out, std::size_t numSamples)
{
    static NanReporter reporter { "BFilter" };
    Loop loops[numFilters];
    Parts steps[numFilters] {};
    bool areGliding = false;

    for (std::size_t i = 0; i < numFilters; ++i)
    {
        // Has to be read first, since advanceGlides() overwrites the parts with those of the
        // block's end.
        const auto before = filters[i].loop.parts;
        const auto isGliding = filters[i].advanceGlides();
        loops[i] = filters[i].loop;
        steps[i] = { 0.0f, 0.0f, 0.0f };

        if (isGliding)
        {
            // From 0.2 to 0.6 in 16 samples is 0.025 each, added before the sample is made, so the
            // last one is at the end value.
            steps[i] = before.getStepTo (loops[i].parts, numSamples);
            loops[i].parts = before;
            areGliding = true;
        }
    }

    const auto run = [&] (auto movesParts)
    {
        for (std::size_t i = 0; i < numSamples; ++i)
        {
            float x = in[i];

            for (std::size_t f = 0; f < numFilters; ++f)
            {
                if (movesParts)
                    loops[f].parts += steps[f];

                x = loops[f].next (x);
            }

            out[i] = x;
        }
    };

    areGliding ? run (std::true_type()) : run (std::false_type());

    for (std::size_t i = 0; i < numFilters; ++i)
    {
        // Takes back the integrators alone: the filter's own parts already hold the end of the
        // glide, without the rounding of the additions.
        const float integrator1 = loops[i].integrator1, integrator2 = loops[i].integrator2;
        // One NaN makes the sum NaN. Starting again from zero keeps it from circulating in the
        // loop for good.
        const bool isBad = reporter.checkValue (integrator1 + integrator2);
        filters[i].loop.integrator1 = isBad ? 0.0f : withoutDenormals (integrator1);
        filters[i].loop.integrator2 = isBad ? 0.0f : withoutDenormals (integrator2);
    }
}

void BiQuadFilter::processChannel (const float* in, float* out, std::size_t numSamples)
{
    if (numSamples == 0)
        return;

    processInSeries<1> (this, in, out, numSamples);
    parameters[lastOutput] = out[numSamples - 1];
}

void BiQuadFilter::processFourInSeries (BiQuadFilter* filters, const float* in, float* out, std::size_t numSamples)
{
    // Needs four filters next to each other in memory, and leaves their lastOutput as it was.
    processInSeries<4> (filters, in, out, numSamples);
}

std::complex<float> BiQuadFilter::getResponse (float frequency)
{
    // current may still belong to the last block, so a pending change is taken now. This also cuts
    // short a glide that is being heard.
    if (jumpPending || isGliding())
        jumpToTargets();

    // difference / sum is s = i tan (pi * frequency); at 0.25 it is i. Multiplying through by sum
    // squared avoids dividing by it at 0.5, where it vanishes.
    const auto z = std::polar (1.0, -2.0 * pi * std::clamp ((double) frequency, 0.0, 0.5)), difference = 1.0 - z, sum = 1.0 + z;
    const auto evaluate = [&] (double c2, double c1, double c0)
    { return (c2 * difference + c1 * sum) * difference + c0 * sum * sum; };

    return (std::complex<float>) (evaluate (current.n2, current.n1, current.n0) / evaluate (current.d2, current.d1, current.d0));
}

} // namespace fennik
