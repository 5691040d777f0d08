/*
 * Declares the tape delay's processor, which holds the engine, the two wobbles that unsettle its
 * delay times, and what the editor reads while sound is running.
 */
#pragma once

#include "TapeDelay.h"
#include "TapeWobble.h"
#include "effects/delays/common/HostTempo.h"
#include "effects/delays/common/SoundChange.h"
#include "effects/delays/common/ThumbnailSource.h"
#include "effects/framework/CorvaneAudioProcessor.h"

namespace corvane
{

class TapeDelayAudioProcessor : public CorvaneAudioProcessor
{
public:
    enum Parameter
    {
        // These serve as indices for getValue() and the editor's controls, so the constructor has
        // to declare its parameters in this order.
        enable, input, sync, feedback, note, noteOffset, milliseconds, trim, wowRate, wowDepth, flutterRate, flutterDepth,
        noise, lowCut, highCut, wetDb, dryDb, numParameters
    };

    TapeDelayAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    double getTailLengthSeconds() const override;
    juce::AudioProcessorEditor* createEditor() override;

    // Public because the editor uses both: the tempo for its delay knob, the source for its
    // waveform.
    HostTempo hostTempo;
    ThumbnailSource thumbnailSource;

private:
    void prepareForNewSound() override { delays.makeReady(); }
    TapeDelay::Settings getSettings() const noexcept;
    void render (RenderContext&, const HostPosition&) noexcept;

    SoundChange<TapeDelay> delays;
    TapeWobble wow, flutter;
};

} // namespace corvane
