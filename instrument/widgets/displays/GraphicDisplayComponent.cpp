/*
 * Turns a set of values into a filled curve with a line around it. A new value goes from
 * setParameterValue through setValue to valueChanged, which by default marks the curve as old and
 * asks for a repaint. The next paint has makeLevels compute the levels, builds both paths from
 * them and keeps these until the curve is marked again. Colours are looked up while painting, so a
 * change of colour needs no new curve.
 */
#include "GraphicDisplayComponent.h"

#include "instrument/widgets/looks/InstrumentLookAndFeel.h"

#include <cmath>

namespace fennik
{

void GraphicDisplayComponent::HandleShape::draw (juce::Graphics& g, juce::Point<float> centre, juce::Colour line, juce::Colour start,
                                                 juce::Colour end) const
{
    juce::Path shape;
    shape.addRoundedRectangle (-size.x / 2.0f, -size.y / 2.0f, size.x, size.y, radius);
    shape.applyTransform (juce::AffineTransform::rotation (angle).translated (centre));

    fillPath (g, shape, start, end);

    if (lineWidth <= 0.0f)
        return;

    const auto joints = radius > 0.0f ? juce::PathStrokeType::curved : juce::PathStrokeType::mitered;
    g.setColour (line);
    g.strokePath (shape, { lineWidth, joints, juce::PathStrokeType::rounded });
}

//==============================================================================
GraphicDisplayComponent::GraphicDisplayComponent (std::initializer_list<float> initialValues)
{
    for (auto value : initialValues)
        boundValues.push_back ({ value });

    // A virtual call from a constructor stays in this class, so a subclass with its own setTint
    // has to call that again.
    setTint (juce::Colours::white);
    setInterceptsMouseClicks (false, false);
}

void GraphicDisplayComponent::setTint (juce::Colour tint)
{
    setColour (lineColourId, tint);
    setColour (startColourId, tint.withMultipliedAlpha (0.3f));
    setColour (endColourId, tint.withMultipliedAlpha (0.1f));
    setColour (guideColourId, tint.withMultipliedAlpha (0.25f));

    for (auto marker : { handleLineColourId, handleStartColourId, handleEndColourId })
        setColour (marker, tint);
}

// Replaces everything, also the range and base that a subclass has set, so begin with a copy of
// getStyle() to change one part.
void GraphicDisplayComponent::setStyle (const Style& newStyle)
{
    style = newStyle;
    updateCurve();
}

void GraphicDisplayComponent::bindValue (std::size_t place, GlobalParameterId id) { boundValues[place].id = id; }

void GraphicDisplayComponent::setParameterValue (GlobalParameterId id, float newValue)
{
    // No early end, as several places may follow the same parameter.
    for (std::size_t place = 0; place < boundValues.size(); ++place)
        if (boundValues[place].id == id && id != noParameter)
            setValue (place, newValue);
}

void GraphicDisplayComponent::setValue (std::size_t place, float newValue)
{
    // The value is stored before valueChanged() runs, which may read it; an equal one causes no
    // work.
    if (std::exchange (boundValues[place].value, newValue) != newValue)
        valueChanged (place);
}

void GraphicDisplayComponent::updateCurve()
{
    curveIsOld = true;
    repaint();
}

void GraphicDisplayComponent::fillPath (juce::Graphics& g, const juce::Path& path, juce::Colour top, juce::Colour bottom)
{
    const auto bounds = path.getBounds();
    // One pixel more keeps the gradient's ends apart when the path is flat.
    g.setGradientFill (juce::ColourGradient::vertical (top, bounds.getY(), bottom, bounds.getBottom() + 1.0f));
    g.fillPath (path);
}

juce::Colour GraphicDisplayComponent::findStateColour (int colourId) const
{
    return findColour (colourId).withMultipliedAlpha (InstrumentLookAndFeel::getStateAlpha (*this));
}

juce::Rectangle<float> GraphicDisplayComponent::getCurveArea() const
{
    const auto half = (int) (style.lineWidth / 2.0f);
    return style.insets.subtractedFrom (getLocalBounds()).reduced (half).toFloat();
}

float GraphicDisplayComponent::getY (float level) const
{
    const auto area = getCurveArea();
    // From -1 to 1 in an area 100 high, level 0 lies 100 * 1 / 2 = 50 above the bottom. The two
    // limits must differ.
    return area.getBottom() - area.getHeight() * (level - style.lowest) / (style.highest - style.lowest);
}

void GraphicDisplayComponent::makeCurveIfOld()
{
    if (! std::exchange (curveIsOld, false))
        return;

    filled.clear();
    outline.clear();
    makeCurve (filled);

    if (! filled.isEmpty())
        juce::PathStrokeType (style.lineWidth, juce::PathStrokeType::curved).createStrokedPath (outline, filled, {}, 4.0f);
}

/** Two levels for each column keep the curve smooth on screens with small pixels. */
void GraphicDisplayComponent::makeCurve (juce::Path& curve)
{
    const auto area = getCurveArea();
    std::vector<float> levels ((std::size_t) juce::jlimit (0, 16384, 2 * (int) area.getWidth()));
    makeLevels (levels);

    if (levels.empty())
        return;

    const float step = area.getWidth() / (float) levels.size(), jump = 0.05f * area.getHeight(), baseY = getY (style.base);
    float y = getY (levels.front());

    curve.startNewSubPath (area.getX(), baseY);
    curve.lineTo (area.getX(), y);

    for (std::size_t i = 1; i < levels.size(); ++i)
    {
        const float x = area.getX() + step * (float) i, previous = std::exchange (y, getY (levels[i]));

        // A jump of more than a twentieth of the height becomes an upright edge instead of a
        // slope: first along at the old level, then straight to the new one.
        if (std::abs (y - previous) > jump)
            curve.lineTo (x, previous);

        curve.lineTo (x, y);
    }

    // Left open at the base: filling closes the shape by itself, while the stroke draws no line
    // there.
    curve.lineTo (area.getRight(), y);
    curve.lineTo (area.getRight(), baseY);
}

void GraphicDisplayComponent::paint (juce::Graphics& g)
{
    makeCurveIfOld();
    paintGuides (g);

    fillPath (g, filled, findStateColour (startColourId), findStateColour (endColourId));
    paintLine (g);
}

void GraphicDisplayComponent::paintLine (juce::Graphics& g) const
{
    g.setColour (findStateColour (lineColourId));
    g.fillPath (outline);
}

} // namespace fennik
