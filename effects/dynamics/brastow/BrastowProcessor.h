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

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    juce::AudioProcessorEditor* createEditor() override;

    DynamicsProcessor dynamics;

private:
    void takeParameterSnapshot() noexcept;

};

} // namespace corvane
