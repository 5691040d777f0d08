#pragma once

#include "OscillatorBase.h"
#include "Wavetable.h"

namespace fennik
{

/** Reads a band-limited wave, by default a falling saw. */
class WaveOscillator : public OscillatorBase
{
public:
    enum Parameter
    {
        syncOffset = 5, ///< semitones from the master to what is heard
        slaveIncrement = 6,
        frequencyScale = 8 ///< twice the frequency of note 69
    };

    WaveOscillator() : WaveOscillator (9) {}

    /** The wave is not owned. */
    void setWavetable (const Wavetable* newWavetable) noexcept;

    void setFrequencyScale (float frequencyOfNote69) final { setParameter (frequencyScale, 2.0f * frequencyOfNote69); }
    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) final;
    void noteOn (std::int64_t, int, int, int, int, float, float) final;
    void processChannel (const float* in, float* out, std::size_t numSamples) override;

protected:
    explicit WaveOscillator (std::size_t numParameters);

    template <class Read>
    void processWith (const float* in, float* out, std::size_t numSamples, Read&& read);

private:
    void update() noexcept;

    const Wavetable* wavetable = &Wavetable::getSaw();
    const WavetableBand* band;
};

/** The difference of two falling saws: a pulse with a mean of 0. */
class PulseOscillator final : public WaveOscillator
{
public:
    enum Parameter
    {
        pulseWidth = 9 ///< half cycles between the saws: 1 is a square, 0 and 2 are silent
    };

    PulseOscillator() : WaveOscillator (10) {}

    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void processChannel (const float* in, float* out, std::size_t numSamples) override;
};

} // namespace fennik
