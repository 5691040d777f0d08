/*
 * Draws a series of spectra as a waterfall of curves over a frequency and a time axis.
 * setResponse() stores a shared result and asks for a repaint; paint() draws the axes first, then
 * one curve per spectrum from the rear plot to the front, each shifted along the same vector.
 * makeCurve() and drawFrequencies() both use findX(), so the rear curve and the grid lines agree.
 */
#include "ReverbFreqResponseComponent.h"

#include "effects/editor/PluginLookAndFeel.h"

namespace corvane
{

namespace
{

constexpr auto lowestHz = 500.0f, highestHz = 20000.0f, lowestDb = -100.0f;

// Logarithmic: 500 Hz lies on the left edge, 20000 Hz on the right one and about 3162 Hz halfway.
float findX (float frequency, juce::Rectangle<float> plot)
{
    return plot.getX() + plot.getWidth() * std::log (frequency / lowestHz) / std::log (highestHz / lowestHz);
}

juce::Path makeCurve (const std::array<float, ReverbResponse::numBins>& spectrum, juce::Rectangle<float> plot)
{
    constexpr auto closestPoints = 4.0f, cornerRadius = 5.0f;

    std::vector<juce::Point<float>> points;

    for (size_t i = 1; i < spectrum.size(); ++i)
    {
        const auto frequency = (float) i / (float) spectrum.size() * 0.5f * (float) ReverbResponse::sampleRate;

        if (frequency < lowestHz || frequency >= highestHz)
            continue;

        // 1e-5 is -100 dB, so an empty bin gives lowestDb instead of the logarithm of 0.
        const auto db = juce::jlimit (lowestDb, 0.0f, 20.0f * std::log10 (spectrum[i] + 1.0e-5f));
        // 0 dB lies at the top, -50 dB halfway down and -100 dB at the bottom.
        const juce::Point<float> point { findX (frequency, plot), plot.getY() + plot.getHeight() * db / lowestDb };

        // A bin less than 4 pixels to the right of the last point is merged with it; the smaller
        // y, which is the louder bin, wins.
        if (points.empty() || point.x >= points.back().x + closestPoints)
            points.push_back (point);
        else
            points.back().y = juce::jmin (points.back().y, point.y);
    }

    juce::Path curve;
    // front() and back() need a point, so at least one bin must lie in the range. Both ends run
    // level to the plot's edges.
    curve.startNewSubPath (plot.getX(), points.front().y);

    for (auto point : points)
        curve.lineTo (point);

    curve.lineTo (plot.getRight(), points.back().y);
    return curve.createPathWithRoundedCorners (cornerRadius);
}

} // namespace

void ReverbFreqResponseComponent::setResponse (std::shared_ptr<const ReverbResponse> newResponse)
{
    response = std::move (newResponse);
    repaint();
}

void ReverbFreqResponseComponent::paint (juce::Graphics& g)
{
    if (response == nullptr || response->spectra.empty())
        return;

    const auto area = getLocalBounds().reduced (14, 8).toFloat();
    // Left and down by a third of the area: 300 x 150 gives (-100, 50). The rear plot gives up as
    // much, so that the front one ends in the area's bottom left corner.
    const juce::Point<float> wayToFront { area.getWidth() / -3.0f, area.getHeight() / 3.0f };
    const auto rearPlot = area.withTrimmedLeft (-wayToFront.x).withTrimmedBottom (wayToFront.y);

    drawFrequencies (g, rearPlot);
    drawTimes (g, rearPlot.getBottomRight(), rearPlot.getBottomRight() + wayToFront);

    const auto ground = findColour (PluginLookAndFeel::backgroundTopColourId);
    const juce::ColourGradient colours (findColour (PluginLookAndFeel::accentColourId), {},
                                        findColour (PluginLookAndFeel::violetColourId), {}, false);

    for (size_t i = 0; i < response->spectra.size(); ++i)
    {
        const auto time = (float) i / (float) (response->spectra.size() - 1);
        const auto colour = colours.getColourAtPosition (time);
        const auto plot = rearPlot + wayToFront * time;
        const auto curve = makeCurve (response->spectra[i], plot);

        // What a curve rises over hides the ones behind it
        auto fill = curve;
        fill.lineTo (plot.getBottomRight());
        fill.lineTo (plot.getBottomLeft());
        fill.closeSubPath();

        // Mixed with the ground colour beforehand, since a translucent fill would let the curves
        // behind show through.
        g.setColour (ground.overlaidWith (colour.withMultipliedAlpha (0.1f)));
        g.fillPath (fill);
        g.setColour (ground.overlaidWith (colour));
        g.strokePath (curve, juce::PathStrokeType (1.0f));
    }
}

void ReverbFreqResponseComponent::drawFrequencies (juce::Graphics& g, juce::Rectangle<float> rearPlot) const
{
    const auto bounds = getLocalBounds().reduced (5, 0).toFloat();
    const auto top = rearPlot.getY() + rearPlot.getHeight() * 0.2f;
    g.setFont (10.0f);

    for (auto frequency : { 500, 1000, 2000, 5000, 10000, 20000 })
    {
        const auto x = std::floor (findX ((float) frequency, rearPlot));
        const auto label = juce::Rectangle<float> (60.0f, 12.0f).withCentre ({ x, top - 8.0f });

        g.setColour (findColour (PluginLookAndFeel::lineColourId));
        g.fillRect (juce::Rectangle<float> (x, top, 1.0f, rearPlot.getBottom() - top));
        g.setColour (findColour (PluginLookAndFeel::textColourId));
        // A label that would stick out is pushed inwards and its text set to the right, close to
        // its line.
        g.drawText (juce::String (frequency) + " Hz", label.constrainedWithin (bounds),
                    label.getRight() > bounds.getRight() ? juce::Justification::right : juce::Justification::centred);
    }
}

// Uses the font and text colour that drawFrequencies() leaves set, so it must be called after it.
void ReverbFreqResponseComponent::drawTimes (juce::Graphics& g, juce::Point<float> rear, juce::Point<float> front) const
{
    const juce::Rectangle<float> label (60.0f, 12.0f);
    g.drawText ("0 s", label.withRightX (rear.x).withY (rear.y + 4.0f), juce::Justification::right);

    // Beside the slanted edge
    g.drawText (juce::String (response->seconds) + " s", label.withX (front.x + 60.0f).withBottomY (front.y),
                juce::Justification::left);
}

} // namespace corvane
