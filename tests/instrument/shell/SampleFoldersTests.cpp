#include "instrument/model/LibraryLocation.h"
#include "instrument/model/ParameterIndices.h"
#include "instrument/shell/AurikAudioProcessor.h"

#include <gtest/gtest.h>

using namespace fennik;

TEST (SampleFolders, ThoseOfTheLastSessionAreUsedAgainWhileTheyExist)
{
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    const juce::File chosen = juce::File::createTempFile ("samples"), other = juce::File::createTempFile ("other");
    chosen.createDirectory();

    {
        PreferencesDocument lastSession ("Corvane", "Fennik");
        lastSession.setStringValueNoUndo (GlobalParameter::privateSamplePath, chosen.getFullPathName());
        lastSession.setStringValueNoUndo (GlobalParameter::publicSamplePath, "/no/such/folder");
    }

    AurikAudioProcessor first;
    EXPECT_EQ (getLibraryLocation ("private samples").folder, chosen);
    EXPECT_EQ (getLibraryLocation ("public samples").folder, juce::File (getenv ("CORVANE_SHARE")).getChildFile ("Corvane/Fennik/Samples"));
    EXPECT_EQ (first.getController().getPreferencesDocument().getStringValueNoUndo (GlobalParameter::publicSamplePath), "/no/such/folder")
        << "its disk may come back";

    setLocationFolder ("private samples", other);
    const AurikAudioProcessor second;
    EXPECT_EQ (getLibraryLocation ("private samples").folder, other) << "what the user chose since stays";
    chosen.deleteRecursively();
}
