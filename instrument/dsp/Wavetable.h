#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace fennik
{

/** One stored cycle of a wave, with as many harmonics as the notes that it is for can have. */
class WavetableBand
{
public:
    static constexpr int order = 12, size = 1 << order;

    explicit WavetableBand (const float* cycle);

    /** The wave at a phase, whose 32 bits span the cycle. */
    float read (std::uint32_t phase) const noexcept
    {
        constexpr int fractionBits = 8;

        const auto* sample = samples.data() + (phase >> (32 - order));
        const auto fraction = (phase >> (32 - order - fractionBits)) & ((1 << fractionBits) - 1);
        return sample[0] + (sample[1] - sample[0]) * ((float) (int) fraction / (float) (1 << fractionBits));
    }

private:
    std::array<float, size + 1> samples; ///< the first one again at the end, for reading between the last and the first
};

/** A wave in several versions, each with half an octave fewer harmonics than the one before, so that no note has any beyond
    hearing. They are made on the first call, which is not for the audio thread, and shared by the whole process. */
class Wavetable
{
public:
    static const Wavetable& getSaw();      ///< falls from 1 to -1
    static const Wavetable& getTriangle(); ///< starts at 0 and rises

    /** The version for a pitch in octaves. Each serves half an octave. */
    const WavetableBand& bandForPitch (float octaves) const noexcept
    {
        const auto last = bands.size() - 1;
        return bands[octaves > 0.0f ? (2.0f * octaves < (float) last ? (std::size_t) (2.0f * octaves) : last) : 0];
    }

private:
    explicit Wavetable (const std::vector<float>& cycle);

    std::vector<WavetableBand> bands;
};

} // namespace fennik
