#include "Phaser.h"

#include "effects/modulation/common/SweepMath.h"

#include <cmath>

namespace corvane
{

namespace
{

constexpr double rampSeconds = 0.01;
constexpr double stagesRampSeconds = 0.02;

/** A tone at full scale stays clean up to a feedback of 80 %. */
constexpr float loudestFeedback = 4.0f;

/** Sends a signal through the stages and returns what comes out.

    Each stage turns the pair of its input and its memory by an angle with the cosine c and the sine s. Two stages are
    worked out as one, which halves the chain of results that have to wait for each other.
*/
Dsp::Frame passThrough (Dsp::Frame* memories, int numStages, float c, float s, Dsp::Frame input) noexcept
{
    const auto cc = c * c;
    int stage = 0;

    for (; stage + 1 < numStages; stage += 2)
    {
        auto& first = memories[stage];
        auto& second = memories[stage + 1];
        const auto fromFirst = s * first, fromSecond = s * second;
        const auto between = c * input + fromFirst;

        first = s * input - c * first;
        second = s * between - c * second;
        input = cc * input + (c * fromFirst + fromSecond);
    }

    if (stage < numStages)
    {
        auto& last = memories[stage];
        const auto output = c * input + s * last;
        last = s * input - c * last;
        return output;
    }

    return input;
}

} // namespace

void Phaser::prepare (double sampleRate) noexcept
{
    sampleRateOctave = (float) std::log2 (sampleRate);

    chain = {};
    chain.dcBlocker.prepare (sampleRate);

    for (auto* ramp : { &floorOctave, &ceilingOctave, &feedback, &wetGain, &dryGain })
        ramp->prepareToStart (sampleRate, rampSeconds);

    numStages.prepareToStart (sampleRate, stagesRampSeconds);
}

void Phaser::set (const Settings& settings) noexcept
{
    numStages.setTarget ((float) settings.numStages);
    floorOctave.setTarget (std::log2 (settings.floorHz));
    ceilingOctave.setTarget (std::log2 (settings.ceilingHz));
    feedback.setTarget (std::min (settings.feedback, strongestFeedback));
    wetGain.setTarget (settings.wetGain);
    dryGain.setTarget (settings.dryGain);
}

void Phaser::process (float* const* channels, const float* control, int numSamples) noexcept
{
    for (int start = 0; start < numSamples; start += chunkSize)
    {
        float* const samples[] = { channels[0] + start, channels[1] + start };
        processChunk (samples, control + start, std::min (chunkSize, numSamples - start));
    }
}

void Phaser::processChunk (float* const* channels, const float* control, int numSamples) noexcept
{
    float stages[chunkSize], floors[chunkSize], ceilings[chunkSize], feedbacks[chunkSize], wet[chunkSize], dry[chunkSize];
    numStages.fill (stages, numSamples);
    floorOctave.fill (floors, numSamples);
    ceilingOctave.fill (ceilings, numSamples);
    feedback.fill (feedbacks, numSamples);
    wetGain.fill (wet, numSamples);
    dryGain.fill (dry, numSamples);

    float cosines[chunkSize], sines[chunkSize];

    for (int i = 0; i < numSamples; ++i)
    {
        const auto lowest = floors[i] < ceilings[i] ? floors[i] : ceilings[i];
        const auto octave = lowest + 0.5f * (control[i] + 1.0f) * (ceilings[i] - lowest);
        const auto tangent = fastTanPi (fastExp2 (octave - sampleRateOctave));
        cosines[i] = (tangent - 1.0f) / (tangent + 1.0f);
        sines[i] = 2.0f * std::sqrt (tangent) / (tangent + 1.0f);
    }

    auto [memories, output, dcBlocker] = chain;

    for (int i = 0; i < numSamples; ++i)
    {
        const Dsp::Frame input { channels[0][i], channels[1][i] };
        const auto fedBack = Dsp::limit (feedbacks[i] * dcBlocker.process (output), loudestFeedback);
        const auto wholeStages = (int) stages[i];
        output = passThrough (memories.data(), wholeStages, cosines[i], sines[i], input + fedBack);

        // A stage that turns the phase by half a cycle turns the sound over: that takes a fade without corners.
        if (const auto part = stages[i] - (float) wholeStages, share = part * part * (3.0f - 2.0f * part); part > 0.0f)
            output += share * (passThrough (&memories[(size_t) wholeStages], 1, cosines[i], sines[i], output) - output);

        const auto mixed = wet[i] * output + dry[i] * input;
        channels[0][i] = (float) mixed[0];
        channels[1][i] = (float) mixed[1];
    }

    // What a stage held when it was left would be an old sound when it is needed again.
    std::fill (memories.begin() + (int) std::ceil (stages[numSamples - 1]), memories.end(), Dsp::Frame {});
    chain = { memories, output, dcBlocker };
}

} // namespace corvane
