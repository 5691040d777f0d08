/*
 * Draws output over input level and lets the mouse change threshold, ratio and knee on the
 * drawing. Curve and handles are placed by getPlace(), and getDb() turns a height back into a
 * level for dragging. A press chooses the parameter in `dragged` and notes where it starts, each
 * drag event computes a new value from that start, and the release ends the gesture and clears
 * `dragged`. Meanwhile a timer turns the measured levels into pixel lengths, and repaints only
 * when one of them changes.
 */
#include "CompressorGraph.h"

#include "effects/editor/PluginLookAndFeel.h"

namespace corvane
{

// The lowest level is negative, so a level divided by it gives a fraction from 0 at the top to 1
// at the bottom.
static constexpr auto lowestDb = -60.0f, handleRadius = 5.0f;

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
    // A limiter has no ratio parameter to read, so 1 fills its place and the last flag makes the
    // curve a limiter's.
    return GainCurve ({ mode, threshold.get(), isLimiter() ? 1.0f : ratio.get(), knee.get(), isLimiter() });
}

//==============================================================================
juce::Point<float> CompressorGraph::getPlace (float inputDb, float outputDb) const
{
    const auto plot = getPlot();
    // An input of -30 dB lies at half the width, an output of -15 dB a quarter of the way down.
    // Nothing is limited here: levels below -60 dB land outside the plot.
    return { plot.getX() + plot.getWidth() * (1.0f - inputDb / lowestDb), plot.getY() + plot.getHeight() * outputDb / lowestDb };
}

float CompressorGraph::getDb (float y) const
{
    const auto plot = getPlot();
    // Undoes the vertical part of getPlace(), but limited, so a mouse beyond the plot still gives
    // a level from -60 to 0 dB.
    return lowestDb * juce::jlimit (0.0f, 1.0f, (y - plot.getY()) / plot.getHeight());
}

float CompressorGraph::getLevel (const BoundParameter& handle) const
{
    // The ratio's handle shows the output for an input of 0 dB, where the gain in dB is the output
    // level itself. A threshold of -30 dB and a ratio of 2 without a knee put it at -15 dB.
    return &handle == &ratio ? juce::Decibels::gainToDecibels (getCurve().getGain (1.0f)) : threshold.get();
}

juce::Point<float> CompressorGraph::getCentre (const BoundParameter& handle) const
{
    const auto level = getLevel (handle);
    // The threshold uses its level for both axes, which keeps it on the diagonal even where a knee
    // bends the curve away from it.
    const auto place = getPlace (&handle == &ratio ? 0.0f : level, level);
    // Keeps the whole circle inside the component, so a handle at the edge is drawn and grabbed
    // slightly inwards of its true place.
    return getLocalBounds().toFloat().reduced (handleRadius).getConstrainedPoint (place);
}

BoundParameter* CompressorGraph::findHandle (juce::Point<float> position)
{
    constexpr auto reach = handleRadius + 1.0f;

    // The threshold is tested first and wins where both handles overlap.
    if (position.getDistanceFrom (getCentre (threshold)) <= reach)
        return &threshold;

    return hasRatioHandle() && position.getDistanceFrom (getCentre (ratio)) <= reach ? &ratio : nullptr;
}

//==============================================================================
void CompressorGraph::paint (juce::Graphics& g)
{
    // The curve divides by the plot's width, which must not be zero.
    if (getPlot().isEmpty())
        return;

    g.setColour (findColour (PluginLookAndFeel::faintLineColourId));

    for (auto db : { -20.0f, -40.0f }) // where the meters beside it have their marks
        g.fillRect (0, (int) getPlace (0.0f, db).y, getWidth(), 1);

    drawCurveAndLevels (g);

    if (isMouseOverOrDragging())
    {
        drawHandle (g, threshold);

        if (hasRatioHandle())
            drawHandle (g, ratio);
    }
}

void CompressorGraph::drawCurveAndLevels (juce::Graphics& g)
{
    const auto plot = getPlot();
    const auto accent = findColour (PluginLookAndFeel::accentColourId);

    g.setColour (accent.withMultipliedAlpha (0.15f));
    // The shown levels are lengths in pixels, not decibels: the input's grows from the left edge,
    // the output's from the bottom.
    g.fillRect (plot.withWidth ((float) shownLevels.x));
    g.fillRect (plot.withTop (plot.getBottom() - (float) shownLevels.y));

    // The curve is built once and kept in the lambda, rather than built again for each pixel. `x`
    // counts from the plot's left edge, where the input is -60 dB.
    const auto getPoint = [&, curve = getCurve()] (float x)
    {
        const auto input = lowestDb * (1.0f - x / plot.getWidth());
        const auto gain = curve.getGain (juce::Decibels::decibelsToGain (input));
        // The limit of -90 dB lets a steep curve leave the plot, but by no more than half its
        // height.
        return getPlace (input, juce::jmax (lowestDb * 1.5f, input + juce::Decibels::gainToDecibels (gain)));
    };

    juce::Path path;
    path.startNewSubPath (getPoint (0.0f));

    for (auto x = 1.0f; x <= plot.getWidth(); x += 1.0f)
        path.lineTo (getPoint (x));

    g.setColour (accent);
    g.strokePath (path, juce::PathStrokeType (3.0f));

    // A length of zero means an input at or below -60 dB, which gets no dot. The dot follows the
    // curve at the input's level, not the measured output.
    if (shownLevels.x > 0)
    {
        g.setColour (accent.withAlpha (1.0f));
        g.fillEllipse (juce::Rectangle<float> (9.0f, 9.0f).withCentre (getPoint ((float) shownLevels.x)));
    }
}

void CompressorGraph::drawHandle (juce::Graphics& g, const BoundParameter& handle)
{
    const auto circle = juce::Rectangle<float> (2.0f * handleRadius, 2.0f * handleRadius).withCentre (getCentre (handle));
    g.setColour (juce::Colours::white);
    g.fillEllipse (circle);

    // The knee has no handle of its own, so the threshold's looks held while the knee is dragged.
    const auto isDragged = dragged == &handle || (dragged == &knee && &handle == &threshold);
    // During a drag, passing over the other handle doesn't highlight it.
    const auto isHeld = isDragged || (dragged == nullptr && findHandle (getMouseXYRelative().toFloat()) == &handle);
    const auto thickness = isHeld ? 2.5f : 1.0f;

    g.setColour (findColour (PluginLookAndFeel::accentColourId).withAlpha (1.0f));
    g.drawEllipse (circle.reduced (thickness / 2.0f), thickness);
}

void CompressorGraph::timerCallback()
{
    const auto getLength = [] (const LevelMeasurer& source, float length)
    {
        // A level of -15 dB on a plot 400 pixels wide gives 300. Rounding to whole pixels spares a
        // repaint for changes too small to see.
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

    if (dragged == nullptr)
        return;

    // Where the handle is taken doesn't count: it moves only as far as the mouse does
    drag.start (event);
    // Taken from the parameter's level rather than from getCentre(), whose place may have been
    // moved inwards. Otherwise the value would jump at the first movement.
    startY = getPlace (0.0f, getLevel (*dragged)).y;
    kneeAtPress = knee.getNormalised();

    // Decided once, at the press: letting go of the key later doesn't turn the drag back into one
    // of the threshold.
    if (dragged == &threshold && event.mods.isAnyModifierKeyDown() && hasKneeHandle())
        dragged = &knee;

    repaint();
}

void CompressorGraph::mouseDrag (const juce::MouseEvent& event)
{
    constexpr auto pixelsForWholeKnee = 50.0f;
    const auto level = getDb (startY + drag.getOffset (event).y);

    if (dragged == &threshold)
    {
        threshold.setWithinGesture (level);
    }
    else if (dragged == &ratio)
    {
        // The curve's end follows the mouse: never below the threshold, where the ratio would be infinite
        const auto lowest = threshold.get();
        // Solves level = threshold - threshold / ratio for the ratio. With the threshold at -30 dB
        // and the mouse at -15 dB, it is 30 / 15 = 2. The lower limit of 0.01 prevents a division
        // by zero.
        ratio.setWithinGesture (-lowest / juce::jmax (0.01f, level - lowest));
    }
    else if (dragged == &knee)
    {
        // Dragging down widens the knee: 25 pixels add half of its range. This is the plain mouse
        // distance, without the scaling of `drag`.
        knee.setNormalisedWithinGesture (kneeAtPress + (float) event.getDistanceFromDragStartY() / pixelsForWholeKnee);
    }
}

void CompressorGraph::mouseUp (const juce::MouseEvent&)
{
    // A press beside the handles leaves nothing to end.
    if (dragged != nullptr)
        dragged->endGesture();

    dragged = nullptr;
    repaint();
}

void CompressorGraph::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    // During a drag the wheel is left alone, because the code below would end the knee's gesture
    // under the mouse. Whatever isn't used here goes to the base class, which passes it on to the
    // parent.
    if (! hasKneeHandle() || dragged != nullptr || findHandle (event.position) != &threshold)
    {
        Component::mouseWheelMove (event, wheel);
        return;
    }

    constexpr auto wholeKnee = 25.0f;
    // Undoing the system's reversal ties the change to the wheel's physical direction. A movement
    // of -0.5 adds 0.02 of the range.
    knee.setNormalisedWithinGesture (knee.getNormalised() + (wheel.isReversed ? wheel.deltaY : -wheel.deltaY) / wholeKnee);
    // Each wheel event is a complete gesture, since no release follows to end it.
    knee.endGesture();
}

} // namespace corvane
