/*
 * Filters two channels with a swept state-variable filter and mixes in the dry signal. set only
 * gives the ramps new targets; process cuts the block into chunks, and processChunk turns the
 * ramps and the controls into coefficients before it runs the filter. Only that last loop needs
 * the filter's states from the sample before. prepare has to come first, since it clears the
 * states and sets the frequency scale.
 */
#include "AutoFilter.h"

#include "effects/modulation/common/SweepMath.h"

#include <cmath>

namespace corvane
{

namespace
{

constexpr double rampSeconds = 0.01;
// The range is log2 (1000) octaves, so a position of 0.5 lies at 20 * sqrt (1000), about 632 Hz.
constexpr float lowestHz = 20.0f, octavesAbove = 9.9657843f; // up to 20 kHz

} // namespace

void AutoFilter::prepare (double sampleRate) noexcept
{
    integrators = {};
    // At 48 kHz this is log2 (20 / 48000), about -11.23. Adding octaves to it gives a frequency
    // relative to the sample rate.
    lowestOctave = (float) std::log2 (lowestHz / sampleRate);

    for (auto* ramp : { &cutoff, &depth, &q, &wetGain, &dryGain, &highShare, &bandShare })
        ramp->prepareToStart (sampleRate, rampSeconds);
}

void AutoFilter::set (const Settings& settings) noexcept
{
    cutoff.setTarget (settings.cutoff);
    depth.setTarget (settings.depth);
    q.setTarget (settings.q);
    wetGain.setTarget (settings.wetGain);
    dryGain.setTarget (settings.dryGain);
    // With both shares at 0 the low-pass is left. A change of shape moves the shares along their
    // ramps, which fades between the shapes.
    highShare.setTarget (settings.shape == Shape::highPass ? 1.0f : 0.0f);
    bandShare.setTarget (settings.shape == Shape::bandPass ? 1.0f : 0.0f);
}

void AutoFilter::process (float* const* channels, const float* const* controls, int numSamples) noexcept
{
    // These two are not read with fill, so they are started here, once for all chunks.
    highShare.start();
    bandShare.start();

    for (int start = 0; start < numSamples; start += chunkSize)
    {
        float* const samples[] = { channels[0] + start, channels[1] + start };
        const float* const control[] = { controls[0] + start, controls[1] + start };
        processChunk (samples, control, std::min (chunkSize, numSamples - start));
    }
}

void AutoFilter::processChunk (float* const* channels, const float* const* controls, int numSamples) noexcept
{
    float positions[chunkSize], depths[chunkSize], damping[chunkSize], wet[chunkSize];
    cutoff.fill (positions, numSamples);
    depth.fill (depths, numSamples);
    // Holds Q until weigh replaces it by 1 / Q, so weigh must run before the loop coefficients are
    // worked out. Q must be above 0.
    q.fill (damping, numSamples);
    wetGain.fill (wet, numSamples);

    // The output as a sum of the input and of the filter's two states: the high-pass is what both leave of the input.
    float ofInput[chunkSize], ofBand[chunkSize], ofLow[chunkSize];
    dryGain.fill (ofInput, numSamples);

    // The high-pass is input - damping * band - low. With wet at 1 and dry at 0, the weights of
    // input, band and low are 1, -damping and -1 for the high-pass, 0, 1 and 0 for the band-pass,
    // and 0, 0 and 1 for the low-pass.
    const auto weigh = [&] (auto&& getHighShare, auto&& getBandShare)
    {
        for (int i = 0; i < numSamples; ++i)
        {
            damping[i] = 1.0f / damping[i];

            const auto high = wet[i] * getHighShare(), band = wet[i] * getBandShare();
            ofInput[i] += high;
            ofBand[i] = band - high * damping[i];
            ofLow[i] = wet[i] - band - (high + high);
        }
    };

    // Each getter is called once a sample, which keeps a moving ramp in step. Shares at rest are
    // constants for the whole chunk.
    if (highShare.isRamping() || bandShare.isRamping())
        weigh ([this] { return highShare.next(); }, [this] { return bandShare.next(); });
    else
        weigh ([share = highShare.getTarget()] { return share; }, [share = bandShare.getTarget()] { return share; });

    // Gain of an integrator, and what the filter's loop makes of its state and of its input
    float gains[2][chunkSize], fromState[2][chunkSize], fromInput[2][chunkSize];

    for (int channel = 0; channel < 2; ++channel)
        for (int i = 0; i < numSamples; ++i)
        {
            // A cutoff of 0.5 with a depth of 0.4 swings between 0.3 and 0.7. The limit keeps
            // wider sweeps within 20 Hz to 20 kHz.
            const auto position = limitTo (0.0f, 1.0f, positions[i] + 0.5f * depths[i] * controls[channel][i]);
            const auto gain = fastTanPi (fastExp2 (lowestOctave + octavesAbove * position));
            gains[channel][i] = gain;
            // Band depends on low and low on band within the same sample. Solving for band gives
            // this divisor, which is at least 1 as neither gain nor damping is negative.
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
            // The trapezoidal rule sets each state to twice the integrator's output minus the old
            // state. For second that equals adding step twice, and low has to be taken before it
            // changes.
            first = (band + band) - first;
            second += step + step;

            channels[channel][i] = ofInput[i] * input + ofBand[i] * band + ofLow[i] * low;
        }

    integrators = state;
}

} // namespace corvane
