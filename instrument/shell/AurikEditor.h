#pragma once

#include "instrument/guibuilder/GUIComponentBuilder.h"
#include "instrument/shell/AurikAudioProcessor.h"
#include "platform/desktop/HostKeyboard.h"
#include "platform/desktop/KeyboardAfterClicks.h"

#include <juce_opengl/juce_opengl.h>

namespace fennik
{

/** The instrument's window: what the definition describes, at the size that the user likes.

    A file FennikEditor.xml beside the plug-in takes the place of the definition inside it.
*/
class AurikEditor : public juce::AudioProcessorEditor, private Controller::Listener
{
public:
    explicit AurikEditor (AurikAudioProcessor&);
    ~AurikEditor() override;

    void paint (juce::Graphics&) override;
    void resized() override;
    void setScaleFactor (float) override;
    void focusGained (FocusChangeType) override;
    void focusOfChildComponentChanged (FocusChangeType) override    { keyboard.keepWithOwner(); }
    bool keyPressed (const juce::KeyPress&) override;
    std::unique_ptr<juce::ComponentTraverser> createKeyboardFocusTraverser() override;

private:
    void buildWidgets();
    void applyScale();
    float getScaleOfScreen() const;
    void useOpenGL();

    void parameterChanged (GlobalParameterId, float normalised) override;
    void refreshAllComponents() override;
    void showMessage (const juce::String& title, const juce::String& text) override;
    void pushScopeData (GlobalParameterId, const float* samples, int numSamples) override;

    AurikController& controller;
    juce::ComponentBoundsConstrainer constrainer;
    std::unique_ptr<juce::OpenGLContext> openGL;
    corvane::KeyboardAfterClicks keyboard { *this }; // hears of widgets until the last has gone
    GUIComponentBuilder builder { controller, *this };
    const corvane::KeysForHost keysForHost { *this };
    juce::Point<int> baseSize { 640, 400 };
    bool isResizing = false;
    juce::uint32 timeOfScaling = 0;
};

} // namespace fennik
