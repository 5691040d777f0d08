/*
 * Declares the crusher's processor, which reads its parameters as one Settings value and feeds it
 * to a single BitCrusher.
 */
#pragma once

#include "BitCrusher.h"
#include "effects/framework/CorvaneAudioProcessor.h"

namespace corvane
{

class BitCrusherAudioProcessor : public CorvaneAudioProcessor
{
public:
    // Listed in the order in which the constructor declares the parameters.
    enum Parameter { enable, drive, resolution, downsample, clip, clipMode, wetDb, dryDb, numParameters };

    BitCrusherAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    juce::AudioProcessorEditor* createEditor() override;

    /** The parameters' current values, as the crusher takes them. */
    BitCrusher::Settings getSettings() const noexcept;

private:
    // Used for the audio alone; the graph runs a separate one, so drawing leaves the held samples
    // and fades here untouched.
    BitCrusher crusher;
};

} // namespace corvane
