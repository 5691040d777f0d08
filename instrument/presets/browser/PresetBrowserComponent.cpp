#include "PresetBrowserComponent.h"

#include "instrument/common/Identifiers.h"
#include "instrument/presets/IconPathLibrary.h"
#include "instrument/widgets/looks/SamplePlayerLookAndFeel.h"

#include <unordered_set>

namespace fennik
{

using corvane_utilities::PresetBrowser;

static constexpr int headerHeight = 22;

/** Dark lists with light text, tinted by their column's colour. */
class PresetBrowserComponent::Look : public SamplePlayerLookAndFeel, public PresetBrowser::LookAndFeelMethods
{
public:
    int getDefaultScrollbarWidth() override    { return 10; }
    int getFilterHeaderHeight() override    { return headerHeight; }

    void drawPresetListItem (juce::Graphics& g, const juce::ValueTree& preset, juce::Rectangle<int> area, bool isSelected) override
    {
        drawRow (g, preset[PresetIdentifiers::name].toString(), area, isSelected);
    }

    void drawFilterListItem (juce::Graphics& g, const juce::String& value, juce::Rectangle<int> area, bool isSelected) override
    {
        drawRow (g, value.isEmpty() ? "[empty]" : value, area, isSelected);
    }

    void drawPresetListBackground (juce::Graphics& g, juce::Rectangle<int> area) override    { drawBackground (g, juce::Colour (0xff1a1a1a), area); }

    void drawFilterBackground (juce::Graphics& g, juce::Colour colour, juce::Rectangle<int> area) override
    {
        drawBackground (g, colour.withMultipliedBrightness (0.25f), area);
    }

    void drawFilterHeader (juce::Graphics& g, const juce::String& name, juce::Colour colour, juce::Rectangle<int> area) override
    {
        drawBackground (g, colour, area);
        g.setColour (juce::Colours::white);
        g.setFont (juce::Font (14.0f, juce::Font::bold));
        g.drawText (name, area.reduced (4, 0), juce::Justification::centredLeft, true);
    }

    void layoutPresetBrowser (PresetBrowser& browser, const std::vector<juce::Component*>& columns, juce::Component& list, juce::Component* preview) override
    {
        auto area = browser.getLocalBounds();
        const auto columnWidth = browser.proportionOfWidth (0.66f) / std::max (1, (int) columns.size());

        for (auto* column : columns)
            column->setBounds (area.removeFromLeft (columnWidth));

        // Level with the columns' headers, the search box has its place.
        area.removeFromTop (headerHeight);
        list.setBounds (area.removeFromTop (area.getHeight() / 2));

        if (preview != nullptr)
            preview->setBounds (area.reduced (1));
    }

private:
    static void drawRow (juce::Graphics& g, const juce::String& text, juce::Rectangle<int> area, bool isSelected)
    {
        g.setColour (juce::Colours::white.withAlpha (0.8f));

        if (isSelected)
        {
            g.fillRect (area.reduced (1));
            g.setColour (juce::Colours::black);
        }

        g.drawText (text, area.reduced (4, 0), juce::Justification::centredLeft, true);
    }

    static void drawBackground (juce::Graphics& g, juce::Colour colour, juce::Rectangle<int> area)
    {
        g.setColour (colour);
        g.fillRect (area);
        g.setColour (juce::Colours::black);
        g.drawRect (area);
    }
};

//==============================================================================
/** What the preset says of itself, below the picture of its category. */
class PresetBrowserComponent::Preview : public PresetBrowser::PreviewComponent
{
public:
    Preview()    { setInterceptsMouseClicks (false, false); }

private:
    void setPreset (const juce::ValueTree& newPreset) override
    {
        preset = newPreset;
        icon = icons->createCategoryPicture (preset[PresetIdentifiers::category].toString());
        repaint();
    }

    void paint (juce::Graphics& g) override
    {
        auto area = getLocalBounds();
        const auto faint = juce::Colours::white.withAlpha (0.65f);
        g.setGradientFill ({ juce::Colour (0xff2b1e42), area.getCentre().toFloat(), juce::Colour (0xff181a2d), {}, true });
        g.fillRect (area);

        if (! preset.isValid())
        {
            g.setColour (faint);
            g.setFont (12.0f);
            g.drawFittedText ("No preset selected", area.reduced (5), juce::Justification::centred, 5, 1.0f);
            return;
        }

        if (icon != nullptr)
        {
            const auto upperHalf = area.withHeight (area.getHeight() / 2);
            const auto size = std::min (80, upperHalf.getHeight());
            icon->drawWithin (g, upperHalf.withSizeKeepingCentre (size, size).toFloat(), juce::RectanglePlacement::centred, 1.0f);
        }

        area.removeFromTop (area.getHeight() / 3);
        const auto third = area.getHeight() / 3;
        const auto names = area.withHeight (2 * third);

        g.setColour (juce::Colours::white);
        g.setFont (18.0f);
        g.drawText (preset[PresetIdentifiers::name].toString(), names, juce::Justification::centred, true);

        g.setColour (faint);
        g.setFont (16.0f);

        if (const auto author = preset[PresetIdentifiers::manufacturer].toString(); author.isNotEmpty())
            g.drawText ("by " + author, names.withTrimmedTop (44), juce::Justification::centred, true);

        g.setFont (12.0f);
        g.drawFittedText (preset[PresetIdentifiers::description].toString(), area.removeFromBottom (2 * third).reduced (5), juce::Justification::centred, 5, 1.0f);
    }

    juce::SharedResourcePointer<IconPathLibrary> icons;
    juce::ValueTree preset;
    std::unique_ptr<juce::Drawable> icon;
};

//==============================================================================
/** One value, or several with any of these between them. */
static juce::StringArray getWords (const juce::ValueTree& preset, const juce::Identifier& property)
{
    auto words = juce::StringArray::fromTokens (preset[property].toString(), "|,;/", {});
    words.trim();
    words.removeEmptyStrings();
    return words;
}

static juce::StringArray getText (const juce::ValueTree& preset, const juce::Identifier& property)    { return { preset[property].toString() }; }

using GetValues = juce::StringArray (*) (const juce::ValueTree&, const juce::Identifier&);

static PresetBrowser::Filter makeFilter (const char* name, juce::uint32 colour, const juce::Identifier& property, GetValues getValuesOf)
{
    const auto getValues = [=] (const PresetBrowser::Presets& presets)
    {
        std::unordered_set<juce::String> known;
        juce::StringArray values;

        for (auto& preset : presets)
            for (auto& value : getValuesOf (preset, property))
                if (known.insert (value).second)
                    values.add (value);

        values.sortNatural();
        return values;
    };

    const auto matches = [=] (const juce::StringArray& selected, const juce::ValueTree& preset)
    {
        if (selected.isEmpty())
            return true;

        const auto own = getValuesOf (preset, property);
        return std::any_of (own.begin(), own.end(), [&] (auto& value) { return selected.contains (value); });
    };

    return { name, juce::Colour (colour).withMultipliedBrightness (0.9f), getValues, matches };
}

static juce::DrawableButton makeClearButton()    { return { "X", juce::DrawableButton::ImageFitted }; }

PresetBrowserComponent::PresetBrowserComponent (PresetLibrary& library, const juce::ValueTree& selection)
    : watch (library, *this), look (std::make_unique<Look>()), browser (library.getLibraryTree()),
      clearButtons { makeClearButton(), makeClearButton(), makeClearButton(), makeClearButton() }
{
    browser.addFilter (makeFilter ("Author", 0xffa4542f, PresetIdentifiers::manufacturer, getText));
    browser.addFilter (makeFilter ("Category", 0xff9b2b2d, PresetIdentifiers::category, getText));
    browser.addFilter (makeFilter ("Style", 0xff9b4170, PresetIdentifiers::style, getWords));
    browser.addFilter (makeFilter ("Character", 0xff6b4597, PresetIdentifiers::character, getWords));

    browser.setPresetFilter ([this] (auto& preset) { return isFound (preset); });
    browser.setPresetComparator ([] (auto& a, auto& b)
    {
        return a[PresetIdentifiers::name].toString().compareNatural (b[PresetIdentifiers::name].toString());
    });
    browser.selectPreset (selection);
    browser.setPreviewComponent (std::make_unique<Preview>());
    browser.setLookAndFeel (look.get());
    addAndMakeVisible (browser);

    const auto colour = findColour (juce::TextButton::textColourOffId);
    const auto cross = juce::SharedResourcePointer<IconPathLibrary>()->createIconDrawable ("deletecircle", {}, colour, colour, 0.0f);

    for (size_t i = 0; i < clearButtons.size(); ++i)
    {
        clearButtons[i].setImages (cross.get());
        clearButtons[i].setMouseClickGrabsKeyboardFocus (false);
        clearButtons[i].onClick = [this, i] { browser.clearFilterSelection ((int) i); };
        addAndMakeVisible (clearButtons[i]);
    }

    searchBox.setTextToShowWhenEmpty ("Search", juce::Colours::lightgrey);
    searchBox.setColour (juce::TextEditor::backgroundColourId, juce::Colour (0xff333333));
    searchBox.setColour (juce::TextEditor::textColourId, juce::Colours::white);
    searchBox.setJustification (juce::Justification::centredLeft);
    searchBox.setIndents (4, 0);
    searchBox.onTextChange = [this] { browser.refresh(); };
    searchBox.onReturnKey = [this] { browser.giveKeyboardToList(); };
    addAndMakeVisible (searchBox);
    setSize (700, 500);
}

PresetBrowserComponent::~PresetBrowserComponent()    { browser.setLookAndFeel (nullptr); }

bool PresetBrowserComponent::isFound (const juce::ValueTree& preset) const
{
    const auto text = searchBox.getText();
    const auto has = [&] (auto& property) { return preset[property].toString().containsIgnoreCase (text); };
    return text.isEmpty() || has (PresetIdentifiers::name) || has (PresetIdentifiers::tags);
}

void PresetBrowserComponent::paint (juce::Graphics& g)
{
    g.fillAll (juce::Colours::black);
    watch.componentIsPainted();
}

void PresetBrowserComponent::resized()
{
    browser.setBounds (getLocalBounds());

    auto top = getLocalBounds().removeFromTop (headerHeight);
    const auto columnWidth = browser.proportionOfWidth (0.66f) / (int) clearButtons.size();

    for (auto& button : clearButtons)
        button.setBounds (top.removeFromLeft (columnWidth).removeFromRight (headerHeight + 1).withTrimmedRight (1).reduced (0, 1));

    searchBox.setBounds (top.reduced (1));
}

} // namespace fennik
