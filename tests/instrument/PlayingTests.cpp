// What a musician hears, through the built plug-in.

#include "PlayedInstrument.h"
#include "instrument/common/AutomationLanes.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <random>
#include <set>

using namespace fennik;

namespace
{

// GoogleTest makes a new fixture for each test, so no test inherits the plug-in or the document of
// another.
class Playing : public testing::Test, protected PlayedInstrument {};

// Replaces the whole settings file. The stream is a temporary that closes with its statement, so
// the file is complete before the caller makes a plug-in. A bool is written as 1 or 0.
void setMultiCore (bool isOn)
{
    const auto folder = std::filesystem::path (getenv ("HOME")) / "Corvane/Fennik";
    std::filesystem::create_directories (folder);
    std::ofstream (folder / "Fennik.settings") << "<PROPERTIES><VALUE name=\"Global Multi CPU\" val=\"" << isOn << "\"/></PROPERTIES>";
}

// Linux has a folder in /proc/self/task for each thread of the process, and its comm file holds
// the thread's name, of 15 characters at most. A thread that ends meanwhile leaves the name empty
// and counts as 0.
int countVoiceThreads()
{
    int count = 0;

    for (const auto& thread : std::filesystem::directory_iterator ("/proc/self/task"))
    {
        std::string name;
        std::getline (std::ifstream (thread.path() / "comm"), name);
        count += name == "fennik voices" ? 1 : 0;
    }

    return count;
}

} // namespace

TEST_F (Playing, MovesMacrosAlikeInAnyBlockSize)
{
    AutomationLanes lanes;
    lanes.getLane (SoundParameter::macro (0)) = { { 0.0, 0.0f }, { 0.125, 1.0f } };
    document->setStringValueNoUndo (InstrumentParameter::modSeqPattern, lanes.toString());
    document->setValueNoUndo (InstrumentParameter::modSeqActive, 1.0f);
    document->setValueNoUndo (InstrumentParameter::modSeqTrigger, 1.0f / 3.0f); // with the first note

    constexpr int macro1 = 58, max = 1;
    sound().setPlainValue (SoundParameter::osc1StartPhase, 0.5);
    sound().setPlainValue (SoundParameter::assignSource1 (20), macro1);
    sound().setPlainValue (SoundParameter::assignSource2 (20), max);
    sound().setPlainValue (SoundParameter::assignDestination (20), SoundParameter::pan);
    sound().setPlainValue (SoundParameter::assignDepth (20), 0.7);
    load();

    // Both runs use the same plug-in, restarted with the new block size. 3840 samples are 120
    // blocks of 32 or 2 blocks of 1920, so neither run ends in a shorter block.
    const auto play = [this] (int blockSize)
    {
        plugin.start (48000.0, blockSize);
        plugin.queueNote (300, 3000, 60);
        return plugin.process (3840, {}, { blockSize }).front();
    };

    const auto expected = play (32);
    EXPECT_LT (host::maxDifference (play (1920), expected), 1e-3f * host::peak (expected));
}

TEST_F (Playing, StartsNotesOnTheirSampleInAnyBlockSize)
{
    // Otherwise an oscillator goes on where its last note ended.
    sound().setPlainValue (SoundParameter::osc1StartPhase, 0.5);
    load();

    const auto playSomeNotes = [this] (const std::vector<int>& blockSizes)
    {
        plugin.stop();
        plugin.start (48000.0, 512);

        // The last note starts at 1000 + 2111 * 11 = 24221. As 2111 is odd, the starts fall on
        // changing places within a block, and up to four notes overlap.
        for (int i = 0; i < 12; ++i)
            plugin.queueNote (1000 + 2111 * i, 8000, 48 + 5 * i, 60 + 5 * i);

        return plugin.process (48000, {}, blockSizes).front();
    };

    const auto reference = playSomeNotes ({ 512 });
    // Exact silence up to sample 1000 and sound within the next 10 samples pin down the start. The
    // peak of the whole makes sure that the comparisons below don't compare silence.
    EXPECT_EQ (host::peak (host::slice (reference, 0, 1000)), 0.0f);
    EXPECT_GT (host::peak (host::slice (reference, 1000, 10)), 0.0f);
    EXPECT_GT (host::peak (reference), 0.1f);

    for (const auto& blockSizes : std::vector<std::vector<int>> { { 64 }, { 97 }, { 1, 15, 16, 17, 500 } })
        EXPECT_LT (host::maxDifference (playSomeNotes (blockSizes), reference), 1e-4f) << blockSizes.front();

    EXPECT_EQ (plugin.audioFaults(), std::set<std::string>());
}

TEST_F (Playing, NeverLeavesANoteHanging)
{
    // The default seed gives the same throws in each run, so a failing round can be repeated by
    // its number.
    std::minstd_rand dice;
    // The generator stays below 2^31, so after the shift the number fits an int and is never
    // negative.
    const auto throwDice = [&dice] (int sides) { return (int) (dice() >> 8) % sides; };
    int numSounding = 0;

    for (int round = 0; round < 40; ++round)
    {
        // The plug-in lives through all rounds and only gets a new document, so a note left over
        // from one round would also be heard in the next.
        document = new FennikInstrumentDocument;
        document->createChild (DocumentType::sound, -1, false);
        document->setPlainValue (getParameterId (DocumentType::instrument, 0, InstrumentParameter::voiceCount), 1 + throwDice (20));

        for (const int part : { 0, 1 })
        {
            sound (part).setPlainValue (SoundParameter::voiceAssign, throwDice (5));
            sound (part).setPlainValue (SoundParameter::unisonCount, 1 + throwDice (4));
            sound (part).setPlainValue (SoundParameter::lowKey, throwDice (60));
            sound (part).setPlainValue (SoundParameter::glideActive, throwDice (2));
            sound (part).setPlainValue (SoundParameter::envTrigger (3), throwDice (3));
            sound (part).setPlainValue (SoundParameter::triggerDelayTime, 0.01 * throwDice (3));
        }

        load();
        plugin.process (512);
        // The keys that are down by the test's own count. A key struck twice is in here once, so
        // one release has to be enough for it.
        std::set<int> held;

        for (int i = 0; i < 300; ++i)
        {
            // Each event has its own 50 samples, so times rise and the last is at most 50 * 299 +
            // 49 = 14999, still inside the 15000 that are processed.
            const auto time = 50 * i + throwDice (50);

            if (const auto note = 30 + throwDice (40); throwDice (4) > 0)
            {
                // Some keys go down twice, as from two keyboards, or velocity 0 lets them go.
                const auto isHeld = held.count (note) > 0 && throwDice (5) > 0;
                // In MIDI a note-on with velocity 0 is a release. A held key is let go in four of
                // five cases and struck again in the fifth.
                plugin.queueMidi (time, { 0x90, (unsigned char) note, (unsigned char) (isHeld ? 0 : 1 + throwDice (127)) });
                isHeld ? (void) held.erase (note) : (void) held.insert (note);
            }
            else
            {
                plugin.queueMidi (time, { 0xb0, (unsigned char) (throwDice (2) ? 64 : 66), (unsigned char) (127 * throwDice (2)) });
            }
        }

        plugin.process (15000, {}, { 1 + throwDice (700) });
        numSounding += host::peak (plugin.process (512).front()) > 0.0f ? 1 : 0;

        // Keys first, then the sustain pedal (64) and the sostenuto pedal (66), since a pedal may
        // hold a note beyond its key.
        for (const int note : held)
            plugin.queueMidi (0, { 0x80, (unsigned char) note, 64 });

        for (const unsigned char pedal : { 64, 66 })
            plugin.queueMidi (0, { 0xb0, pedal, 0 });

        plugin.process (2 * 48000);
        ASSERT_EQ (host::peak (plugin.process (4800).front()), 0.0f) << round;
    }

    // Silence at the end proves little if nothing sounded before: more than 30 of the 40 rounds
    // must still be heard before the keys are let go.
    EXPECT_GT (numSounding, 30);
}

TEST (PlayingOnManyProcessors, SoundsTheSame)
{
    const auto playChords = [] (bool isMultiCore)
    {
        // Must come before the instrument is made, which is why this test has no fixture: a
        // fixture would build its plug-in first.
        setMultiCore (isMultiCore);
        PlayedInstrument fennik;
        fennik.document->createChild (DocumentType::sound, -1, false);
        fennik.document->setValueNoUndo (InstrumentParameter::voiceCount, 1.0f);

        for (const int part : { 0, 1 })
        {
            fennik.sound (part).setPlainValue (SoundParameter::unisonCount, 4);
            fennik.sound (part).setPlainValue (SoundParameter::filter1Active, 1);

            for (int oscillator = 0; oscillator < 4; ++oscillator)
            {
                fennik.sound (part).setPlainValue (SoundParameter::oscActive (oscillator), 1);
                fennik.sound (part).setPlainValue (SoundParameter::oscStartPhase (oscillator), 0.5);
            }
        }

        // So many voices at such a rate are too much for one processor.
        fennik.load();
        fennik.plugin.start (192000.0, 256);
        fennik.plugin.followsWorkers = true;

        // 30 notes on two sounds with a unison of 4 ask for 30 * 2 * 4 = 240 voices, all within
        // the first 2900 samples.
        for (int i = 0; i < 30; ++i)
            fennik.plugin.queueNote (100 * i, 15000, 40 + 2 * i);

        const auto result = fennik.plugin.process (20000, {}, { 256 }).front();
        // Counted while the plug-in of this run still exists. The single-core run must have no
        // such thread.
        EXPECT_EQ (countVoiceThreads() > 0, isMultiCore);
        EXPECT_EQ (fennik.plugin.audioFaults(), std::set<std::string>());
        return result;
    };

    const auto reference = playChords (false);
    EXPECT_GT (host::peak (reference), 0.1f);
    // Equal to the last bit, so the result may not depend on which thread finishes first, not even
    // through the order in which voices are summed.
    EXPECT_EQ (playChords (true), reference);
    // The file outlives this test, so plug-ins made later would otherwise find the setting
    // switched on.
    setMultiCore (false);
}
