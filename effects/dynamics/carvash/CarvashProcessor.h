#pragma once

#include "effects/dynamics/common/DynamicsProcessor.h"
#include "effects/dynamics/common/LookaheadDelay.h"
#include "effects/framework/CorvaneAudioProcessor.h"

namespace corvane
{

/** Input gain -> limiter -> output gain. The ceiling holds the signal's RMS level; single samples end at full scale. It
    can see up to 10 ms ahead, and always comes that much later.
*/
class LimiterAudioProcessor : public CorvaneAudioProcessor
{
public:
    enum Parameter { enable, inputGain, ceiling, release, outputLevel, lookahead, softKnee, numParameters };

    static constexpr float softKneeDb = 5.0f; ///< what the parameter is while it is on

    LimiterAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    juce::AudioProcessorEditor* createEditor() override;

    /** What the delay still holds when the input falls silent. */
    double getTailLengthSeconds() const override { return LookaheadDelay::longestMs / 1000.0; }

    DynamicsProcessor dynamics;

private:
    void takeParameterSnapshot() noexcept;

    LookaheadDelay delay;
    SoftRamp outputOctaves;
    GainDelay outputDelay;
};

} // namespace corvane
