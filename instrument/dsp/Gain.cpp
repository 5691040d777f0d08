/*
 * Multiplies samples by a gain that moves in a straight line to its target. setParameter sets the
 * target and asks for a ramp, which the next call of run plans and later calls continue; run16
 * needs no plan, as it arrives within its 16 samples. A requested snap comes before either. Gain
 * and Mix share both loops and differ in the function that writes a sample.
 */
#include "Gain.h"
#include "NanReporter.h"
#include "instrument/common/ValueMeanings.h"

#include <algorithm>

namespace fennik
{

namespace
{

constexpr auto replace = [] (float, float scaled) { return scaled; };
constexpr auto add = [] (float output, float scaled) { return output + scaled; };

} // namespace

Gain::Gain() : AudioObject (numParameters)
{
    for (auto index : { level, factor, target, current })
        parameters[index] = 1.0f;
}

float Gain::convertFrom0to1 (std::size_t index, float normalised) const
{
    return index == level ? levelToGain (normalised) : normalised;
}

void Gain::setParameter (std::size_t index, float value)
{
    parameters[index] = value;

    if (index == level || index == factor)
    {
        parameters[target] = std::max (0.0f, parameters[level] * parameters[factor]);
        rampRequested = true;
    }
}

void Gain::startRamp()
{
    const auto length = (std::size_t) (sampleRate * 0.01);
    parameters[increment] = (parameters[target] - parameters[current]) / (float) length;
    // At 48000 Hz, going from 1 to 0.5 takes 480 samples. Without a difference there is nothing to
    // ramp.
    rampSamplesLeft = parameters[increment] == 0.0f ? 0 : length;
    rampRequested = false;
}

void Gain::snapIfRequested()
{
    if (! snapRequested)
        return;

    parameters[current] = parameters[target];
    rampSamplesLeft = 0;
    rampRequested = snapRequested = false;
}

template <class Write>
void Gain::run (const float* in, float* out, std::size_t numSamples, Write write)
{
    // The last output is read at numSamples - 1, which needs at least one sample.
    if (numSamples == 0)
        return;

    // Comes before the ramp is planned, because a snap cancels the request for it.
    snapIfRequested();

    if (rampRequested)
        startRamp();

    const auto numRamped = std::min (numSamples, rampSamplesLeft);
    const float start = parameters[current], step = parameters[increment], end = parameters[target];

    for (std::size_t i = 0; i < numRamped; ++i)
        out[i] = write (out[i], in[i] * (start + (float) i * step));

    for (std::size_t i = numRamped; i < numSamples; ++i)
        out[i] = write (out[i], in[i] * end);

    rampSamplesLeft -= numRamped;
    // Takes the target itself at the end, so no rounding error of the ramp remains.
    parameters[current] = rampSamplesLeft == 0 ? end : start + (float) numRamped * step;
    parameters[lastOutput] = out[numSamples - 1];
}

template <class Write>
void Gain::run16 (const float* in, float* out, Write write)
{
    snapIfRequested();

    const float start = parameters[current], step = (parameters[target] - start) / 16.0f;

    for (int i = 0; i < 16; ++i)
        out[i] = write (out[i], in[i] * (start + (float) i * step));

    parameters[current] = parameters[target];
    parameters[lastOutput] = out[15];
    rampSamplesLeft = 0;
}

void Gain::processChannel (const float* in, float* out, std::size_t numSamples)
{
    static NanReporter reporter { "Gain" };

    run (in, out, numSamples, replace);
    reporter.checkBuffer (out, numSamples);
}

void Gain::processChannel16 (const float* in, float* out) { run16 (in, out, replace); }
void Mix::processChannel (const float* in, float* out, std::size_t numSamples) { run (in, out, numSamples, add); }
void Mix::processChannel16 (const float* in, float* out) { run16 (in, out, add); }

void Mix::processStereo16Replace (const float* const* in, float* const* out)
{
    // The snap has to come before the gain is noted, or the right channel would start from the old
    // one. The left channel's call moves current to the target, so it is set back for the right.
    snapIfRequested();
    const auto start = parameters[current];
    processChannel16Replace (in[0], out[0]);
    parameters[current] = start;
    processChannel16Replace (in[1], out[1]);
}

} // namespace fennik
