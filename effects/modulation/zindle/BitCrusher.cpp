#include "BitCrusher.h"

#include <cstdint>

namespace corvane
{

namespace
{

constexpr double rampSeconds = 0.01;

/** To the nearest whole number, halves away from zero. */
double roundAway (double value) noexcept
{
    constexpr double wholeFromHere = 4503599627370496.0; // 2^52: a double has no fraction left
    return std::abs (value) < wholeFromHere ? (double) (std::int64_t) (value + std::copysign (0.5, value)) : value;
}

float quantise (float sample, float levels) noexcept
{
    return (float) roundAway ((double) sample * levels) / levels;
}

float levelsForBits (float bits) noexcept
{
    return std::exp2 (std::nearbyint (bits - 1.0f));
}

} // namespace

void BitCrusher::prepare (double sampleRate) noexcept
{
    channels[0] = channels[1] = {};

    for (auto* ramp : { &drive, &bits, &downsampling, &clipLevel, &wet, &dry })
        ramp->reset (sampleRate, rampSeconds);
}

void BitCrusher::set (const Settings& settings) noexcept
{
    drive.setTarget (settings.driveGain);
    bits.setTarget (settings.bits);
    downsampling.setTarget (settings.downsampling);
    clipLevel.setTarget (settings.clipLevel);
    wet.setTarget (settings.wetGain);
    dry.setTarget (settings.dryGain);
    clipMode = settings.clipMode;
}

float BitCrusher::shape (float sample, float level, ClipMode mode) noexcept
{
    const auto size = std::abs (sample);

    if (! (size > level))
        return sample;

    if (mode == ClipMode::clip || ! std::isfinite (sample))
        return std::copysign (level, sample);

    if (mode == ClipMode::fold)
    {
        // A triangle that starts at 0, peaks at the level and repeats after twice the level
        const auto position = std::fmod (size, 2.0f * level);
        return std::copysign (position > level ? 2.0f * level - position : position, sample);
    }

    const auto excess = std::fmod (size, level);
    return std::copysign (excess > 0.0f ? excess : level, sample);
}

bool BitCrusher::isSteady() const noexcept
{
    return ! (drive.isRamping() || bits.isRamping() || downsampling.isRamping()
              || clipLevel.isRamping() || wet.isRamping() || dry.isRamping());
}

void BitCrusher::process (float* left, float* right, int numSamples) noexcept
{
    while (numSamples > 0)
    {
        const auto steady = isSteady();
        int count = numSamples;

        if (! steady)
            for (const auto* ramp : { &drive, &bits, &downsampling, &clipLevel, &wet, &dry })
                if (ramp->isRamping())
                    count = std::min (count, ramp->samplesLeft());

        float* const samples[] = { left, right };

        if (right == nullptr)
            steady ? process<1, true> (samples, count) : process<1, false> (samples, count);
        else
            steady ? process<2, true> (samples, count) : process<2, false> (samples, count);

        left += count;
        right = right == nullptr ? nullptr : right + count;
        numSamples -= count;
    }
}

/** Steady settings make a held value sound the same until the next one, so that only new ones cost anything. */
template <int numChannels, bool steady>
void BitCrusher::process (float* const* samples, int numSamples) noexcept
{
    auto driveGain = drive.getCurrent(), levels = levelsForBits (bits.getCurrent()), hold = std::nearbyint (downsampling.getCurrent());
    auto limit = clipLevel.getCurrent(), wetGain = wet.getCurrent(), dryGain = dry.getCurrent();

    Channel state[numChannels];
    float crushed[numChannels];

    for (int channel = 0; channel < numChannels; ++channel)
    {
        state[channel] = channels[channel];
        crushed[channel] = shape (quantise (state[channel].held, levels), limit, clipMode);
    }

    for (int i = 0; i < numSamples; ++i)
    {
        if constexpr (! steady)
        {
            driveGain = drive.next();
            levels = levelsForBits (bits.next());
            hold = std::nearbyint (downsampling.next());
            limit = clipLevel.next();
            dryGain = dry.next();
            wetGain = wet.next();
        }

        const auto isNewValue = holdCounter == 0;

        for (int channel = 0; channel < numChannels; ++channel)
        {
            auto& [held, sum] = state[channel];
            sum += samples[channel][i] * driveGain;

            if (isNewValue)
            {
                held = sum / hold;
                sum = 0.0f;
            }

            if (isNewValue || ! steady)
                crushed[channel] = shape (quantise (held, levels), limit, clipMode);

            samples[channel][i] = samples[channel][i] * dryGain + crushed[channel] * wetGain;
        }

        if (isNewValue)
            holdCounter = (int) hold;

        --holdCounter;
    }

    for (int channel = 0; channel < numChannels; ++channel)
        channels[channel] = state[channel];
}

} // namespace corvane
