/*
 * Drives a minimal processor as a user, a host and the file system would, and checks its values,
 * current program, unsaved mark and undo steps. The fixture names a temporary configuration folder
 * in the environment before it builds the processor, so a second TestProcessor made inside a test
 * shares the first one's presets, like another instance in a project. Values moved by hand go
 * through turn(), which puts them into the state tree at once, while automate() moves them as a
 * host does. Program 0 is the factory default, and saved presets follow from 1.
 */
#include "effects/framework/CorvaneAudioProcessor.h"
#include "tests/platform/MessageLoop.h"

#include <gtest/gtest.h>

#include <csignal>
#include <sys/resource.h>

using namespace corvane;

namespace
{

/** The least that an effect is: it writes 3 on the left and -2 on the right while it is on. */
class TestProcessor : public CorvaneAudioProcessor
{
public:
    // Static, since it is called before the base class exists. The ID is compared with its case: a
    // state that says "test" is refused further down.
    static PluginInfo makeInfo()
    {
        PluginInfo info;
        info.name = info.pluginID = "Test";
        return info;
    }

    TestProcessor() : CorvaneAudioProcessor (makeInfo())
    {
        declareParameter ("enable", "Enable", "",   { 0.0f, 1.0f, 1.0f },           1.0f);
        declareParameter ("level",  "Level",  "dB", { -50.0f, 18.0f },              -7.3f);
        declareParameter ("time",   "Time",   "ms", { 20.0f, 2000.0f, 0.5f, 0.3f }, 250.0f);
        // No presets are built in, so "Factory Default" at index 0 stands alone, and the first
        // preset a test saves becomes program 1.
        initialisePrograms (nullptr, 0);
        enableAllBuses();
    }

    void prepare (double sampleRate, int) override { resetEnableGains (sampleRate); }
    void processBlock (RenderContext&) override {}
    juce::AudioProcessorEditor* createEditor() override { return nullptr; }

    // copyState() moves the new value into the state tree at once. Without it the value would wait
    // for a timer, and what the tree and the undo manager hold would depend on when the test
    // looks.
    void turn (const char* id, float value) { ParameterRef (parameters, id).setValueWithGesture (value); parameters.copyState(); }
    // Unlike turn() this makes no gesture and does not copy the state. Hosts speak in 0 to 1, so
    // the value is converted first.
    void automate (const char* id, float value) { auto* p = parameters.getParameter (id); p->setValueNotifyingHost (p->convertTo0to1 (value)); }
    float get (const char* id) const { return parameters.getRawParameterValue (id)->load(); }
    // Copies the state first, because the mark is kept in the tree and would otherwise miss a
    // value that has only reached the parameter.
    bool isDirty() { parameters.copyState(); return parameters.state[ids::programDirty]; }
    juce::String program() const { return parameters.state[ids::currentProgram]; }
};

class Programs : public testing::Test
{
protected:
    // createTempFile() only picks a name, so the folder is made here. The variable has to be set
    // before the processor is built; the 1 replaces a value from the real environment.
    Programs()
    {
        config.createDirectory();
        setenv ("XDG_CONFIG_HOME", config.getFullPathName().toRawUTF8(), 1);
        processor = std::make_unique<TestProcessor>();
    }

    ~Programs() override
    {
        // The processor goes first, while its folder still exists.
        processor = nullptr;
        config.deleteRecursively();
    }

    // Declared first, so that it is built before the other members and destroyed after them;
    // timers and messages need it.
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    const juce::File config = juce::File::createTempFile ({});
    std::unique_ptr<TestProcessor> processor;
};

} // namespace

TEST_F (Programs, AChangeMarksTheProgramAndUndoTakesItBack)
{
    auto& p = *processor;
    EXPECT_EQ (p.program(), "Factory Default");
    EXPECT_FALSE (p.isDirty());

    p.turn ("level", 3.21f);
    p.undoManager.beginNewTransaction(); // as the timer does once the mouse is up
    p.turn ("time", 777.0f);
    EXPECT_TRUE (p.isDirty());

    // Takes back the second transaction alone. The level is still changed, so the mark has to
    // stay.
    p.undo();
    EXPECT_FLOAT_EQ (p.get ("time"), 250.0f);
    EXPECT_FLOAT_EQ (p.get ("level"), 3.21f);
    EXPECT_TRUE (p.isDirty());

    p.undo();
    EXPECT_FLOAT_EQ (p.get ("level"), -7.3f);
    EXPECT_FALSE (p.isDirty());

    p.redo();
    p.redo();
    EXPECT_FLOAT_EQ (p.get ("level"), 3.21f);
    EXPECT_FLOAT_EQ (p.get ("time"), 777.0f);
    EXPECT_TRUE (p.isDirty());

    // A change of the last moment ends what could be redone, and can be undone itself.
    p.undo();
    // There is no copyState() here, unlike in turn(), so the change is still on its way when
    // redo() comes. redo() has to take it in first, which leaves nothing to redo: time stays at
    // 250 and does not return to 777.
    ParameterRef (p.parameters, "level").setValue (-20.0f);
    p.redo();
    EXPECT_FLOAT_EQ (p.get ("time"), 250.0f);
    p.undo();
    EXPECT_FLOAT_EQ (p.get ("level"), 3.21f);
}

TEST_F (Programs, WhatTheHostSetsIsNoStep)
{
    auto& p = *processor;

    const auto automateFor = [&p] (int milliseconds)
    {
        // 400 ms make 40 values from 100 to 490. The message loop runs after each, so timers fire
        // in the midst of the automation.
        for (int i = 0; i < milliseconds / 10; ++i)
        {
            p.automate ("time", 100.0f + 10.0f * (float) i);
            runMessageLoop (10);
        }
    };

    p.turn ("level", 5.0f);
    automateFor (400); // long enough for that step to close
    // No time passes between these two, so they form one step: the first undo() takes both back,
    // the second the level of 5.
    p.turn ("enable", 0.0f);
    p.turn ("level", 6.0f);
    automateFor (400);
    const auto automated = p.get ("time");

    p.undo();
    EXPECT_EQ (p.get ("enable"), 1.0f);
    EXPECT_FLOAT_EQ (p.get ("level"), 5.0f);
    p.undo();
    EXPECT_FLOAT_EQ (p.get ("level"), -7.3f);
    EXPECT_FALSE (p.undoManager.canUndo());
    EXPECT_EQ (p.get ("time"), automated);
    EXPECT_TRUE (p.isDirty()) << "the host has moved it";

    p.redo();
    p.redo();
    EXPECT_FLOAT_EQ (p.get ("level"), 6.0f);
    EXPECT_EQ (p.get ("enable"), 0.0f);
    EXPECT_EQ (p.get ("time"), automated);
}

TEST_F (Programs, AStepBackLeavesAloneWhatTheHostHasMovedSince)
{
    auto& p = *processor;
    p.turn ("time", 777.0f);
    p.turn ("level", 5.0f);
    // Loading is a step of its own that sets time from 777 and level from 5 to the defaults. As
    // the host then moves time to 300, undo may bring back level 5 but not 777, and redo may not
    // bring back 250.
    p.loadProgram (0);
    p.automate ("time", 300.0f);

    p.undo();
    EXPECT_FLOAT_EQ (p.get ("level"), 5.0f) << "the preset goes";
    EXPECT_FLOAT_EQ (p.get ("time"), 300.0f);
    p.redo();
    EXPECT_FLOAT_EQ (p.get ("level"), -7.3f);
    EXPECT_FLOAT_EQ (p.get ("time"), 300.0f);
}

TEST_F (Programs, ChoosingThePresetThatIsThereIsNoStep)
{
    auto& p = *processor;
    p.turn ("level", 5.0f);
    p.undo();
    // The undo has already restored the defaults, so this changes nothing. Counted as a step, it
    // would fill the undo list and drop the redo that leads back to 5.
    p.loadProgram (0);
    EXPECT_FALSE (p.undoManager.canUndo());

    p.redo();
    EXPECT_FLOAT_EQ (p.get ("level"), 5.0f);
}

TEST_F (Programs, TheMarkKnowsOfASaveInBetween)
{
    auto& p = *processor;
    ASSERT_TRUE (p.saveProgramAs ("Mine").wasOk());
    p.setABState (1);
    p.turn ("level", 3.21f);
    ASSERT_TRUE (p.overwriteProgram (1).wasOk());
    EXPECT_FALSE (p.isDirty());

    // Level returns to -7.3, which was unmarked before the save, but the preset now holds 3.21. A
    // mark merely restored with the step would be wrong; it has to be compared with the preset as
    // it is now.
    p.undo();
    EXPECT_TRUE (p.isDirty()) << "this is not what was saved";
    p.redo();
    EXPECT_FALSE (p.isDirty());
    // Slot A still has -7.3 under the same preset, so overwriting that from B makes A differ.
    p.setABState (0);
    EXPECT_TRUE (p.isDirty());
}

TEST_F (Programs, AAndBKeepTheirOwnValuesAndMarks)
{
    auto& p = *processor;
    ASSERT_TRUE (p.saveProgramAs ("Mine").wasOk());

    p.setABState (1);
    EXPECT_FALSE (p.isDirty()) << "B starts as A stands";
    p.turn ("level", 6.0f);

    p.setABState (0);
    EXPECT_FLOAT_EQ (p.get ("level"), -7.3f);
    EXPECT_FALSE (p.isDirty());

    // A now has program 0 while B keeps "Mine", program 1, so the switch has to change the index
    // along with the values.
    p.loadProgram (0);
    p.setABState (1);
    EXPECT_FLOAT_EQ (p.get ("level"), 6.0f);
    EXPECT_TRUE (p.isDirty());
    EXPECT_EQ (p.program(), "Mine");
    EXPECT_EQ (p.getCurrentProgram(), 1) << "or saving would overwrite the other slot's preset";

    // The switch to B is a step itself, so this leads back to A and the defaults just loaded
    // there.
    p.undo();
    EXPECT_EQ (p.program(), "Factory Default");
    EXPECT_EQ (p.getCurrentProgram(), 0);
    EXPECT_FLOAT_EQ (p.get ("level"), -7.3f);
}

TEST_F (Programs, AProjectComesBackUnmarkedWithItsProgram)
{
    auto& p = *processor;
    p.turn ("level", 1.2345f);
    ASSERT_TRUE (p.saveProgramAs ("PA Default ").wasOk());

    juce::MemoryBlock clean, changed;
    p.getStateInformation (clean);
    p.turn ("time", 1234.5f);
    p.getStateInformation (changed);

    // Built after the save, it finds the preset without reloadPresetFiles(). The space at the end
    // of the name has to survive.
    TestProcessor other;
    other.setStateInformation (clean.getData(), (int) clean.getSize());
    EXPECT_EQ (other.getCurrentProgram(), 1);
    EXPECT_EQ (other.getProgramName (1), "PA Default ");
    EXPECT_NEAR (other.get ("level"), 1.2345f, 1e-5f);
    EXPECT_FALSE (other.isDirty());

    other.setStateInformation (changed.getData(), (int) changed.getSize());
    EXPECT_FLOAT_EQ (other.get ("time"), 1234.5f) << "the last change counts, however young";
    EXPECT_TRUE (other.isDirty());
}

TEST_F (Programs, ForeignAndSpoiltStatesChangeNothingTheyShouldNot)
{
    auto& p = *processor;
    p.turn ("level", 5.0f);

    const auto restore = [&p] (const juce::ValueTree& tree)
    {
        juce::MemoryOutputStream stream;
        tree.writeToStream (stream);
        p.setStateInformation (stream.getData(), (int) stream.getDataSize());
    };

    const auto param = [] (const char* id, const juce::var& value) { return juce::ValueTree ("PARAM", { { "id", id }, { "value", value } }); };

    // An ID in the wrong case, a tree of the wrong type, bytes that are no tree, and nothing at
    // all: the level of 5 shows that none is applied.
    restore ({ "PROGRAM", { { "pluginID", "test" } }, { param ("level", 1.0) } });
    restore ({ "PRESET", { { "pluginID", "Test" } }, { param ("level", 1.0) } });
    p.setStateInformation ("nonsense", 8);
    p.setStateInformation (nullptr, 0);
    EXPECT_FLOAT_EQ (p.get ("level"), 5.0f);

    // NaN gives the default, 1.0e30 is limited to 2000, the unknown ID is passed over, and the
    // second "time" with 100 does not replace the first.
    restore ({ "PROGRAM", { { "pluginID", "Test" } },
               { param ("level", std::numeric_limits<double>::quiet_NaN()), param ("time", 1.0e30), param ("unknown", 1.0), param ("time", 100.0) } });
    EXPECT_FLOAT_EQ (p.get ("level"), -7.3f) << "what is missing or no number is the default";
    EXPECT_FLOAT_EQ (p.get ("time"), 2000.0f);
}

TEST_F (Programs, AFailedSaveIsToldAndLosesNothing)
{
    auto& p = *processor;
    ASSERT_TRUE (p.saveProgramAs ("Lead").wasOk());
    const juce::File file (p.programs.getChild (1)[ids::path].toString());
    const auto before = file.loadFileAsString();
    p.turn ("level", 5.0f);

    // Beyond the size limit the kernel sends SIGXFSZ, which would end the process; ignored, the
    // write just fails. Only the soft limit drops to 100 bytes, so it can be raised again without
    // privileges. The results are checked after that, as a test report written to a file would
    // meet the limit too.
    signal (SIGXFSZ, SIG_IGN);
    const rlimit none { RLIM_INFINITY, RLIM_INFINITY }, little { 100, RLIM_INFINITY };
    setrlimit (RLIMIT_FSIZE, &little);
    const auto overwritten = p.overwriteProgram (1), saved = p.saveProgramAs ("Other");
    setrlimit (RLIMIT_FSIZE, &none);

    EXPECT_TRUE (overwritten.failed());
    EXPECT_TRUE (saved.failed());
    EXPECT_EQ (file.loadFileAsString(), before);
    EXPECT_EQ (p.getNumPrograms(), 2);
    EXPECT_TRUE (p.isDirty());

    EXPECT_TRUE (p.overwriteProgram (1).wasOk());
    p.loadProgram (0);
    p.loadProgram (1);
    EXPECT_FLOAT_EQ (p.get ("level"), 5.0f);
    EXPECT_TRUE (p.overwriteProgram (0).failed()) << "the defaults have no file";
}

TEST_F (Programs, WhatOthersSaveIsThereAndMarked)
{
    auto& p = *processor;
    // Exists before the preset is saved, so it has to look at the disk to find it.
    TestProcessor other;
    p.turn ("level", -3.0f);
    ASSERT_TRUE (p.saveProgramAs ("Lead").wasOk());

    other.reloadPresetFiles();
    ASSERT_EQ (other.getNumPrograms(), 2);
    other.loadProgram (1);
    EXPECT_FLOAT_EQ (other.get ("level"), -3.0f);
    other.reloadPresetFiles();
    EXPECT_FALSE (other.isDirty());

    juce::MemoryBlock project;
    other.getStateInformation (project);
    p.turn ("level", -12.0f);
    ASSERT_TRUE (p.overwriteProgram (1).wasOk());
    EXPECT_FALSE (p.isDirty());

    // The file now holds -12, but a look at the disk may not change the sound: -3 stays and is
    // marked.
    other.reloadPresetFiles();
    EXPECT_FLOAT_EQ (other.get ("level"), -3.0f);
    EXPECT_TRUE (other.isDirty());

    other.undo();
    other.redo();
    EXPECT_FLOAT_EQ (other.get ("level"), -3.0f) << "a look at the disk is no step";
    EXPECT_TRUE (other.isDirty());

    // Program 1 is current already, yet choosing it again reads the new file and is not skipped as
    // no change.
    other.loadProgram (1);
    EXPECT_FLOAT_EQ (other.get ("level"), -12.0f);
    EXPECT_FALSE (other.isDirty());

    other.setStateInformation (project.getData(), (int) project.getSize());
    EXPECT_TRUE (other.isDirty()) << "the project is older than the preset";
}

TEST_F (Programs, TheCurrentOneStaysWhateverHappensToFiles)
{
    auto& p = *processor;
    const auto folder = p.getUserPresetsFolder();

    for (auto* name : { "M", "N", "O" })
        ASSERT_TRUE (p.saveProgramAs (name).wasOk());

    const auto getCurrent = [&]
    {
        p.reloadPresetFiles();
        return p.getProgramName (p.getCurrentProgram());
    };

    TestProcessor other;
    ASSERT_TRUE (other.saveProgramAs ("A").wasOk());
    // Sorted by name, A would come first and shift M, N and O; it is appended as program 4
    // instead.
    EXPECT_EQ (getCurrent(), "O");
    EXPECT_EQ (p.getProgramName (4), "A") << "the host knows the others by their places";

    folder.getChildFile ("M.preset").deleteFile();
    EXPECT_EQ (getCurrent(), "O");
    EXPECT_EQ (p.getCurrentProgram(), 2);

    // The name does not come from the file name, so the renamed file is still O.
    folder.getChildFile ("O.preset").moveFileTo (folder.getChildFile ("Renamed.preset"));
    EXPECT_EQ (getCurrent(), "O");

    folder.getChildFile ("Renamed.preset").moveFileTo (config.getChildFile ("trash"));
    EXPECT_EQ (getCurrent(), "");
    EXPECT_EQ (p.getCurrentProgram(), -1);

    // While the file was away the index was -1, but O becomes current again as soon as it returns.
    config.getChildFile ("trash").moveFileTo (folder.getChildFile ("O.preset"));
    EXPECT_EQ (getCurrent(), "O");
}

TEST_F (Programs, TheHostLearnsOfNewPrograms)
{
    struct : juce::AudioProcessorListener
    {
        void audioProcessorParameterChanged (juce::AudioProcessor*, int, float) override {}
        void audioProcessorChanged (juce::AudioProcessor*, const ChangeDetails& details) override { changes += details.programChanged ? 1 : 0; }
        int changes = 0;
    } host;

    juce::int32 countInHost = processor->getNumPrograms();
    processor->addListener (&host);
    // Hands over the address of the host's own program count, which the processor then updates
    // when its list changes.
    processor->handleVstManufacturerSpecific (HostConnection::connectIndex, HostConnection::connectValue, &countInHost, 0.0f);

    EXPECT_TRUE (processor->saveProgramAs ("One more").wasOk());
    EXPECT_EQ (countInHost, 2);
    EXPECT_GT (host.changes, 0);

    host.changes = 0;
    processor->reloadPresetFiles();
    EXPECT_EQ (host.changes, 0) << "nothing is new";

    TestProcessor other;
    EXPECT_TRUE (other.saveProgramAs ("Two").wasOk());
    EXPECT_TRUE (other.saveProgramAs ("Three").wasOk());
    processor->reloadPresetFiles();
    EXPECT_EQ (countInHost, 4);
    EXPECT_EQ (host.changes, 1);

    // Goes past the processor's methods, so the count has to follow the tree itself.
    processor->programs.removeChild (1, nullptr);
    EXPECT_EQ (countInHost, 3);
    // host is a local and dies before the fixture's processor, which must not keep a pointer to
    // it.
    processor->removeListener (&host);
}
