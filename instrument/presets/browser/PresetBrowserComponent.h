#pragma once

#include "PresetBrowser.h"
#include "instrument/presets/LibraryWatch.h"

#include <array>

namespace fennik
{

/** The instruments of the library by author, category, style and character, with a text to search for and a picture of the chosen one. */
class PresetBrowserComponent : public juce::Component
{
public:
    /** The selection is what was chosen in an earlier browser. */
    PresetBrowserComponent (PresetLibrary&, const juce::ValueTree& selection);
    ~PresetBrowserComponent() override;

    /** Tells what is selected and activated. */
    corvane_utilities::PresetBrowser& getBrowser() noexcept    { return browser; }

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    class Look;
    class Preview;

    bool isFound (const juce::ValueTree& preset) const;

    LibraryWatch watch;
    std::unique_ptr<Look> look;
    corvane_utilities::PresetBrowser browser;
    juce::TextEditor searchBox;
    std::array<juce::DrawableButton, 4> clearButtons;
};

} // namespace fennik
