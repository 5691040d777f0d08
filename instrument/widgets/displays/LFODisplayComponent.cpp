/*
 * Draws one cycle by running an LFO of its own with the values shown, or reads a fixed table for
 * the two random shapes. The curve is marked as old only for values other than rate, active, phase
 * and output. The last two merely move the dot: valueChanged repaints the spot where paint last
 * drew it and the spot where it goes next, and the stored curve is used again.
 */
#include "LFODisplayComponent.h"

#include "instrument/dsp/ControlValues.h"

namespace fennik
{

namespace
{

/** Random shapes look the same each time. */
constexpr float randomLevels[] { 0.342299f, -0.984604f, -0.233169f, -0.866316f, -0.165028f, 0.373545f, 0.177953f, 0.860873f, -0.4f };

constexpr float fastestToFollow = 0.7f;

} // namespace

// In the order of Values. The rate begins at 1, above fastestToFollow, so no dot is drawn until a
// slower one arrives.
LFODisplayComponent::LFODisplayComponent() : GraphicDisplayComponent ({ 0.0f, 1.0f, 0.5f, 1.0f, 0.0f, 0.0f, 0.0f, 0.0f, 0.0f })
{
    style.lowest = -1.0f;
}

void LFODisplayComponent::setActiveRange (juce::Range<float> newRange)
{
    activeRange = newRange;
    repaint();
}

void LFODisplayComponent::makeLevels (std::vector<float>& levels)
{
    const auto currentShape = choose (lfoShapes, std::round (getValue (shape) * (float) (std::size (lfoShapes) - 1)));
    const auto set = [this] (MultiLFO::StageParameter parameter, float value) { lfo.setParameter (MultiLFO::indexOf (0, parameter), value); };
    // A depth of 0.5 gives a flat line, and less turns the curve upside down: 0.25 becomes -0.5.
    const float amount = 2.0f * getValue (depth) - 1.0f, start = getValue (startPhase);

    if (currentShape == MultiLFO::Shape::sampleAndHold || currentShape == MultiLFO::Shape::noise)
    {
        const auto isSmooth = currentShape == MultiLFO::Shape::noise;

        for (std::size_t i = 0; i < levels.size(); ++i)
        {
            // Eight steps need nine numbers, since the smooth shape also reads the next one. With
            // 400 levels, i = 75 gives 1.5: the stepped shape holds entry 1, the smooth one is
            // halfway to entry 2.
            const float position = 8.0f * (float) i / (float) levels.size();
            const auto* level = randomLevels + (int) position;
            levels[i] = amount * (isSmooth ? level[0] + (level[1] - level[0]) * (position - std::floor (position)) : level[0]);
        }

        return;
    }

    // One step for each level, and a cycle for all of them
    lfo.prepare (1, (float) levels.size());
    set (MultiLFO::shape, (float) currentShape);
    set (MultiLFO::rateHz, 1.0f);
    set (MultiLFO::symmetry, getValue (symmetry));
    set (MultiLFO::depth, amount);
    set (MultiLFO::startPhase, start > 0.0f ? start : 1.0f); // 0 would begin anywhere
    lfo.noteOn (0, 0, 0, 0, 0, 0.0f, 0.0f);

    for (auto& level : levels)
        level = lfo.processSample (0.0f);
}

bool LFODisplayComponent::isActive() const
{
    // Both ends count, unlike in juce::Range::contains(), so a value of 1 is active in the range
    // from 0 to 1.
    return activeRange.getStart() <= getValue (active) && getValue (active) <= activeRange.getEnd();
}

bool LFODisplayComponent::showsDot() const { return isActive() && getValue (rate) < fastestToFollow; }

/** While another shape plays, only the line stays strong. */
juce::Colour LFODisplayComponent::findStateColour (int colourId) const
{
    const auto colour = GraphicDisplayComponent::findStateColour (colourId);
    return isActive() || colourId == lineColourId ? colour : colour.withMultipliedAlpha (0.25f);
}

/** The dot moves with each tick, and the rest stays. */
void LFODisplayComponent::valueChanged (std::size_t place)
{
    if (place == rate || place == active)
        repaint();
    else if (place != phase && place != output)
        updateCurve();
    else if (showsDot())
    {
        repaintDot (drawnDot);
        repaintDot (getDot());
    }
}

/** The curve begins at the start phase. */
juce::Point<float> LFODisplayComponent::getDot() const
{
    const auto place = getCurveArea();
    const float position = getValue (phase) - getValue (startPhase);
    // The wrap keeps the dot inside: phase 0.25 with start 0.75 gives -0.5, which lies at 0.5 of
    // the width.
    return { place.getX() + place.getWidth() * (position - std::floor (position)), getY (2.0f * getValue (output) - 1.0f) };
}

void LFODisplayComponent::repaintDot (juce::Point<float> dot)
{
    // Half the diagonal covers the marker at whatever angle it is turned.
    const auto reach = std::hypot (style.marker.size.x, style.marker.size.y) / 2.0f + style.marker.lineWidth + 1.0f;
    repaint (juce::Rectangle<float> (dot, dot).expanded (reach).getSmallestIntegerContainer());
}

void LFODisplayComponent::paint (juce::Graphics& g)
{
    GraphicDisplayComponent::paint (g);
    drawnDot = getDot();

    if (showsDot())
        style.marker.draw (g, drawnDot, findStateColour (handleLineColourId), findStateColour (handleStartColourId), findStateColour (handleEndColourId));
}

} // namespace fennik
