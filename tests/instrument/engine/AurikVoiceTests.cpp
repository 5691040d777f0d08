// What happens in voices while their layer changes under them.

#include "instrument/common/MIDIBufferImplementation.h"
#include "instrument/engine/AurikSynthesizer.h"
#include "instrument/engine/ModulationPlan.h"
#include "instrument/model/InstrumentDocument.h"
#include "instrument/model/ParameterIndices.h"
#include "tests/host/RealtimeWatch.h"
#include "tests/host/Signals.h"
#include "tests/instrument/SampleFiles.h"

#include <gtest/gtest.h>

#include <random>

using namespace fennik;
using namespace fennik::SoundParameter;

namespace
{

// At 48 kHz this is 10 ms, so render (10) covers a tenth of a second.
constexpr int blockSize = 480;

// Keeps a document and an engine side by side. What is set before load() goes to the document
// alone and reaches the engine with it; afterwards set() has to tell both.
class AurikVoiceTest : public testing::Test, private EngineListener
{
protected:
    AurikVoiceTest()
    {
        synthesizer.prepare (blockSize, 48000.0f);
        events.setCapacity (64);
        getSound().setPlainValue (env4Level01, 1.0f);
        getSound().setPlainValue (osc1StartPhase, 1.0f);
    }

    BaseDocument& getSound()    { return *document->findChild (DocumentType::sound, 0); }

    void load()
    {
        synthesizer.documentChanged (*document);
        synthesizer.swapInPendingInstrument();
    }

    /** As the window does it: the document and the engine hear of it. */
    void set (int index, float plain)
    {
        getSound().setPlainValue (index, plain);
        // The engine gets the value as the document now holds it, read back after the change,
        // since plain may be on another scale.
        synthesizer.setGlobalParameter (getParameterId (DocumentType::sound, 0, index), getSound().getValueNoUndo (index));
    }

    void assign (int slot, int source, int destination, float depth)
    {
        set (assignSource1 (slot), (float) source);
        set (assignSource2 (slot), (float) ModulationSource::max);
        set (assignDestination (slot), (float) destination);
        set (assignDepth (slot), depth);
    }

    void send (int status, int data1, int data2)    { events.addEvent ({ 0, status, data1, data2, MIDIMessage::noPitchOffset, 0.0 }); }

    host::Signal render (int numBlocks)
    {
        host::Signal result;

        for (int i = 0; i < numBlocks; ++i)
        {
            host::Signal left (blockSize), right (blockSize);
            float* out[] { left.data(), right.data() };

            {
                // The vectors above are made before the watch starts, and the inner braces end it
                // before the result grows, so that just the engine's own work is watched.
                const host::RealtimeWatch watch (faults);
                synthesizer.renderNextBlock (nullptr, out, blockSize, events, noEvents);
            }

            // A note left in here would be struck again in the next block.
            events.clear();
            result.insert (result.end(), left.begin(), left.end());
        }

        return result;
    }

    /** Of the tone that sounds, after it has settled. */
    double getFrequency()
    {
        render (10);
        const auto signal = render (20);
        int first = 0, last = 0, count = 0;

        for (int i = 1; i < (int) signal.size(); ++i)
        {
            if (signal[(size_t) i - 1] < 0.0f && signal[(size_t) i] >= 0.0f)
            {
                first = first == 0 ? i : first;
                last = i;
                ++count;
            }
        }

        // There is one period fewer than there are crossings. At 440 Hz the 9600 samples hold
        // about 88 of them, and 87 periods in 9491 samples give 440 again.
        return 48000.0 * (count - 1) / (last - first);
    }

    const juce::ReferenceCountedObjectPtr<InstrumentDocument> document { new FennikInstrumentDocument };
    AurikSynthesizer synthesizer { *this };
    MIDIBufferImplementation events, noEvents;
    std::set<std::string> faults;
};

} // namespace

TEST_F (AurikVoiceTest, FollowsTheMatrixWhileItSounds)
{
    set (env1Rate00, 0.0f);
    set (env1Rate01, 0.0f);
    set (env1Level01, 0.5f);
    load();
    send (0x90, 69, 127);
    EXPECT_NEAR (getFrequency(), 440.0, 1.0);

    // An envelope that nothing has read until now is where it would have come to: at half its height.
    const auto semitones = [] (double number) { return 440.0 * std::exp2 (number / 12.0); };
    // Depth 0.25 is worth 8 semitones from a source at full height, so the envelope at 0.5 gives
    // 4.
    assign (10, ModulationSource::env1, osc1Pitch, 0.25f);
    EXPECT_NEAR (getFrequency(), semitones (4.0), 1.0);

    // The slots add up: 4 from the envelope and the full 8 from this source make 12. With the
    // depth turned round below, 4 - 8 leaves -4.
    assign (20, ModulationSource::max, osc1Pitch, 0.25f);
    EXPECT_NEAR (getFrequency(), semitones (12.0), 2.0);

    set (assignDepth (20), -0.25f);
    EXPECT_NEAR (getFrequency(), semitones (-4.0), 1.0);

    set (assignSource1 (10), 0.0f);
    set (assignSource1 (20), 0.0f);
    EXPECT_NEAR (getFrequency(), 440.0, 1.0);

    set (osc1Octave, 0.25f);
    EXPECT_NEAR (getFrequency(), 880.0, 2.0);
    EXPECT_EQ (faults, std::set<std::string>());
}

TEST_F (AurikVoiceTest, MakesRoomForWhatMayRaiseTheVolume)
{
    // A wheel at rest takes away what it may add.
    load();
    send (0x90, 69, 127);
    render (100);
    const auto before = host::peak (render (10));
    assign (10, ModulationSource::modWheel, volume, 0.5f);
    render (10);
    // About 0.307: the sound must drop to less than a third although the wheel has not been
    // touched.
    const auto expected = std::pow (25.0, -0.25) * 0.55 / 0.8;
    EXPECT_NEAR (host::peak (render (10)) / before, expected, 0.01);
}

TEST_F (AurikVoiceTest, SwitchesItsDevicesWithoutAStep)
{
    load();
    send (0x90, 45, 127);
    const auto signal = host::slice (render (100), 4800);
    // The tone's own steepest step with some margin, plus a straight fade from the peak to
    // nothing. A peak of 0.8 would allow 0.05 on top.
    const auto limit = 1.3f * host::largestStep (signal) + host::peak (signal) / 16.0f; // It takes 16 samples to silence it.

    // Order counts, as each change meets the state that the ones before have left: driveTone moves
    // while the drive is on, eqLowGain while the equaliser is.
    for (const auto& [parameter, value] : std::vector<std::pair<int, float>> {
             { filter1Active, 1.0f }, { filter1Active, 0.0f }, { driveActive, 1.0f }, { driveTone, 0.9f }, { driveTone, 1.0f }, { driveActive, 0.0f }, { eqActive, 1.0f },
             { eqLowGain, 0.1f }, { eqLowGain, 0.0f }, { osc1Level, 0.7f }, { osc1Active, 0.0f }, { osc1Active, 1.0f }, { effectMix, 1.0f }, { mute, 1.0f }, { mute, 0.0f } })
    {
        set (parameter, value);
        EXPECT_LT (host::largestStep (render (10)), limit) << parameter << ": " << value;
    }
}

TEST_F (AurikVoiceTest, HasItsEqualiserFollowWhatWasSetWhileThatWasOff)
{
    load();
    send (0x90, 45, 127);
    set (eqLowFrequency, 0.9f);
    set (eqLowGain, 1.0f);
    set (eqActive, 1.0f);
    render (10);
    set (eqActive, 0.0f);
    render (10);
    const auto flat = host::peak (render (10));

    set (eqLowGain, 0.0f);
    render (10);
    set (eqActive, 1.0f);
    // No blocks are skipped here: a boost left over from the first time would show in the peak
    // even if it soon glided away.
    EXPECT_NEAR (host::peak (render (10)) / flat, 1.0, 0.05);
}

TEST_F (AurikVoiceTest, TakesAnyValuesWhileItPlays)
{
    // With a stereo sample for whoever comes to play one
    const files::Folder folder;
    const auto sample = folder.write ("s.wav", files::Wav { { files::sine (4800, 48.0), files::sine (4800, 24.0) }, 48000, 60, 0, 480, 4319 }.bytes());

    for (int osc = 0; osc < 4; ++osc)
        getSound().setStringValueNoUndo (oscSamplePath (osc), sample);

    load();
    // Seeded by default, it draws the same numbers in each run, so a round that fails can be
    // repeated.
    std::minstd_rand random;
    int numLoudBlocks = 0;

    for (int round = 0; round < 1500; ++round)
    {
        // Values come in steps of 0.01 from 0 to 1, both ends included, and go straight to the
        // engine without the document hearing of them.
        for (int i = 0; i < 20; ++i)
            synthesizer.setGlobalParameter (getParameterId (DocumentType::sound, 0, unisonCount + (int) (random() % (unsigned) (macro (31) - unisonCount))), (float) (random() % 101) / 100.0f);

        // Otherwise it would soon be silent.
        for (const auto& [index, value] : { std::pair (volume, 1.0f), std::pair (mute, 0.0f), std::pair (osc1Level, 1.0f), std::pair (osc1Active, 1.0f) })
            synthesizer.setGlobalParameter (getParameterId (DocumentType::sound, 0, index), value);

        // About a third are releases. The velocity starts from 1, since a note-on with 0 would
        // count as a release too.
        send (random() % 3 == 0 ? 0x80 : 0x90, (int) (random() % 128), 1 + (int) (random() % 127));
        const auto signal = render (1);
        ASSERT_TRUE (host::isFinite (signal)) << round;
        ASSERT_LT (host::peak (signal), 1000.0f) << round;
        numLoudBlocks += host::peak (signal) > 0.001f ? 1 : 0;

        if (round % 10 == 0)
            synthesizer.doMessageThreadWork();
    }

    // More than a tenth of the blocks must be heard, or the checks above might have passed on
    // silence.
    EXPECT_GT (numLoudBlocks, 150);
    EXPECT_EQ (faults, std::set<std::string>());
}
