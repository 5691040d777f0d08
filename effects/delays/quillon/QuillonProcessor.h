#pragma once

#include "TapEngine.h"
#include "TapGrid.h"
#include "TapView.h"
#include "effects/delays/common/HostTempo.h"
#include "effects/delays/common/SoundChange.h"
#include "effects/delays/common/ThumbnailSource.h"
#include "effects/framework/CorvaneAudioProcessor.h"

namespace corvane
{

class MultiTapAudioProcessor : public CorvaneAudioProcessor
{
public:
    static constexpr int numTaps = TapEngine::numTaps;
    static constexpr double shortestDelaySeconds = 0.005;

    /** The parameters of a tap; tap 0 has the first ones of all. */
    enum TapParameter
    {
        tapEnable, delayMs, delayIndex, filterEnable, lowCut, highCut, resonance,
        transposeEnable, transpose, flip, pan, spread, level, numTapParameters
    };

    enum GlobalParameter
    {
        enable = numTaps * numTapParameters,
        sync, grid, swing, feedbackEnable, feedbackLevel, feedbackTap, wetDb, dryDb, numParameters
    };

    static constexpr int getIndex (int tap, TapParameter parameter) noexcept { return tap * numTapParameters + parameter; }

    MultiTapAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    double getTailLengthSeconds() const override;
    juce::AudioProcessorEditor* createEditor() override;

    //==============================================================================
    // For any thread

    bool isTapEnabled (int tap) const noexcept { return getTapValue (tap, tapEnable) > 0.0f; }

    /** Whether taps stand on the grid or have free times. */
    bool followsTempo() const noexcept { return getValue (sync) > 0.0f; }

    /** The tap's delay at the tempo that the host last gave. */
    double getTapDelaySeconds (int tap) const noexcept;
    TapGrid getTapGrid() const noexcept;

    /** The part of a whole note that a value of "grid" stands for, from 0 to the last one. */
    static constexpr int lastDivision = 10;
    static double getNoteDivision (int grid) noexcept;

    /** While it lives, the sound stays with the taps as they were: for changes of several parameters that belong together. */
    class ScopedTapHold
    {
    public:
        explicit ScopedTapHold (MultiTapAudioProcessor& p) noexcept : processor (p) { processor.areTapsHeld = true; }
        ~ScopedTapHold() { processor.areTapsHeld = false; }

    private:
        MultiTapAudioProcessor& processor;
    };

    HostTempo hostTempo;
    ThumbnailSource thumbnailSource;

private:
    void prepareForNewSound() override { engines.makeReady(); }
    float getTapValue (int tap, TapParameter parameter) const noexcept { return getValue (getIndex (tap, parameter)); }

    /** -1 while nothing is fed back. */
    int getFeedbackTap() const noexcept;
    DelayTap::Settings getTapSettings (int tap) const noexcept;
    void takeParameterSnapshot (TapEngine&) noexcept;

    SoundChange<TapEngine> engines;
    std::atomic<bool> areTapsHeld { false };
};

} // namespace corvane
