#pragma once

#include "PluginLookAndFeel.h"

namespace corvane
{

/** What a button shows: a picture, a word, or a picture with a word under it. */
struct ButtonIcon
{
    ButtonIcon (const juce::Path& outline) : path (outline) {}
    ButtonIcon (const juce::String& word, const juce::Path& outline = {}) : caption (word), path (outline) {}
    ButtonIcon (const PluginIconSet::Drawing& picture) : drawing (picture.get()) {}

    juce::String caption;
    juce::Path path;
    const juce::Drawable* drawing = nullptr; ///< takes the button's colour
};

/** A button that is an icon. It leaves the keyboard to the host. */
class IconButton : public juce::Button
{
public:
    enum class Style
    {
        plain, ///< always as bright as text
        dimmed ///< faint while it is off
    };

    /** The margin keeps the icon off the button's edges, in pixels. */
    IconButton (Style, ButtonIcon, int margin = 2);

    /** The width that the caption needs. */
    int getBestWidth() const;

protected:
    void paintButton (juce::Graphics&, bool isMouseOver, bool isButtonDown) override;

private:
    juce::Colour getIconColour() const;

    const Style style;
    const ButtonIcon icon;
    const int margin;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (IconButton)
};

/** A character's outline in the windows' own type, for icons that are letters. */
juce::Path getLetterPath (juce::juce_wchar letter);

} // namespace corvane
