/*
 * Gives the instrument's controls a dark look with an orange accent: the palette goes to the base
 * class, and the methods here paint buttons, knobs, linear sliders and group boxes. Colours that
 * depend on a control's state are fetched through helpers such as findStateColour, so the methods
 * mostly work out geometry. Knobs and linear sliders share one kind of thumb, a dot with a thick
 * border inside a thin black circle, whose inside changes colour at the centre value.
 */
#include "AurikLookAndFeel.h"

#include <cmath>

namespace fennik
{

// makePalette runs before the base class is constructed, so it can't rely on anything stored in
// this object. The colours set in the body come afterwards and replace what the base may have set
// for the same ids.
AurikLookAndFeel::AurikLookAndFeel() : InstrumentLookAndFeel (makePalette(), true)
{
    setColour (juce::Slider::textBoxOutlineColourId, juce::Colours::white.withAlpha (0.3f));
    setColour (juce::Slider::textBoxTextColourId, findColour (juce::Label::textColourId));
    dressDialogs();
}

/** For what JUCE shows in windows of its own. */
void AurikLookAndFeel::dressDialogs()
{
    const juce::Colour back (0xff222224), field (0xff151518), text (0xffe8e8ea), quiet (0xffa9a9ab);

    setColours ({
        { juce::ResizableWindow::backgroundColourId, back },
        { juce::AlertWindow::backgroundColourId, back },
        { juce::AlertWindow::textColourId, text },
        { juce::AlertWindow::outlineColourId, quiet.withAlpha (0.5f) },
        { juce::FileChooserDialogBox::titleTextColourId, text },
        { juce::FileBrowserComponent::currentPathBoxBackgroundColourId, field },
        { juce::FileBrowserComponent::currentPathBoxTextColourId, text },
        { juce::FileBrowserComponent::currentPathBoxArrowColourId, quiet },
        { juce::FileBrowserComponent::filenameBoxBackgroundColourId, field },
        { juce::FileBrowserComponent::filenameBoxTextColourId, text },
        { juce::DirectoryContentsDisplayComponent::textColourId, text },
        { juce::ComboBox::backgroundColourId, field },
        { juce::ComboBox::textColourId, text },
        { juce::ComboBox::arrowColourId, quiet },
        { juce::TextButton::textColourOffId, text },
    });
}

/** JUCE's dialogs make a text field that nobody can give a colour, and no outline shows where it is. */
void AurikLookAndFeel::fillTextEditorBackground (juce::Graphics& g, int width, int height, juce::TextEditor& editor)
{
    // Only a field placed directly in the alert window counts; editors elsewhere keep the usual
    // background.
    if (dynamic_cast<juce::AlertWindow*> (editor.getParentComponent()) != nullptr)
        g.fillAll (findColour (juce::FileBrowserComponent::filenameBoxBackgroundColourId));
    else
        InstrumentLookAndFeel::fillTextEditorBackground (g, width, height, editor);
}

// Some entries are derived from others, so control, accent and light have to be set before the
// button colours that read them. The button is the control's grey at half its brightness, with the
// same alpha.
InstrumentLookAndFeel::Palette AurikLookAndFeel::makePalette()
{
    Palette p;
    p.dark = juce::Colour (0xff020202);
    p.light = juce::Colour (0xffa9a9ab);
    p.edge = juce::Colour (0x80ffffff);
    p.accent = juce::Colour (0xfff39c12);
    p.control = juce::Colour (0xef5f5f5f);
    p.button = p.control.withMultipliedBrightness (0.5f);
    p.buttonOn = p.accent;
    p.buttonText = p.light;
    p.buttonOnText = juce::Colours::black;
    p.thumb = juce::Colours::white;
    return p;
}

void AurikLookAndFeel::drawButtonBackground (juce::Graphics& g, juce::Button& button, const juce::Colour& background, bool, bool)
{
    const auto bounds = button.getLocalBounds().toFloat();
    // The smaller of the two keeps corners modest in either shape: a button of 80 by 24 gets min
    // (16, 3.6) = 3.6, a narrow one of 10 by 40 gets min (2, 6) = 2.
    const auto cornerSize = std::min (0.2f * bounds.getWidth(), 0.15f * bounds.getHeight());
    const auto outlineWidth = getButtonOutlineWidth (button);

    g.setColour (getButtonColour (button, background));
    g.fillRoundedRectangle (bounds, cornerSize);

    g.setColour (getButtonOutlineColour (button, juce::Colours::white.withAlpha (0.1f)));
    // A line is drawn half to each side of its path, so the path moves inwards by half the width
    // and the outline isn't cut off at the button's edge.
    g.drawRoundedRectangle (bounds.reduced (outlineWidth / 2.0f), cornerSize, outlineWidth);
}

void AurikLookAndFeel::drawButtonLabel (juce::Graphics& g, const juce::Button& button, juce::Colour colour,
                                        juce::Rectangle<int> area)
{
    g.setColour (applyEnabledAlpha (button, colour));
    g.drawFittedText (button.getButtonText(), area, juce::Justification::centred, 2);
}

//======================================================================================================================

void AurikLookAndFeel::drawRotarySlider (juce::Graphics& g, int x, int y, int width, int height, float position, float startAngle,
                                         float endAngle, juce::Slider& slider)
{
    constexpr float innerProportion = 0.78f;

    const auto halfWidth = (float) width / 2.0f;
    // The knob is a circle as wide as the area and placed at its top; any height beyond the width
    // stays free below.
    const juce::Point<float> middle ((float) x + halfWidth, (float) y + halfWidth);
    const auto radius = 0.88f * halfWidth;
    const auto ring = juce::Rectangle<float> (2.0f * radius, 2.0f * radius).withCentre (middle);
    const auto centre = getCentre (slider);
    // Turns a proportion of the range into an angle, 0 at startAngle and 1 at endAngle.
    const auto getAngle = [&] (float proportion) { return startAngle + proportion * (endAngle - startAngle); };

    const auto fillRing = [&] (float from, float to, int colourId)
    {
        juce::Path segment;
        segment.addPieSegment (ring, getAngle (from), getAngle (to), innerProportion);
        g.setColour (findStateColour (slider, colourId));
        g.fillPath (segment);
    };

    fillRing (0.0f, 1.0f, juce::Slider::trackColourId);

    // The filled part runs from the centre value to the position, on whichever side that is:
    // centre 0.5 and position 0.3 fill 0.3 to 0.5. At the centre there is nothing to fill.
    if (! juce::approximatelyEqual (centre, position))
        fillRing (std::min (centre, position), std::max (centre, position), juce::Slider::rotarySliderFillColourId);

    // The dot sits on the ring, as wide as it with its border
    const auto ringThickness = radius * (1.0f - innerProportion);
    // With the area 100 wide, the radius is 44 and the ring 9.68 thick. The dot's radius is 7.74,
    // and half of its border adds 1.94, which brings it to 9.68 again, just where the black circle
    // runs.
    const auto dotRadius = 0.8f * ringThickness;
    // Close to the middle of the ring, and far enough in for the dot to stay inside the area: at a
    // width of 100 its centre is 39.32 from the middle and its outer edge 39.32 + 9.68 = 49, of
    // the 50 there are.
    const auto dotDistance = radius - innerProportion * (halfWidth - radius);
    const auto dotCentre = middle.getPointOnCircumference (dotDistance, getAngle (position));
    const auto dot = juce::Rectangle<float> (2.0f * dotRadius, 2.0f * dotRadius).withCentre (dotCentre);
    const auto thumb = findStateBrightnessColour (slider, juce::Slider::thumbColourId);

    g.setColour (isAtCentre (slider, position) ? findStateBrightnessColour (slider, centreMarkerColourId) : thumb);
    g.fillEllipse (dot);
    g.setColour (thumb);
    g.drawEllipse (dot, dotRadius / 2.0f);

    g.setColour (applyEnabledAlpha (slider, juce::Colours::black));
    g.drawEllipse (juce::Rectangle<float> (2.0f * ringThickness, 2.0f * ringThickness).withCentre (dotCentre), 1.0f);

    if (showsValueText (slider))
        drawKnobText (g, juce::Rectangle<int> (x, y, width, height).toFloat(), slider);
}

// Places the number across the middle of the knob and the unit below it. Heights are measured from
// the top by the shorter side, so in an area higher than wide the text stays with the circle.
void AurikLookAndFeel::drawKnobText (juce::Graphics& g, juce::Rectangle<float> area, juce::Slider& slider) const
{
    const ValueText text (slider);
    const auto size = std::min (area.getWidth(), area.getHeight());
    // The text grows with the knob but doesn't get smaller than textHeight. At a size of 100 it
    // would be 23 high, if textHeight is no more than that; the number then starts at 38.5, and
    // the unit has the space from 60 to 100.
    const auto fontHeight = std::max (textHeight, 0.23f * size);

    g.setColour (findStateBrightnessColour (slider, juce::Label::textColourId));
    g.setFont (fontHeight);
    g.drawText (
        text.number,
        area.reduced (0.1f * area.getWidth(), 0.0f).withTrimmedTop ((size - fontHeight) / 2.0f).withHeight (fontHeight),
        juce::Justification::centred, false);
    g.drawText (text.unit, area.withTrimmedTop (0.6f * size).withHeight (0.4f * size), juce::Justification::centred, false);
}

void AurikLookAndFeel::drawLinearSliderBackground (juce::Graphics& g, int x, int y, int width, int height, float, float, float,
                                                   juce::Slider::SliderStyle style, juce::Slider& slider)
{
    // Cut to whole pixels, which keeps the track's edges sharp: a thumb radius of 10 gives 6, and
    // so a track 12 thick. drawLinearSliderThumb uses the same factor for the bar, and the two
    // have to change together.
    const auto halfThickness = (int) (0.6f * (float) getSliderThumbRadius (slider));
    // Styles other than the two plain linear ones fill the whole slider.
    auto track = slider.getLocalBounds();

    if (style == juce::Slider::LinearVertical)
        track = { x + width / 2 - halfThickness, y, 2 * halfThickness, height };
    else if (style == juce::Slider::LinearHorizontal)
        track = { x, y + height / 2 - halfThickness, width, 2 * halfThickness };

    g.setColour (findStateColour (slider, juce::Slider::trackColourId));
    g.fillRect (track);
}

void AurikLookAndFeel::drawLinearSliderThumb (juce::Graphics& g, int x, int y, int width, int height, float sliderPos,
                                              float minSliderPos, float maxSliderPos, juce::Slider::SliderStyle style,
                                              juce::Slider& slider)
{
    // Sliders with several thumbs and bars have no single dot, so JUCE's own drawing takes over
    // for them.
    if (style != juce::Slider::LinearVertical && style != juce::Slider::LinearHorizontal)
    {
        LookAndFeel_V3::drawLinearSliderThumb (g, x, y, width, height, sliderPos, minSliderPos, maxSliderPos, style, slider);
        return;
    }

    const auto radius = getSliderThumbRadius (slider);

    g.setColour (findStateColour (slider, juce::Slider::rotarySliderFillColourId));
    g.fillRect (getValueBar ({ x, y, width, height }, sliderPos, slider, (int) (0.6f * (float) radius)));

    const auto centre = getThumbCentre ({ x, y, width, height }, sliderPos, slider);
    // A radius of 10 gives a dot of 7, whose border reaches out to 8.75, inside the black circle
    // at 10.
    const auto dotRadius = std::trunc (0.75f * (float) radius);
    const auto dot = juce::Rectangle<float> (2.0f * dotRadius, 2.0f * dotRadius).withCentre (centre);
    const auto thumb = findStateBrightnessColour (slider, juce::Slider::thumbColourId);

    g.setColour (isAtCentre (slider, slider.getValue()) ? findStateBrightnessColour (slider, centreMarkerColourId) : thumb);
    g.fillEllipse (dot);
    g.setColour (thumb);
    g.drawEllipse (dot, dotRadius / 2.0f);

    g.setColour (applyEnabledAlpha (slider, juce::Colours::black));
    g.drawEllipse (juce::Rectangle<int> (2 * radius, 2 * radius).toFloat().withCentre (centre), 1.0f);
}

//======================================================================================================================

void AurikLookAndFeel::drawGroupBox (juce::Graphics& g, juce::Rectangle<float> box, juce::Colour outline,
                                     const juce::GroupComponent&)
{
    constexpr float cornerSize = 8.0f;

    // Lit from far above: the light fades, and from 0.7 of its way a shadow falls on all but the edge
    const juce::Point<float> light (box.getCentreX(), -500.0f), shadow (box.getCentreX(), 80.0f);
    const auto getLight = [&] (double way) { return outline.withMultipliedAlpha (1.0f - 0.6f * (float) way); };
    // Black from 0.7 on, rising to an alpha of 0.6 at the end, where the light has 0.4 of its own
    // alpha left. Before 0.7, the maximum keeps the alpha from going below 0.
    const auto getShadow = [] (double way) { return juce::Colours::black.withAlpha (2.0f * (float) std::max (0.0, way - 0.7)); };

    // Large boxes take most of a page's painting: their insides are filled once, with light and shadow mixed beforehand
    juce::ColourGradient inside (outline, light, getLight (1.0).overlaidWith (getShadow (1.0)), shadow, true);

    // The mixture of light and shadow doesn't change evenly, and it bends at 0.7 where the shadow
    // sets in. A gradient blends straight from one colour to the next, so these steps in between
    // keep it close to the true mixture.
    for (auto way : { 0.7, 0.75, 0.8, 0.85, 0.9, 0.95 })
        inside.addColour (way, getLight (way).overlaidWith (getShadow (way)));

    g.setGradientFill (inside);
    g.fillRoundedRectangle (box.reduced (1.0f), cornerSize);

    juce::Path edge;
    // With the even-odd rule the inner rectangle cuts a hole into the outer one, which leaves an
    // edge one pixel wide around the part already filled. Otherwise the whole box would be painted
    // over.
    edge.setUsingNonZeroWinding (false);
    edge.addRoundedRectangle (box, cornerSize);
    edge.addRoundedRectangle (box.reduced (1.0f), cornerSize);
    // The light alone fades evenly, so two colours are enough here.
    g.setGradientFill ({ outline, light, getLight (1.0), shadow, true });
    g.fillPath (edge);
}

} // namespace fennik
