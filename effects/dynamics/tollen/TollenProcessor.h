#pragma once

#include "effects/dynamics/common/DynamicsProcessor.h"
#include "effects/framework/CorvaneAudioProcessor.h"

namespace corvane
{

/** Turns its input down while the side-chain is loud, or while the input itself is. */
class DuckerAudioProcessor : public CorvaneAudioProcessor
{
public:
    enum Parameter { enable, sidechain, threshold, ratio, attack, release, numParameters };

    DuckerAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    juce::AudioProcessorEditor* createEditor() override;

    LevelMeasurer sidechainLevel;
    DynamicsProcessor dynamics;

protected:
    bool isBusesLayoutSupported (const BusesLayout&) const override;

private:
    void takeParameterSnapshot() noexcept;
    void render (RenderContext&) noexcept;

    /** Without channels when the host has none for it. */
    juce::AudioBuffer<float> getSidechain (RenderContext& context) const { return getBusBuffer (context.buffer, true, 1); }

    bool sidechainOn = true;
};

} // namespace corvane
