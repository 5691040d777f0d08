// What the user saves is whole or not there, and what he loads arrives.

#include "instrument/model/LibraryLocation.h"
#include "instrument/model/ParameterIndices.h"
#include "instrument/shell/AurikAudioProcessor.h"

#include "tests/instrument/MidiFiles.h"
#include "tests/instrument/PackedSilence.h"
#include "tests/platform/MessageLoop.h"

#include <gtest/gtest.h>
#include <juce_audio_formats/juce_audio_formats.h>

namespace fennik
{

// Runs the file commands of a complete processor on real files in a temporary folder, then checks
// the document, the folder and the messages to the user. Each test gets a processor and a folder
// of its own. The fixture listens to the controller, so message titles, the last explanation and
// the last changed parameter end up in its fields. A save is done when the call returns, whereas a
// load arrives while the message loop runs, which is why load() runs the loop until the commands
// are idle. Tests with a file dialog put a script named zenity at the front of PATH and let it
// answer.
class FileCommandsTest : public testing::Test, private Controller::Listener
{
protected:
    FileCommandsTest()
    {
        // createTempFile() only picks an unused name, so the folder has to be made before a test
        // can write into it.
        folder.createDirectory();
        controller.addListener (this);
    }

    ~FileCommandsTest() override
    {
        // The members outlive this body, so the controller is still there. It must not keep a
        // pointer to a listener that is gone.
        controller.removeListener (this);
        folder.deleteRecursively();
    }

    // Parts count from 0: soundId (1, SoundParameter::pan) is the pan of the second sound.
    static GlobalParameterId soundId (int part, int index) { return getParameterId (DocumentType::sound, part, index); }
    juce::String getName() const { return controller.getCurrentDocument().getName(); }
    int getNumSounds() const { return controller.getCurrentDocument().getNumChildrenOfType (DocumentType::sound); }

    /** Waits until the background has delivered. */
    void load (const juce::File& file)
    {
        // Returns before the file is in the document. A failed load ends the wait as well, so
        // callers look at the messages or the document to learn how it went.
        files.loadProgram (file);
        EXPECT_TRUE (runMessageLoopUntil (5000, [&] { return ! files.isLoading(); }));
    }

    // Comes first because members are made in this order and destroyed in reverse: JUCE's message
    // handling has to exist before the processor and outlast it. In the same way, the references
    // below need the processor above them.
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    AurikAudioProcessor processor;
    AurikController& controller = processor.getController();
    FileCommands& files = controller.getFileCommands();
    const juce::File folder = juce::File::createTempFile ("programs");
    juce::StringArray messages;
    juce::String lastExplanation;
    GlobalParameterId lastShown = noParameter;

private:
    // Each change overwrites the one before, so a test has to look at lastShown right after the
    // step that it is about.
    void parameterChanged (GlobalParameterId id, float) override { lastShown = id; }
    void refreshAllComponents() override {}
    void showMessage (const juce::String& title, const juce::String& text) override
    {
        // Titles pile up while only the latest explanation is kept. A test that expects an exact
        // list has to clear what earlier steps added.
        messages.add (title);
        lastExplanation = text;
    }
};

TEST_F (FileCommandsTest, InstrumentsComeBack)
{
    const juce::File file = folder.getChildFile ("Glow.fennikinstrument");
    // Puts 540,000 characters where the instrument will go. If saving wrote over them without
    // cutting the rest, old text would follow the new end and the file could not be read back.
    file.replaceWithText (juce::String::repeatedString ("longer than the instrument ", 20000));

    controller.setParameterString (getParameterId (DocumentType::instrument, 0, InstrumentParameter::name), "Glow");
    // 0.125 and 0.625 are 1/8 and 5/8, which a float holds exactly, so the checks after the round
    // trip can ask for equality.
    controller.setParameterValue (soundId (0, SoundParameter::pan), 0.125f);
    processor.getAutomationSlot (4).setValue (0.625f); // by the host, while no sound runs
    ASSERT_TRUE (files.saveDocumentTo (file, DocumentType::instrument, 0));

    // Moves name and pan away from what was saved, so that their checks pass only if loading
    // brings them back.
    controller.renameInstrument ("Other");
    controller.setParameterValue (soundId (0, SoundParameter::pan), 0.75f);
    load (file);
    EXPECT_EQ (getName(), "Glow");
    EXPECT_EQ (processor.getAutomationSlot (4).getValue(), 0.625f);
    EXPECT_EQ (controller.getParameterValue (soundId (0, SoundParameter::pan)), 0.125f);
    EXPECT_TRUE (messages.isEmpty()) << messages[0];
}

TEST_F (FileCommandsTest, TagsOfTheLoadedFileArePartOfTheInstrument)
{
    const juce::File file = folder.getChildFile ("Glow.fennikinstrument"), other = folder.getChildFile ("Other.fennikinstrument");
    const auto getCharacter = [&] { return controller.getParameterString (getParameterId (DocumentType::instrument, 0, InstrumentParameter::character)); };
    // Tags the file through the library, where an empty result means success, and then tells the
    // controller which file changed. The assertion leaves only the lambda: after a failure the
    // test is marked, but goes on.
    const auto addTag = [&] (const juce::File& changed, const char* tag)
    {
        ASSERT_TRUE (controller.getPresetLibrary().setTag ({ PresetLibrary::readPresetInfo (changed) }, tag, true).empty());
        controller.presetTagsChanged (changed);
    };

    // The order matters: the file saved last is the one that the document belongs to. So "Warm" on
    // file reaches the document, and "Cold" on other does not.
    ASSERT_TRUE (files.saveDocumentTo (other, DocumentType::instrument, 0));
    ASSERT_TRUE (files.saveDocumentTo (file, DocumentType::instrument, 0));
    addTag (file, "Warm");
    addTag (other, "Cold");
    EXPECT_EQ (getCharacter(), "Warm");

    // Loading moves the tie to other, which brings its "Cold" along, and the next tag on that file
    // joins it.
    load (other);
    addTag (other, "Dark");
    EXPECT_EQ (getCharacter(), "Cold, Dark");

    // Restoring a state cuts the tie to the file, even if the state was taken a moment ago. "Slow"
    // goes into the file while the document keeps its two tags.
    juce::MemoryBlock project;
    processor.getStateInformation (project);
    processor.setStateInformation (project.getData(), (int) project.getSize());
    addTag (other, "Slow");
    EXPECT_EQ (getCharacter(), "Cold, Dark") << "a project may have changed it";
}

TEST_F (FileCommandsTest, AnUnnamedInstrumentIsCalledLikeItsFile)
{
    // Only an empty name lets the file's name step in. It comes without the ending and with its
    // space: "First Light.fennikinstrument" gives "First Light".
    controller.renameInstrument ({});
    ASSERT_TRUE (files.saveDocumentTo (folder.getChildFile ("First Light.fennikinstrument"), DocumentType::instrument, 0));
    controller.renameInstrument ("Other");
    load (folder.getChildFile ("First Light.fennikinstrument"));
    EXPECT_EQ (getName(), "First Light");
}

TEST_F (FileCommandsTest, WhoBuildsOnTheInstalledStartIsTheAuthor)
{
    const auto author = getParameterId (DocumentType::instrument, 0, InstrumentParameter::author);
    // Lies in the library and not in the temporary folder, so the destructor does not remove it
    // and the test has to delete it itself.
    const juce::File start = getLibraryLocation ("public instruments").folder.getChildFile ("Default.fennikinstrument");
    controller.setParameterString (author, "Corvane");

    // Both files are saved while the author is "Corvane", but the start comes back without one and
    // the other file with it: the place of the file decides.
    for (const juce::File& file : { start, folder.getChildFile ("Other.fennikinstrument") })
    {
        ASSERT_TRUE (files.saveDocumentTo (file, DocumentType::instrument, 0));
        load (file);
        EXPECT_EQ (controller.getParameterString (author), file == start ? "" : "Corvane");
        // Loading the start has emptied the author, and the next round has to save a document that
        // has one again.
        controller.setParameterString (author, "Corvane");
    }

    // A processor that is made while the start file is there has to begin without an author, so
    // the file may go only after this check.
    EXPECT_EQ (AurikAudioProcessor().getController().getParameterString (author), "");
    start.deleteFile();
}

TEST_F (FileCommandsTest, AFileWithoutAnEndingGetsTheOneThatTheLibraryShows)
{
    // Occupies the name that "Pad 1.5" gets once the ending is added. The caller named a different
    // file, so this one must not be overwritten.
    const juce::File other = folder.getChildFile ("Pad 1.5.fennikinstrument");
    other.replaceWithText ("another one's");

    ASSERT_TRUE (files.saveDocumentTo (folder.getChildFile ("Glow"), DocumentType::instrument, 0));
    // The ".5" must not pass for an ending. If it did, the file would stay "Pad 1.5" and the count
    // below would be 2.
    ASSERT_TRUE (files.saveDocumentTo (folder.getChildFile ("Pad 1.5"), DocumentType::instrument, 0));
    EXPECT_TRUE (folder.getChildFile ("Glow.fennikinstrument").existsAsFile());
    EXPECT_EQ (other.loadFileAsString(), "another one's");
    // Glow, the other one's file and the new pad, which had to take a name of its own.
    EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFiles, "*.fennikinstrument"), 3);
}

TEST_F (FileCommandsTest, EachKindIsSavedByItsNameWhereItsLastFileWent)
{
    // Stands in for the desktop's dialog, whose user agrees to what it proposes.
    const juce::File dialog = folder.getChildFile ("zenity");
    // Prints what follows the first "=" of the --filename argument, so --filename=/a/Glow is
    // answered with /a/Glow. The "\n" at the end of the call replaces JUCE's default of "\r\n",
    // with which the system would look for an interpreter whose name ends in "\r".
    dialog.replaceWithText ("#!/bin/sh\nfor i; do case $i in --filename=*) echo \"${i#*=}\";; esac; done\n", false, false, "\n");
    dialog.setExecutePermission (true);
    // The folder stands first, so this script is found before an installed zenity. The change
    // lasts as long as the process, which is why each test with a dialog puts its own folder in
    // front again.
    setenv ("PATH", (folder.getFullPathName() + ":" + juce::String (getenv ("PATH"))).toRawUTF8(), 1);

    const juce::File instruments = folder.getChildFile ("Songs"), sounds = folder.getChildFile ("Layers");
    instruments.createDirectory();
    sounds.createDirectory();
    // These saves leave Songs as the last folder for instruments and Layers for sounds. The
    // renaming below then shows that a proposal joins that folder with the present name:
    // Songs/Glow and Layers/Bell, and "Old" in neither.
    ASSERT_TRUE (files.saveDocumentTo (instruments.getChildFile ("Old"), DocumentType::instrument, 0));
    ASSERT_TRUE (files.saveDocumentTo (sounds.getChildFile ("Old"), DocumentType::sound, 0));
    controller.renameInstrument ("Glow");
    controller.setParameterString (soundId (0, SoundParameter::name), "Bell");

    for (const auto& [type, file] : { std::pair { DocumentType::instrument, instruments.getChildFile ("Glow.fennikinstrument") },
                                      { DocumentType::sound, sounds.getChildFile ("Bell.fenniksound") } })
    {
        files.saveDocument (type, 0);
        // The answer comes from another process, so the file appears some time after the call. The
        // copy in the capture is there because a lambda could not capture a structured binding
        // before C++20.
        EXPECT_TRUE (runMessageLoopUntil (5000, [&, saved = file] { return saved.existsAsFile(); })) << file.getFullPathName();
    }
}

TEST_F (FileCommandsTest, TheNextArpPatternIsLookedForBesideTheLast)
{
    const juce::File pattern = folder.getChildFile ("Gallop.mid"), question = folder.getChildFile ("question"), dialog = folder.getChildFile ("zenity");
    const std::string bytes = files::makeMidiFile ({ { 0.0, 0.5, 67, 80 } });
    pattern.replaceWithData (bytes.data(), bytes.size());
    // Appends its arguments to question and then chooses the pattern, whatever was proposed. With
    // ">>" the second call does not wipe out the first.
    dialog.replaceWithText ("#!/bin/sh\necho \"$@\" >>'" + question.getFullPathName() + "'\necho '" + pattern.getFullPathName() + "'\n", false, false, "\n");
    dialog.setExecutePermission (true);
    setenv ("PATH", (folder.getFullPathName() + ":" + juce::String (getenv ("PATH"))).toRawUTF8(), 1);

    // The first round has no earlier pattern to start from, and the second has to propose the one
    // chosen in the first. Emptying the name each time makes the wait real, since "Gallop" would
    // otherwise still be there from the round before.
    for (int i = 0; i < 2; ++i)
    {
        controller.setParameterString (soundId (0, SoundParameter::arpPattern), {});
        controller.setParameterValue (soundId (0, SoundParameter::arpPatternList), 1.0f);
        ASSERT_TRUE (runMessageLoopUntil (5000, [&] { return controller.getParameterString (soundId (0, SoundParameter::arpPattern)) == "Gallop"; }));
    }

    EXPECT_TRUE (question.loadFileAsString().contains ("--filename=" + pattern.getFullPathName()));
}

TEST_F (FileCommandsTest, AProjectThatIsOpenedWhileAFileLoadsStays)
{
    const juce::File file = folder.getChildFile ("Glow.fennikinstrument");
    ASSERT_TRUE (files.saveDocumentTo (file, DocumentType::instrument, 0));
    controller.renameInstrument ("Project");
    juce::MemoryBlock project;
    processor.getStateInformation (project);

    // Called directly and not through load(), so that the project arrives while the file is still
    // on its way. What the background delivers after that has to be dropped.
    files.loadProgram (file);
    processor.setStateInformation (project.getData(), (int) project.getSize());
    // Nothing is supposed to happen, so there is nothing to wait for. The condition never holds
    // and the loop runs its full 300 ms, time enough for a late delivery to show.
    runMessageLoopUntil (300, [] { return false; });
    EXPECT_EQ (getName(), "Project");
}

TEST_F (FileCommandsTest, ALoadedSoundIsAddedAndABusReplaced)
{
    controller.setParameterString (soundId (0, SoundParameter::name), "Bell");
    // The bus goes into a file with the ending of an instrument, so the ending cannot tell load()
    // that it is a bus; the content has to.
    const juce::File sound = folder.getChildFile ("Bell.fenniksound"), bus = folder.getChildFile ("Hall.fennikinstrument");
    ASSERT_TRUE (files.saveDocumentTo (sound, DocumentType::sound, 0));
    ASSERT_TRUE (files.saveDocumentTo (bus, DocumentType::bus, 2));

    load (sound);
    ASSERT_EQ (getNumSounds(), 2) << messages.joinIntoString (" ");
    EXPECT_EQ (controller.getParameterString (soundId (1, SoundParameter::name)), "Bell");

    controller.setParameterValue (soundId (1, SoundParameter::pan), 0.3f);
    EXPECT_EQ (lastShown, soundId (1, SoundParameter::pan)) << "its controls follow it";

    // Counted pointers keep the old bus alive after it is replaced. If it were freed, the new one
    // could get the same address and the comparison would say that nothing changed.
    const auto getBus = [&] { return BaseDocument::Ptr (controller.getCurrentDocument().findChild (DocumentType::bus, 0)); };
    const BaseDocument::Ptr oldBus = getBus();
    load (bus);
    // The file was saved from bus 2, yet it is bus 0 that changes. The number of buses stays the
    // same, as a bus is exchanged and not added.
    EXPECT_NE (getBus(), oldBus);
    EXPECT_EQ (getNumSounds(), 2);
    EXPECT_EQ (controller.getCurrentDocument().getNumChildrenOfType (DocumentType::bus), InstrumentDocument::numBuses);
}

/** The desktop's program answers once the file is there. */
TEST_F (FileCommandsTest, ADialogIsAboutTheSoundForWhichItWasOpened)
{
    const auto program = folder.getChildFile ("zenity"), answer = folder.getChildFile ("answer"), saved = folder.getChildFile ("Second.fenniksound");
    program.replaceWithText ("#!/bin/sh\nuntil [ -f '" + answer.getFullPathName() + "' ]; do sleep 0.01; done\ncat '" + answer.getFullPathName() + "'\n", false, false, "\n");
    program.setExecutePermission (true);
    setenv ("PATH", (folder.getFullPathName() + ":" + juce::String (getenv ("PATH"))).toRawUTF8(), 1);

    // Buttons are parameters of the global document, and setting one to 1 presses it. Two presses
    // of addSound make three sounds, parts 0 to 2.
    const auto press = [this] (int button) { controller.setParameterValue (getParameterId (DocumentType::global, 0, button), 1.0f); };
    press (GlobalParameter::addSound);
    press (GlobalParameter::addSound);

    const auto select = [this] (int part)
    {
        // The controller takes normalised values, so the part number goes through the descriptor
        // first.
        const auto id = getParameterId (DocumentType::instrument, 0, InstrumentParameter::soundSelect);
        controller.setParameterValue (id, AurikParameterManager::getDescriptor (id).toNormalisedValue ((float) part));
    };

    for (int part = 0; part < 3; ++part)
        controller.setParameterString (soundId (part, SoundParameter::name), juce::StringArray ("First", "Second", "Third")[part]);

    // The dialog opens for part 1, "Second". Removing part 0 while it is open moves "Second" to
    // part 0 and "Third" to part 1, so a command that remembered the number would now save
    // "Third".
    files.saveDocument (DocumentType::sound, 1);
    select (0);
    press (GlobalParameter::removeSound);
    answer.replaceWithText (saved.getFullPathName() + "\n", false, false, "\n");
    ASSERT_TRUE (runMessageLoopUntil (5000, [&] { return saved.existsAsFile(); }));
    EXPECT_TRUE (saved.loadFileAsString().contains ("Second"));

    // Both have to go: the old answer would close the next dialog at once, and the old file would
    // spoil the last check.
    answer.deleteFile();
    saved.deleteFile();
    // This time the dialog's own sound is removed before the answer comes. The command has to tell
    // the user and write nothing, not save the sound that moved up.
    files.saveDocument (DocumentType::sound, 0);
    press (GlobalParameter::removeSound);
    answer.replaceWithText (saved.getFullPathName() + "\n", false, false, "\n");
    ASSERT_TRUE (runMessageLoopUntil (5000, [&] { return ! messages.isEmpty(); }));
    EXPECT_FALSE (saved.existsAsFile());
}

TEST_F (FileCommandsTest, AFullInstrumentTakesNoFurtherLayer)
{
    const juce::File sound = folder.getChildFile ("Bell.fenniksound"), crowd = folder.getChildFile ("Crowd.fennikinstrument");
    ASSERT_TRUE (files.saveDocumentTo (sound, DocumentType::sound, 0));
    // 255 empty sounds are one short of the limit of 256, so the next layer still fits and the one
    // after it does not.
    crowd.replaceWithText ("<?xml version=\"1.0\"?><Instrument>" + juce::String::repeatedString ("<Sound/>", 255) + "</Instrument>");
    load (crowd);

    load (sound);
    ASSERT_EQ (getNumSounds(), 256);
    EXPECT_TRUE (messages.isEmpty());

    // Three ways to add a sound to a full instrument: a file, the add button and the duplicate
    // button. Each leaves 256 sounds and adds one message, which makes the 3 below.
    load (sound);
    for (const int command : { GlobalParameter::addSound, GlobalParameter::duplicateSound })
        controller.setParameterValue (getParameterId (DocumentType::global, 0, command), 1.0f);

    EXPECT_EQ (getNumSounds(), 256);
    EXPECT_EQ (messages.size(), 3) << "each time the user hears why";
}

TEST_F (FileCommandsTest, ASampleGoesToTheSourceWhoseListIsOpen)
{
    const juce::File file = folder.getChildFile ("click.wav");
    {
        // The writer takes over the stream, and its destructor completes the header and closes the
        // file. The block makes this happen before the file is loaded.
        juce::WavAudioFormat wav;
        std::unique_ptr<juce::AudioFormatWriter> writer (wav.createWriterFor (new juce::FileOutputStream (file), 48000.0, 1, 16, {}, 0));
        writer->writeFromAudioSampleBuffer (juce::AudioBuffer<float> (1, 1000), 0, 1000);
    }

    const auto getPath = [&] (int source) { return controller.getParameterString (soundId (0, SoundParameter::oscSamplePath (source))); };
    // No sample list is open yet, so the sample has nowhere to go and is passed over without a
    // message. Opening the list of source 2 afterwards must not fetch it either.
    load (file);
    controller.setParameterValue (soundId (0, SoundParameter::oscSampleList (2)), 1.0f);
    EXPECT_EQ (getPath (0) + getPath (1) + getPath (2) + getPath (3), "");

    load (file);
    EXPECT_EQ (getPath (2), makeLibraryPath (file.getFullPathName()));
    // The joined text is empty only if each of the three paths is.
    EXPECT_EQ (getPath (0) + getPath (1) + getPath (3), "");
    EXPECT_TRUE (messages.isEmpty());
}

TEST_F (FileCommandsTest, ASampleOfTheLibraryIsStoredByItsPlaceThere)
{
    const auto path = soundId (0, SoundParameter::osc1SamplePath);
    // The full path goes in, and the state names the location in brackets instead. The quotes in
    // the check below make sure that no folder of this computer stands in front of it.
    controller.setParameterString (path, getLibraryLocation ("private samples").folder.getChildFile ("Drums/Kick.wav").getFullPathName());

    juce::MemoryBlock state;
    controller.getStateInformation (state);
    EXPECT_TRUE (state.toString().contains ("\"[private samples]/Drums/Kick.wav\""));
}

TEST_F (FileCommandsTest, ASampleThatWouldFillTheMemorySaysSo)
{
    const juce::File file = folder.getChildFile ("hour.wav");
    const std::string hour = files::packedSilence (3600);
    file.replaceWithData (hour.data(), hour.size());

    load (file);
    // The title names the file and the text gives the reason, so both are compared whole: a file
    // that is too long must not be reported as a damaged one.
    EXPECT_EQ (messages, juce::StringArray ("hour.wav can't be loaded."));
    EXPECT_EQ (lastExplanation, "It is too long: its sound would fill the computer's memory.");
}

TEST_F (FileCommandsTest, ABankOffersItsPresetsUntilAnotherSampleTakesItsPlace)
{
    files::SoundFont bank;
    bank.samples = { { files::sine (100, 50.0) } };
    bank.zones = { { { 53, 0 } } };
    // The slash is deliberate. A chosen preset is stored behind the bank's path as
    // "Bank.sf2/BassLead", where a slash within the name would look like one more folder, so it is
    // left out.
    bank.presetName = "Bass/Lead";

    const auto write = [this] (const char* name, const std::string& bytes)
    {
        const juce::File file = folder.getChildFile (name);
        file.replaceWithData (bytes.data(), bytes.size());
        return file.getFullPathName();
    };

    const juce::String bankPath = write ("Bank.sf2", bank.bytes()), wavPath = write ("a.wav", files::Wav { { files::sine (100, 50.0) } }.bytes());
    const auto path = soundId (0, SoundParameter::osc2SamplePath), preset = soundId (0, SoundParameter::osc2SampleSet);
    // Asks for the text of an entry without choosing it. A number beyond the last entry gives an
    // empty text, which shows where the list ends.
    const auto getText = [&] (int number) { return controller.getParameterDisplayText (preset, controller.plainToNormalised (preset, (float) number)); };

    controller.setParameterString (path, bankPath);
    EXPECT_EQ (getText (0) + "|" + getText (1) + "|" + getText (2), "All presets|BassLead|");

    // Choosing an entry rewrites the sample path. The path is then no longer that of a file, but
    // the list has to remain that of the bank.
    controller.setParameterValue (preset, controller.plainToNormalised (preset, 1.0f));
    EXPECT_EQ (controller.getParameterString (path), bankPath + "/BassLead");
    EXPECT_EQ (getText (1), "BassLead");

    juce::MemoryBlock project;
    processor.getStateInformation (project);
    // The bare path sets the preset back to 0, so the 1 after restoring can only come from the
    // project.
    controller.setParameterString (path, bankPath);
    EXPECT_EQ (controller.getPlainParameterValue (preset), 0.0f);
    processor.setStateInformation (project.getData(), (int) project.getSize());
    EXPECT_EQ (controller.getPlainParameterValue (preset), 1.0f) << "what plays is shown";

    controller.setParameterString (path, wavPath);
    EXPECT_EQ (controller.getPlainParameterValue (preset), 0.0f);
    EXPECT_EQ (getText (0) + "|" + getText (1), "No presets|");

    // A project whose bank comes back after it was opened
    const juce::File lost = folder.getChildFile ("Lost.sf2");
    // No file is there yet, so the list is empty when the project is saved. The path stays the
    // same throughout, so the text can change only if restoring looks at the disk again.
    controller.setParameterString (path, lost.getFullPathName());
    EXPECT_EQ (getText (0), "No presets");
    processor.getStateInformation (project = {});
    juce::File (bankPath).copyFileTo (lost);
    processor.setStateInformation (project.getData(), (int) project.getSize());
    EXPECT_EQ (getText (0), "All presets");
}

TEST_F (FileCommandsTest, ASoundKeepsItsArpPatternAndItsName)
{
    const juce::File pattern = folder.getChildFile ("Gallop.mid"), noPattern = folder.getChildFile ("words.mid");
    const std::string bytes = files::makeMidiFile ({ { 0.0, 0.5, 67, 80 } });
    pattern.replaceWithData (bytes.data(), bytes.size());
    noPattern.replaceWithText ("words");

    const auto text = [this] (int index) { return controller.getParameterString (soundId (0, index)); };
    const auto choose = [this] (const juce::File& file)
    { controller.setParameterString (soundId (0, SoundParameter::arpPatternPath), makeLibraryPath (file.getFullPathName())); };

    choose (pattern);
    // The sound holds the bytes of the file and not just its path. toBase64Encoding() is JUCE's
    // own form with the size in front, so a common Base64 function would not give this text.
    EXPECT_EQ (text (SoundParameter::arpMidiData), juce::MemoryBlock (bytes.data(), bytes.size()).toBase64Encoding());
    EXPECT_TRUE (messages.isEmpty());

    // A refused file empties the path but leaves the earlier pattern, which is why "Gallop" is
    // still there after the round trip below.
    choose (noPattern);
    EXPECT_EQ (messages, juce::StringArray ("words.mid can't be loaded."));
    EXPECT_EQ (text (SoundParameter::arpPatternPath), "");

    juce::MemoryBlock project;
    processor.getStateInformation (project);
    processor.setStateInformation (project.getData(), (int) project.getSize());
    EXPECT_EQ (text (SoundParameter::arpPattern), "Gallop") << "the project keeps it";

    controller.setParameterValue (soundId (0, SoundParameter::arpPatternClear), 1.0f);
    EXPECT_EQ (text (SoundParameter::arpMidiData) + text (SoundParameter::arpPattern), "");
}

TEST_F (FileCommandsTest, WhatFailsChangesNothing)
{
    const juce::String name = getName();
    const juce::File unknown = folder.getChildFile ("notes.txt");
    unknown.replaceWithText ("words");
    // An unknown ending and a folder are both passed over without a message, unlike the missing
    // instrument below.
    load (unknown);
    load (folder);
    EXPECT_TRUE (messages.isEmpty()) << "silence for what was never meant for the instrument";

    load (folder.getChildFile ("gone.fennikinstrument"));
    EXPECT_EQ (messages, juce::StringArray ("gone.fennikinstrument can't be loaded."));
    // The text file was remembered although it was not loaded, and neither the folder nor the
    // missing file has taken its place.
    EXPECT_EQ (files.getRememberedFile(), unknown);
    messages.clear();

    // One text serves all four endings: it breaks off within a tag and is no audio either.
    // Clearing the messages in each round makes the comparison ask for exactly one per file.
    for (const char* damaged : { "broken.fennikinstrument", "broken.fenniksound", "broken.wav", "unheard.sfz" })
    {
        folder.getChildFile (damaged).replaceWithText ("<Instrument version=\"6\"><Sound");
        load (folder.getChildFile (damaged));
        EXPECT_EQ (messages, juce::StringArray (juce::String (damaged) + " can't be loaded."));
        messages.clear();
    }

    EXPECT_EQ (getName(), name);
    EXPECT_EQ (getNumSounds(), 1);
    // The folders do not exist, and the caller learns of the failure from the result.
    EXPECT_FALSE (files.saveDocumentTo (folder.getChildFile ("no/such/folder.fennikinstrument"), DocumentType::instrument, 0));
}

TEST_F (FileCommandsTest, TheInstrumentMayGoWhileAFileLoads)
{
    const juce::File file = folder.getChildFile ("Glow.fennikinstrument");
    ASSERT_TRUE (files.saveDocumentTo (file, DocumentType::instrument, 0));
    // Destroyed at the end of the test, right after the load began and without the message loop
    // running in between. There is nothing to check: getting through the destruction is the test.
    AurikAudioProcessor other;
    other.getController().loadProgram (file);
}

} // namespace fennik
