/*
 * Runs a stereo signal through one filter that is chosen by type at construction. One-pole, comb
 * and decimator are pairs of mono units, while the state-variable types share one stereo object.
 * setParameter only sets targets; processStep moves the cutoff, in octaves, and the resonance
 * towards them once per step, and updateFilter hands the result to the unit. After a reset, settle
 * starts at the targets.
 */
#include "StereoFilter.h"
#include "CombFilter.h"
#include "Decimator.h"
#include "OnePole.h"
#include "StateVariableFilterOversample.h"
#include "StereoAudioObject.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

namespace
{

using Type = StereoFilter::Type;

NanReporter badNumbers { "Filter" };

template <class Unit>
std::unique_ptr<AudioObject> makeStereo()
{
    return std::make_unique<StereoAudioObject> (std::make_unique<Unit>(), std::make_unique<Unit>());
}

/** Of a resonant filter */
int getMode (Type type) { return ((int) type - (int) Type::lowPass12) % 4; }

float getLevel (Type type)
{
    // Relies on the four 24 dB types standing next to each other in the enum, as getMode relies on
    // both groups of four having the same order.
    const auto is24 = type >= Type::lowPass24 && type <= Type::notch24;
    return is24 ? 1.0f / StateVariableFilterOversample::gainsOfModes[getMode (type)] : 1.0f;
}

std::unique_ptr<AudioObject> makeFilter (Type type)
{
    const auto withMode = [] (std::unique_ptr<AudioObject> filter, std::size_t parameter, int mode)
    {
        filter->setParameter (parameter, (float) mode);
        return filter;
    };

    switch (type)
    {
        case Type::lowPass6:
        case Type::highPass6:
            return withMode (makeStereo<OnePole>(), OnePole::mode, type == Type::highPass6 ? 1 : 0);

        case Type::comb:      return makeStereo<CombFilter>();
        case Type::decimator: return makeStereo<Decimator>();

        case Type::lowPass12:
        case Type::bandPass12:
        case Type::highPass12:
        case Type::notch12:
        case Type::lowPass24:
        case Type::bandPass24:
        case Type::highPass24:
        case Type::notch24:
        case Type::count:     break;
    }

    // The state-variable types get here by leaving the switch; the 24 dB ones ask for 2 where the
    // others ask for 1.
    return withMode (std::make_unique<StereoStateVariableFilterOversample> (type >= Type::lowPass24 ? 2 : 1),
                     StateVariableFilterOversample::mode, getMode (type));
}

} // namespace

StereoFilter::StereoFilter (Type t) : StereoEffect (numParameters, badNumbers), type (t), filter (makeFilter (t)), level (getLevel (t))
{
    setParameter (cutoff, 0.5f);
    prepare (blockSize, sampleRate);
}

void StereoFilter::reset()
{
    filter->reset();
    StereoEffect::reset();
}

void StereoFilter::prepare (std::size_t newBlockSize, float newSampleRate)
{
    StereoEffect::prepare (newBlockSize, newSampleRate);
    // The unit gets the step as its block size, not the host's, since processStep never passes
    // more than 16 samples at once.
    filter->prepare (stepSize, newSampleRate);
    glide.setRate (1.0f - std::exp (-100.0f * samplePeriod));
    reset();
}

void StereoFilter::setParameter (std::size_t index, float value)
{
    // Cutoff 0 is kept in the parameter, but its logarithm is taken of 1e-5, about -16.6 octaves,
    // so that the glide stays finite.
    parameters[index] = std::isfinite (value) ? std::clamp (value, 0.0f, 1.0f) : 0.0f;
    octaves.target = std::log2 (std::max (parameters[cutoff], 1e-5f));
    amount.target = parameters[resonance];
}

void StereoFilter::settle()
{
    octaves.current = octaves.target;
    amount.current = amount.target;
    updateFilter();
    filter->reset();
}

/** What rings dies away within a few seconds. */
void StereoFilter::updateFilter()
{
    const float part = std::exp2 (octaves.current), hertz = part * sampleRate;
    float ringing = amount.current;

    if (type == Type::comb)
    {
        // The control goes from one end, inverted, over none to the other, with the last percents of feedback near the ends.
        const float loopsPerSecond = std::max (0.5f * hertz, 1.0f);
        // The feedback at which a loop falls by 60 dB in longestRing seconds. With 200 loops per
        // second it is exp (-6.9 / 2000) = 0.9966, which makes most 0.758 and keeps the control
        // between 0.121 and 0.879.
        const float mostFeedback = std::exp (-6.9f / (longestRing * loopsPerSecond));
        const float most = 1.0f - std::pow (1.0f - mostFeedback, 0.25f);
        ringing = std::clamp (ringing, 0.5f - 0.5f * most, 0.5f + 0.5f * most);
    }
    else if (type != Type::decimator)
    {
        ringing = limitResonance (ringing, hertz);
    }

    // The units number these two alike.
    filter->setParameterFrom0to1 (0, part);

    if (type >= Type::lowPass12)
        filter->setParameterFrom0to1 (1, ringing);
}

void StereoFilter::processStep (Step& sound, StepPart part)
{
    // Moves by a whole step at its first part, so the cutoff doesn't depend on how blocks cut the
    // steps. When both values have arrived, the costly update is left out.
    if (part.isFirst() && (octaves.current != octaves.target || amount.current != amount.target))
    {
        glide.advance (octaves, StepPart::whole());
        glide.advance (amount, StepPart::whole());
        updateFilter();
    }

    // Input and output are the same arrays, so the unit has to work in place.
    float* const channels[] { sound.left.data(), sound.right.data() };
    filter->process (channels, channels, part.length);

    if (level != 1.0f)
        for (auto* channel : channels)
            std::transform (channel, channel + part.length, channel, [this] (float x) { return level * x; });
}

} // namespace fennik
