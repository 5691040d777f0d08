#pragma once

#include <cmath>

namespace fennik
{

// What the normalised values of parameters mean: one function each for the sound, which counts in floats, and for the text that a
// user reads and types, which counts in doubles. Where two of them differ, a knob lies.

//==============================================================================
// Level

/** Silence, a tenth in the middle, 1 at the top. */
template <typename Number>
Number levelToGain (Number x) noexcept
{
    return std::pow (Number (25), x) * x * Number (0.04);
}

template <typename Number>
Number toThresholdDecibels (Number x) noexcept
{
    return 60 * x - 60;
}

/** The compressor's gains, before and after it. */
template <typename Number>
Number toCompressorDecibels (Number x) noexcept
{
    return 40 * x - 20;
}

template <typename Number>
Number toKneeDecibels (Number x) noexcept
{
    return 60 * x;
}

template <typename Number>
Number toCompressionRatio (Number x) noexcept
{
    return std::pow (Number (100), x);
}

//==============================================================================
// Pitch

/** A pitch parameter counts in parts of 192 semitones from note 60, a cutoff in parts of 128 from note 9, the density of noise in
    parts of 128 from note 106. */
inline constexpr int pitchRange = 192, cutoffRange = 128;

template <typename Number>
Number toNote (Number x) noexcept
{
    return pitchRange * x + 60;
}

template <typename Number>
Number toCutoffNote (Number x) noexcept
{
    return cutoffRange * x + 9;
}

template <typename Number>
Number toNoiseNote (Number x) noexcept
{
    return 128 * x + 106;
}

/** Both from -1 to 1, and whole. */
template <typename Number>
Number toOctaves (Number x) noexcept
{
    return std::trunc (4 * x);
}

template <typename Number>
Number toSemitones (Number x) noexcept
{
    return std::trunc (Number (12.9) * x);
}

/** By how much a synchronised oscillator is higher than the one that restarts it. */
template <typename Number>
Number toSyncSemitones (Number x) noexcept
{
    return 60 * x;
}

/** A biquad filter's. */
template <typename Number>
Number toQuality (Number x) noexcept
{
    return std::sqrt (Number (0.5)) / (1 - Number (0.99) * x);
}

//==============================================================================
// Time

/** In seconds, what the longest of each takes. Their values grow with the fourth power, as those of glides do. */
inline constexpr int longestEnvelopeStage = 60, longestLfoDelay = 10, longestGlide = 20;

template <typename Number>
Number fourthPower (Number x) noexcept
{
    return x * x * x * x;
}

template <typename Number>
Number toDelaySeconds (Number x) noexcept
{
    return x > 0 ? x * x : 0;
}

template <typename Number>
Number toChorusDelaySeconds (Number x) noexcept
{
    return Number (0.2) * x * x * x;
}

template <typename Number>
Number toReverbSeconds (Number x) noexcept
{
    return x > 0 ? 120 * x * x * x : 0;
}

template <typename Number>
Number toAttackMilliseconds (Number x) noexcept
{
    return Number (0.1) * std::pow (Number (1000), x);
}

template <typename Number>
Number toReleaseMilliseconds (Number x) noexcept
{
    return std::pow (Number (1000), x);
}

/** In steps of the arpeggiator. */
template <typename Number>
Number toArpNoteLength (Number x) noexcept
{
    return x <= Number (0.5) ? Number (1.5) * x + Number (0.25) : 6 * x - 2;
}

//==============================================================================
// Movement

/** In Hz. */
inline constexpr double slowestLfo = 0.002, fastestLfo = 500.0;

template <typename Number>
Number toLfoRate (Number x) noexcept
{
    return Number (slowestLfo) * std::pow (Number (fastestLfo / slowestLfo), x);
}

/** In Hz, 0.01 to 100, for what sweeps inside an effect. A phaser takes two of these cycles to go there and back. */
template <typename Number>
Number toEffectRate (Number x) noexcept
{
    return Number (0.01) * std::pow (Number (10000), x);
}

/** Finer near the middle, from -1 to 1. */
template <typename Number>
Number toModulationDepth (Number x) noexcept
{
    return x * std::abs (x);
}

/** In semitones, what a full modulation of a pitch moves. */
inline constexpr int deepestPitchModulation = 128;

} // namespace fennik
