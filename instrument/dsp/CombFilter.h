#pragma once

#include "AudioObject.h"

#include <complex>
#include <memory>

namespace fennik
{

/** A tuned echo that feeds itself, for one channel. */
class CombFilter final : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        tuning, ///< the frequency as a part of half the sample rate
        feedback, ///< from 0, inverted, over 0.5, none, to 1
        numParameters
    };

    static constexpr std::size_t lineLength = 16384;

    /** Takes memory for a line, which may hold anything and has to outlive the filter, or else has its own. */
    explicit CombFilter (float* memory = nullptr);

    void reset() override;
    bool wantsNoteEvents() const override { return true; }
    void noteOn (std::int64_t, int, int, int, int, float, float) override { resetPending = true; }
    void setParameter (std::size_t index, float value) override;
    void processChannel (const float* in, float* out, std::size_t numSamples) override;

    /** What it does to quiet sound of this part of the sample rate once it has reached its settings. */
    std::complex<float> getResponse (float frequency);

private:
    void updateTargets();
    void processStep (const float* in, float* out, std::size_t numSamples);

    static constexpr std::size_t stepSize = 16;

    float currentDelay = 10.0f, targetDelay = 10.0f, delayGlide = 1.0f;
    float currentFeedback = 0.0f, targetFeedback = 0.0f;
    float delayChange = 0.0f, feedbackChange = 0.0f; ///< in each sample of the step
    std::size_t stepPosition = 0;                    ///< how much of it has been played
    float lastDelayed = 0.0f;
    bool dirty = true, resetPending = true;

    const std::unique_ptr<float[]> ownMemory;
    float* const line; ///< cleared before its first use
    std::size_t writeIndex = 0;
};

} // namespace fennik
