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

void StereoSection::glideTo (const BiquadCoefficients& coefficients, int numSamples) noexcept
{
    const auto wasTransparent = remaining == 0 && target.isTransparent();

    target = Weights::of (coefficients);
    remaining = numSamples;

    if (wasTransparent)
        clear();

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
    memory = { _mm_setzero_pd(), _mm_setzero_pd() };
}

void StereoSection::process (Frame* frames, int count) noexcept
{
    process (this, 1, frames, count);
}

/** A stage whose weights and memory stay in registers through a run. */
struct StereoSection::Running
{
    Running (const Weights& w, const Memory& m) noexcept
        : bandKept (_mm_set1_pd (w.bandKept)), cross (_mm_set1_pd (w.cross)), lowKept (_mm_set1_pd (w.lowKept)),
          bandTaken (_mm_set1_pd (w.bandTaken)), lowTaken (_mm_set1_pd (w.lowTaken)), direct (_mm_set1_pd (w.direct)),
          fromBand (_mm_set1_pd (w.fromBand)), fromLow (_mm_set1_pd (w.fromLow)), memory (m)
    {
    }

    /** The sums are ordered so that the next sample waits for as few operations as possible. */
    Frame next (Frame in) noexcept
    {
        const auto [band, low] = memory;
        memory.band = (bandTaken * in + bandKept * band) - cross * low;
        memory.low = (lowTaken * in + cross * band) + lowKept * low;
        return direct * in + (fromBand * band + fromLow * low);
    }

    Frame bandKept, cross, lowKept, bandTaken, lowTaken, direct, fromBand, fromLow;
    Memory memory;
};

void StereoSection::process (StereoSection* sections, int numSections, Frame* frames, int count) noexcept
{
    const auto isSteady = [] (const StereoSection& s) { return s.remaining == 0; };

    for (int i = 0; i < numSections; ++i)
    {
        auto& first = sections[i];

        if (! isSteady (first))
        {
            first.glide (frames, count);
        }
        else if (! first.target.isTransparent())
        {
            Running a (first.target, first.memory);

            if (i + 1 < numSections && isSteady (sections[i + 1]))
            {
                auto& second = sections[++i];
                Running b (second.target, second.memory);

                for (int n = 0; n < count; ++n)
                    frames[n] = b.next (a.next (frames[n]));

                second.memory = b.memory;
                second.settle();
            }
            else
            {
                for (int n = 0; n < count; ++n)
                    frames[n] = a.next (frames[n]);
            }

            first.memory = a.memory;
            first.settle();
        }
    }
}

void StereoSection::glide (Frame* frames, int count) noexcept
{
    const int gliding = std::min (count, remaining);
    auto w = current;

    for (int n = 0; n < gliding; ++n)
    {
        w.bandKept += step.bandKept;
        w.cross += step.cross;
        w.lowKept += step.lowKept;
        w.bandTaken += step.bandTaken;
        w.lowTaken += step.lowTaken;
        w.direct += step.direct;
        w.fromBand += step.fromBand;
        w.fromLow += step.fromLow;

        Running stage (w, memory);
        frames[n] = stage.next (frames[n]);
        memory = stage.memory;
    }

    remaining -= gliding;
    current = remaining > 0 ? w : target;
    settle();

    if (gliding < count)
        process (frames + gliding, count - gliding);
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

    memory = { kept (memory.band), kept (memory.low) };
}

} // namespace Dsp
