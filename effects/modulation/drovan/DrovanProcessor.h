#pragma once

#include "Flanger.h"
#include "effects/framework/CorvaneAudioProcessor.h"
#include "effects/framework/SyncedLFO.h"
#include "effects/modulation/common/SoundFade.h"

namespace corvane
{

class FlangerAudioProcessor : public CorvaneAudioProcessor
{
public:
    enum Parameter { enable, gain, delay, depth, sync, division, rate, unused, feedback, wet, dry, numParameters };

    FlangerAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    juce::AudioProcessorEditor* createEditor() override;
    double getTailLengthSeconds() const override;

private:
    /** A flanger and what sweeps it. */
    struct Sound
    {
        void prepare (double sampleRate);
        void follow (const Sound& old, double sampleRate);
        void process (juce::AudioBuffer<float>&, const HostPosition&) noexcept;

        SyncedLFO oscillator;
        Flanger flanger;
    };

    void takeParameterSnapshot() noexcept;

    SoundFade<Sound> sounds;
};

} // namespace corvane
