/*
 * Paints buttons, groups, knobs and faders in a glossy style from one set of colours, which the
 * constructor hands to the base class. Text buttons and toggle buttons share the same body and
 * label, and a toggle button adds a lamp above them. Knobs and faders are built up in layers, so
 * the order of the drawing calls decides what covers what: base, lights, shadow and moving part.
 * State isn't kept between calls, apart from one shape that the knobs share. The widgets bring
 * their own settings as component properties, and a number that isn't set there reads as 0.
 */
#include "DellowLookAndFeel.h"

#include "instrument/widgets/WidgetProperties.h"

namespace corvane_utilities
{

namespace
{

namespace Properties = fennik::WidgetProperties;

/** How much brighter a control is lit for its state. */
float getBrightness (const juce::Component& component)
{
    // Checked before the mouse, so a disabled control stays at half brightness even when the mouse
    // is over it or pressed on it.
    if (! component.isEnabled())
        return 0.5f;

    // A pressed control usually has the mouse over it too, so the press is asked for first.
    // Otherwise 1.1 would win over 1.2.
    return component.isMouseButtonDown() ? 1.2f : component.isMouseOver() ? 1.1f : 1.0f;
}

// A font set on the component brings its own height along, and usualHeight then has no effect.
juce::Font getFont (const juce::Component& component, float usualHeight)
{
    const auto* own = component.getProperties().getVarPointer (Properties::font);
    return own != nullptr ? juce::Font::fromString (own->toString()) : juce::Font (usualHeight);
}

/** Ten teeth with straight flanks around the origin, with a radius of 1. */
juce::Path makeCap()
{
    juce::Path cap;

    // Angles are in degrees, clockwise from the top, as getPointOnCircumference counts them once
    // they are turned into radians.
    const auto addPoint = [&] (float degrees, float radius)
    {
        const auto point = juce::Point<float>().getPointOnCircumference (radius, juce::degreesToRadians (degrees));

        if (cap.isEmpty())
            cap.startNewSubPath (point);
        else
            cap.lineTo (point);
    };

    for (int tooth = 0; tooth < 10; ++tooth)
    {
        // Roots lie 36 degrees apart with the top halfway between two of them. For tooth 1, root
        // is 36 and top is 54, which gives points at 31.62, 40.38, 45.63 and 62.37 degrees. The
        // angles rise from one point to the next, also across the step to the next tooth, whose
        // first point is at 67.62.
        const auto root = 36.0f * (float) tooth, top = root + 18.0f;
        addPoint (root - 4.38f, 0.8365f);
        addPoint (root + 4.38f, 0.8365f);
        addPoint (top - 8.37f, 1.0f);
        addPoint (top + 8.37f, 1.0f);
    }

    cap.closeSubPath();
    return cap;
}

} // namespace

DellowLookAndFeel::DellowLookAndFeel()
    : XYLookAndFeel (
          []
          {
              Palette p;
              p.accent = p.knobFill = juce::Colour (0xff9fcc33);
              p.accentBright = juce::Colour (0xfff8ff4c);
              p.window = juce::Colour (0xff85898e);
              p.field = juce::Colour (0xffa6c3ff);
              p.text = juce::Colour (0xff00238c);
              p.highlight = p.text.withAlpha (0.1f);
              p.focus = p.text.withAlpha (0.3f);
              p.sliderBack = juce::Colour (0xff202124).withAlpha (0.1f);
              p.sliderTrack = juce::Colour (0xff303236);
              p.knobOutline = juce::Colour (0xff2e2e31);
              p.button = juce::Colour (0xff858894);
              return p;
          }(),
          8, 12)
{
}

// Asks the look and not a component, so the grid has the same colour in every widget that uses it:
// that of selected text in a text editor.
juce::Colour DellowLookAndFeel::getGridColour() const
{
    return findColour (juce::TextEditor::highlightColourId);
}

//======================================================================================================================

void DellowLookAndFeel::drawBody (juce::Graphics& g, const juce::Button& button) const
{
    // The measures follow the height of the body: one that is 48 high gets a line of 2.
    const auto body = getButtonBody (button);
    const auto lineWidth = body.getHeight() / 24.0f;
    const auto colour =
        button.findColour (button.getToggleState() ? juce::TextButton::buttonOnColourId : juce::TextButton::buttonColourId)
            .withMultipliedBrightness (getBrightness (button));

    g.setGradientFill (shadeDown (body, colour.brighter (0.18f), colour.darker (0.15f)));
    g.fillRoundedRectangle (body, 3.0f);

    g.setColour (juce::Colours::black);
    // A line is drawn half to each side of its path. Moving the path in by half the width keeps
    // the whole line within the body.
    g.drawRoundedRectangle (body.reduced (lineWidth / 2.0f), 3.0f, lineWidth);

    // The shade of the gloss is laid out over the whole body, so the gloss shows only the middle
    // part of it. Its corner radius of half its height makes the ends round.
    const auto gloss = Area (0.75f * body.getWidth(), 0.67f * body.getHeight()).withCentre (body.getCentre());
    g.setGradientFill (shadeDown (body, colour.brighter (0.4f), colour.brighter (0.8f)));
    g.fillRoundedRectangle (gloss, gloss.getHeight() / 2.0f);
}

void DellowLookAndFeel::drawLabel (juce::Graphics& g, const juce::Button& button, juce::Colour colour) const
{
    const auto bounds = button.getLocalBounds().toFloat();
    // A quarter of the button's height up to 15: a button 40 high gets 10, one of 80 gets 15 and
    // not 20.
    const auto font = getFont (button, std::min (0.25f * bounds.getHeight(), 15.0f));

    g.setFont (font);
    g.setColour (colour);
    // The text sits in a strip at the bottom, as high as the font. With a font taller than the
    // button, the strip begins at 0, so it never reaches above the button.
    g.drawFittedText (button.getButtonText(),
                      bounds.withTop (std::max (0.0f, bounds.getBottom() - font.getHeight())).getSmallestIntegerContainer(),
                      juce::Justification::centred, 10);
}

// The colour and mouse flags passed in are left aside, since drawBody reads the colour and the
// state from the button itself. That way toggle buttons, which come without such a colour, can use
// the same body.
void DellowLookAndFeel::drawButtonBackground (juce::Graphics& g, juce::Button& button, const juce::Colour&, bool, bool)
{
    drawBody (g, button);
}

void DellowLookAndFeel::drawButtonText (juce::Graphics& g, juce::TextButton& button, bool, bool)
{
    drawLabel (
        g, button,
        button.findColour (button.getToggleState() ? juce::TextButton::textColourOnId : juce::TextButton::textColourOffId));
}

// JUCE paints a toggle button with this single call, so lamp, body and label are all drawn here.
// The transparency layer has to be closed on the same condition that opened it, and so nothing in
// between may return early.
void DellowLookAndFeel::drawToggleButton (juce::Graphics& g, juce::ToggleButton& button, bool, bool)
{
    // Everything of a disabled button shows half as much
    if (! button.isEnabled())
        g.beginTransparencyLayer (0.5f);

    const auto bounds = button.getLocalBounds().toFloat();
    // The lamp touches the top edge in the middle. For a button 80 high it is 10 across with a
    // line of 1.25.
    const auto diameter = 0.125f * bounds.getHeight(), lineWidth = 0.125f * diameter;
    const auto lamp = Area (diameter, diameter).withCentre ({ bounds.getCentreX(), diameter / 2.0f });

    // The lamp's colours come from the look, while the label below uses the button's own. The two
    // ids belong to different enums, and the casts give both branches one type.
    g.setColour (findColour (button.getToggleState() ? (int) accentBrightColourId : (int) juce::ToggleButton::tickColourId));
    g.fillEllipse (lamp);
    g.setColour (juce::Colours::black);
    g.drawEllipse (lamp.reduced (lineWidth / 2.0f), lineWidth);

    drawBody (g, button);
    drawLabel (g, button, button.findColour (juce::ToggleButton::textColourId));

    if (! button.isEnabled())
        g.endTransparencyLayer();
}

void DellowLookAndFeel::drawGroupComponentOutline (juce::Graphics& g, int width, int height, const juce::String& text,
                                                   const juce::Justification& position, juce::GroupComponent& group)
{
    const auto findGroupColour = [&] (int colourId)
    {
        // A disabled group loses half its saturation and brightness but keeps its alpha, so what
        // lies behind doesn't start to show through.
        const auto strength = group.isEnabled() ? 1.0f : 0.5f;
        return group.findColour (colourId).withMultipliedSaturation (strength).withMultipliedBrightness (strength);
    };

    // A transparent outline colour means a group without a box. The title is still drawn.
    if (const auto colour = findGroupColour (juce::GroupComponent::outlineColourId); ! colour.isTransparent())
    {
        const Area box ((float) width, (float) height);
        // Without the property this is 0 and the corners are square.
        const float cornerSize = group.getProperties()[Properties::roundRadius];

        // A face with a bevel of one pixel
        g.setGradientFill (shadeDown (box, colour.brighter (0.1f), colour.darker (0.1f)));
        g.fillRoundedRectangle (box, cornerSize);
        g.setGradientFill (shadeDown (box, colour.brighter (0.05f), colour.darker (0.05f)));
        g.fillRoundedRectangle (box.reduced (1.0f), cornerSize);
    }

    const juce::Rectangle<int> titleArea (5, 4, width - 10, 18);

    // The title is skipped when only other parts of the group are being painted again.
    if (text.isNotEmpty() && g.clipRegionIntersects (titleArea))
    {
        g.setFont (getFont (group, 18.0f));
        g.setColour (findGroupColour (juce::GroupComponent::textColourId));
        g.drawText (text, titleArea, position.getOnlyHorizontalFlags() | juce::Justification::top, true);
    }
}

//======================================================================================================================

/** Lit from the centre to the value */
void DellowLookAndFeel::drawRingOfLights (juce::Graphics& g, Area knob, const KnobAngles& angles, float position,
                                          const juce::Slider& slider) const
{
    const float centre = slider.getProperties()[Properties::center];
    // The interval counts as a share of the whole turn. The lower limit of 1/30 keeps a continuous
    // slider, with an interval of 0, from getting steps of 0, with which the loop below would not
    // come to its end.
    const auto interval = std::max ((float) slider.getInterval(), 1.0f / 30.0f);
    const auto step = std::max (0.0f, angles.end - angles.start) * interval;
    // The part taken off is the gap between two lights, 2.88 degrees. A turn of 270 degrees in
    // steps of 1/30 has a step of 9 degrees and lights 6.12 long.
    const auto length = step - 0.016f * juce::MathConstants<float>::pi;
    // Both limits are compared with the angle at which a light begins, which is half its length
    // before its middle. Taking off half a step therefore takes in the light that sits right on
    // the lower end. The quarter step at the upper end takes in the light at the value as long as
    // lights are longer than half a step, as with 6.12 of 9 degrees.
    const auto litFrom = angles.at (std::min (position, centre)) - step / 2.0f;
    const auto litTo = angles.at (std::max (position, centre)) - step / 4.0f;
    juce::Path lit, unlit;

    for (int i = 0;; ++i)
    {
        // Light i has its middle at start + i * step, so the first and last stand centred on the
        // ends of the turn. With 30 steps that makes 31 lights.
        const auto angle = angles.start - length / 2.0f + (float) i * step;
        const auto isLit = litFrom <= angle && angle < litTo;

        if (angle >= angles.end && ! isLit)
            break;

        (isLit ? lit : unlit).addPieSegment (knob.reduced (0.045f * knob.getWidth()), angle, angle + length, 0.865f);
    }

    auto light = slider.findColour (juce::Slider::rotarySliderFillColourId).withMultipliedBrightness (getBrightness (slider));

    // At the centre value the lights change their hue, so that the spot can be found by eye. With
    // an interval of 1/30 the position has to be within 0.0033 of it.
    if (std::abs (position - centre) < 0.1f * interval)
        light = light.withRotatedHue (-0.15f);

    g.setGradientFill (
        shadeDown (knob, light.withRotatedHue (-0.045f).withMultipliedSaturation (1.67f).withMultipliedBrightness (1.3f), light));
    g.fillPath (lit);
    g.setColour (findColour (juce::Slider::rotarySliderOutlineColourId).brighter (0.2f));
    g.fillPath (unlit);
}

void DellowLookAndFeel::drawRotarySlider (juce::Graphics& g, int x, int y, int width, int height, float position,
                                          float startAngle, float endAngle, juce::Slider& slider)
{
    const float inset = slider.getProperties()[Properties::inset];
    // The inset is kept free on both sides. In an area of 60 by 50 with an inset of 8, the knob is
    // 44 wide, as the width sets the limit.
    const auto size = std::min ((float) height, (float) width - 2.0f * inset);

    // An inset of half the width or more leaves no room, and nothing is drawn.
    if (size <= 0.0f)
        return;

    const Area knob ((float) x + ((float) width - size) / 2.0f, (float) y, size, size);
    const auto middle = knob.getCentre();
    const KnobAngles angles (startAngle, endAngle);
    const auto thumb = findColour (juce::Slider::thumbColourId);

    {
        // A disc with a flat bottom
        const juce::Graphics::ScopedSaveState clip (g);
        g.reduceClipRegion (knob.withHeight (0.88f * size).getSmallestIntegerContainer());
        g.setColour (findColour (juce::Slider::rotarySliderOutlineColourId));
        g.fillEllipse (knob);
    }

    // For a size of 100 the body has a radius of 33.3, while the lights lie between about 39.4 and
    // 45.5. They stay clear of the body, and the shadow is drawn first so that it can't darken
    // them.
    const auto body = knob.reduced (0.167f * size);
    drawRoundShadow (g, body.translated (0.0f, 0.15f * size), 0.45);

    drawRingOfLights (g, knob, angles, position, slider);

    g.setGradientFill (shadeDown (body, thumb.brighter (0.02f), thumb.darker (1.0f)));
    g.fillEllipse (body);

    // Made once, at the first knob, and shared by all of them. Size and angle come in through the
    // transform, so the path itself must not be changed.
    static const auto cap = makeCap();
    const auto capRadius = 0.27f * size;
    const auto capColour = thumb.brighter (0.2f);
    const auto angle = angles.at (position);
    g.setGradientFill (shadeDown (makeSquare (middle, capRadius), capColour.brighter (0.02f), capColour.darker (0.55f)));
    // Rotation and scaling work around the origin, so they have to come before the move to the
    // middle.
    g.fillPath (cap, juce::AffineTransform::rotation (angle).scaled (capRadius).translated (middle));

    juce::Path pointer;
    // Laid out pointing straight up, from 0.35 to 0.1 of the size above the middle, and then
    // turned around the middle to the value.
    pointer.addRoundedRectangle (middle.x - size / 32.0f, knob.getY() + 0.15f * size, size / 16.0f, size / 4.0f, size / 32.0f);
    g.setColour (getMarkColour());
    g.fillPath (pointer, juce::AffineTransform::rotation (angle, middle.x, middle.y));
}

void DellowLookAndFeel::drawLights (juce::Graphics& g, Area rail, float sliderPos, const juce::Slider& slider) const
{
    const auto isUpright = slider.isVertical();
    // A rail 8 thick leaves a strip of 4, with 2 free on each side and at both ends.
    const auto strip = rail.reduced ((isUpright ? rail.getWidth() : rail.getHeight()) / 4.0f);
    juce::RectangleList<float> lit, unlit;

    if (isUpright)
    {
        // Runs upwards from the bottom, with place as the lower edge of a light of 2 and a gap of
        // 1 after it. As y grows downwards, a light below the thumb has the greater place. With a
        // strip from 10 to 60 and the thumb at 40, the lights at 60 down to 42 are lit, seven of
        // them.
        for (auto place = strip.getBottom(); place > strip.getY(); place -= 3.0f)
            (place > sliderPos ? lit : unlit).addWithoutMerging ({ strip.getX(), place - 2.0f, strip.getWidth(), 2.0f });
    }
    else
    {
        for (auto place = strip.getX(); place < strip.getRight(); place += 3.0f)
            (place < sliderPos ? lit : unlit).addWithoutMerging ({ place, strip.getY(), 2.0f, strip.getHeight() });
    }

    const auto bounds = slider.getLocalBounds().toFloat();
    const juce::Graphics::ScopedSaveState clip (g);
    // The last light may reach past the end of the strip and is cut off here.
    g.reduceClipRegion (strip.getSmallestIntegerContainer());

    g.setColour (findColour (juce::Slider::trackColourId).brighter (0.2f));
    g.fillRectList (unlit);
    // The gradient spans the whole slider and not only the lit part, so each light keeps its
    // colour while the thumb moves.
    g.setGradientFill ({ findColour (accentColourId), isUpright ? bounds.getBottomLeft() : bounds.getTopLeft(),
                         findColour (accentBrightColourId), isUpright ? bounds.getTopLeft() : bounds.getTopRight(), false });
    g.fillRectList (lit);
}

void DellowLookAndFeel::drawFader (juce::Graphics& g, Area rail, Area groove, float sliderPos, const juce::Slider& slider)
{
    const auto isUpright = slider.isVertical();
    const auto bounds = slider.getLocalBounds().toFloat();
    // Both measures come from the slider's height, also for an upright one. A slider 30 high has a
    // thumb of 12 along its travel and 18 across, and one of 60 reaches the limits of 20 and 28.
    const auto along = std::min (0.4f * bounds.getHeight(), 20.0f), across = std::min (0.6f * bounds.getHeight(), 28.0f);
    const auto thumb = isUpright ? Area (across, along).withCentre ({ rail.getCentreX(), sliderPos })
                                 : Area (along, across).withCentre ({ sliderPos, rail.getCentreY() });

    g.setColour (findColour (juce::Slider::backgroundColourId));
    g.fillRoundedRectangle (groove, 2.0f);
    g.setColour (findColour (juce::Slider::trackColourId));
    g.fillRoundedRectangle (rail, 2.0f);
    drawLights (g, rail, sliderPos, slider);

    // A level fader's shadow ends at the bottom of the groove, and is left out when the thumb
    // reaches that far. An upright one has the full depth of 8.
    if (const auto depth = isUpright ? 8.0f : std::min (8.0f, groove.getBottom() - thumb.getBottom()); depth > 0.0f)
    {
        const auto edge = Area (thumb.getWidth(), depth).withPosition (thumb.getBottomLeft());
        juce::Path shadow;
        // The shadow narrows downwards to 70 percent of the thumb's width.
        shadow.addQuadrilateral (edge.getX(), edge.getY(), edge.getRight(), edge.getY(), edge.getX() + 0.85f * edge.getWidth(),
                                 edge.getBottom(), edge.getX() + 0.15f * edge.getWidth(), edge.getBottom());
        g.setGradientFill (shadeDown (edge, juce::Colours::black.withAlpha (0.15f), juce::Colours::transparentBlack));
        g.fillPath (shadow);
    }

    const auto colour = findColour (juce::Slider::thumbColourId), gripColour = colour.brighter (0.2f);
    // The shade is laid over the slider's whole bounds, so an upright thumb changes its tone as it
    // travels.
    g.setGradientFill (shadeDown (bounds, colour.brighter (0.02f), colour.darker (1.0f)));
    g.fillRoundedRectangle (thumb, 2.0f);

    const auto grip = Area ((isUpright ? 0.85f : 0.6f) * thumb.getWidth(), (isUpright ? 0.6f : 0.85f) * thumb.getHeight())
                          .withCentre (thumb.getCentre());
    g.setGradientFill (shadeDown (bounds.withBottom (grip.getBottom()), gripColour.brighter (0.02f), gripColour.darker (0.55f)));
    g.fillRoundedRectangle (grip, 1.0f);

    g.setColour (getMarkColour());
    // The mark is a line across the direction of travel. Changing one side leaves the corner where
    // it was, so the line has to be centred on the grip again.
    g.fillRect ((isUpright ? grip.withHeight (0.17f * grip.getHeight()) : grip.withWidth (0.17f * grip.getWidth()))
                    .withCentre (grip.getCentre()));
}

} // namespace corvane_utilities
