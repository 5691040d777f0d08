/*
 * Gives a component a desktop window of its own that takes look and scale from its opener. The
 * constructor reads the scale once; open then works out a place in screen units, converts it to
 * the window's own units and shows it. Dragging anywhere on the background moves the window, and
 * Escape hides it.
 */
#include "FloatingWindow.h"

#include "PluginLookAndFeel.h"

namespace corvane
{

FloatingWindow::FloatingWindow (const juce::String& title, juce::Component& openedBy)
    : Component (title), opener (openedBy), scale (getApproximateScaleFactorForComponent (&openedBy))
{
    setLookAndFeel (&opener.getLookAndFeel());
    setOpaque (true);
    setWantsKeyboardFocus (true);
    setAlwaysOnTop (true);
}

// The peer is drawn at this factor, so open has to use the same scale to know how much of the
// screen the window covers.
float FloatingWindow::getDesktopScaleFactor() const
{
    return scale * juce::Desktop::getInstance().getGlobalScaleFactor();
}

void FloatingWindow::open (bool aroundOpener)
{
    const auto openerArea = opener.getTopLevelComponent()->getScreenBounds();
    // Without a display to go by, the opener's own area serves as the screen.
    const auto* display = juce::Desktop::getInstance().getDisplays().getDisplayForRect (openerArea);
    const auto screen = display != nullptr ? display->userArea : openerArea;
    const auto own = getLocalBounds().toFloat() * scale;

    const auto place = (aroundOpener ? openerArea : screen)
                           .withSizeKeepingCentre (juce::roundToInt (own.getWidth()), juce::roundToInt (own.getHeight()))
                           .constrainedWithin (screen);

    // The component's position counts in unscaled units. At a scale of 1.5 a window of 400 by 300
    // covers 600 by 450 on the screen, and a place at x = 300 becomes 200 here.
    setTopLeftPosition ((place.getPosition().toFloat() / scale).roundToInt());
    addToDesktop (juce::ComponentPeer::windowAppearsOnTaskbar);
    setVisible (true);
    toFront (true);
}

void FloatingWindow::paint (juce::Graphics& g)
{
    fillVerticalGradient (g, findColour (PluginLookAndFeel::backgroundTopColourId),
                          findColour (PluginLookAndFeel::backgroundBottomColourId), getLocalBounds());

    g.setColour (findColour (PluginLookAndFeel::lineColourId));
    g.drawRect (getLocalBounds());
}

void FloatingWindow::mouseDown (const juce::MouseEvent& event)
{
    dragger.startDraggingComponent (this, event);
}

void FloatingWindow::mouseDrag (const juce::MouseEvent& event)
{
    dragger.dragComponent (this, event, nullptr);
}

bool FloatingWindow::keyPressed (const juce::KeyPress& key)
{
    if (key != juce::KeyPress::escapeKey)
        return false;

    close();
    return true;
}

} // namespace corvane
