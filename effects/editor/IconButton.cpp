/*
 * Draws a button's caption, outline or drawing in one colour, which getIconColour() picks from the
 * toggle state, the style and whether the button is enabled. paintButton() lays a highlight under
 * the icon, then the caption, then the picture in the space that is left. A drawing is painted
 * through a recoloured copy, while a path just takes the current colour. getLetterPath() turns a
 * character into such a path.
 */
#include "IconButton.h"

#include "TextFont.h"

namespace corvane
{

namespace
{

constexpr int captionHeight = 20;

/** Keeps what is see-through as faint as it is drawn. */
void recolour (juce::Component& drawing, juce::Colour colour)
{
    // Shapes can be nested in groups, which have no fill of their own.
    for (auto* child : drawing.getChildren())
        recolour (*child, colour);

    const auto withColour = [&] (const juce::FillType& fill)
    {
        // The lower alpha wins: under a disabled colour of 0.35, an opaque fill drops to 0.35 and
        // one of 0.2 stays at 0.2. Gradients and images keep their own look.
        return fill.isColour() ? juce::FillType (colour.withAlpha (juce::jmin (colour.getAlpha(), fill.colour.getAlpha())))
                               : fill;
    };

    if (auto* shape = dynamic_cast<juce::DrawableShape*> (&drawing))
    {
        shape->setFill (withColour (shape->getFill()));
        shape->setStrokeFill (withColour (shape->getStrokeFill()));
    }
}

} // namespace

IconButton::IconButton (Style styleToUse, ButtonIcon iconToUse, int marginToUse)
    : Button ({}), style (styleToUse), icon (std::move (iconToUse)), margin (marginToUse)
{
    setWantsKeyboardFocus (false);
}

int IconButton::getBestWidth() const
{
    // The 10 extra pixels include the margins at both sides, 4 of them at the default margin of 2.
    return icon.caption.isNotEmpty() ? getTextFont().getStringWidth (icon.caption) + 10 : 32;
}

juce::Colour IconButton::getIconColour() const
{
    // Being on outweighs the style, which matters only while the button is off.
    const auto colour = findColour (getToggleState()       ? PluginLookAndFeel::accentColourId
                                    : style == Style::plain ? PluginLookAndFeel::textColourId
                                                            : PluginLookAndFeel::scaleMarkColourId);

    return isEnabled() ? colour : colour.withMultipliedAlpha (0.35f);
}

void IconButton::paintButton (juce::Graphics& g, bool isMouseOver, bool isButtonDown)
{
    if (isMouseOver || isButtonDown)
    {
        g.setColour (findColour (PluginLookAndFeel::textColourId).withAlpha (isButtonDown ? 0.3f : 0.15f));
        g.fillRoundedRectangle (getLocalBounds().toFloat().reduced (0.5f), 2.5f);
    }

    const auto colour = getIconColour();
    auto area = getLocalBounds().reduced (margin);
    g.setColour (colour);

    if (icon.caption.isNotEmpty())
    {
        g.setFont (getTextFont());
        // removeFromBottom() also shrinks the area for the picture below. In a button 60 high with
        // a margin of 2, the caption takes 20 and leaves 36. A caption alone gets everything.
        g.drawFittedText (icon.caption, icon.path.isEmpty() ? area : area.removeFromBottom (captionHeight),
                          juce::Justification::centred, 2);
    }

    if (icon.drawing != nullptr)
    {
        // The drawing is const and not owned by the button, so its fills can't be changed in
        // place. It has to outlive the button.
        const auto copy = icon.drawing->createCopy();
        recolour (*copy, colour);
        copy->drawWithin (g, area.toFloat(), juce::RectanglePlacement::centred, 1.0f);
    }
    else if (! icon.path.isEmpty())
    {
        g.fillPath (icon.path, icon.path.getTransformToScaleToFit (area.toFloat(), true));
    }
}

juce::Path getLetterPath (juce::juce_wchar letter)
{
    juce::GlyphArrangement glyphs;
    // The position is arbitrary, since paintButton() scales and moves the outline to fit.
    glyphs.addLineOfText (getTextFont(), juce::String::charToString (letter), 0.0f, 0.0f);

    juce::Path path;
    glyphs.createPath (path);
    return path;
}

} // namespace corvane
