#include "SyncedLFO.h"

#include <cmath>

namespace corvane
{

namespace
{

constexpr double glideSeconds = 0.01, fadeSeconds = 0.05;
constexpr float slowestRate = 0.05f;

/** A host time further away than this from where the last block ended is a jump. */
constexpr double jumpSeconds = 0.0001;

/** How much the phase speeds up or slows down, in parts of its speed, while it is on its way to the song's phase. */
constexpr double catchUpSpeed = 0.25;

/** No song is this long, in any unit. */
constexpr double largestHostValue = 1.0e12;

/** The last digits of a phase depend on the block size. The sound must not: a cycle begins this much early. */
constexpr double rounding = 1.0e-7;

/** To the range from 0 to 1, for |phase| < 2^63. */
double wrap (double phase) noexcept
{
    const auto fraction = phase - (double) (juce::int64) phase;
    return fraction < 0.0 ? fraction + 1.0 : fraction;
}

double valueOr (const juce::Optional<double>& value, double fallback) noexcept
{
    return value.hasValue() && std::abs (*value) < largestHostValue ? *value : fallback;
}

/** sin (2 pi phase) for phases from 0 to 1, to 3e-7: an odd polynomial with its zeros in place. */
float sineOfPhase (float phase) noexcept
{
    const auto x = phase - 0.5f;
    const auto xx = x * x;
    return x * (xx - 0.25f)
             * (25.132735f + xx * (-64.834607f + xx * (67.037847f + xx * (-38.062437f + xx * 12.071282f))));
}

/** No bar has as many cycles, so that each of them keeps a random value of its own. */
double getPlaceInBar (double barStart, double cycles) noexcept
{
    return std::round (barStart) * 1024.0 + cycles;
}

/** From -1 to 1. The bits of neighbouring cycles have nothing in common. */
float getRandomValue (double cycle) noexcept
{
    auto bits = (juce::uint64) std::llround (cycle) * 0x9e3779b97f4a7c15u + 0x9e3779b97f4a7c15u;
    bits = (bits ^ (bits >> 30)) * 0xbf58476d1ce4e5b9u;
    bits = (bits ^ (bits >> 27)) * 0x94d049bb133111ebu;
    return (float) (bits >> 40) * 0x1p-23f - 1.0f;
}

template <typename Function>
void transform (float* values, int count, Function&& function) noexcept
{
    for (int i = 0; i < count; ++i)
        values[i] = function (values[i]);
}

} // namespace

void SyncedLFO::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;

    for (auto* ramp : { &smoothedRate, &smoothedPhaseOffset, &smoothedOffset })
        ramp->reset (sampleRate, glideSeconds);

    runGain.reset (sampleRate, fadeSeconds);
    jumpFade.reset (sampleRate, glideSeconds);
    lastOutput.reset();
}

void SyncedLFO::setParameters (const Parameters& newParameters) noexcept
{
    if (newParameters.shape != parameters.shape)
        fadeFromLastOutput();

    parameters = newParameters;
    smoothedRate.setTarget (parameters.rate);
    smoothedPhaseOffset.setTarget (parameters.phaseOffset);
    smoothedOffset.setTarget (parameters.offset);
    runGain.setTarget (isRunning() ? 1.0f : 0.0f);
}

bool SyncedLFO::isRunning() const noexcept
{
    return parameters.mode == lockedToTempo ? ! parameters.division.isOff() : parameters.rate != 0.0f;
}

void SyncedLFO::renderBlock (const HostPosition& position, float* output, int numSamples) noexcept
{
    followHost (position, numSamples);

    for (int start = 0; start < numSamples;)
    {
        if (samplesToBar == 0)
        {
            host = nextBar;
            samplesToBar = never;
        }

        const auto count = std::min (numSamples - start, samplesToBar);
        render (output + start, count);
        start += count;
        samplesToBar -= count;
    }

    if (jumpFade.isRamping())
        transform (output, numSamples, [this] (float value) { return value + jumpFade.next() * (outputBeforeJump - value); });

    if (numSamples > 0)
        lastOutput = output[numSamples - 1];
}

void SyncedLFO::render (float* output, int numSamples) noexcept
{
    if (! isRunning() && ! runGain.isRamping())
    {
        std::fill_n (output, numSamples, 0.0f);
        return;
    }

    if (parameters.shape == sampleAndHold)
    {
        auto heldCycle = std::numeric_limits<double>::quiet_NaN();
        auto value = 0.0f;

        renderCycles (output, numSamples, [&] (double cycle, float)
        {
            if (std::exchange (heldCycle, cycle) != cycle)
                value = getRandomValue (cycle);

            return value;
        });
    }
    else
    {
        renderCycles (output, numSamples, [] (double, float phase) { return phase; });
        applyShape (output, numSamples);
    }

    if (runGain.isRamping() || smoothedOffset.isRamping())
        transform (output, numSamples, [this] (float value) { return runGain.next() * (value + smoothedOffset.next()); });
    else if (parameters.offset != 0.0f)
        transform (output, numSamples, [offset = parameters.offset] (float value) { return value + offset; });
}

//==============================================================================
void SyncedLFO::followHost (const HostPosition& hostPosition, int numSamples) noexcept
{
    const auto hasPosition = hostPosition.hasValue();
    const auto position = hostPosition.orFallback (juce::AudioPlayHead::PositionInfo());
    const auto wasPlaying = std::exchange (isPlaying, ! hasPosition || position.getIsPlaying());

    const auto time = hasPosition ? valueOr (position.getTimeInSeconds(), 0.0) : expectedTime;
    const auto hasJumped = std::abs (expectedTime - time) > jumpSeconds || (isPlaying && ! wasPlaying) || ! lastOutput.has_value();
    expectedTime = isPlaying ? time + numSamples / sampleRate : time;
    samplesToBar = never;

    if (parameters.mode == lockedToTime)
        host = time * parameters.rate;

    if (parameters.mode == lockedToTempo)
    {
        const SongTempo tempo (hostPosition);
        const auto cycle = parameters.division.getBeats (tempo.numerator, tempo.denominator);

        if (cycle > 0.0)
        {
            const auto beat = valueOr (position.getPpqPosition(), time * tempo.bpm / 60.0);
            const auto barStart = valueOr (position.getPpqPositionOfLastBarStart(), 0.0);

            // Cycles that don't fill a bar evenly begin anew with every bar.
            const auto restartsWithBar = tempo.numerator >= cycle && std::fmod (tempo.numerator, cycle) > 0.0;

            syncIncrement = tempo.bpm / 60.0 / cycle / sampleRate;
            host = restartsWithBar ? getPlaceInBar (barStart, (beat - barStart) / cycle) : beat / cycle;

            if (restartsWithBar && position.getPpqPositionOfLastBarStart().hasValue())
                findNextBar (barStart + 4.0 * tempo.numerator / tempo.denominator, beat, cycle);
        }
    }

    const auto isSilent = runGain.getCurrent() == 0.0f;

    if (isFollowing() && (hasJumped || isSilent))
        own = host;

    if (hasJumped)
        for (auto* ramp : { &smoothedRate, &smoothedPhaseOffset, &smoothedOffset, &runGain })
            ramp->jumpTo (ramp->getTarget());

    if (hasJumped && isFollowing())
        fadeFromLastOutput();
}

void SyncedLFO::findNextBar (double barStart, double beat, double beatsPerCycle) noexcept
{
    const auto cycles = (barStart - beat) / beatsPerCycle, samples = cycles / syncIncrement;

    if (cycles < -rounding || samples > (double) never)
        return;

    // A sample has the phase that is reached at its end: the first one that reaches the bar belongs to it.
    samplesToBar = (int) std::ceil (std::max (1.0, (cycles - rounding) / syncIncrement)) - 1;
    nextBar = getPlaceInBar (barStart, (samplesToBar - samples) * syncIncrement);
}

void SyncedLFO::fadeFromLastOutput() noexcept
{
    if (! lastOutput.has_value())
        return;

    outputBeforeJump = *lastOutput;
    jumpFade.jumpTo (1.0f);
    jumpFade.setTarget (0.0f);
}

//==============================================================================
double SyncedLFO::getIncrement (float rate) const noexcept
{
    const auto increment = parameters.mode == lockedToTempo ? syncIncrement
                                                            : rate > slowestRate ? rate / sampleRate : 0.0;
    return std::clamp (increment, 0.0, 0.5);
}

void SyncedLFO::advance() noexcept
{
    const auto increment = getIncrement (smoothedRate.next());
    own += increment;
    host += getIncrement (parameters.rate); // the song knows no glide

    if (! isFollowing())
        return;

    // The shorter way round. Distances of half a cycle and of half an increment are common, and there the last digits must not decide:
    // the first always leads back, and the second is always short enough. Late in a song, rounding adds up.
    constexpr auto half = 0.501;
    const auto distance = wrap (host - own + half) - half;

    if (std::abs (distance) < 0.6 * increment)
    {
        own = host;
        return;
    }

    // The cycles have the song's numbers at once. Otherwise the random value would change when both phases meet, perhaps for a single
    // sample. In the mode lockedToTime the numbers depend on the rate, and whoever turns it would hear one value after another.
    if (parameters.mode == lockedToTempo)
        own = host - distance;

    own += std::copysign (catchUpSpeed * increment, distance);
}

/** Writes what the function makes of each cycle's number and the phase in it. */
template <typename GetValue>
void SyncedLFO::renderCycles (float* output, int numSamples, GetValue&& getValue) noexcept
{
    const auto isGliding = [this]
    {
        return smoothedRate.isRamping() || smoothedPhaseOffset.isRamping() || (isFollowing() && own != host);
    };

    const auto getValueAt = [&] (double cycle, double phase)
    {
        return phase < 1.0 - rounding ? getValue (cycle, (float) phase) : getValue (cycle + 1.0, 0.0f);
    };

    for (; numSamples > 0 && isGliding(); --numSamples)
    {
        advance();
        const auto place = own + smoothedPhaseOffset.next(), phase = wrap (place);
        *output++ = getValueAt (place - phase, phase);
    }

    const auto increment = getIncrement (parameters.rate);
    const auto place = own + smoothedPhaseOffset.getTarget(), start = wrap (place);

    for (int i = 0; i < numSamples; ++i)
    {
        const auto position = start + (i + 1) * increment;
        const auto numWhole = (int) position;
        output[i] = getValueAt (place - start + numWhole, position - numWhole);
    }

    own += numSamples * increment;
    host += numSamples * increment;
}

//==============================================================================
void SyncedLFO::applyShape (float* phases, int numSamples) const noexcept
{
    const auto width = parameters.pulseWidth;

    switch (parameters.shape)
    {
        case sine:      transform (phases, numSamples, sineOfPhase); break;
        case triangle:  transform (phases, numSamples, [] (float p) { return 1.0f - 4.0f * std::abs (p - 0.5f); }); break;
        case sawUp:     transform (phases, numSamples, [] (float p) { return 2.0f * p - 1.0f; }); break;
        case sawDown:   transform (phases, numSamples, [] (float p) { return 1.0f - 2.0f * p; }); break;
        case pulse:     transform (phases, numSamples, [width] (float p) { return p < width ? 1.0f : -1.0f; }); break;
        default:        std::fill_n (phases, numSamples, 0.0f); break;
    }
}

} // namespace corvane
