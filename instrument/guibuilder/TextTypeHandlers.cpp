#include "TextTypeHandlers.h"

namespace fennik
{

static const juce::Font usualFont { 13.0f };

/** A parameter that holds a text has a value beside it, which tells the others that the text has changed. */
static float getNumber (const juce::String& text)    { return juce::jlimit (0.0f, 1.0f, text.getFloatValue()); }

LabelTypeHandler::LabelTypeHandler (GUIComponentBuilder& owner) : ComponentTypeHandler (owner)
{
    addColour (juce::Label::backgroundColourId, "backgroundColour");
    addColour (juce::Label::textColourId, "textColour");
    addColour (juce::Label::outlineColourId, "outlineColour");
    addColour (juce::Label::backgroundWhenEditingColourId, "backgroundWhenEditingColour");
    addColour (juce::Label::textWhenEditingColourId, "textWhenEditingColour");
    addColour (juce::Label::outlineWhenEditingColourId, "outlineWhenEditingColour");
}

std::unique_ptr<juce::Component> LabelTypeHandler::createComponent (const DefinitionElement&)    { return std::make_unique<juce::Label>(); }

void LabelTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ComponentTypeHandler::updateComponent (component, element);

    auto& label = static_cast<juce::Label&> (component);
    label.setText (element.getText ("text"), juce::dontSendNotification);
    label.setJustificationType (element.getJustification ("justification"));
    label.setFont (element.getFont ("font").value_or (usualFont));

    const auto& edit = element.getText ("edit");
    label.setEditable (edit.contains ("single"), edit.contains ("double"), false);

    if (edit.isNotEmpty())
        label.addListener (this);
}

void LabelTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId id, float value)
{
    auto& label = static_cast<juce::Label&> (component);
    const auto isEditable = label.isEditableOnSingleClick() || label.isEditableOnDoubleClick();
    label.setText (isEditable ? getControls().getParameterString (id) : getControls().getParameterDisplayText (id, value), juce::dontSendNotification);
}

void LabelTypeHandler::labelTextChanged (juce::Label* label)
{
    sendText (getParameter (*label, BindingIdentifiers::index), label->getText(), getNumber (label->getText()));
}

void LabelTypeHandler::finishTyping (juce::Component& component)    { static_cast<juce::Label&> (component).hideEditor (false); }

//==============================================================================
/** The text that a text editor had before the user typed. */
static const juce::Identifier shownText { "shownText" };

TextEditorTypeHandler::TextEditorTypeHandler (GUIComponentBuilder& owner) : ComponentTypeHandler (owner)
{
    addColour (juce::TextEditor::backgroundColourId, "backgroundColour");
    addColour (juce::TextEditor::textColourId, "textColour");
    addColour (juce::TextEditor::outlineColourId, "outlineColour");
    addColour (juce::TextEditor::highlightColourId, "highlightColour");
    addColour (juce::TextEditor::highlightedTextColourId, "highlightedTextColour");
    addColour (juce::TextEditor::focusedOutlineColourId, "focusedOutlineColour");
    addColour (juce::TextEditor::shadowColourId, "shadowColour");
}

std::unique_ptr<juce::Component> TextEditorTypeHandler::createComponent (const DefinitionElement&)
{
    return std::make_unique<juce::TextEditor>();
}

void TextEditorTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ComponentTypeHandler::updateComponent (component, element);

    auto& editor = static_cast<juce::TextEditor&> (component);
    const auto isEditable = element.isTrue ("editable", false);
    editor.setMultiLine (element.isTrue ("multiLine", false), element.isTrue ("wordWrap", true));
    editor.setReturnKeyStartsNewLine (element.isTrue ("consumeReturn", false));
    editor.setTabKeyUsedAsCharacter (element.isTrue ("consumeTab", false));
    editor.applyFontToAllText (element.getFont ("font").value_or (usualFont));
    editor.setText (element.getText ("text"), false);
    editor.setReadOnly (! isEditable);
    editor.setWantsKeyboardFocus (isEditable);
    editor.setMouseClickGrabsKeyboardFocus (isEditable);

    if (const auto colour = element.getColour ("textColour", juce::Colours::white))
        editor.applyColourToAllText (*colour);

    if (isEditable)
        editor.addListener (this);
}

void TextEditorTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId id, float value)
{
    auto& editor = static_cast<juce::TextEditor&> (component);
    const auto text = editor.isReadOnly() ? getControls().getParameterDisplayText (id, value) : getControls().getParameterString (id);

    if (text != editor.getText())
        editor.setText (text, false);

    editor.getProperties().set (shownText, editor.getText());
}

void TextEditorTypeHandler::textEditorFocusLost (juce::TextEditor& editor)    { finishTyping (editor); }

void TextEditorTypeHandler::finishTyping (juce::Component& component)
{
    auto& editor = static_cast<juce::TextEditor&> (component);
    const auto text = editor.getText();

    if (editor.isReadOnly() || text == editor.getProperties()[shownText].toString())
        return;

    editor.getProperties().set (shownText, text);
    sendText (getParameter (editor, BindingIdentifiers::index), text, getNumber (text));
}

} // namespace fennik
