/*
 * Checks how presets are read from a folder, tagged, filtered and listed. The fixture writes real
 * instrument files into a temporary folder, and a PresetLibrary turns them into a tree of items
 * with tags while the message loop runs. PresetTableModel makes rows from such trees, and
 * TagManager gathers the tags of one or more libraries and keeps the chosen ones. Two of the tests
 * build their trees by hand and need no files.
 */
#include "instrument/common/Identifiers.h"
#include "instrument/model/InstrumentDocument.h"
#include "instrument/presets/PresetTable.h"
#include "tests/platform/MessageLoop.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

class Presets : public testing::Test
{
protected:
    Presets()    { folder.createDirectory(); }
    ~Presets() override    { folder.deleteRecursively(); }

    // Writes an instrument by Anna, so her name is among the tags of each saved preset. The
    // document gets no name; the tests find the preset under its file name.
    juce::File save (const juce::String& path, const juce::String& category, const juce::String& character = {})
    {
        FennikInstrumentDocument document;
        document.setStringValueNoUndo (InstrumentParameter::author, "Anna");
        document.setStringValueNoUndo (InstrumentParameter::category, category);
        document.setStringValueNoUndo (InstrumentParameter::character, character);

        const auto file = folder.getChildFile (path + ".fennikinstrument");
        file.getParentDirectory().createDirectory();
        // A juce::FileOutputStream appends to a file that exists, so saving twice would otherwise
        // leave two documents in one file.
        file.deleteFile();
        juce::FileOutputStream stream (file);
        document.writeToStream (stream);
        return file;
    }

    PresetLibrary& open()
    {
        library = std::make_unique<PresetLibrary> (std::vector<juce::File> { folder }, "*.fennikinstrument");
        return *library;
    }

    /** Lets the message loop run until the library has this many presets, and a moment longer. */
    void waitFor (int numPresets)
    {
        // A failed ASSERT leaves just this helper and the calling test goes on. The extra time
        // afterwards lets a surplus preset turn up before the tags are checked.
        ASSERT_TRUE (runMessageLoopUntil (2000, [&] { return library->getLibraryTree().getNumChildren() == numPresets; }));
        runMessageLoop (50);
    }

    juce::StringArray getNames (PresetTableModel& model)
    {
        juce::StringArray names;

        for (int i = 0; i < model.getNumRows(); ++i)
            names.add (model.getItemForRow (i)[PresetIdentifiers::name].toString());

        return names;
    }

    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    const juce::File folder = juce::File::createTempFile ("presets");
    std::unique_ptr<PresetLibrary> library;
};

using Names = juce::StringArray;

} // namespace

TEST_F (Presets, FilesBringTheirTagsAndFollowTheFolder)
{
    save ("Deep", "Bass , Synth", "Dark; Warm");
    save ("sub/Wide", "Pad");
    folder.getChildFile ("broken.fennikinstrument").replaceWithText ("no instrument");
    // The link points back to the folder that holds it. The scan must neither run in circles nor
    // count presets twice, so two remain, and the broken file adds none.
    folder.createSymbolicLink (folder.getChildFile ("sub/again"), true);

    open();
    waitFor (2);
    EXPECT_EQ (library->getTags(), Names ({ "Anna", "Bass", "Dark", "Pad", "Synth", "Warm" }));

    // One changes, one goes, one comes.
    save ("Deep", "Lead");
    folder.getChildFile ("sub/Wide.fennikinstrument").deleteFile();
    save ("Third", "Bell");
    library->reload();
    // There are two presets before and after the reload, so the number can't tell when it is done;
    // a fixed time has to pass first.
    runMessageLoop (300);
    waitFor (2);
    EXPECT_EQ (library->getTags(), Names ({ "Anna", "Bell", "Lead" }));

    library->addPreset (save ("Fourth", "Harp"));
    // The same file again replaces its item: two presets and one new one make three, not four.
    library->addPreset (save ("Fourth", "Harp", "Soft"));
    EXPECT_EQ (library->getLibraryTree().getNumChildren(), 3);
    EXPECT_TRUE (library->getTags().contains ("Soft"));
}

TEST_F (Presets, LoseAndGetTagsInTheirFilesAndNothingElse)
{
    const auto file = save ("Deep", "Bass, Synth", "Dark; Warm");
    const auto before = file.loadFileAsString();
    open();
    waitFor (1);

    const auto preset = library->getLibraryTree().getChild (0);
    // Own tags come from category and character. The author counts as a tag of the library but
    // isn't among them, which is why it can't be taken off below.
    EXPECT_EQ (PresetLibrary::getOwnTags (preset), Names ({ "Bass", "Synth", "Dark", "Warm" }));
    EXPECT_TRUE (library->setTag ({ preset }, "Slow", true).empty());
    // The preset has this tag already; adding it again succeeds and must not write it twice.
    EXPECT_TRUE (library->setTag ({ preset }, "Dark", true).empty());
    EXPECT_TRUE (library->setTag ({ preset }, "Bass", false).empty());
    EXPECT_TRUE (library->setTag ({ preset }, "Anna", false).empty()) << "the author isn't taken off";
    EXPECT_EQ (library->getTags(), Names ({ "Anna", "Dark", "Slow", "Synth", "Warm" }));
    // New tags go to the end of the character, whose separators become commas on the way; the
    // category just loses Bass. All other bytes of the file have to stay as they were.
    EXPECT_EQ (file.loadFileAsString(), before.replace ("Bass, Synth", "Synth").replace ("Dark; Warm", "Dark, Warm, Slow"));

    file.deleteFile();
    // A file that is gone can't be tagged: the result isn't empty, and the file must not be
    // created anew.
    EXPECT_FALSE (library->setTag ({ preset }, "Lost", true).empty());
    EXPECT_FALSE (file.exists());
}

TEST_F (Presets, AreFoundByTextAndTagsInNaturalOrder)
{
    for (auto* name : { "Pad 10", "Pad 2", "apple pad", "Bass 1" })
        save (name, juce::String (name).startsWith ("Bass") ? "Bass" : "Pad", juce::String (name).endsWith ("2") ? "Warm_Soft" : "");

    open();
    waitFor (4);

    PresetTableModel model;
    model.onNewRows = model.onSelection = [] {};
    model.addGroup (library->getLibraryTree(), false);
    EXPECT_EQ (model.getNumRows(), 4);

    model.sortOrderChanged (PresetTableModel::name, true);
    // Capitals don't count and digits compare as numbers, so 2 comes before 10.
    EXPECT_EQ (getNames (model), Names ({ "apple pad", "Bass 1", "Pad 2", "Pad 10" }));
    // The order by icon, taken backwards, is here the exact reverse of the names above.
    model.sortOrderChanged (PresetTableModel::icon, false);
    EXPECT_EQ (getNames (model), Names ({ "Pad 10", "Pad 2", "Bass 1", "apple pad" }));

    model.setSearchText ("PAD 1");
    EXPECT_EQ (getNames (model), Names ({ "Pad 10" }));
    // Finds the tag Warm_Soft, so an underscore counts as a space in a search.
    model.setSearchText ("warm so");
    EXPECT_EQ (getNames (model), Names ({ "Pad 2" }));

    model.setSearchText ("1");
    // Text and tags must both fit: Pad 10 has a 1 as well but lacks Bass. With two tags chosen a
    // preset needs both, which leaves none below.
    model.setSelectedTags ({ "Bass" });
    EXPECT_EQ (getNames (model), Names ({ "Bass 1" }));
    model.setSelectedTags ({ "Bass", "Pad" });
    EXPECT_EQ (model.getNumRows(), 0);

    juce::File chosen;
    model.setSearchText ({});
    model.setSelectedTags ({});
    model.onChoice = [&] (const juce::File& file) { chosen = file; };
    // The backwards order is still in force after the filters are cleared, so row 0 is Pad 10.
    model.returnKeyPressed (0);
    EXPECT_EQ (chosen.getFileName(), "Pad 10.fennikinstrument");
}

TEST_F (Presets, AChosenTagGoesWithTheLastPresetThatHasIt)
{
    save ("A", "Bell");
    const auto file = save ("B", "Bass");
    open();
    waitFor (2);

    TagManager tags;
    tags.addLibrary (*library);
    tags.toggleTag ("Bell");
    tags.toggleTag ("Bass");
    // No preset has this tag, so it isn't taken up. The chosen tags keep the order of choosing and
    // aren't sorted.
    tags.toggleTag ("Unknown");
    EXPECT_EQ (tags.getSelectedTags(), Names ({ "Bell", "Bass" }));

    file.deleteFile();
    library->reload();
    runMessageLoop (300);
    waitFor (1);
    EXPECT_EQ (tags.getSelectedTags(), Names ({ "Bell" }));

    // Replaces the selection, where toggleTag would have added to it.
    tags.selectTag ("Anna", true);
    EXPECT_EQ (tags.getSelectedTags(), Names ({ "Anna" }));
}

TEST (Tags, OfSeveralLibrariesAreOneListAndCanBeRemoved)
{
    const auto makeTree = [] (std::initializer_list<const char*> items)
    {
        juce::ValueTree tree ("ITEMS");

        for (auto* tags : items)
            tree.appendChild ({ "ITEM", { { PresetIdentifiers::tags, tags } } }, nullptr);

        return tree;
    };

    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    // Tags are parted by a bar alone, so lead pad is a single one, and a and A are different. Both
    // libraries are declared before the manager and thus outlive it.
    TaggedLibrary a (makeTree ({ "b|A", "b", "lead pad|b" })), b (makeTree ({ "a|B" }));
    TagManager tags;
    tags.addLibrary (a);
    tags.addLibrary (b);
    EXPECT_EQ (tags.getAllTags(), Names ({ "A", "B", "a", "b", "lead pad" }));

    tags.toggleTag ("a");
    tags.toggleTag ("b");
    // Tag a exists just in the other library, so it leaves the selection along with the list.
    tags.setActiveLibraries ({ &a });
    EXPECT_EQ (tags.getAllTags(), Names ({ "A", "b", "lead pad" }));
    EXPECT_EQ (tags.getSelectedTags(), Names ({ "b" }));

    tags.removeTagFromAllItems ("b");
    EXPECT_EQ (tags.getAllTags(), Names ({ "A", "lead pad" }));
    EXPECT_TRUE (tags.getSelectedTags().isEmpty());
    // The second item had no other tag, so the whole property goes instead of staying behind
    // empty.
    EXPECT_FALSE (a.getLibraryTree().getChild (1).hasProperty (PresetIdentifiers::tags));
}

TEST_F (Presets, OfSeveralTreesHaveHeadersThatFoldThemAway)
{
    PresetTableModel model;
    model.onNewRows = [] {};

    for (auto* names : { "b a", "c" })
    {
        juce::ValueTree tree (PresetIdentifiers::presets);

        for (auto& name : Names::fromTokens (names, false))
            tree.appendChild ({ PresetIdentifiers::preset, { { PresetIdentifiers::name, name } } }, nullptr);

        model.addGroup (tree, true);
    }

    model.sortOrderChanged (PresetTableModel::name, true);
    // Headers are rows with an empty name. Sorting works inside each group, and the groups keep
    // the order in which they were added.
    EXPECT_EQ (getNames (model), Names ({ "", "a", "b", "", "c" }));

    juce::Component row;
    row.setSize (300, 18);

    // Makes a mouse event by hand, since cellClicked goes by the position in the row: on a header,
    // x = 5 folds or unfolds the group and x = 100 does nothing. On a preset's row, x = 5 has no
    // effect either.
    const auto click = [&] (int index, float x)
    {
        const auto now = juce::Time::getCurrentTime();
        model.cellClicked (index, PresetTableModel::name, { juce::Desktop::getInstance().getMainMouseSource(), { x, 9.0f }, {}, 1.0f, 0.0f, 0.0f, 0.0f, 0.0f,
                                                            &row, &row, now, { x, 9.0f }, now, 1, false });
        return getNames (model);
    };

    EXPECT_EQ (click (0, 100.0f).size(), 5);
    EXPECT_EQ (click (1, 5.0f).size(), 5);
    EXPECT_EQ (click (0, 5.0f), Names ({ "", "", "c" }));
    EXPECT_EQ (click (0, 5.0f).size(), 5);

    // A group without results has no header either.
    model.setSearchText ("c");
    EXPECT_EQ (getNames (model), Names ({ "", "c" }));
}
