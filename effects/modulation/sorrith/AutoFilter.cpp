#include "AutoFilter.h"

#include "effects/modulation/common/SweepMath.h"

#include <cmath>

namespace corvane
{

namespace
{

constexpr double rampSeconds = 0.01;
constexpr float lowestHz = 20.0f, octavesAbove = 9.9657843f; // up to 20 kHz

} // namespace

void AutoFilter::prepare (double sampleRate) noexcept
{
    rate = sampleRate;
    path.prepare (rate);
    fade.reset (rate, rampSeconds);
    fade.jumpTo (1.0f);
}

bool AutoFilter::set (const Settings& settings, bool isNewSound) noexcept
{
    isNewSound = isNewSound || settings.shape != path.shape;

    if (isNewSound && fade.isRamping())
        return false;

    if (isNewSound)
        fadingPath = path;

    path.set (settings);

    if (isNewSound)
    {
        path.prepare (rate);
        fade.jumpTo (0.0f);
        fade.setTarget (1.0f);
    }

    return true;
}

void AutoFilter::process (float* const* channels, const float* const* controls, int numSamples) noexcept
{
    for (int start = 0; start < numSamples; start += chunkSize)
    {
        const auto count = std::min (chunkSize, numSamples - start);
        float* const samples[] = { channels[0] + start, channels[1] + start };
        const float* const control[] = { controls[0] + start, controls[1] + start };

        if (fade.isRamping())
            processFading (samples, control, count);
        else
            path.process (samples, control, count);

        if (! fade.isRamping())
            lastControls = { control[0][count - 1], control[1][count - 1] };
    }
}

void AutoFilter::processFading (float* const* channels, const float* const* controls, int numSamples) noexcept
{
    float fading[2][chunkSize], still[2][chunkSize], shares[chunkSize];
    float* const copies[] = { fading[0], fading[1] };
    const float* const stillControls[] = { still[0], still[1] };

    for (int channel = 0; channel < 2; ++channel)
    {
        std::copy_n (channels[channel], numSamples, fading[channel]);
        std::fill_n (still[channel], numSamples, lastControls[(size_t) channel]);
    }

    // A change of presets also changes the sweep, which may lead the old resonance to any place.
    fadingPath.process (copies, stillControls, numSamples);
    path.process (channels, controls, numSamples);
    fade.fill (shares, numSamples);

    for (int channel = 0; channel < 2; ++channel)
        for (int i = 0; i < numSamples; ++i)
            channels[channel][i] = fading[channel][i] + shares[i] * (channels[channel][i] - fading[channel][i]);
}

//==============================================================================
void AutoFilter::Path::prepare (double sampleRate) noexcept
{
    integrators = {};
    lowestOctave = (float) std::log2 (lowestHz / sampleRate);

    for (auto* ramp : { &cutoff, &depth, &q, &wetGain, &dryGain })
        ramp->reset (sampleRate, rampSeconds);
}

void AutoFilter::Path::set (const Settings& settings) noexcept
{
    shape = settings.shape;
    cutoff.setTarget (settings.cutoff);
    depth.setTarget (settings.depth);
    q.setTarget (settings.q);
    wetGain.setTarget (settings.wetGain);
    dryGain.setTarget (settings.dryGain);
}

void AutoFilter::Path::process (float* const* channels, const float* const* controls, int numSamples) noexcept
{
    float positions[chunkSize], depths[chunkSize], damping[chunkSize], wet[chunkSize];
    cutoff.fill (positions, numSamples);
    depth.fill (depths, numSamples);
    q.fill (damping, numSamples);
    wetGain.fill (wet, numSamples);

    // The output as a sum of the input and of the filter's two states: the high-pass is what both leave of the input.
    float ofInput[chunkSize], ofBand[chunkSize], ofLow[chunkSize];
    const auto lowShare = shape == Shape::lowPass ? 1.0f : 0.0f, highShare = shape == Shape::highPass ? 1.0f : 0.0f,
               bandShare = shape == Shape::bandPass ? 1.0f : 0.0f;
    dryGain.fill (ofInput, numSamples);

    for (int i = 0; i < numSamples; ++i)
    {
        damping[i] = 1.0f / damping[i];

        const auto high = highShare * wet[i];
        ofInput[i] += high;
        ofBand[i] = wet[i] * bandShare - high * damping[i];
        ofLow[i] = wet[i] * lowShare - high;
    }

    // Gain of an integrator, and what the filter's loop makes of its state and of its input
    float gains[2][chunkSize], fromState[2][chunkSize], fromInput[2][chunkSize];

    for (int channel = 0; channel < 2; ++channel)
        for (int i = 0; i < numSamples; ++i)
        {
            const auto position = limitTo (0.0f, 1.0f, positions[i] + 0.5f * depths[i] * controls[channel][i]);
            const auto gain = fastTanPi (fastExp2 (lowestOctave + octavesAbove * position));
            gains[channel][i] = gain;
            fromState[channel][i] = 1.0f / (1.0f + gain * (gain + damping[i]));
            fromInput[channel][i] = gain * fromState[channel][i];
        }

    auto state = integrators;

    for (int i = 0; i < numSamples; ++i)
        for (int channel = 0; channel < 2; ++channel)
        {
            auto& [first, second] = state[(size_t) channel];
            const auto input = channels[channel][i];
            const auto band = fromState[channel][i] * first + fromInput[channel][i] * (input - second);
            const auto step = gains[channel][i] * band;
            const auto low = second + step;
            first = (band + band) - first;
            second += step + step;

            channels[channel][i] = ofInput[i] * input + ofBand[i] * band + ofLow[i] * low;
        }

    integrators = state;
}

} // namespace corvane
