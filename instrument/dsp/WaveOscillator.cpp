/*
 * Plays a stored wave by turning phases into samples. update works out the increment of the synced
 * phase and picks the version of the wave that suits the pitch; processWith calls it when a
 * parameter has made that necessary, then gets the phases of each step and hands them to a reader.
 * The plain oscillator reads once per sample, the pulse twice.
 */
#include "WaveOscillator.h"
#include "instrument/common/ValueMeanings.h"
#include "platform/FastMath.h"

#include <cmath>

namespace fennik
{

WaveOscillator::WaveOscillator (std::size_t numParameters) : OscillatorBase (numParameters)
{
    parameters[frequencyScale] = 880.0f;
    // Nothing else gives band its first value, and processWith reads through it.
    update();
}

void WaveOscillator::setWavetable (const Wavetable* newWavetable) noexcept
{
    // The table has to outlive its use here. band points into the old one until update picks it
    // anew.
    wavetable = newWavetable;
    update();
}

float WaveOscillator::convertFrom0to1 (std::size_t index, float normalised) const
{
    return index == syncOffset ? toSyncSemitones (normalised) : normalised;
}

void WaveOscillator::setParameter (std::size_t index, float value)
{
    parameters[index] = std::isfinite (value) ? value : 0.0f;
    dirty = dirty || index == pitch || index == syncOffset;
}

void WaveOscillator::noteOn (std::int64_t, int, int, int, int, float, float)
{
    update();
    startNote (0.0f);
}

void WaveOscillator::update() noexcept
{
    parameters[slaveIncrement] = updatePhase (parameters[syncOffset], parameters[frequencyScale]);

    // At 44.1 kHz and 440 Hz, each version fills its notes up to the highest frequency there is. Lower rates have room for fewer.
    const float excess = corvane::fastLog2 (std::max (parameters[frequencyScale] / 880.0f * 44100.0f * samplePeriod, 1.0f));
    // A pitch of 60 without sync or excess gives 61 / 12 = 5.08 octaves, so version 10, with about
    // 2048 / 2^5 = 64 bins.
    band = &wavetable->bandForPitch ((parameters[pitch] + parameters[syncOffset] + 1.0f) / 12.0f + excess);
}

template <class Read>
void WaveOscillator::processWith (const float* in, float* out, std::size_t numSamples, Read&& read)
{
    if (dirty)
        update();

    inSteps (in, out, numSamples, [&] (std::size_t numUsed, const float* modulation, float* output)
    {
        SyncedPhase::Steps phases {};

        if (modulation != nullptr)
            phase.advanceModulated<SyncedPhase::Backwards::restartsPerSample> (phases, numUsed, modulation, parameters[modulationDepth]);
        else
            phase.advance (phases, numUsed);

        // Covers the whole step even if fewer samples are used, so output needs room for all of
        // them.
        for (std::size_t i = 0; i < phases.size(); ++i)
            output[i] = read (*band, phases[i]);
    });
}

void WaveOscillator::processChannel (const float* in, float* out, std::size_t numSamples)
{
    processWith (in, out, numSamples, [] (const WavetableBand& wave, std::uint32_t position) { return wave.read (position); });
}

float PulseOscillator::convertFrom0to1 (std::size_t index, float normalised) const
{
    return index == pulseWidth ? std::clamp (normalised, 0.0f, 2.0f) : WaveOscillator::convertFrom0to1 (index, normalised);
}

void PulseOscillator::processChannel (const float* in, float* out, std::size_t numSamples)
{
    // A width of 1 becomes 2^31, half a cycle. 2 becomes 2^32, which only fits the 64 bits in
    // between and then wraps to 0.
    const auto width = (std::uint32_t) (std::int64_t) (parameters[pulseWidth] * 0x1p31f);

    processWith (in, out, numSamples, [width] (const WavetableBand& wave, std::uint32_t position)
    {
        // The sum wraps at the end of the cycle. With a width of 1, the saws give 1 - 0 at the
        // start and 0 - 1 in the middle.
        return wave.read (position) - wave.read (position + width);
    });
}

} // namespace fennik
