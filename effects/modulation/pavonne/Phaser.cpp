#include "Phaser.h"

#include "effects/modulation/common/SweepMath.h"

#include <cmath>

namespace corvane
{

namespace
{

constexpr double rampSeconds = 0.01;

/** Full feedback lets a tone in the chain grow without end. */
constexpr float largestFeedback = 2.0f;

/** Moves a signal on through the stages and returns what comes out.

    A stage is y = c x + x' - c y', where x' and y' are the last values. Two stages are worked out as one, which halves the
    chain of results that have to wait for each other.
*/
template <typename Signals>
float passThrough (Signals& signals, int numStages, float c, float input) noexcept
{
    const auto cc = c * c;
    int stage = 0;

    for (; stage + 1 < numStages; stage += 2)
    {
        auto* last = signals.data() + stage;
        const auto firstRest = last[0] - c * last[1];
        const auto secondRest = last[1] - c * last[2];

        last[0] = input;
        last[1] = c * input + firstRest;
        input = cc * input + (c * firstRest + secondRest);
    }

    if (stage < numStages)
    {
        const auto rest = signals[(size_t) stage] - c * signals[(size_t) stage + 1];
        signals[(size_t) stage] = input;
        input = c * input + rest;
    }

    return signals[(size_t) numStages] = input;
}

} // namespace

void Phaser::prepare (double sampleRate) noexcept
{
    sampleRateOctave = (float) std::log2 (sampleRate);

    for (auto& chain : chains)
    {
        chain.signals = {};
        chain.dcBlocker.prepare (sampleRate);
    }

    for (auto* ramp : { &floorOctave, &ceilingOctave, &feedback, &wetGain, &dryGain })
        ramp->reset (sampleRate, rampSeconds);
}

void Phaser::set (const Settings& settings) noexcept
{
    floorOctave.setTarget (std::log2 (settings.floorHz));
    ceilingOctave.setTarget (std::log2 (settings.ceilingHz));
    feedback.setTarget (settings.feedback);
    wetGain.setTarget (settings.wetGain);
    dryGain.setTarget (settings.dryGain);
    numStages = settings.numStages;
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
    float floors[chunkSize], ceilings[chunkSize], feedbacks[chunkSize], wet[chunkSize], dry[chunkSize];
    floorOctave.fill (floors, numSamples);
    ceilingOctave.fill (ceilings, numSamples);
    feedback.fill (feedbacks, numSamples);
    wetGain.fill (wet, numSamples);
    dryGain.fill (dry, numSamples);

    float coefficients[chunkSize];

    for (int i = 0; i < numSamples; ++i)
    {
        const auto lowest = floors[i] < ceilings[i] ? floors[i] : ceilings[i];
        const auto octave = lowest + 0.5f * (control[i] + 1.0f) * (ceilings[i] - lowest);
        const auto tangent = fastTanPi (fastExp2 (octave - sampleRateOctave));
        coefficients[i] = (tangent - 1.0f) / (tangent + 1.0f);
    }

    auto state = chains;

    for (int i = 0; i < numSamples; ++i)
        for (int channel = 0; channel < 2; ++channel)
        {
            auto& [signals, dcBlocker, lastOutput] = state[(size_t) channel];
            const auto input = channels[channel][i];
            const auto fedBack = limitTo (-largestFeedback, largestFeedback, feedbacks[i] * dcBlocker.process (lastOutput));
            lastOutput = passThrough (signals, numStages, coefficients[i], input + fedBack);
            channels[channel][i] = wet[i] * lastOutput + dry[i] * input;
        }

    chains = state;
}

} // namespace corvane
