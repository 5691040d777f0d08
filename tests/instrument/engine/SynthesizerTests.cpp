/*
 * Plays MIDI events through a synthesizer whose voices give numbers that can be read off the
 * output. The fixture hands its voices over to the synthesizer and keeps plain pointers to look
 * into them. Events gather through send() and its shortcuts, render() passes them on with the next
 * block, and heldNotes() lists the voices that haven't begun to fade. Notes start and end while a
 * block is rendered, so tests render at least a sample before they look, whereas setPolyphony(),
 * steal() and the pedals show their effect at once.
 */
#include "instrument/common/MIDIBufferImplementation.h"
#include "instrument/engine/Synthesizer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

using namespace fennik;

namespace
{

// In samples. The two lengths differ, so a test can tell a released note from a stolen one by the
// time it takes to end.
constexpr int releaseLength = 100, stealLength = 20;

/** Sounds as the constant of its velocity on the left, and as its note number on the right, until it has faded. */
class FlatVoice : public Voice
{
public:
    void prepare (float) override { isReady = false; }
    void makeReady() override { isReady = true; }
    void rehearse (const Sound& next) override { rehearsed = &next; }
    float getLevel() const override { return getNote().velocity * (float) remaining / (float) length; }

    // Adds to the output, which the voices share. A fade still has full level in its first sample,
    // since remaining is counted down only after it was used.
    void render (float* const* out, std::size_t numSamples)
    {
        for (std::size_t i = 0; i < numSamples && ! finished; ++i)
        {
            out[0][i] += getLevel();
            out[1][i] += (float) getNote().note;

            if (fades)
                finished = --remaining == 0;
        }
    }

    bool fades = false;
    int remaining = 1, length = 1, numStarts = 0;
    // Whether the voice took over from itself, as when a monophonic sound goes on with the one it
    // has.
    bool startedOnItself = false;
    bool isReady = false;
    const Sound* rehearsed = nullptr;

private:
    void started() override
    {
        // Counts on over the life of the voice, while the fields below are set back with every
        // start.
        ++numStarts;
        fades = false;
        remaining = length = 1;
        startedOnItself = getNote().previousVoice == this;
    }

    // A second call begins again at full level, which lets the pedal test notice a release that
    // starts twice.
    void fade (int samples)
    {
        fades = true;
        remaining = length = samples;
    }

    void released() override { fade (releaseLength); }
    void fadeOut() override { fade (stealLength); }
};

class FlatSound : public Sound
{
public:
    using Sound::Sound;

    void renderVoices (Voice* const* group, int count, float* const* out, std::size_t numSamples) override
    {
        // The cast holds because the fixture adds no other kind of voice.
        for (int i = 0; i < count; ++i)
            static_cast<FlatVoice*> (group[i])->render (out, numSamples);
    }

    bool isMonophonic() const override { return monophonic; }
    bool isSustainPedalDown() const override { return pedal; }
    bool isSolo() const override { return solo; }

    bool monophonic = false, pedal = false, solo = false;
};

class SynthesizerTest : public testing::Test
{
protected:
    static constexpr int maxBlock = 512, polyphony = 40;

    SynthesizerTest()
    {
        for (int i = 0; i < polyphony + Synthesizer::numSpareVoices; ++i)
        {
            auto voice = std::make_unique<FlatVoice>();
            // Taken before the move, after which the synthesizer owns the voice.
            allVoices.push_back (voice.get());
            synthesizer.addVoice (std::move (voice));
        }

        synthesizer.setPolyphony (polyphony);

        addSound();
        synthesizer.prepare (maxBlock, 48000.0f);
        events.setCapacity (256);
    }

    FlatSound& addSound()
    {
        sounds.push_back (std::make_unique<FlatSound> (synthesizer));
        sounds.back()->prepare (maxBlock, 48000.0f);
        // The synthesizer gets a pointer to the list and is told again whenever a sound was added.
        synthesizer.setSounds (&sounds);
        return getSound ((int) sounds.size() - 1);
    }

    FlatSound& getSound (int index = 0) { return static_cast<FlatSound&> (*sounds[(std::size_t) index]); }

    /** Sends an event this many samples after the end of what was rendered so far. */
    void send (double time, int status, int data1, int data2)
    {
        events.addEvent ({ 0, status, data1, data2, MIDIMessage::noPitchOffset, time });
    }

    void noteOn (int note, int velocity = 127, double time = 0.0) { send (time, 0x90, note, velocity); }
    void noteOff (int note, double time = 0.0) { send (time, 0x80, note, 64); }

    /** Renders the next block, left and right one after the other. */
    std::vector<float> render (int numSamples)
    {
        std::vector<float> result ((std::size_t) numSamples * 2);
        // Both channels lie in one vector: index 0 is the first sample on the left, numSamples the
        // first on the right.
        float* out[] { result.data(), result.data() + numSamples };
        synthesizer.renderBlock (out, (std::size_t) numSamples, events);
        // An event beyond the end of the block isn't lost here, as the synthesizer has taken it
        // over by now.
        events.clear();
        return result;
    }

    /** The notes that sound now and have neither been released nor stolen. */
    std::vector<int> heldNotes() const
    {
        std::vector<int> notes;
        for (auto* voice : synthesizer.getActiveVoices())
            if (! static_cast<FlatVoice*> (voice)->fades)
                notes.push_back (voice->getNote().note);

        return notes;
    }

    using Notes = std::vector<int>;

    Synthesizer synthesizer;
    std::vector<const FlatVoice*> allVoices;
    Synthesizer::Sounds sounds;
    MIDIBufferImplementation events;
};

} // namespace

TEST_F (SynthesizerTest, PlaysEveryEventAtItsSample)
{
    noteOn (60, 127, 37.0);
    noteOff (60, 90.0);
    noteOn (64, 127, 90.0);
    noteOff (64, 1000.0); // too late for this block, and not to be lost
    const auto left = render (200);

    // From 90 on the first note loses a hundredth per sample: sample 140 has 0.5 of it and 1.0 of
    // the second note.
    for (int i = 0; i < 200; ++i)
        ASSERT_NEAR (left[(std::size_t) i], i < 37 ? 0.0f : i < 90 ? 1.0f : std::max (0.0f, 1.0f - (float) (i - 90) / releaseLength) + 1.0f, 1e-5f) << i;

    // The late note-off works right behind the block and doesn't wait for 1000: this sample is
    // still full, the next has 99 of 100.
    EXPECT_EQ (render (1)[0], 1.0f);
    EXPECT_NEAR (render (1)[0], 0.99f, 1e-5f);
    render (releaseLength);
    EXPECT_TRUE (synthesizer.getActiveVoices().empty());
}

TEST_F (SynthesizerTest, SoundsTheSameInAnyBlockSizeAndOnAnyNumberOfThreads)
{
    const auto play = [this] (int blockSize, int numThreads)
    {
        synthesizer.setNumHelperThreads (numThreads);
        std::vector<float> result;

        for (int position = 0; position < 1920; position += blockSize)
        {
            for (int note = 40; note < 70; ++note)
            {
                // A note starts every 30 samples and lasts 500. The last one has faded at 870 +
                // 500 + 100 = 1470, so the next run begins in silence.
                const auto on = (note - 40) * 30, off = on + 500;

                if (on >= position && on < position + blockSize)
                    noteOn (note, 3 * (note - 30), on - position);
                if (off >= position && off < position + blockSize)
                    noteOff (note, off - position);
            }

            const auto block = render (blockSize);
            result.insert (result.end(), block.begin(), block.begin() + blockSize);
        }

        return result;
    };

    const auto reference = play (480, 0);
    EXPECT_GT (reference[900], 3.0f);
    // Helper threads must give exactly equal values, while other block sizes get a small
    // tolerance.
    EXPECT_EQ (play (480, 3), reference);

    for (const int blockSize : { 1, 64, 96 })
    {
        const auto result = play (blockSize, 0);
        for (std::size_t i = 0; i < reference.size(); ++i)
            ASSERT_NEAR (result[i], reference[i], 1e-5f) << blockSize << " " << i;
    }
}

TEST_F (SynthesizerTest, GivesUpTheQuietestNoteWhenThereAreTooMany)
{
    synthesizer.setPolyphony (4);

    for (const auto& [note, velocity] : { std::pair { 60, 90 }, { 61, 30 }, { 62, 60 }, { 63, 100 } })
        noteOn (note, velocity);

    // Of the four older notes the quietest goes, 61 with 30. The new one stays although it is
    // quieter still.
    noteOn (64, 20, 1.0);
    render (2);
    EXPECT_EQ (heldNotes(), (Notes { 60, 62, 63, 64 }));
    EXPECT_EQ (synthesizer.getActiveVoices().size(), 5u) << "the stolen note fades";

    // A note that fades already needs no second one to make room.
    noteOff (61);
    noteOff (60);
    noteOn (65, 127, 1.0);
    render (2);
    // 60 is being released but still counts, so 65 is one too many beside 60, 62, 63 and 64. The
    // quietest of them is 64 with 20.
    EXPECT_EQ (heldNotes(), (Notes { 62, 63, 65 }));

    render (releaseLength);
    synthesizer.setPolyphony (2);
    // Loudness doesn't decide here: 65 goes, though it was struck hardest.
    EXPECT_EQ (heldNotes(), (Notes { 62, 63 }));
    render (stealLength);
    EXPECT_EQ (synthesizer.getActiveVoices().size(), 2u);

    // More at once than there are voices at all.
    synthesizer.setPolyphony (polyphony);
    for (int note = 0; note < 100; ++note)
        noteOn (note, 100);

    render (1);
    EXPECT_EQ (heldNotes().size(), (std::size_t) polyphony);
    EXPECT_EQ (heldNotes().back(), 99);
}

/** Ten keys take more voices than are ready from the start, and every layer finds some that know it. */
TEST_F (SynthesizerTest, HasVoicesReadyForTheFirstChord)
{
    // Makes four voices a key, one from the first sound and three from this.
    addSound().setUnisonCount (3);
    synthesizer.setSounds (&sounds);
    render (maxBlock);
    synthesizer.provideVoices();

    for (int i = 0; i < polyphony; ++i)
        render (maxBlock);

    std::set<const Voice*> readyVoices;
    for (const auto* voice : allVoices)
        if (voice->isReady)
            readyVoices.insert (voice);

    EXPECT_EQ (readyVoices.size(), 40u) << "as many as ten keys take, and no more";

    for (int key = 0; key < 10; ++key)
        noteOn (60 + key);

    render (1);
    ASSERT_EQ (synthesizer.getActiveVoices().size(), 40u);

    for (const auto* voice : synthesizer.getActiveVoices())
    {
        // Ready before the chord was struck, not only when it needed them.
        EXPECT_EQ (readyVoices.count (voice), 1u);
        EXPECT_EQ (static_cast<const FlatVoice*> (voice)->rehearsed, voice->getSound());
    }
}

/** What others have played before leaves it enough of them. */
TEST_F (SynthesizerTest, HasVoicesReadyForEachSound)
{
    const std::pair<int, int> ranges[] { { 0, 29 }, { 30, 59 }, { 60, 89 } };

    while (sounds.size() < std::size (ranges))
        addSound();

    // Thirty keys each without overlap, so a key belongs to one sound.
    for (std::size_t i = 0; i < std::size (ranges); ++i)
        getSound ((int) i).setWindow ({ ranges[i].first, ranges[i].second, 0, 127 });

    const auto lieOpen = [this]
    {
        for (int i = 0; i < 100; ++i)
        {
            render (maxBlock);
            synthesizer.provideVoices();
        }
    };

    for (const auto& [first, last] : { ranges[0], ranges[1] })
    {
        // Twice 25 voices are more than the polyphony of 40. If both sounds kept what they had
        // used, too few might be left for the third.
        for (int key = first; key < first + 25; ++key)
            noteOn (key);

        lieOpen();

        for (int key = first; key < first + 25; ++key)
            noteOff (key);

        lieOpen();
    }

    for (int key = 60; key < 70; ++key)
        noteOn (key);

    // Counted before and after the chord begins: an equal number means that no voice had to be
    // made ready within that block.
    const auto numReady = std::count_if (allVoices.begin(), allVoices.end(), [] (auto* voice) { return voice->isReady; });
    render (1);
    EXPECT_EQ (std::count_if (allVoices.begin(), allVoices.end(), [] (auto* voice) { return voice->isReady; }), numReady);

    for (const auto* voice : synthesizer.getActiveVoices())
        EXPECT_EQ (static_cast<const FlatVoice*> (voice)->rehearsed, voice->getSound());
}

/** Free-running oscillators go on where a voice has stopped: it may not depend on time which voice that is. */
TEST_F (SynthesizerTest, GivesASoundItsOwnVoicesBack)
{
    auto &low = getSound(), &high = addSound();
    low.setWindow ({ 0, 59, 0, 127 });
    high.setWindow ({ 60, 127, 0, 127 });

    const auto play = [this] (int note)
    {
        noteOn (note);
        render (1);
        // The note before has ended, as the render below lasts for its whole release, so this is
        // the only active voice.
        auto* voice = synthesizer.getActiveVoices().front();
        noteOff (note);
        render (releaseLength);
        return voice;
    };

    const auto *lowVoice = play (50), *highVoice = play (70);
    EXPECT_NE (lowVoice, highVoice);
    // Another key of the same sound: the voice has to follow the sound, not the key.
    EXPECT_EQ (play (51), lowVoice);
    EXPECT_EQ (play (71), highVoice);
}

TEST_F (SynthesizerTest, PlaysUnisonWithSeveralVoices)
{
    getSound().setUnisonCount (3);
    noteOn (60);
    render (1);

    const auto& voices = getSound().getVoices();
    ASSERT_EQ (voices.size(), 3u);
    for (int i = 0; i < 3; ++i)
    {
        EXPECT_EQ (voices[(std::size_t) i]->getNote().unisonIndex, i);
        // The further voices of a note refer to its first one, which itself has no predecessor
        // here.
        EXPECT_EQ (voices[(std::size_t) i]->getNote().previousVoice, i == 0 ? nullptr : voices[0]);
    }

    getSound().monophonic = true;
    getSound().setUnisonCount (2);
    noteOn (62);
    render (1);
    // With two voices instead of three, the third may not go on with 60.
    EXPECT_EQ (heldNotes(), (Notes { 62, 62 }));

    // 60 is lifted first, otherwise the sound would fall back on it when 62 ends.
    noteOff (60);
    noteOff (62);
    render (1);
    EXPECT_TRUE (heldNotes().empty());
}

TEST_F (SynthesizerTest, KeepsAUnisonTogetherWhenItsFirstVoiceIsStolen)
{
    getSound().monophonic = true;
    getSound().setUnisonCount (3);
    noteOn (60);
    noteOn (64);
    render (1);
    getSound().getLeaderVoice()->steal();
    EXPECT_EQ (heldNotes(), (Notes { 64, 64 }));

    noteOff (64);
    render (1);
    // Falling back must bring three voices again, though the one that led them was stolen.
    EXPECT_EQ (heldNotes(), (Notes { 60, 60, 60 }));
    noteOff (60);
    render (1);
    EXPECT_EQ (heldNotes(), Notes());
}

TEST_F (SynthesizerTest, FallsBackOnHeldNotesWhenMonophonic)
{
    getSound().monophonic = true;

    const auto playing = [this]
    {
        render (1);
        const auto notes = heldNotes();
        EXPECT_LE (notes.size(), 1u);
        return notes.empty() ? -1 : notes.front();
    };

    noteOn (60);
    EXPECT_EQ (playing(), 60);
    auto& voice = static_cast<FlatVoice&> (*getSound().getLeaderVoice());
    EXPECT_FALSE (voice.getNote().legato);
    const auto velocity = voice.getNote().velocity;

    noteOn (64);
    // Both keys come at the same sample, yet 64 is played before 67, so the glide starts from it.
    noteOn (67);
    EXPECT_EQ (playing(), 67);
    EXPECT_TRUE (voice.getNote().legato);
    EXPECT_TRUE (voice.startedOnItself);
    EXPECT_EQ (voice.getNote().glideStart, 64.0f);

    noteOff (64);
    EXPECT_EQ (playing(), 67);
    // 64 was lifted while 67 sounded, so it is no longer there to fall back on and 60 is next.
    noteOff (67);
    EXPECT_EQ (playing(), 60);
    EXPECT_TRUE (voice.getNote().legato);
    EXPECT_EQ (voice.getNote().velocity, velocity) << "as it was struck";
    // 60, 64, 67 and 60 again. Lifting 64 has started nothing.
    EXPECT_EQ (voice.numStarts, 4);
    noteOff (60);
    EXPECT_EQ (playing(), -1);

    // The same key twice, as from a keyboard and a sequencer at once, must not hang.
    noteOn (60);
    noteOn (60);
    noteOff (60);
    EXPECT_EQ (playing(), -1);
    // The voice was still releasing the 60 from before, so it has to be used again and not joined
    // by a second one.
    EXPECT_EQ (synthesizer.getActiveVoices().size(), 1u);
}

TEST_F (SynthesizerTest, HoldsNotesWhileAPedalIsDown)
{
    noteOn (60);
    noteOn (62);
    render (1);
    auto& sound = getSound();

    const auto setSustain = [&] (bool isDown)
    {
        // The flag is for notes that start while the pedal is down, such as 64 below. Voices that
        // sound already are told one by one.
        sound.pedal = isDown;
        for (auto* voice : sound.getVoices())
            voice->setSustain (isDown);
    };

    setSustain (true);
    noteOff (60);
    noteOn (64);
    noteOff (64);
    render (1);
    EXPECT_EQ (heldNotes(), (Notes { 60, 62, 64 }));
    setSustain (false);
    EXPECT_EQ (heldNotes(), (Notes { 62 }));

    const auto setSostenuto = [&] (bool isDown)
    {
        for (auto* voice : sound.getVoices())
            voice->setSostenuto (isDown);
    };

    render (releaseLength);
    setSostenuto (true);
    // Sostenuto holds what sounded when the pedal went down, so 62 stays without its key, while 65
    // ends with its own.
    noteOn (65);
    noteOff (65);
    noteOff (62);
    render (1);
    EXPECT_EQ (heldNotes(), (Notes { 62 }));
    setSostenuto (false);
    EXPECT_TRUE (heldNotes().empty());

    // A pedal that is lifted during a release must not begin the release again.
    const auto level = render (1)[0];
    setSustain (true);
    setSustain (false);
    // A release that began again would be back at full level and no quieter than the sample
    // before.
    EXPECT_LT (render (1)[0], level);
}

TEST_F (SynthesizerTest, ReleasesAndSilencesOneChannelAtATime)
{
    const auto play = [this]
    {
        // The low four bits are the channel counted from 0, so these are channels 3 and 6.
        send (0.0, 0x92, 60, 100);
        send (0.0, 0x95, 62, 100);
        render (1);
    };

    play();
    // Controller 123 is All Notes Off, and it may touch only the notes of its channel.
    send (0.0, 0xb2, 123, 0);
    render (1);
    EXPECT_EQ (heldNotes(), (Notes { 62 }));
    EXPECT_EQ (getSound().getVoices().size(), 2u) << "a released voice stays with its sound until it ends";

    render (releaseLength);
    send (0.0, 0xb5, 120, 0);
    // Controller 120, All Sound Off, has to end the note within 20 samples, where a release would
    // take 100.
    render (stealLength);
    EXPECT_TRUE (synthesizer.getActiveVoices().empty());

}

TEST_F (SynthesizerTest, OffersNotesToTheSoundsThatWantThem)
{
    auto &low = getSound(), &high = addSound();
    low.setWindow ({ 0, 59, 0, 127 });
    high.setWindow ({ 60, 127, 50, 127 });

    noteOn (59, 10);
    // Too high for the first sound and too soft for the second, so nothing plays it.
    noteOn (60, 49);
    noteOn (60, 50);
    render (1);
    EXPECT_EQ (low.getVoices().size(), 1u);
    EXPECT_EQ (high.getVoices().size(), 1u);

    high.setWindow ({ 60, 127, 51, 127 });
    // The note struck with 50 is now outside the window and goes at once, without a block being
    // rendered.
    EXPECT_EQ (heldNotes(), (Notes { 59 }));

    low.solo = true;
    synthesizer.updateSolo();
    noteOn (70, 100);
    noteOn (50, 100);
    render (1);
    // 70 belongs to the sound that isn't solo and stays out, while 59 plays on from before.
    EXPECT_EQ (heldNotes(), (Notes { 59, 50 }));
    noteOff (59);
    noteOff (50);
    render (1);
    EXPECT_TRUE (heldNotes().empty());
}
