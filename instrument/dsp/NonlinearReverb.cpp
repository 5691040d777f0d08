/*
 * Sums both channels to mono, cuts the sum and sends it through a row of all-passes laid out
 * downwards in one delay memory, with no way back to the start. updateDelayLengths places the row,
 * and updateCoefficients sets its targets. The first numStages gains belong to the all-passes, the
 * next numStages to their taps, and run reads them by the same indexes.
 */
#include "NonlinearReverb.h"

namespace fennik
{

namespace
{

NanReporter badNumbers { "NonlinearReverb" };

/** Each begins some samples below the one before. Its output goes to one channel, and half as loud to the other. */
struct Stage
{
    float offset;
    int fixedOffset;
    float length, gain;
    bool right;
    float level;
};

constexpr Stage network[] {
    { 0, 0, 45, 0.65f, false, 0.6f },     { 0, 145, 247, 0.55f, true, 0.6f },   { 777, 0, 235, 0.55f, false, -0.6f },
    { 232, 0, 311, 0.55f, true, -0.6f },  { 407, 0, 589, 0.55f, false, 0.6f },  { 191, 0, 277, 0.55f, true, 0.6f },
    { 475, 0, 167, 0.65f, false, -0.6f }, { 115, 0, 105, 0.65f, true, -0.6f },  { 300, 0, 208, 0.65f, true, 0.6f },
    { 451, 0, 200, 0.65f, false, 0.6f },  { 261, 0, 156, 0.65f, false, -0.6f }, { 257, 0, 231, 0.55f, true, -0.9f },
};

} // namespace

NonlinearReverb::NonlinearReverb() : ReverbBase (highCut, badNumbers)
{
    parameters[slope] = 0.75f;
    parameters[diffusion] = 1.0f;
    parameters[density] = 1.0f;
    prepare (blockSize, sampleRate);
}

int NonlinearReverb::updateDelayLengths (float newSize)
{
    // At 44100 Hz a size of 0 gives a scale of 0.125 and a size of 1 gives 3.125. The fixed offset
    // is added after scaling, so the second stage begins 145 samples below the first at any size.
    const float scale = (3.0f * newSize + 0.125f) * sampleRate / 44100.0f;
    int place = ReverbMemory::top;

    for (std::size_t i = 0; i < numStages; ++i)
    {
        stages[i] = makeStage (place - (int) (network[i].offset * scale + (float) network[i].fixedOffset), network[i].length * scale);
        place = stages[i].read;
    }

    return place;
}

void NonlinearReverb::updateCoefficients()
{
    // The last pair of stages is the loudest when the room swells, the first when it dies away.
    const float swelling = 2.0f * parameters[slope] - 1.0f;
    // The level falls by the same ratio from pair to pair. A slope of 0.75 gives swelling 0.5,
    // loudest 1.25 and ratio 0.75, so the last pair gets 1.25, the one before it 0.94 and the
    // first about 0.3. At 0.5 all pairs get 1; at 0 or 1 the ratio is 0 and a single pair is
    // heard.
    const float loudest = 1.0f + swelling * swelling, ratio = 2.0f - loudest;
    float level = loudest;

    for (std::size_t pair = 0; pair < numStages / 2; ++pair)
    {
        const auto first = 2 * (swelling >= 0.0f ? numStages / 2 - 1 - pair : pair);

        for (auto stage : { first, first + 1 })
        {
            targetGains[stage] = network[stage].gain * 0.5f * (parameters[density] + parameters[size]);
            targetGains[numStages + stage] = network[stage].level * level;
        }

        level *= ratio;
    }
}

void NonlinearReverb::processNetwork (Step& sound, std::size_t numSamples)
{
    inFullSteps (sound, numSamples, [this] (Step& s, auto count) { run (s, count); });
}

template <class Count>
void NonlinearReverb::run (Step& sound, Count count)
{
    for (std::size_t i = 0; i < stepSize; ++i)
        sound.left[i] += sound.right[i];

    cutInput (sound.left, count);
    std::copy_n (sound.left.begin(), (std::size_t) count, memory.at (ReverbMemory::top));
    memory.hasWritten (ReverbMemory::top);

    Steps left {}, right {};

    for (std::size_t i = 0; i < numStages; ++i)
    {
        allPass (stages[i], gains[i], memory.at (stages[i].read), count);
        addTap (network[i].right ? right : left, stages[i], gains[numStages + i]);
    }

    for (std::size_t i = 0; i < stepSize; ++i)
    {
        // The taps were summed in buffers of their own, so the right channel still gets the left
        // sum as it was before this mix.
        sound.left[i] = left[i] + 0.5f * right[i];
        sound.right[i] = right[i] + 0.5f * left[i];
    }
}

} // namespace fennik
