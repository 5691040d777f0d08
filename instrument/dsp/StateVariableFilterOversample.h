#pragma once

#include "AudioObject.h"

#include <complex>

namespace fennik
{

/** The instrument's resonant filter: two integrators in a loop, run three times for each sample so that it stays stable up to
    half the sample rate. 12 dB per octave, or 24 with a second stage, of which only the first resonates.

    Each operation in the loop waits for the one before, so a processor idles through most of a single filter. Eight filters
    side by side take little longer than one: voices that sound together should use processSideBySide.
*/
class StateVariableFilterOversample : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        cutoff, ///< part of the sample rate, up to 0.5
        resonance,
        level, ///< of the input, 0 to 1
        drive, ///< how far the input moves the cutoff
        mode,
        smoothing, ///< the part of the way to new settings that a block takes; follows from the size of the change
        numParameters
    };

    enum class Mode
    {
        lowPass,
        bandPass,
        highPass,
        notch
    };

    /** What one stage makes of the sound that its mode lets through. */
    static constexpr float gainsOfModes[] { 0.75f, 1.5f, 3.0f, 0.75f };

    explicit StateVariableFilterOversample (int numberOfStages = 1);

    void reset() override;
    bool wantsNoteEvents() const override { return true; }
    void noteOn (std::int64_t, int, int, int, int, float, float) override { reset(); }
    void setParameter (std::size_t index, float value) override;
    void processChannel (const float* in, float* out, std::size_t numSamples) override;

    /** A filter with the channel that it processes. */
    struct Job
    {
        StateVariableFilterOversample* filter;
        const float* in;
        float* out;
    };

    /** Does what processChannel does for each job, with the same sound. Each filter has its own settings, and a single job. */
    static void processSideBySide (const Job* jobs, std::size_t numJobs, std::size_t numSamples);

    /** What it does to quiet sound of this part of the sample rate once it has reached its settings, without drive. */
    std::complex<float> getResponse (float frequency);

private:
    template <int numStages>
    class Lanes;

    template <int numStages>
    static void processThoseWith (const Job* jobs, std::size_t numJobs, std::size_t numSamples);

    template <int numStages>
    static void processAlike (Job* jobs, int numJobs, std::size_t numSamples);

    template <int numStages, int numGroups, bool arePlain>
    static void process (const Job* jobs, std::size_t numSamples);

    struct Stage
    {
        float band = 0.0f, low = 0.0f;
        float damping = 0.0f, dampingTarget = 0.0f;
    };

    void updateDesign();

    const int numStages;
    Stage stages[2];
    float coefficient = 0.0f, coefficientTarget = 0.0f;
    float gain = 0.0f, gainTarget = 0.0f; ///< evens out the modes' levels
    float inputLevel = 1.0f, driveAmount = 0.0f;
    float glidePerSample = 0.0f;
    std::size_t stepPosition = 0; ///< where a step of 16 samples was interrupted, over which settings glide
    float lowOut = 1.0f, bandOut = 0.0f, highOut = 0.0f; ///< 1 for what the mode lets out; a notch is both low and high
    bool dirty = true, jumpPending = true;
};

/** With two stages. */
class StateVariableFilterOversample24 final : public StateVariableFilterOversample
{
public:
    StateVariableFilterOversample24() : StateVariableFilterOversample (2) {}
};

/** A filter for each of two channels, with the same settings. */
class StereoStateVariableFilterOversample final : public StateVariableFilterOversample
{
public:
    explicit StereoStateVariableFilterOversample (int numberOfStages = 1);

    void prepare (std::size_t newBlockSize, float newSampleRate) override;
    void reset() override;
    void setParameter (std::size_t index, float value) override;
    void process (const float* const* in, float* const* out, std::size_t numSamples) override;

private:
    StateVariableFilterOversample right;
};

} // namespace fennik
