/*
 * Turns a palette into JUCE's colours, lays out sliders, and paints combo boxes, bars and the XY
 * pad. For a fader, JUCE first asks getSliderLayout for the rail and later passes that rectangle
 * to drawLinearSlider, which adds the groove and leaves the painting to the derived class's
 * drawFader. Both take the groove from getGroove, so the thumb's way and what is drawn around it
 * agree.
 */
#include "XYLookAndFeel.h"

#include "instrument/widgets/controls/LEDComponent.h"

namespace corvane_utilities
{

namespace
{

/** Shows half as much while it is disabled, as toggle buttons do. */
class StepButton : public juce::TextButton
{
public:
    using TextButton::TextButton;

    void paintButton (juce::Graphics& g, bool isMouseOver, bool isDown) override
    {
        if (! isEnabled())
            g.beginTransparencyLayer (0.5f);

        // JUCE paints the body and the text in turn; one layer around both fades them as a single
        // picture.
        TextButton::paintButton (g, isMouseOver, isDown);

        if (! isEnabled())
            g.endTransparencyLayer();
    }
};

} // namespace

XYLookAndFeel::XYLookAndFeel (const Palette& palette, int railThickness, int numGridCells)
    : maxRailThickness (railThickness), numCells (numGridCells)
{
    // none is fully transparent, as a Colour without arguments is, so a slider's text box gets no
    // outline.
    const juce::Colour thumb (0xff3c3c3e), lampOff (0xff5b5d61), none;

    const std::pair<int, juce::Colour> table[] = {
        { accentColourId, palette.accent },
        { accentBrightColourId, palette.accentBright },
        { juce::ResizableWindow::backgroundColourId, palette.window },

        { juce::TextEditor::backgroundColourId, palette.field },
        { juce::TextEditor::textColourId, palette.text },
        { juce::TextEditor::highlightColourId, palette.highlight },
        { juce::TextEditor::highlightedTextColourId, palette.text },
        { juce::TextEditor::outlineColourId, juce::Colours::black },
        { juce::TextEditor::focusedOutlineColourId, palette.focus },
        { juce::CaretComponent::caretColourId, palette.text },

        { juce::Slider::backgroundColourId, palette.sliderBack },
        { juce::Slider::trackColourId, palette.sliderTrack },
        { juce::Slider::thumbColourId, thumb },
        { juce::Slider::rotarySliderFillColourId, palette.knobFill },
        { juce::Slider::rotarySliderOutlineColourId, palette.knobOutline },
        { juce::Slider::textBoxTextColourId, palette.text },
        { juce::Slider::textBoxBackgroundColourId, palette.field },
        { juce::Slider::textBoxHighlightColourId, palette.highlight },
        { juce::Slider::textBoxOutlineColourId, none },

        { juce::TextButton::buttonColourId, palette.button },
        { juce::ToggleButton::tickColourId, lampOff },
        { fennik::LEDComponent::lineColourId, lampOff },
        { fennik::LEDComponent::fillColourId, palette.accentBright },

        { juce::ComboBox::backgroundColourId, palette.field },
        { juce::ComboBox::textColourId, palette.text },
        { juce::ComboBox::outlineColourId, juce::Colours::black },
        { juce::ComboBox::arrowColourId, palette.text },

        { juce::PopupMenu::backgroundColourId, palette.field },
        { juce::PopupMenu::textColourId, palette.text },
        { juce::PopupMenu::headerTextColourId, palette.text },
        { juce::PopupMenu::highlightedBackgroundColourId, palette.highlight },
        { juce::PopupMenu::highlightedTextColourId, palette.text },
    };

    // Colours that the table lacks stay those of LookAndFeel_V4. A derived constructor runs after
    // this, so it can add or replace any.
    for (const auto& [id, colour] : table)
        setColour (id, colour);
}

juce::Colour XYLookAndFeel::getMarkColour() const
{
    // The thumb's colour from the constructor has a brightness of about 0.24, so marks are white;
    // a derived class that sets a light thumb gets black ones.
    return findColour (juce::Slider::thumbColourId).getPerceivedBrightness() >= 0.6f ? juce::Colours::black
                                                                                     : juce::Colours::white;
}

XYLookAndFeel::Area XYLookAndFeel::makeSquare (juce::Point<float> centre, float radius)
{
    return Area (2.0f * radius, 2.0f * radius).withCentre (centre);
}

juce::ColourGradient XYLookAndFeel::shadeDown (Area area, juce::Colour top, juce::Colour bottom)
{
    return juce::ColourGradient::vertical (top, area.getY(), bottom, area.getBottom());
}

void XYLookAndFeel::drawRoundShadow (juce::Graphics& g, Area area, double solidPart)
{
    const auto centre = area.getCentre();
    const auto shadow = juce::Colours::black.withAlpha (0.5f);

    // The second point sets the radius, so the area has to be square for the fade to end at its
    // rim. With a radius of 40 and a solidPart of 0.8, the shade is even up to 32 and fades over
    // the last 8.
    juce::ColourGradient gradient (shadow, centre, juce::Colours::transparentBlack, { area.getRight(), centre.y }, true);
    gradient.addColour (solidPart, shadow);
    g.setGradientFill (gradient);
    g.fillEllipse (area);
}

XYLookAndFeel::Area XYLookAndFeel::getButtonBody (const juce::Button& button)
{
    return button.getLocalBounds().toFloat().getProportion (Area (0.125f, 0.1875f, 0.75f, 0.375f));
}

void XYLookAndFeel::drawComboBox (juce::Graphics& g, int width, int height, bool, int, int, int, int, juce::ComboBox& box)
{
    g.setColour (box.findColour (juce::ComboBox::backgroundColourId));
    g.fillRect (0, 0, width, height);
    g.setColour (box.findColour (juce::ComboBox::outlineColourId));
    g.drawRect (0, 0, width, height);

    // In a box of 100 by 30 the arrow points down to (80, 18) from corners at (73, 13) and (87,
    // 13).
    const juce::Point<int> tip (width - 20, height / 2 + 3);
    juce::Path arrow;
    arrow.addTriangle (tip.translated (-7, -5).toFloat(), tip.toFloat(), tip.translated (7, -5).toFloat());
    g.setColour (box.findColour (juce::ComboBox::arrowColourId).withAlpha (box.isEnabled() ? 0.9f : 0.2f));
    g.fillPath (arrow);
}

int XYLookAndFeel::getSliderThumbRadius (juce::Slider& slider)
{
    // getSliderLayout takes this for the thumb's whole width and halves it. The cast cuts off
    // fractions, and from 50 up the result stays at 20.
    return (int) std::min (0.4f * (float) std::min (slider.getWidth(), slider.getHeight()), 20.0f);
}

juce::Button* XYLookAndFeel::createSliderButton (juce::Slider&, bool isIncrement)
{
    return new StepButton (isIncrement ? "+" : "-");
}

XYLookAndFeel::Area XYLookAndFeel::getGroove (const juce::Slider& slider)
{
    const auto bounds = slider.getLocalBounds().toFloat();
    return slider.isHorizontal() ? bounds.getProportion (Area (0.05f, 0.1f, 0.9f, 0.8f))
                                 : bounds.getProportion (Area (0.1f, 0.05f, 0.8f, 0.9f));
}

juce::Slider::SliderLayout XYLookAndFeel::getSliderLayout (juce::Slider& slider)
{
    const auto style = slider.getSliderStyle();

    if (slider.isRotary() || slider.isBar())
        return LookAndFeel_V4::getSliderLayout (slider);

    juce::Slider::SliderLayout layout;
    layout.sliderBounds = slider.getLocalBounds();

    if (style == juce::Slider::LinearHorizontal || style == juce::Slider::LinearVertical)
    {
        const auto groove = getGroove (slider);
        // A slider of 200 by 40 has a groove of 180 by 32 and, with a maximum of 4, a rail of 153
        // by 4.
        const auto rail = slider.isHorizontal()
                              ? Area (0.85f * groove.getWidth(), std::min (0.2f * groove.getHeight(), (float) maxRailThickness))
                              : Area (std::min (0.2f * groove.getWidth(), (float) maxRailThickness), 0.85f * groove.getHeight());

        // Half the thumb and 2 more stay free at both sides, or the thumb of a short slider would
        // leave the groove. At 100 by 60 the groove is 90 wide and the space 12, which cuts the
        // rail from 76.5 to 66. The limit of half the groove keeps the width left over from going
        // below zero.
        const auto thumbSpace = (float) getSliderThumbRadius (slider) / 2.0f + 2.0f;
        layout.sliderBounds = rail.withCentre (groove.getCentre())
                                  .constrainedWithin (groove.reduced (std::min (thumbSpace, groove.getWidth() / 2.0f), 0.0f))
                                  .getSmallestIntegerContainer();
    }

    return layout;
}

void XYLookAndFeel::drawLinearSlider (juce::Graphics& g, int x, int y, int width, int height, float sliderPos, float minSliderPos,
                                      float maxSliderPos, juce::Slider::SliderStyle style, juce::Slider& slider)
{
    const auto area = juce::Rectangle<int> (x, y, width, height).toFloat();

    if (slider.isBar())
    {
        g.setColour (slider.findColour (juce::ComboBox::backgroundColourId));
        g.fillRect (area);

        if (slider.getTextBoxPosition() == juce::Slider::NoTextBox)
        {
            g.setColour (slider.findColour (juce::TextEditor::focusedOutlineColourId));
            // Positions grow downwards, so an upright bar is filled from sliderPos to its bottom:
            // at 30 of 100, the lower 70 are filled.
            g.fillRect (slider.isHorizontal() ? area.withRight (sliderPos) : area.withTop (sliderPos));
        }

        g.setColour (findColour (juce::TextEditor::outlineColourId));
        g.drawRect (area, 1.0f);
    }
    else if (style == juce::Slider::LinearHorizontal || style == juce::Slider::LinearVertical)
    {
        drawFader (g, area, getGroove (slider), sliderPos, slider);
    }
    else
    {
        LookAndFeel_V4::drawLinearSlider (g, x, y, width, height, sliderPos, minSliderPos, maxSliderPos, style, slider);
    }
}

void XYLookAndFeel::drawXYComponent (juce::Graphics& g, XYComponent& component, juce::Rectangle<float> area, float x, float y)
{
    const auto bounds = component.getLocalBounds().toFloat();
    g.setColour (findColour (juce::TextEditor::backgroundColourId));
    g.fillRect (bounds);
    g.setColour (findColour (juce::TextEditor::outlineColourId));
    g.drawRect (bounds, 1.0f);

    // The grid follows the component's bounds and the ring below follows the area passed in, so
    // the two match only if the caller insets its area by the same 5.
    const auto grid = bounds.reduced (5.0f);
    juce::RectangleList<float> lines;

    for (int i = 0; i <= numCells; ++i)
    {
        const auto proportion = (float) i / (float) numCells;
        lines.addWithoutMerging (
            { grid.getX() + proportion * grid.getWidth() - 0.5f, grid.getY() - 0.5f, 1.0f, grid.getHeight() + 1.0f });
        lines.addWithoutMerging (
            { grid.getX() - 0.5f, grid.getY() + proportion * grid.getHeight() - 0.5f, grid.getWidth() + 1.0f, 1.0f });
    }

    g.setColour (getGridColour());
    g.fillRectList (lines);

    g.setColour (findColour (juce::TextEditor::textColourId));
    // x and y are proportions of the area. y grows upwards but the screen's downwards, so (0.25,
    // 0.75) in an area of 100 by 100 lands 25 from the left and 25 from the top.
    g.drawEllipse (makeSquare (area.getRelativePoint (x, 1.0f - y), 5.0f), 1.5f);
}

} // namespace corvane_utilities
