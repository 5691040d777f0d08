// What happens in a block of the host.

#include "instrument/shell/AurikAudioProcessor.h"
#include "platform/desktop/UserFolders.h"

#include <gtest/gtest.h>

namespace fennik
{

class ProcessorTest : public testing::Test
{
protected:
    ProcessorTest() { processor.prepareToPlay (48000.0, 512); }
    ~ProcessorTest() override { processor.releaseResources(); }

    /** The loudest sample of the next block. */
    float play (int numSamples = 512)
    {
        juce::AudioBuffer<float> buffer (2, numSamples);
        processor.processBlock (buffer, midi);
        EXPECT_TRUE (midi.isEmpty());
        return buffer.getMagnitude (0, numSamples);
    }

    // Stands first, since members are built in order and destroyed in reverse: JUCE has to run
    // before the processor exists and until it is gone.
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    AurikAudioProcessor processor;
    juce::MidiBuffer midi;
};

TEST_F (ProcessorTest, TheEngineFollowsTheTransport)
{
    struct Song : juce::AudioPlayHead
    {
        juce::Optional<PositionInfo> getPosition() const override { return position; }
        juce::Optional<PositionInfo> position { PositionInfo() };
    } song;

    processor.setPlayHead (&song);
    const EngineTimeInfo& info = processor.getSynthesizer().getTimeInfo();
    constexpr int playing = 2, looping = 4, recording = 8;

    // The last digit of the flags holds the transport bits above, plus 1 where something changed:
    // the transport itself, a step back or a step too far ahead. From 0.0 to 1.0 counts as playing
    // on, from 1.0 to 2.01 as a jump. From 2.0 to 2.5 is no jump, but recording begins, so 8 + 2 +
    // 1 gives 0x3f0b.
    const struct { double ppq; int transport, flags; const char* what; } blocks[] = {
        { 0.0, 0, 0x3f00, "the first block, at rest" },    { 0.0, playing, 0x3f03, "the start" },
        { 1.0, playing, 0x3f02, "playing on" },            { 2.01, playing, 0x3f03, "a jump" },
        { 2.0, playing, 0x3f03, "a step back" },           { 2.5, playing | recording, 0x3f0b, "recording" },
        { 2.6, playing | recording, 0x3f0a, "still" },     { 2.7, playing | looping, 0x3f07, "a loop" },
    };

    for (const auto& block : blocks)
    {
        song.position->setPpqPosition (block.ppq);
        song.position->setIsPlaying ((block.transport & playing) != 0);
        song.position->setIsLooping ((block.transport & looping) != 0);
        song.position->setIsRecording ((block.transport & recording) != 0);
        play (64);
        EXPECT_EQ (info.flags, block.flags) << block.what;
        EXPECT_EQ (info.ppqPosition, block.ppq);
        EXPECT_EQ (info.songTempo, 120.0);
    }

    // From here getPosition() returns nothing. The last flags were 0x3f07; playing and looping
    // stay, and the 1 for a change goes.
    song.position = juce::nullopt;
    play (64);
    EXPECT_EQ (info.flags, 0x3f06) << "a host that says nothing changes nothing";
    EXPECT_EQ (info.ppqPosition, 2.7);
}

TEST_F (ProcessorTest, TheKeyboardInTheWindowPlaysAndShowsNotes)
{
    juce::MidiKeyboardState& keyboard = processor.getKeyboardState();
    EXPECT_EQ (play(), 0.0f);

    keyboard.noteOn (1, 60, 0.5f);
    play();
    EXPECT_GT (play(), 0.01f);
    // A velocity of seven bits is a multiple of 1/127. Next to 0.5 are 63/127 = 0.496 and 64/127 =
    // 0.504, both within the tolerance.
    EXPECT_NEAR (processor.getSynthesizer().getSounds()[0]->getVoices().front()->getNote().velocity, 0.5f, 0.01f);
    keyboard.noteOff (1, 60, 0.0f);

    midi.addEvent (juce::MidiMessage::noteOn (3, 100, 1.0f), 0);
    midi.addEvent (juce::MidiMessage::noteOn (3, 20, 1.0f), 5);
    play();
    processor.deliverEngineValues();
    EXPECT_TRUE (keyboard.isNoteOn (3, 100) && keyboard.isNoteOn (3, 20));

    midi.addEvent (juce::MidiMessage::noteOff (3, 20), 0);
    play();
    processor.deliverEngineValues();
    EXPECT_TRUE (keyboard.isNoteOn (3, 100) && ! keyboard.isNoteOn (3, 20));

    // Note 100 gets no noteOff of its own, so this message alone has to release it on the
    // keyboard.
    midi.addEvent (juce::MidiMessage::allNotesOff (3), 0);
    play();
    processor.deliverEngineValues();
    EXPECT_FALSE (keyboard.isNoteOn (3, 100));

    for (int i = 0; i < 1000; ++i)
        play();
    EXPECT_EQ (play(), 0.0f) << "what was shown is not played again";
}

TEST_F (ProcessorTest, NoNoteOutlastsARestOfTheHost)
{
    juce::MidiKeyboardState& keyboard = processor.getKeyboardState();
    midi.addEvent (juce::MidiMessage::noteOn (1, 40, 1.0f), 0);
    play();
    processor.releaseResources();

    // The host is silent, but the user plays on.
    for (int i = 0; i < 400; ++i)
    {
        // No block runs that could take these 800 events. They must not sound later, when the host
        // goes on.
        keyboard.noteOn (1, 60 + i % 12, 1.0f);
        keyboard.noteOff (1, 60 + i % 12, 0.0f);
    }

    processor.prepareToPlay (48000.0, 512);
    // No block has run since prepareToPlay(), so the rest itself must have ended note 40.
    processor.deliverEngineValues();
    EXPECT_FALSE (keyboard.isNoteOn (1, 40));

    for (int i = 0; i < 1000; ++i)
        play();
    EXPECT_EQ (play(), 0.0f);
}

TEST_F (ProcessorTest, FadesWhereTheHostBypassesItAndEndsItsNotesMeanwhile)
{
    // Ten milliseconds at 48000 Hz. The block has 512 samples, so 32 remain behind the fade to
    // show that it has ended.
    constexpr int fade = 480;
    juce::AudioBuffer<float> buffer (2, 512);
    midi.addEvent (juce::MidiMessage::noteOn (1, 60, 1.0f), 0);

    for (int i = 0; i < 20; ++i)
        play();

    processor.processBlockBypassed (buffer, midi);
    EXPECT_GT (buffer.getMagnitude (0, fade / 4), 2.0f * buffer.getMagnitude (fade * 3 / 4, fade / 4));
    EXPECT_GT (buffer.getMagnitude (fade * 3 / 4, fade / 4), 0.0f);
    EXPECT_EQ (buffer.getMagnitude (fade, 512 - fade), 0.0f);

    processor.processBlock (buffer, midi);
    EXPECT_NEAR (buffer.getSample (0, 0), 0.0f, 1.0e-3f);
    EXPECT_GT (buffer.getMagnitude (fade, 512 - fade), 2.0f * buffer.getMagnitude (0, fade / 4));

    midi.addEvent (juce::MidiMessage::noteOff (1, 60), 0);
    // This block fades out again, so its level is not checked. The noteOff arrives in it, and the
    // release has to run on unheard, or play() would still sound at the end.
    processor.processBlockBypassed (buffer, midi);

    for (int i = 0; i < 1000; ++i)
    {
        processor.processBlockBypassed (buffer, midi);
        ASSERT_EQ (buffer.getMagnitude (0, 512), 0.0f);
    }

    EXPECT_EQ (play(), 0.0f);
}

TEST_F (ProcessorTest, HearsOfANewInstrumentThatBeganBeforeTheFirstBlock)
{
    juce::MemoryBlock state;
    processor.getStateInformation (state);
    // Loads a state before any block has run. The wheel at 127 then has to reach the controller as
    // 127/127 = 1.
    processor.setStateInformation (state.getData(), (int) state.getSize());
    processor.prepareToPlay (44100.0, 256);

    midi.addEvent (juce::MidiMessage::controllerEvent (1, 1, 127), 0);
    play (256);
    processor.deliverEngineValues();
    const auto wheel = getParameterId (DocumentType::instrument, 0, SoundParameter::modWheel);
    EXPECT_EQ (processor.getController().getParameterValue (wheel), 1.0f);
}

TEST_F (ProcessorTest, BlocksMayBeLongerThanAnnounced)
{
    for (int announced : { 0, 512 })
    {
        processor.releaseResources();
        processor.prepareToPlay (48000.0, announced);
        // The note has to begin at sample 1500, however few samples were announced. The silence
        // before it also needs releaseResources() to have ended the note of the round before.
        midi.addEvent (juce::MidiMessage::noteOn (1, 60, 1.0f), 1500);
        juce::AudioBuffer<float> buffer (2, 2000);
        processor.processBlock (buffer, midi);

        EXPECT_EQ (buffer.getMagnitude (0, 1500), 0.0f);
        EXPECT_GT (buffer.getMagnitude (1500, 500), 0.0f);
    }
}

TEST_F (ProcessorTest, EventsOutsideTheirBlockArePlayed)
{
    // A block of 100 samples has the positions 0 to 99, so 100 is just behind it; an empty block
    // has none at all, and -1 lies before the start.
    for (auto [numSamples, position] : { std::pair (0, 0), { 100, 100 }, { 1000, 1000 }, { 1000, -1 } })
    {
        midi.addEvent (juce::MidiMessage::noteOn (1, 60, 1.0f), position);
        play (numSamples);
        EXPECT_GT (play(), 0.01f) << position << " of " << numSamples;

        midi.addEvent (juce::MidiMessage::noteOff (1, 60), position);
        play (numSamples);
        for (int i = 0; i < 200; ++i)
            play();
        EXPECT_LT (play(), 0.001f) << position << " of " << numSamples;
    }
}

TEST (Processor, BadNumbersReachTheLog)
{
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    static NanReporter reporter { "Probe" };
    const auto log = corvane::getUserConfigFolder().getChildFile ("Corvane/Fennik.log");

    {
        // Only has to be alive while the bad value is checked. The log is read after these braces,
        // when the processor is gone.
        const AurikAudioProcessor processor;
        reporter.checkValue (std::numeric_limits<float>::quiet_NaN());
    }

    EXPECT_TRUE (log.loadFileAsString().contains ("Probe order: ")) << log.loadFileAsString();
}

} // namespace fennik
