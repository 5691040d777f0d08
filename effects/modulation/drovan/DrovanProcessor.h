#pragma once

#include "Flanger.h"
#include "effects/framework/CorvaneAudioProcessor.h"
#include "effects/framework/SyncedLFO.h"

namespace corvane
{

class FlangerAudioProcessor : public CorvaneAudioProcessor
{
public:
    enum Parameter { enable, gain, delay, depth, sync, division, rate, unused, feedback, wet, dry, numParameters };

    FlangerAudioProcessor();

    juce::String getParameterIDForIndex (int index) const override;
    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    juce::AudioProcessorEditor* createEditor() override;
    double getTailLengthSeconds() const override { return 3.0; }

private:
    void takeParameterSnapshot() noexcept;
    void render (RenderContext&) noexcept;

    std::array<std::atomic<float>*, numParameters> values;
    SyncedLFO oscillator;
    Flanger flanger;
};

} // namespace corvane
