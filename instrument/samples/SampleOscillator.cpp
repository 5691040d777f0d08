/*
 * Plays a sample by moving a fractional position through it and weighing the frames around that
 * position with a sinc kernel. Parameters are turned into increment, range and loop as they
 * change; noteOn puts the position at the start, and process picks a kernel for the speed. Runs of
 * frames away from loop seams are computed four at a time, while the others go through playFrame,
 * which handles jumps, joins the loop's ends and gives silence outside the range.
 */
#include "SampleOscillator.h"

#include "instrument/common/NumberFunctions.h"

#include <cmath>
#include <xmmintrin.h>

namespace fennik
{

/** Of the frames around a position */
template <int numWeights>
struct Weights
{
    // In groups of four, as SSE registers hold them.
    __m128 parts[numWeights / 4];
};

static inline Weights<8> getWeights (const SincFIR& kernel, float fraction) noexcept
{
    // Takes the row at or below the fraction, without blending.
    const auto* row = kernel.getRow ((int) (fraction * (float) SincFIR::numRows));
    return { { _mm_load_ps (row), _mm_load_ps (row + 4) } };
}

static inline Weights<16> getWeights (const WideSincFIR& kernel, float fraction) noexcept
{
    const auto place = fraction * (float) WideSincFIR::numRows;
    const auto& row = kernel.getRow ((int) place);
    // Blends neighbouring rows: place 12.25 gives row 12 plus a quarter of its steps to row 13.
    const auto rest = _mm_set1_ps (place - (float) (int) place);
    const auto get = [&] (int i) { return _mm_load_ps (row.weights + i) + rest * _mm_load_ps (row.stepsToNext + i); };
    return { { get (0), get (4), get (8), get (12) } };
}

/** The weighted frames, added up in four parts. */
template <int numWeights>
static inline __m128 weigh (const float* source, const Weights<numWeights>& weights) noexcept
{
    // Loaded unaligned, since a position may begin at any frame; the kernel rows must be aligned
    // to 16 bytes.
    auto sum = _mm_loadu_ps (source) * weights.parts[0];

    for (int i = 1; i < numWeights / 4; ++i)
        sum += _mm_loadu_ps (source + 4 * i) * weights.parts[i];

    return sum;
}

/** The interpolation reads this many frames after the one at the position, and one less before it. */
template <class Kernel>
static constexpr int reach = Kernel::numWeights / 2;

SampleOscillator::SampleOscillator() : AudioObject (numParameters)
{
    parameters[end] = 1.0f;
}

void SampleOscillator::setSample (const Sample* newSample, int channel)
{
    sample = newSample;
    numOutputChannels = 1;

    if (sample != nullptr)
    {
        const auto isStereo = channel == bothChannels && sample->getNumChannels() > 1;
        numOutputChannels = isStereo ? 2 : 1;
        // bothChannels is negative, so a mono sample falls back to channel 0 here as well.
        channels = { sample->getReadPointer (channel > 0 && channel < sample->getNumChannels() ? channel : 0), isStereo ? sample->getReadPointer (1) : nullptr };
    }

    // All three derive from the sample. With null, the increment becomes 0 and looping stops. A
    // finished oscillator stays finished until the next noteOn.
    updatePitch();
    updateRange();
    updateLoop();
}

void SampleOscillator::setParameter (std::size_t index, float value)
{
    parameters[index] = value;

    switch (index)
    {
        case note:
        case frequencyOfNote69: updatePitch(); break;
        case frameIncrement:    increment = value; break;
        case start:
        case end:               updateRange(); updateLoop(); break;
        case loopStartOffset:
        case loopEndOffset:     updateLoop(); break;
        default:                break;
    }
}

// Leaves its arguments unused: the pitch comes from the parameters. updateLoop runs last because
// it depends on loopIndex, which may have moved on during the note before.
void SampleOscillator::noteOn (std::int64_t, int, int, int, int, float, float)
{
    finished = hasJumped = false;
    loopIndex = 0;
    numRepeats = 0;
    position = startPosition;
    updateLoop();
}

void SampleOscillator::updatePitch() noexcept
{
    if (sample == nullptr)
    {
        increment = 0.0;
        return;
    }

    constexpr float usualRootNote = 60.0f;
    const auto root = sample->rootNote != Sample::unknownNote ? sample->rootNote : usualRootNote;
    parameters[rootNote] = root;

    // Shifting the root to 69 makes the ratio 1 when the root is played at 440.
    const auto ratio = noteToFrequency (parameters[note] - root + 69.0f, parameters[frequencyOfNote69] / 440.0f);
    // Adds the difference in sample rates: at ratio 1, a recording of 44100 Hz moves 0.91875
    // frames per output sample at 48000 Hz.
    increment = (double) ratio * (sample->sampleRate * samplePeriod);
}

void SampleOscillator::updateRange() noexcept
{
    if (sample == nullptr)
        return;

    const auto first = (double) sample->start, length = (double) sample->end - first;
    // Stays at least one frame before the end. With a sample from 100 to 1100, a start of 0.25
    // gives 350, and an end of 0.5 gives 600 below.
    const auto newStart = first + std::min (std::max (0.0, parameters[start] * length), length - 1.0);

    // A position still at the old start follows it; a note under way isn't moved.
    if (position == startPosition)
        position = newStart;

    startPosition = newStart;
    endPosition = first + std::min ((double) parameters[end], 1.0) * length;
}

void SampleOscillator::updateLoop() noexcept
{
    // Once loopIndex is past the last loop, playback runs on to endPosition.
    isLooping = sample != nullptr && loopIndex < sample->loops.size() && sample->loops[loopIndex].isActive;

    if (! isLooping)
        return;

    const auto& loop = sample->loops[loopIndex];
    // Offsets are cut to whole frames, so they don't shift the loop's fraction, and the loop stays
    // within the audio.
    loopEnd = std::min (loop.end + std::trunc (parameters[loopEndOffset]), (double) sample->getLengthInSamples());
    loopStart = std::max (0.0, loop.start + std::trunc (parameters[loopStartOffset]));
    // Shorter loops are ignored; passLoopEnd divides by this length.
    isLooping = loopEnd - loopStart >= 1.0;
}

void SampleOscillator::process (const float* const* in, float* const* out, std::size_t numSamples)
{
    const auto* modulation = in != nullptr ? in[0] : nullptr;

    if (numOutputChannels == 2)
        play<2> (modulation, out, numSamples);
    else
        play<1> (modulation, out, numSamples);
}

void SampleOscillator::processChannel (const float* in, float* out, std::size_t numSamples) { play<1> (in, &out, numSamples); }

template <int numChannels>
void SampleOscillator::play (const float* in, float* const* out, std::size_t numSamples) noexcept
{
    if (sample == nullptr || finished)
    {
        for (int channel = 0; channel < numChannels; ++channel)
            std::fill_n (out[channel], numSamples, 0.0f);

        return;
    }

    // At its own pitch a recording plays as it is; rounding may not bring in a filter.
    constexpr double ownPitch = 1.0001;

    if (increment > ownPitch && increment < 2.0)
    {
        // In this range each modulated speed gets a kernel of its own.
        const auto getKernel = [this] (double speed) -> auto& { return kernels.getWideKernel ((float) std::abs (speed)); };
        playWith<numChannels> (getKernel, in, out, numSamples);
    }
    else
    {
        // Here the kernel depends on the increment alone, so one serves the whole block, even
        // under modulation.
        const auto& kernel = kernels.getKernel (increment <= ownPitch ? 0.0f : (float) increment);
        playWith<numChannels> ([&] (double) -> auto& { return kernel; }, in, out, numSamples);
    }

    if (sample->gain != 1.0f)
        for (int channel = 0; channel < numChannels; ++channel)
            std::transform (out[channel], out[channel] + numSamples, out[channel], [gain = sample->gain] (float x) { return gain * x; });
}

/** Asks for the kernel of each speed: a modulated one may differ from frame to frame. */
template <int numChannels, class GetKernel>
void SampleOscillator::playWith (const GetKernel& getKernel, const float* in, float* const* out, std::size_t numSamples) noexcept
{
    // At a depth of 0.5, an input of 1 adds 32 frames per output sample to the speed.
    const auto depth = in != nullptr ? 64.0f * parameters[modulationDepth] : 0.0f;
    const auto isModulated = depth > 0.0f;

    for (std::size_t i = 0; i < numSamples;)
    {
        // Takes as many frames as it can in fours; the single frame below then crosses a seam or
        // fills a remainder, and the next round tries fours again.
        if (! isModulated)
            i = playPlainFrames<numChannels> (getKernel (increment), out, i, numSamples);

        // The fours may have filled the block exactly.
        if (i == numSamples)
            break;

        const auto speed = increment + (isModulated ? (double) (in[i] * depth) : 0.0);
        playFrame<numChannels> (getKernel (speed), out, i++);

        // A modulated position may come back.
        finished = ! isModulated && position >= endPosition;
        // Comes after the check for the end, which looks at the position that playFrame has just
        // used, after any jump back.
        position += speed;
    }
}

/** As many frames as lie between the seams of a loop and before the end, four at a time: they share adding up their parts. Answers
    where the output goes on.
*/
template <int numChannels, class Kernel>
std::size_t SampleOscillator::playPlainFrames (const Kernel& kernel, float* const* out, std::size_t place, std::size_t numSamples) noexcept
{
    // Keeps every frame read before the loop's end. With 8 weights reach is 4, so an end of 1000
    // gives 995: frame 994 reads up to 998.
    const auto limit = isLooping ? std::min (loopEnd - reach<Kernel> - 1, endPosition) : endPosition;
    // After a jump, the frames before loopStart should be those from the loop's end, so positions
    // too close behind it are left to playFrame.
    const auto first = isLooping && hasJumped ? loopStart + reach<Kernel> - 1 : 0.0;
    auto p = position;

    if (p >= first)
    {
        // Looks one step beyond the four, so all of them lie below the limit.
        for (; place + 4 <= numSamples && p + 4.0 * increment < limit; place += 4)
        {
            __m128 parts[numChannels][4];

            for (int i = 0; i < 4; ++i, p += increment)
            {
                const auto frame = (std::int64_t) p;
                const auto weights = getWeights (kernel, (float) (p - (double) frame));

                for (int channel = 0; channel < numChannels; ++channel)
                    parts[channel][i] = weigh (channels[(std::size_t) channel] + frame - (reach<Kernel> - 1), weights);
            }

            for (int channel = 0; channel < numChannels; ++channel)
            {
                auto& [a, b, c, d] = parts[channel];
                // Before this, each register holds the four partial sums of one frame; afterwards,
                // one partial sum of four frames, so a single addition finishes four outputs. The
                // order of adding is that of playFrame, so both ways round alike.
                _MM_TRANSPOSE4_PS (a, b, c, d);
                _mm_storeu_ps (out[channel] + place, (a + c) + (b + d));
            }
        }
    }

    position = p;
    return place;
}

template <int numChannels, class Kernel>
void SampleOscillator::playFrame (const Kernel& kernel, float* const* out, std::size_t place) noexcept
{
    // Repeated, because the position may also lie beyond the end of the next loop.
    while (isLooping && position >= loopEnd)
        passLoopEnd();

    // Written as a negation so that a position that isn't a number gives silence too.
    if (! (position >= 0.0 && position < endPosition))
    {
        for (int channel = 0; channel < numChannels; ++channel)
            out[channel][place] = 0.0f;

        return;
    }

    const auto frame = (std::int64_t) position, firstFrame = frame - (reach<Kernel> - 1);
    const auto weights = getWeights (kernel, (float) (position - (double) frame));
    // Only near a seam are the frames copied; elsewhere they are read straight from the sample.
    const auto isJoined = isNearSeam (reach<Kernel>);
    float joined[Kernel::numWeights];

    for (int channel = 0; channel < numChannels; ++channel)
    {
        const auto* source = channels[(std::size_t) channel];

        if (isJoined)
            joinSeam (source, firstFrame, joined, Kernel::numWeights);

        const auto parts = weigh (isJoined ? joined : source + firstFrame, weights);
        out[channel][place] = (parts[0] + parts[2]) + (parts[1] + parts[3]);
    }
}

/** Back by whole rounds, or on to the next loop when all rounds are played. */
void SampleOscillator::passLoopEnd() noexcept
{
    const auto length = loopEnd - loopStart;
    const auto count = sample->loops[loopIndex].count;
    // In a loop from 100 to 200, position 350 goes back 2 rounds to 150.
    auto rounds = std::floor ((position - loopStart) / length);

    // Only the rounds that are left: with 1 left, 350 goes to 250, and the next call finds none
    // and moves on to the next loop. A count of 0 or less repeats forever.
    if (count > 0)
        rounds = std::min (rounds, (double) (count - numRepeats));

    if (rounds >= 1.0)
    {
        position -= rounds * length;
        numRepeats += count > 0 ? (int) rounds : 0;
        hasJumped = true;
        return;
    }

    ++loopIndex;
    numRepeats = 0;
    // From here the frames before the position are the recording's own again. The position itself
    // stays.
    hasJumped = false;
    updateLoop();
}

bool SampleOscillator::willJump() const noexcept
{
    const auto count = sample->loops[loopIndex].count;
    return count <= 0 || numRepeats < count;
}

bool SampleOscillator::isNearSeam (int framesAfter) const noexcept
{
    // The end matters only if another jump follows, since the last round plays on into the
    // recording; the start matters only after a jump.
    return isLooping && ((willJump() && position >= loopEnd - framesAfter - 1) || (hasJumped && position < loopStart + framesAfter - 1));
}

/** What an endless recording of the loop would have from this frame on: its beginning follows its end. */
void SampleOscillator::joinSeam (const float* channel, std::int64_t firstFrame, float* joined, int numFrames) const noexcept
{
    const auto first = (std::int64_t) loopStart, behind = (std::int64_t) loopEnd;
    const auto length = std::max (std::int64_t (1), behind - first);

    for (int i = 0; i < numFrames; ++i)
    {
        auto frame = firstFrame + i;

        // In a loop from 100 to 200, frame 202 becomes 102 and, after a jump, 98 becomes 198. The
        // remainder covers loops shorter than the kernel.
        if (willJump() && frame >= behind)
            frame = first + (frame - behind) % length;
        else if (hasJumped && frame < first)
            frame = behind - 1 - (first - 1 - frame) % length;

        joined[i] = channel[frame];
    }
}

} // namespace fennik
