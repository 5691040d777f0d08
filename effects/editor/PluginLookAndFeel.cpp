/*
 * Draws the effects' controls on top of JUCE's LookAndFeel_V3, and holds the light and dark
 * instances. JUCE calls the overrides with a component's geometry and state; they take colours
 * from colour IDs, and the thumb and knob from the drawings handed to the constructor. Sliders can
 * adjust their look through the component properties read by growsFromCentre() and
 * getSliderThumbRadius(). The singleton at the end owns both instances and makes the dark one the
 * default, and two free helpers supply a contrasting colour and a gradient.
 */
#include "PluginLookAndFeel.h"

#include "TextFont.h"

namespace corvane
{

PluginLookAndFeel::PluginLookAndFeel (Drawings drawingsToUse)
    : drawings (drawingsToUse)
{
}

// Embedded typefaces come first; a font that isn't among them falls back to JUCE's normal lookup.
juce::Typeface::Ptr PluginLookAndFeel::getTypefaceForFont (const juce::Font& font)
{
    if (auto embedded = typefaces->find (font))
        return embedded;

    return LookAndFeel_V3::getTypefaceForFont (font);
}

//==============================================================================
void PluginLookAndFeel::drawButtonBackground (juce::Graphics& g, juce::Button& button, const juce::Colour& background,
                                              bool isMouseOver, bool isButtonDown)
{
    // Keyboard focus shows as stronger saturation and a disabled button as half the opacity.
    // Hovering and pressing then shift the result towards contrast, a press twice as far.
    auto colour = background.withMultipliedSaturation (button.hasKeyboardFocus (true) ? 1.3f : 1.0f)
                            .withMultipliedAlpha (button.isEnabled() ? 1.0f : 0.5f);

    if (isButtonDown || isMouseOver)
        colour = colour.contrasting (isButtonDown ? 0.2f : 0.1f);

    const auto width = (float) button.getWidth(), height = (float) button.getHeight();
    // Half a pixel inwards, the one-pixel outline falls on whole pixels and isn't clipped at the
    // edge.
    const auto outline = button.getLocalBounds().toFloat().reduced (0.5f);
    // A button of 100 by 24 gets min (20, 3.6) = 3.6, so wide buttons are governed by their
    // height.
    const auto cornerSize = juce::jmin (width * 0.2f, height * 0.15f);

    g.setColour (colour);
    g.fillRoundedRectangle (outline, cornerSize);
    // Based on the colour after all adjustments, so the outline stands out in every state.
    g.setColour (blackOrWhiteContrast (colour, 0.3f));
    g.drawRoundedRectangle (outline, cornerSize, 1.0f);
}

juce::Font PluginLookAndFeel::getPopupMenuFont()
{
    return getTextFont();
}

void PluginLookAndFeel::drawPopupMenuBackground (juce::Graphics& g, int width, int height)
{
    g.fillAll (findColour (juce::PopupMenu::backgroundColourId));
    g.setColour (findColour (lineColourId));
    g.drawRect (0, 0, width, height);
}

void PluginLookAndFeel::drawPopupMenuItem (juce::Graphics& g, const juce::Rectangle<int>& area, bool isSeparator, bool isActive,
                                           bool isHighlighted, bool isTicked, bool hasSubMenu, const juce::String& text,
                                           const juce::String& shortcutKeyText, const juce::Drawable* icon,
                                           const juce::Colour* textColour)
{
    if (isSeparator)
    {
        g.setColour (findColour (faintLineColourId));
        // A line one pixel high at half the item's height: for an item at y 40 that is 8 high, it
        // lies at 44.
        g.fillRect (area.reduced (1, 0).withY (area.getCentreY()).withHeight (1));
        return;
    }

    LookAndFeel_V3::drawPopupMenuItem (g, area, isSeparator, isActive, isHighlighted, isTicked, hasSubMenu, text,
                                       shortcutKeyText, icon, textColour);
}

juce::Font PluginLookAndFeel::getComboBoxFont (juce::ComboBox&)
{
    return getTextFont();
}

void PluginLookAndFeel::positionComboBoxText (juce::ComboBox& box, juce::Label& label)
{
    // The text may use the whole box, because drawComboBox() paints no arrow that would need room.
    label.setBounds (box.getLocalBounds());
    label.setFont (getComboBoxFont (box));

    // The pointer goes through to the box, which lights up under it
    label.setInterceptsMouseClicks (false, false);
}

void PluginLookAndFeel::drawComboBox (juce::Graphics& g, int width, int height, bool, int, int, int, int, juce::ComboBox& box)
{
    // The highlight below depends on the pointer, so the box has to repaint when the pointer
    // enters or leaves. Repeating the call on every paint only sets the same flag.
    box.setRepaintsOnMouseActivity (true);

    auto background = box.findColour (juce::ComboBox::backgroundColourId);

    if (box.isEnabled() && box.isMouseOver (true))
        background = background.overlaidWith (box.findColour (juce::ComboBox::buttonColourId).withMultipliedAlpha (0.3f));

    g.fillAll (background);
    g.setColour (box.findColour (juce::ComboBox::outlineColourId).withMultipliedAlpha (box.isEnabled() ? 1.0f : 0.35f));
    g.drawRect (0, 0, width, height);
}

//==============================================================================
static bool growsFromCentre (const juce::Slider& slider)
{
    // The presence of the property counts, not its value: one set to false still makes the bar
    // start in the middle.
    return slider.getProperties().contains ("fromCentre");
}

// The property is used as a radius, so the default of 12 gives a thumb 24 pixels wide. JUCE's
// slider layout asks for this too and keeps that much room at the ends of the track.
int PluginLookAndFeel::getSliderThumbRadius (juce::Slider& slider)
{
    return slider.getProperties().getWithDefault ("thumbSize", 12);
}

void PluginLookAndFeel::drawLinearSlider (juce::Graphics& g, int x, int y, int width, int height, float position,
                                          float minPosition, float maxPosition, juce::Slider::SliderStyle style,
                                          juce::Slider& slider)
{
    drawLinearSliderBackground (g, x, y, width, height, position, minPosition, maxPosition, style, slider);
    drawLinearSliderThumb (g, x, y, width, height, position, minPosition, maxPosition, style, slider);
}

void PluginLookAndFeel::drawLinearSliderBackground (juce::Graphics& g, int x, int y, int width, int height, float position,
                                                    float minPosition, float maxPosition, juce::Slider::SliderStyle style,
                                                    juce::Slider& slider)
{
    // JUCE passes positions as pixel coordinates in the same space as x and y, not as slider
    // values.
    const auto pixel = (int) position, first = (int) minPosition, last = (int) maxPosition;
    juce::Rectangle<int> track, bar;

    switch (style)
    {
        case juce::Slider::LinearHorizontal:
        {
            // With x 10, width 200 and the thumb at 60, a bar from the centre covers 60 to 110,
            // and one from the left 10 to 60. Taking the smaller end as the left edge makes it
            // work on both sides of the centre.
            const auto start = growsFromCentre (slider) ? x + width / 2 : x;
            track = { x, y + height / 2 - 1, width, 2 };
            bar = track.withX (juce::jmin (start, pixel)).withWidth (std::abs (pixel - start));
            break;
        }

        case juce::Slider::TwoValueHorizontal:
            track = { x, y + height / 2 - 1, width, 2 };
            bar = track.withX (first).withWidth (last - first);
            break;

        case juce::Slider::LinearVertical:
            track = { x + width / 2 - 1, y, 2, height };
            // y grows downwards and larger values lie higher, so the bar reaches from the thumb to
            // the bottom; withTop() keeps the bottom edge where it is.
            bar = track.withTop (pixel);
            break;

        case juce::Slider::LinearBarVertical:
            track = { x + width / 4 - 1, y, 4, height };
            // The maximum is the upper end here: with first at 90 and last at 40, the bar covers y
            // from 40 to 90.
            bar = track.withY (last).withHeight (first - last);
            break;

        default:
            // Other styles get no track and no bar.
            return;
    }

    g.setColour (slider.findColour (juce::Slider::trackColourId));
    g.fillRect (track);
    g.setColour (slider.findColour (accentColourId).withMultipliedAlpha (slider.isEnabled() ? 1.0f : 0.5f));
    g.fillRect (bar);
}

void PluginLookAndFeel::drawLinearSliderThumb (juce::Graphics& g, int x, int y, int width, int height, float position,
                                               float minPosition, float maxPosition, juce::Slider::SliderStyle style,
                                               juce::Slider& slider)
{
    const auto radius = (float) getSliderThumbRadius (slider);
    const auto middle = juce::Rectangle<int> (x, y, width, height).toFloat().getCentre();

    const auto drawThumb = [&] (juce::Point<float> centre)
    {
        // The drawing is fitted into a square around the centre with its proportions kept,
        // whatever size the artwork has.
        drawings.sliderThumb->drawWithin (g, juce::Rectangle<float> (radius * 2.0f, radius * 2.0f).withCentre (centre),
                                          juce::RectanglePlacement::centred, slider.isEnabled() ? 1.0f : 0.5f);
    };

    if (style == juce::Slider::TwoValueHorizontal)
    {
        drawThumb ({ minPosition, middle.y });
        drawThumb ({ maxPosition, middle.y });
    }
    else if (style == juce::Slider::LinearVertical)
    {
        drawThumb ({ middle.x, position });
    }
    else
    {
        drawThumb ({ position, middle.y });
    }
}

// Draws the knob turned to the value and a ring around it. Angles are in radians, clockwise from
// twelve o'clock: with a range from 1.2 pi to 2.8 pi, a proportion of 0.5 gives 2 pi, straight up.
void PluginLookAndFeel::drawRotarySlider (juce::Graphics& g, int x, int y, int width, int height, float proportion,
                                          float startAngle, float endAngle, juce::Slider& slider)
{
    constexpr auto ringThickness = 3.0f;
    constexpr auto knobInset = 7;

    const juce::Rectangle<int> area (x, y, width, height);
    const auto angle = startAngle + proportion * (endAngle - startAngle);
    const auto isEnabled = slider.isEnabled(), isLit = isEnabled && slider.isMouseOverOrDragging();

    const auto knobArea = area.reduced (knobInset).toFloat();

    // A slider of 14 pixels or less in either direction leaves no room inside the inset, and
    // nothing to fit the drawing to.
    if (! knobArea.isEmpty())
    {
        // The drawing is fitted first and then turned around the centre of its area. At an angle
        // of 0 it appears just as it was drawn.
        const auto fitted = juce::RectanglePlacement (juce::RectanglePlacement::centred)
                                .getTransformToFit (drawings.knob->getDrawableBounds(), knobArea);
        drawings.knob->draw (g, isEnabled ? 1.0f : 0.3f,
                             fitted.rotated (angle, knobArea.getCentreX(), knobArea.getCentreY()));
    }

    // For 60 by 50 this gives 25 - 2 = 23. The arcs' inner edge then lies at 20 / 23 of the
    // radius, which makes the ring 3 pixels thick.
    const auto radius = (float) juce::jmin (width / 2, height / 2) - 2.0f;
    const auto ring = juce::Rectangle<float> (radius * 2.0f, radius * 2.0f).withCentre (area.toFloat().getCentre());

    const auto drawArc = [&] (int colourId, float idleAlpha, float from, float to)
    {
        juce::Path arc;
        arc.addPieSegment (ring, from, to, (radius - ringThickness) / radius);
        g.setColour (slider.findColour (colourId).withMultipliedAlpha (isLit ? 1.0f : isEnabled ? idleAlpha : 0.4f));
        g.fillPath (arc);
    };

    drawArc (juce::Slider::trackColourId, 0.9f, angle, endAngle);
    // Drawn after the track because the two can overlap: a slider that grows from the centre and
    // stands at a quarter fills from 1.6 pi to 2 pi, where the track already lies.
    drawArc (juce::Slider::rotarySliderFillColourId, 0.8f,
             growsFromCentre (slider) ? (startAngle + endAngle) * 0.5f : startAngle, angle);
}

// The caller takes ownership of the button, as JUCE expects from this factory method.
juce::Button* PluginLookAndFeel::createSliderButton (juce::Slider& slider, bool isIncrement)
{
    juce::Path triangle;
    triangle.addTriangle (0.0f, 0.9f, 0.5f, 0.0f, 1.0f, 0.9f);

    // Mirrors y to 1 - y, so the tip moves from the top edge to the bottom one.
    if (! isIncrement)
        triangle.applyTransform (juce::AffineTransform::verticalFlip (1.0f));

    juce::DrawablePath arrow;
    arrow.setPath (triangle);
    arrow.setFill (slider.findColour (juce::TextButton::textColourOffId));

    auto button = std::make_unique<juce::DrawableButton> (juce::String(), juce::DrawableButton::ImageOnButtonBackground);
    button->setEdgeIndent (5);
    // The button makes its own copy of the drawable, so the local one may go.
    button->setImages (&arrow);
    return button.release();
}

juce::Label* PluginLookAndFeel::createSliderTextBox (juce::Slider& slider)
{
    auto label = std::make_unique<juce::Label>();
    label->setFont (juce::Font (14.0f));
    label->setJustificationType (juce::Justification::centred);
    // Editing starts with a double click, and losing the focus keeps what was typed.
    label->setEditable (false, true, false);
    // The colour is looked up once, when the box is made.
    label->setColour (juce::Label::textColourId, slider.findColour (accentColourId));
    return label.release();
}

//==============================================================================
void PluginLookAndFeel::drawGroupComponentOutline (juce::Graphics& g, int width, int height, const juce::String& text,
                                                   const juce::Justification& position, juce::GroupComponent& group)
{
    const auto alpha = group.isEnabled() ? 1.0f : 0.5f;

    g.setColour (group.findColour (juce::GroupComponent::outlineColourId).withMultipliedAlpha (alpha));
    // The group's outline colour fills the whole panel; no separate border is drawn.
    g.fillRoundedRectangle (0.0f, 0.0f, (float) width, (float) height, 10.0f);

    if (text.isEmpty())
        return;

    constexpr auto titleHeight = 16, indent = 12, top = 3;
    // For a group 200 wide this is 176 by 16 pixels at (12, 3).
    const auto titleArea = juce::Rectangle<int> (width, titleHeight).withY (top).reduced (indent, 0);

    g.setColour (group.findColour (juce::GroupComponent::textColourId).withMultipliedAlpha (alpha));
    g.setFont ((float) titleHeight);
    // Slants the title like italics by moving each point left by a quarter of its y, here between
    // 0.75 and 4.75 pixels, which the indent absorbs. The transform stays on the context, so the
    // title has to be drawn last.
    g.addTransform (juce::AffineTransform::shear (-0.25f, 0.0f));
    g.drawText (text, titleArea, position.getOnlyHorizontalFlags() | juce::Justification::verticallyCentred, true);
}

//==============================================================================
JUCE_IMPLEMENT_SINGLETON (PluginLookAndFeelInstances)

PluginLookAndFeelInstances::PluginLookAndFeelInstances()
{
    // Whatever was looked up before came from the system
    juce::Typeface::clearTypefaceCache();
    // Components without a look and feel of their own or from a parent now use the dark one.
    juce::LookAndFeel::setDefaultLookAndFeel (&dark);
}

PluginLookAndFeelInstances::~PluginLookAndFeelInstances()
{
    // Clears the pointer that getInstance() hands out, so that it doesn't outlive the object.
    clearSingletonInstance();
}

// The first call creates both instances. The parameter has the same name as the member, which is
// why the member is reached through instances.
PluginLookAndFeel& PluginLookAndFeelInstances::getLookAndFeel (bool dark)
{
    auto& instances = *getInstance();

    if (dark)
        return instances.dark;

    return instances.light;
}

//==============================================================================
juce::Colour blackOrWhiteContrast (juce::Colour colour, float alpha)
{
    // Black goes on bright colours and white on the rest. The given alpha replaces that of the
    // result, and the alpha of the colour passed in isn't carried over.
    return (colour.getPerceivedBrightness() >= 0.6f ? juce::Colours::black : juce::Colours::white).withAlpha (alpha);
}

void fillVerticalGradient (juce::Graphics& g, juce::Colour top, juce::Colour bottom, juce::Rectangle<int> area)
{
    // The colours are anchored to the area's own edges, so the full gradient shows wherever the
    // area lies.
    g.setGradientFill (juce::ColourGradient::vertical (top, (float) area.getY(), bottom, (float) area.getBottom()));
    g.fillRect (area);
}

} // namespace corvane
