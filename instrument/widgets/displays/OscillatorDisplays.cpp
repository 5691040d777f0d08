/*
 * Computes the curves of the oscillators and marks the start phase with a line. The start phase
 * moves that line alone: makeLevels leaves it out, and the curves begin at phase 0. The base class
 * calls makeLevels while painting if a value has changed, and paintGuides at each paint, before
 * the curve is drawn over the line.
 */
#include "OscillatorDisplays.h"

#include <cmath>

namespace fennik
{

OscillatorDisplayComponent::OscillatorDisplayComponent (std::initializer_list<float> initialValues, std::size_t placeOfStartPhase)
    : GraphicDisplayComponent (initialValues), startPhase (placeOfStartPhase)
{
    style.lowest = -1.0f;
    // Called again because the base constructor ran its own version, which leaves the guide
    // fainter.
    setTint (juce::Colours::white);
}

void OscillatorDisplayComponent::setTint (juce::Colour tint)
{
    GraphicDisplayComponent::setTint (tint);
    setColour (guideColourId, tint.withMultipliedAlpha (0.6f));
}

void OscillatorDisplayComponent::paintGuides (juce::Graphics& g)
{
    const float start = getValue (startPhase), thickness = style.lineWidth / 2.0f, height = (float) getHeight();
    // Half the thickness at either end keeps the line whole: at width 200 and thickness 1, start 1
    // lies at 199.5.
    const float x = juce::jmap (start, thickness / 2.0f, (float) getWidth() - thickness / 2.0f);
    const float dashes[] { 3.0f, 3.0f };

    g.setColour (findStateColour (guideColourId));

    if (start == 0.0f)
        g.drawDashedLine ({ x, 0.0f, x, height }, dashes, 2, thickness);
    else
        g.drawLine (x, 0.0f, x, height, thickness);
}

SineDisplayComponent::SineDisplayComponent() : OscillatorDisplayComponent ({ 1.0f, 0.5f, 0.5f, 0.0f, 0.0f }, startPhase) {}

/** The oscillator itself plays the cycle. It takes so many samples for it that nothing is left out to avoid aliases. */
void SineDisplayComponent::makeLevels (std::vector<float>& levels)
{
    constexpr std::size_t numSamples = 4096;
    constexpr float anyNote = 69.0f;

    oscillator.prepare (16, (float) numSamples);
    oscillator.setFrequencyScale (1.0f);
    oscillator.setParameter (SineOsc::pitch, anyNote);
    oscillator.setParameterFrom0to1 (SineOsc::asymmetry, getValue (asymmetry));
    oscillator.setParameterFrom0to1 (SineOsc::shape, getValue (shape));
    oscillator.setParameterFrom0to1 (SineOsc::saturation, getValue (saturation));
    oscillator.setParameterFrom0to1 (SineOsc::syncOffset, getValue (sync));
    oscillator.noteOn (0, 0, 0, 0, 0, 0.0f, 0.0f);
    oscillator.setParameter (SineOsc::masterPhase, 0.0f);

    std::vector<float> cycle (numSamples);
    oscillator.processChannel (nullptr, cycle.data(), numSamples);

    // Takes the sample at or before each place: of 600 levels, number 300 reads sample 2048.
    // Beyond 4096 levels, samples repeat.
    for (std::size_t i = 0; i < levels.size(); ++i)
        levels[i] = cycle[i * numSamples / levels.size()];
}

void WaveDisplayComponent::makeLevels (std::vector<float>& levels)
{
    const auto& fullBand = wave.bandForPitch (0.0f);
    const double step = getNumSyncedCycles (getValue (sync)) / (double) levels.size();

    // A cycle is 2^32 steps of phase. Going through 64 bits drops whole cycles, where a direct
    // conversion of too large a number is undefined: 1.5 cycles become 2^31, half a cycle.
    for (std::size_t i = 0; i < levels.size(); ++i)
        levels[i] = fullBand.read ((std::uint32_t) (std::int64_t) (0x1p32 * step * (double) i));
}

/** As high as it is low, although the sound has no mean. */
void PulseDisplayComponent::makeLevels (std::vector<float>& levels)
{
    // Width 1 gives a square wave, 0.5 stays high for 0.75 of the cycle, and 0 for all of it.
    const float high = 1.0f - getValue (width) / 2.0f, step = getNumSyncedCycles (getValue (sync)) / (float) levels.size();

    for (std::size_t i = 0; i < levels.size(); ++i)
        levels[i] = std::fmod (step * (float) i, 1.0f) < high ? 1.0f : -1.0f;
}

} // namespace fennik
