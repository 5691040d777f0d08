#include "BitCrusher.h"

#include <tuple>

namespace corvane
{

namespace
{

constexpr double fadeSeconds = 0.01;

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

bool BitCrusher::Settings::operator== (const Settings& other) const noexcept
{
    const auto values = [] (const Settings& s)
    {
        return std::tie (s.driveGain, s.bits, s.downsampling, s.clipLevel, s.clipMode, s.wetGain, s.dryGain);
    };

    return values (*this) == values (other);
}

void BitCrusher::prepare (double sampleRate) noexcept
{
    path.settings = wanted;
    path.reset();
    fade.reset (sampleRate, fadeSeconds);
    fade.jumpTo (1.0f);
}

void BitCrusher::set (const Settings& settings) noexcept
{
    wanted = settings;
}

void BitCrusher::process (float* left, float* right, int numSamples) noexcept
{
    while (numSamples > 0)
    {
        if (! fade.isRamping() && ! (wanted == path.settings))
        {
            fadingPath = path;
            path.settings = wanted;
            fade.jumpTo (0.0f);
            fade.setTarget (1.0f);
        }

        auto count = std::min (stretch, numSamples);

        if (fade.isRamping())
        {
            count = std::min (count, fade.samplesLeft());
            processFading (left, right, count);
        }
        else
        {
            path.process (left, right, count);
        }

        left += count;
        right += right != nullptr ? count : 0;
        numSamples -= count;
    }
}

void BitCrusher::processFading (float* left, float* right, int numSamples) noexcept
{
    float shares[stretch], fading[2][stretch];
    float* const samples[] = { left, right };
    const auto numChannels = right != nullptr ? 2 : 1;

    for (int channel = 0; channel < numChannels; ++channel)
        std::copy_n (samples[channel], numSamples, fading[channel]);

    fadingPath.process (fading[0], right != nullptr ? fading[1] : nullptr, numSamples);
    path.process (left, right, numSamples);
    fade.fill (shares, numSamples);

    for (int channel = 0; channel < numChannels; ++channel)
        for (int i = 0; i < numSamples; ++i)
            samples[channel][i] = fading[channel][i] + shares[i] * (samples[channel][i] - fading[channel][i]);
}

//==============================================================================
void BitCrusher::Path::reset() noexcept
{
    channels[0] = channels[1] = {};
    numSummed = 0;
}

void BitCrusher::Path::process (float* left, float* right, int numSamples) noexcept
{
    float* const samples[] = { left, right };
    const auto numChannels = right != nullptr ? 2 : 1;

    switch (settings.clipMode)
    {
        case ClipMode::clip: process<ClipMode::clip> (samples, numChannels, numSamples); break;
        case ClipMode::fold: process<ClipMode::fold> (samples, numChannels, numSamples); break;
        case ClipMode::wrap: process<ClipMode::wrap> (samples, numChannels, numSamples); break;
    }
}

/** Gives each sample the value that is held at its time. */
void BitCrusher::Path::hold (const float* left, const float* right, int numSamples, HeldValues& values) noexcept
{
    const auto length = (int) std::nearbyint (settings.downsampling);
    auto [heldLeft, sumLeft] = channels[0];
    auto [heldRight, sumRight] = channels[1];

    if (numSummed == 0)
        numSummed = length;

    if (length == 1 && numSummed == 1 && holdCounter == 0)
    {
        std::copy_n (left, numSamples, values[0]);
        std::copy_n (right, numSamples, values[1]);
        channels[0].held = values[0][numSamples - 1];
        channels[1].held = values[1][numSamples - 1];
        return;
    }

    for (int i = 0; i < numSamples;)
    {
        if (holdCounter == 0)
        {
            heldLeft = (sumLeft + left[i]) / (float) numSummed;
            heldRight = (sumRight + right[i]) / (float) numSummed;
            sumLeft = sumRight = 0.0f;
            numSummed = length;
            holdCounter = length - 1;

            values[0][i] = heldLeft;
            values[1][i++] = heldRight;
        }

        for (const auto end = std::min (numSamples, i + holdCounter); i < end; ++i, --holdCounter)
        {
            sumLeft += left[i];
            sumRight += right[i];
            values[0][i] = heldLeft;
            values[1][i] = heldRight;
        }
    }

    channels[0] = { heldLeft, sumLeft };
    channels[1] = { heldRight, sumRight };
}

template <BitCrusher::ClipMode mode>
void BitCrusher::Path::process (float* const* samples, int numChannels, int numSamples) noexcept
{
    const auto levels = levelsForBits (settings.bits), oneByLevels = 1.0f / levels;
    const Shaper<mode> shape (settings.clipLevel);

    HeldValues crushed;
    hold (samples[0], samples[numChannels - 1], numSamples, crushed);

    for (int channel = 0; channel < numChannels; ++channel)
    {
        auto* sample = samples[channel];
        auto* value = crushed[channel];
        int numBent = 0;

        for (int i = 0; i < numSamples; ++i)
        {
            value[i] = quantise (value[i] * settings.driveGain, levels, oneByLevels);
            numBent += std::abs (value[i]) > settings.clipLevel ? 1 : 0;
        }

        if (numBent > 0)
            for (int i = 0; i < numSamples; ++i)
                value[i] = shape (value[i]);

        for (int i = 0; i < numSamples; ++i)
            sample[i] = sample[i] * settings.dryGain + value[i] * settings.wetGain;
    }
}

} // namespace corvane
