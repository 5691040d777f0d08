/*
 * Sends the sound through a high-pass, applies gain and bias, bends the sum, takes off what
 * silence would give and ends with a low-pass. The output buffer carries the sound between these
 * stages, so the input isn't read again after the first.
 */
#include "DriveTube.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

namespace
{

/** Level at -1 and 1 from -2 and 2 on */
float bend (float x)
{
    // The slope 1 - |x| / 2 reaches 0 at both limits, so the curve meets the flat part without a
    // corner.
    const float limited = std::clamp (x, -2.0f, 2.0f);
    return limited - limited * std::abs (limited) * 0.25f;
}

} // namespace

DriveTube::DriveTube() : AudioObject (numParameters)
{
    inputHighPass.setParameter (OnePole::mode, 1.0f);
    setParameter (bias, 0.5f);
    prepare (blockSize, sampleRate);
}

void DriveTube::prepare (std::size_t newBlockSize, float newSampleRate)
{
    AudioObject::prepare (newBlockSize, newSampleRate);
    inputHighPass.setParameter (OnePole::cutoff, 44.1f * samplePeriod);
    outputLowPass.setParameter (OnePole::cutoff, 22050.0f * samplePeriod);
}

void DriveTube::reset()
{
    inputHighPass.reset();
    outputLowPass.reset();
}

float DriveTube::convertFrom0to1 (std::size_t index, float normalised) const
{
    const float x = std::clamp (normalised, 0.0f, 1.0f);
    return index == gain ? 1.0f + 255.0f * x * x : x;
}

void DriveTube::setParameter (std::size_t index, float value)
{
    parameters[index] = value;
    shapedBias = bend (parameters[bias]);
}

void DriveTube::processChannel (const float* in, float* out, std::size_t numSamples)
{
    const float factor = parameters[gain], offset = parameters[bias], silence = shapedBias;

    inputHighPass.processChannel (in, out, numSamples);

    // With a bias of 0.5, silence bends to 0.4375. Taking that off leaves 0 for silence and peaks
    // of 0.5625 and -1.4375.
    for (std::size_t i = 0; i < numSamples; ++i)
        out[i] = bend (out[i] * factor + offset) - silence;

    outputLowPass.processChannel (out, out, numSamples);

    if (numSamples > 0)
        parameters[lastOutput] = out[numSamples - 1];
}

} // namespace fennik
