/*
 * Takes spectra from a BufferGenerator through spectrumReady and keeps peaks, each with its time,
 * from which the points of a curve are found. A change of size calls updatePath, and a change of
 * visibility goes through setActive, so a caller switches the analyser just by showing or hiding
 * it. The timer's callback runs on the message thread, like painting.
 */
#pragma once

#include "SpectrumScale.h"
#include "effects/framework/BufferGenerator.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <vector>

namespace corvane
{

/** An analyser: peaks stand for a moment and then fall. While it is hidden, it costs nothing. The generator must outlive it. */
class Spectroscope : public juce::Component,
                     private juce::Timer,
                     private BufferGenerator::Listener
{
public:
    enum ColourIds
    {
        lineColourId = 0x4000000,
        fillColourId
    };

    explicit Spectroscope (BufferGenerator&);
    ~Spectroscope() override;

    void setScale (const SpectrumScale&);

    void paint (juce::Graphics&) override;
    void resized() override                { updatePath(); }
    void visibilityChanged() override      { setActive (isVisible()); }

private:
    struct Peak
    {
        float db = -100.0f;
        juce::uint32 timeMs = 0;

        // Leaves the peak as it is. One value of now for a whole pass keeps the peaks of a curve
        // in step.
        float getDb (juce::uint32 now) const noexcept;
    };

    void spectrumReady (const float* magnitudes, int numBins, double sampleRate) override;
    void timerCallback() override;
    void setActive (bool);
    void updatePath();
    std::vector<juce::Point<float>> findPoints() const;

    BufferGenerator& generator;
    SpectrumScale scale;

    std::vector<Peak> peaks;
    double sampleRate = 44100.0;

    std::vector<juce::Point<float>> points;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (Spectroscope)
};

} // namespace corvane
