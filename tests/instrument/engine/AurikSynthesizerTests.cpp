/*
 * Drives a synthesizer block by block, as a host and a window would, and checks the audio, the
 * parameter values and the document texts that come out. The fixture owns one document that a test
 * edits first; load() then turns it into the playing instrument. From there MIDI goes in through
 * send(), parameters through setGlobalParameter() or setStringParameter(), and render() moves time
 * on and gathers what the synthesizer reports. Texts such as the note list are read from the
 * document, in several tests after doMessageThreadWork(). Edits to the document reach the sound
 * through another load().
 */
#include "instrument/common/MIDIBufferImplementation.h"
#include "instrument/engine/AurikSound.h"
#include "instrument/engine/AurikSynthesizer.h"
#include "instrument/engine/AurikVoice.h"
#include "instrument/model/InstrumentDocument.h"
#include "instrument/model/ParameterIndices.h"
#include "tests/instrument/MidiFiles.h"

#include <gtest/gtest.h>

#include <map>

using namespace fennik;

namespace
{

// At 48000 samples per second a block of 480 lasts 10 ms. The block counts below are times in this
// unit: render (20) is 0.2 seconds and render (100) is one second. Changing either constant moves
// the timing of nearly all tests.
constexpr int blockSize = 480;
constexpr float sampleRate = 48000.0f;

// Part counts the sounds from 0, and index is a SoundParameter. The same index with instrumentId()
// addresses the instrument's own copy of a parameter, as with volume, macros or arpActive, so the
// two ids must be kept apart.
GlobalParameterId soundId (int part, int index) { return getParameterId (DocumentType::sound, part, index); }
GlobalParameterId instrumentId (int index) { return getParameterId (DocumentType::instrument, 0, index); }

// The fixture is itself the listener that the synthesizer gets at construction, so hasDisplays()
// answers from a plain flag that a test can flip between blocks.
class AurikSynthesizerTest : public testing::Test, private EngineListener
{
protected:
    AurikSynthesizerTest()
    {
        synthesizer.prepare (blockSize, sampleRate);
        events.setCapacity (64);
    }

    /** Plays the document from now on. */
    void load()
    {
        // The swap is done here rather than left to the next block, so a test can look at the new
        // sounds and voices before it renders. Document values set after this call do not count
        // until the next load(). A failed assertion leaves only this function, not the test that
        // called it.
        synthesizer.documentChanged (document);
        ASSERT_TRUE (synthesizer.hasPendingInstrument());
        synthesizer.swapInPendingInstrument();
    }

    void addSounds (int number)
    {
        // These come on top of the sound that a new document already has: addSounds (1) leaves
        // two, with parts 0 and 1.
        for (int i = 0; i < number; ++i)
            document.createChild (DocumentType::sound, -1, false);
    }

    // Looked up afresh on each call, because load() brings in another instrument. A reference kept
    // across a load() would belong to the former one. The part must exist, as nothing is checked
    // here.
    AurikSound& getSound (int part = 0) { return static_cast<AurikSound&> (*synthesizer.getSounds()[(std::size_t) part]); }

    void send (int status, int data1, int data2, double time = 0.0)
    {
        // Events wait here for the next render() and go into its first block. Several calls in a
        // row therefore share one block and, with equal times, rely on the order in which they
        // were sent.
        events.addEvent ({ 0, status, data1, data2, MIDIMessage::noPitchOffset, time });
    }

    bool hasDisplays() const override { return isWatched; }
    // Declared ahead of the synthesizer, so it already has its value when the synthesizer is
    // constructed with this listener.
    bool isWatched = true;

    /** Renders blocks and answers the highest sample of the last one. What was reported on the way is in `reported`. */
    float render (int numBlocks = 1)
    {
        // The answer is the highest signed sample of the left channel, not the highest magnitude.
        // With no blocks at all it is 0.
        std::vector<float> left (blockSize), right (blockSize);

        for (int i = 0; i < numBlocks; ++i)
        {
            std::fill (left.begin(), left.end(), 0.0f);
            std::fill (right.begin(), right.end(), 0.0f);
            float* out[] { left.data(), right.data() };

            synthesizer.renderNextBlock (nullptr, out, blockSize, events, noEvents);
            // The queue is emptied after each block. Several changes of one parameter leave the
            // latest value in `reported`, and values from earlier render() calls stay there until
            // a test clears the map.
            synthesizer.takeChangedValues (queue);
            // Moves on by exactly the length of the block, like a host that leaves nothing out.
            // The test of the lamp adds to this position to fake a gap.
            synthesizer.getTimeInfo().samplePosition += blockSize;
            // Without this, the same notes would start again in every further block.
            events.clear();

            for (ParameterFifoEntry entry; queue.take (entry);)
                reported[entry.id] = entry.value;
        }

        // The edges of the last block let a test compare the end of one render() with the
        // beginning of the next, and so find a step in the signal.
        firstSample = left.front();
        lastSample = left.back();
        return *std::max_element (left.begin(), left.end());
    }

    float firstSample = 0.0f, lastSample = 0.0f;

    // The order of these members matters: the document exists before the synthesizer and outlives
    // it, since members are destroyed in reverse order.
    const BaseDocument::Ptr owner { new FennikInstrumentDocument };
    BaseDocument& document = *owner;
    AurikSynthesizer synthesizer { *this };
    MIDIBufferImplementation events, noEvents;
    ParameterFifo queue;
    // Reading an id that was never reported gives 0 and adds an entry. Where it matters whether a
    // value came at all, tests use count() or empty() instead.
    std::map<GlobalParameterId, float> reported;
};

} // namespace

TEST_F (AurikSynthesizerTest, PlaysTheInstrumentOfTheLatestDocument)
{
    send (0x90, 60, 127);
    EXPECT_EQ (render(), 0.0f) << "there is no instrument yet";

    // Two changes come before any audio, the first with one sound and the second with two. Here
    // load() isn't used: the next block has to find the latest instrument by itself, which the two
    // sounds below confirm.
    synthesizer.documentChanged (document);
    addSounds (1);
    synthesizer.documentChanged (document);
    send (0x90, 60, 127);
    EXPECT_GT (render (2), 0.0f);
    EXPECT_EQ (synthesizer.getSounds().size(), 2u);
    EXPECT_EQ (reported[instrumentId (InstrumentParameter::progress)], 0.0f);

    // The last note fades without a step.
    const auto last = lastSample;
    // The value is kept beforehand because render() overwrites lastSample. The swap leaves the new
    // instrument without voices, yet the old note must go on from the same level and be gone by
    // the end of one block, 10 ms later. It has to survive doMessageThreadWork() in between.
    load();
    EXPECT_TRUE (synthesizer.getActiveVoices().empty());
    synthesizer.doMessageThreadWork();
    render();
    EXPECT_NEAR (firstSample, last, 0.01f);
    EXPECT_NEAR (lastSample, 0.0f, 0.005f);
}

TEST_F (AurikSynthesizerTest, FindsTheOwnerOfEveryParameter)
{
    addSounds (2);
    load();

    const auto valueOf = [this] (int part, int index) { return getSound (part).getParameterAs0to1 ((std::size_t) index); };

    // Three sounds exist, parts 0 to 2. Part 1 must change alone, part 0 keeps the middle value
    // 0.5, and part 3 is out of range and has to be ignored.
    synthesizer.setGlobalParameter (soundId (1, SoundParameter::pan), 0.25f);
    EXPECT_EQ (valueOf (1, SoundParameter::pan), 0.25f);
    EXPECT_EQ (valueOf (0, SoundParameter::pan), 0.5f);
    synthesizer.setGlobalParameter (soundId (3, SoundParameter::pan), 0.25f); // there is no such sound

    // All sounds have the instrument's macros, and none its own.
    synthesizer.setGlobalParameter (instrumentId (SoundParameter::macro (4)), 0.75f);
    // Written to a layer, these two ids must have no effect: the macro stays at the instrument's
    // 0.75 in all three parts, and fxLevel does not take the 0.1.
    synthesizer.setGlobalParameter (soundId (1, SoundParameter::macro (4)), 0.1f);
    synthesizer.setGlobalParameter (soundId (1, SoundParameter::fxLevel), 0.1f);
    for (int part = 0; part < 3; ++part)
        EXPECT_EQ (valueOf (part, SoundParameter::macro (4)), 0.75f) << part;

    EXPECT_NE (valueOf (1, SoundParameter::fxLevel), 0.1f);

    // Automation slots stand for other parameters, which follow them in the documents.
    synthesizer.setGlobalParameter (instrumentId (InstrumentParameter::lfo1Select), 2.0f / 3.0f);
    // Slot 32 goes to whichever sound lfo1Select points at. The 2/3 set just before selects part
    // 2, so that sound's lfo1SlotBlend moves. Slot 0 needs no selection and stands for the
    // instrument's first macro.
    synthesizer.setGlobalParameter (32, 0.5f);
    EXPECT_EQ (valueOf (2, SoundParameter::lfo1SlotBlend), 0.5f);
    synthesizer.setGlobalParameter (0, 0.625f);
    EXPECT_EQ (valueOf (2, SoundParameter::macro (0)), 0.625f);
    render();
    // A change that came in through a slot is reported under the id of the parameter it stands
    // for.
    EXPECT_EQ (reported[soundId (2, SoundParameter::lfo1SlotBlend)], 0.5f);
    EXPECT_EQ (reported[instrumentId (SoundParameter::macro (0))], 0.625f);

    // Ids that mean nothing here must do no harm.
    for (const auto id : { noParameter, -1, getParameterId (DocumentType::bus, 0, 5), getParameterId (DocumentType::sound, 0, 60000), instrumentId (60000) })
        synthesizer.setGlobalParameter (id, 1.0f);
}

TEST_F (AurikSynthesizerTest, AppliesTheInstrumentsOwnValuesFromTheStart)
{
    document.setValueNoUndo (SoundParameter::volume, 0.5f);
    // The count begins at 1, so a stored 2/255 means 1 + 2 = 3 voices, as the polyphony below
    // shows.
    document.setValueNoUndo (InstrumentParameter::voiceCount, 2.0f / 255.0f);
    document.setValueNoUndo (SoundParameter::macro (3), 0.25f);
    document.findChild (DocumentType::sound, 0)->setValueNoUndo (SoundParameter::solo, 1.0f);
    addSounds (1);
    load();

    EXPECT_EQ (synthesizer.getPolyphony(), 3);
    EXPECT_EQ (getSound (1).getParameter ((std::size_t) SoundParameter::macro (3)), 0.25f);

    for (const int control : { SoundParameter::pitchBend, SoundParameter::modWheel, SoundParameter::fxLevel })
    {
        // Set on the instrument while it plays, these controls must reach every layer, not just
        // the first.
        synthesizer.setGlobalParameter (instrumentId (control), 0.75f);

        for (int part : { 0, 1 })
            EXPECT_EQ (getSound (part).getParameterAs0to1 ((std::size_t) control), 0.75f) << control << " in layer " << part;
    }

    send (0x90, 60, 127);
    const auto quiet = render (20);
    // Both layers would answer key 60, but part 0 was made solo in the document. The level
    // measured here therefore comes from part 0 alone.
    EXPECT_EQ (getSound (1).getVoices().size(), 0u) << "another sound is solo";

    // Slot 37 is the instrument's volume. Going from 0.5 to 1 makes the held note ten times
    // louder, so 0.5 is a gain of 0.1, or -20 dB.
    synthesizer.setGlobalParameter (37, 1.0f);
    EXPECT_NEAR (render (20) / quiet, 10.0f, 0.1f) << "half of a level control is a tenth of the gain";
}

TEST_F (AurikSynthesizerTest, BeginsAfterARestAtTheVolumeOfThatMoment)
{
    auto& sound = *document.findChild (DocumentType::sound, 0);
    // The effect mix is fully up and the reverb is the first effect, so a long tail remains after
    // the key is released. A change of volume would be heard in that tail.
    sound.setPlainValue (SoundParameter::effectMix, 1.0f);
    sound.setPlainValue (SoundParameter::fxActive (0), 1.0f);
    sound.setPlainValue (SoundParameter::fxType (0), EffectKind::plateReverb);

    for (const int setting : { SoundReverbParameter::mix, SoundReverbParameter::size, SoundReverbParameter::highCut })
        sound.setPlainValue (SoundParameter::fx (0, setting), 0.8f);

    load();
    const auto setVolume = [this] (float level) { synthesizer.setGlobalParameter (instrumentId (SoundParameter::volume), level); };
    // The note is held for 0.5 seconds, and the peak is taken 50 ms after its release, while the
    // reverb still rings. The volume goes back to full first, because the callers leave it at 0.
    const auto playNote = [&]
    {
        setVolume (1.0f);
        send (0x90, 60, 127);
        render (50);
        send (0x80, 60, 0);
        return render (5);
    };

    const auto tail = playNote();
    // While something sounds, the volume has to glide. The first block after the jump to 0 must
    // still reach more than 0.3 of the tail.
    setVolume (0.0f);
    EXPECT_GT (render(), 0.3f * tail) << "a volume that jumps clicks in a reverb that is still heard";

    for (const float rest : { 1.0f, 60.0f })
    {
        playNote();
        // The cast binds before the division: one second gives 48000 / 480 = 100 blocks, and a
        // minute gives 6000. After such a rest the volume must stand at 0 at once. A glide down
        // from 1 would let the start of the new note through.
        render ((int) (rest * sampleRate) / blockSize);
        setVolume (0.0f);
        send (0x90, 60, 127);
        EXPECT_LT (render(), 1e-5f) << "after " << rest << " seconds";
    }
}

TEST_F (AurikSynthesizerTest, ShowsControllersAndHeldNotes)
{
    addSounds (1);
    load();
    send (0xb0, 7, 127);
    // Both data bytes at 0x7f make the 14-bit value 16383, the top of the bend range, which is
    // reported as 1.
    send (0xe0, 0x7f, 0x7f);
    send (0xd0, 127, 0);
    send (0xb0, 64, 127);
    send (0x90, 60, 100);
    // Key 61 is pressed on two channels, the fourth and the first, so the list counts it twice:
    // "C#3x2".
    send (0x93, 61, 100);
    send (0x90, 61, 100);
    render();

    for (const auto index : { SoundParameter::midiVolume, SoundParameter::pitchBend, SoundParameter::pressure })
        for (const auto id : { instrumentId (index), soundId (0, index), soundId (1, index) })
            EXPECT_EQ (reported[id], 1.0f) << index;

    synthesizer.doMessageThreadWork();
    EXPECT_EQ (document.getStringValueNoUndo (InstrumentParameter::noteList), "C 3x1, C#3x2");

    // Resetting the controllers takes the bend to its middle, pressure and sustain to 0, and
    // expression to 1. The middle gets a tolerance because 8192 of 16383 is not exactly a half.
    send (0xb0, 121, 0);
    send (0x80, 60, 0);
    // The count of a key must stop at 0. If it fell to -1, the next press would bring it only to
    // 0, and the list below would lack "C 3x1".
    send (0x80, 60, 0); // more often than pressed
    render();
    EXPECT_NEAR (reported[soundId (1, SoundParameter::pitchBend)], 0.5f, 1e-4f);
    EXPECT_EQ (reported[instrumentId (SoundParameter::pressure)], 0.0f);
    EXPECT_EQ (reported[instrumentId (SoundParameter::midiExpression)], 1.0f);
    EXPECT_EQ (reported[soundId (1, SoundParameter::sustainPedal)], 0.0f) << "notes would hang";

    send (0x90, 60, 100);
    render();
    synthesizer.doMessageThreadWork();
    EXPECT_EQ (document.getStringValueNoUndo (InstrumentParameter::noteList), "C 3x1, C#3x2");

    // This is sent on the first channel, yet it must also remove the key 61 that was pressed on
    // the fourth.
    send (0xb0, 123, 0); // all notes off
    render();
    synthesizer.doMessageThreadWork();
    EXPECT_EQ (document.getStringValueNoUndo (InstrumentParameter::noteList), "");
}

TEST_F (AurikSynthesizerTest, LoadsTheSamplesThatItsDocumentNames)
{
    const files::Folder folder;
    // The two files differ in length, 1000 against 2000 samples, so the length alone tells which
    // of them an oscillator has loaded.
    const std::string bright = folder.write ("Bright Bell.wav", files::Wav { { files::Words (1000) } }.bytes()),
                      dark = folder.write ("Dark Bell.wav", files::Wav { { files::Words (2000) } }.bytes());

    const auto lengthOfSample = [this] (int oscillator)
    {
        // A block has to run before the sample is looked up, so that a change just made has
        // reached the playing sound. The answer 0 stands for no sample.
        render();
        const auto* sample = getSound().findSample (oscillator, 60, 100);
        return sample != nullptr ? (int) sample->getLengthInSamples() : 0;
    };

    const auto path = [] (int oscillator) { return soundId (0, SoundParameter::oscSamplePath (oscillator)); };
    const auto nameOf = [this] (int oscillator)
    { return document.findChild (DocumentType::sound, 0)->getStringValueNoUndo (SoundParameter::osc1SampleName + oscillator); };

    // Oscillators count from 0 here, so index 1 is the second one. Oscillator 0 must stay empty,
    // which shows that the path reached the right place.
    document.findChild (DocumentType::sound, 0)->setStringValueNoUndo (SoundParameter::oscSamplePath (1), juce::String (bright));
    load();
    EXPECT_EQ (lengthOfSample (0), 0);
    EXPECT_EQ (lengthOfSample (1), 1000);
    EXPECT_EQ (nameOf (1), "Bright Bell");

    synthesizer.setStringParameter (path (1), dark);
    EXPECT_EQ (lengthOfSample (1), 2000);
    EXPECT_EQ (nameOf (1), "Dark Bell");

    synthesizer.setStringParameter (path (1), "/no/such/file.wav");
    EXPECT_EQ (lengthOfSample (1), 0);
    EXPECT_EQ (nameOf (1), "");

    // The host may not send any audio for a long time.
    synthesizer.documentChanged (document);
    // The document still has the first path: setStringParameter() changed what plays and the
    // displayed name, but not the stored path. The instrument built from it is still waiting for a
    // block. The two changes below must show in the names at once, and in the sound as soon as
    // render() takes that instrument over.
    ASSERT_EQ (nameOf (1), "Bright Bell");
    synthesizer.setStringParameter (path (1), "");
    synthesizer.setStringParameter (path (2), dark);
    EXPECT_EQ (nameOf (1), "");
    EXPECT_EQ (nameOf (2), "Dark Bell");
    EXPECT_EQ (lengthOfSample (1), 0);
    EXPECT_EQ (lengthOfSample (2), 2000);
}

TEST_F (AurikSynthesizerTest, AnOscillatorNamesWhatItLooksForInVain)
{
    const files::Folder folder;
    const std::string bell = folder.write ("Glöckchen.wav", files::Wav { { files::Words (1000) } }.bytes());
    const auto set = [&] (const char* name, std::initializer_list<std::string> paths)
    {
        std::string samples;
        // The key is derived from the length of the text so far and rises by at least 3 per
        // sample, since each element has over 30 characters. Behind one element for "/gone/C
        // 3.wav", 43 characters long, the next key is 10 + 4 = 14. No two samples share a key,
        // even when they share a path.
        for (auto& path : paths)
            samples += "<Sample HighKey=\"" + std::to_string (10 + samples.size() / 10) + "\" Path=\"" + path + "\"/>";

        return folder.write (name, "<?xml version=\"1.0\"?><SampleSet><SampleProgram>" + samples + "</SampleProgram></SampleSet>");
    };

    // Each path is paired with the text that the oscillator should show. A set that lacks some
    // files counts the different ones: the choir names "C 3.wav" twice and "C 4.wav" once, which
    // makes 2. If it has none at all, the text names the set's file instead. For a path that leads
    // on into a sound font, the font is what's missing, not the preset.
    const std::pair<std::string, const char*> cases[] {
        { bell, "Glöckchen" },
        { "", "" },
        { "/gone/Choir Low.wav", "Missing: Choir Low.wav" },
        { "[private samples]/Choir/Low.wav", "Missing: Low.wav" },
        { "/gone/Orchestra.sf2/Grand Piano", "Missing: Orchestra.sf2" },
        { set ("Piano.xml", { bell, "/gone/C 3.wav" }), "1 sample missing: Piano" },
        { set ("Choir.xml", { bell, "/gone/C 3.wav", "/gone/C 4.wav", "/gone/C 3.wav" }), "2 samples missing: Choir" },
        { set ("Flute.xml", { "/gone/C 3.wav" }), "Missing: samples of Flute.xml" },
        { folder.write ("Noise.wav", "no sound"), "Can't load Noise.wav" },
    };

    load();
    const auto& sound = *document.findChild (DocumentType::sound, 0);

    for (auto& [path, text] : cases)
    {
        // Nothing is rendered here, so the text must be in the document when this call returns.
        // All cases use the third oscillator one after another, and each text has to replace the
        // one before.
        synthesizer.setStringParameter (soundId (0, SoundParameter::oscSamplePath (2)), path);
        EXPECT_EQ (sound.getStringValueNoUndo (SoundParameter::osc3CurrentSampleName), text) << path;
    }
}

TEST_F (AurikSynthesizerTest, ArpeggiatesWhereTheInstrumentAndItsLayersAgree)
{
    addSounds (1);
    load();

    const auto active = SoundParameter::arpActive;
    const auto arpeggiates = [this] (int part)
    {
        // Controller 120 silences what the previous call left. The step is read after the block
        // with the key down, and the note-off waits until the second render(), after which the
        // arpeggiator must be back at -1. A first step of 0 means that it ran.
        send (0xb0, 120, 0);
        send (0x90, 60, 100);
        render();
        send (0x80, 60, 0);
        const auto step = getSound (part).getArpeggiator().getCurrentStep();
        render();
        EXPECT_EQ (getSound (part).getArpeggiator().getCurrentStep(), -1);
        return step == 0;
    };

    // One switch isn't enough: the layer's is on and the instrument's still off, so nothing
    // arpeggiates. The flag anyArpActive is 1 all the same, as it follows the layers' switches.
    synthesizer.setGlobalParameter (soundId (1, active), 1.0f);
    EXPECT_FALSE (arpeggiates (1));
    EXPECT_EQ (reported[instrumentId (InstrumentParameter::anyArpActive)], 1.0f);

    // Slot 34 is the instrument's switch. Now both are on for part 1, while part 0 keeps its own
    // switch off.
    synthesizer.setGlobalParameter (34, 1.0f);
    EXPECT_TRUE (arpeggiates (1)) << "the host's switch acts at once";
    EXPECT_FALSE (arpeggiates (0));

    synthesizer.setGlobalParameter (soundId (1, active), 0.0f);
    EXPECT_FALSE (arpeggiates (1));
    EXPECT_EQ (reported[instrumentId (InstrumentParameter::anyArpActive)], 0.0f);
    EXPECT_EQ (reported[instrumentId (active)], 0.0f);
}

TEST_F (AurikSynthesizerTest, EveryLayersArpeggioFollowsTheTempo)
{
    addSounds (1);
    document.setValueNoUndo (InstrumentParameter::syncExternal, 1.0f);
    document.setValueNoUndo (SoundParameter::arpActive, 1.0f);

    for (int part : { 0, 1 })
        document.findChild (DocumentType::sound, part)->setValueNoUndo (SoundParameter::arpActive, 1.0f);

    load();
    send (0x90, 60, 100);

    // Eighth notes: two in the first second, and eight in the next
    for (const auto& [tempo, step] : { std::pair (60.0, 1), { 240.0, 9 } })
    {
        // An eighth lasts 0.5 seconds at tempo 60 and 0.125 at 240. The first 0.99 seconds cover
        // 1.98 eighths, which is step 1, and the next 0.99 add 7.92 to make 9.9, which is step 9.
        // With 100 blocks instead of 99 the end would fall right on the border of a step.
        synthesizer.getTimeInfo().songTempo = tempo;
        render (99);

        for (int part : { 0, 1 })
            EXPECT_EQ (getSound (part).getArpeggiator().getCurrentStep(), step) << "layer " << part << " at " << tempo;
    }
}

TEST_F (AurikSynthesizerTest, EachRandomnessOfAnArpeggioHasItsControl)
{
    using Settings = Arpeggiator::Settings;
    load();

    for (const auto& [control, setting] : { std::pair (SoundParameter::arpRandPosition, &Settings::randomPosition),
                                            { SoundParameter::arpRandLength, &Settings::randomLength }, { SoundParameter::arpRandVel, &Settings::randomVelocity } })
    {
        // One control at a time is moved to 0.5 and set back to 0 afterwards. If the three
        // settings add up to 0.5, the other two have stayed at 0, so a control wired to the wrong
        // setting is found too.
        synthesizer.setGlobalParameter (soundId (0, control), 0.5f);
        const auto& settings = getSound().getArpeggiator().getSettings();
        EXPECT_EQ (settings.*setting, 0.5);
        EXPECT_EQ (settings.randomPosition + settings.randomLength + settings.randomVelocity, 0.5);
        synthesizer.setGlobalParameter (soundId (0, control), 0.0f);
    }
}

/** What a voice forgets to follow would only be heard from the next note on. */
TEST_F (AurikSynthesizerTest, EveryControlIsHeardInAHeldNote)
{
    using namespace SoundParameter;
    auto& sound = *document.findChild (DocumentType::sound, 0);

    // Between these settings, each control has something to do.
    for (const auto& [index, value] : { std::pair (osc1Type, 3.0f), { osc1StartPhase, 0.5f }, { osc2Active, 1.0f }, { osc2StartPhase, 0.5f }, { filter1Active, 1.0f },
                                        { filter1Type, 2.0f }, { filter1Cutoff, 0.7f }, { filter2Active, 1.0f }, { filter2Type, 2.0f }, { filter2Cutoff, 0.7f },
                                        { driveActive, 1.0f }, { driveOverdrive, 0.3f }, { driveTone, 0.7f }, { eqActive, 1.0f }, { eqLowGain, 0.3f },
                                        { eqMid1Gain, 0.3f }, { eqMid2Gain, 0.3f }, { eqHighGain, 0.3f }, { unisonCount, 2.0f }, { unisonStereoSpread, 0.3f } })
        sound.setPlainValue (index, value);

    // Reloading takes all values back to the document's, so a control moved in one call can't
    // affect the next. With the note held for 0.2 seconds, the control goes to its farther end:
    // 0.3 goes to 1, and 0.5 or more goes to 0. The first and last samples of 20 blocks make 40
    // numbers to compare.
    const auto play = [&] (int control)
    {
        load();
        send (0x90, 60, 100);
        render (20);

        if (control != noParameter)
            synthesizer.setGlobalParameter (soundId (0, control), getSound().getParameterAs0to1 ((std::size_t) control) < 0.5f ? 1.0f : 0.0f);

        std::vector<float> samples;

        for (int i = 0; i < 20; ++i)
        {
            render();
            samples.insert (samples.end(), { firstSample, lastSample });
        }

        return samples;
    };

    // The reference run has no change at all. The comparison relies on two equal runs giving equal
    // samples, or a difference would say nothing about the control.
    const auto untouched = play (noParameter);

    // Each pair is a range of neighbouring parameter indices, both ends included. A parameter
    // inserted within such a range is tested too, and then needs settings in the list above
    // between which it makes a difference.
    for (const auto& [first, last] : { std::pair (unisonDetune, uniTranspose (1)), { fmAlgorithm, ringMod }, { octave, osc1Detune }, { osc2Active, osc2Detune },
                                       { filter1Active, filter1Fm }, { driveActive, driveEmphasis }, { filter2Active, filter2Fm }, { volume, pan },
                                       { eqActive, eqHighQuality }, { pitchBend, pitchBend }, { midiVolume, midiExpression } })
        for (int control = first; control <= last; ++control)
        {
            const auto moved = play (control);
            float change = 0.0f;

            for (std::size_t i = 0; i < moved.size(); ++i)
                change = std::max (change, std::abs (moved[i] - untouched[i]));

            EXPECT_GT (change, 0.001f) << AurikParameterManager::getDescriptor (DocumentType::sound, control).longName;
        }
}

TEST_F (AurikSynthesizerTest, TellsTheWindowHowItStandsBeforeAnyAudioRuns)
{
    addSounds (2);
    auto& last = *document.findChild (DocumentType::sound, 2);
    last.setValueNoUndo (SoundParameter::arpActive, 1.0f);
    last.setValueNoUndo (SoundParameter::lfoSlotBlend (1), 0.75f);
    // The count begins at 1, so 3/7 means 1 + 3 = 4 slots.
    last.setValueNoUndo (SoundParameter::lfoSlotCount (1), 3.0f / 7.0f);
    synthesizer.documentChanged (document);

    // No block has run and nothing was swapped in, so documentChanged() itself must have written
    // these values into the document.
    EXPECT_EQ (document.getValueNoUndo (InstrumentParameter::anyArpActive), 1.0f);
    EXPECT_EQ (document.getValueNoUndo (InstrumentParameter::anyArpLatched), 0.0f);
    EXPECT_EQ (last.getValueNoUndo (SoundParameter::lfo1SlotOutput), 0.0f);
    EXPECT_EQ (last.getValueNoUndo (SoundParameter::lfo1SlotOutput + 1), 0.5f) << "it has four of the eight slots";
}

TEST_F (AurikSynthesizerTest, PlaysTheArpPatternOfItsDocument)
{
    // The pattern has a single note, 67. Since the key pressed below is 60, the note that sounds
    // tells whether the pattern is in use.
    const auto file = files::makeMidiFile ({ { 0.0, 4.0, 67, 64 } });
    const auto midiData = juce::MemoryBlock (file.data(), file.size()).toBase64Encoding();
    auto& sound = *document.findChild (DocumentType::sound, 0);
    sound.setPlainValue (SoundParameter::arpActive, 1);
    // The instrument's switch has to be on as well as the layer's, or the layer would not
    // arpeggiate.
    document.setValueNoUndo (SoundParameter::arpActive, 1.0f);
    load();

    const auto playedNote = [this]
    {
        send (0xb0, 120, 0);
        send (0x90, 60, 100);
        render();
        return getSound().getVoices().back()->getNote().note;
    };

    const auto setPattern = [this] (const juce::String& text) { synthesizer.setStringParameter (soundId (0, SoundParameter::arpMidiData), text.toStdString()); };

    EXPECT_EQ (playedNote(), 60);
    setPattern (midiData);
    EXPECT_EQ (playedNote(), 67);
    // Text that can't be read leaves the former pattern in place, while an empty text removes it.
    setPattern ("damaged");
    EXPECT_EQ (playedNote(), 67);
    setPattern ({});
    EXPECT_EQ (playedNote(), 60);

    sound.setStringValueNoUndo (SoundParameter::arpMidiData, midiData);
    load();
    EXPECT_EQ (playedNote(), 67);
}

TEST_F (AurikSynthesizerTest, ReadsTheSettingsOfAnEffectAsItsTypeMeansThem)
{
    using namespace SoundParameter;
    document.findChild (DocumentType::sound, 0)->setPlainValue (effectMix, 1.0f);

    // The order counts: the type comes first and its settings follow, so they arrive when the type
    // is already known.
    const std::vector<std::pair<int, float>> steepFilter { { fxType (0), 4.0f / 8.0f }, { fx (0, 0), 8.0f / 11.0f }, { fx (0, 1), 0.7f }, { fxActive (0), 1.0f } };

    const auto play = [&] (const auto& settings)
    {
        load();

        for (const auto& [index, value] : settings)
            synthesizer.setGlobalParameter (soundId (0, index), value);

        synthesizer.doMessageThreadWork();
        send (0x90, 60, 127);
        return render (20);
    };

    // Undoing a choice brings back the settings before the type.
    const auto expected = play (steepFilter);
    // The same values in reverse order bring the settings before the type that gives them their
    // meaning. The peak must still agree within one percent.
    EXPECT_NEAR (play (std::vector (steepFilter.rbegin(), steepFilter.rend())) / expected, 1.0f, 0.01f);
}

TEST_F (AurikSynthesizerTest, FollowsTheHostsTempoOrKeepsItsOwn)
{
    document.setValueNoUndo (InstrumentParameter::syncExternal, 1.0f);
    load();
    auto& time = synthesizer.getTimeInfo();
    const TempoDivision quarter { 24.0f, "1/4" };

    // The tempo parameter covers 30 to 300: 98 is stored as 68/270, about 0.25, and 0.5 means 30 +
    // 135 = 165. A quarter is 24 clocks, so it lasts 60/98 seconds, about 0.61.
    time.songTempo = 98.0;

    for (const auto* what : { "the host's", "the host's, whatever the user types" })
    {
        render();
        EXPECT_NEAR (reported[instrumentId (InstrumentParameter::tempo)], (98.0f - 30.0f) / 270.0f, 1e-5f) << what;
        EXPECT_NEAR (synthesizer.getSeconds (quarter), 60.0f / 98.0f, 1e-5f) << what;

        // Clearing forces the second pass to see a fresh report. The user's 0.9 would be 273, and
        // with external sync it must give way to the host's 98 again.
        reported.clear();
        synthesizer.setGlobalParameter (instrumentId (InstrumentParameter::tempo), 0.9f);
    }

    synthesizer.setGlobalParameter (instrumentId (InstrumentParameter::syncExternal), 0.0f);
    synthesizer.setGlobalParameter (instrumentId (InstrumentParameter::tempo), 0.5f);
    render();
    EXPECT_EQ (time.tempo, 165.0) << "LFOs and clocks read the instrument's tempo there";
    EXPECT_NEAR (synthesizer.getSeconds (quarter), 60.0f / 165.0f, 1e-5f);

    // The document still has external sync switched on, as the change above went to the playing
    // instrument only. The host's 98 is still in songTempo and must count at once.
    load();
    render();
    EXPECT_EQ (time.tempo, 98.0) << "the host has said nothing since, but the instrument before this one had its own";

    synthesizer.setGlobalParameter (instrumentId (InstrumentParameter::tempo), 0.5f);
    // A tempo of 0 from the host means there is none to follow, so the instrument's own 0.5, or
    // 165, takes over even with external sync on.
    time.songTempo = 0.0;
    render();
    EXPECT_EQ (time.tempo, 165.0) << "the host knows no tempo";
}

TEST_F (AurikSynthesizerTest, MovesTheMacrosAsRecordedFromTheFirstNoteOn)
{
    const auto global = [] (int index) { return getParameterId (DocumentType::global, 0, index); };
    const auto macro = [this] { return getSound().getParameter ((std::size_t) SoundParameter::macro (0)); };
    const auto play = [this] (int numBlocks) // of a fiftieth of a beat
    {
        for (int i = 0; i < numBlocks; ++i)
        {
            render();
            synthesizer.doMessageThreadWork();
        }
    };

    document.setValueNoUndo (InstrumentParameter::modSeqActive, 1.0f);
    document.setValueNoUndo (InstrumentParameter::modSeqLoop, 1.0f);
    // The length begins at 1, so this is 1 + 3 = 4 beats, which the jump to beat 17 depends on
    // further down.
    document.setValueNoUndo (InstrumentParameter::modSeqLength, 3.0f / 9998.0f);
    document.setValueNoUndo (InstrumentParameter::modSeqTrigger, 1.0f / 3.0f);
    load();
    synthesizer.setGlobalParameter (global (GlobalParameter::modSeqRecord), 1.0f);
    // Slot 0 is the first macro. It rises by 0.01 per block over 100 blocks, which are two beats,
    // so the recording holds 0.5 at beat 1 and 0.75 at beat 1.5. The gesture ends before recording
    // is switched off.
    synthesizer.beginAutomationGesture (0);

    for (int i = 0; i < 100; ++i)
    {
        synthesizer.setGlobalParameter (0, 0.01f * (float) i);
        play (1);
    }

    synthesizer.endAutomationGesture (0);
    play (30);
    synthesizer.setGlobalParameter (global (GlobalParameter::modSeqRecord), 0.0f);

    // A note begins with what its first moment has.
    send (0x90, 60, 100);
    render();
    EXPECT_NEAR (macro(), 0.0f, 0.03f);
    // With the block above this makes 50 blocks, or one beat since the note began.
    play (49);
    EXPECT_NEAR (macro(), 0.5f, 0.03f);
    EXPECT_EQ (reported[instrumentId (SoundParameter::macro (0))], macro());

    // If this note restarted the sequence, the macro would be at 0.25 after 25 blocks. It has to
    // go on to beat 1.5 instead.
    send (0x90, 64, 100);
    play (25);
    EXPECT_NEAR (macro(), 0.75f, 0.03f) << "another note is held";

    // In a loop of 4 beats, 17 is the same place as beat 1, where 0.5 was recorded. The flag marks
    // the new position as a jump and is taken away after the block.
    synthesizer.getTimeInfo().ppqPosition = 17.0;
    synthesizer.getTimeInfo().flags = EngineTimeInfo::transportChanged;
    play (1);
    EXPECT_NEAR (macro(), 0.5f, 0.03f) << "the song has jumped";
    synthesizer.getTimeInfo().flags = 0;

    // The project keeps it.
    synthesizer.getTimeInfo().ppqPosition = 1.5;
    // Loading builds the instrument from the document again, so the recorded movement must have
    // been stored there. Beat 1.5 gives 0.75.
    load();
    play (1);
    EXPECT_NEAR (macro(), 0.75f, 0.03f);
}

TEST_F (AurikSynthesizerTest, ShowsItsLevelToThoseWhoWatch)
{
    document.setValueNoUndo (SoundParameter::volume, 1.0f);
    load();
    const auto meter = instrumentId (InstrumentParameter::vuLeft);
    send (0x90, 60, 127);
    const auto peak = render (20);
    // The meter is logarithmic: a peak of 1 reads 1, each halving takes off 0.1, and 0.5 reads
    // 0.9.
    EXPECT_NEAR (reported[meter], 1.0f + 0.1f * std::log2 (peak), 0.02f);
    EXPECT_NEAR (reported[soundId (0, SoundParameter::vuSum)], reported[meter], 0.02f) << "a layer's meter reads alike";

    // With nobody watching, the meter is not reported. The map keeps its last value through two
    // silent seconds, and only when someone looks again does it drop to 0.
    isWatched = false;
    send (0x80, 60, 0);
    render (200);
    EXPECT_GT (reported[meter], 0.0f);

    isWatched = true;
    render (2);
    EXPECT_EQ (reported[meter], 0.0f);

    render (200);
    isWatched = false;
    reported.clear();
    EXPECT_EQ (render (10), 0.0f);
    // Nothing may be reported at all, neither a meter nor any other value, while the instrument
    // rests unwatched.
    EXPECT_TRUE (reported.empty());
}

/** Also those that nothing but the window has a use for, while another one runs in any case */
TEST_F (AurikSynthesizerTest, ShowsAllLfosOnceAWindowOpens)
{
    auto& sound = *document.findChild (DocumentType::sound, 0);
    sound.setPlainValue (SoundParameter::lfoMonoActive (0), 1.0f);
    sound.setPlainValue (SoundParameter::lfoMonoActive (1), 0.0f);
    isWatched = false;
    load();
    // The first blocks run unwatched, so the second LFO has to be started by the window alone. Ten
    // blocks are allowed for that before the map is cleared and both phases must come anew.
    render (20);
    isWatched = true;
    render (10);
    reported.clear();
    render (20);

    for (int lfo = 0; lfo < 2; ++lfo)
        EXPECT_EQ (reported.count (soundId (0, SoundParameter::lfoPhase (lfo))), 1u) << lfo;
}

TEST_F (AurikSynthesizerTest, LetsMonophonicLfosRunOnBetweenNotes)
{
    auto& sound = *document.findChild (DocumentType::sound, 0);
    const auto rate = 0.5f; // 1 Hz
    sound.setPlainValue (SoundParameter::lfoRate (2, 0), rate);
    // Routing the LFO to the pan with full depth gives it a use in the voices themselves, not
    // merely in a display.
    sound.setPlainValue (SoundParameter::assignSource1 (20), ModulationSource::lfo (2));
    sound.setPlainValue (SoundParameter::assignSource2 (20), ModulationSource::max);
    sound.setPlainValue (SoundParameter::assignDestination (20), SoundParameter::pan);
    sound.setPlainValue (SoundParameter::assignDepth (20), 1.0f);

    // Its phase at the start of a note, and at the start of another one a quarter of a second later, with silence between
    const auto getMove = [&] (bool isMono)
    {
        sound.setPlainValue (SoundParameter::lfoMonoActive (2), isMono);
        load();

        const auto playNote = [this]
        {
            send (0x90, 60, 100);
            render();
            // The LFO is read from the voice before controller 120 ends it. One block with the
            // note and 24 without put the two starts 25 blocks, or 0.25 seconds, apart.
            const auto phase = static_cast<AurikVoice&> (*getSound().getVoices().back()).getModulation().findLfo (2)->getParameter (MultiLFO::phase);
            send (0xb0, 120, 0);
            render (24);
            EXPECT_TRUE (getSound().getVoices().empty());
            return phase;
        };

        const auto first = playNote(), second = playNote();
        // The phase runs over a range of 2, so a quarter of a cycle is 0.5. Adding 2 before the
        // remainder copes with a wrap in between: from 1.8 to 0.3 the difference is -1.5, and the
        // result is 0.5.
        return std::fmod (second - first + 2.0f, 2.0f);
    };

    EXPECT_NEAR (getMove (true), 0.5f, 0.002f);
    EXPECT_GT (std::abs (getMove (false) - 0.5f), 0.002f) << "each note starts anywhere";

    // Displays show it all the time, but cost nothing while nobody looks.
    const auto phase = soundId (0, SoundParameter::lfo3Phase);
    render (5);
    const auto before = reported[phase];
    render (25);
    // The reported phase runs from 0 to 1 instead of 2, so the same 25 blocks move it by 0.25. The
    // LFO is polyphonic in this last load and no note sounds, yet the display must go on.
    EXPECT_NEAR (std::fmod (reported[phase] - before + 1.0f, 1.0f), 0.25f, 0.03f);
}

TEST_F (AurikSynthesizerTest, LightsItsLampWhenTheHostLeftOutBlocks)
{
    const auto lamp = getParameterId (DocumentType::global, 0, GlobalParameter::cpuClip);
    auto& time = synthesizer.getTimeInfo();
    // This jump is announced by the flag, as when a user moves the song position, and must not
    // light the lamp.
    time.samplePosition = 100000;
    time.flags = EngineTimeInfo::transportChanged;
    render (3);
    time.flags = 0;
    render (3);
    EXPECT_EQ (reported.count (lamp), 0u);

    // Now the position skips one block without the flag, which means that audio was lost. The lamp
    // must light within three blocks and be out again after 1.1 seconds.
    time.samplePosition += blockSize;
    render (3);
    EXPECT_GT (reported[lamp], 0.9f);
    render (110);
    EXPECT_EQ (reported[lamp], 0.0f);
}

TEST_F (AurikSynthesizerTest, EndsNotesOfAnExclusiveGroup)
{
    addSounds (2);
    for (const int part : { 0, 1 })
    {
        auto& sound = *document.findChild (DocumentType::sound, part);
        // Parts 0 and 1 share an exclusive group and split the keyboard at 60, while part 2 takes
        // all keys. Key 50 sounds in parts 0 and 2, and key 70 in 1 and 2, so it's another layer
        // that has to end the note of part 0.
        sound.setPlainValue (SoundParameter::voiceAssign, 3);
        sound.setPlainValue (part == 0 ? SoundParameter::highKey : SoundParameter::lowKey, 60);
    }
    load();

    const auto heldNotes = [this] (int part)
    {
        std::vector<int> notes;
        for (auto* voice : getSound (part).getVoices())
            if (! voice->isStolen())
                notes.push_back (voice->getNote().note);
        return notes;
    };

    send (0x90, 50, 100);
    render();
    send (0x90, 70, 100);
    render();
    EXPECT_TRUE (heldNotes (0).empty());
    EXPECT_EQ (heldNotes (1), (std::vector<int> { 70 }));
    EXPECT_EQ (heldNotes (2), (std::vector<int> { 50, 70 })) << "this sound is in no group";
}

TEST_F (AurikSynthesizerTest, HoldsNotesWithBothPedalsUntilPanic)
{
    load();

    const auto heldNotes = [this]
    {
        // Everything sent since the last call is played in this one block, in order. Voices that
        // still fade after their release are left out.
        render();
        std::vector<int> notes;
        for (auto* voice : getSound().getVoices())
            if (! voice->isReleased())
                notes.push_back (voice->getNote().note);
        return notes;
    };

    enum { sustain = 64, sostenuto = 66 };
    using Notes = std::vector<int>;

    send (0x90, 60, 100);
    // Sostenuto holds just the keys that are down at this moment, here 60. Key 62 comes later and
    // depends on the sustain pedal alone.
    send (0xb0, sostenuto, 127);
    send (0x90, 62, 100);
    send (0xb0, sustain, 127);
    send (0x80, 60, 0);
    send (0x80, 62, 0);
    EXPECT_EQ (heldNotes(), (Notes { 60, 62 }));
    send (0xb0, sustain, 0);
    EXPECT_EQ (heldNotes(), (Notes { 60 })) << "the other key went down after the pedal";

    send (0xb0, sustain, 127);
    send (0x90, 64, 100);
    send (0x80, 64, 0);
    EXPECT_EQ (heldNotes(), (Notes { 60, 64 }));
    // Both pedals are still down, so panic has to end notes that no key-up could.
    synthesizer.setGlobalParameter (getParameterId (DocumentType::global, 0, GlobalParameter::panic), 1.0f);
    EXPECT_EQ (heldNotes(), Notes());
}

TEST_F (AurikSynthesizerTest, StartsNotesOnlyUnderTheirConditions)
{
    struct Condition
    {
        int logic, type, low, high, controller;
        float time;
    };

    // These numbers go into the document as they are, so their order is fixed by the synthesizer.
    // The underscores are needed because `and` and `or` are operators in C++.
    enum { always, keySwitch, playSpeedTime, playSpeedClock, legatoTime, legatoClock, bend, control };
    enum { and_, or_, andNot };

    using Prepare = std::function<void()>;
    const Prepare nothing = [] {};
    const Prepare holdSwitch = [this] { send (0x90, 30, 100); render(); };
    // Raising the lowest key puts 30 outside the sound's range but keeps 72 inside. The switch
    // then starts no voice and must be noticed nevertheless.
    const Prepare holdSwitchBesideTheKeys = [this] { synthesizer.setGlobalParameter (soundId (0, SoundParameter::lowKey), 0.5f); send (0x90, 30, 100); render(); };
    const Prepare releaseSwitch = [this] { send (0x90, 30, 100); send (0x80, 30, 0); render(); };
    // The release is 50 ms ago here and 500 ms with longBreak. These lie on either side of the
    // limits of 0.1 and 0.2 seconds. At tempo 120, 500 ms is a quarter, and a whole note is 2
    // seconds.
    const Prepare shortBreak = [this] { send (0x90, 60, 100); send (0x80, 60, 0); render (5); };
    const Prepare longBreak = [this] { send (0x90, 60, 100); send (0x80, 60, 0); render (50); };
    // Key 60 can start because the switch is held at that moment. By the time 72 arrives the
    // switch has been let go and the last start is long past, so the sounding note is what's left
    // to satisfy the condition.
    const Prepare holdNoteOfOldSwitch = [this] { send (0x90, 30, 100); send (0x90, 60, 100); send (0x80, 30, 0); render (50); };
    const Prepare bendUp = [this] { send (0xe0, 0, 0x60); };
    const Prepare wheelUp = [this] { send (0xb0, 1, 100); };

    const Condition switchIsHeld { and_, keySwitch, 24, 35, 0, 0.0f }, isFast { and_, playSpeedTime, 0, 0, 0, 0.2f };

    const struct
    {
        const char* name;
        std::vector<Condition> conditions;
        Prepare prepare;
        bool starts;
    } cases[] {
        { "no condition", {}, nothing, true },
        { "key switch", { switchIsHeld }, holdSwitch, true },
        { "key switch that plays nothing", { switchIsHeld }, holdSwitchBesideTheKeys, true },
        { "no key switch", { switchIsHeld }, nothing, false },
        { "key switch let go", { switchIsHeld }, releaseSwitch, false },
        { "fast", { isFast }, shortBreak, true },
        { "slow", { isFast }, longBreak, false },
        { "the first note ever", { isFast }, nothing, false },
        { "faster than a quarter at 120", { { and_, playSpeedClock, 0, 0, 0, 17.5f / 24.0f } }, longBreak, false },
        { "faster than a whole note at 120", { { and_, playSpeedClock, 0, 0, 0, 1.0f } }, longBreak, true },
        { "shortly after a release", { { and_, legatoTime, 0, 0, 0, 0.1f } }, shortBreak, true },
        { "long after a release", { { and_, legatoTime, 0, 0, 0, 0.1f } }, longBreak, false },
        { "long after a release, but another note sounds", { { or_, legatoTime, 0, 0, 0, 0.1f }, { or_, keySwitch, 24, 35, 0, 0.0f } }, holdNoteOfOldSwitch, true },
        { "a quarter after a release", { { and_, legatoClock, 0, 0, 0, 17.5f / 24.0f } }, longBreak, false },
        { "within a whole note of a release", { { and_, legatoClock, 0, 0, 0, 1.0f } }, longBreak, true },
        { "bend at rest", { { and_, bend, 64, 127, 0, 0.0f } }, nothing, false },
        { "bend up", { { and_, bend, 64, 127, 0, 0.0f } }, bendUp, true },
        { "wheel up", { { and_, control, 100, 127, 1, 0.0f } }, wheelUp, true },
        { "wheel down", { { and_, control, 100, 127, 1, 0.0f } }, nothing, false },
        { "or", { switchIsHeld, { or_, control, 100, 127, 1, 0.0f } }, wheelUp, false },
        { "or, first one open", { { or_, keySwitch, 24, 35, 0, 0.0f }, { or_, control, 100, 127, 1, 0.0f } }, wheelUp, true },
        { "and not", { { andNot, control, 100, 127, 1, 0.0f } }, wheelUp, false },
        { "and not, but it isn't", { { andNot, control, 100, 127, 1, 0.0f } }, nothing, true },
    };

    for (const auto& c : cases)
    {
        auto& sound = *document.findChild (DocumentType::sound, 0);

        for (int i = 0; i < 2; ++i)
        {
            // A case with fewer than two conditions fills up with zeros, which is and_ with always
            // and so lets every note pass. Both places are written each time because the document
            // still has the conditions of the case before.
            const auto condition = i < (int) c.conditions.size() ? c.conditions[(std::size_t) i] : Condition {};
            sound.setPlainValue (SoundParameter::triggerLogic (i), (float) condition.logic);
            sound.setPlainValue (SoundParameter::triggerType (i), (float) condition.type);
            sound.setPlainValue (SoundParameter::triggerLow (i), (float) condition.low);
            sound.setPlainValue (SoundParameter::triggerHigh (i), (float) condition.high);
            sound.setPlainValue (SoundParameter::triggerCc (i), (float) condition.controller);
            sound.setPlainValue (SoundParameter::triggerTime (i), condition.time);
            sound.setPlainValue (SoundParameter::triggerClock (i), condition.time);
        }

        // Each case needs a clean start: holdSwitch leaves key 30 down, and "no key switch" right
        // after it must not find it held.
        load();
        c.prepare();
        // The later time puts this note behind what bendUp and wheelUp have left in the queue, as
        // they render nothing themselves and share its block.
        send (0x90, 72, 100, 1.0);
        render();

        const auto& voices = getSound().getVoices();
        // The preparation may have left other voices, so the test looks for key 72 and not for any
        // voice at all.
        EXPECT_EQ (std::any_of (voices.begin(), voices.end(), [] (auto* voice) { return voice->getNote().note == 72; }), c.starts) << c.name;
    }
}
