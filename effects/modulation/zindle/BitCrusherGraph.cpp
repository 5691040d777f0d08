/*
 * Draws what the crusher makes of one sine period, one sample per pixel. A change of a bound
 * parameter or of the size runs updateCurve, which sends the sine through a crusher of its own and
 * stores the result as a path. paint merely strokes that path over three level lines.
 */
#include "BitCrusherGraph.h"

#include "effects/editor/PluginLookAndFeel.h"

namespace corvane
{

// Room above and below for the thick stroke. updateCurve and paint both use it, so that the curve
// and the lines share one scale.
constexpr int margin = 3;

BitCrusherGraph::BitCrusherGraph (BitCrusherAudioProcessor& p) : processor (p)
{
    // Wet and Dry are absent because updateCurve replaces them with fixed gains.
    for (auto parameter : { BitCrusherAudioProcessor::drive, BitCrusherAudioProcessor::resolution, BitCrusherAudioProcessor::downsample,
                            BitCrusherAudioProcessor::clip, BitCrusherAudioProcessor::clipMode })
        parameters.emplace_back (p, parameter, [this] { updateCurve(); });
}

void BitCrusherGraph::updateCurve()
{
    const auto width = getWidth();
    std::vector<float> samples ((size_t) width);

    for (int i = 0; i < width; ++i)
        samples[(size_t) i] = std::sin (juce::MathConstants<float>::twoPi * (float) i / (float) width);

    auto settings = processor.getSettings();
    settings.wetGain = 1.0f;
    settings.dryGain = 0.0f;

    BitCrusher crusher;
    // Set before prepare, which jumps to the wanted settings. The other way round, the picture
    // would begin with a fade from the default ones. The sample rate affects just the length of
    // that fade, so it does not change the curve.
    crusher.set (settings);
    crusher.prepare (44100.0);
    crusher.process (samples.data(), nullptr, width);

    const auto area = getLocalBounds().toFloat().reduced (0.0f, (float) margin);
    curve.clear();

    for (int i = 0; i < width; ++i)
    {
        // Screen coordinates grow downwards, hence the minus. At a height of 100 the area spans 3
        // to 97, so a sample of 0.5 lies at 50 - 23.5 = 26.5, next to the line that paint draws at
        // 26.
        const juce::Point<float> point ((float) i, area.getCentreY() - samples[(size_t) i] * area.getHeight() * 0.5f);
        i == 0 ? curve.startNewSubPath (point) : curve.lineTo (point);
    }

    repaint();
}

void BitCrusherGraph::paint (juce::Graphics& g)
{
    const auto drawLevel = [&] (float level, int colourId)
    {
        g.setColour (findColour (colourId));
        g.fillRect (0, margin + (int) ((float) (getHeight() - 2 * margin) * (0.5f - 0.5f * level)), getWidth(), 1);
    };

    drawLevel (0.0f, PluginLookAndFeel::lineColourId);
    drawLevel (0.5f, PluginLookAndFeel::faintLineColourId);
    drawLevel (-0.5f, PluginLookAndFeel::faintLineColourId);

    g.setColour (findColour (PluginLookAndFeel::accentColourId));
    g.strokePath (curve, juce::PathStrokeType (3.0f, juce::PathStrokeType::curved));
}

} // namespace corvane
