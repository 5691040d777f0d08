#pragma once

#include "AutoFilter.h"
#include "effects/framework/CorvaneAudioProcessor.h"
#include "effects/framework/SyncedLFO.h"

namespace corvane
{

class AutoFilterAudioProcessor : public CorvaneAudioProcessor
{
public:
    enum Parameter { enable, shape, cutoff, resonance, wave, sync, division, frequency, depth, syncPhase, stereoPhase,
                     pulseWidth, wet, dry, numParameters };

    AutoFilterAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    juce::AudioProcessorEditor* createEditor() override;
    double getTailLengthSeconds() const override;

private:
    void takeParameterSnapshot() noexcept;
    void render (RenderContext&) noexcept;

    std::array<SyncedLFO, 2> oscillators;
    AutoFilter filter;
    unsigned soundOfFilter = 0; ///< the number of value changes when it was set
};

} // namespace corvane
