/*
 * Builds a program menu from a made-up list of programs and compares it, written out as one line
 * of text, with the expected folders, order and item numbers.
 */
#include "TestProcessor.h"

#include "effects/editor/ProgramMenu.h"

#include <gtest/gtest.h>

using namespace corvane;

static juce::String list (const juce::PopupMenu& menu)
{
    juce::StringArray items;

    for (juce::PopupMenu::MenuItemIterator iterator (menu); iterator.next();)
    {
        const auto& item = iterator.getItem();
        // A separator becomes "-", a submenu its name with its own list in brackets, by recursion,
        // and any other item its text and its number.
        items.add (item.isSeparator ? "-" : item.subMenu != nullptr ? item.text + " (" + list (*item.subMenu) + ")" : item.text + " " + juce::String (item.itemID));
    }

    return items.joinIntoString (", ");
}

TEST (ProgramMenu, HasTheFoldersInWhichPresetsLie)
{
    const juce::ScopedJuceInitialiser_GUI juce;
    TestProcessor processor ({ { "drive", { 0.0f, 1.0f }, 0.0f } });
    const auto add = [&] (const char* name, const char* path, bool isUsers)
    {
        const auto file = processor.getPresetsFolder().getChildFile (path);
        // Only the path is entered in the list; no file is written.
        processor.programs.appendChild ({ "PROGRAM", { { "name", name }, { "path", file.getFullPathName() }, { "userProgram", isUsers } } }, nullptr);
    };

    add ("Wide", "factory/Drums/Wide.preset", false);
    add ("Ten", "factory/10.preset", false);
    add ("Mine", "user/Mine.preset", true);
    add ("Live", "user/My band/Live.preset", true);
    add ("Given", "from a friend/Given.preset", true);

    // The numbers are 100 plus the place in the list, whatever the order shown: "Given" was added
    // last and has 104, yet its folder leads the user's part, in which case does not matter.
    EXPECT_EQ (list (createProgramMenu (processor, 100)), "Drums (Wide 100), Ten 101, -, from a friend (Given 104), Mine 102, My band (Live 103), -");
}
