/*
 * Runs each step of stereo sound through a drive unit, a level, a low-pass and a mix with the
 * untouched input. setParameter only stores limited values; at the start of a step they become
 * targets, towards which the current values glide, and updateUnits hands the results to the drive
 * and the filter. settle skips the glide and puts the current values straight at the parameters.
 */
#include "Distortion.h"
#include "Drive2ndOrder.h"
#include "Drive3rdOrder.h"
#include "DriveClip.h"
#include "DriveFuzz.h"
#include "DriveTube.h"

#include <cmath>

namespace fennik
{

namespace
{

NanReporter badNumbers { "Distortion" };

// Each unit has its k or gain as parameter 0, so those enums have to keep it first.
constexpr std::size_t driveControl = 0; ///< in each of the units

template <class Unit>
std::unique_ptr<AudioObject> makeStereo()
{
    return std::make_unique<StereoAudioObject> (std::make_unique<Unit>(), std::make_unique<Unit>());
}

std::unique_ptr<AudioObject> makeDrive (Distortion::Type type)
{
    switch (type)
    {
        case Distortion::Type::medium: return makeStereo<Drive2ndOrder>();
        case Distortion::Type::clip:   return makeStereo<DriveClip>();
        case Distortion::Type::tube:   return makeStereo<DriveTube>();
        case Distortion::Type::fuzz:   return makeStereo<DriveFuzz>();

        case Distortion::Type::hard:
        {
            auto unit = makeStereo<Drive2ndOrder>();
            // Negative samples stop at an eighth of the positive limit.
            unit->setParameterFrom0to1 (Drive2ndOrder::asymmetry, 0.125f);
            return unit;
        }

        case Distortion::Type::light:
        case Distortion::Type::count: break;
    }

    return makeStereo<Drive3rdOrder>();
}

} // namespace

Distortion::Distortion (Type type) : StereoEffect (numParameters, badNumbers), driveUnit (makeDrive (type))
{
    setParameter (tone, 0.5f);
    setParameter (level, 1.0f);
    setParameter (wetLevel, 1.0f);
    prepare (blockSize, sampleRate);
}

void Distortion::reset()
{
    driveUnit->reset();
    toneFilter.reset();
    StereoEffect::reset();
}

void Distortion::prepare (std::size_t newBlockSize, float newSampleRate)
{
    StereoEffect::prepare (newBlockSize, newSampleRate);
    driveUnit->prepare (stepSize, newSampleRate);
    toneFilter.prepare (stepSize, newSampleRate);
    // The exponent scales with the sample period: 1/48000 gives a rate of about 0.013.
    glide.setRate (1.0f - std::exp (-628.31854f * samplePeriod));
    reset();
}

void Distortion::setParameter (std::size_t index, float value)
{
    // std::clamp would let NaN through, so the test for finite values is needed as well; infinity
    // becomes 0, too.
    parameters[index] = std::isfinite (value) ? std::clamp (value, 0.0f, 1.0f) : 0.0f;
}

void Distortion::settle()
{
    for (std::size_t i = 0; i < values.size(); ++i)
        values[i].current = parameters[i];

    updateUnits();
}

void Distortion::updateUnits()
{
    driveUnit->setParameterFrom0to1 (driveControl, values[drive].current);

    const float cutoff = values[tone].current;
    toneFilter.setParameter (StateVariableFilterOversample::cutoff, cutoff);
    toneFilter.setParameter (StateVariableFilterOversample::resonance, limitResonance (values[emphasis].current, cutoff * sampleRate));
}

void Distortion::processStep (Step& sound, StepPart part)
{
    if (part.isFirst())
    {
        for (std::size_t i = 0; i < values.size(); ++i)
            values[i].target = parameters[i];

        // These three serve a whole step with one value, so they move on by a whole step at its
        // first part. level and wetLevel have a value for each sample and move with each part.
        for (const auto index : { drive, tone, emphasis })
            glide.advance (values[index], StepPart::whole());

        updateUnits();
    }

    // The drive and the filter work in place, so the mix at the end needs a copy of the input.
    const auto dry = sound;
    float* const channels[] { sound.left.data(), sound.right.data() };
    driveUnit->process (channels, channels, part.length);

    const auto levels = glide.advance (values[level], part), wets = glide.advance (values[wetLevel], part);

    for (std::size_t i = 0; i < stepSize; ++i)
    {
        sound.left[i] *= levels[i];
        sound.right[i] *= levels[i];
    }

    toneFilter.process (channels, channels, part.length);

    for (std::size_t i = 0; i < stepSize; ++i)
    {
        sound.left[i] = dry.left[i] + wets[i] * (sound.left[i] - dry.left[i]);
        sound.right[i] = dry.right[i] + wets[i] * (sound.right[i] - dry.right[i]);
    }
}

} // namespace fennik
