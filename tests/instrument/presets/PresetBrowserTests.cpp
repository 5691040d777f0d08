/*
 * Checks the preset browser's filter columns, search box and selection on a handful of presets.
 * The fixture puts the presets straight into the library's tree and then builds the panel on it;
 * the tests select rows in the list boxes and read back which presets remain. Changes of the tree
 * and the search text need a run of the message loop before they show, while column selections
 * work at once.
 */
#include "instrument/common/Identifiers.h"
#include "instrument/presets/browser/PresetBrowserComponent.h"
#include "tests/platform/MessageLoop.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

using Names = juce::StringArray;

/** The columns' lists from left to right, and then the presets. */
class Browser : public testing::Test
{
protected:
    Browser()
    {
        add ("Pad 10", "Anna", "Pad", "Dark/Warm, Soft");
        add ("Pad 2", "Anna", "Pad", "Warm");
        add ("Deep", "Ben", "Bass", "Acid; Dark");
        add ("Wide", "Ben", "Pad", "");

        panel = std::make_unique<PresetBrowserComponent> (library, juce::ValueTree());
        panel->getBrowser().onPresetSelected = [this] (auto& preset) { selected = preset[PresetIdentifiers::name].toString(); };
        panel->getBrowser().onPresetActivated = [this] (auto& preset) { activated = preset[PresetIdentifiers::name].toString(); };
    }

    void add (const char* name, const char* by, const char* kind, const char* words)
    {
        library.getLibraryTree().appendChild ({ PresetIdentifiers::preset, { { PresetIdentifiers::name, name },
                                                                             { PresetIdentifiers::manufacturer, by },
                                                                             { PresetIdentifiers::category, kind },
                                                                             { PresetIdentifiers::style, words },
                                                                             { PresetIdentifiers::tags, juce::String (by) + "|" + kind } } }, nullptr);
    }

    // The order counts: getList computes child positions from it, and the columns' values serve as
    // column numbers for clearFilterSelection.
    enum List { author, category, style, character, presets };

    juce::ListBox& getList (List wanted)
    {
        // The list of presets was there before the columns.
        const auto index = wanted == presets ? 0 : wanted + 1;
        // The cast to a reference throws if the panel's children are arranged differently, instead
        // of testing the wrong list.
        return dynamic_cast<juce::ListBox&> (*panel->getBrowser().getChildComponent (index)->getChildComponent (0));
    }

    int getNumRows (List list)    { return getList (list).getModel()->getNumRows(); }

    // Presses return on each row and collects the names that the callback reports, so it
    // overwrites activated but leaves selected alone.
    Names getPresets()
    {
        Names names;

        for (int row = 0; row < getNumRows (presets); ++row)
        {
            getList (presets).getModel()->returnKeyPressed (row);
            names.add (activated);
        }

        return names;
    }

    void search (const char* text)
    {
        for (auto* child : panel->getChildren())
            if (auto* box = dynamic_cast<juce::TextEditor*> (child))
                box->setText (text, true);

        runMessageLoop (20);
    }

    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    // Has no folders to search, so its presets are those that add puts in. The panel is declared
    // later and thus destroyed first.
    PresetLibrary library { {}, "*.none" };
    std::unique_ptr<PresetBrowserComponent> panel;
    juce::String selected, activated;
};

} // namespace

TEST_F (Browser, ColumnsNarrowWhatIsToTheirRight)
{
    EXPECT_EQ (getPresets(), Names ({ "Deep", "Pad 2", "Pad 10", "Wide" }));
    EXPECT_EQ (getNumRows (style), 4); // Acid, Dark, Soft, Warm

    getList (category).selectRow (0); // Bass
    EXPECT_EQ (getPresets(), Names ({ "Deep" }));
    EXPECT_EQ (getNumRows (author), 2);
    EXPECT_EQ (getNumRows (style), 2);

    getList (style).selectRow (1); // Dark
    getList (category).selectRow (1); // Pad alone: Dark is still there, now in the first row
    EXPECT_EQ (getPresets(), Names ({ "Pad 10" }));
    EXPECT_TRUE (getList (style).isRowSelected (0));

    getList (author).selectRow (1); // Ben: he has no dark pad, and the column forgets it
    EXPECT_EQ (getPresets(), Names ({ "Wide" }));

    // Without a category, Ben's two presets are back. Deep is dark and Wide isn't, so seeing both
    // proves that Dark was really dropped and not just hidden. Column 4 lies past character and
    // must change nothing.
    panel->getBrowser().clearFilterSelection (category);
    panel->getBrowser().clearFilterSelection (4);
    EXPECT_EQ (getPresets(), Names ({ "Deep", "Wide" }));
}

TEST_F (Browser, TheSelectionStaysWithTheChosenPreset)
{
    getList (presets).selectRow (2);
    EXPECT_EQ (selected, "Pad 10");

    add ("Atlas", "Ben", "Bass", "");
    runMessageLoop (20);
    EXPECT_TRUE (getList (presets).isRowSelected (3));

    // Pad 10 doesn't match, so the first row is selected in its place.
    search ("BASS");
    EXPECT_EQ (getPresets(), Names ({ "Atlas", "Deep" }));
    EXPECT_EQ (selected, "Atlas");

    search ("nothing like it");
    EXPECT_EQ (selected, "");

    // Pad 2 comes first among the matches, yet Pad 10 is selected: the user's choice outlasts
    // searches that hide it, and the stopgap Atlas doesn't replace it.
    search ("pa");
    EXPECT_EQ (selected, "Pad 10");
}
