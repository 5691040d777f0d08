/*
 * Makes stereo test sounds, plays them through an effect in blocks and reduces the result to one
 * number. A test builds an input, passes it to run and then compares samples or asks for the peak
 * or the sharpest bend, both of which can skip a settling time at the start. Both channels are
 * taken to be equally long.
 */
#pragma once

#include "instrument/dsp/AudioObject.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <vector>

namespace fennik
{

using StereoSound = std::array<std::vector<float>, 2>;

inline StereoSound stereo (std::vector<float> samples) { return { samples, samples }; }
inline StereoSound silence (std::size_t length) { return stereo (std::vector<float> (length)); }

// The length must be at least 1, since the first sample of each channel is written.
inline StereoSound impulse (std::size_t length)
{
    auto sound = silence (length);
    sound[0][0] = sound[1][0] = 1.0f;
    return sound;
}

inline StereoSound sine (double cyclesPerSample, std::size_t length, double level = 0.5)
{
    std::vector<float> samples (length);

    for (std::size_t i = 0; i < length; ++i)
        samples[i] = (float) (level * std::sin (2.0 * M_PI * cyclesPerSample * (double) i));

    return stereo (samples);
}

/** A fresh run of the same noise for every call. */
inline StereoSound noise (std::size_t length, float level = 0.5f)
{
    auto sound = silence (length);
    unsigned state = 1;

    // One state runs through both channels, so left and right differ. The unsigned product wraps
    // around; read as a signed number and multiplied by 2^-31, it covers -1 to 1.
    for (auto& channel : sound)
        for (auto& x : channel)
            x = level * (float) (int) (state = state * 1664525u + 1013904223u) * 0x1p-31f;

    return sound;
}

/** Plays a sound through an effect in blocks; beforeBlock may turn its knobs. */
inline StereoSound run (AudioObject& effect, const StereoSound& in, std::size_t blockSize = 64,
                        const std::function<void (std::size_t position)>& beforeBlock = {})
{
    auto out = silence (in[0].size());

    // The effect is not reset, so a second call with it goes on where the first ended. The block
    // size must be above 0, and the last block may be shorter.
    for (std::size_t position = 0; position < in[0].size(); position += blockSize)
    {
        if (beforeBlock)
            beforeBlock (position);

        const float* inputs[] { &in[0][position], &in[1][position] };
        float* outputs[] { &out[0][position], &out[1][position] };
        effect.process (inputs, outputs, std::min (blockSize, in[0].size() - position));
    }

    return out;
}

inline float peak (const StereoSound& sound, std::size_t begin = 0)
{
    // Once a sample is not finite the result is infinite and stays so, whatever follows.
    float result = 0.0f;

    for (auto& channel : sound)
        for (std::size_t i = begin; i < channel.size(); ++i)
            result = std::isfinite (channel[i]) ? std::max (result, std::abs (channel[i])) : INFINITY;

    return result;
}

/** How far a low tone bends at its sharpest place: a click stands out by far. */
inline float sharpestBend (const StereoSound& sound, std::size_t begin = 0)
{
    // This second difference is 0 on a straight line and at most about 0.0005 for a sine of level
    // 0.5 at 0.005 cycles a sample, while a sudden jump shows at nearly its full size. Two earlier
    // samples are needed, hence the start at begin + 2.
    float result = 0.0f;

    for (auto& channel : sound)
        for (std::size_t i = begin + 2; i < channel.size(); ++i)
            result = std::max (result, std::abs (channel[i] - 2.0f * channel[i - 1] + channel[i - 2]));

    return result;
}

} // namespace fennik
