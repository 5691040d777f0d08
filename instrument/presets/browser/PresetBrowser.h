#pragma once

#include <juce_data_structures/juce_data_structures.h>
#include <juce_gui_basics/juce_gui_basics.h>

#include <functional>
#include <memory>
#include <vector>

namespace corvane_utilities
{

/** Finds one of many presets: each column of values narrows what the columns to its right and the list have to offer.

    The presets are the children of one tree. What they hold, and what it means, only the owner knows. Looks and layout come from
    a look-and-feel with LookAndFeelMethods, on the browser or on a parent; without one there are bare lists.
*/
class PresetBrowser : public juce::Component, private juce::ValueTree::Listener, private juce::AsyncUpdater
{
public:
    using Presets = std::vector<juce::ValueTree>;

    /** What a column lists, and what it lets pass. */
    struct Filter
    {
        juce::String name;
        juce::Colour colour;
        std::function<juce::StringArray (const Presets&)> getValues;                          ///< of the presets that reach the column, in the order to show
        std::function<bool (const juce::StringArray& selected, const juce::ValueTree&)> matches; ///< is asked even when nothing is selected
    };

    /** Shows the selected preset beside the list. */
    struct PreviewComponent : juce::Component
    {
        /** Also called when the preset has changed; invalid when none is selected. */
        virtual void setPreset (const juce::ValueTree&) = 0;
    };

    struct LookAndFeelMethods
    {
        virtual ~LookAndFeelMethods() = default;

        virtual void drawPresetListItem (juce::Graphics&, const juce::ValueTree& preset, juce::Rectangle<int>, bool isSelected) = 0;
        virtual void drawFilterListItem (juce::Graphics&, const juce::String& value, juce::Rectangle<int>, bool isSelected) = 0;
        virtual void drawPresetListBackground (juce::Graphics&, juce::Rectangle<int>) = 0;
        virtual int getFilterHeaderHeight() = 0;
        virtual void drawFilterBackground (juce::Graphics&, juce::Colour, juce::Rectangle<int>) = 0;
        virtual void drawFilterHeader (juce::Graphics&, const juce::String& name, juce::Colour, juce::Rectangle<int>) = 0;

        /** Places the parts in the browser. There may be no preview. */
        virtual void layoutPresetBrowser (PresetBrowser&, const std::vector<juce::Component*>& columns, juce::Component& list, juce::Component* preview) = 0;
    };

    explicit PresetBrowser (juce::ValueTree presets);
    ~PresetBrowser() override;

    /** Adds a column at the right. All columns start anew, with nothing selected. */
    void addFilter (Filter);

    /** Further narrows the list. */
    void setPresetFilter (std::function<bool (const juce::ValueTree&)>);

    /** Negative when the first one goes before the second. */
    void setPresetComparator (std::function<int (const juce::ValueTree&, const juce::ValueTree&)>);

    void setPreviewComponent (std::unique_ptr<PreviewComponent>);

    /** Does nothing when the list doesn't show it. */
    void selectPreset (const juce::ValueTree&);

    void clearFilterSelection (int column);

    /** The arrow keys then go through the list. */
    void giveKeyboardToList();

    /** To be called when the preset filter would decide differently. */
    void refresh()    { refreshFrom (0); }

    /** Another preset is selected; invalid when none is. The first of the list is while the one that was chosen isn't there. */
    std::function<void (const juce::ValueTree&)> onPresetSelected;

    /** By a double click or the Return key. */
    std::function<void (const juce::ValueTree&)> onPresetActivated;

    void resized() override;
    void lookAndFeelChanged() override    { resized(); }

private:
    class FilterComponent;
    class PresetList;

    static LookAndFeelMethods* findLookAndFeelMethods (const juce::Component&);
    static void setUpListBox (juce::ListBox&, juce::Component& owner);

    void readPresets();
    void refreshFrom (size_t column);
    const Presets& getPresetsFor (size_t column) const;
    void presetSelected (const juce::ValueTree&);

    void handleAsyncUpdate() override;
    void valueTreePropertyChanged (juce::ValueTree&, const juce::Identifier&) override    { triggerAsyncUpdate(); }
    void valueTreeChildAdded (juce::ValueTree&, juce::ValueTree&) override    { triggerAsyncUpdate(); }
    void valueTreeChildRemoved (juce::ValueTree&, juce::ValueTree&, int) override    { triggerAsyncUpdate(); }
    void valueTreeChildOrderChanged (juce::ValueTree&, int, int) override    { triggerAsyncUpdate(); }

    juce::ValueTree presetsTree;
    Presets allPresets;
    std::vector<Filter> filters;
    std::vector<std::unique_ptr<FilterComponent>> filterComponents;
    std::unique_ptr<PresetList> presetList;
    std::unique_ptr<PreviewComponent> preview;
    juce::ValueTree selectedPreset;
};

} // namespace corvane_utilities
