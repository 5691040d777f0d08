/*
 * Drives the preset table and the tag list with clicks and keys and reads the outcome from row
 * counts, sort order, scroll bars and bounds. The fixture fills a library with three presets, on
 * which each test builds its component. The table's list is found among its children by type.
 * Where clicks or new presets change it, the message loop runs before it is read.
 */
#include "instrument/common/Identifiers.h"
#include "instrument/presets/PresetTable.h"
#include "tests/instrument/widgets/TestWindow.h"
#include "tests/platform/MessageLoop.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

struct Presets : testing::Test
{
    Presets()
    {
        // Tags are joined by a bar: Bass finds Deep and Wide, Lead finds Tiny, and no preset has
        // both.
        for (auto [name, tags] : { std::pair { "Deep", "Bass|Warm_Soft" }, { "Wide", "Bass" }, { "Tiny", "Lead" } })
            library.getLibraryTree().appendChild ({ PresetIdentifiers::preset, { { PresetIdentifiers::name, name }, { PresetIdentifiers::tags, tags } } }, nullptr);
    }

    // Declared before the library, so that JUCE is up before it and goes down after it.
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    PresetLibrary library { {}, "*.none" };
};

} // namespace

TEST_F (Presets, AreNarrowedByClicksOnTags)
{
    PresetTable table (library);
    table.setSize (400, 300);
    TestWindow window (table);

    const auto getNumRows = [&]
    {
        runMessageLoop (20);

        for (auto* child : table.getChildren())
            if (auto* list = dynamic_cast<juce::TableListBox*> (child))
                return list->getModel()->getNumRows();

        // No expected count is -1, so a list that isn't found can't pass for an empty one.
        return -1;
    };

    const juce::Point<float> bass { 10.0f, 10.0f }, lead { 50.0f, 10.0f };
    EXPECT_EQ (getNumRows(), 3);
    window.click (bass);
    EXPECT_EQ (getNumRows(), 2);
    // A plain click adds Lead to Bass, which no preset satisfies; with ctrl Lead is chosen alone,
    // which leaves Tiny.
    window.click (lead);
    EXPECT_EQ (getNumRows(), 0);
    window.click (lead, TestWindow::ctrl);
    EXPECT_EQ (getNumRows(), 1);

    window.rightClick (lead);
    EXPECT_EQ (getNumRows(), 1);
    EXPECT_FALSE (juce::PopupMenu::dismissAllActiveMenus());
}

TEST_F (Presets, AreSortedByTheKeyboardToo)
{
    PresetTable table (library);

    for (auto* child : table.getChildren())
    {
        if (auto* list = dynamic_cast<juce::TableListBox*> (child))
        {
            juce::Component& header = list->getHeader();
            EXPECT_TRUE (list->getHeader().isSortedForwards());
            header.keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
            EXPECT_FALSE (list->getHeader().isSortedForwards());
            header.keyPressed (juce::KeyPress (juce::KeyPress::rightKey));
            EXPECT_EQ (list->getHeader().getSortColumnId(), PresetTableModel::tags);
        }
    }
}

TEST_F (Presets, ThatArriveLaterLeaveTheColumnsInSight)
{
    PresetTable table (library);
    table.setSize (700, 500);
    TestWindow window (table);
    runMessageLoop (20);

    // The rows now need a vertical bar, and the columns must give up its width, or a horizontal
    // one would appear.
    for (int i = 0; i < 50; ++i)
        library.getLibraryTree().appendChild ({ PresetIdentifiers::preset, { { PresetIdentifiers::name, i } } }, nullptr);

    runMessageLoop (20);

    for (auto* child : table.getChildren())
    {
        if (auto* list = dynamic_cast<juce::TableListBox*> (child))
        {
            EXPECT_TRUE (list->getVerticalScrollBar().isVisible());
            EXPECT_FALSE (list->getHorizontalScrollBar().isVisible());
        }
    }
}

TEST_F (Presets, TagsFoldAwayAndOfferToBeRemoved)
{
    TagManager manager;
    manager.addLibrary (library);

    TagComponent tags (manager);
    tags.setHeaderShown (true);
    tags.setSize (300, 100);
    TestWindow window (tags);

    // Below the 12 pixels of header, so this hits the view: a menu opens, but no tag is chosen.
    window.rightClick ({ 10.0f, 22.0f });
    EXPECT_TRUE (juce::PopupMenu::dismissAllActiveMenus());
    EXPECT_TRUE (manager.getSelectedTags().isEmpty());

    auto& view = *tags.getChildComponent (0);
    EXPECT_EQ (view.getBounds(), juce::Rectangle<int> (0, 12, 300, 88));
    window.click ({ 5.0f, 5.0f });
    EXPECT_FALSE (view.isVisible());
    window.click ({ 5.0f, 5.0f });
    EXPECT_TRUE (view.isVisible());
}
