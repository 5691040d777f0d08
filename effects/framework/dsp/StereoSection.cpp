#include "effects/framework/dsp/StereoSection.h"

namespace Dsp
{

/** Finds the analogue filter n(s) / (s^2 + damping s + tuning^2) that the bilinear transform makes into the biquad. */
StereoSection::Weights StereoSection::Weights::of (const BiquadCoefficients& c) noexcept
{
    const auto scale = 1.0 / (1.0 - c.a1 + c.a2);
    const auto tuningSquared = (1.0 + c.a1 + c.a2) * scale, tuning = std::sqrt (tuningSquared);
    const auto damping = 2.0 * (1.0 - c.a2) * scale;

    const auto highGain = (c.b0 - c.b1 + c.b2) * scale;
    const auto bandGain = 2.0 * (c.b0 - c.b2) * scale / tuning;
    const auto lowGain = (c.b0 + c.b1 + c.b2) * scale / tuningSquared;

    // What the output has to turn down is turned down at the input, so that a sharp filter never holds more than it
    // lets out: the next filter may let all of it out.
    const auto loudest = std::max ({ std::abs (highGain), std::abs (bandGain), std::abs (lowGain) });
    const auto inputGain = std::clamp (loudest, 1.0e-12, 1.0);

    const auto perBand = (bandGain - highGain * damping / tuning) / inputGain, perLow = (lowGain - highGain) / inputGain;
    const auto toBand = tuning / (1.0 + damping + tuningSquared), toLow = tuning * toBand;

    Weights w;
    w.bandKept = 2.0 * toBand / tuning - 1.0;
    w.cross = 2.0 * toBand;
    w.lowKept = 1.0 - 2.0 * toLow;
    w.bandTaken = inputGain * w.cross;
    w.lowTaken = inputGain * 2.0 * toLow;
    w.direct = c.b0;
    w.fromBand = perBand * toBand / tuning + perLow * toBand;
    w.fromLow = perLow * (1.0 - toLow) - perBand * toBand;
    return w;
}

void StereoSection::glideTo (const BiquadCoefficients& wanted, int numSamples) noexcept
{
    if (! isGliding() && isTransparent())
        clear();

    coefficients = wanted;
    target = Weights::of (wanted);
    remaining = numSamples;

    if (remaining == 0)
    {
        current = target;
        return;
    }

    const auto perSample = [=] (double from, double to) { return (to - from) / numSamples; };

    step = { perSample (current.bandKept, target.bandKept),   perSample (current.cross, target.cross),
             perSample (current.lowKept, target.lowKept),     perSample (current.bandTaken, target.bandTaken),
             perSample (current.lowTaken, target.lowTaken),   perSample (current.direct, target.direct),
             perSample (current.fromBand, target.fromBand),   perSample (current.fromLow, target.fromLow) };
}

void StereoSection::clear() noexcept
{
    band = low = _mm_setzero_pd();
}

void StereoSection::glide (Frame* frames, int count) noexcept
{
    const int gliding = std::min (count, remaining);
    auto w = current;
    auto b = band, l = low;

    for (int i = 0; i < gliding; ++i)
    {
        w.bandKept += step.bandKept;
        w.cross += step.cross;
        w.lowKept += step.lowKept;
        w.bandTaken += step.bandTaken;
        w.lowTaken += step.lowTaken;
        w.direct += step.direct;
        w.fromBand += step.fromBand;
        w.fromLow += step.fromLow;

        const auto in = frames[i], previous = b;
        frames[i] = w.direct * in + (w.fromBand * b + w.fromLow * l);
        b = w.bandTaken * in + (w.bandKept * b - w.cross * l);
        l = w.lowTaken * in + (w.lowKept * l + w.cross * previous);
    }

    band = b;
    low = l;
    remaining -= gliding;
    current = remaining > 0 ? w : target;
    settle();

    if (gliding < count && ! isTransparent())
    {
        auto* const self = this;
        processSteady (&self, 1, frames + gliding, count - gliding);
    }
}

/** A stage at rest runs in direct form II, which takes half the arithmetic. Its two values are the sum and the difference of
    the integrators'. Where the outer coefficients of the numerator are equal, as in all cuts and bands, they are left out
    and make a gain that a whole series needs to apply only once.
*/
template <bool hasEqualEnds>
struct StereoSection::Direct
{
    /** The input will be the true one divided by `gain`, which then takes in the gain that this stage leaves out. */
    Direct (const StereoSection& s, double& gain) noexcept
        : inputGain (gain)
    {
        const auto& c = s.coefficients;
        const auto ends = hasEqualEnds ? c.b0 : 1.0;
        gain *= ends;

        a1 = _mm_set1_pd (c.a1);
        a2 = _mm_set1_pd (c.a2);
        b0 = _mm_set1_pd (c.b0);
        b1 = _mm_set1_pd (c.b1 / ends);
        b2 = _mm_set1_pd (c.b2);

        const auto sum = s.low * (0.5 / (inputGain * s.target.lowTaken));
        const auto difference = s.band * (0.5 / (inputGain * s.target.bandTaken));
        last = sum + difference;
        lastButOne = sum - difference;
    }

    Frame next (Frame in) noexcept
    {
        const auto now = (in - a2 * lastButOne) - a1 * last;
        const auto out = hasEqualEnds ? now + (b1 * last + lastButOne) : b0 * now + (b1 * last + b2 * lastButOne);
        lastButOne = last;
        last = now;
        return out;
    }

    void keepMemory (StereoSection& s) const noexcept
    {
        s.low = (last + lastButOne) * (inputGain * s.target.lowTaken);
        s.band = (last - lastButOne) * (inputGain * s.target.bandTaken);
        s.settle();
    }

    double inputGain;
    Frame a1, a2, b0, b1, b2, last, lastButOne;
};

/** While one stage waits for its own last value, the processor works on the next one. */
template <bool haveEqualEnds, int... indices>
void StereoSection::processTogether (StereoSection* const* sections, Frame* frames, int count, std::integer_sequence<int, indices...>) noexcept
{
    auto gain = 1.0;
    Direct<haveEqualEnds> stages[] { Direct<haveEqualEnds> (*sections[indices], gain)... };
    const auto outputGain = _mm_set1_pd (gain);

    for (int i = 0; i < count; ++i)
    {
        auto frame = frames[i];
        ((frame = stages[indices].next (frame)), ...);
        frames[i] = haveEqualEnds ? frame * outputGain : frame;
    }

    (stages[indices].keepMemory (*sections[indices]), ...);
}

void StereoSection::processSteady (StereoSection* const* sections, int numSections, Frame* frames, int count) noexcept
{
    const auto haveEqualEnds = std::all_of (sections, sections + numSections, [] (const StereoSection* s)
    {
        return s->coefficients.b0 == s->coefficients.b2 && s->coefficients.b0 != 0.0;
    });

    const auto process = [=] (auto indices)
    {
        if (haveEqualEnds)
            processTogether<true> (sections, frames, count, indices);
        else
            processTogether<false> (sections, frames, count, indices);
    };

    switch (numSections)
    {
        case 1:     return process (std::make_integer_sequence<int, 1>());
        case 2:     return process (std::make_integer_sequence<int, 2>());
        case 3:     return process (std::make_integer_sequence<int, 3>());
        default:    return;
    }
}

/** Ends a tail before its numbers become slow to calculate with, and forgets a state that is not finite. */
void StereoSection::settle() noexcept
{
    const auto kept = [] (Frame x)
    {
        const auto magnitude = _mm_andnot_pd (_mm_set1_pd (-0.0), x);
        return _mm_and_pd (x, _mm_and_pd (_mm_cmpgt_pd (magnitude, _mm_set1_pd (1.0e-15)),
                                          _mm_cmplt_pd (magnitude, _mm_set1_pd (1.0e15))));
    };

    band = kept (band);
    low = kept (low);
}

} // namespace Dsp
