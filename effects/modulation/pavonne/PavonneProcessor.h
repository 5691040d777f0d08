/*
 * Connects the plug-in framework to a phaser that is swept by an oscillator. Both prepare and
 * processBlock bring the parameters to the sound through takeParameterSnapshot.
 */
#pragma once

#include "Phaser.h"
#include "effects/framework/CorvaneAudioProcessor.h"
#include "effects/modulation/common/SoundFade.h"
#include "effects/modulation/common/SweptSound.h"

namespace corvane
{

class PhaserAudioProcessor : public CorvaneAudioProcessor
{
public:
    // The values serve as parameter indices, so numParameters has to stay last to give their
    // count.
    enum Parameter { enable, stages, floor, ceiling, sync, division, rate, feedback, wet, dry, numParameters };

    PhaserAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    juce::AudioProcessorEditor* createEditor() override;
    double getTailLengthSeconds() const override;

private:
    void takeParameterSnapshot() noexcept;

    SoundFade<SweptSound<Phaser>> sounds;
};

} // namespace corvane
