#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** A small window of its own above the host's, in the look and at the scale of the component that opens it.

    It blocks nothing, neither the opener nor other plug-ins' windows, and the opener owns it: closing only hides it.
*/
class FloatingWindow : public juce::Component
{
public:
    FloatingWindow (const juce::String& title, juce::Component& opener);

    /** Shows it in the middle of the opener, or else of the screen, as large as it is. */
    void open (bool aroundOpener);
    void close()    { setVisible (false); }

protected:
    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;
    void userTriedToCloseWindow() override    { close(); }
    float getDesktopScaleFactor() const override;

private:
    juce::Component& opener;
    const float scale;
    juce::ComponentDragger dragger;
};

} // namespace corvane
