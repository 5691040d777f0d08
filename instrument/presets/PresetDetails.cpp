/*
 * Shows the presets passed to setPresets(): a single one with picture, author and description,
 * several as a number, and in both cases their joined tags. It doesn't change a preset itself.
 * Clicked tags go out through onRemoval and typed ones through onAddition, so both must be set
 * before the user can act, and the result shows after the next setPresets().
 */
#include "PresetDetails.h"

#include "IconPathLibrary.h"
#include "PresetLibrary.h"
#include "instrument/common/Identifiers.h"

namespace fennik
{

static constexpr int margin = 8, titleHeight = 24, descriptionHeight = 34;

PresetDetails::PresetDetails()
{
    tags.onClick = [this] (auto& tag, auto&) { onRemoval (tag); };

    newTags.setFont (13.0f);
    newTags.setIndents (6, 0);
    newTags.setJustification (juce::Justification::centredLeft);
    newTags.onReturnKey = [this] { finishTyping(); };
    newTags.onEscapeKey = [this] { newTags.clear(); };

    // Both stay hidden until setPresets() has something to show.
    addChildComponent (tags);
    addChildComponent (newTags);
}

void PresetDetails::setPresets (std::vector<juce::ValueTree> newPresets)
{
    presets = std::move (newPresets);
    picture = presets.size() == 1 ? IconPathLibrary::createCategoryPicture (presets.front()[PresetIdentifiers::category].toString()) : nullptr;

    juce::StringArray all;

    for (auto& preset : presets)
        all.addArray (PresetLibrary::getOwnTags (preset));

    // Case counts: "Warm" and "warm" both stay.
    all.removeDuplicates (false);
    tags.setTags (all);
    tags.setVisible (! presets.empty());
    newTags.setVisible (! presets.empty());
    // The component keeps its size, but the tags move up or down with the number of presets.
    resized();
    repaint();
}

void PresetDetails::setFieldColour (juce::Colour colour)
{
    newTags.setColour (juce::TextEditor::backgroundColourId, colour);
    newTags.setTextToShowWhenEmpty (TRANS ("Add a tag"), colour.contrasting (0.376f));
}

/** Several at once have the marks between them that divide the words of a preset. */
void PresetDetails::finishTyping()
{
    auto words = juce::StringArray::fromTokens (newTags.getText().removeCharacters ("\""), "|,;/", {});
    words.trim();
    words.removeEmptyStrings();
    // Emptied before the words go out, so that a finishTyping() called from within onAddition
    // finds nothing to add twice.
    newTags.clear();

    for (auto& word : words)
        onAddition (word);
}

juce::Rectangle<int> PresetDetails::getTextArea() const
{
    // The text starts at x = margin + (height - margin), so exactly one height from the left,
    // beside the square that paint() gives the picture.
    return getLocalBounds().reduced (margin).withTrimmedLeft (getHeight() - margin);
}

void PresetDetails::resized()
{
    // Several have more tags, and no description.
    auto area = getTextArea().withTrimmedTop (titleHeight + (presets.size() > 1 ? 0 : descriptionHeight));
    newTags.setBounds (area.removeFromRight (140).removeFromTop (24));
    tags.setBounds (area.withTrimmedRight (margin));
}

void PresetDetails::paint (juce::Graphics& g)
{
    const auto bright = findColour (juce::TextEditor::textColourId), faint = bright.withMultipliedAlpha (0.65f);
    g.fillAll (findColour (juce::TextEditor::backgroundColourId));

    if (presets.empty())
    {
        g.setColour (faint);
        g.setFont (13.0f);
        g.drawText ("No preset selected", getLocalBounds(), juce::Justification::centred);
        return;
    }

    const auto& preset = presets.front();
    const auto isAlone = presets.size() == 1;

    if (picture != nullptr)
        picture->drawWithin (g, getLocalBounds().removeFromLeft (getHeight()).reduced (2 * margin).toFloat(), juce::RectanglePlacement::centred, 1.0f);

    auto area = getTextArea();
    auto line = area.removeFromTop (titleHeight);
    const auto title = isAlone ? preset[PresetIdentifiers::name].toString() : juce::String (presets.size()) + " " + TRANS ("presets");
    const juce::Font font (18.0f);
    g.setColour (bright);
    g.setFont (font);
    // The title takes its width off the line, and the author gets the rest. A title that is too
    // long takes the whole line.
    g.drawText (title, line.removeFromLeft (std::min (font.getStringWidth (title) + margin, line.getWidth())), juce::Justification::centredLeft);

    if (! isAlone)
        return;

    g.setColour (faint);
    g.setFont (13.0f);

    if (const auto author = preset[PresetIdentifiers::manufacturer].toString(); author.isNotEmpty())
        g.drawText ("by " + author, line, juce::Justification::centredLeft);

    // Two lines at most, and a scale of 1 keeps the letters from being squeezed.
    g.drawFittedText (preset[PresetIdentifiers::description].toString(), area.removeFromTop (descriptionHeight), juce::Justification::topLeft, 2, 1.0f);
}

} // namespace fennik
