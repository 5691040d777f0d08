/*
 * Brings samples from the audio thread through a FIFO to the message thread and makes overlapping
 * spectra of them. push() writes, update() takes out one hop at a time, and the listeners get the
 * magnitudes. Listening switches it on: the first listener starts the timer and lets push() write,
 * and the last to leave ends both.
 */
#include "BufferGenerator.h"

namespace corvane
{

// An order of 12 with an overlap of 2 gives 4096 samples and a hop of 2048. The transform needs
// twice its size as work space, hence the longer frame.
BufferGenerator::BufferGenerator (int order, int overlap)
    : fft (order), hop (fft.getSize() / overlap), window ((size_t) fft.getSize()), recent (window.size()), frame (window.size() * 2),
      samplesInFifo ((size_t) capacity)
{
    // A Hann window, which keeps a sine narrow, scaled so that a full-scale sine gives a magnitude of 1
    for (size_t i = 0; i < window.size(); ++i)
    {
        const auto phase = juce::MathConstants<double>::twoPi * (double) i / (double) window.size();
        window[i] = (float) (2.0 * (1.0 - std::cos (phase)) / (double) window.size());
    }
}

void BufferGenerator::push (const float* samples, int count) noexcept
{
    write (count, [=] (int i) { return samples[i]; });
}

void BufferGenerator::push (const float* left, const float* right, int count) noexcept
{
    write (count, [=] (int i) { return (left[i] + right[i]) * 0.5f; });
}

template <typename SampleSource>
void BufferGenerator::write (int count, SampleSource&& getSample) noexcept
{
    // Half a block would show as a click: better none at all
    if (! hasListeners || count > fifo.getFreeSpace())
        return;

    auto source = 0;
    fifo.write (count).forEach ([&] (int place) { samplesInFifo[(size_t) place] = getSample (source++); });
}

//==============================================================================
void BufferGenerator::addListener (Listener* listener)
{
    if (listeners.isEmpty())
    {
        // Drops what was left over when the last listener went.
        fifo.read (fifo.getNumReady());
        std::fill (recent.begin(), recent.end(), 0.0f);
        startTimerHz (30);
    }

    listeners.add (listener);
    hasListeners = true;
    // No real rate is 0, so the next update() announces the rate to all listeners, the new one
    // included.
    announcedSampleRate = 0.0;
}

void BufferGenerator::removeListener (Listener* listener)
{
    listeners.remove (listener);

    if (listeners.isEmpty())
    {
        hasListeners = false;
        stopTimer();
    }
}

void BufferGenerator::update()
{
    const auto sampleRate = currentSampleRate.load();

    if (sampleRate != announcedSampleRate)
    {
        announcedSampleRate = sampleRate;
        listeners.call ([=] (Listener& l) { l.sampleRateChanged (sampleRate); });
    }

    while (fifo.getNumReady() >= hop)
    {
        // Moves the newer samples to the front and leaves next at the place where the hop's fresh
        // ones go.
        auto next = std::copy (recent.begin() + hop, recent.end(), recent.begin());
        fifo.read (hop).forEach ([&] (int place) { *next++ = samplesInFifo[(size_t) place]; });
        std::transform (recent.begin(), recent.end(), window.begin(), frame.begin(), std::multiplies<>());

        fft.performFrequencyOnlyForwardTransform (frame.data(), true);
        // The next spectrum overwrites frame, so a listener has to copy what it wants to keep.
        listeners.call ([&] (Listener& l) { l.spectrumReady (frame.data(), fft.getSize() / 2, sampleRate); });
    }
}

} // namespace corvane
