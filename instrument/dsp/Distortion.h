#pragma once

#include "StateVariableFilterOversample.h"
#include "StereoAudioObject.h"
#include "StereoEffect.h"
#include "instrument/common/StoredNumbers.h"

namespace fennik
{

/** A drive for a whole layer, of one type for life.

    input -> drive -> level -> tone -> wet level -> + the rest of the input
*/
class Distortion final : public StereoEffect
{
public:
    using Type = DriveType;

    enum Parameter : std::size_t
    {
        drive,    ///< 0 to 1, which each type understands in its own way
        tone,     ///< the cutoff of a low-pass, as a part of the sample rate
        emphasis, ///< its resonance
        level,    ///< factor
        wetLevel,
        numParameters
    };

    explicit Distortion (Type);

    void reset() override;
    void prepare (std::size_t newBlockSize, float newSampleRate) override;
    void setParameter (std::size_t index, float value) override;

private:
    void settle() override;
    void processStep (Step& sound, StepPart) override;
    std::size_t getMemoryLength() const override { return (std::size_t) (0.1f * sampleRate); }

    void updateUnits();

    const std::unique_ptr<AudioObject> driveUnit;
    StereoStateVariableFilterOversample toneFilter;
    std::array<FilterValue, numParameters> values; ///< on their way to the parameters
    GlideCurve glide { 1e-2f };
};

} // namespace fennik
