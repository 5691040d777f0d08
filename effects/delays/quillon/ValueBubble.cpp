/*
 * Draws a short text in a rounded box and places it above or to the right of a target. The box is
 * a child of the editor window, not of its owner, so it may reach beyond the owner's bounds. If
 * the owner has no editor above it at construction, the box gets no parent and show() does
 * nothing.
 */
#include "ValueBubble.h"

#include "effects/editor/PluginLookAndFeel.h"
#include "effects/editor/TextFont.h"

#include <juce_audio_processors/juce_audio_processors.h>

namespace corvane
{

ValueBubble::ValueBubble (juce::Component& ownerToUse) : owner (ownerToUse)
{
    // The mouse reaches what lies beneath, so the bubble can't get in the way of the hand.
    setInterceptsMouseClicks (false, false);

    if (auto* window = owner.findParentComponentOfClass<juce::AudioProcessorEditor>())
        window->addAndMakeVisible (*this);
}

void ValueBubble::show (const juce::String& text, juce::Rectangle<int> target, Side side)
{
    constexpr auto height = 22, padding = 8, gap = 6;

    auto* window = getParentComponent();

    if (window == nullptr)
        return;

    // The target is in the owner's coordinates, but the bubble's bounds are in the window's.
    const auto place = window->getLocalArea (&owner, target);
    const juce::Rectangle<int> size (getTextFont().getStringWidth (text) + 2 * padding, height);

    // The component's name holds the text for paint().
    setName (text);
    setBounds ((side == Side::above ? size.withCentre (place.getCentre()).withBottomY (place.getY() - gap)
                                    : size.withCentre (place.getCentre()).withX (place.getRight() + gap))
                   .constrainedWithin (window->getLocalBounds()));
    // A new text of the same width may leave the bounds unchanged, and then setBounds() wouldn't
    // redraw it.
    repaint();
}

void ValueBubble::paint (juce::Graphics& g)
{
    // Half a pixel inwards, the one-pixel outline falls on whole pixels.
    const auto outline = getLocalBounds().toFloat().reduced (0.5f);

    g.setColour (findColour (juce::PopupMenu::backgroundColourId));
    g.fillRoundedRectangle (outline, 4.0f);
    g.setColour (findColour (PluginLookAndFeel::lineColourId));
    g.drawRoundedRectangle (outline, 4.0f, 1.0f);
    g.setColour (findColour (PluginLookAndFeel::textColourId));
    g.setFont (getTextFont());
    g.drawText (getName(), getLocalBounds(), juce::Justification::centred, false);
}

} // namespace corvane
