/*
 * Declares the auto filter's processor, which keeps its audio state in Sounds managed by a
 * SoundFade. takeParameterSnapshot fills a Sound from the parameters, and processBlock renders
 * through the fade.
 */
#pragma once

#include "AutoFilter.h"
#include "effects/framework/CorvaneAudioProcessor.h"
#include "effects/framework/SyncedLFO.h"
#include "effects/modulation/common/SoundFade.h"

namespace corvane
{

class AutoFilterAudioProcessor : public CorvaneAudioProcessor
{
public:
    // Same order as the declarations in the constructor, where `division` and `frequency` go by
    // the identifiers "rate" and "freq".
    enum Parameter { enable, shape, cutoff, resonance, wave, sync, division, frequency, depth, syncPhase, stereoPhase,
                     pulseWidth, wet, dry, numParameters };

    AutoFilterAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    juce::AudioProcessorEditor* createEditor() override;
    double getTailLengthSeconds() const override;

private:
    /** A filter and what sweeps both of its channels. */
    struct Sound
    {
        void prepare (double sampleRate) noexcept;
        void follow (const Sound& old, double sampleRate) noexcept;
        void process (juce::AudioBuffer<float>&, const HostPosition&) noexcept;

        // One per channel, with settings that differ in the phase offset alone.
        std::array<SyncedLFO, 2> oscillators;
        AutoFilter filter;
    };

    void takeParameterSnapshot() noexcept;

    SoundFade<Sound> sounds;
};

} // namespace corvane
