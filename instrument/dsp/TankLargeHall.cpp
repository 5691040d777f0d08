/*
 * Makes a reverb from a loop of all-pass stages that share one memory and lie below its top.
 * updateDelayLengths places stages and taps for a size, updateCoefficients derives their gains,
 * and run plays a step: it feeds the loop, damps and modulates some delays, passes the stages and
 * sums the taps. They share one numbering, so the tables' order matters. The lengths have to be
 * set before the coefficients, since the loop's gain depends on its length.
 */
#include "TankLargeHall.h"

#include <cmath>

namespace fennik
{

namespace
{

NanReporter badNumbers { "NaturalReverb" };

/** The network's lengths are samples at this rate and middle size. */
constexpr float rateOfLengths = 34125.0f;

// The 14 rows of the network are stages 2 to 15, the loop's end is 16 and the 11 taps are 17 to
// 27. A further stage would move these numbers and those written out in run.
constexpr std::size_t firstStage = 2, loopEnd = 16, firstTap = 17;

/** A stage begins below the output of its base. Those that begin 20 or 40 samples below another's input lie inside it. */
struct Stage
{
    // Otherwise the number of a stage, not of a row. It has to come earlier in the table, because
    // its place must be known by then.
    std::size_t base; ///< 0 is the top
    // Grows with the size, while fixedOffset stays the same number of samples.
    float offset;
    int fixedOffset;
    float length, gain;
    bool nested;
};

constexpr Stage network[] {
    { 0, 0, 0, 239, 0.5f, false },
    { 2, 2, 0, 392, 0.45f, false },
    { 3, 1055, 0, 2556, 0.406f, false },
    { 3, 1055, 20, 1944, 0.25f, true },
    { 4, 344, 0, 3413, 0.406f, false },
    { 4, 344, 20, 2149, 0.25f, true },
    { 4, 344, 40, 1333, 0.25f, true },
    { 6, 1552, 20, 205, 0.5f, false },
    { 9, 0, 20, 329, 0.45f, false },
    { 10, 1460, 0, 2400, 0.406f, false },
    { 10, 1460, 20, 2032, 0.25f, true },
    { 11, 500, 0, 3485, 0.406f, false },
    { 11, 500, 20, 2145, 0.25f, true },
    { 11, 500, 40, 1457, 0.25f, true },
};

/** What is heard of the network: later taps fall or rise with the slope. */
struct Tap
{
    // The stage below whose output the tap lies, numbered like a base.
    std::size_t source;
    float offset;
    bool right;
    float gain;
    int order;
};

constexpr Tap taps[] {
    { 3, 0, true, 0.938f, 0 },
    { 4, 176, false, 0.938f, 0 },
    { 4, 40, true, 0.438f, 1 },
    { 4, 212, false, -0.438f, 1 },
    { 6, 36, true, 0.469f, 2 },
    { 6, 1532, true, 0.125f, 2 },
    { 10, 625, false, 0.938f, 3 },
    { 11, 24, true, 0.938f, 3 },
    { 11, 192, true, -0.438f, 4 },
    { 11, 358, false, 0.438f, 4 },
    { 13, 8, false, 0.125f, 5 },
};

} // namespace

TankLargeHall::TankLargeHall() : ReverbBase (highCut, badNumbers)
{
    parameters[decay] = 20.0f;
    parameters[density] = 1.0f;
    prepare (blockSize, sampleRate);
}

float TankLargeHall::convertFrom0to1 (std::size_t index, float normalised) const
{
    return index == decay ? normalised : ReverbBase::convertFrom0to1 (index, normalised);
}

int TankLargeHall::updateDelayLengths (float newSize)
{
    // Below a tenth, what lies 20 samples inside another stage would come too close to its end.
    const float scale = std::max ((1.8f * newSize + 0.2f) * sampleRate / rateOfLengths, 0.1f);
    auto number = firstStage;

    for (auto& stage : network)
    {
        const int base = stage.base == 0 ? ReverbMemory::top : stages[stage.base].read;
        // At size 0.5 and 48 kHz the scale is 1.547. Stage 4 then begins 1632 samples below the
        // output of stage 3 and is 3955 long; stage 5 begins at 1652 and is 3008 long, so it ends
        // well inside stage 4.
        stages[number++] = makeStage (base - (int) (stage.offset * scale + (float) stage.fixedOffset), stage.length * scale);
    }

    stages[loopEnd].read = stages[13].read - 20;

    for (std::size_t i = 0; i < std::size (taps); ++i)
        stages[firstTap + i].read = stages[taps[i].source].read - (int) (taps[i].offset * scale);

    slowModulator.set (0.25f, samplePeriod, (int) ((0.2f * newSize + 0.8f) * 121.0f * getGrowth()));
    fastModulator.set (2.8805f, samplePeriod, (int) (5.0f * getGrowth()));
    return stages[loopEnd].read;
}

void TankLargeHall::updateCoefficients()
{
    const float loopSeconds = (float) (ReverbMemory::top - stages[loopEnd].read) * samplePeriod;
    // The loop is to lose 60 dB within the decay time: a loop of 0.5 s and a decay of 2 s give
    // 10^-0.75 = 0.178, and four rounds make a thousandth. A decay of 0 would divide by 0 and
    // opens the loop instead.
    targetGains[loopEnd] = parameters[decay] > 0.0f ? std::min (std::pow (10.0f, -3.0f * loopSeconds / parameters[decay]), 1.0f) : 0.0f;

    auto number = firstStage;

    // Density scales the nested stages from 0 up to the table's gain; diffusion moves the others
    // between half of it and all of it.
    for (auto& stage : network)
        targetGains[number++] = stage.gain * (stage.nested ? parameters[density] : 0.5f * parameters[diffusion] + 0.5f);

    // The smallest rooms are louder and die away faster.
    const float smallness = std::max (1.0f - 12.0f * parameters[size] * sampleRate / rateOfLengths, 0.0f);
    // The level balances the slope. Without smallness, slope 0.5 gives level 1 and growth 1, so
    // the taps keep their table gains. At slope 0 the level is 1.5 and a tap of order 5 gets
    // 0.707^5 = 0.18 of it; at slope 1 the level is 0.5 and later taps rise.
    const float level = (1.5f - parameters[slope]) * (1.0f + 2.0f * smallness);
    const float growth = std::exp2 (parameters[slope]) * 0.707f * (1.0f - 0.75f * smallness);

    for (std::size_t i = 0; i < std::size (taps); ++i)
        targetGains[firstTap + i] = taps[i].gain * level * std::pow (growth, (float) taps[i].order);
}

void TankLargeHall::processNetwork (Step& sound, std::size_t numSamples)
{
    inFullSteps (sound, numSamples, [this] (Step& s, auto count) { run (s, count); });
}

template <class Count>
void TankLargeHall::run (Step& sound, Count count)
{
    const auto arrivingAt = [&] (std::size_t stage) { return memory.at (stages[stage].read); };
    const auto pass = [&] (std::size_t stage, const float* arriving) { allPass (stages[stage], gains[stage], arriving, count); };

    auto* __restrict beginning = memory.at (ReverbMemory::top);
    auto* __restrict middle = memory.at (stages[9].write);
    const auto* end = arrivingAt (loopEnd);
    const float loopGain = gains[loopEnd];

    for (std::size_t i = 0; i < count; ++i)
    {
        // The top is overwritten, which closes the loop. The right channel is added to what
        // already arrives at stage 9, so assigning there would cut off the first half of the
        // network.
        beginning[i] = loopGain * end[i] + sound.left[i];
        middle[i] += sound.right[i];
    }

    memory.hasWritten (ReverbMemory::top);
    memory.hasWritten (stages[9].write);

    // Two pairs of the innermost delays breathe, and two delays lose their highs and lows.
    Steps arriving5, arriving6, arriving8, arriving12, arriving15;
    // The modulated delays are read into arrays of their own, which stages 5, 8, 12 and 15 get
    // below in place of their plain outputs. The modulators move on only after both reads.
    slowModulator.read (memory, stages[8].read, arriving8, stages[5].read, arriving5);
    fastModulator.read (memory, stages[15].read, arriving15, stages[12].read, arriving12);
    slowModulator.advance (count);
    fastModulator.advance (count);
    // Copied so that damping changes the array and not the delay in the memory.
    std::copy_n (arrivingAt (6), stepSize, arriving6.begin());
    damp (arriving6, arriving15, count);

    pass (2, arrivingAt (2));
    pass (3, arrivingAt (3));
    pass (4, arrivingAt (4));
    pass (5, arriving5.data());
    pass (6, arriving6.data());
    pass (7, arrivingAt (7));
    pass (8, arriving8.data());
    pass (9, arrivingAt (9));
    pass (10, arrivingAt (10));
    pass (11, arrivingAt (11));
    pass (12, arriving12.data());
    pass (13, arrivingAt (13));
    pass (14, arrivingAt (14));
    pass (15, arriving15.data());

    // The input is in the memory by now, so its arrays can collect the taps; no dry sound remains
    // in them.
    sound = {};

    for (std::size_t i = 0; i < std::size (taps); ++i)
        addTap (taps[i].right ? sound.right : sound.left, stages[firstTap + i], gains[firstTap + i]);

    cutOutput (sound, count);
}

} // namespace fennik
