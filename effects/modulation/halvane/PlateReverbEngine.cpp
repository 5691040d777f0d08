/*
 * Runs a stereo plate reverb in chunks of at most 64 samples. Each chunk is filtered and feeds the
 * early lines; its mono sum goes through the predelay and four allpasses into the tank, and the
 * output sums taps on the lines. A line keeps a pointer to what the chunk wrote, so lines must be
 * written before taps read them. set() only stores targets: most values ramp, while size and
 * predelay are compared with those in use and changed under a fade. prepare() must come before
 * process(), as it allocates the memory that the rest only uses.
 */
#include "PlateReverbEngine.h"

#include <initializer_list>
#include <utility>

namespace corvane
{

namespace
{

constexpr double rampSeconds = 0.01;

} // namespace

// In the order of LineIndex. Size scales only the eight lines of the tank.
const double PlateReverbEngine::lineSeconds[] = {
    longestPredelaySeconds, 0.0048, 0.0036, 0.0127, 0.0093,
    0.02, 0.15, 0.06, 0.12,
    0.03, 0.14, 0.089, 0.11,
    0.089, 0.069
};

const PlateReverbEngine::Tap PlateReverbEngine::earlyTaps[2][numEarlyTaps] = {
    { { earlyLeft, 0.0219, 0.6f }, { earlyLeft, 0.0354, 0.4f }, { earlyLeft, 0.0389, 0.3f },
      { earlyLeft, 0.0414, 0.3f }, { earlyLeft, 0.0692, 0.1f }, { earlyLeft, 0.0, 0.1f } },
    { { earlyRight, 0.011, 0.6f }, { earlyRight, 0.0182, 0.4f }, { earlyRight, 0.0189, 0.3f },
      { earlyRight, 0.0213, 0.3f }, { earlyRight, 0.0431, 0.1f }, { earlyRight, 0.0, 0.1f } }
};

const PlateReverbEngine::Tap PlateReverbEngine::lateTaps[2][numLateTaps] = {
    { { rightDelay1, 0.0089, 0.6f }, { rightDelay1, 0.099, 0.6f }, { rightDelay2, 0.067, 0.6f }, { rightAllpass2, 0.031, -0.6f },
      { leftDelay1, 0.067, -0.6f }, { leftAllpass2, 0.006, -0.6f }, { leftDelay2, 0.036, -0.6f } },
    { { leftDelay1, 0.011, 0.6f }, { leftDelay1, 0.121, 0.6f }, { leftDelay2, 0.089, 0.6f }, { leftAllpass2, 0.041, -0.6f },
      { rightDelay1, 0.0, -0.6f }, { rightAllpass2, 0.011, -0.6f }, { rightDelay2, 0.0041, -0.6f } }
};

// Moves the ramp on by a chunk, so call it once per ramp and chunk; values from count on stay
// unset.
PlateReverbEngine::Chunk PlateReverbEngine::next (LinearRamp& ramp, int count) noexcept
{
    Chunk values;
    ramp.fill (values.data(), count);
    return values;
}

//==============================================================================
void PlateReverbEngine::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    inputFilter.prepare (sampleRate);

    for (int i = 0; i < numLines; ++i)
    {
        lines[i].length = std::max (1, (int) (lineSeconds[i] * sampleRate));
        // One more than the length, for runTank(), which reads the feedback before the line is
        // written. Tank lines get room for full size here, so that a later size, at most 1, needs
        // no allocation.
        lines[i].history.prepare (lines[i].length + 1, maxChunk);
    }

    for (int side = 0; side < 2; ++side)
    {
        const auto line = side == 0 ? earlyLeft : earlyRight;
        earlyReads[side][numEarlyTaps] = { line, lines[line].length, 1.0f };

        for (int i = 0; i < numEarlyTaps; ++i)
            earlyReads[side][i] = layOut (earlyTaps[side][i], sampleRate);
    }

    layOutTank();
    tankLevel.jumpTo (1.0f);
    predelay = getPredelaySamples();
    predelayFade.jumpTo (1.0f);

    for (auto* ramp : { &bandwidthHz, &dampingHz, &density, &decay, &earlyLateMix, &mix, &gain, &tankLevel, &predelayFade })
        ramp->reset (sampleRate, rampSeconds);
}

// Takes up settings.size and empties the tank, which would be heard as a cut if the tank were
// still sounding. At 48 kHz and size 0.05 the shortest line, leftAllpass1, has 0.02 x 2400 = 48
// samples, and chunks shrink to 48; at size 1 they stay at 64.
void PlateReverbEngine::layOutTank() noexcept
{
    tankSize = settings.size;
    tankFilter.prepare (sampleRate);
    chunkSize = maxChunk;
    const auto samplesPerSecond = sampleRate * tankSize;

    for (int i = leftAllpass1; i <= rightDelay2; ++i)
    {
        lines[i].length = std::max (1, (int) (lineSeconds[i] * samplesPerSecond));
        lines[i].history.clear();
        chunkSize = std::min (chunkSize, lines[i].length);
    }

    for (int side = 0; side < 2; ++side)
        for (int i = 0; i < numLateTaps; ++i)
            lateReads[side][i] = layOut (lateTaps[side][i], samplesPerSecond);
}

PlateReverbEngine::TapRead PlateReverbEngine::layOut (const Tap& tap, double samplesPerSecond) const noexcept
{
    const auto fromEnd = (int) (tap.secondsFromEnd * samplesPerSecond);
    // Delay 0 is the sample written at the same moment. At 48 kHz and size 1, 0.011 s from the end
    // of leftDelay1 gives 7200 - 1 - 528 = 6671. The limit of 0 keeps a read from running ahead of
    // the write.
    return { tap.line, std::max (0, lines[tap.line].length - 1 - fromEnd), tap.gain };
}

int PlateReverbEngine::getPredelaySamples() const noexcept
{
    return std::max (1, (int) (settings.predelaySeconds * (float) sampleRate));
}

void PlateReverbEngine::set (const Settings& newSettings) noexcept
{
    settings = newSettings;
    bandwidthHz.setTarget (settings.bandwidthHz);
    dampingHz.setTarget (settings.dampingHz);
    density.setTarget (settings.density);
    decay.setTarget (settings.decay);
    earlyLateMix.setTarget (settings.earlyLateMix);
    mix.setTarget (settings.mix);
    gain.setTarget (settings.gain);
}

//==============================================================================
void PlateReverbEngine::process (const float* const* input, float* const* output, int numSamples) noexcept
{
    for (int done = 0, count; done < numSamples; done += count)
    {
        // At zero the tank can't be heard, so a new size is taken up now. This may change
        // chunkSize, so count is worked out afterwards.
        if (tankLevel.getCurrent() == 0.0f)
            layOutTank();

        // tankSize is a plain copy, so the exact comparison holds. If size returns before the fade
        // has reached 0, the level rises again and the tank keeps its sound.
        tankLevel.setTarget (tankSize == settings.size ? 1.0f : 0.0f);

        count = std::min (chunkSize, numSamples - done);
        const float* const in[] = { input[0] + done, input[1] + done };
        float* const out[] = { output[0] + done, output[1] + done };
        processChunk (in, out, count);
    }
}

void PlateReverbEngine::processChunk (const float* const* input, float* const* output, int count) noexcept
{
    // late starts at zero because addTaps() adds to what is there; early gets its start below.
    Chunk left, right, mono, early[2], late[2] = {};

    inputFilter.setCutoff (bandwidthHz.advance (count));
    inputFilter.process (input[0], input[1], left.data(), right.data(), count);

    for (int i = 0; i < count; ++i)
    {
        early[0][i] = 0.5f * left[i] + 0.3f * right[i];
        early[1][i] = 0.3f * left[i] + 0.5f * right[i];
        mono[i] = 0.5f * (left[i] + right[i]);
    }

    write (earlyLeft, early[0], count);
    write (earlyRight, early[1], count);

    for (int i = 0; i < count; ++i)
    {
        // The lines have their copy, so early is used again, as the undelayed share to which the
        // taps are added.
        early[0][i] = 0.2f * left[i] + 0.1f * right[i];
        early[1][i] = 0.1f * left[i] + 0.2f * right[i];
    }

    diffuseInput (mono, count);

    // One set of values serves the tank's input and its output, as the ramp may move only once per
    // chunk.
    const auto level = next (tankLevel, count);

    for (int i = 0; i < count; ++i)
        mono[i] *= level[i];

    runTank (mono, count);

    const auto wet = next (mix, count), lateShare = next (earlyLateMix, count), gains = next (gain, count);

    for (int side = 0; side < 2; ++side)
    {
        addTaps (earlyReads[side], early[side], count);
        addTaps (lateReads[side], late[side], count);

        for (int i = 0; i < count; ++i)
        {
            // Read before the output is written, as both may be the same memory.
            const auto dry = input[side][i];
            const auto reverb = late[side][i] * level[i] * lateShare[i] + early[side][i] * (1.0f - lateShare[i]);
            output[side][i] = ((reverb - dry) * wet[i] + dry) * gains[i];
        }
    }
}

void PlateReverbEngine::diffuseInput (Chunk& mono, int count) noexcept
{
    // A change during a fade waits until the fade is over, since only two positions are mixed.
    if (! predelayFade.isRamping() && predelay != getPredelaySamples())
    {
        lastPredelay = std::exchange (predelay, getPredelaySamples());
        predelayFade.jumpTo (0.0f);
        predelayFade.setTarget (1.0f);
    }

    // Written first, because a predelay shorter than the chunk reads samples of this chunk: with 1
    // it starts at block[-1] and goes on to block[count - 2].
    write (predelayLine, mono, count);
    const auto* delayed = lines[predelayLine].block - predelay;
    std::copy_n (delayed, count, mono.begin());

    if (predelayFade.isRamping())
    {
        const auto* last = lines[predelayLine].block - lastPredelay;
        const auto share = next (predelayFade, count);

        for (int i = 0; i < count; ++i)
            mono[i] = last[i] + share[i] * (delayed[i] - last[i]);
    }

    Chunk coefficients;
    coefficients.fill (0.75f);
    allpass (diffuser1, mono, coefficients, count);
    allpass (diffuser2, mono, coefficients, count);
    coefficients.fill (0.625f);
    allpass (diffuser3, mono, coefficients, count);
    allpass (diffuser4, mono, coefficients, count);
}

void PlateReverbEngine::runTank (const Chunk& input, int count) noexcept
{
    // Each half gets what left the other one a sample ago.
    const auto* fromRight = lines[rightDelay2].history.past (lines[rightDelay2].length + 1);
    // Both are taken before the writes below, which move the position that past() counts from.
    const auto* fromLeft = lines[leftDelay2].history.past (lines[leftDelay2].length + 1);
    const auto feedback = next (decay, count), firstCoefficients = next (density, count);
    Chunk left, right, secondCoefficients;

    for (int i = 0; i < count; ++i)
    {
        left[i] = input[i] + fromRight[i] * feedback[i];
        right[i] = input[i] + fromLeft[i] * feedback[i];
        // Decay 0.2 gives 0.35, while 0.4 would give 0.55 and is held at 0.5.
        secondCoefficients[i] = std::min (0.5f, std::max (0.25f, feedback[i] + 0.15f));
    }

    allpass (leftAllpass1, left, firstCoefficients, count);
    allpass (rightAllpass1, right, firstCoefficients, count);
    delay (leftDelay1, left, count);
    delay (rightDelay1, right, count);

    tankFilter.setCutoff (dampingHz.advance (count));
    tankFilter.process (left.data(), right.data(), left.data(), right.data(), count);

    allpass (leftAllpass2, left, secondCoefficients, count);
    allpass (rightAllpass2, right, secondCoefficients, count);
    write (leftDelay2, left, count);
    write (rightDelay2, right, count);
}

//==============================================================================
void PlateReverbEngine::write (LineIndex index, const Chunk& samples, int count) noexcept
{
    // next() may move the history to the front of its memory, so the pointer is renewed with each
    // chunk.
    auto* block = lines[index].history.next (count);
    std::copy_n (samples.begin(), count, block);
    lines[index].block = block;
}

void PlateReverbEngine::delay (LineIndex index, Chunk& samples, int count) noexcept
{
    write (index, samples, count);
    std::copy_n (lines[index].block - lines[index].length, count, samples.begin());
}

// Passes all frequencies at equal level but spreads them in time. With a coefficient of 0.5, a
// single 1 comes out as -0.5 at once, as 0.75 after one length and as 0.375 after the next.
void PlateReverbEngine::allpass (LineIndex index, Chunk& samples, const Chunk& coefficients, int count) noexcept
{
    auto* block = lines[index].history.next (count);
    const auto* past = block - lines[index].length;
    lines[index].block = block;

    for (int i = 0; i < count; ++i)
    {
        const auto delayed = past[i] - coefficients[i] * samples[i];
        block[i] = samples[i] + coefficients[i] * delayed;
        samples[i] = delayed;
    }
}

// Adds to sum rather than replacing it. The lines named in taps must have been written in this
// chunk, or block still points at older samples.
template <size_t numTaps>
void PlateReverbEngine::addTaps (const std::array<TapRead, numTaps>& taps, Chunk& sum, int count) const noexcept
{
    const float* sources[numTaps];
    float gains[numTaps];

    for (size_t tap = 0; tap < numTaps; ++tap)
    {
        sources[tap] = lines[taps[tap].line].block - taps[tap].delay;
        gains[tap] = taps[tap].gain;
    }

    for (int i = 0; i < count; ++i)
    {
        auto value = sum[i];

        for (size_t tap = 0; tap < numTaps; ++tap)
            value += sources[tap][i] * gains[tap];

        sum[i] = value;
    }
}

//==============================================================================
double PlateReverbEngine::getTailSeconds (const Settings& settings) noexcept
{
    constexpr double fallDb = 90.0;

    // An allpass holds its slowest frequency for (1 + g) / (1 - g) times its length.
    const auto slowest = [] (double seconds, double coefficient) { return seconds * (1.0 + coefficient) / (1.0 - coefficient); };
    // The same limits as in runTank(); both must change together.
    const auto secondCoefficient = std::min (0.5, std::max (0.25, settings.decay + 0.15));
    double roundTrip = 0.0;

    // Relies on the order of LineIndex within a half: allpass, delay, allpass, delay.
    for (const auto first : { leftAllpass1, rightAllpass1 })
        roundTrip += slowest (lineSeconds[first], settings.density) + lineSeconds[first + 1]
                     + slowest (lineSeconds[first + 2], secondCoefficient) + lineSeconds[first + 3];

    // A round trip passes the decay twice, hence 40 instead of 20: 0.4 loses 15.9 dB, so 90 dB
    // take about 5.7 round trips. Decay must lie between 0 and 1, both excluded.
    const auto roundTrips = fallDb / (-40.0 * std::log10 (settings.decay));
    const auto earlySeconds = lineSeconds[earlyLeft];
    return earlySeconds + settings.predelaySeconds + settings.size * roundTrip * (1.0 + roundTrips);
}

} // namespace corvane
