/*
 * Paints buttons, knobs, straight sliders and group boxes as softly shaded surfaces lit from
 * above. The constructor passes a palette to the base class, and the drawing methods mostly fetch
 * their colours back through the base's lookups, which account for the mouse and the enabled
 * state. A straight slider's track and thumb are painted by separate methods that must agree on
 * one thickness, taken from the thumb's radius. The methods paint from back to front and store
 * nothing between calls.
 */
#include "SamplePlayerLookAndFeel.h"

#include "instrument/widgets/WidgetProperties.h"
#include "instrument/widgets/controls/LabelSlider.h"

namespace fennik
{

namespace
{

juce::Rectangle<float> makeSquare (juce::Point<float> centre, float radius)
{
    return juce::Rectangle<float> (2.0f * radius, 2.0f * radius).withCentre (centre);
}

/** A gradient over the area from its upper to its lower edge. */
juce::ColourGradient shadeDown (juce::Rectangle<float> area, juce::Colour top, juce::Colour bottom)
{
    // The gradient is fixed to these coordinates, so it must be given the same area that is then
    // filled.
    return juce::ColourGradient::vertical (top, area.getY(), bottom, area.getBottom());
}

} // namespace

// makePalette() runs before the base class is constructed, so it must not touch the object's
// state. The colours set in the body come after the base's constructor and replace any it has set
// under these ids.
SamplePlayerLookAndFeel::SamplePlayerLookAndFeel() : InstrumentLookAndFeel (makePalette(), false)
{
    setColour (juce::Slider::textBoxBackgroundColourId, juce::Colours::transparentBlack);
    setColour (juce::Slider::textBoxOutlineColourId, juce::Colours::white.withAlpha (0.22f));
    setColour (juce::Slider::textBoxTextColourId, juce::Colours::black);
}

InstrumentLookAndFeel::Palette SamplePlayerLookAndFeel::makePalette()
{
    const auto makeText = [] (juce::Colour button)
    {
        // Keeps the hue but washes it out. Brightness is capped at 1, so the full-bright accent
        // becomes a pale tint of about (255, 219, 204), while the dark button colour rises from
        // about 0.31 to 0.71.
        return button.withMultipliedSaturation (0.2f).withMultipliedBrightness (2.3f);
    };

    // The order matters: dark, button, thumb and both text colours are derived from entries
    // assigned above them.
    Palette p;
    p.accent = juce::Colour (0xffff4d00);
    p.dark = p.accent.withMultipliedSaturation (0.2f).withMultipliedBrightness (0.1f);
    p.light = juce::Colour (0xffa9a9ab);
    p.edge = juce::Colour (0x7f222222);
    p.control = juce::Colour (0xff2d333e);
    p.button = p.control.brighter (0.1f);
    p.buttonOn = p.accent;
    p.buttonText = makeText (p.button);
    p.buttonOnText = makeText (p.buttonOn);
    p.thumb = p.control;
    return p;
}

void SamplePlayerLookAndFeel::drawEmbossedText (juce::Graphics& g, const juce::String& text, juce::Colour colour, bool isEnabled,
                                                juce::Rectangle<float> area, juce::Justification justification, bool useEllipses)
{
    // A dark copy just above and a light one just below peep out around the text, which must be
    // drawn last to cover them. Disabled text is left flat and at half strength. The font is the
    // one already set on the graphics context.
    if (isEnabled)
    {
        g.setColour (juce::Colours::black.withAlpha (0.25f));
        g.drawText (text, area.translated (0.0f, -0.75f), justification, useEllipses);
        g.setColour (juce::Colours::white.withAlpha (0.25f));
        g.drawText (text, area.translated (0.0f, 0.85f), justification, useEllipses);
    }

    g.setColour (isEnabled ? colour : colour.withMultipliedAlpha (0.5f));
    g.drawText (text, area, justification, useEllipses);
}

void SamplePlayerLookAndFeel::drawButtonBackground (juce::Graphics& g, juce::Button& button, const juce::Colour& background, bool,
                                                    bool)
{
    const auto colour = getButtonColour (button, background);
    const auto bounds = button.getLocalBounds().toFloat();

    g.setGradientFill (shadeDown (bounds, colour.brighter (0.15f), colour));
    g.fillRect (bounds);

    // The lines lie around the middle of where the outline would be
    const auto width = bounds.getWidth(), height = bounds.getHeight();
    // Half the outline's width is the lines' distance from the edges: with a width of 2 and a
    // height of 20, the horizontal ones lie at y = 1 and y = 19.
    const auto lineWidth = getButtonOutlineWidth (button), middle = lineWidth / 2.0f;
    const auto outline = getButtonOutlineColour (button, colour);

    // A light line on top and dark ones below and at the sides make the button look raised; the
    // low alpha lets the gradient show through.
    g.setColour (outline.brighter (0.75f).withMultipliedAlpha (0.2f));
    g.drawLine (0.0f, middle, width, middle);

    g.setColour (outline.darker (0.75f).withMultipliedAlpha (0.2f));
    g.drawLine (0.0f, height - middle, width, height - middle);
    g.drawLine (middle, lineWidth, middle, height - 2.0f * lineWidth);
    g.drawLine (width - middle, 0.0f, width - middle, height - middle);
}

void SamplePlayerLookAndFeel::drawButtonLabel (juce::Graphics& g, const juce::Button& button, juce::Colour colour,
                                               juce::Rectangle<int> area)
{
    drawEmbossedText (g, button.getButtonText(), colour, button.isEnabled(), area.toFloat(), juce::Justification::centred, true);
}

//======================================================================================================================

/** A dome with a shining rim */
void SamplePlayerLookAndFeel::drawKnobBody (juce::Graphics& g, juce::Rectangle<float> body, const juce::Slider& slider) const
{
    const auto bodyColour = findStateBrightnessColour (slider, juce::Slider::backgroundColourId);
    g.setGradientFill (shadeDown (body, bodyColour.brighter (0.4f), bodyColour.darker (0.4f)));
    g.fillEllipse (body);

    juce::Path rim;
    // The last argument is the hole's share of the diameter. A body 40 wide gives 38 * 0.95 / 40 =
    // 0.9025, a rim of 1.95 pixels; the fixed 2 keeps the rim of small knobs from getting too thin
    // to see.
    rim.addPieSegment (body, 0.0f, juce::MathConstants<float>::twoPi, (body.getWidth() - 2.0f) * 0.95f / body.getWidth());
    // Radial, starting at the top of the body and reaching the bottom. The rim's left and right
    // ends are about 0.71 of the diameter from the top, so with the stop at 0.7 the light has
    // faded out there.
    juce::ColourGradient shine (juce::Colours::white.darker (0.1f).withAlpha (0.4f), { body.getCentreX(), body.getY() },
                                juce::Colours::black.withAlpha (0.4f), { body.getCentreX(), body.getBottom() }, true);
    shine.addColour (0.7, juce::Colours::black.brighter (0.1f).withAlpha (0.4f));
    g.setGradientFill (shine);
    g.fillPath (rim);
}

void SamplePlayerLookAndFeel::drawRotarySlider (juce::Graphics& g, int x, int y, int width, int height, float position,
                                                float startAngle, float endAngle, juce::Slider& slider)
{
    // A labelled slider's knob ends where its label begins; others may use the full height. With a
    // width of 60 and a label at y = 50 the diameter is 50.
    const auto* labelled = dynamic_cast<const LabelSlider*> (&slider);
    const auto diameter = (float) std::min (labelled != nullptr ? labelled->getLabelArea().getY() : height, width);
    const auto radius = diameter / 2.0f;
    const juce::Point<float> middle ((float) x + (float) width / 2.0f, (float) y + radius);
    const auto centre = getCentre (slider);
    // The value arc and the pointer both take their angles from here, which keeps the pointer at
    // the arc's end.
    const auto getAngle = [&] (float proportion) { return startAngle + proportion * (endAngle - startAngle); };

    const auto fillRing = [&] (float from, float to, juce::Colour colour)
    {
        juce::Path segment;
        // The ring covers the outer 15% of the radius and the body ends at 78%. For a radius of 50
        // the ring runs from 42.5 to 50 and the body to 39, leaving a gap of 3.5.
        segment.addPieSegment (makeSquare (middle, radius), getAngle (from), getAngle (to), 0.85f);
        g.setColour (colour);
        g.fillPath (segment);
    };

    fillRing (0.0f, 1.0f, findStateBrightnessColour (slider, juce::Slider::trackColourId).darker (0.6f));

    // The value may lie on either side of the centre, so the ends are sorted: centre 0.5 and
    // position 0.3 fill from 0.3 to 0.5. When both are equal there is no arc to draw.
    if (! juce::approximatelyEqual (centre, position))
        fillRing (std::min (centre, position), std::max (centre, position),
                  findStateBrightnessColour (slider, juce::Slider::rotarySliderFillColourId));

    const auto bodyRadius = 0.78f * radius;
    drawKnobBody (g, makeSquare (middle, bodyRadius), slider);

    // A body radius of 39 puts the pointer 28.25 from the middle with a radius of about 5.24. Its
    // outer edge is then at about 33.5, inside the body.
    const auto pointerDistance = 0.75f * bodyRadius - 1.0f, pointerRadius = 1.0f + 0.15f * pointerDistance;
    const auto pointerCentre = middle.getPointOnCircumference (pointerDistance, getAngle (position));
    const auto pointer = makeSquare (pointerCentre, pointerRadius);
    const auto thumb = findStateBrightnessColour (slider, juce::Slider::thumbColourId);
    // Dark above and light below, the reverse of the body's shading, so the pointer looks like a
    // hollow in the dome.
    g.setGradientFill (shadeDown (pointer, thumb.darker (0.6f), thumb.brighter (0.6f)));
    g.fillEllipse (pointer);

    if (isAtCentre (slider, position))
    {
        g.setColour (findStateBrightnessColour (slider, centreMarkerColourId));
        g.fillEllipse (makeSquare (pointerCentre, pointerRadius / 2.0f));
    }

    if (showsValueText (slider))
    {
        const ValueText text (slider);
        // The text grows with the knob but stays at 12 or more: a diameter of 100 gives 19, one of
        // 50 gives 12. The number sits on the knob's middle and the unit one line lower.
        const auto fontHeight = std::max (12.0f, 0.19f * diameter);
        const auto line = juce::Rectangle<float> (0.73f * (float) width - 1.0f, fontHeight).withCentre (middle);

        g.setColour (findStateBrightnessColour (slider, juce::Label::textColourId));
        g.setFont (fontHeight);
        g.drawText (text.number, line, juce::Justification::centred, false);
        g.drawText (text.unit, line.translated (0.0f, 1.02f * fontHeight), juce::Justification::centred, false);
    }
}

void SamplePlayerLookAndFeel::drawLinearSliderBackground (juce::Graphics& g, int x, int y, int width, int height, float, float,
                                                          float, juce::Slider::SliderStyle style, juce::Slider& slider)
{
    // Whole-number division: a thumb radius of 10 gives 3, a track 6 pixels thick.
    // drawLinearSliderThumb divides in the same way, and both must change together or the bar will
    // no longer fit its track.
    const auto halfThickness = getSliderThumbRadius (slider) / 3;
    g.setColour (findStateColour (slider, juce::Slider::trackColourId));

    // The track reaches past both ends of the travel by half its thickness, so its round caps lie
    // outside the range. Styles other than the two plain straight ones fill the whole component.
    if (style == juce::Slider::LinearVertical)
        g.fillRoundedRectangle (juce::Rectangle<int> (x + width / 2 - halfThickness, y - halfThickness, 2 * halfThickness,
                                                      height + 2 * halfThickness).toFloat(),
                                (float) halfThickness);
    else if (style == juce::Slider::LinearHorizontal)
        g.fillRoundedRectangle (
            juce::Rectangle<int> (x - halfThickness, y + height / 2 - halfThickness, width + 2 * halfThickness, 2 * halfThickness)
                .toFloat(),
            (float) halfThickness);
    else
        g.fillRect (slider.getLocalBounds());
}

void SamplePlayerLookAndFeel::drawLinearSliderThumb (juce::Graphics& g, int x, int y, int width, int height, float sliderPos,
                                                     float minSliderPos, float maxSliderPos, juce::Slider::SliderStyle style,
                                                     juce::Slider& slider)
{
    if (style != juce::Slider::LinearVertical && style != juce::Slider::LinearHorizontal)
    {
        // Naming the JUCE class bypasses this override, which an unqualified call would enter
        // again without end.
        LookAndFeel_V3::drawLinearSliderThumb (g, x, y, width, height, sliderPos, minSliderPos, maxSliderPos, style, slider);
        return;
    }

    const auto radius = getSliderThumbRadius (slider);
    const auto halfThickness = (float) (radius / 3);
    const auto bar = getValueBar ({ x, y, width, height }, sliderPos, slider, radius / 3);

    g.setColour (findStateColour (slider, juce::Slider::rotarySliderFillColourId));
    // Lengthened only along the travel, to give the bar the same round caps as the track. The
    // thumb is painted afterwards and covers the bar where they overlap.
    g.fillRoundedRectangle (slider.isHorizontal() ? bar.expanded (halfThickness, 0.0f) : bar.expanded (0.0f, halfThickness),
                            halfThickness);

    const auto centre = getThumbCentre ({ x, y, width, height }, sliderPos, slider);
    const auto thumb = makeSquare (centre, (float) radius);
    const auto colour = findStateBrightnessColour (slider, juce::Slider::thumbColourId);
    g.setGradientFill (shadeDown (thumb, colour.brighter (0.4f), colour.darker (0.4f)));
    g.fillEllipse (thumb);

    if (isAtCentre (slider, slider.getValue()))
    {
        g.setColour (findStateBrightnessColour (slider, centreMarkerColourId));
        g.fillEllipse (makeSquare (centre, (float) (radius / 2)));
    }
}

//======================================================================================================================

void SamplePlayerLookAndFeel::drawGroupBox (juce::Graphics& g, juce::Rectangle<float> box, juce::Colour outline,
                                            const juce::GroupComponent& group)
{
    const auto& properties = group.getProperties();

    g.setColour (outline);
    // A group without this property yields an empty value, which converts to 0 and gives square
    // corners.
    g.fillRoundedRectangle (box, properties[WidgetProperties::roundRadius]);

    if (const auto* accent = properties.getVarPointer (WidgetProperties::accentColour))
    {
        // The text is read as hexadecimal with alpha first, so it needs all eight digits; with six
        // the alpha is 0 and the lines are invisible.
        const auto colour = juce::Colour::fromString (accent->toString());
        int y = 0;

        // Three one-pixel lines at y = 0, 1 and 2, stepping down from the accent's full brightness
        // to 60% of it.
        for (auto brightness : { 1.0f, 0.8f, 0.6f })
        {
            g.setColour (colour.withMultipliedBrightness (brightness));
            g.drawHorizontalLine (y++, box.getX(), box.getRight());
        }
    }
}

} // namespace fennik
