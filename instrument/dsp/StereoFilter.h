#pragma once

#include "StereoEffect.h"
#include "instrument/common/StoredNumbers.h"

#include <memory>

namespace fennik
{

/** A filter for a whole layer, of one type for life. */
class StereoFilter final : public StereoEffect
{
public:
    using Type = FilterType;

    enum Parameter : std::size_t
    {
        cutoff, ///< part of the sample rate
        resonance, ///< 0 to 1; a comb's feedback, a decimator's levels; nothing for 6 dB
        numParameters
    };

    explicit StereoFilter (Type);

    void reset() override;
    void prepare (std::size_t newBlockSize, float newSampleRate) override;
    void setParameter (std::size_t index, float value) override;

private:
    void settle() override;
    void processStep (Step& sound, StepPart) override;

    /** As long as a comb's line and a decimator's longest step */
    std::size_t getMemoryLength() const override { return std::max<std::size_t> (16384, (std::size_t) (0.1f * sampleRate)); }

    void updateFilter();

    const Type type;
    const std::unique_ptr<AudioObject> filter;
    const float level; ///< keeps the steep filters as loud as the others
    FilterValue octaves, amount; ///< on their way to the cutoff and the resonance
    GlideCurve glide { 2e-3f };
};

} // namespace fennik
