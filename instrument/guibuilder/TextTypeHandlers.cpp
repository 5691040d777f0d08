/*
 * Connects labels and text editors to parameters in both directions. A value comes in through
 * setComponentValue, which writes it as getText returns it; typed text goes out through sendTyped,
 * and showNewest then reads the parameter back. While the user is typing, incoming values are
 * dropped unless the builder is refreshing, so the end of the typing has to fetch the newest one.
 * To tell typed text from displayed text, both handlers keep the displayed one in the component's
 * property `shownText`: the label handler when the label's editor opens, the text editor handler
 * whenever it shows a value.
 */
#include "TextTypeHandlers.h"

#include "GUIComponentBuilder.h"
#include "instrument/model/AurikParameterManager.h"

namespace fennik
{

static const juce::Font usualFont { 13.0f };

/** What was there before the user typed. */
static const juce::Identifier shownText { "shownText" };

/** False for a number, whose value the user types as it is written. */
static bool holdsText (GlobalParameterId id)    { return AurikParameterManager::getDescriptor (id).isString(); }

juce::String TypedTextHandler::getText (GlobalParameterId id, float value, bool isEditable) const
{
    return isEditable && holdsText (id) ? getControls().getParameterString (id) : getControls().getParameterDisplayText (id, value);
}

// A text goes out with the number it begins with, limited to the range from 0 to 1: "0.5" gives
// 0.5, "12" gives 1 and "abc" gives 0.
void TypedTextHandler::sendTyped (GlobalParameterId id, const juce::String& text)
{
    // A parameter that holds a text has a value beside it, which tells the others that the text has changed.
    if (holdsText (id))
        return sendText (id, text, juce::jlimit (0.0f, 1.0f, text.getFloatValue()));

    if (id == noParameter)
        return;

    // The limit comes before the comparison, so a result of 1.2 sends nothing when the parameter
    // is at 1 already. The comparison is exact: a text that was rounded for display may read as a
    // slightly different value and be sent, which is why the callers first make sure that the text
    // has really changed.
    if (const auto value = juce::jlimit (0.0f, 1.0f, getControls().getParameterValueFromText (id, text)); value != getControls().getParameterValue (id))
        sendValue (id, value);
}

// Goes through the virtual setComponentValue, so the rules about typing in progress hold here too.
void TypedTextHandler::showNewest (juce::Component& component)
{
    if (const auto id = getParameter (component, BindingIdentifiers::index); id != noParameter)
        setComponentValue (component, id, getControls().getParameterValue (id));
}

//==============================================================================
LabelTypeHandler::LabelTypeHandler (GUIComponentBuilder& owner) : TypedTextHandler (owner)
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
    // Either word may stand anywhere in the text, so both clicks can be allowed at once. The last
    // argument keeps what was typed when the label loses the focus.
    label.setEditable (edit.contains ("single"), edit.contains ("double"), false);

    // Updating the same label again doesn't register the handler twice, as a JUCE listener list
    // takes each listener once.
    if (edit.isNotEmpty())
        label.addListener (this);
}

// A value that comes during typing isn't kept for later. When the typing ends, editorHidden or
// labelTextChanged asks for the newest one.
void LabelTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId id, float value)
{
    auto& label = static_cast<juce::Label&> (component);

    // A new text ends the typing, as it should when another instrument comes.
    if (! label.isBeingEdited() || builder.isRefreshing())
        label.setText (getText (id, value, label.isEditableOnSingleClick() || label.isEditableOnDoubleClick()), juce::dontSendNotification);
}

void LabelTypeHandler::editorShown (juce::Label* label, juce::TextEditor&)    { label->getProperties().set (shownText, label->getText()); }

/** The parameter may have moved on meanwhile. Only what was typed is to move it back. */
void LabelTypeHandler::editorHidden (juce::Label* label, juce::TextEditor& editor)
{
    // A different text was typed. JUCE goes on to compare it with the label's text and calls
    // labelTextChanged, which sends it.
    if (editor.getText() != label->getProperties()[shownText].toString())
        return;

    showNewest (*label);
    // The label has just taken the newest text, and JUCE compares the editor with it after this
    // call. If the editor opened at "3.0" and the parameter has moved to "5.0", the "3.0" left in
    // the editor would count as typed and be sent.
    editor.setText (label->getText(), false);
}

void LabelTypeHandler::labelTextChanged (juce::Label* label)
{
    sendTyped (getParameter (*label, BindingIdentifiers::index), label->getText());
    // Replaces the typed text by the parameter's own way of writing the value that it now has.
    showNewest (*label);
}

// False keeps the typed text, so this ends like any other typing: first editorHidden, then
// labelTextChanged if the text is a new one.
void LabelTypeHandler::finishTyping (juce::Component& component)    { static_cast<juce::Label&> (component).hideEditor (false); }

//==============================================================================
TextEditorTypeHandler::TextEditorTypeHandler (GUIComponentBuilder& owner) : TypedTextHandler (owner)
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
    // Stays in force for text inserted later, so it also covers what setComponentValue writes.
    editor.applyFontToAllText (element.getFont ("font").value_or (usualFont));
    editor.setText (element.getText ("text"), false);
    editor.setReadOnly (! isEditable);
    editor.setWantsKeyboardFocus (isEditable);
    editor.setMouseClickGrabsKeyboardFocus (isEditable);

    // Text in a JUCE editor keeps the colour it was inserted with, so changing the colour id alone
    // wouldn't reach text that is already there.
    if (const auto colour = element.getColour ("textColour", juce::Colours::white))
        editor.applyColourToAllText (*colour);

    if (isEditable)
        editor.addListener (this);
}

void TextEditorTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId id, float value)
{
    auto& editor = static_cast<juce::TextEditor&> (component);

    // As with labels
    if (! editor.isReadOnly() && editor.hasKeyboardFocus (true) && ! builder.isRefreshing())
        return;

    const auto text = getText (id, value, ! editor.isReadOnly());

    if (text != editor.getText())
        editor.setText (text, false);

    // Taken from the editor and not from `text`, because JUCE changes line breaks on insertion,
    // for example "\r\n" to "\n" with several lines. finishTyping would otherwise take that
    // difference for typing.
    editor.getProperties().set (shownText, editor.getText());
}

void TextEditorTypeHandler::textEditorFocusLost (juce::TextEditor& editor)    { finishTyping (editor); }

/** Takes back what was typed, as in labels. */
void TextEditorTypeHandler::textEditorEscapeKeyPressed (juce::TextEditor& editor)
{
    // The old text must be back before the focus goes: losing the focus calls finishTyping, which
    // then finds nothing typed and just shows the newest value.
    editor.setText (editor.getProperties()[shownText].toString(), false);
    editor.giveAwayKeyboardFocus();
}

void TextEditorTypeHandler::finishTyping (juce::Component& component)
{
    auto& editor = static_cast<juce::TextEditor&> (component);

    if (editor.isReadOnly())
        return;

    if (const auto text = editor.getText(); text != editor.getProperties()[shownText].toString())
    {
        // Noted before sending, so that a second call, such as the loss of focus after
        // finishTyping was called from outside, doesn't send the same text again.
        editor.getProperties().set (shownText, text);
        sendTyped (getParameter (editor, BindingIdentifiers::index), text);
    }

    // Needed even if nothing was typed, since values were dropped while the editor had the
    // keyboard. An editor that still has it stays as it is.
    showNewest (editor);
}

} // namespace fennik
