#pragma once

#include "effects/dynamics/common/DynamicsProcessor.h"
#include "effects/dynamics/common/LookaheadDelay.h"
#include "effects/framework/CorvaneAudioProcessor.h"

namespace corvane
{

/** A gate and downward expander that can see up to 10 ms ahead, and always comes that much later. */
class GateExpanderAudioProcessor : public CorvaneAudioProcessor
{
public:
    enum Parameter { enable, threshold, ratio, attack, hold, release, knee, lookahead, numParameters };

    GateExpanderAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    juce::AudioProcessorEditor* createEditor() override;

    /** What the delay still holds when the input falls silent. */
    double getTailLengthSeconds() const override { return LookaheadDelay::longestMs / 1000.0; }

    DynamicsProcessor dynamics;

private:
    void takeParameterSnapshot() noexcept;

    LookaheadDelay delay;
};

} // namespace corvane
