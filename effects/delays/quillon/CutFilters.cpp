/*
 * Filters stereo frames in place, first by a low pass at the high cutoff, then by a high pass at
 * the low one, each in its own half of a vector. set() gives targets to three ramps; process()
 * advances them in short runs, has design() turn their values into coefficients, and lets
 * processSteady() apply these to the state carried from call to call. prepare() has to come before
 * set(), because the cutoffs are converted with the sample rate it stores.
 */
#include "CutFilters.h"

#include <algorithm>
#include <cmath>

namespace corvane
{

namespace
{

constexpr double pi = 3.14159265358979323846;
constexpr double glideSeconds = 0.01;
constexpr int glideStep = 8; // frames between two designs while a cutoff moves
constexpr double highestCutoff = 0.49; // of the sample rate

/** Frames between the two filters. Neither has to wait for the other with this many. */
constexpr int lag = 8;

// The tangent grows without bound towards half the sample rate and is negative just above it, so
// the ratio stops at 0.49. At 48000 Hz, a cutoff of 12000 Hz gives tan (pi / 4) = 1, and 30000 Hz
// is held at about 31.8.
float getWarpedFrequency (float hz, double sampleRate) noexcept
{
    return (float) std::tan (pi * std::min (hz / sampleRate, highestCutoff));
}

} // namespace

void CutFilters::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;

    for (auto* ramp : { &highCut, &lowCut, &damping })
        ramp->reset (sampleRate, glideSeconds);

    reset();
}

void CutFilters::reset() noexcept
{
    for (auto* ramp : { &highCut, &lowCut, &damping })
        ramp->jumpTo (ramp->getTarget());

    state = {};
    design();
}

// The damping is the inverse of the resonance, which must not be zero: 2 gives 0.5. No
// coefficients change here; process() designs them while a ramp moves.
void CutFilters::set (float lowCutHz, float highCutHz, float resonance) noexcept
{
    highCut.setTarget (getWarpedFrequency (highCutHz, sampleRate));
    lowCut.setTarget (getWarpedFrequency (lowCutHz, sampleRate));
    damping.setTarget (1.0f / resonance);
}

// Works out both filters from g, the warped cutoff, and k, the damping. A constant input x settles
// at band = 0 and low = x, where the high cut gives (1 - 0.5 * follow) * x + 0.5 * follow * x = x
// and the low cut gives scale * x - scale * x = 0.
void CutFilters::design() noexcept
{
    const double k = damping.getCurrent();

    for (const int filter : { 0, 1 })
    {
        const auto set = [filter] (Mixture& mixture, double byBand, double byLow, double byInput, double bySecondInput = 0.0)
        {
            const auto setPair = [filter] (FramePair& pair, double value) { pair[2 * filter] = pair[2 * filter + 1] = (float) value; };
            setPair (mixture.byBand, byBand);
            setPair (mixture.byLow, byLow);
            setPair (mixture.byInput, byInput);
            setPair (mixture.bySecondInput, bySecondInput);
        };

        const double g = (filter == 0 ? highCut : lowCut).getCurrent();
        const auto scale = 1.0 / (1.0 + g * (g + k));

        // band += bandLoss * band + couple * (input - low)
        // low  += couple * band + follow * (input - low)
        const auto couple = 2.0 * scale * g, follow = couple * g, bandLoss = 2.0 * scale - 2.0;

        const auto byBand = filter == 0 ? 0.5 * couple : -scale * (g + k);
        const auto byLow = filter == 0 ? 1.0 - 0.5 * follow : -scale;
        const auto byInput = filter == 0 ? 0.5 * follow : scale;

        auto& c = coefficients;
        set (c.output, byBand, byLow, byInput);
        set (c.bandChange, bandLoss, -couple, couple);
        set (c.lowChange, couple, -follow, follow);

        // These follow from putting the state after the first frame into the equations for the
        // second: band * (1 + bandLoss) + couple * (first - low), and low * (1 - follow) + couple
        // * band + follow * first. A change to the mixtures above has to be carried over here, or
        // pairs and single frames no longer agree.
        set (c.secondOutput, byBand * (1.0 + bandLoss) + byLow * couple, byLow * (1.0 - follow) - byBand * couple,
             byBand * couple + byLow * follow, byInput);
        set (c.bandChangeOfTwo, bandLoss * (2.0 + bandLoss) - couple * couple, -couple * (2.0 + bandLoss - follow),
             couple * (1.0 + bandLoss - follow), couple);
        set (c.lowChangeOfTwo, couple * (2.0 + bandLoss - follow), -follow * (2.0 - follow) - couple * couple,
             couple * couple + follow * (1.0 - follow), follow);
    }
}

inline FramePair CutFilters::step (const Coefficients& c, FramePair input, State& s) noexcept
{
    const auto mix = [&] (const Mixture& m) { return m.byInput * input + (m.byBand * s.band + m.byLow * s.low); };

    const auto output = mix (c.output);
    s = { s.band + mix (c.bandChange), s.low + mix (c.lowChange) };
    return output;
}

inline void CutFilters::stepTwice (const Coefficients& c, FramePair& first, FramePair& second, State& s) noexcept
{
    const auto change = [&] (const Mixture& m, FramePair value)
    {
        return (value + (m.byInput * first + m.bySecondInput * second)) + (m.byBand * s.band + m.byLow * s.low);
    };

    // Both inputs and the old state are needed up to the last sum, so the new state waits in
    // `later`, and `first` is overwritten after `second` has used it.
    const State later { change (c.bandChangeOfTwo, s.band), change (c.lowChangeOfTwo, s.low) };
    const auto output = c.output.byInput * first + (c.output.byBand * s.band + c.output.byLow * s.low);

    second = (c.secondOutput.byInput * first + c.secondOutput.bySecondInput * second)
             + (c.secondOutput.byBand * s.band + c.secondOutput.byLow * s.low);
    first = output;
    s = later;
}

void CutFilters::process (float* frames, int count) noexcept
{
    while (count > 0)
    {
        auto run = count;

        if (highCut.isRamping() || lowCut.isRamping() || damping.isRamping())
        {
            run = std::min (run, glideStep);

            // The ramps move before the design, so that the advance which ends a glide is still
            // followed by a design, and steady runs keep those coefficients.
            for (auto* ramp : { &highCut, &lowCut, &damping })
                ramp->advance (run);

            design();
        }

        processSteady (frames, run);
        frames += 2 * run;
        count -= run;
    }
}

void CutFilters::processSteady (float* frames, int count) noexcept
{
    const auto c = coefficients;
    const auto start = state;
    auto s = start;
    float unused[2];

    // The high cut begins alone ...
    const auto numAlone = std::min (lag, count);
    auto* high = frames;

    // The low cut's half gets a frame that isn't ready for it. Its output goes to `unused`, and
    // its state is put back to `start` below.
    for (int i = 0; i < numAlone; ++i, high += 2)
        storeFrames (step (c, loadFrames (high, high), s), high, unused);

    s.band = FramePair { s.band[0], s.band[1], start.band[2], start.band[3] };
    s.low = FramePair { s.low[0], s.low[1], start.low[2], start.low[3] };

    // ... then the low cut follows ...
    auto* low = frames;
    auto* const end = frames + 2 * count;

    // The low cut reads eight frames behind, where the high cut has already left its output. With
    // 21 frames, the high cut takes 0 to 7 alone, six pairs reach 19, the single step takes 20
    // together with 12, and the low cut ends with 13 to 20. With eight or fewer, both loops are
    // skipped.
    for (; high + 2 < end; high += 4, low += 4)
    {
        auto first = loadFrames (high, low), second = loadFrames (high + 2, low + 2);
        stepTwice (c, first, second, s);
        storeFrames (first, high, low);
        storeFrames (second, high + 2, low + 2);
    }

    for (; high < end; high += 2, low += 2)
        storeFrames (step (c, loadFrames (high, low), s), high, low);

    // The high cut's state is kept now, since the steps below run its half on frames it has
    // already had.
    state = s;

    // ... and ends alone.
    for (; low < end; low += 2)
        storeFrames (step (c, loadFrames (low, low), s), unused, low);

    state.band = FramePair { state.band[0], state.band[1], s.band[2], s.band[3] };
    state.low = FramePair { state.low[0], state.low[1], s.low[2], s.low[3] };
}

} // namespace corvane
