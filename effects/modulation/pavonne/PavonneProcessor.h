#pragma once

#include "Phaser.h"
#include "effects/framework/CorvaneAudioProcessor.h"
#include "effects/framework/SyncedLFO.h"
#include "effects/modulation/common/SoundFade.h"

namespace corvane
{

class PhaserAudioProcessor : public CorvaneAudioProcessor
{
public:
    enum Parameter { enable, stages, floor, ceiling, sync, division, rate, feedback, wet, dry, numParameters };

    PhaserAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    juce::AudioProcessorEditor* createEditor() override;
    double getTailLengthSeconds() const override;

private:
    /** A phaser and what sweeps it. */
    struct Sound
    {
        void prepare (double sampleRate);
        void follow (const Sound& old, double sampleRate);
        void process (juce::AudioBuffer<float>&, const HostPosition&) noexcept;

        SyncedLFO oscillator;
        Phaser phaser;
    };

    void takeParameterSnapshot() noexcept;

    SoundFade<Sound> sounds;
};

} // namespace corvane
