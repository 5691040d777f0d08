/*
 * Runs stereo frames through a high cut and then a low cut, in place. Both are computed side by
 * side: lanes 0 and 1 hold the high cut for left and right, lanes 2 and 3 the low cut, which works
 * up to eight frames behind. set() gives the glides new targets; process() advances them, has
 * design() work out coefficients and hands stretches with fixed coefficients to processSteady().
 * prepare() comes first, as the warped cutoffs depend on the sample rate.
 */
#include "CutFilters.h"

#include "effects/framework/dsp/Constants.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace corvane
{

using Dsp::FramePair, Dsp::loadFrames, Dsp::storeFrames;

namespace
{

constexpr double glideSeconds = 0.01;
constexpr int glideStep = 8; // frames between two designs while a cutoff moves

/** Frames between the two filters. Neither has to wait for the other with this many. */
constexpr int lag = 8;

float getWarpedFrequency (float hz, double sampleRate) noexcept
{
    // The tangent makes the cutoff land on the wanted frequency: a quarter of the sample rate
    // gives tan (pi / 4) = 1. The ratio is capped because the tangent has no bound near half the
    // rate.
    return (float) std::tan (Dsp::pi * std::min (hz / sampleRate, Dsp::highestFrequency));
}

} // namespace

template <typename Function>
void CutFilters::forEachGlide (Function&& function) noexcept
{
    for (auto& cutoff : cutoffs)
        function (cutoff);

    function (damping);
}

void CutFilters::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    // Forgotten, so that the next set() warps the cutoffs anew for this sample rate.
    cutoffHz = {};
    forEachGlide ([this] (Glide& glide) { glide.reset (sampleRate, glideSeconds); });
    reset();
}

void CutFilters::reset() noexcept
{
    forEachGlide ([] (Glide& glide) { glide.finish(); });
    framesOfStep = 0;
    state = {};
    design();
}

void CutFilters::set (const Cutoffs& left, const Cutoffs& right, float resonance) noexcept
{
    const std::array<float, 4> newHz { left.highHz, right.highHz, left.lowHz, right.lowHz };

    for (size_t i = 0; i < cutoffs.size(); ++i)
        if (std::exchange (cutoffHz[i], newHz[i]) != newHz[i])
            cutoffs[i].setTarget (getWarpedFrequency (newHz[i], sampleRate));

    if (std::exchange (resonanceOfTarget, resonance) != resonance)
        damping.setTarget (1.0f / resonance);

    // Until process() has started the glides, new settings hold at once.
    if (! damping.hasStarted())
        reset();
}

void CutFilters::set (float lowCutHz, float highCutHz, float resonance) noexcept
{
    set ({ lowCutHz, highCutHz }, { lowCutHz, highCutHz }, resonance);
}

void CutFilters::design() noexcept
{
    const double k = damping.get();

    for (size_t i = 0; i < cutoffs.size(); ++i)
    {
        const bool isHighCut = i < 2;
        const double g = cutoffs[i].get();
        // With g = 1 and k = 2, scale is 0.25, keepBand -0.5, and couple and follow are 0.5.
        const auto scale = 1.0 / (1.0 + g * (g + k));
        const auto keepBand = 2.0 * scale - 1.0, couple = 2.0 * scale * g, follow = couple * g;

        auto& c = coefficients;
        c.keepBand[i] = (float) keepBand;
        c.couple[i] = (float) couple;
        c.follow[i] = (float) follow;

        c.outputDifference[i] = (float) (isHighCut ? 0.5 * follow : scale);
        c.outputBand[i] = (float) (isHighCut ? 0.5 * couple : -scale * (g + k));
        c.outputLow[i] = isHighCut ? 1.0f : 0.0f;

        // Two steps in one, less what the state was: the rest is small and keeps its precision.
        c.bandByBand[i] = (float) (keepBand * keepBand - couple * couple - 1.0);
        // These come from putting the first step's result into the second. With g = 1, k = 2 and
        // an empty state, inputs a and b leave the band at (b - a) / 2 and low at (a + b) / 2, as
        // two single steps do.
        c.bandByLow[i] = (float) (-couple * (keepBand + 1.0 - follow));
        c.bandByInput[i] = (float) (couple * (keepBand - follow));
        c.lowByBand[i] = (float) (couple * (keepBand + 1.0 - follow));
        c.lowByLow[i] = (float) (follow * (follow - 2.0) - couple * couple);
        c.lowByInput[i] = (float) (couple * couple + follow * (1.0 - follow));
    }
}

inline FramePair CutFilters::step (const Coefficients& c, FramePair input, State& s) noexcept
{
    const auto difference = input - s.low;
    const auto output = c.outputDifference * difference + c.outputBand * s.band + c.outputLow * s.low;

    // Low goes first, as it needs the old band; the band uses the difference taken before low
    // changed.
    s.low = s.low + (c.couple * s.band + c.follow * difference);
    s.band = c.keepBand * s.band + c.couple * difference;
    return output;
}

/** Reaches the state after the second frame without waiting for the one after the first. */
inline void CutFilters::stepTwice (const Coefficients& c, FramePair& first, FramePair& second, State& s) noexcept
{
    // Has to be read from s before step() changes it. The two steps below give the outputs, and
    // the state they leave is replaced by this one.
    const State later { (s.band + (c.bandByInput * first + c.couple * second)) + (c.bandByBand * s.band + c.bandByLow * s.low),
                        (s.low + (c.lowByInput * first + c.follow * second)) + (c.lowByBand * s.band + c.lowByLow * s.low) };

    first = step (c, first, s);
    second = step (c, second, s);
    s = later;
}

void CutFilters::process (float* frames, int count) noexcept
{
    forEachGlide ([] (Glide& glide) { glide.start(); });

    while (count > 0)
    {
        if (framesOfStep == 0 && isGliding())
        {
            // A resonant low cut hears each step of the damping.
            framesOfStep = damping.isMoving() ? 1 : glideStep;
            forEachGlide ([this] (Glide& glide) { glide.advance (framesOfStep); });
            design();
        }

        // A step may outlast the block: of 8 frames with 5 left, 5 run now and 3 in the next call,
        // before a new design.
        const auto run = framesOfStep > 0 ? std::min (framesOfStep, count) : count;
        framesOfStep = std::max (0, framesOfStep - run);

        processSteady (frames, run);
        frames += 2 * run;
        count -= run;
    }
}

bool CutFilters::isGliding() const noexcept
{
    return damping.isMoving() || std::any_of (cutoffs.begin(), cutoffs.end(), [] (const auto& cutoff) { return cutoff.isMoving(); });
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

    // The low cut's lanes are computed too, but their output goes to unused and their state is put
    // back below.
    for (int i = 0; i < numAlone; ++i, high += 2)
        storeFrames (step (c, loadFrames (high, high), s), high, unused);

    s.band = FramePair { s.band[0], s.band[1], start.band[2], start.band[3] };
    s.low = FramePair { s.low[0], s.low[1], start.low[2], start.low[3] };

    // ... then the low cut follows ...
    auto* low = frames;
    auto* const end = frames + 2 * count;

    // With 20 frames, 8 run alone, 12 go in six pairs and the low cut ends with 8. It reads frames
    // that the high cut has already written.
    for (; high + 2 < end; high += 4, low += 4)
    {
        auto first = loadFrames (high, low), second = loadFrames (high + 2, low + 2);
        stepTwice (c, first, second, s);
        storeFrames (first, high, low);
        storeFrames (second, high + 2, low + 2);
    }

    for (; high < end; high += 2, low += 2)
        storeFrames (step (c, loadFrames (high, low), s), high, low);

    // Kept before the last loop, where the high cut's lanes run on with frames that aren't theirs.
    state = s;

    // ... and ends alone.
    for (; low < end; low += 2)
        storeFrames (step (c, loadFrames (low, low), s), unused, low);

    state.band = FramePair { state.band[0], state.band[1], s.band[2], s.band[3] };
    state.low = FramePair { state.low[0], state.low[1], s.low[2], s.low[3] };
}

} // namespace corvane
