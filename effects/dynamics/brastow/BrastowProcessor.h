#pragma once

#include "effects/dynamics/common/DynamicsProcessor.h"
#include "effects/framework/CorvaneAudioProcessor.h"

namespace corvane
{

/** A stereo compressor with one gain for both channels, taken from the louder one. */
class BusCompressorAudioProcessor : public CorvaneAudioProcessor
{
public:
    enum Parameter { enable, threshold, ratio, attack, release, makeupGain, numParameters };

    BusCompressorAudioProcessor();

    juce::String getParameterIDForIndex (int index) const override;
    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    juce::AudioProcessorEditor* createEditor() override;

    DynamicsProcessor dynamics;

private:
    void takeParameterSnapshot() noexcept;

    std::array<std::atomic<float>*, numParameters> values;
};

} // namespace corvane
