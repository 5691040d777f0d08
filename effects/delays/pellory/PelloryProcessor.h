/*
 * Declares the stereo delay's processor, whose parameter enum lists only the left side by name and
 * reaches the right side by a fixed shift.
 */
#pragma once

#include "StereoDelay.h"
#include "effects/delays/common/HostTempo.h"
#include "effects/delays/common/SoundChange.h"
#include "effects/delays/common/ThumbnailSource.h"
#include "effects/framework/CorvaneAudioProcessor.h"

namespace corvane
{

class StereoDelayAudioProcessor : public CorvaneAudioProcessor
{
public:
    enum Parameter
    {
        // The values are indices, so they have to follow the order of declaration in the
        // constructor.
        enable, input, sync,
        source, feedback, crossFeedback, note, noteOffset, milliseconds, pan, lowCut, highCut, // of the left side
        // Right after the left side's last parameter, so rightSource is 12 and perSide is 12 - 3 =
        // 9. The right side then fills 12 to 20, and wetDb is 21. A parameter added between source
        // and highCut moves these along by itself.
        rightSource, wetDb = rightSource + (rightSource - source), dryDb, numParameters
    };

    /** From a parameter of the left side to the same one of the right side. */
    static constexpr int perSide = rightSource - source;

    StereoDelayAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    double getTailLengthSeconds() const override;
    juce::AudioProcessorEditor* createEditor() override;

    // Both are public for the editor, which reads the tempo and receives the finished blocks.
    HostTempo hostTempo;
    ThumbnailSource thumbnailSource;

private:
    void prepareForNewSound() override { delays.makeReady(); }
    EchoLines::Side getLine (int side) const noexcept;
    StereoDelay::Settings getSettings() const noexcept;

    SoundChange<StereoDelay> delays;
};

} // namespace corvane
