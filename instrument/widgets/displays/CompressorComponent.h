#pragma once

#include "GraphicDisplayComponent.h"

#include "instrument/dsp/StereoCompressor.h"

namespace fennik
{

/** What a compressor makes of each level, over 60 dB in both directions. */
class CompressorComponent final : public GraphicDisplayComponent
{
public:
    enum Values
    {
        threshold,
        ratio,
        inputGain,
        makeUpGain,
        softKnee
    };

    CompressorComponent() : GraphicDisplayComponent ({ 0.8f, 0.0f, 0.5f, 0.5f, 0.0f }) {}

private:
    void makeLevels (std::vector<float>&) override;
    void paintGuides (juce::Graphics&) override;

    StereoCompressor compressor;
};

} // namespace fennik
