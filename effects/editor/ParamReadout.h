#pragma once

#include "BoundParameter.h"
#include "CentredTextEditor.h"
#include "platform/controls/FineDrag.h"

namespace corvane
{

/** A parameter's value as text. Dragging changes it, right or up for more. A double click lets the user type, and from there
    Tab leads to the value beside it.
*/
class ParamReadout : public juce::Component
{
public:
    ParamReadout (CorvaneAudioProcessor&, int parameterIndex, juce::Justification = juce::Justification::centred);

    void setJustification (juce::Justification);

    juce::String getDisplayText() const;

    /** Called after the user has changed the parameter here. */
    std::function<void()> onUserChange;

private:
    void paint (juce::Graphics&) override;
    void resized() override;
    void enablementChanged() override { repaint(); }
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;

    /** The mouse is pressed elsewhere. What was typed counts before anything comes of that. The wheel and the pointer do what they always do. */
    void inputAttemptWhenModal() override { applyTypedText(); }
    bool canModalEventBeSentToComponent (const juce::Component*) override { return ! juce::ModifierKeys::currentModifiers.isAnyMouseButtonDown(); }

    bool canBeEdited() const;
    bool isEditing() const { return editor != nullptr && editor->isVisible(); }
    void openEditor();
    void closeEditor();
    void applyTypedText();
    void tellUserChange();

    BoundParameter parameter;
    juce::Justification justification;
    std::unique_ptr<CentredTextEditor> editor; ///< made when it is first needed
    juce::String textBeforeTyping;
    FineDrag drag;
    float valueAtMouseDown = 0.0f;
    bool isSecondClick = false;
};

} // namespace corvane
