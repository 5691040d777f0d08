#include "effects/framework/dsp/StereoSection.h"

namespace Dsp
{

namespace
{
    /** More than half an octave or twice the Q: what lies halfway there can be much louder than both ends. */
    bool areFarApart (const BiquadCoefficients& first, const BiquadCoefficients& second) noexcept
    {
        const auto differ = [] (double a, double b) { return a > 2.0 * b || b > 2.0 * a; };

        const auto tuningSquared = [] (const BiquadCoefficients& c) { return (1.0 + c.a1 + c.a2) / (1.0 - c.a1 + c.a2); };
        const auto q = [] (const BiquadCoefficients& c)
        {
            return std::sqrt ((1.0 + c.a1 + c.a2) * (1.0 - c.a1 + c.a2)) / (2.0 * (1.0 - c.a2));
        };

        return differ (tuningSquared (first), tuningSquared (second)) || differ (q (first), q (second));
    }
}

/** Finds the analogue filter n(s) / (s^2 + damping s + tuning^2) that the bilinear transform makes into the biquad. */
StereoSection::Weights StereoSection::Weights::of (const BiquadCoefficients& c) noexcept
{
    const auto scale = 1.0 / (1.0 - c.a1 + c.a2);
    const auto tuningSquared = (1.0 + c.a1 + c.a2) * scale, tuning = std::sqrt (tuningSquared);
    const auto damping = 2.0 * (1.0 - c.a2) * scale;

    const auto highGain = (c.b0 - c.b1 + c.b2) * scale;
    const auto bandGain = 2.0 * (c.b0 - c.b2) * scale / tuning;
    const auto lowGain = (c.b0 + c.b1 + c.b2) * scale / tuningSquared;

    // Beyond the high-pass's share, which is the input's own
    const auto bandPart = bandGain - highGain * damping / tuning, lowPart = lowGain - highGain;

    // What the output has to turn down is turned down at the input, so that a sharp filter never holds more than it
    // lets out: the next filter may let all of it out. Peaks and notches add nothing but a band to the input.
    constexpr double nothing = 1.0e-9;
    const auto addsOnlyBand = std::abs (lowPart) < nothing && std::abs (bandPart) > nothing;
    const auto loudest = addsOnlyBand ? std::abs (bandPart) : std::max ({ std::abs (highGain), std::abs (bandGain), std::abs (lowGain) });
    const auto inputGain = std::clamp (loudest, 1.0e-12, 1.0);

    const auto perBand = bandPart / inputGain, perLow = lowPart / inputGain;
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

void StereoSection::glideTo (const BiquadCoefficients& newest, int numSamples) noexcept
{
    wanted = newest;

    if (wanted.b0 == 0.0)
        wanted.b0 = 1.0e-30; // there are divisions by it

    if (! isFading || numSamples == 0)
        startMoving (numSamples);
}

void StereoSection::startMoving (int numSamples) noexcept
{
    const bool startsTransparent = ! isMoving() && isTransparent();
    const bool isFar = areFarApart (coefficients, wanted);

    coefficients = wanted;
    target = Weights::of (wanted);
    length = remaining = numSamples;
    isFading = false;

    // Where everything passes before or after the glide, the filter of the other end fades in or out as it is.
    if (startsTransparent)
    {
        clear();
        current = target.bypassed();
    }
    else if (isTransparent())
    {
        target = current.bypassed();
    }
    else if (isFar && numSamples > 0)
    {
        isFading = true;
        leaving = std::exchange (memory, {});
        return;
    }

    if (numSamples == 0)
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
    memory = leaving = {};
}

Frame StereoSection::Memory::next (Frame in, const Weights& w) noexcept
{
    const auto out = w.direct * in + (w.fromBand * band + w.fromLow * low);
    const auto previous = band;
    band = w.bandTaken * in + (w.bandKept * band - w.cross * low);
    low = w.lowTaken * in + (w.lowKept * low + w.cross * previous);
    return out;
}

void StereoSection::glide (Frame* frames, int count) noexcept
{
    auto w = current;
    auto m = memory;

    for (int i = 0; i < count; ++i)
    {
        w.bandKept += step.bandKept;
        w.cross += step.cross;
        w.lowKept += step.lowKept;
        w.bandTaken += step.bandTaken;
        w.lowTaken += step.lowTaken;
        w.direct += step.direct;
        w.fromBand += step.fromBand;
        w.fromLow += step.fromLow;

        frames[i] = m.next (frames[i], w);
    }

    memory = m;
    current = w;
}

/** The old filter runs on while the new one, from rest, takes ever more of the input and gives ever more of its output: so
    its start can't be heard, and what both let through keeps its level.
*/
void StereoSection::fade (Frame* frames, int count) noexcept
{
    auto from = leaving, to = memory;

    for (int i = 0; i < count; ++i)
    {
        const auto time = 1.0 - (remaining - i - 1) / (double) length;
        const auto part = time * time * (3.0 - 2.0 * time);

        const auto in = frames[i];
        frames[i] = (1.0 - part * part) * from.next (in, current) + part * to.next (part * in, target);
    }

    leaving = from;
    memory = to;
}

void StereoSection::processMoving (Frame* frames, int count) noexcept
{
    const int moving = std::min (count, remaining), left = count - moving;

    if (isFading)
        fade (frames, moving);
    else
        glide (frames, moving);

    remaining -= moving;
    settle();

    if (isMoving())
        return;

    current = target;

    if (std::exchange (isFading, false) && ! (wanted == coefficients))
        startMoving (length);

    if (isMoving())
        processMoving (frames + moving, left);
    else if (left > 0 && ! isTransparent())
        processAlone (*this, frames + moving, left);
}

/** A stage at rest runs in direct form II, which takes half the arithmetic. Its two values are the sum and the difference of
    the integrators'. It leaves out a gain, which a whole series then needs to apply only once.
*/
struct StereoSection::Direct
{
    /** The input will be the true one divided by `gain`, which then takes in what this stage leaves out. */
    Direct (const StereoSection& s, double& gain) noexcept
        : toBand (gain * s.target.bandTaken), toLow (gain * s.target.lowTaken),
          a1 (_mm_set1_pd (s.coefficients.a1)), a2 (_mm_set1_pd (s.coefficients.a2)),
          b1 (_mm_set1_pd (s.coefficients.b1 / s.coefficients.b0)), b2 (_mm_set1_pd (s.coefficients.b2 / s.coefficients.b0))
    {
        gain *= s.coefficients.b0;

        const auto sum = s.memory.low * (0.5 / toLow), difference = s.memory.band * (0.5 / toBand);
        last = sum + difference;
        lastButOne = sum - difference;
    }

    void keepMemory (StereoSection& s) const noexcept
    {
        s.memory.low = (last + lastButOne) * toLow;
        s.memory.band = (last - lastButOne) * toBand;
        s.settle();
    }

    Frame next (Frame in) noexcept
    {
        const auto before = b1 * last + b2 * lastButOne;
        const auto now = (in - a2 * lastButOne) - a1 * last;
        lastButOne = last;
        last = now;
        return now + before;
    }

    /** For a stage on its own, which would mostly wait for its last value: works out two at once from the two before. */
    void run (Frame* frames, int count, double gain) noexcept
    {
        const auto further1 = a1 * a1 - a2, further2 = a1 * a2;

        for (int i = 1; i < count; i += 2)
        {
            const auto in = frames[i - 1], nextIn = frames[i];
            const auto now = (in - a2 * lastButOne) - a1 * last;
            const auto after = ((nextIn - a1 * in) + further2 * lastButOne) + further1 * last;

            frames[i - 1] = gain * (now + (b1 * last + b2 * lastButOne));
            frames[i] = gain * (after + (b1 * now + b2 * last));
            lastButOne = now;
            last = after;
        }

        if (count & 1)
            frames[count - 1] = gain * next (frames[count - 1]);
    }

    const double toBand, toLow;
    const Frame a1, a2, b1, b2;
    Frame last, lastButOne;
};

void StereoSection::processAlone (StereoSection& section, Frame* frames, int count) noexcept
{
    auto gain = 1.0;
    Direct stage (section, gain);
    stage.run (frames, count, gain);
    stage.keepMemory (section);
}

/** While one stage waits for its own last value, the processor works on the others: each is one frame behind the one
    before it, so that none waits for another.
*/
template <int... indices>
void StereoSection::processTogether (StereoSection* const* sections, Frame* frames, int count,
                                     std::integer_sequence<int, indices...>) noexcept
{
    constexpr int numStages = sizeof... (indices), last = numStages - 1;

    auto gain = 1.0;
    Direct stages[] { Direct (*sections[indices], gain)... };

    const auto advance = [&] (int stage, int start, int end)
    {
        for (int i = start; i < end; ++i)
            frames[i] = stages[stage].next (frames[i]) * (stage == last ? gain : 1.0);
    };

    (advance (indices, 0, std::min (last - indices, count)), ...);

    if (count > last)
    {
        Frame due[numStages + 1] { frames[last - indices]... }; // what each stage takes next

        for (int i = last; i < count; ++i)
        {
            due[0] = frames[i];
            ((due[numStages - indices] = stages[last - indices].next (due[last - indices])), ...);
            frames[i - last] = gain * due[numStages];
        }

        for (int stage = 1; stage < numStages; ++stage)
            frames[count - stage] = due[stage];
    }

    (advance (indices, std::max (last, count) - indices, count), ...);
    (stages[indices].keepMemory (*sections[indices]), ...);
}

void StereoSection::processSteady (StereoSection* const* sections, int numSections, Frame* frames, int count) noexcept
{
    switch (numSections)
    {
        case 1:     return processAlone (*sections[0], frames, count);
        case 2:     return processTogether (sections, frames, count, std::make_integer_sequence<int, 2>());
        case 3:     return processTogether (sections, frames, count, std::make_integer_sequence<int, 3>());
        case 4:     return processTogether (sections, frames, count, std::make_integer_sequence<int, 4>());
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

    memory = { kept (memory.band), kept (memory.low) };
}

} // namespace Dsp
