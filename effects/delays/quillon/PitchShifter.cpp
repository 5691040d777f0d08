/*
 * Transposes by reading a short memory at a changing distance behind the input, with two
 * overlapping grains that take turns. process() splits the input into runs that end where a grain
 * starts or ends, and processRun() writes each run, mixes the grains and moves the position.
 * Without a transposition the sound fades over to one grain at a fixed distance. setSemitones()
 * sets the target of the speed, and reset() jumps to it, empties the memory and fades the input
 * in.
 */
#include "PitchShifter.h"

#include "effects/framework/dsp/StereoFrames.h"

#include <cstdint>

namespace corvane
{

using Dsp::FramePair, Dsp::loadFrames, Dsp::storeFrames;

namespace
{

// The rest has to lie between fade and spacing, where one grain sounds alone: here 20 ms, between
// 12 and 28.
constexpr double fadeSeconds = 0.012, spacingSeconds = 0.028, restSeconds = 0.02;
constexpr double glideSeconds = 0.01;
constexpr int glideStep = 8; // frames for which the speed stands still while it glides

/** A sine between 0 and a quarter turn, right to a millionth. */
float quarterSine (float part) noexcept
{
    const auto square = part * part;
    return part * (1.5707939f + square * (-0.6459045f + square * (0.0794434f - 0.0043329f * square)));
}

} // namespace

void PitchShifter::prepare (double sampleRate)
{
    const auto framesPerSecond = sampleRate - 1.0;
    fadeLength = fadeSeconds * framesPerSecond;
    spacing = spacingSeconds * framesPerSecond;
    restPosition = restSeconds * framesPerSecond;

    // The older grain reaches back as far as fade and spacing together. A power of two lets a mask
    // wrap the indices, so a need of 3000 frames gives 4096.
    int size = 1;
    while (size < (int) (fadeLength + spacing) + maxRun + 2)
        size *= 2;

    mask = size - 1;
    // One frame more than the ring, a copy of the first, so that interpolation at the last frame
    // finds its neighbour.
    memory.resize (2 * (size_t) (size + 1));

    speed.reset (sampleRate, glideSeconds);
    rest.reset (sampleRate, fadeSeconds);
    onset.reset (sampleRate, fadeSeconds);
    reset();
    onset.jumpTo (1.0f);
}

void PitchShifter::reset() noexcept
{
    std::fill (memory.begin(), memory.end(), 0.0f);
    writeIndex = 0;
    position = restPosition;
    speed.jumpTo (speed.getTarget());
    rest.jumpTo (0.0f);
    onset.jumpTo (0.0f);
    onset.setTarget (1.0f);
}

// The speed is how much the distance to the input grows per frame: 12 semitones give 1 - 2 = -1,
// -12 give 1 - 0.5 = 0.5, and 0 gives 0.
void PitchShifter::setSemitones (float semitones) noexcept
{
    speed.setTarget ((float) (1.0 - std::exp2 (semitones / 12.0)));
}

void PitchShifter::process (float* frames, int count) noexcept
{
    for (int i = 0; i < count && onset.isRamping(); ++i)
    {
        const auto gain = onset.next();
        frames[2 * i] *= gain;
        frames[2 * i + 1] *= gain;
    }

    while (count > 0)
    {
        // A position that stopped within the fade would leave two grains with different delays
        // sounding together for good.
        if (! speed.isRamping() && speed.getTarget() == 0.0f && position != restPosition)
            rest.setTarget (1.0f);

        auto run = std::min (count, maxRun);
        auto step = 0.0;

        // A new transposition waits until the resting grain is alone.
        if (rest.isRamping())
        {
            run = std::min (run, rest.samplesLeft());
        }
        else
        {
            step = speed.getCurrent();
            run = std::min ({ run, speed.isRamping() ? glideStep : maxRun, getFramesToNextStage (step) });
            speed.advance (run);
        }

        processRun (frames, run, step);
        frames += 2 * run;
        count -= run;
    }
}

/** Until a grain starts or ends. */
int PitchShifter::getFramesToNextStage (double step) const noexcept
{
    if (step == 0.0)
        return maxRun;

    const auto isFading = position < fadeLength;
    const auto distance = step > 0.0 ? (isFading ? fadeLength : spacing) - position
                                     : position - (isFading ? 0.0 : fadeLength);

    // The last frame of a run may lie on the border, but not beyond it. From position 10 with a
    // step of -1 that makes 11 frames, at 10 down to 0.
    return 1 + (int) std::min (distance / std::abs (step), (double) maxRun);
}

void PitchShifter::processRun (float* frames, int count, double step) noexcept
{
    // Has to come before the grains are read, as one close to position 0 needs frames of this very
    // run.
    write (frames, count);

    Run output;
    readGrain (position, step, count, output);

    if (position < fadeLength)
    {
        Run older;
        readGrain (position + spacing, step, count, older);

        const auto start = (float) (position / fadeLength), advance = (float) (step / fadeLength);

        // The gains are a sine and a cosine, whose squares add up to one; halfway both are about
        // 0.707. With a negative step the same formula fades the newer grain out and the older one
        // in.
        for (int i = 0; i < count; ++i)
        {
            const auto part = start + (float) i * advance;
            const auto newerGain = quarterSine (part), olderGain = quarterSine (1.0f - part);

            for (const auto side : { (size_t) (2 * i), (size_t) (2 * i + 1) })
                output[side] = newerGain * output[side] + olderGain * older[side];
        }
    }

    if (rest.isRamping())
    {
        Run resting;
        readGrain (restPosition, 0.0, count, resting);

        for (int i = 0; i < count; ++i)
        {
            const auto amount = rest.next();

            for (const auto side : { (size_t) (2 * i), (size_t) (2 * i + 1) })
                output[side] += amount * (resting[side] - output[side]);
        }

        // The resting grain is heard alone now, so the position can move there without a jump, and
        // the ramp is free for the next time.
        if (! rest.isRamping())
        {
            position = restPosition;
            rest.jumpTo (0.0f);
        }
    }

    std::copy_n (output.begin(), 2 * count, frames);
    writeIndex = (writeIndex + count) & mask;

    position += count * step;

    // The grains change roles without a break: with a spacing of 1000 and a step of -1, the older
    // one was last read at 1000 and goes on at 999 as the newer one.
    if (position < 0.0)
        position += spacing;
    else if (position >= spacing)
        position -= spacing;
}

/** The next frames go behind the last ones; the write index follows when they are read. */
void PitchShifter::write (const float* frames, int count) noexcept
{
    const auto beforeEnd = std::min (count, mask + 1 - writeIndex);

    std::copy_n (frames, 2 * beforeEnd, memory.data() + 2 * writeIndex);
    std::copy_n (frames + 2 * beforeEnd, 2 * (count - beforeEnd), memory.data());
    std::copy_n (memory.data(), 2, memory.data() + 2 * (mask + 1));
}

/** Each frame stands between its two neighbours at the place, which moves by a step each time. */
void PitchShifter::readGrain (double place, double step, int count, Run& output) const noexcept
{
    // Within a run, 24 bits for the fraction leave enough for the whole frames.
    constexpr double unit = 1 << 24;

    // Adding the ring's size keeps the start positive for every place that fits into the ring.
    const auto start = writeIndex + (mask + 1) - place;
    const auto firstFrame = (std::uint32_t) start;
    // Whole frames get the upper 8 of 32 bits, so the run length times the playback rate must stay
    // below 255. An octave up advances by 2 * unit, which gives the frames 0, 2, 4 and so on from
    // the first.
    const auto firstFraction = (std::uint32_t) ((start - firstFrame) * unit), advance = (std::uint32_t) ((1.0 - step) * unit);

    std::array<std::uint32_t, maxRun> indices;
    std::array<float, maxRun> fractions;
    // An odd count is rounded up for the pairs, so maxRun has to be even; processRun() doesn't
    // copy the extra frame.
    const auto evenCount = (size_t) (count + count % 2);

    for (size_t i = 0; i < evenCount; ++i)
    {
        const auto moved = firstFraction + (std::uint32_t) i * advance;
        indices[i] = (firstFrame + (moved >> 24)) & (std::uint32_t) mask;
        fractions[i] = (float) (int) (moved & 0xffffff) * (float) (1.0 / unit);
    }

    for (size_t i = 0; i < evenCount; i += 2)
    {
        const auto *first = memory.data() + 2 * indices[i], *second = memory.data() + 2 * indices[i + 1];
        const auto earlier = loadFrames (first, second), later = loadFrames (first + 2, second + 2);
        const FramePair parts { fractions[i], fractions[i], fractions[i + 1], fractions[i + 1] };
        const auto between = earlier + parts * (later - earlier);

        storeFrames (between, output.data() + 2 * i, output.data() + 2 * i + 2);
    }
}

} // namespace corvane
