#pragma once

#include "TagPills.h"

#include <juce_data_structures/juce_data_structures.h>

namespace fennik
{

/** What the chosen presets say of themselves, with their tags: a click takes one off, and a text puts new ones on. */
class PresetDetails : public juce::Component
{
public:
    PresetDetails();

    void setPresets (std::vector<juce::ValueTree>);

    /** Puts on the tags that have been typed. */
    void finishTyping();

    /** Behind what is typed. */
    void setFieldColour (juce::Colour);

    std::function<void (const juce::String& tag)> onAddition, onRemoval;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    juce::Rectangle<int> getTextArea() const;

    std::vector<juce::ValueTree> presets;
    std::unique_ptr<juce::Drawable> picture;
    TagPills tags { TagPills::Sign::cross };
    juce::TextEditor newTags;
};

} // namespace fennik
