// Arpeggios as a musician hears them, through the built plug-in

#include "MidiFiles.h"
#include "PlayedInstrument.h"
#include "instrument/engine/ModulationPlan.h"

#include <gtest/gtest.h>

#include <functional>

using namespace fennik;

namespace
{

// Checks the arpeggiator by its sound. The first test plays held keys with the arpeggiator on,
// then queues the expected notes by hand with it off, and wants the same signal. The second
// disturbs a running arpeggio in many ways and wants complete silence afterwards. Both change the
// sound in the document and then call load() before they play, and times are in samples, counted
// from the start of processing.
constexpr int sixteenth = 6000; // samples, at 48 kHz and 120 beats per minute
constexpr double sixteenthClock = 8.5 / 36.0;

struct Note
{
    int start, length, note, velocity;
};

class Arpeggios : public testing::Test, protected PlayedInstrument
{
protected:
    Arpeggios()
    {
        // Otherwise an oscillator goes on where its last note ended.
        sound().setPlainValue (SoundParameter::osc1StartPhase, 0.5);
        sound().setPlainValue (SoundParameter::arpClock, sixteenthClock);
        switchOn (true);
    }

    // The switch exists in the sound and in the instrument around it. Both are kept equal, so that
    // a comparison by hand really plays without the arpeggiator.
    void switchOn (bool isOn)
    {
        sound().setPlainValue (SoundParameter::arpActive, isOn);
        document->setValueNoUndo (SoundParameter::arpActive, isOn ? 1.0f : 0.0f);
    }

    // Stopping and starting gives each rendering the same beginning, which the comparison of
    // samples needs. 512 is the largest block announced, so blockSizes must not exceed it. The
    // result is the first channel of two seconds.
    host::Signal play (const std::vector<Note>& notes, const std::vector<int>& blockSizes = { 512 })
    {
        load();
        plugin.stop();
        plugin.start (48000.0, 512);

        for (const auto& note : notes)
            plugin.queueNote (note.start, note.length, note.note, note.velocity);

        return plugin.process (96000, {}, blockSizes).front();
    }

    /** Silence, once what was played has faded. */
    float listenLater()
    {
        // Three seconds are thrown away for releases to fade, and only the peak of the fourth
        // counts.
        plugin.process (3 * 48000);
        return host::peak (plugin.process (48000).front());
    }
};

} // namespace

TEST_F (Arpeggios, SoundLikeTheSameNotesPlayedByHand)
{
    // Both keys are held from 1000 to 31000, which leaves room for five steps, at 1000, 7000,
    // 13000, 19000 and 25000. The upper key comes first and each has its own velocity, so order
    // and velocity show which key a step took.
    const std::vector<Note> keys { { 1000, 5 * sixteenth, 67, 100 }, { 1000, 5 * sixteenth, 60, 80 } };

    // Two single notes and a chord, then the end
    const auto midiFile = files::makeMidiFile ({ { 0.0, 0.25, 60, 64 }, { 0.5, 0.125, 72, 44 }, { 0.75, 0.25, 27, 64 }, { 0.75, 0.5, 60, 64 },
                                                 { 1.0, 0.1, 34, 64 } });
    // The pattern is a text setting, hence Base64. Times in the file are quarter notes of 24000
    // samples: the note at 0.5 with length 0.125 is expected at 1000 + 12000 = 13000 for 3000
    // samples.
    const auto midiData = juce::MemoryBlock (midiFile.data(), midiFile.size()).toBase64Encoding();

    using namespace SoundParameter;

    // The modulation slows the clock down to eighth notes.
    const struct
    {
        const char* what;
        std::vector<std::pair<int, double>> settings;
        // The notes that the arpeggio should equal. Swing of 0.5 delays every second step by half
        // a sixteenth, 7000 to 10000, and leaves its length alone. Where steps last 9000, the one
        // at 25000 gets only 6000, because the keys end at 31000.
        std::vector<Note> notes;
        juce::String pattern {};
    } cases[] {
        { "swing", { { arpSwing, 0.5 } },
          { { 1000, 6000, 67, 100 }, { 10000, 6000, 60, 80 }, { 13000, 6000, 67, 100 }, { 22000, 6000, 60, 80 }, { 25000, 6000, 67, 100 } } },

        { "down, in two octaves", { { arpDirection, 1 }, { arpSortOrder, 1 }, { arpOctaveRange, 1 } },
          { { 1000, 6000, 79, 100 }, { 7000, 6000, 72, 80 }, { 13000, 6000, 67, 100 }, { 19000, 6000, 60, 80 }, { 25000, 6000, 79, 100 } } },

        { "in a range, at one velocity", { { arpNoteMode, 3 }, { arpLowestNote, 72 }, { arpHighestNote, 83 }, { arpVelocityMode, 1 }, { arpFixVelocity, 70 } },
          { { 1000, 6000, 79, 70 }, { 7000, 6000, 72, 70 }, { 13000, 6000, 79, 70 }, { 19000, 6000, 72, 70 }, { 25000, 6000, 79, 70 } } },

        { "one voice for notes that overlap", { { voiceAssign, 1 }, { arpLength, 3.5 / 6.0 } },
          { { 1000, 9000, 67, 100 }, { 7000, 9000, 60, 80 }, { 13000, 9000, 67, 100 }, { 19000, 9000, 60, 80 }, { 25000, 6000, 67, 100 } } },

        { "a modulated clock", { { assignSource1 (20), ModulationSource::max }, { assignSource2 (20), ModulationSource::max },
                                 { assignDestination (20), arpClock }, { assignDepth (20), -1.0 / 6.0 } },
          { { 1000, 12000, 67, 100 }, { 13000, 12000, 60, 80 }, { 25000, 6000, 67, 100 } } },

        { "a pattern from a MIDI file", { { arpSortOrder, 1 } },
          { { 1000, 6000, 60, 80 }, { 13000, 3000, 79, 80 }, { 19000, 6000, 60, 80 }, { 19000, 12000, 67, 100 }, { 25000, 6000, 60, 80 } }, midiData },

        { "its first two steps", { { arpSortOrder, 1 }, { arpStepCount, 2 } },
          { { 1000, 6000, 60, 80 }, { 13000, 3000, 79, 80 }, { 19000, 6000, 60, 80 } }, midiData },
    };

    for (const auto& c : cases)
    {
        for (const auto& [index, value] : c.settings)
            sound().setPlainValue (index, value);

        // Set in every case, also in those without a pattern, so that the MIDI file of one case
        // does not play in the next.
        sound().setStringValueNoUndo (arpMidiData, c.pattern);
        switchOn (true);
        const auto arpeggio = play (keys);
        // Steps now fall at odd places within blocks and across their borders. The result must not
        // depend on that.
        EXPECT_LT (host::maxDifference (play (keys, { 1, 15, 97, 500 }), arpeggio), 1e-4f) << c.what;
        switchOn (false);
        const auto byHand = play (c.notes);
        // Two silent signals would be equal too, so the notes have to be heard before the
        // comparison means anything.
        EXPECT_GT (host::peak (byHand), 0.04f) << c.what;
        EXPECT_LT (host::maxDifference (arpeggio, byHand), 1e-4f) << c.what;

        // Puts back the defaults for the next case. A case must therefore not list arpClock
        // itself, or the value from the fixture would be lost for those after it.
        for (const auto& setting : c.settings)
            sound().setValueNoUndo (setting.first, sound().getDefaultValue (setting.first));
    }

    EXPECT_EQ (plugin.audioFaults(), std::set<std::string>());
}

TEST_F (Arpeggios, LeaveNoNoteBehind)
{
    // The notes are long, and nothing but their ends silences them.
    sound().setPlainValue (SoundParameter::arpLength, 1.0);
    sound().setPlainValue (SoundParameter::arpLatch, 1);
    load();
    plugin.start (48000.0, 512);

    // Plays 20000 samples, a little over three sixteenths, and returns their peak. The MIDI
    // helpers below only queue at offset 0, so what they send takes place at the beginning of the
    // next processing.
    const auto run = [this] { return host::peak (plugin.process (20000).front()); };
    const auto press = [this] { for (const unsigned char key : { 60, 64, 67 }) plugin.queueMidi (0, { 0x90, key, 100 }); };
    const auto release = [this] { for (const unsigned char key : { 60, 64, 67 }) plugin.queueMidi (0, { 0x80, key, 64 }); };
    const auto control = [this] (unsigned char controller, unsigned char value) { plugin.queueMidi (0, { 0xb0, controller, value }); };
    const auto arp = [this] (bool isOn) { plugin.setParameter ("Arp Active", isOn ? 1.0f : 0.0f); };
    const auto latch = [this] (bool isOn) { plugin.setParameter ("Arp Latch", isOn ? 1.0f : 0.0f); };
    constexpr int sustain = 64, sostenuto = 66, allSoundOff = 120, allNotesOff = 123;

    const auto playSong = [&]
    {
        auto& song = plugin.transport;
        song.isPlaying = true;
        run();
        song.ppqPosition = 400.0;
        // Both positions have to tell the same place: at 120 beats per minute and 48 kHz a quarter
        // note is 24000 samples.
        song.samplePosition = 400.0 * 24000.0;
        run();
        song.isLooping = true;
        song.ppqPosition = song.samplePosition = 0.0;
        run();
        song.isPlaying = false;
        run();
    };

    const auto playWithPedals = [&]
    {
        // The old chord is let go before the pedals go down, and a new one is pressed under them
        // while the arpeggiator is off. Then it goes on, and pedals and keys come up together in
        // the processing of listenLater().
        release(); arp (false); control (sostenuto, 127); control (sustain, 127); run();
        press(); run(); arp (true); run();
        control (sostenuto, 0); control (sustain, 0); release();
    };

    const struct
    {
        const char* what;
        // Has to end with the keys up or the sound cut off. What it queues last is carried out by
        // listenLater(). State passes on between cases: "or silences it" needs the latch that the
        // case before it switched on.
        std::function<void()> disturb;
    } cases[] {
        { "the song starts, jumps, loops and stops", [&] { playSong(); release(); } },
        { "the arpeggiator goes off and on",         [&] { arp (false); run(); arp (true); run(); release(); } },
        { "it goes on while keys are held",          [&] { release(); arp (false); run(); press(); run(); arp (true); run(); release(); } },
        { "a pedal is down when it goes off",        [&] { control (sustain, 127); release(); run(); arp (false); run(); control (sustain, 0); } },
        { "pedals are down when it goes on",         [&] { playWithPedals(); } },
        { "latch goes off when the keys are up",     [&] { latch (true); run(); release(); EXPECT_GT (run(), 0.01f); latch (false); } },
        { "the host ends a latched chord",           [&] { latch (true); run(); release(); run(); control (allNotesOff, 0); } },
        { "or silences it",                          [&] { release(); run(); control (allSoundOff, 0); } },
        { "the plug-in rests",                       [&] { release(); run(); plugin.stop(); plugin.start (48000.0, 512); } },
        { "the instrument changes",                  [&] { release(); run(); load(); } },
    };

    for (const auto& c : cases)
    {
        arp (true);
        press();
        EXPECT_GT (run(), 0.01f) << c.what;
        c.disturb();
        // Exactly zero, not merely quiet: a single note left behind would go on sounding, as the
        // steps are long and have nothing else to stop them.
        EXPECT_EQ (listenLater(), 0.0f) << c.what;
    }

    EXPECT_EQ (plugin.audioFaults(), std::set<std::string>());
}
