/*
 * Checks that the sample folders chosen in the preferences reach the processor, its parameters and
 * the paths in its projects. The fixture's otherHost plays a second program: choose() writes a
 * folder into the preferences through it and exchanges them with the file. A processor built
 * afterwards starts with that folder, while one that already lives learns of it only as the
 * message loop runs.
 */
#include "instrument/model/LibraryLocation.h"
#include "instrument/model/ParameterIndices.h"
#include "instrument/shell/AurikAudioProcessor.h"

#include "tests/platform/MessageLoop.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

constexpr GlobalParameterId privateSamples = getParameterId (DocumentType::global, 0, GlobalParameter::privateSamplePath);
constexpr GlobalParameterId publicSamples = getParameterId (DocumentType::global, 0, GlobalParameter::publicSamplePath);

juce::File makeFolder (const char* name)
{
    // createTempFile() only finds a name that is free, so the folder still has to be made. Each
    // test deletes its own.
    const juce::File folder = juce::File::createTempFile (name);
    folder.createDirectory();
    return folder;
}

struct SampleFolders : testing::Test
{
    void choose (GlobalParameterId location, const juce::String& path) { otherHost.setStringValue (location, path), otherHost.exchangeWithFile(); }

    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    PreferencesDocument otherHost { "Corvane", "Fennik" };
};

} // namespace

TEST_F (SampleFolders, AreThoseThatTheUserChoseLastInWhicheverHost)
{
    const juce::File first = makeFolder ("first"), second = makeFolder ("second");
    choose (privateSamples, first.getFullPathName());

    AurikAudioProcessor processor;
    EXPECT_EQ (getLibraryLocation ("private samples").folder, first);

    choose (privateSamples, second.getFullPathName());
    // Waits up to five seconds, but ends as soon as the folder has changed. The controller is not
    // waited for, so its parameter has to be up to date by then.
    EXPECT_TRUE (runMessageLoopUntil (5000, [&] { return getLibraryLocation ("private samples").folder == second; }));
    EXPECT_EQ (processor.getController().getParameterString (privateSamples), second.getFullPathName());

    first.deleteRecursively();
    second.deleteRecursively();
}

TEST_F (SampleFolders, AnOpenProjectKeepsItsSamplesWhenTheUserChoosesAnother)
{
    const juce::File first = makeFolder ("first"), second = makeFolder ("second");
    const int index = SoundParameter::oscSamplePath (0);

    for (const juce::File& folder : { first, second })
        ASSERT_TRUE (folder.getChildFile ("Kick.wav").create().wasOk());

    choose (privateSamples, first.getFullPathName());
    AurikAudioProcessor processor, other;
    // Looks the sound up at each use, since the current document may be another one after
    // setStateInformation().
    const auto getSound = [&] { return processor.getController().getCurrentDocument().findDocument (DocumentType::sound, 0); };
    juce::MemoryBlock before, after;
    getSound()->setStringValueNoUndo (index, "[private samples]/Kick.wav");
    processor.getStateInformation (before);
    other.setStateInformation (before.getData(), (int) before.getSize());

    choose (privateSamples, second.getFullPathName());
    ASSERT_TRUE (runMessageLoopUntil (5000, [&] { return getLibraryLocation ("private samples").folder == second; }));
    other.getStateInformation (after);

    // The state in after comes from a project that was open while first was chosen, so it still
    // leads to first/Kick.wav. The one in before was saved earlier but is opened only now, so its
    // [private samples] means second.
    for (const auto& [state, folder] : { std::pair (after, first), { before, second } })
    {
        processor.setStateInformation (state.getData(), (int) state.getSize());
        EXPECT_EQ (getSound()->getStringValueNoUndo (index), folder.getChildFile ("Kick.wav").getFullPathName());
    }

    first.deleteRecursively();
    second.deleteRecursively();
}

TEST_F (SampleFolders, OneThatIsMissingIsKeptInMindUnlessNobodyChoseIt)
{
    const juce::File usual = juce::File (juce::String::fromUTF8 (getenv ("CORVANE_SHARE"))).getChildFile ("Corvane/Fennik/Samples");

    // Neither folder exists, so the usual one is used both times. The first path is a choice and
    // stays on show. The second ends like the usual folder, only under another home, so it counts
    // as nobody's choice and is replaced.
    for (const auto& [stored, shown] : { std::pair<juce::String, juce::String> ("/no/such/disk", "/no/such/disk"),
                                         { "/home/old name/Corvane/Fennik/Samples", usual.getFullPathName() } })
    {
        choose (publicSamples, stored);
        AurikAudioProcessor processor;
        EXPECT_EQ (getLibraryLocation ("public samples").folder, usual);
        EXPECT_EQ (processor.getController().getParameterString (publicSamples), shown);
    }
}
