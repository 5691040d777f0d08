/*
 * Gives JUCE's standard widgets their colours, fonts and shapes from one palette, as the common
 * ground for more specific looks. The constructor fills the colour table and loads the embedded
 * typefaces, and the drawing methods then look colours up through the component, so a widget's own
 * colour wins over the table. How a control responds to the mouse or to being disabled is worked
 * out in a few shared helpers that change alpha or brightness. Widgets pass further wishes, such
 * as a font or a centre value, as component properties. Typefaces and the component that sets the
 * scale of menus are kept between calls.
 */
#include "InstrumentLookAndFeel.h"

#include "InstrumentFonts.h"
#include "MyLabel.h"
#include "instrument/widgets/WidgetProperties.h"
#include "instrument/widgets/controls/LEDComponent.h"
#include "instrument/widgets/controls/PSlider.h"
#include "instrument/widgets/controls/PictureButton.h"
#include "platform/text/ClearTypeface.h"

#include <cmath>

namespace fennik
{

namespace
{

/** Black or white, whichever can be read on the colour. */
juce::Colour getContrast (juce::Colour colour, float alpha)
{
    // The limit is on perceived brightness, so a strong yellow counts as light and gets black,
    // while a blue of the same strength gets white.
    return (colour.getPerceivedBrightness() >= 0.6f ? juce::Colours::black : juce::Colours::white).withAlpha (alpha);
}

// The corners are in units of the caller's choice. Most callers fit the path to its place with a
// transform.
juce::Path makeTriangle (juce::Point<float> a, juce::Point<float> b, juce::Point<float> c)
{
    juce::Path path;
    path.addTriangle (a, b, c);
    return path;
}

} // namespace

// The second argument only decides whether three more typefaces are loaded. The bubbles have no
// colour of their own in the palette and use a darker shade of its dark one.
InstrumentLookAndFeel::InstrumentLookAndFeel (const Palette& palette, bool hasDisplayFaces)
{
    setControlColours (palette);
    setTextColours (palette);
    setListColours (palette);
    setBubbleColours (palette.dark.darker (0.4f));
    loadTypefaces (hasDisplayFaces);
}

void InstrumentLookAndFeel::setColours (std::initializer_list<std::pair<int, juce::Colour>> table)
{
    // Rows are applied in order, so if an id is listed twice, the later row wins.
    for (const auto& [id, colour] : table)
        setColour (id, colour);
}

void InstrumentLookAndFeel::setControlColours (const Palette& palette)
{
    // Lines and fills of the LEDs start out in the same light grey, a brightness of 0.75.
    const auto led = juce::Colours::white.withMultipliedBrightness (0.75f);

    setColours ({
        { juce::TextButton::buttonColourId, palette.button },
        { juce::TextButton::buttonOnColourId, palette.buttonOn },
        { juce::TextButton::textColourOffId, palette.buttonText },
        { juce::TextButton::textColourOnId, palette.buttonOnText },

        { juce::ToggleButton::textColourId, palette.light },
        { juce::ToggleButton::tickColourId, palette.accent },

        { juce::Slider::backgroundColourId, palette.control },
        { juce::Slider::rotarySliderFillColourId, palette.accent },
        { juce::Slider::trackColourId, palette.control },
        { juce::Slider::thumbColourId, palette.thumb },
        { centreMarkerColourId, juce::Colours::black },

        { LEDComponent::lineColourId, led },
        { LEDComponent::fillColourId, led },

        { juce::ComboBox::backgroundColourId, palette.button },
        { juce::ComboBox::outlineColourId, getContrast (palette.button, 0.3f) },
        { juce::ComboBox::textColourId, palette.light },
        { juce::ComboBox::arrowColourId, juce::Colours::white.withAlpha (0.75f) },

        { juce::GroupComponent::outlineColourId, palette.edge },
        { juce::GroupComponent::textColourId, palette.light },
    });
}

void InstrumentLookAndFeel::setTextColours (const Palette& palette)
{
    // The outline while editing is a copy of what the look holds for the normal outline at this
    // moment. A look that sets Label::outlineColourId later has to set this one too if they are to
    // stay the same.
    setColours ({
        { juce::Label::textColourId, palette.light },
        { juce::Label::backgroundWhenEditingColourId, palette.field },
        { juce::Label::textWhenEditingColourId, palette.light },
        { juce::Label::outlineWhenEditingColourId, findColour (juce::Label::outlineColourId) },

        { juce::TextEditor::backgroundColourId, palette.field },
        { juce::TextEditor::textColourId, palette.light },
        { juce::TextEditor::highlightColourId, palette.accent },
        { juce::TextEditor::highlightedTextColourId, juce::Colours::black },
        { juce::CaretComponent::caretColourId, palette.light },
    });
}

void InstrumentLookAndFeel::setListColours (const Palette& palette)
{
    // Fixed and not taken from the palette. Lists, trees and the lines of table headers share it.
    const juce::Colour list (0xff151518);

    setColours ({
        { juce::PopupMenu::textColourId, palette.buttonText },
        { juce::PopupMenu::headerTextColourId, palette.buttonText },
        { juce::PopupMenu::backgroundColourId, palette.button },
        { juce::PopupMenu::highlightedBackgroundColourId, palette.buttonOn },
        { juce::PopupMenu::highlightedTextColourId, palette.buttonOnText },

        { juce::ScrollBar::thumbColourId, juce::Colour (0xff414042) },
        { juce::ListBox::backgroundColourId, list },
        { juce::ListBox::textColourId, palette.light },
        { juce::TreeView::backgroundColourId, list },
        { juce::TreeView::selectedItemBackgroundColourId, palette.buttonOn },
        { juce::DirectoryContentsDisplayComponent::textColourId, palette.light },
        { juce::DirectoryContentsDisplayComponent::highlightColourId, palette.buttonOn },
        { juce::TableHeaderComponent::backgroundColourId, palette.button },
        { juce::TableHeaderComponent::textColourId, palette.light },
        { juce::TableHeaderComponent::outlineColourId, list },
    });
}

void InstrumentLookAndFeel::setBubbleColours (juce::Colour bubble)
{
    // Outline and text are derived from the bubble, so a new bubble colour needs no others to go
    // with it. A dark one gets a white outline at 0.2 and white text at 0.75, a light one gets
    // black for both.
    setColours ({
        { juce::BubbleComponent::backgroundColourId, bubble },
        { juce::BubbleComponent::outlineColourId, getContrast (bubble, 0.2f) },
        { juce::TooltipWindow::backgroundColourId, bubble },
        { juce::TooltipWindow::outlineColourId, getContrast (bubble, 0.2f) },
        { juce::TooltipWindow::textColourId, getContrast (bubble, 0.75f) },
    });
}

void InstrumentLookAndFeel::loadTypefaces (bool hasDisplayFaces)
{
    // What was found through the look before this one has to be looked up again
    juce::Typeface::clearTypefaceCache();

    const auto load = [this] (const EmbeddedFile& file)
    {
        // The list holds the faces for as long as the look exists, and getTypefaceForFont hands
        // out the same objects again and again.
        typefaces.emplace_back (new corvane::ClearTypeface (file.data, (size_t) file.size));
    };

    // The order matters twice. The first face becomes the default, and within a family the first
    // one stands in for styles that aren't there, which is why Regular comes before Bold and
    // Light.
    load (InstrumentFonts::Numans_Regular_ttf);
    load (InstrumentFonts::BarlowCondensed_Medium_ttf);
    load (InstrumentFonts::TitilliumWeb_Regular_ttf);
    load (InstrumentFonts::TitilliumWeb_Bold_ttf);
    load (InstrumentFonts::TitilliumWeb_Light_ttf);

    if (hasDisplayFaces)
    {
        load (InstrumentFonts::DaysOne_Regular_ttf);
        load (InstrumentFonts::OpenSans_Semibold_ttf);
        load (InstrumentFonts::Poppins_Regular_ttf);
    }

    defaultTypeface = typefaces.front();
}

bool InstrumentLookAndFeel::setDefaultTypeface (const juce::String& name)
{
    // Takes the first face of that name, so of a family with several styles it is the one loaded
    // first. An unknown name returns false and leaves the default as it was.
    for (auto& face : typefaces)
    {
        if (face->getName() == name)
        {
            defaultTypeface = face;
            // JUCE keeps the faces it has looked up. Without clearing them, text that was already
            // shown would go on using the old default.
            juce::Typeface::clearTypefaceCache();
            return true;
        }
    }

    return false;
}

juce::Typeface::Ptr InstrumentLookAndFeel::getTypefaceForFont (const juce::Font& font)
{
    const auto name = font.getTypefaceName();

    // Text that names no typeface ends up here and gets the default face, whatever style it asks
    // for.
    if (name == juce::Font::getDefaultSansSerifFontName() && defaultTypeface != nullptr)
        return defaultTypeface;

    const juce::String light ("Light");
    // Only three styles are told apart: Light by its name, then Bold by the flag, and everything
    // else counts as Regular. An italic font thus gets the Regular face.
    const auto style = font.getTypefaceStyle() == light ? light : juce::String (font.isBold() ? "Bold" : "Regular");
    juce::Typeface::Ptr match;

    for (auto& face : typefaces)
        if (face->getName() == name && (match == nullptr || face->getStyle() == style))
            match = face;

    // Names that aren't among the embedded faces are left to JUCE, which looks for them in the
    // system.
    return match != nullptr ? match : LookAndFeel_V3::getTypefaceForFont (font);
}

//======================================================================================================================

juce::Colour InstrumentLookAndFeel::findStateColour (const juce::Component& component, int colourId) const
{
    return applyStateAlpha (component, component.findColour (colourId));
}

// For colours that don't come from the component's table, such as one passed in by the caller.
// findStateColour does the same with a colour id.
juce::Colour InstrumentLookAndFeel::applyStateAlpha (const juce::Component& component, juce::Colour colour) const
{
    return colour.withMultipliedAlpha (getStateAlpha (component));
}

float InstrumentLookAndFeel::getStateAlpha (const juce::Component& component)
{
    // A button comes up as soon as the mouse leaves it, and isn't painted again when that is released elsewhere.
    const auto* button = dynamic_cast<const juce::Button*> (&component);
    const auto isDown = button != nullptr ? button->isDown() : component.isMouseButtonDown();
    const auto isOver = button != nullptr ? button->isOver() : component.isMouseOver();
    // The cases go from strongest to weakest: disabled, pressed, under the mouse, at rest. The
    // colour's own alpha is reached only when pressed. At rest it is multiplied by 0.8, which
    // leaves room to light up, so an alpha of 0.5 shows as 0.4.
    return ! component.isEnabled() ? 0.5f : isDown ? 1.0f : isOver ? 0.9f : 0.8f;
}

juce::Colour InstrumentLookAndFeel::findStateBrightnessColour (const juce::Component& component, int colourId) const
{
    return applyStateBrightness (component, component.findColour (colourId));
}

// The counterpart of applyStateAlpha for parts that must stay solid: only the brightness changes,
// so nothing behind them shines through.
juce::Colour InstrumentLookAndFeel::applyStateBrightness (const juce::Component& component, juce::Colour colour) const
{
    return colour.withMultipliedBrightness (! component.isEnabled()           ? 0.5f
                                            : component.isMouseButtonDown() ? 1.2f
                                            : component.isMouseOver()       ? 1.1f
                                                                            : 1.0f);
}

juce::Colour InstrumentLookAndFeel::findEnabledColour (const juce::Component& component, int colourId) const
{
    return applyEnabledAlpha (component, component.findColour (colourId));
}

// For parts that don't respond to the mouse, such as group boxes and their titles.
juce::Colour InstrumentLookAndFeel::applyEnabledAlpha (const juce::Component& component, juce::Colour colour) const
{
    return component.isEnabled() ? colour : colour.withMultipliedAlpha (0.5f);
}

juce::Font InstrumentLookAndFeel::getFont (const juce::Component& component, const juce::Font& usual)
{
    // The property holds a font in the text form of juce::Font, which includes the height. The
    // usual font is then replaced as a whole and not mixed with it.
    const auto* own = component.getProperties().getVarPointer (WidgetProperties::font);
    return own != nullptr ? juce::Font::fromString (own->toString()) : usual;
}

//======================================================================================================================

juce::Colour InstrumentLookAndFeel::getButtonColour (const juce::Button& button, juce::Colour background) const
{
    const auto colour = applyStateAlpha (button, background);
    // Focus shows as a stronger colour and not as a frame. The argument true also counts focus
    // that lies in a child of the button. A grey has no saturation to raise and looks the same
    // with focus.
    return button.hasKeyboardFocus (true) ? colour.withMultipliedSaturation (1.3f) : colour;
}

juce::Colour InstrumentLookAndFeel::getButtonOutlineColour (const juce::Button& button, juce::Colour usual)
{
    // The on and off states have separate properties, so a button can have its own outline in one
    // state and the usual one in the other.
    const auto* own = button.getProperties().getVarPointer (button.getToggleState() ? WidgetProperties::buttonOnOutlineColour
                                                                                    : WidgetProperties::buttonOffOutlineColour);
    return own != nullptr ? juce::Colour::fromString (own->toString()) : usual;
}

float InstrumentLookAndFeel::getButtonOutlineWidth (const juce::Button& button)
{
    return (float) button.getProperties().getWithDefault (WidgetProperties::outlineWidth, 1.0f);
}

juce::Font InstrumentLookAndFeel::getTextButtonFont (juce::TextButton& button, int buttonHeight)
{
    // Three quarters of the height, up to the common text height. Measuring and drawing both use
    // this method, so the width found for a button fits the text that is painted.
    return getFont (button, juce::Font (std::min (0.75f * (float) buttonHeight, textHeight)));
}

int InstrumentLookAndFeel::getTextButtonWidthToFitText (juce::TextButton& button, int buttonHeight)
{
    // Leaves half the button's height free on each side of the text, more than the indent that
    // drawButtonText takes off in buttons of ordinary height.
    return buttonHeight + getTextButtonFont (button, buttonHeight).getStringWidth (button.getButtonText());
}

void InstrumentLookAndFeel::drawButtonText (juce::Graphics& g, juce::TextButton& button, bool, bool)
{
    const auto font = getTextButtonFont (button, button.getHeight());
    const auto cornerSize = std::min (button.getWidth(), button.getHeight()) / 2;
    const auto widestIndent = juce::roundToInt (font.getHeight() * 0.6f);
    // A side joined to another button needs less room, as it has no rounded corner. A wide button
    // 24 high has a cornerSize of 12, which gives 8 on a free side and 5 on a joined one, unless
    // 0.6 of the font's height is less.
    const auto getIndent = [&] (bool isConnected) { return std::min (widestIndent, 2 + cornerSize / (isConnected ? 4 : 2)); };

    const auto area = button.getLocalBounds()
                          .withTrimmedLeft (getIndent (button.isConnectedOnLeft()))
                          .withTrimmedRight (getIndent (button.isConnectedOnRight()))
                          .reduced (0, std::min (4, button.proportionOfHeight (0.3f)));

    // In a very narrow button the indents can use up the whole width, and there is nothing left to
    // draw in.
    if (area.getWidth() <= 0)
        return;

    // drawButtonLabel isn't given a font, so it has to be set in the graphics context before the
    // call.
    g.setFont (font);
    drawButtonLabel (g, button,
                     button.findColour (button.getToggleState() ? juce::TextButton::textColourOnId
                                                                : juce::TextButton::textColourOffId),
                     area);
}

//======================================================================================================================

juce::Component* InstrumentLookAndFeel::getParentComponentForMenuOptions (const juce::PopupMenu::Options& options)
{
    // Looks for the nearest transformed component above the menu's target and leaves it for
    // getPopupMenuFont. The first step up is taken before the test, so a transform on the target
    // itself doesn't count. Without a target, or without a transformed parent, the result is null
    // and menus use the plain text height.
    menuScaleReference = options.getTargetComponent();

    do
    {
        if (menuScaleReference != nullptr)
            menuScaleReference = menuScaleReference->getParentComponent();
    } while (menuScaleReference != nullptr && ! menuScaleReference->isTransformed());

    // Only the search above is added here. Where the menu is placed stays JUCE's decision.
    return LookAndFeel_V3::getParentComponentForMenuOptions (options);
}

juce::Font InstrumentLookAndFeel::getPopupMenuFont()
{
    // transformPoint changes a pair of coordinates in place, so the second one is there just to
    // complete the call. With a scale of 1.5 a text height of 16 would become 24. This relies on a
    // transform that only scales, as an offset would be added to the height.
    auto height = textHeight, unused = textHeight;

    if (menuScaleReference != nullptr)
        menuScaleReference->getTransform().transformPoint (height, unused);

    return juce::Font (height);
}

//======================================================================================================================

InstrumentLookAndFeel::ValueText::ValueText (juce::Slider& slider)
    : number (slider.getTextFromValue (slider.getValue())),
      unit (number.fromFirstOccurrenceOf (" ", false, false))
{
    // Everything after the first space is the unit: "440 Hz" gives "440" and "Hz". A text without
    // a space, such as "Off", stays whole as the number, and the unit is empty. The unit is cut
    // out of the full text before the number is shortened, so the number has to be initialised
    // first.
    if (unit.isNotEmpty())
        number = number.upToFirstOccurrenceOf (" ", false, false);
}

bool InstrumentLookAndFeel::showsValueText (const juce::Slider& slider)
{
    // Without the property this is false, so the value is shown only on sliders that ask for it.
    return slider.getProperties()[WidgetProperties::showValueText];
}

float InstrumentLookAndFeel::getCentre (const juce::Slider& slider)
{
    // A proportion of the travel from 0 to 1, and not a value of the slider. Without the property
    // it is 0, so bars grow from the low end.
    return slider.getProperties()[WidgetProperties::center];
}

bool InstrumentLookAndFeel::isAtCentre (const juce::Slider& slider, double proportion)
{
    // A small tolerance instead of an exact comparison, because the proportion is calculated from
    // the value and may be off by a rounding error.
    return std::abs (getCentre (slider) - proportion) < 0.002;
}

juce::Point<float> InstrumentLookAndFeel::getThumbCentre (juce::Rectangle<int> area, float sliderPos, const juce::Slider& slider)
{
    // sliderPos already is a coordinate along the travel, so only the other one is worked out. It
    // is halved as an integer: an area 25 high at y = 0 has its middle at 12.
    if (slider.isHorizontal())
        return { sliderPos, (float) (area.getY() + area.getHeight() / 2) };

    return { (float) (area.getX() + area.getWidth() / 2), sliderPos };
}

juce::Rectangle<float> InstrumentLookAndFeel::getValueBar (juce::Rectangle<int> area, float sliderPos, const juce::Slider& slider,
                                                           int halfThickness)
{
    const auto centre = getCentre (slider);
    // An upright slider has its high end at the top, where y is smallest, so the proportion is
    // turned round.
    const auto start = slider.isHorizontal() ? (float) area.getX() + centre * (float) area.getWidth()
                                             : (float) area.getY() + (1.0f - centre) * (float) area.getHeight();

    // The start is cut to a whole pixel to give the bar a sharp edge there. The rectangle sorts
    // its two corners, so it doesn't matter on which side of the centre the thumb is. With an area
    // from 10 that is 101 wide and a centre of 0.5, the start is 60.5 and becomes 60. A thumb at
    // 30 then gives a bar from 30 to 60.
    const juce::Rectangle<float> bar (getThumbCentre (area, std::trunc (start), slider),
                                      getThumbCentre (area, sliderPos, slider));
    // Up to here the bar has no thickness, as both points lie on the middle line. It gets
    // halfThickness on each side.
    return slider.isHorizontal() ? bar.expanded (0.0f, (float) halfThickness) : bar.expanded ((float) halfThickness, 0.0f);
}

void InstrumentLookAndFeel::drawLinearSlider (juce::Graphics& g, int x, int y, int width, int height, float sliderPos,
                                              float minSliderPos, float maxSliderPos, juce::Slider::SliderStyle style,
                                              juce::Slider& slider)
{
    // The background comes first because the bar, the thumb and the text are painted on top of it.
    // Looks that override the background or the thumb are reached through these calls.
    drawLinearSliderBackground (g, x, y, width, height, sliderPos, minSliderPos, maxSliderPos, style, slider);

    const auto area = juce::Rectangle<int> (x, y, width, height).toFloat();
    const auto centre = getCentre (slider);

    // A bar style is only filled when its shape fits its direction. A LinearBar that is at least
    // as high as it is wide gets a thumb instead.
    if (style == juce::Slider::LinearBar && height < width)
    {
        const auto start = area.getX() + centre * area.getWidth();
        g.setColour (findStateColour (slider, juce::Slider::rotarySliderFillColourId));
        // Filled between the centre and the value, in whichever order they lie. In an area from 0
        // to 100 with a centre of 0.5, a position of 30 fills 30 to 50 and one of 80 fills 50 to
        // 80.
        g.fillRect (area.withLeft (std::min (start, sliderPos)).withRight (std::max (start, sliderPos)));
    }
    else if (style == juce::Slider::LinearBarVertical && width < height)
    {
        const auto start = area.getY() + (1.0f - centre) * area.getHeight();
        g.setColour (findStateColour (slider, juce::Slider::rotarySliderFillColourId));
        g.fillRect (area.withTop (std::min (start, sliderPos)).withBottom (std::max (start, sliderPos)));
    }
    else
    {
        drawLinearSliderThumb (g, x, y, width, height, sliderPos, minSliderPos, maxSliderPos, style, slider);
    }

    if (showsValueText (slider))
    {
        g.setColour (slider.findColour (juce::Label::textColourId));
        // The text grows with the slider, to a quarter of its height but no more than its width,
        // and never gets smaller than the common text height.
        g.setFont (getFont (slider, juce::Font (std::max (textHeight, std::min (0.25f * area.getHeight(), area.getWidth())))));
        // The strip for the text is the middle quarter of the height: 75 to 125 in a slider 200
        // high.
        g.drawFittedText (getValueText (slider),
                          area.withTrimmedTop (0.375f * area.getHeight())
                              .withHeight (0.25f * area.getHeight())
                              .getSmallestIntegerContainer(),
                          juce::Justification::centred, 1, 0.9f);
    }
}

int InstrumentLookAndFeel::getSliderThumbRadius (juce::Slider& slider)
{
    const int radius = slider.getProperties()[WidgetProperties::thumbRadius];
    // A radius that isn't set reads as 0 and counts as none. The usual radius is 8, or less in a
    // slider that is under 16 wide or high.
    return radius > 0 ? radius : std::min ({ 8, slider.getWidth() / 2, slider.getHeight() / 2 });
}

// The slider that asked for the button takes ownership of it, as with the text box below, and so a
// new object is returned each time.
juce::Button* InstrumentLookAndFeel::createSliderButton (juce::Slider& slider, bool isIncrement)
{
    auto triangle = makeTriangle ({ 0.0f, 0.9f }, { 0.5f, 0.0f }, { 1.0f, 0.9f });

    // The triangle points up for more. Flipping it in a height of 1 turns the same shape downwards
    // for less.
    if (! isIncrement)
        triangle.applyTransform (juce::AffineTransform::verticalFlip (1.0f));

    juce::DrawablePath image;
    image.setPath (triangle);
    // The colour is read once, when the button is made. A later change on the slider doesn't show
    // in this image.
    image.setFill (slider.findColour (juce::TextButton::textColourOffId));

    auto* button = new PictureButton ({}, juce::DrawableButton::ImageOnButtonBackground);
    button->setEdgeIndent (5);
    button->setImages (&image);
    return button;
}

juce::Label* InstrumentLookAndFeel::createSliderTextBox (juce::Slider&)
{
    auto* label = new MyLabel ("n", {});
    label->setJustificationType (juce::Justification::centred);
    // A single click doesn't open the editor but a double click does. The last argument keeps what
    // was typed when the editor loses the focus.
    label->setEditable (false, true, false);
    return label;
}

//======================================================================================================================

void InstrumentLookAndFeel::drawGroupComponentOutline (juce::Graphics& g, int width, int height, const juce::String& text,
                                                       const juce::Justification& position, juce::GroupComponent& group)
{
    const auto outline = group.findColour (juce::GroupComponent::outlineColourId);

    // A transparent outline means that no box is wanted. The test uses the plain colour, and only
    // then is the alpha halved for a disabled group. Looks change the box through drawGroupBox and
    // keep the title below.
    if (! outline.isTransparent())
        drawGroupBox (g, { (float) width, (float) height }, applyEnabledAlpha (group, outline), group);

    // The title has a fixed strip of 18 at the top, as high as the usual font, and it isn't drawn
    // when that strip needs no painting.
    const juce::Rectangle<int> titleArea (5, 4, width - 10, 18);

    if (text.isNotEmpty() && g.clipRegionIntersects (titleArea))
    {
        g.setFont (getFont (group, juce::Font (18.0f)));
        g.setColour (findEnabledColour (group, juce::GroupComponent::textColourId));
        g.drawText (text, titleArea, position.getOnlyHorizontalFlags() | juce::Justification::top, true);
    }
}

//======================================================================================================================

void InstrumentLookAndFeel::drawFileBrowserRow (juce::Graphics& g, int width, int height, const juce::File&,
                                                const juce::String& filename, juce::Image* icon, const juce::String& size,
                                                const juce::String& time, bool isDirectory, bool isItemSelected, int,
                                                juce::DirectoryContentsDisplayComponent& contents)
{
    using Contents = juce::DirectoryContentsDisplayComponent;

    // The interface passed in is no component by itself, but the list or tree behind it normally
    // is. Its own colours and properties are used if the cast succeeds, otherwise those of the
    // look.
    const auto* component = dynamic_cast<juce::Component*> (&contents);
    const auto find = [&] (int colourId)
    {
        return component != nullptr ? component->findColour (colourId) : findColour (colourId);
    };
    const auto highlight = find (Contents::highlightColourId);

    if (isItemSelected)
        g.fillAll (highlight);

    const auto iconArea = juce::Rectangle<int> (height, height).reduced (2).toFloat();
    // Icons are made smaller to fit the square at the start of the row, but small ones aren't
    // blown up.
    const juce::RectanglePlacement placement (juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
    // Images are drawn with the opacity of the current colour, so a solid one is set first.
    g.setColour (juce::Colours::black);

    if (icon != nullptr && icon->isValid())
        g.drawImage (*icon, iconArea, placement);
    else if (auto* image = isDirectory ? getDefaultFolderImage() : getDefaultDocumentFileImage())
        image->drawWithin (g, iconArea, placement, 1.0f);

    const auto showsSuffix = component != nullptr && component->getProperties()[WidgetProperties::showSuffix];
    // Only the last suffix goes: "kick.v2.wav" shows as "kick.v2", and a name without a dot stays
    // whole. Folders keep their full name, since a dot there doesn't start a suffix.
    const auto name = showsSuffix || isDirectory ? filename : filename.upToLastOccurrenceOf (".", false, true);

    // On the highlight the text turns black or white, whichever can be read, as the usual text
    // colour might not stand out there.
    const auto textColour = isItemSelected ? getContrast (highlight, 0.8f) : find (Contents::textColourId);
    g.setColour (textColour);
    g.setFont (0.7f * (float) height);

    // Folders and narrow rows show the name alone, over the whole width after the icon.
    if (width <= 450 || isDirectory)
    {
        g.drawFittedText (name, height, 0, width - height, height, juce::Justification::centredLeft, 1);
        return;
    }

    // The columns begin at 70 and 80 percent of the width. In a row 500 wide the size starts at
    // 350 and is 42 wide, and the time starts at 400 and is 92 wide. The 8 pixels taken off keep
    // the columns apart.
    const auto sizeX = juce::roundToInt (0.7f * (float) width), timeX = juce::roundToInt (0.8f * (float) width);
    g.drawFittedText (name, height, 0, sizeX - height, height, juce::Justification::centredLeft, 1);

    g.setFont (0.5f * (float) height);
    g.setColour (textColour.withMultipliedAlpha (0.7f));
    g.drawFittedText (size, sizeX, 0, timeX - sizeX - 8, height, juce::Justification::centredRight, 1);
    g.drawFittedText (time, timeX, 0, width - timeX - 8, height, juce::Justification::centredRight, 1);
}

void InstrumentLookAndFeel::drawTreeviewPlusMinusBox (juce::Graphics& g, const juce::Rectangle<float>& area, juce::Colour,
                                                      bool isOpen, bool isMouseOver)
{
    // Points down when the branch is open and to the right when it is closed. The corners only set
    // the shape, and the transform below fits it into the area without distorting it.
    const auto triangle = isOpen ? makeTriangle ({ 0.0f, 0.0f }, { 1.0f, 0.0f }, { 0.5f, 1.0f })
                                 : makeTriangle ({ 0.0f, 0.0f }, { 1.0f, 0.5f }, { 0.0f, 1.0f });

    g.setColour (findColour (juce::Label::textColourId).withAlpha (isMouseOver ? 0.5f : 0.3f));
    g.fillPath (triangle, triangle.getTransformToScaleToFit (area.reduced (2.0f, area.getHeight() / 4.0f), true));
}

void InstrumentLookAndFeel::drawTableHeaderColumn (juce::Graphics& g, juce::TableHeaderComponent& header, const juce::String& columnName,
                                                   int, int width, int height, bool isMouseOver, bool isMouseDown,
                                                   int columnFlags)
{
    // Laid over whatever background the header already has. A press counts before the mouse being
    // over, so it shows the stronger tint.
    if (isMouseDown || isMouseOver)
        g.fillAll (juce::Colours::white.withAlpha (isMouseDown ? 0.3f : 0.15f));

    // Keeps 4 pixels free on both sides. The limit of 0 stops a column narrower than 8 from
    // getting a negative width.
    juce::Rectangle<int> area (4, 0, std::max (0, width - 8), height);
    const auto isSortedForwards = (columnFlags & juce::TableHeaderComponent::sortedForwards) != 0;

    if (isSortedForwards || (columnFlags & juce::TableHeaderComponent::sortedBackwards) != 0)
    {
        const auto arrow = makeTriangle ({ 0.0f, 0.0f }, { 0.5f, isSortedForwards ? -0.8f : 0.8f }, { 1.0f, 0.0f });
        // This also shortens the area, so the column name below can't run under the arrow. It
        // therefore has to happen before the text is drawn.
        const auto arrowArea = area.removeFromRight (height / 2).reduced (2).toFloat();

        g.setColour (header.findColour (juce::TextButton::buttonOnColourId));
        g.fillPath (arrow, arrow.getTransformToScaleToFit (arrowArea, true));
    }

    g.setColour (header.findColour (juce::TableHeaderComponent::textColourId));
    g.setFont (juce::Font (std::min (0.9f * (float) height, textHeight), juce::Font::bold));
    g.drawFittedText (columnName, area, juce::Justification::centredLeft, 1);
}

void InstrumentLookAndFeel::drawScrollbar (juce::Graphics& g, juce::ScrollBar& scrollbar, int x, int y, int width, int height,
                                           bool isVertical, int thumbStart, int thumbSize, bool isMouseOver, bool isMouseDown)
{
    // There is no thumb when everything is already in view, and then the bar stays empty.
    if (thumbSize <= 0)
        return;

    // The thumb's start and size run along the bar, so they take the place of y and height in an
    // upright one, and of x and width in a level one.
    const auto area = (isVertical ? juce::Rectangle<int> (x, thumbStart, width, thumbSize)
                                  : juce::Rectangle<int> (thumbStart, y, thumbSize, height)).toFloat();
    const auto thickness = (float) (isVertical ? width : height);
    // The argument true lets the bar take a colour set on one of its parents, such as the list it
    // belongs to.
    const auto colour = scrollbar.findColour (juce::ScrollBar::thumbColourId, true);

    g.setColour (isMouseOver || isMouseDown ? colour.withMultipliedBrightness (1.2f) : colour);
    // The thumb takes up half the thickness, and the radius is half of what remains, which makes
    // its ends round. A bar 12 wide has a thumb 6 wide with a radius of 3.
    g.fillRoundedRectangle (area.reduced (thickness / 4.0f), thickness / 4.0f);
}

} // namespace fennik
