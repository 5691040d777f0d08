#pragma once

namespace fennik
{

// What files and projects store as a number. A new one joins at the end: a sound that was saved yesterday keeps its meaning.
//
// That isn't enough where the slots of effects choose from a list: types of filters and drives, numbers of stages. They store a share of
// the range, of which a longer list makes something else: with a thirteenth filter, what was saved as "LP 24" would be "BP 24". It needs
// a new format of sounds, and what was saved before has to be converted (OlderSounds.h).

// A switch that forgets one of them doesn't compile.
#pragma GCC diagnostic error "-Wswitch"

/** What can modulate. */
namespace ModulationSource
{
enum : int
{
    off,
    max,
    key,
    velocity,
    releaseVelocity,
    unison,
    channelPressure,
    polyPressure,
    pitchBend,
    modWheel,
    breath,
    foot,
    sustain,
    sostenuto,
    lfo1,
    env1 = 18,
    env4 = 21, ///< the amplitude
    random1,
    modifier1 = 26,
    macro1 = 58,
    lfo5 = 90,
    count = 94
};

constexpr int lfo (int number) noexcept    { return number < 4 ? lfo1 + number : lfo5 + number - 4; }
constexpr int macro (int number) noexcept  { return macro1 + number; }
}

/** What a slot for effects can hold. */
namespace EffectKind
{
enum : int
{
    distortion,
    chorus,
    phaser,
    compressor,
    filter,
    delay,
    naturalReverb,
    plateReverb,
    nonlinearReverb,
    count
};
}

/** The filters of voices and of effects. */
enum class FilterType
{
    lowPass6, ///< dB per octave
    highPass6,
    lowPass12,
    bandPass12,
    highPass12,
    notch12,
    lowPass24,
    bandPass24,
    highPass24,
    notch24,
    comb,
    decimator,
    count
};

/** The drives of voices and of effects. */
enum class DriveType
{
    light,
    medium,
    hard,
    clip,
    tube,
    fuzz,
    count
};

enum class OscillatorType
{
    sample,
    sine,
    triangle,
    pulse,
    saw,
    whiteNoise,
    pinkNoise,
    count
};

// Of LFOs, and of an equaliser's outer bands. ControlValues.h tells what each number stands for.
constexpr int numLfoShapes = 12, numEqTypes = 3;

} // namespace fennik
