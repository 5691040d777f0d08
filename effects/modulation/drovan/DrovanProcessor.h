/*
 * Declares the flanger plugin, which keeps its sounds in a pair so that one can fade into the
 * other.
 */
#pragma once

#include "Flanger.h"
#include "effects/framework/CorvaneAudioProcessor.h"
#include "effects/modulation/common/SoundFade.h"
#include "effects/modulation/common/SweptSound.h"

namespace corvane
{

class FlangerAudioProcessor : public CorvaneAudioProcessor
{
public:
    // Indices in the order of declaration in the constructor. `unused` holds the place of "mix";
    // without it, all later ones would shift.
    enum Parameter { enable, gain, delay, depth, sync, division, rate, unused, feedback, wet, dry, numParameters };

    FlangerAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    juce::AudioProcessorEditor* createEditor() override;
    double getTailLengthSeconds() const override;

private:
    void takeParameterSnapshot() noexcept;

    SoundFade<SweptSound<Flanger>> sounds;
};

} // namespace corvane
