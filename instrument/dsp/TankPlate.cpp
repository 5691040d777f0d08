/*
 * Feeds the sum of both channels through four short all-passes into a loop of two halves, and
 * makes stereo sound from taps along that loop. All delays lie one below the other in one memory,
 * so that one stage's output place is the next one's input. updateDelayLengths lays out these
 * places, updateCoefficients takes the loop's length from them to set the gains, and run
 * calculates a step of samples. The lengths therefore have to be known before the gains.
 */
#include "TankPlate.h"

#include <cmath>

namespace fennik
{

namespace
{

NanReporter badNumbers { "PlateReverb" };

/** The network's lengths are samples at this rate and half the size. */
constexpr float rateOfLengths = 29761.0f;

// Stages and gains share their numbers: 1 to 4 before the tank, 5 to 8 in it, 9 for the return, 10
// to 23 for the 14 taps.
constexpr std::size_t loopReturn = 9, firstTap = 10;

/** What is heard of the long delays: later taps fall or rise with the slope. */
struct Tap
{
    std::size_t source;
    float offset;
    bool right;
    float gain;
};

// An offset has to stay below the long delay after its source: 4453 after stage 5, 3720 after 6,
// 4217 after 7, 3143 after 8. The place in the list sets the level through orderOf, so moving a
// tap changes its gain.
constexpr Tap taps[] {
    { 5, 353, true, 0.6f },   { 7, 1266, false, 0.6f }, { 7, 2111, true, -0.6f }, { 5, 1990, false, -0.6f }, { 7, 2974, false, 0.6f },
    { 5, 3627, true, 0.6f },  { 6, 187, false, -0.6f }, { 8, 121, true, -0.6f },  { 8, 335, true, -0.6f },   { 6, 1066, false, -0.6f },
    { 6, 1228, true, -0.6f }, { 8, 1913, false, -0.6f }, { 8, 1996, false, 0.6f }, { 6, 2673, true, 0.6f },
};

/** The first two taps share a level, and so do each two that follow. */
constexpr int orderOf (std::size_t tap) { return (int) tap / 2; }

} // namespace

TankPlate::TankPlate() : ReverbBase (highCut, badNumbers)
{
    parameters[decay] = 20.0f;
    parameters[diffusion] = 1.0f;
    parameters[density] = 1.0f;
    prepare (blockSize, sampleRate);
}

float TankPlate::convertFrom0to1 (std::size_t index, float normalised) const
{
    return index == decay ? normalised : ReverbBase::convertFrom0to1 (index, normalised);
}

int TankPlate::updateDelayLengths (float newSize)
{
    // A size of 0.5 at 44.1 kHz gives 44100 / 29761 = 1.48, unless a limit is reached first.
    const float growth = getGrowth(), scale = std::clamp (2.0f * newSize * sampleRate / rateOfLengths, 0.25f * growth, 2.8f * growth);
    const auto below = [&] (std::size_t stage, float offset) { return stages[stage].read - (int) (offset * scale); };

    stages[1] = makeStage (ReverbMemory::top, 142 * scale);
    stages[2] = makeStage (stages[1].read, 107 * scale);
    stages[3] = makeStage (stages[2].read, 379 * scale);
    stages[4] = makeStage (stages[3].read, 277 * scale);
    stages[5] = makeStage (stages[4].read - 20, 688 * scale);
    stages[6] = makeStage (below (5, 4453), 1800 * scale);
    stages[7] = makeStage (below (6, 3720), 924 * scale);
    stages[8] = makeStage (below (7, 4217), 2656 * scale);
    // From the tank's entry to the end of the last long delay: the difference of the two is the
    // length of the whole loop.
    stages[loopReturn] = { stages[5].write, stages[8].read - (int) (3143 * scale + 20.0f) };

    for (std::size_t i = 0; i < std::size (taps); ++i)
        stages[firstTap + i].read = below (taps[i].source, taps[i].offset);

    const int depth = (int) ((0.25f * scale + 0.5f * growth) * 16.0f);
    slowModulator.set (0.25f, samplePeriod, depth);
    fastModulator.set (2.8805f, samplePeriod, depth);
    return stages[loopReturn].read;
}

void TankPlate::updateCoefficients()
{
    // The loop passes this gain twice.
    const float loopSeconds = (float) (stages[loopReturn].write - stages[loopReturn].read) * samplePeriod;
    // 60 dB are a factor of 10^-3, so each of the two passes takes 10^-1.5 per decay time. A loop
    // of 0.5 s with a decay of 20 s gives 0.917, or 0.841 for a whole round. A decay of 0 must not
    // get into the division.
    const float loopGain = parameters[decay] > 0.0f ? std::min (std::pow (10.0f, -1.5f * loopSeconds / parameters[decay]), 1.0f) : 0.0f;

    targetGains[1] = targetGains[2] = 0.75f * parameters[density];
    targetGains[3] = targetGains[4] = 0.625f * parameters[density];
    targetGains[5] = targetGains[7] = 0.7f * parameters[diffusion];
    targetGains[6] = targetGains[8] = std::clamp (loopGain + 0.15f, 0.25f, 0.5f);
    targetGains[loopReturn] = loopGain;

    const float level = 1.5f - parameters[slope];
    // With a slope of 0 and a loop gain from 0.25 up, each pair of taps has 0.707 times the level
    // of the one before; a slope of 0.5 keeps them level. Smaller loop gains make the taps fall
    // faster.
    const float growth = std::exp2 (parameters[slope]) * 0.707f * std::min (2.0f * loopGain + 0.5f, 1.0f);

    for (std::size_t i = 0; i < std::size (taps); ++i)
        targetGains[firstTap + i] = taps[i].gain * level * std::pow (growth, (float) orderOf (i));
}

void TankPlate::processNetwork (Step& sound, std::size_t numSamples)
{
    inFullSteps (sound, numSamples, [this] (Step& s, auto count) { run (s, count); });
}

template <class Count>
void TankPlate::run (Step& sound, Count count)
{
    const auto arrivingAt = [&] (std::size_t stage) { return memory.at (stages[stage].read); };
    const auto pass = [&] (std::size_t stage, const float* arriving) { allPass (stages[stage], gains[stage], arriving, count); };

    auto* __restrict beginning = memory.at (ReverbMemory::top);
    auto* __restrict tank = memory.at (stages[loopReturn].write);
    const auto* end = arrivingAt (loopReturn);
    const float loopGain = gains[loopReturn];

    for (std::size_t i = 0; i < count; ++i)
    {
        beginning[i] = sound.left[i] + sound.right[i];
        // The diffused input is already at this place, so the loop's end is added to it.
        tank[i] += loopGain * end[i];
    }

    memory.hasWritten (ReverbMemory::top);
    memory.hasWritten (stages[loopReturn].write);

    // All delays of the tank breathe, and the first of each half loses its highs and lows.
    Steps arriving5, arriving6, arriving7, arriving8;
    slowModulator.read (memory, stages[5].read, arriving5, stages[8].read, arriving8);
    fastModulator.read (memory, stages[7].read, arriving7, stages[6].read, arriving6);
    slowModulator.advance (count);
    fastModulator.advance (count);
    damp (arriving5, arriving7, count);

    // In the order of the signal: each of the first four works on what the one before has just
    // left at its own start.
    pass (1, arrivingAt (1));
    pass (2, arrivingAt (2));
    pass (3, arrivingAt (3));
    pass (4, arrivingAt (4));
    pass (5, arriving5.data());
    pass (6, arriving6.data());
    pass (7, arriving7.data());
    pass (8, arriving8.data());

    // The second half gets the input, too, and the first half's end.
    const auto* diffused = arrivingAt (4);
    auto* __restrict secondHalf = memory.at (stages[7].write);
    auto* __restrict firstEnd = memory.at (stages[6].read);

    for (std::size_t i = 0; i < count; ++i)
    {
        secondHalf[i] += diffused[i];
        // Has to follow stage 6, whose output this is. Together with the gain at the tank's entry,
        // it makes the two passes that updateCoefficients counts on.
        firstEnd[i] *= loopGain;
    }

    memory.hasWritten (stages[7].write);
    memory.hasWritten (stages[6].read);

    // The input is in the memory by now, so the same buffers can collect the taps.
    sound = {};

    for (std::size_t i = 0; i < std::size (taps); ++i)
        addTap (taps[i].right ? sound.right : sound.left, stages[firstTap + i], gains[firstTap + i]);

    cutOutput (sound, count);
}

} // namespace fennik
