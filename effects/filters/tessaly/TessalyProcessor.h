#pragma once

#include "Equaliser.h"
#include "effects/framework/BufferGenerator.h"
#include "effects/framework/CorvaneAudioProcessor.h"

namespace corvane
{

class EqualiserAudioProcessor : public CorvaneAudioProcessor
{
public:
    /** Band b owns the parameters from b * numBandParameters on. */
    enum BandParameter { state, frequency, gain, q, shape, numBandParameters };
    enum Parameter { enable = Equaliser::numBands * numBandParameters, outputGain, soloBand, soloGain, analyserMode, numParameters };

    EqualiserAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    juce::AudioProcessorEditor* createEditor() override;

    /** The band's settings as its parameters stand. */
    BandParameters getBandParameters (int band) const noexcept;

    /** The frequencies that a solo lets through, for display; empty without one. */
    juce::Range<float> getSoloRange() const noexcept;

    /** What goes into the bands, and what they make of it. */
    BufferGenerator preAnalyser { 12, 2 }, postAnalyser { 12, 2 };

private:
    int getSoloBand() const noexcept { return juce::roundToInt (getValue (soloBand)); }
    Equaliser::Settings readSettings() const noexcept;
    void render (RenderContext&) noexcept;

    std::atomic<double> sampleRate { 44100.0 }; ///< the window asks for it, too
    Equaliser equaliser;
    LinearRamp outputGainRamp;
};

} // namespace corvane
