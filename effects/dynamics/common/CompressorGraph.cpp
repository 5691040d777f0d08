#include "CompressorGraph.h"

#include "effects/editor/PluginLookAndFeel.h"

namespace corvane
{

static constexpr auto lowestDb = -60.0f;

CompressorGraph::CompressorGraph (CorvaneAudioProcessor& processor, GainCurve::Mode curveMode, Bindings bindings,
                                  const LevelMeasurer& input, const LevelMeasurer& output)
    : mode (curveMode),
      threshold (processor, bindings.threshold, [this] { repaint(); }),
      ratio (processor, bindings.ratio, [this] { repaint(); }),
      knee (processor, bindings.knee, [this] { repaint(); }),
      inputLevel (input),
      outputLevel (output)
{
    startTimerHz (30);
}

GainCurve CompressorGraph::getCurve() const
{
    return GainCurve ({ mode, threshold.get(), isLimiter() ? 1.0f : ratio.get(), knee.get(), isLimiter() });
}

//==============================================================================
juce::Point<float> CompressorGraph::getPlace (float inputDb, float outputDb) const
{
    const auto plot = getPlot();
    return { plot.getX() + plot.getWidth() * (1.0f - inputDb / lowestDb), plot.getY() + plot.getHeight() * outputDb / lowestDb };
}

float CompressorGraph::getDb (float y) const
{
    const auto plot = getPlot();
    return lowestDb * juce::jlimit (0.0f, 1.0f, (y - plot.getY()) / plot.getHeight());
}

juce::Point<float> CompressorGraph::getThresholdHandle() const
{
    return getPlace (threshold.get(), threshold.get());
}

juce::Point<float> CompressorGraph::getRatioHandle() const
{
    return getPlace (0.0f, juce::Decibels::gainToDecibels (getCurve().getGain (1.0f)));
}

BoundParameter* CompressorGraph::findHandle (juce::Point<float> position)
{
    constexpr auto reach = 6.0f;

    if (position.getDistanceFrom (getThresholdHandle()) <= reach)
        return &threshold;

    if (mode == GainCurve::Mode::compressor && ! isLimiter() && position.getDistanceFrom (getRatioHandle()) <= reach)
        return &ratio;

    return nullptr;
}

//==============================================================================
void CompressorGraph::paint (juce::Graphics& g)
{
    const auto plot = getPlot();

    if (plot.isEmpty())
        return;

    g.setColour (findColour (PluginLookAndFeel::faintLineColourId));

    for (auto i : { 1, 2, 3 })
        g.fillRect (0, i * getHeight() / 4, getWidth(), 1);

    const auto accent = findColour (PluginLookAndFeel::accentColourId);
    g.setColour (accent.withMultipliedAlpha (0.25f));
    g.fillRect (plot.withWidth ((float) shownLevels.x));
    g.fillRect (plot.withTop (plot.getBottom() - (float) shownLevels.y));

    const auto curve = getCurve();
    juce::Path path;

    for (auto x = 0.0f; x <= plot.getWidth(); x += 1.0f)
    {
        const auto input = lowestDb * (1.0f - x / plot.getWidth());
        const auto gain = curve.getGain (juce::Decibels::decibelsToGain (input));
        const auto place = getPlace (input, juce::jmax (lowestDb * 1.5f, input + juce::Decibels::gainToDecibels (gain)));

        if (x == 0.0f)
            path.startNewSubPath (place);
        else
            path.lineTo (place);
    }

    g.setColour (accent);
    g.strokePath (path, juce::PathStrokeType (3.0f));

    if (isMouseOverOrDragging())
    {
        drawHandle (g, threshold, getThresholdHandle());

        if (mode == GainCurve::Mode::compressor && ! isLimiter())
            drawHandle (g, ratio, getRatioHandle());
    }
}

void CompressorGraph::drawHandle (juce::Graphics& g, const BoundParameter& handle, juce::Point<float> centre)
{
    const auto circle = juce::Rectangle<float> (10.0f, 10.0f).withCentre (centre).constrainedWithin (getLocalBounds().toFloat());
    g.setColour (juce::Colours::white);
    g.fillEllipse (circle);

    const auto isDragged = dragged == &handle || (dragged == &knee && &handle == &threshold);

    if (isDragged || (dragged == nullptr && findHandle (getMouseXYRelative().toFloat()) == &handle))
    {
        g.setColour (juce::Colours::black);
        g.drawEllipse (circle.reduced (0.5f), 1.0f);
    }
}

void CompressorGraph::timerCallback()
{
    const auto getLength = [] (const LevelMeasurer& source, float length)
    {
        return juce::roundToInt (length * juce::jlimit (0.0f, 1.0f, 1.0f - source.getLevel() / lowestDb));
    };

    const auto plot = getPlot();
    const juce::Point<int> levels { getLength (inputLevel, plot.getWidth()), getLength (outputLevel, plot.getHeight()) };

    if (levels != shownLevels)
    {
        shownLevels = levels;
        repaint();
    }
}

//==============================================================================
void CompressorGraph::mouseDown (const juce::MouseEvent& event)
{
    dragged = findHandle (event.position);

    if (dragged == &threshold && event.mods.isAnyModifierKeyDown() && ! isLimiter())
        dragged = &knee;

    if (dragged == nullptr)
        return;

    kneeAtPress = knee.getNormalised();
    mouseDrag (event);
}

void CompressorGraph::mouseDrag (const juce::MouseEvent& event)
{
    constexpr auto pixelsForWholeKnee = 50.0f;
    const auto level = getDb (event.position.y);

    if (dragged == &threshold)
    {
        threshold.setWithinGesture (level);
    }
    else if (dragged == &ratio)
    {
        // The curve's end follows the mouse: never below the threshold, where the ratio would be infinite
        const auto lowest = threshold.get();
        ratio.setWithinGesture (-lowest / juce::jmax (0.01f, level - lowest));
    }
    else if (dragged == &knee)
    {
        knee.setNormalisedWithinGesture (kneeAtPress + (float) event.getDistanceFromDragStartY() / pixelsForWholeKnee);
    }
}

void CompressorGraph::mouseUp (const juce::MouseEvent&)
{
    if (dragged != nullptr)
        dragged->endGesture();

    dragged = nullptr;
    repaint();
}

void CompressorGraph::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    if (isLimiter() || dragged != nullptr || findHandle (event.position) != &threshold)
    {
        Component::mouseWheelMove (event, wheel);
        return;
    }

    constexpr auto wholeKnee = 25.0f;
    knee.setNormalisedWithinGesture (knee.getNormalised() + (wheel.isReversed ? wheel.deltaY : -wheel.deltaY) / wholeKnee);
    knee.endGesture();
}

} // namespace corvane
