/*
 * Checks that preferences are kept in a settings file, shared between documents that are open at
 * the same time, and read back within their ranges. A test usually opens a document, changes
 * values and releases it, which brings the changes to disk; then it reads the file on its own or
 * opens another document. Values are normalised in the document but plain in the file. All tests
 * use the same path, so the file is deleted before and after each one and they cannot run side by
 * side.
 */
#include "instrument/model/ParameterIndices.h"
#include "instrument/model/PreferencesDocument.h"

#include "tests/host/CommaLocale.h"
#include "tests/platform/MessageLoop.h"

#include <gtest/gtest.h>

#include <sys/stat.h>

using namespace fennik;

namespace
{

// The path has to match the two names that open() passes on.
const juce::File settingsFile =
    juce::File::getSpecialLocation (juce::File::userHomeDirectory).getChildFile ("Maker/Product/Product.settings");

using Preferences = juce::ReferenceCountedObjectPtr<PreferencesDocument>;

// The document lives as long as something refers to it. A call whose result is not kept destroys
// it at the end of the statement.
Preferences open() { return new PreferencesDocument ("Maker", "Product"); }

constexpr GlobalParameterId idOf (int index) { return getParameterId (DocumentType::global, 0, index); }

// Each call reads the file afresh, so it sees what is on disk and not what a document holds in
// memory.
juce::String getStored (const char* key) { return juce::PropertiesFile (settingsFile, {}).getValue (key, "missing"); }

void store (const char* key, const char* value)
{
    juce::PropertiesFile file (settingsFile, {});
    file.setValue (key, value);
    file.save();
}

struct PreferencesDocumentTest : testing::Test
{
    // A run that was broken off may have left a file behind.
    void SetUp() override { settingsFile.deleteFile(); }
    void TearDown() override { settingsFile.deleteFile(); }

    // As a member it exists before SetUp() and until after TearDown(), so documents find JUCE
    // running throughout a test.
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
};

} // namespace

TEST_F (PreferencesDocumentTest, StoresOnlyWhatTheUserHasChanged)
{
    auto preferences = open();
    EXPECT_EQ (preferences->getValueNoUndo (GlobalParameter::controlMode), 1.0f);
    EXPECT_EQ (preferences->getValueNoUndo (GlobalParameter::ringAnimation), 1.0f);
    EXPECT_NEAR (preferences->getValueNoUndo (GlobalParameter::editorSize), 1.0f / 7.0f, 1e-6f);

    // Neither of these two changes is one that gets stored, so not even an empty file may appear.
    preferences->setStringValueNoUndo (GlobalParameter::privateSamplePath, "/home/me/Samples");
    preferences->setValue (idOf (GlobalParameter::pageSelectDesign), 1.0f);
    // Releasing comes before opening again, because an assignment alone would create the new
    // document while the old one is still alive.
    preferences = nullptr;
    EXPECT_FALSE (settingsFile.exists());

    preferences = open();
    preferences->setValue (idOf (GlobalParameter::controlMode), 0.0f);
    preferences = nullptr;
    // One changed value makes one entry; defaults are not written.
    EXPECT_EQ (juce::PropertiesFile (settingsFile, {}).getAllProperties().size(), 1);
    EXPECT_EQ (getStored ("Global Control Mode"), "0");
}

TEST_F (PreferencesDocumentTest, FindsEveryKindOfValueAgain)
{
    // Numbers have to be stored with a point, as in 0.3, whatever the locale in force would print.
    const CommaLocale comma;
    // Quotes and angle brackets have to be escaped in the XML of the file, and the ë checks that
    // the text stays UTF-8.
    const auto soundPath = juce::String::fromUTF8 ("/home/Zoë/<\"Sounds\">");
    auto preferences = open();
    preferences->setValue (idOf (GlobalParameter::editorSize), 0.3f);
    preferences->setValue (idOf (GlobalParameter::ringAnimation), 0.5f);
    preferences->setValue (idOf (GlobalParameter::multiCpu), 1.0f);
    preferences->setStringValue (idOf (GlobalParameter::soundPath), soundPath);
    preferences = nullptr;

    EXPECT_EQ (getStored ("Global Editor Size"), "0.3");
    // The normalised 0.5 is stored as the plain value 1, the middle of 0 to 2.
    EXPECT_EQ (getStored ("Global Ring Animation"), "1");
    EXPECT_EQ (getStored ("Global Multi CPU"), "1");

    preferences = open();
    EXPECT_EQ (preferences->getValueNoUndo (GlobalParameter::editorSize), 0.3f);
    EXPECT_EQ (preferences->getValueNoUndo (GlobalParameter::ringAnimation), 0.5f);
    EXPECT_EQ (preferences->getValueNoUndo (GlobalParameter::multiCpu), 1.0f);
    EXPECT_EQ (preferences->getStringValueNoUndo (GlobalParameter::soundPath), soundPath);
}

TEST_F (PreferencesDocumentTest, InstancesFollowEachOtherWhileTheyLive)
{
    const auto first = open();
    auto second = open();
    first->setStringValue (idOf (GlobalParameter::globalAuthor), "Ana");
    second->setValue (idOf (GlobalParameter::multiCpu), 1.0f);

    const auto haveMet = [&] {
        return second->getStringValueNoUndo (GlobalParameter::globalAuthor) == "Ana" && first->getValueNoUndo (GlobalParameter::multiCpu) == 1.0f;
    };
    // The documents learn of each other's changes while the message loop runs, so the test lets it
    // run until both have arrived or the time is up.
    EXPECT_TRUE (runMessageLoopUntil (5000, haveMet));

    first->setStringValue (idOf (GlobalParameter::globalAuthor), "Zoe");
    // The file is brought up to date at once and no message loop runs afterwards, so the second
    // document still holds "Ana" when it closes. It must not write that over "Zoe".
    first->exchangeWithFile();
    second = nullptr;
    EXPECT_EQ (getStored ("Global Global Author"), "Zoe") << "whoever closes last has nothing to say";
    EXPECT_EQ (getStored ("Global Multi CPU"), "1");
}

TEST_F (PreferencesDocumentTest, LeavesWhatOnlyOtherVersionsKnow)
{
    // No parameter has this key. It has to survive when a document rewrites the file for another
    // value.
    store ("Global Colour", "green & blue");
    open()->setValue (idOf (GlobalParameter::multiCpu), 1.0f);
    EXPECT_EQ (getStored ("Global Colour"), "green & blue");
}

TEST_F (PreferencesDocumentTest, KeepsBrokenSettingsWithinRange)
{
    // Stored values are plain and expected ones normalised. 17 is cut to the top of the range and
    // -5 to the bottom. Text that is no number gives 0, even for the control mode, whose default
    // is 1.
    const struct
    {
        const char *key, *stored;
        int index;
        float value;
    } cases[] {
        { "Global Editor Size", "17", GlobalParameter::editorSize, 1.0f },
        { "Global Browser Tag Height", "nan", GlobalParameter::browserTagHeight, 0.0f },
        { "Global Ring Animation", "-5", GlobalParameter::ringAnimation, 0.0f },
        { "Global Control Mode", "perhaps", GlobalParameter::controlMode, 0.0f },
    };

    for (const auto& c : cases)
        store (c.key, c.stored);

    const auto preferences = open();
    for (const auto& c : cases)
        EXPECT_EQ (preferences->getValueNoUndo (c.index), c.value) << c.key;

    // Cut off, and nested until a stack would overflow
    for (auto text : { juce::String ("<PROPERTIES><VALUE name=\"Global Multi CPU\""), juce::String::repeatedString ("<a>", 200000) })
    {
        // A file that cannot be parsed must neither crash the reader nor hide the default, which
        // is 0 here.
        settingsFile.replaceWithText (text);
        EXPECT_EQ (open()->getValueNoUndo (GlobalParameter::multiCpu), 0.0f);
    }
}

TEST_F (PreferencesDocumentTest, APipeInPlaceOfTheFileHoldsNobodyUp)
{
    ASSERT_TRUE (settingsFile.getParentDirectory().createDirectory());
    // Opening a pipe for reading normally waits until someone writes to it. The folder has to
    // exist beforehand, as mkfifo() does not create it.
    ASSERT_EQ (mkfifo (settingsFile.getFullPathName().toRawUTF8(), 0600), 0);
    open()->setValue (idOf (GlobalParameter::multiCpu), 1.0f);
    // The value can be read back, so an ordinary file has taken the pipe's place.
    EXPECT_EQ (getStored ("Global Multi CPU"), "1");
}
