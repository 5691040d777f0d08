/*
 * Shows a bubble in a window that announces a new version, with its arrow at a given point. The
 * constructor adds the bubble to the window and listens to the window's mouse, so that a click
 * elsewhere hides it. With a download address there is also a button, which hides the bubble and
 * opens the page; if that fails, the bubble returns with another text. Hiding doesn't delete it,
 * so its owner decides how long it lives.
 */
#include "NewVersionComponent.h"

#include "PluginLookAndFeel.h"
#include "TextFont.h"
#include "platform/desktop/DesktopOpener.h"

namespace corvane
{

namespace
{

constexpr int width = 200, bodyHeight = 70, buttonHeight = 26, arrowHeight = 10, margin = 10;

} // namespace

NewVersionComponent::NewVersionComponent (const juce::String& version, const juce::String& downloadAddress,
                                          juce::Component& windowToUse, juce::Point<int> target)
    : text ("New version " + version + " available"), window (&windowToUse)
{
    const auto hasButton = downloadAddress.isNotEmpty();
    // 80 pixels with a button, 54 without.
    const auto height = arrowHeight + (hasButton ? bodyHeight : bodyHeight - buttonHeight);

    window->addAndMakeVisible (this);
    // The second argument includes clicks on the window's children.
    window->addMouseListener (this, true);
    // Near an edge the bubble moves inwards, and the arrow makes up for it. For a target at x =
    // 580 in a window 600 wide, the bubble spans 400 to 600 and the tip lies at 180 within it.
    setBounds (juce::Rectangle<int> (target.x - width / 2, target.y, width, height).constrainedWithin (window->getLocalBounds()));

    const auto area = getLocalBounds().toFloat().reduced (1.0f);
    outline.addBubble (area.withTrimmedTop (arrowHeight), area, { (float) (target.x - getX()), area.getY() }, 4.0f, 14.0f);

    updateButton.setWantsKeyboardFocus (false);
    updateButton.setColour (juce::TextButton::buttonColourId, findColour (PluginLookAndFeel::sectionFillColourId));
    updateButton.setColour (juce::TextButton::textColourOffId, findColour (PluginLookAndFeel::textColourId));
    updateButton.onClick = [this, downloadAddress]
    {
        setVisible (false);
        // The answer may come after the bubble has been deleted, hence the SafePointer instead of
        // a bare this.
        openWebPage (downloadAddress, [safeThis = SafePointer<NewVersionComponent> (this)] (bool wasTaken)
        {
            if (wasTaken || safeThis == nullptr)
                return;

            safeThis->text = "The page can't be opened";
            safeThis->setVisible (true);
        });
    };
    updateButton.setBounds (getLocalBounds().reduced (margin).removeFromBottom (buttonHeight));
    addChildComponent (updateButton);
    updateButton.setVisible (hasButton);
}

NewVersionComponent::~NewVersionComponent()
{
    // The window would otherwise keep a pointer to a deleted listener.
    if (window != nullptr)
        window->removeMouseListener (this);
}

void NewVersionComponent::mouseDown (const juce::MouseEvent& event)
{
    // The click may come from another component with its own coordinates, so it is converted
    // first. Clicks inside the bubble leave it open.
    if (! getLocalBounds().contains (event.getEventRelativeTo (this).getPosition()))
        setVisible (false);
}

void NewVersionComponent::paint (juce::Graphics& g)
{
    g.setColour (findColour (juce::PopupMenu::backgroundColourId));
    g.fillPath (outline);
    g.setColour (findColour (PluginLookAndFeel::lineColourId));
    g.strokePath (outline, juce::PathStrokeType (1.0f));

    g.setColour (findColour (PluginLookAndFeel::textColourId));
    g.setFont (getTextFont());
    // The same 39 pixels below the arrow with or without the button, so the text doesn't shift.
    g.drawText (text, getLocalBounds().withTrimmedTop (arrowHeight).withHeight (bodyHeight - buttonHeight - margin / 2),
                juce::Justification::centred);
}

} // namespace corvane
