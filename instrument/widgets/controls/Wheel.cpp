/*
 * Paints a slider as a ribbed wheel whose surface rolls with the value. Wheel::paint() works out
 * the body, the colour and the value's place and hands them to a painter made for that one call,
 * which lays the shadow, surface, ribs, ends and value band over each other in this order. Places
 * in the value's range reach the screen through a sine projection that crowds them towards the
 * ends, where the same cylinder also darkens the colours.
 */
#include "Wheel.h"

#include <cmath>

namespace fennik
{

namespace
{

/** The part of a cylinder's surface that a wheel shows. Places on it are fractions of the value's range, and are drawn at
    fractions of the wheel's length.
*/
class Cylinder
{
public:
    explicit Cylinder (float wheelProportion) : proportion (wheelProportion) {}

    // The place becomes an angle from the middle, and its sine is scaled so that 0 and 1 stay the
    // ends. With a proportion of 1.6, 0.75 lands at about 0.78. From a proportion of 1 upwards the
    // angles for 0 to 1 stay within a quarter turn on each side, so places keep their order.
    float project (float place) const
    {
        constexpr auto pi = juce::MathConstants<float>::pi;
        return 0.5f + 0.5f * std::sin ((place - 0.5f) * pi / proportion) / std::sin (pi / (2.0f * proportion));
    }

    /** The ends turn away from the light. */
    juce::Colour shade (juce::Colour colour, float fractionOfLength) const
    {
        // This is 0 in the middle. With a proportion of 1.6 it is 0.625 at the ends, which leaves
        // them about 0.61 of the brightness.
        const auto slope = (2.0f * juce::jlimit (0.0f, 1.0f, fractionOfLength) - 1.0f) / proportion;
        return colour.withMultipliedBrightness (1.0f - slope * slope);
    }

private:
    const float proportion;
};

/** Draws a wheel from back to front. */
class WheelPainter
{
public:
    WheelPainter (juce::Graphics& graphics, const Wheel::Shape& wheelShape, juce::Rectangle<float> wheelBody, bool standsUpright,
                  juce::Colour wheelColour)
        : g (graphics), shape (wheelShape), body (wheelBody), isUpright (standsUpright), colour (wheelColour),
          cylinder (shape.wheelProportion)
    {
    }

    void drawShadow()
    {
        g.setColour (juce::Colours::black.withAlpha (0.2f));
        // The surface is a pixel smaller on each side, hence the radius that is larger by one.
        g.fillRoundedRectangle (body, shape.cornerRadius > 0.0f ? shape.cornerRadius + 1.0f : 0.0f);
    }

    void clipToRoundEnds()
    {
        juce::Path roundEnds;
        roundEnds.addRoundedRectangle (body, shape.inset);
        g.reduceClipRegion (roundEnds);
    }

    void drawSurface()
    {
        juce::ColourGradient surface (cylinder.shade (colour, 0.0f), getPoint (0.0f), cylinder.shade (colour, 1.0f), getPoint (1.0f),
                                      false);

        // The shade follows a parabola, but a gradient runs straight between its colours, so extra
        // ones bring it closer.
        for (auto fraction : { 0.35f, 0.5f, 0.65f })
            surface.addColour (fraction, cylinder.shade (colour, fraction));

        g.setGradientFill (surface);
        g.fillRoundedRectangle (body.reduced (1.0f), shape.cornerRadius);
    }

    /** On both sides of the band that marks the value. */
    void drawRibs (float value)
    {
        // Counting from the value makes the ribs travel with it. A value of 0.5, a band of 0.2 and
        // a spacing of 0.15 put them at 0.25 and 0.1, then at 0.75 and 0.9. The loops need a
        // spacing above 0 to end, which paint() checks.
        const auto halfBand = shape.indicatorProportion / 2.0f;

        for (auto place = value - halfBand - shape.tickSpacing; place > 0.0f; place -= shape.tickSpacing)
            drawRib (place);

        for (auto place = value + halfBand + shape.tickSpacing; place < 1.0f; place += shape.tickSpacing)
            drawRib (place);
    }

    void drawEnds()
    {
        const auto shadow = juce::Colours::black.withAlpha (0.3f);
        // A radius of 10 on a length of 100 fades the shadow out over 6 % at each end. The limit
        // of 0.5 keeps the two clear stops from passing each other.
        const auto depth = std::min (0.5f, 0.6f * shape.cornerRadius / getLength());

        juce::ColourGradient ends (shadow, getPoint (0.0f), shadow, getPoint (1.0f), false);
        ends.addColour (depth, juce::Colours::transparentBlack);
        ends.addColour (1.0f - depth, juce::Colours::transparentBlack);
        g.setGradientFill (ends);
        g.fillRoundedRectangle (body, shape.cornerRadius);
        g.drawRoundedRectangle (body, shape.cornerRadius, 1.0f);
    }

    void drawIndicator (float value, juce::Colour indicatorColour)
    {
        fillBand (value, shape.indicatorProportion, indicatorColour,
                  [] (juce::ColourGradient& gradient, juce::Colour local)
                  {
                      gradient.addColour (0.0, local.darker (0.3f));
                      gradient.addColour (0.5, local);
                      gradient.addColour (1.0, local.darker (0.7f));
                  });
    }

private:
    float getLength() const { return isUpright ? body.getHeight() : body.getWidth(); }

    juce::Point<float> getPoint (float fraction) const
    {
        return isUpright ? juce::Point<float> (body.getX(), body.getY() + fraction * getLength())
                         : juce::Point<float> (body.getX() + fraction * getLength(), body.getY());
    }

    void drawRib (float place)
    {
        fillBand (place, shape.tickProportion, colour,
                  [] (juce::ColourGradient& gradient, juce::Colour local)
                  {
                      gradient.addColour (0.0, local.brighter (0.1f));
                      gradient.addColour (1.0, local.darker (0.2f));
                  });
    }

    /** Fills a band around a place on the cylinder with colours made from one, in the light that is there. */
    template <class MakeGradient>
    void fillBand (float place, float width, juce::Colour bandColour, MakeGradient&& makeGradient)
    {
        const auto from = place - width / 2.0f, to = place + width / 2.0f;
        // Values rise upwards but pixels downwards, so an upright wheel mirrors the band: 0.7 to
        // 0.9 is projected as 0.1 to 0.3, and begin stays before end.
        const auto begin = cylinder.project (isUpright ? 1.0f - to : from), end = cylinder.project (isUpright ? 1.0f - from : to);
        const auto band = isUpright ? body.withTop (getPoint (begin).y).withBottom (getPoint (end).y)
                                    : body.withLeft (getPoint (begin).x).withRight (getPoint (end).x);

        juce::ColourGradient gradient;
        gradient.point1 = getPoint (begin);
        gradient.point2 = getPoint (end);
        makeGradient (gradient, cylinder.shade (bandColour, (begin + end) / 2.0f));
        g.setGradientFill (gradient);
        // At a value of 0 or 1, half of the band lies beyond the wheel's end.
        g.fillRect (band.getIntersection (body.reduced (1.0f)));
    }

    juce::Graphics& g;
    // Must be declared before cylinder, which is initialised from it.
    const Wheel::Shape& shape;
    const juce::Rectangle<float> body;
    const bool isUpright;
    const juce::Colour colour;
    const Cylinder cylinder;
};

} // namespace

bool Wheel::Shape::operator== (const Shape& other) const noexcept
{
    const auto all = [] (const Shape& s)
    {
        // A field left out here would let setShape() ignore its changes.
        return std::tie (s.inset, s.cornerRadius, s.wheelProportion, s.indicatorProportion, s.tickProportion, s.tickSpacing);
    };

    return all (*this) == all (other);
}

Wheel::Wheel (const WidgetHost& widgetHost, GlobalParameterId id) : PSlider (widgetHost, id) {}

void Wheel::setShape (const Shape& newShape)
{
    if (shape == newShape)
        return;

    shape = newShape;
    repaint();
}

void Wheel::paint (juce::Graphics& g)
{
    const auto isUpright = getSliderStyle() == LinearBarVertical;
    const auto body = getLocalBounds().toFloat().reduced (isUpright ? shape.inset : 0.0f, isUpright ? 0.0f : shape.inset);

    if (body.isEmpty())
        return;

    const auto colour = findColour (trackColourId).withMultipliedAlpha (isEnabled() ? 1.0f : 0.5f);
    const auto value = (float) valueToProportionOfLength (getValue());
    WheelPainter painter (g, shape, body, isUpright, colour);
    painter.drawShadow();

    // Undoes the clipping at the end. The shadow is already drawn and stays unclipped.
    const juce::Graphics::ScopedSaveState clip (g);

    if (shape.inset > 0.0f)
        painter.clipToRoundEnds();

    painter.drawSurface();

    if (shape.tickSpacing > 0.01f)
        painter.drawRibs (value);

    if (shape.cornerRadius > 0.0f)
        painter.drawEnds();

    painter.drawIndicator (value, isColourSpecified (thumbColourId) ? findColour (thumbColourId) : colour);
}

} // namespace fennik
