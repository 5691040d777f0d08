/*
 * Computes a compressor's output for evenly spaced input levels and draws guides on the same
 * scale, with the display's values passed to its own compressor first.
 */
#include "CompressorComponent.h"

#include <cmath>

namespace fennik
{

void CompressorComponent::makeLevels (std::vector<float>& levels)
{
    const auto set = [this] (StereoCompressor::Parameter parameter, Values value) { compressor.setParameterFrom0to1 (parameter, getValue (value)); };
    set (StereoCompressor::threshold, threshold);
    set (StereoCompressor::ratio, ratio);
    set (StereoCompressor::inputGain, inputGain);
    set (StereoCompressor::makeUpGain, makeUpGain);
    set (StereoCompressor::softKnee, softKnee);

    // Parts of the 60 dB
    const auto getGain = [this] (StereoCompressor::Parameter parameter) { return std::log10 (compressor.getParameter (parameter)) / 3.0f; };
    // The input gain shifts the level that goes in, the make-up gain the one that comes out. A
    // gain of 2 is log10 (2) / 3, about 0.1 of the range.
    const float before = getGain (StereoCompressor::inputGain), after = getGain (StereoCompressor::makeUpGain);

    for (std::size_t i = 0; i < levels.size(); ++i)
        levels[i] = std::max (0.0f, compressor.getTransferValue ((float) i / (float) levels.size() + before) + after);
}

/** Every 6 dB */
void CompressorComponent::paintGuides (juce::Graphics& g)
{
    const auto area = getCurveArea();
    // About 0.1003, which makes ten lines in each direction, from 1 down to about 0.097.
    const float step = std::log10 (2.0f) / 3.0f;
    g.setColour (findStateColour (guideColourId));

    for (float level = 1.0f; level > 0.0f; level -= step)
    {
        g.fillRect (area.getX(), getY (level), area.getWidth(), 1.0f);
        g.fillRect (area.getX() + area.getWidth() * level, area.getY(), 1.0f, area.getHeight());
    }
}

} // namespace fennik
