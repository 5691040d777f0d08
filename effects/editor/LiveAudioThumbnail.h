#pragma once

#include <juce_audio_basics/juce_audio_basics.h>
#include <juce_gui_basics/juce_gui_basics.h>

#include <vector>

namespace corvane
{

/** A waveform that scrolls with the sound, one row for each channel. */
class LiveAudioThumbnail : public juce::Component,
                           private juce::Timer
{
public:
    /** `window` is how many samples the whole width shows. */
    LiveAudioThumbnail (int numChannels, int window);

    /** Takes the next block on the audio thread, without waiting for anything. The buffer needs at least the
        thumbnail's channels.
    */
    void push (const juce::AudioBuffer<float>&) noexcept;

    void resized() override;
    void paint (juce::Graphics&) override;

private:
    struct Channel
    {
        std::vector<juce::Range<float>> columns;    ///< oldest first
        juce::Range<float> next;                    ///< the column that isn't full yet
    };

    void timerCallback() override;
    void addToColumns (int start, int count);
    void finishColumns (int lastSample);
    juce::Rectangle<float> getBar (size_t channel, size_t column) const;
    void repaintWave();

    const int window;
    juce::AbstractFifo fifo { 1 << 15 };
    juce::AudioBuffer<float> samplesInFifo;

    std::vector<Channel> channels;
    double samplesToNextColumn = 0.0;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (LiveAudioThumbnail)
};

} // namespace corvane
