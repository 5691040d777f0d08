#pragma once

#include "CrossoverBand.h"
#include "effects/framework/BufferGenerator.h"
#include "effects/framework/CorvaneAudioProcessor.h"

namespace corvane
{

/** Gives the stereo input to three bands, each with a pair of outputs of its own. */
class CrossoverAudioProcessor : public CorvaneAudioProcessor
{
public:
    static constexpr int numBands = 3;

    /** Band b owns the parameters from b * numBandParameters on. */
    enum BandParameter { state, frequency, gain, q, shape, slope, numBandParameters };
    enum Parameter { enable = numBands * numBandParameters, outputGain, analyserMode, numParameters };

    CrossoverAudioProcessor();

    void prepare (double sampleRate, int maximumBlockSize) override;
    void processBlock (RenderContext&) override;
    juce::AudioProcessorEditor* createEditor() override;

    /** The band's settings as its parameters stand. */
    BandParameters getBandParameters (int band) const noexcept;

    /** Peaks of the six outputs, for the editor's meters. */
    std::array<std::array<LevelMeasurer, 2>, numBands> bandLevels;

    /** The input, and the outputs of the band that postAnalyserBand names (-1: of none). */
    BufferGenerator preAnalyser { 12, 2 }, postAnalyser { 12, 2 };
    std::atomic<int> postAnalyserBand { 0 };

private:
    void applyParameters() noexcept;
    void render (RenderContext&) noexcept;

    std::atomic<double> sampleRate { 44100.0 }; ///< the window asks for it, too
    std::array<CrossoverBand, numBands> bands;
    LinearRamp outputGainRamp;
};

} // namespace corvane
