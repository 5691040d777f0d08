#pragma once

#include "PlateReverbEngine.h"
#include "effects/framework/CorvaneAudioProcessor.h"

namespace corvane
{

class ReverbAudioProcessor : public CorvaneAudioProcessor
{
public:
    enum Parameter { enable, damping, density, bandwidth, decay, predelay, size, gain, mix, earlyLate, numParameters };

    ReverbAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    double getTailLengthSeconds() const override;
    juce::AudioProcessorEditor* createEditor() override;

    /** What the parameters ask of an engine at this moment; callable from any thread. */
    PlateReverbEngine::Settings getEngineSettings() const noexcept;

private:
    PlateReverbEngine engine;
};

} // namespace corvane
