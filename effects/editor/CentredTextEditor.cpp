/*
 * Keeps a typed value centred and fitted to the box. Each change of text or size leads to
 * fitText(), which narrows the glyphs as far as its limit.
 */
#include "CentredTextEditor.h"

namespace corvane
{

CentredTextEditor::CentredTextEditor (const juce::String& name)
    : TextEditor (name)
{
    setJustification (juce::Justification::centred);
    setBorder ({});
    setIndents (0, 0);
    onTextChange = [this] { fitText(); };
}

void CentredTextEditor::resized()
{
    TextEditor::resized();
    fitText();
}

bool CentredTextEditor::keyPressed (const juce::KeyPress& key)
{
    if (key == juce::KeyPress ('a', juce::ModifierKeys::commandModifier, 0))
    {
        selectAll();
        return true;
    }

    return TextEditor::keyPressed (key);
}

void CentredTextEditor::performPopupMenuAction (int menuItemID)
{
    if (menuItemID == juce::StandardApplicationCommandIDs::selectAll)
        selectAll();
    else
        TextEditor::performPopupMenuAction (menuItemID);
}

void CentredTextEditor::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    // Going straight to Component hands the wheel to the parent instead of scrolling the text.
    Component::mouseWheelMove (event, wheel);
}

void CentredTextEditor::selectAll()
{
    moveCaretToTop (false);
    moveCaretToEnd (true);
}

void CentredTextEditor::fitText()
{
    constexpr auto narrowestScale = 0.7f;

    // Measured at full width, or the last squeeze would distort the result. In 100 pixels, text
    // 125 wide gets 0.8; text 200 wide would need 0.5 and stops at 0.7.
    const auto font = getFont().withHorizontalScale (1.0f);
    const auto textWidth = font.getStringWidthFloat (getText()), width = (float) getWidth();
    const auto scale = textWidth > width ? juce::jmax (narrowestScale, width / textWidth) : 1.0f;

    if (scale != getFont().getHorizontalScale())
        applyFontToAllText (font.withHorizontalScale (scale));
}

} // namespace corvane
