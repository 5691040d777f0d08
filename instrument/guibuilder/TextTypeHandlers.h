#pragma once

#include "ComponentTypeHandler.h"

namespace fennik
{

/** What labels and text editors share: the user types a text, or a value as it is written. */
class TypedTextHandler : public ComponentTypeHandler
{
protected:
    using ComponentTypeHandler::ComponentTypeHandler;

    juce::String getText (GlobalParameterId, float value, bool isEditable) const;

    /** What can't be read as a value changes nothing. */
    void sendTyped (GlobalParameterId, const juce::String&);

    void showNewest (juce::Component&);
};

/** Shows the text of a parameter, and lets the user type another where "edit" says so. */
class LabelTypeHandler : public TypedTextHandler, private juce::Label::Listener
{
public:
    explicit LabelTypeHandler (GUIComponentBuilder&);

    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
    void setComponentValue (juce::Component&, GlobalParameterId, float) override;
    void finishTyping (juce::Component&) override;

private:
    void labelTextChanged (juce::Label*) override;
    void editorShown (juce::Label*, juce::TextEditor&) override;
    void editorHidden (juce::Label*, juce::TextEditor&) override;
};

/** Longer texts. What was typed counts once the editor loses the keyboard or the window closes. */
class TextEditorTypeHandler : public TypedTextHandler, private juce::TextEditor::Listener
{
public:
    explicit TextEditorTypeHandler (GUIComponentBuilder&);

    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
    void setComponentValue (juce::Component&, GlobalParameterId, float) override;
    void finishTyping (juce::Component&) override;

private:
    void textEditorFocusLost (juce::TextEditor&) override;
    void textEditorEscapeKeyPressed (juce::TextEditor&) override;
};

} // namespace fennik
