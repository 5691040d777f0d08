#include "BitCrusher.h"

#include <utility>

namespace corvane
{

namespace
{

constexpr double rampSeconds = 0.01;

/** To the nearest step, halves away from zero. There is a power of two of levels, so that nothing but the rounding
    changes the sample.
*/
inline float quantise (float sample, float levels, float oneByLevels) noexcept
{
    constexpr float wholeFromHere = 8388608.0f; // 2^23: a float has no fraction left
    const auto scaled = std::abs (sample * levels);
    const auto whole = (float) (int) std::min (scaled, wholeFromHere);
    const auto rounded = whole + (scaled - whole >= 0.5f ? 1.0f : 0.0f);
    return std::copysign ((scaled < wholeFromHere ? rounded : scaled) * oneByLevels, sample);
}

/** Bends what exceeds a level back, symmetrically about zero. There are no branches, so that loops over it run four
    samples at a time.
*/
template <BitCrusher::ClipMode mode>
class Shaper
{
public:
    explicit Shaper (float clipLevel) noexcept
        : level (clipLevel), period (mode == BitCrusher::ClipMode::fold ? 2.0f * level : level)
    {
        // A hair less than the quotient, for a sample at the end of a period still belongs to it
        turnsPerUnit = 0.9999998f / period;

        // The period in two parts, of which the first has so few digits that whole multiples of it are exact
        constexpr float cut = 4097.0f;
        coarse = period * cut - (period * cut - period);
        fine = period - coarse;
    }

    float operator() (float sample) const noexcept
    {
        constexpr float loudest = 1000.0f; // the full drive on a signal 10 dB too hot; whatever lies beyond was none
        return std::copysign (bend (std::min (std::abs (sample), loudest)), sample);
    }

private:
    float bend (float size) const noexcept
    {
        if (mode == BitCrusher::ClipMode::clip)
            return std::min (size, level);

        const auto turns = (float) (int) (size * turnsPerUnit);
        const auto position = size - turns * coarse - turns * fine;

        // Folding follows a triangle that starts at 0 and peaks at the level in the middle of each period.
        return std::min (position, mode == BitCrusher::ClipMode::fold ? period - position : level);
    }

    const float level, period;
    float turnsPerUnit, coarse, fine;
};

float levelsForBits (float bits) noexcept
{
    return std::exp2 (std::nearbyint (bits - 1.0f));
}

} // namespace

void BitCrusher::prepare (double sampleRate) noexcept
{
    channels[0] = channels[1] = {};
    numSummed = 0;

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

int BitCrusher::rampingSamples() const noexcept
{
    int longest = 0;

    for (const auto* ramp : { &drive, &bits, &downsampling, &clipLevel, &wet, &dry })
        longest = std::max (longest, ramp->samplesLeft());

    return longest;
}

void BitCrusher::process (float* left, float* right, int numSamples) noexcept
{
    float* const samples[] = { left, right };
    const auto numChannels = right != nullptr ? 2 : 1;

    switch (clipMode)
    {
        case ClipMode::clip: process<ClipMode::clip> (samples, numChannels, numSamples); break;
        case ClipMode::fold: process<ClipMode::fold> (samples, numChannels, numSamples); break;
        case ClipMode::wrap: process<ClipMode::wrap> (samples, numChannels, numSamples); break;
    }
}

template <BitCrusher::ClipMode mode>
void BitCrusher::process (float* const* samples, int numChannels, int numSamples) noexcept
{
    const auto numRamping = std::min (rampingSamples(), numSamples);
    processRamping<mode> (samples, numChannels, numRamping);

    float* const rest[] = { samples[0] + numRamping, numChannels > 1 ? samples[1] + numRamping : nullptr };
    processSteady<mode> (rest, numChannels, numSamples - numRamping);
}

template <BitCrusher::ClipMode mode>
void BitCrusher::processRamping (float* const* samples, int numChannels, int numSamples) noexcept
{
    for (int i = 0; i < numSamples; ++i)
    {
        const auto driveGain = drive.next(), levels = levelsForBits (bits.next()), hold = std::nearbyint (downsampling.next());
        const auto limit = clipLevel.next(), dryGain = dry.next(), wetGain = wet.next();
        const auto isNewValue = holdCounter == 0;
        const auto divisor = numSummed > 0 ? (float) numSummed : hold;

        for (int channel = 0; channel < numChannels; ++channel)
        {
            auto& [held, sum] = channels[channel];
            auto& sample = samples[channel][i];
            sum += sample * driveGain;

            if (isNewValue)
                held = std::exchange (sum, 0.0f) / divisor;

            sample = sample * dryGain + Shaper<mode> (limit) (quantise (held, levels, 1.0f / levels)) * wetGain;
        }

        if (isNewValue)
            holdCounter = numSummed = (int) hold;

        --holdCounter;
    }
}

/** Drives the samples and gives each the value that is held at its time. */
void BitCrusher::hold (const float* left, const float* right, int numSamples, HeldValues& values) noexcept
{
    const auto driveGain = drive.getTarget();
    const auto length = (int) std::nearbyint (downsampling.getTarget());
    auto [heldLeft, sumLeft] = channels[0];
    auto [heldRight, sumRight] = channels[1];

    if (numSummed == 0)
        numSummed = length;

    if (length == 1 && numSummed == 1 && holdCounter == 0)
    {
        for (int i = 0; i < numSamples; ++i)
        {
            values[0][i] = left[i] * driveGain;
            values[1][i] = right[i] * driveGain;
        }

        channels[0].held = values[0][numSamples - 1];
        channels[1].held = values[1][numSamples - 1];
        return;
    }

    for (int i = 0; i < numSamples;)
    {
        if (holdCounter == 0)
        {
            heldLeft = (sumLeft + left[i] * driveGain) / (float) numSummed;
            heldRight = (sumRight + right[i] * driveGain) / (float) numSummed;
            sumLeft = sumRight = 0.0f;
            numSummed = length;
            holdCounter = length - 1;

            values[0][i] = heldLeft;
            values[1][i++] = heldRight;
        }

        for (const auto end = std::min (numSamples, i + holdCounter); i < end; ++i, --holdCounter)
        {
            sumLeft += left[i] * driveGain;
            sumRight += right[i] * driveGain;
            values[0][i] = heldLeft;
            values[1][i] = heldRight;
        }
    }

    channels[0] = { heldLeft, sumLeft };
    channels[1] = { heldRight, sumRight };
}

template <BitCrusher::ClipMode mode>
void BitCrusher::processSteady (float* const* samples, int numChannels, int numSamples) noexcept
{
    const auto dryGain = dry.getTarget(), wetGain = wet.getTarget(), limit = clipLevel.getTarget();
    const auto levels = levelsForBits (bits.getTarget()), oneByLevels = 1.0f / levels;
    const Shaper<mode> shape (limit);

    for (int start = 0; start < numSamples; start += stretch)
    {
        const auto count = std::min (stretch, numSamples - start);
        HeldValues crushed;
        hold (samples[0] + start, samples[numChannels - 1] + start, count, crushed);

        for (int channel = 0; channel < numChannels; ++channel)
        {
            auto* sample = samples[channel] + start;
            auto* value = crushed[channel];
            int numBent = 0;

            for (int i = 0; i < count; ++i)
            {
                value[i] = quantise (value[i], levels, oneByLevels);
                numBent += std::abs (value[i]) > limit ? 1 : 0;
            }

            if (numBent > 0)
                for (int i = 0; i < count; ++i)
                    value[i] = shape (value[i]);

            for (int i = 0; i < count; ++i)
                sample[i] = sample[i] * dryGain + value[i] * wetGain;
        }
    }
}

} // namespace corvane
