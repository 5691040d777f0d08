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

    const auto bounds = shape.getBounds();
    g.setGradientFill (juce::ColourGradient::vertical (start, bounds.getY(), end, bounds.getBottom()));
    g.fillPath (shape);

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
        values.push_back ({ value });

    setTint (juce::Colours::white);
    setInterceptsMouseClicks (false, false);
}

void GraphicDisplayComponent::setTint (juce::Colour tint)
{
    setColour (lineColourId, tint);
    setColour (startColourId, tint.withMultipliedAlpha (0.3f));
    setColour (endColourId, tint.withMultipliedAlpha (0.1f));
    setColour (guideColourId, tint.withMultipliedAlpha (0.15f));
    setColour (handleLineColourId, tint);
    setColour (handleStartColourId, tint);
    setColour (handleEndColourId, tint);
}

void GraphicDisplayComponent::setStyle (const Style& newStyle)
{
    style = newStyle;
    updateCurve();
}

void GraphicDisplayComponent::bindValue (std::size_t place, GlobalParameterId id) { values[place].id = id; }

void GraphicDisplayComponent::setParameterValue (GlobalParameterId id, float newValue)
{
    for (std::size_t place = 0; place < values.size(); ++place)
    {
        auto& [value, boundId] = values[place];

        if (boundId != id || id == noParameter || value == newValue)
            continue;

        value = newValue;
        valueChanged (place);
    }
}

void GraphicDisplayComponent::updateCurve()
{
    curveIsOld = true;
    repaint();
}

juce::Colour GraphicDisplayComponent::findStateColour (int colourId) const
{
    const auto* look = dynamic_cast<const InstrumentLookAndFeel*> (&getLookAndFeel());
    return look != nullptr ? look->findStateColour (*this, colourId) : findColour (colourId);
}

juce::Rectangle<float> GraphicDisplayComponent::getCurveArea() const
{
    const auto half = (int) (style.lineWidth / 2.0f);
    return style.insets.subtractedFrom (getLocalBounds()).reduced (half).toFloat();
}

float GraphicDisplayComponent::getY (float level) const
{
    const auto place = getCurveArea();
    return place.getBottom() - place.getHeight() * (level - style.lowest) / (style.highest - style.lowest);
}

/** Two levels for each column keep the curve smooth on screens with small pixels. */
void GraphicDisplayComponent::makePaths()
{
    curveIsOld = false;
    area.clear();
    outline.clear();

    const auto place = getCurveArea();
    std::vector<float> levels ((std::size_t) juce::jlimit (0, 16384, 2 * (int) place.getWidth()));
    makeCurve (levels);

    if (levels.empty())
        return;

    const float step = place.getWidth() / (float) levels.size(), jump = 0.05f * place.getHeight(), baseY = getY (style.base);
    float y = getY (levels.front());

    area.startNewSubPath (place.getX(), baseY);
    area.lineTo (place.getX(), y);

    for (std::size_t i = 1; i < levels.size(); ++i)
    {
        const float x = place.getX() + step * (float) i, previous = std::exchange (y, getY (levels[i]));

        if (std::abs (y - previous) > jump)
            area.lineTo (x, previous);

        area.lineTo (x, y);
    }

    area.lineTo (place.getRight(), y);
    area.lineTo (place.getRight(), baseY);

    juce::PathStrokeType (style.lineWidth, juce::PathStrokeType::curved).createStrokedPath (outline, area, {}, 4.0f);
}

void GraphicDisplayComponent::paint (juce::Graphics& g)
{
    if (curveIsOld)
        makePaths();

    paintGuides (g);

    const auto bounds = area.getBounds();
    g.setGradientFill (juce::ColourGradient::vertical (findStateColour (startColourId), bounds.getY(), findStateColour (endColourId), bounds.getBottom()));
    g.fillPath (area);
    g.setColour (findStateColour (lineColourId));
    g.fillPath (outline);
}

} // namespace fennik
