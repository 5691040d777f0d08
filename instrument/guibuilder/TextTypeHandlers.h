#pragma once

#include "ComponentTypeHandler.h"

namespace fennik
{

/** Shows the text of a parameter, and lets the user type another where "edit" says so. */
class LabelTypeHandler : public ComponentTypeHandler, private juce::Label::Listener
{
public:
    explicit LabelTypeHandler (GUIComponentBuilder&);

    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
    void setComponentValue (juce::Component&, GlobalParameterId, float) override;
    void finishTyping (juce::Component&) override;

private:
    void labelTextChanged (juce::Label*) override;
};

/** Longer texts. What was typed counts once the editor loses the keyboard or the window closes. */
class TextEditorTypeHandler : public ComponentTypeHandler, private juce::TextEditor::Listener
{
public:
    explicit TextEditorTypeHandler (GUIComponentBuilder&);

    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
    void setComponentValue (juce::Component&, GlobalParameterId, float) override;
    void finishTyping (juce::Component&) override;

private:
    void textEditorFocusLost (juce::TextEditor&) override;
};

} // namespace fennik
