#pragma once

#include <juce_dsp/juce_dsp.h>
#include <juce_events/juce_events.h>

#include <atomic>
#include <vector>

namespace corvane
{

/** Takes samples from the audio thread and tells displays their spectrum on the message thread. The audio thread only
    copies samples, and not even that while nobody listens.
*/
class BufferGenerator : private juce::Timer
{
public:
    struct Listener
    {
        virtual ~Listener() = default;

        /** Also comes soon after a listener was added. */
        virtual void sampleRateChanged (double sampleRate) {}

        /** Bin i lies at i / numBins of half the sample rate. A full-scale sine on a bin reads 1. */
        virtual void spectrumReady (const float* magnitudes, int numBins, double sampleRate) {}
    };

    /** Each spectrum covers 2 ^ order samples and comes this many times in their duration: more samples tell low notes
        apart, more spectra keep the display moving.
    */
    explicit BufferGenerator (int order, int overlap = 1);

    void prepare (double sampleRate) noexcept     { currentSampleRate = sampleRate; }

    void push (const float* samples, int count) noexcept;

    /** Pushes the mean of two channels. */
    void push (const float* left, const float* right, int count) noexcept;

    void addListener (Listener*);
    void removeListener (Listener*);

    /** Tells the listeners what has arrived since the last call. A timer does so while there are any. */
    void update();

private:
    static constexpr int capacity = 1 << 15;

    template <typename SampleSource>
    void write (int count, SampleSource&&) noexcept;

    void timerCallback() override                 { update(); }

    const juce::dsp::FFT fft;
    const int hop;
    std::vector<float> window, recent, frame;

    juce::AbstractFifo fifo { capacity };
    std::vector<float> samplesInFifo;

    juce::ListenerList<Listener> listeners;
    std::atomic<bool> hasListeners { false };

    std::atomic<double> currentSampleRate { 44100.0 };
    double announcedSampleRate = 0.0;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (BufferGenerator)
};

} // namespace corvane
