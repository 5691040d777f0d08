/*
 * Paints buttons, knobs and faders in grey and amber, with the geometry worked out in
 * XYLookAndFeel. The constructor hands its base a palette, the base turns that into JUCE colours,
 * and the painting code reads them back with findColour. Text and toggle buttons share drawBody
 * and drawLabel. Knobs and faders are built up in layers, each covering part of those before it,
 * so the order of the fills makes the shapes.
 */
#include "TarrowLookAndFeel.h"

namespace corvane_utilities
{

namespace
{

/** Seven round lobes about the origin, with a radius of 1 at their tips. */
juce::Path makeCap()
{
    constexpr int numLobes = 7, numCurves = 4 * numLobes;
    constexpr auto step = juce::MathConstants<float>::twoPi / (float) numCurves;

    struct Node
    {
        juce::Point<float> point, tangent;
    };

    const auto getNode = [] (int index)
    {
        const auto angle = (float) index * step, phase = (float) numLobes * angle;
        // The radius swings between 0.82 in the valleys and 1 at the tips, and growth is its
        // derivative by the angle. Angle 0 is straight up and has a tip, so a turned cap keeps one
        // under its pointer.
        const auto radius = 0.91f + 0.09f * std::cos (phase), growth = -0.09f * (float) numLobes * std::sin (phase);
        const juce::Point<float> outward (std::sin (angle), -std::cos (angle)), onward (std::cos (angle), std::sin (angle));
        return Node { outward * radius, outward * growth + onward * radius };
    };

    juce::Path cap;
    cap.startNewSubPath (getNode (0).point);

    for (int i = 0; i < numCurves; ++i)
    {
        // A cubic curve follows these tangents at its ends if its control points lie a third of
        // the step along them. Neighbours share a node and its tangent, so no corner shows where
        // they meet.
        const auto from = getNode (i), to = getNode (i + 1);
        cap.cubicTo (from.point + from.tangent * (step / 3.0f), to.point - to.tangent * (step / 3.0f), to.point);
    }

    cap.closeSubPath();
    return cap;
}

} // namespace

TarrowLookAndFeel::TarrowLookAndFeel()
    : XYLookAndFeel (
          []
          {
              // Every field gets a colour here, as the base copies all of them into its table.
              // highlight is made from text and so has to come after it.
              Palette p;
              p.accent = juce::Colour (0xffff860d);
              p.accentBright = juce::Colour (0xffffd454);
              p.window = juce::Colour (0xff808080);
              p.field = p.knobFill = juce::Colour (0xff898989);
              p.text = p.focus = juce::Colour (0xffffd546);
              p.highlight = p.text.withAlpha (0.3f);
              p.sliderBack = juce::Colours::black.withAlpha (0.1f);
              p.sliderTrack = juce::Colours::black;
              p.knobOutline = juce::Colour (0xff171717);
              p.button = juce::Colour (0xff575757);
              return p;
          }(),
          4, 11)
{
    setColour (juce::TextButton::buttonOnColourId, juce::Colour (0xffffd546));
}

juce::Colour TarrowLookAndFeel::getGridColour() const
{
    return findColour (juce::TextEditor::backgroundColourId).brighter (0.1f);
}

//======================================================================================================================

void TarrowLookAndFeel::drawBody (juce::Graphics& g, const juce::Button& button, bool isMouseOver, bool isDown) const
{
    const auto frame = getButtonBody (button);
    // A button 96 high has a body of 36, a line of 2 and an inner field inset by 6, of which the
    // outline takes 2 and the frame shows 4.
    const auto lineWidth = frame.getHeight() / 18.0f;
    const auto inner = frame.reduced (3.0f * lineWidth);
    const auto shade = isDown ? 0.2f : isMouseOver ? 0.1f : 0.0f;

    if (button.getToggleState())
    {
        g.setColour (button.findColour (accentColourId).darker (shade));
        g.fillRect (frame);
        g.setColour (button.findColour (juce::TextButton::buttonOnColourId).darker (shade));
        g.fillRect (inner);
    }
    else
    {
        const auto colour = button.findColour (juce::TextButton::buttonColourId);
        g.setGradientFill (shadeDown (frame, colour.darker (shade), colour.darker (0.4f).darker (shade)));
        g.fillRect (frame);
        g.setGradientFill (shadeDown (inner, colour.brighter (0.25f).darker (shade), colour.darker (0.1f).darker (shade)));
        g.fillRect (inner);
    }

    // Last, since the line lies inside the frame's edge, where the fills would cover it.
    g.setColour (juce::Colours::black);
    g.drawRect (frame, lineWidth);
}

void TarrowLookAndFeel::drawLabel (juce::Graphics& g, const juce::Button& button) const
{
    // getButtonBody ends at 0.5625 of the height, so this lowest quarter stays clear of it. A
    // height of 60 gives a strip of 15 and a font of 11.25; from 80 on the font stays at 15.
    const auto height = 0.25f * (float) button.getHeight();
    g.setFont (std::min (0.75f * height, 15.0f));
    g.setColour (button.findColour (juce::ToggleButton::textColourId));
    g.drawFittedText (button.getButtonText(), button.getLocalBounds().removeFromBottom ((int) height),
                      juce::Justification::centred, 10);
}

void TarrowLookAndFeel::drawButtonBackground (juce::Graphics& g, juce::Button& button, const juce::Colour&, bool isMouseOver,
                                              bool isDown)
{
    drawBody (g, button, isMouseOver, isDown);
}

void TarrowLookAndFeel::drawButtonText (juce::Graphics& g, juce::TextButton& button, bool, bool)
{
    drawLabel (g, button);
}

void TarrowLookAndFeel::drawToggleButton (juce::Graphics& g, juce::ToggleButton& button, bool isMouseOver, bool isDown)
{
    // Everything of a disabled button shows half as much
    if (! button.isEnabled())
        g.beginTransparencyLayer (0.5f);

    drawBody (g, button, isMouseOver, isDown);
    drawLabel (g, button);

    if (! button.isEnabled())
        g.endTransparencyLayer();
}

//======================================================================================================================

void TarrowLookAndFeel::drawRotarySlider (juce::Graphics& g, int x, int y, int width, int height, float position,
                                          float startAngle, float endAngle, juce::Slider&)
{
    const auto size = 0.75f * (float) std::min (width, height);
    const Area knob ((float) x + ((float) width - size) / 2.0f, (float) y + 0.075f * (float) height, size, size);
    const auto middle = knob.getCentre();
    const KnobAngles angles (startAngle, endAngle);
    const auto thumb = findColour (juce::Slider::thumbColourId);

    // Only the outer ends of the ticks look out from under the disc
    juce::Path ticks;

    // Eleven ticks mark the tenths of the pointer's way, reaching 0.15 or 0.1 of the size past the
    // disc's rim.
    for (int i = 0; i <= 10; ++i)
        ticks.addLineSegment (
            { middle, middle.getPointOnCircumference ((i % 2 == 0 ? 0.65f : 0.6f) * size, angles.at ((float) i / 10.0f)) }, 1.0f);

    g.setColour (getMarkColour().withMultipliedAlpha (0.3f));
    g.fillPath (ticks);
    g.setColour (findColour (juce::Slider::rotarySliderOutlineColourId));
    g.fillEllipse (knob);

    drawRoundShadow (g, knob.expanded (0.05f).translated (0.0f, 0.1f * size), 0.8);

    // Built when the first knob is painted and then shared by all, since size and angle come in
    // with the transform.
    static const auto cap = makeCap();
    const auto angle = angles.at (position);
    const auto capArea = knob.reduced (size / 16.0f);
    g.setGradientFill (shadeDown (capArea, thumb.brighter (0.2f), thumb.darker (0.1f)));
    // Turned and scaled about the origin first and moved last; after a move, the turn would swing
    // the cap around the component's corner. The gradient doesn't turn along, so the light stays
    // above.
    g.fillPath (cap, juce::AffineTransform::rotation (angle).scaled (capArea.getWidth() / 2.0f).translated (middle));

    const auto face = findColour (juce::Slider::rotarySliderFillColourId);
    g.setGradientFill (shadeDown (knob.reduced (0.125f * size), face.brighter (1.0f), face.darker (0.1f)));
    g.fillEllipse (knob.reduced (0.2f * size));

    // With a size of 80 the dot has a radius of 3 and reaches 32 from the middle, between the
    // face's edge at 24 and the cap's tip at 35.
    const auto pointerRadius = 0.0375f * size;
    g.setColour (getMarkColour());
    g.fillEllipse (makeSquare (middle.getPointOnCircumference (0.4f * size - pointerRadius, angle), pointerRadius));
}

void TarrowLookAndFeel::drawFader (juce::Graphics& g, Area rail, Area groove, float sliderPos, const juce::Slider& slider)
{
    const auto isUpright = slider.isVertical();
    const auto diameter = std::min (0.4f * (float) slider.getHeight(), 20.0f);
    // sliderPos is a coordinate along the rail, not a proportion.
    const auto thumb = makeSquare (isUpright ? juce::Point<float> (rail.getCentreX(), sliderPos)
                                             : juce::Point<float> (sliderPos, rail.getCentreY()),
                                   diameter / 2.0f);
    const auto thumbColour = findColour (juce::Slider::thumbColourId);

    g.setColour (findColour (juce::Slider::backgroundColourId));
    g.fillRect (groove);

    juce::RectangleList<float> marks;

    // Places are measured on the rail, not the groove, as the thumb's middle travels from one end
    // of it to the other; a mark then stands at each fifth of the way.
    for (int i = 0; i <= 5; ++i)
    {
        const auto place = (float) i / 5.0f, length = i % 2 == 0 ? 0.8f : 0.7f;
        marks.addWithoutMerging (isUpright ? Area (length * groove.getWidth(), 1.0f)
                                                 .withCentre ({ groove.getCentreX(), rail.getY() + place * rail.getHeight() })
                                           : Area (1.0f, length * groove.getHeight())
                                                 .withCentre ({ rail.getX() + place * rail.getWidth(), groove.getCentreY() }));
    }

    g.setColour (getMarkColour().withMultipliedAlpha (0.3f));
    g.fillRectList (marks);

    const auto cornerSize = (isUpright ? rail.getWidth() : rail.getHeight()) / 2.0f;
    g.setColour (findColour (juce::Slider::trackColourId));
    // Lengthened by its rounding, so the round ends lie beyond the thumb's way: a rail 4 wide
    // grows by 2 at each end.
    g.fillRoundedRectangle (isUpright ? rail.expanded (0.0f, cornerSize) : rail.expanded (cornerSize, 0.0f), cornerSize);

    // Flat where the thumb covers it, and round below
    juce::Path shadow;
    const auto shadowArea = thumb.translated (0.0f, diameter / 2.0f);
    // Begins at the thumb's widest line and ends half a diameter below its lower edge; the thumb,
    // painted next, covers most of the upper half.
    shadow.addRoundedRectangle (shadowArea.getX(), shadowArea.getY(), diameter, diameter, diameter / 2.0f, diameter / 2.0f, false,
                                false, true, true);
    g.setGradientFill (shadeDown (shadowArea, juce::Colours::black.withAlpha (0.15f), juce::Colours::transparentBlack));
    g.fillPath (shadow);

    const auto ring = findColour (juce::Slider::rotarySliderFillColourId);
    g.setGradientFill (shadeDown (thumb, ring.brighter (1.0f), ring.darker (0.1f)));
    g.fillEllipse (thumb);

    const auto face = thumb.reduced (0.2f * diameter);
    g.setGradientFill (shadeDown (face, thumbColour.brighter (0.2f), thumbColour.darker (0.1f)));
    g.fillEllipse (face);

    g.setColour (juce::Colours::black);
    // Half a pixel in, as a line spreads to both sides of its path and would otherwise stick out
    // of the thumb.
    g.drawEllipse (thumb.reduced (0.5f), 1.0f);
}

} // namespace corvane_utilities
