/*
 * Mixes up to three delayed copies into a stereo signal and feeds one of them back. Parameters
 * turn into targets at the start of a step; for each part of it, moveTaps() glides towards them
 * and works out where a voice reads, from its delay, LFO and random drift. One loop then pushes,
 * reads, mixes and feeds back sample by sample. The voices share the two delay lines, and their
 * phases move on after the sound is made. settle() jumps to the targets instead.
 */
#include "Chorus.h"
#include "RoundedHump.h"
#include "instrument/common/ValueMeanings.h"

#include <cmath>

namespace fennik
{

namespace
{

NanReporter badNumbers { "Chorus" };

constexpr float shortestDelay = 2.0f;

} // namespace

Chorus::Chorus() : StereoEffect (10, badNumbers)
{
    setParameter (wetLevel, 0.0f);
    parameters[rate] = 0.001f;
    parameters[depth] = 0.001f;
    parameters[baseDelay] = 0.2e-6f * sampleRate;
    prepare (blockSize, sampleRate);
}

void Chorus::reset()
{
    leftLine.clear();
    rightLine.clear();

    for (auto& voice : voiceStates)
        voice.leftMemory = voice.rightMemory = 0.0f;

    StereoEffect::reset();
}

void Chorus::prepare (std::size_t newBlockSize, float newSampleRate)
{
    StereoEffect::prepare (newBlockSize, newSampleRate);

    // All three delays at their longest: a fifth of a second each, and a little more in the voices that are detuned.
    const auto longest = std::max<std::size_t> (65000, (std::size_t) (0.65f * sampleRate));
    leftLine.setMaxDelay (longest);
    rightLine.setMaxDelay (longest);

    slowGlide.setRate (4.41f * samplePeriod);
    levelGlide.setRate (1.0f - std::exp (-628.31854f * samplePeriod));
    dirty = true;
    reset();
}

float Chorus::convertFrom0to1 (std::size_t index, float normalised) const
{
    const float x = std::clamp (normalised, 0.0f, 1.0f);

    switch (index)
    {
        case voices:     return std::min (3.0f * x, 2.0f);
        case depth:
        case driftDepth: return x * x * x;
        case baseDelay:  return toChorusDelaySeconds (x) * sampleRate;
        case feedback:   return feedbackFrom0to1 (x);
        default:         return x;
    }
}

void Chorus::setParameter (std::size_t index, float value)
{
    parameters[index] = std::isfinite (value) ? value : 0.0f;
    dirty = true;

    // The dry level follows here, so one of its own has to be set afterwards.
    if (index == wetLevel)
        parameters[dryLevel] = 1.0f - parameters[wetLevel];
}

void Chorus::updateTargets()
{
    dirty = false;

    const float longest = (float) leftLine.getMaxDelay(), range = 0.2f * (sampleRate - 128.0f);
    const float detune = parameters[spread], speed = std::max (parameters[rate], 0.0f), amount = parameters[depth];

    // In the second mode depth times speed stays at 0.05 * amount, so half the speed doubles the
    // depth: amount 0.5 at 0.0001 cycles a sample gives 250 samples. A speed of 0 gives infinity,
    // which the next line limits; an amount of 0 is sorted out first, as 0 / 0 would be NaN.
    const float wanted = parameters[depthMode] < 0.5f ? amount * range : amount > 0.0f ? 0.05f * amount / speed : 0.0f;
    const float modulation = std::min (wanted, longest / 1.05f - 2.0f * shortestDelay);
    const float drifting = parameters[driftDepth] * range;
    const float room = longest - (1.0f + 0.047f * detune) * modulation - (1.0f + 0.073f * detune) * drifting - shortestDelay;
    // The 1 is taken off again in moveTaps(): without modulation, a base delay of 0 puts the first
    // voice at the shortest delay, 2.
    const float base = std::clamp (parameters[baseDelay], 0.0f, std::max (room, 0.0f)) + shortestDelay + 1.0f;

    // The three voices differ the more, the wider they are spread.
    const struct { float speed, delay, extraDelay, depth, drift; } detuning[numVoices] {
        { 0.0f, 0.0f, 0.0f, 0.0f, 0.0f },
        { 0.075f, -0.047f, 1.0f, 0.047f, 0.073f },
        { -0.047f, 0.075f, 0.0f, -0.075f, -0.041f },
    };

    // Drops the fraction, which the wet level below keeps: 1.5 gives two voices, each at 1 - 0.25
    // * 1.5 = 0.625 of it.
    const auto last = (std::size_t) std::clamp (parameters[voices], 0.0f, 2.0f);

    for (std::size_t i = 0; i < numVoices; ++i)
    {
        auto& voice = voiceStates[i];
        const auto& d = detuning[i];

        // A speed of 1 is 2^32, which doesn't fit into 32 bits; by way of 64 bits it wraps to 0,
        // and a whole cycle a sample is the same as none.
        voice.increment = (std::uint32_t) (std::int64_t) (std::min (speed * (1.0f + d.speed * detune), 1.0f) * 0x1p32f);
        voice.delay.target = base * (1.0f + d.delay * detune) + d.extraDelay;
        voice.depth.target = modulation * (1.0f + d.depth * detune);
        voice.driftDepth.target = drifting * (1.0f + d.drift * detune);
        voice.wet.target = i <= last ? parameters[wetLevel] * (1.0f - 0.25f * parameters[voices]) : 0.0f;
        // The last voice alone feeds back; those past it get targets of 0 and fade out.
        voice.feedback.target = i == last ? std::clamp (parameters[feedback], -maxFeedback, maxFeedback) : 0.0f;
    }

    spreadValue.target = detune;
    dry.target = parameters[dryLevel];
}

void Chorus::settle()
{
    updateTargets();

    for (auto& voice : voiceStates)
        for (auto* value : { &voice.delay, &voice.depth, &voice.driftDepth, &voice.wet, &voice.feedback })
            value->current = value->target;

    spreadValue.current = spreadValue.target;
    dry.current = dry.target;
}

/** Without a spread, the voices run a third of a cycle apart. They get there slowly, since a jump would click. */
void Chorus::alignPhases()
{
    for (std::size_t i = 1; i < numVoices; ++i)
    {
        const auto wanted = voiceStates[0].phase + (std::uint32_t) (0.33 * (double) i * 0x1p32);
        // The signed view of the wrapped difference takes the short way round: from 0.9 to 0.1 of
        // a cycle it is +0.2, not -0.8.
        const auto distance = (float) (std::int32_t) (wanted - voiceStates[i].phase);
        voiceStates[i].phase += (std::uint32_t) (std::int32_t) (distance * 4.0f * samplePeriod * (float) stepSize);
    }
}

/** Wanders from one random place to the next, between 0 and 1. Each voice looks at every fourth sample whether it is there. */
Chorus::Steps Chorus::drift (Voice& voice, std::size_t firstLook, std::size_t numSamples)
{
    Steps steps {};

    for (std::size_t i = 0; i < numSamples; ++i)
    {
        voice.drift += voice.driftSlope;
        steps[i] = voice.drift;

        // True once the drift has passed its target: rising, at 0.61 with a target of 0.6, both
        // sides are false.
        if (i % 4 == firstLook && (voice.driftTarget >= voice.drift) == (voice.driftSlope < 0.0f))
        {
            voice.driftTarget = random.nextUnipolar();
            const float speed = random.nextUnipolar() * parameters[rate] + 5.0f * samplePeriod;
            voice.driftSlope = voice.drift > voice.driftTarget ? -speed : speed;
        }
    }

    return steps;
}

void Chorus::moveTaps (Voice& voice, Taps& taps, const Steps& drifts, const Steps& spreads, StepPart part)
{
    const auto delays = slowGlide.advance (voice.delay, part);
    const auto depths = slowGlide.advance (voice.depth, part);
    const auto driftDepths = slowGlide.advance (voice.driftDepth, part);
    const auto phase = voice.phase, increment = voice.increment;
    const float longest = (float) leftLine.getMaxDelay();

    for (std::uint32_t i = 0; i < stepSize; ++i)
    {
        const auto leftPhase = phase + i * increment;
        // Scaled by 2^24 and then shifted, since a whole cycle times 2^32 would not fit into the
        // signed integer. 0.25 gives 2^30, a quarter of a cycle.
        const auto rightPhase = leftPhase + ((std::uint32_t) (std::int32_t) (spreads[i] * 0x1p24f) << 8);
        const float middle = delays[i] + driftDepths[i] * drifts[i] - 1.0f;

        const float left = middle + depths[i] * roundedHump (leftPhase), right = middle + depths[i] * roundedHump (rightPhase);

        taps.left[i] = ModulatedDelayLine::tapAt (std::clamp (left, shortestDelay, longest));
        taps.right[i] = ModulatedDelayLine::tapAt (std::clamp (right, shortestDelay, longest));
    }

    taps.wet = levelGlide.advance (voice.wet, part);
    taps.feedback = levelGlide.advance (voice.feedback, part);
}

void Chorus::processStep (Step& sound, StepPart part)
{
    const auto numSamples = part.length;

    if (part.isFirst() && dirty)
        updateTargets();

    // Without a spread the increments are equal, so phases that are lined up stay so.
    if (part.isFirst() && parameters[spread] == 0.0f)
        alignPhases();

    const auto spreads = slowGlide.advance (spreadValue, part);
    const auto dries = levelGlide.advance (dry, part);
    std::array<Taps, numVoices> taps;
    std::size_t numPlaying = 0;

    for (auto& voice : voiceStates)
    {
        // Stopping at the first silent voice keeps taps[j] and voiceStates[j] the same voice in
        // the loop below.
        if (! voice.isHeard())
            break;

        // Voice n looks where (driftTurn + i) % 4 is n, so the turns go on across parts of any
        // length. With driftTurn at 6, voice 1 looks at i = 3. Wrapping below zero does no harm,
        // as 4 divides the range.
        const auto drifts = drift (voice, (numPlaying - driftTurn) % 4, numSamples);
        moveTaps (voice, taps[numPlaying++], drifts, spreads, part);
    }

    driftTurn += numSamples;

    for (std::size_t i = 0; i < numSamples; ++i)
    {
        leftLine.push (sound.left[i]);
        rightLine.push (sound.right[i]);
        float left = dries[i] * sound.left[i], right = dries[i] * sound.right[i];
        float leftFeedback = 0.0f, rightFeedback = 0.0f;

        for (std::size_t j = 0; j < numPlaying; ++j)
        {
            const float leftTap = leftLine.read (taps[j].left[i], voiceStates[j].leftMemory);
            const float rightTap = rightLine.read (taps[j].right[i], voiceStates[j].rightMemory);
            left += taps[j].wet[i] * leftTap;
            right += taps[j].wet[i] * rightTap;
            leftFeedback += taps[j].feedback[i] * leftTap;
            rightFeedback += taps[j].feedback[i] * rightTap;
        }

        // Comes after the reads, as it is made of them, and joins the sample pushed above.
        leftLine.add (leftFeedback);
        rightLine.add (rightFeedback);
        sound.left[i] = left;
        sound.right[i] = right;
    }

    // Silent voices move on too, so their LFOs don't fall behind the others.
    for (auto& voice : voiceStates)
        voice.phase += (std::uint32_t) numSamples * voice.increment;
}

} // namespace fennik
