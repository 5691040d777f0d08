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

/** To the range from 0 to 1, for |phase| < 2^63. */
double wrap (double phase) noexcept
{
    const auto fraction = phase - (double) (juce::int64) phase;
    return fraction < 0.0 ? fraction + 1.0 : fraction;
}

/** The nearest float to a phase just below 1 is 1, which is the start of the next cycle. */
float toPhaseBelowOne (double phase) noexcept
{
    const auto rounded = (float) phase;
    return rounded < 1.0f ? rounded : 0.0f;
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

/** From -1 to 1. The bits of neighbouring cycles have nothing in common. */
float getRandomValue (juce::int64 cycle) noexcept
{
    auto bits = (juce::uint64) cycle * 0x9e3779b97f4a7c15u + 0x9e3779b97f4a7c15u;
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

void SyncedLFO::Place::move (double cycles) noexcept
{
    const auto moved = phase + cycles;
    phase = wrap (moved);
    cycle += std::llround (moved - phase);
}

void SyncedLFO::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;

    for (auto* ramp : { &smoothedRate, &smoothedPhaseOffset, &smoothedOffset })
        ramp->reset (sampleRate, glideSeconds);

    runGain.reset (sampleRate, fadeSeconds);
    jumpFade.reset (sampleRate, glideSeconds);
    lastOutput.reset();
}

void SyncedLFO::restart() noexcept
{
    lastOutput.reset();
    jumpFade.jumpTo (0.0f);
    isStarting = true;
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

    renderPhases (output, numSamples);
    applyShape (output, numSamples);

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

    const auto time = hasPosition ? valueOr (position.getTimeInSeconds(), 0.0) : std::max (0.0, expectedTime);
    const auto wasRestarted = std::exchange (isStarting, false);
    const auto hasJumped = std::abs (expectedTime - time) > jumpSeconds || (isPlaying && ! wasPlaying) || wasRestarted;
    expectedTime = isPlaying ? time + numSamples / sampleRate : time;
    samplesToBar = never;

    if (parameters.mode == lockedToTime)
    {
        host = {};
        host.move (time * parameters.rate);
    }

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
            host = {};

            if (restartsWithBar)
            {
                host = getPlaceInBar (barStart, (beat - barStart) / cycle);

                if (position.getPpqPositionOfLastBarStart().hasValue())
                    findNextBar (barStart + 4.0 * tempo.numerator / tempo.denominator, beat, cycle);
            }
            else
            {
                host.move (beat / cycle);
            }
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

/** No bar has as many cycles, so that each of them keeps a random value of its own. */
SyncedLFO::Place SyncedLFO::getPlaceInBar (double barStart, double cycles) noexcept
{
    Place place { 0.0, std::llround (barStart) * 1024 };
    place.move (cycles);
    return place;
}

void SyncedLFO::findNextBar (double barStart, double beat, double beatsPerCycle) noexcept
{
    constexpr double rounding = 0.001;
    const auto samples = (barStart - beat) / beatsPerCycle / syncIncrement;

    if (samples < -rounding || samples > (double) never)
        return;

    samplesToBar = (int) std::ceil (std::max (0.0, samples - rounding));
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
    own.move (increment);
    host.move (getIncrement (parameters.rate)); // the song knows no glide

    if (! isFollowing())
        return;

    // The shorter way round, from -0.5 to 0.5
    const auto distance = wrap (host.phase - own.phase + 0.5) - 0.5;

    if (std::abs (distance) < 0.5 * increment)
        own = host;
    else
        own.move (std::copysign (catchUpSpeed * increment, distance));
}

void SyncedLFO::renderPhases (float* output, int numSamples) noexcept
{
    const auto isGliding = [this]
    {
        const auto isAstray = own.phase != host.phase || own.cycle != host.cycle;
        return smoothedRate.isRamping() || smoothedPhaseOffset.isRamping() || (isFollowing() && isAstray);
    };

    for (; numSamples > 0 && isGliding(); --numSamples)
    {
        advance();
        *output++ = toPhaseBelowOne (wrap (own.phase + smoothedPhaseOffset.next()));
    }

    const auto increment = getIncrement (parameters.rate);
    const auto start = own.phase + wrap (smoothedPhaseOffset.getTarget());

    for (int i = 0; i < numSamples; ++i)
    {
        const auto position = start + (i + 1) * increment;
        output[i] = toPhaseBelowOne (position - (int) position);
    }

    own.move (numSamples * increment);
    host.move (numSamples * increment);
}

//==============================================================================
void SyncedLFO::applyShape (float* phases, int numSamples) noexcept
{
    const auto width = parameters.pulseWidth;

    switch (parameters.shape)
    {
        case sine:      transform (phases, numSamples, sineOfPhase); break;
        case triangle:  transform (phases, numSamples, [] (float p) { return 1.0f - 4.0f * std::abs (p - 0.5f); }); break;
        case sawUp:     transform (phases, numSamples, [] (float p) { return 2.0f * p - 1.0f; }); break;
        case sawDown:   transform (phases, numSamples, [] (float p) { return 1.0f - 2.0f * p; }); break;
        case pulse:     transform (phases, numSamples, [width] (float p) { return p < width ? 1.0f : -1.0f; }); break;
        case sampleAndHold: applySampleAndHold (phases, numSamples); break;
        default:        std::fill_n (phases, numSamples, 0.0f); break;
    }
}

void SyncedLFO::applySampleAndHold (float* phases, int numSamples) const noexcept
{
    if (numSamples == 0)
        return;

    // The oscillator stands at the last sample now, and the cycles are counted from there backwards.
    auto phase = phases[numSamples - 1];
    auto cycle = own.cycle + std::llround (own.phase + smoothedPhaseOffset.getCurrent() - phase);
    auto value = getRandomValue (cycle);

    for (int i = numSamples; --i >= 0;)
    {
        const auto step = phases[i] - phase;
        phase = phases[i];

        if (std::abs (step) > 0.5f)
            value = getRandomValue (cycle -= step > 0.0f ? 1 : -1);

        phases[i] = value;
    }
}

} // namespace corvane
