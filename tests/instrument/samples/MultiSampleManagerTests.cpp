/*
 * Checks how recordings, sampler sets and SoundFont banks become samples that are looked up by key
 * and velocity. A test builds the bytes of a file in memory or has JUCE write one, puts it into
 * the fixture's folder and loads it by its path. What comes back is either a set, whose pitch,
 * loops, level and frames are compared with numbers worked out by hand, or null along with an
 * error. The manager lives as long as the test, so audio from an earlier load may be shared with a
 * later one.
 */
#include "instrument/samples/MultiSampleManager.h"
#include "tests/instrument/SampleFiles.h"

#include <gtest/gtest.h>
#include <juce_audio_formats/juce_audio_formats.h>

using namespace fennik;
using files::Words;

namespace
{

// Gives each test a manager and a folder of its own. Both ways to load report into the one error,
// so it has to be read before the next load.
class MultiSamples : public testing::Test
{
protected:
    std::unique_ptr<MultiSample> load (const std::string& path)    { return manager.loadMultiSample (juce::File (path), error); }

    // Writes the bytes first and loads the path that comes of it. The ending of the name matters,
    // since the same bytes can be readable under one and not under another.
    std::unique_ptr<MultiSample> load (const std::string& name, const std::string& bytes)    { return load (folder.write (name, bytes)); }

    MultiSampleManager manager;
    files::Folder folder;
    LoadError error = LoadError::none;
};

// No two frames are alike, so a single one tells where reading began: frame i is 100 * (i + 1),
// and 32768 stands for full level.
const Words ramp { 100, 200, 300, 400, 500, 600, 700, 800 };

} // namespace

TEST_F (MultiSamples, AWavFilePlaysOnAllKeysAtItsPitchWithItsLoop)
{
    // The fraction of the root note counts in parts of 2^32 of a semitone, so 1u << 31 is a half
    // and 62 becomes 62.5.
    const auto loaded = load ("a.wav", files::Wav { { ramp, Words (8, 50) }, 32000, 62, 1u << 31, 2, 5 }.bytes());
    ASSERT_NE (loaded, nullptr);
    EXPECT_EQ (error, LoadError::none);
    // A plain recording answers to velocities 1 to 127 on all keys; velocity 0 has no sample.
    EXPECT_EQ (loaded->getSample (60, 0), nullptr);

    const auto* sample = loaded->getSample (127, 1);
    ASSERT_NE (sample, nullptr);
    EXPECT_EQ (sample, loaded->getSample (0, 127));
    EXPECT_FLOAT_EQ (sample->sampleRate, 32000.0f);
    EXPECT_FLOAT_EQ (sample->rootNote, 62.5f);
    EXPECT_NEAR (sample->getReadPointer (0)[3], 400.0f / 32768.0f, 1e-7f);
    EXPECT_NEAR (sample->getReadPointer (1)[7], 50.0f / 32768.0f, 1e-7f);
    // Frames can be read up to 32 before the first and 32 after the last, and these outermost ones
    // are silent.
    EXPECT_EQ (sample->getReadPointer (0)[-32], 0.0f);
    EXPECT_EQ (sample->getReadPointer (0)[8 + 31], 0.0f);

    // The file says that frames 2 to 5 are played, so playback jumps at 6.
    ASSERT_EQ (sample->loops.size(), 1u);
    EXPECT_TRUE (sample->loops[0].isActive);
    EXPECT_EQ (sample->loops[0].start, 2.0);
    EXPECT_EQ (sample->loops[0].end, 6.0);
}

TEST_F (MultiSamples, AnAiffFileFindsItsLoopByTheNumbersOfItsMarks)
{
    juce::WavAudioFormat wav;
    const auto file = juce::File (folder.path).getChildFile ("a.aiff");
    juce::StringPairArray marks;

    // Loop 0 names marks 4 and 7, not their places in the list: mark 4 lies at 1 and mark 7 at 6,
    // so the loop runs from 1 to 6. Their order is reversed here so that a mix-up shows. A second
    // loop is announced but not described, and has to come back inactive.
    for (auto [name, value] : { std::pair { "NumCuePoints", 2 }, { "Cue0Identifier", 7 }, { "Cue0Offset", 6 }, { "Cue1Identifier", 4 }, { "Cue1Offset", 1 },
                                { "NumCueLabels", 0 }, { "MidiUnityNote", 48 }, { "NumSampleLoops", 2 }, { "Loop0Type", 1 },
                                { "Loop0StartIdentifier", 4 }, { "Loop0EndIdentifier", 7 } })
        marks.set (name, juce::String (value));

    {
        // The writer owns the stream. Both go at the closing brace, which completes the header and
        // closes the file before it is loaded.
        std::unique_ptr<juce::AudioFormatWriter> writer (juce::AiffAudioFormat().createWriterFor (new juce::FileOutputStream (file), 48000.0, 1, 16, marks, 0));
        juce::AudioBuffer<float> audio (1, 8);
        audio.clear();
        writer->writeFromAudioSampleBuffer (audio, 0, 8);
    }

    const auto loaded = load (file.getFullPathName().toStdString());
    ASSERT_NE (loaded, nullptr);
    const auto& sample = *loaded->getSample (60, 100);
    EXPECT_FLOAT_EQ (sample.rootNote, 48.0f);
    ASSERT_EQ (sample.loops.size(), 2u);
    EXPECT_TRUE (sample.loops[0].isActive);
    EXPECT_EQ (sample.loops[0].start, 1.0);
    EXPECT_EQ (sample.loops[0].end, 6.0);
    EXPECT_FALSE (sample.loops[1].isActive);
}

TEST_F (MultiSamples, AWavFileMayHoldCompressedAudio)
{
    juce::MemoryBlock ogg;
    juce::AudioBuffer<float> tone (1, 4410);

    for (int i = 0; i < tone.getNumSamples(); ++i)
        tone.setSample (0, i, 0.5f * (float) std::sin (0.05 * i));

    {
        // The stream writes into the block, which is only complete once the writer is gone; hence
        // the braces.
        std::unique_ptr<juce::AudioFormatWriter> writer (
            juce::OggVorbisAudioFormat().createWriterFor (new juce::MemoryOutputStream (ogg, false), 44100.0, 1, 16, {}, 10));
        writer->writeFromAudioSampleBuffer (tone, 0, tone.getNumSamples());
    }

    // In the order of a WAV format chunk: format tag, channels, rate, bytes per second, block
    // size, bits and the size of extra data. The tag isn't that of plain PCM, and the data chunk
    // below holds a whole Ogg stream.
    const auto format = files::Bytes().number (0x6751, 2).number (1, 2).number (44100, 4).number (16000, 4).number (1, 2).number (16, 2).number (0, 2).data;
    const auto chunks = files::Bytes().text ("WAVE").chunk ("fmt ", format).chunk ("data", { ogg.begin(), ogg.end() }).data;
    const auto loaded = load ("a.wav", files::Bytes().chunk ("RIFF", chunks).data);
    ASSERT_NE (loaded, nullptr);

    const auto& sample = *loaded->getSample (60, 100);
    EXPECT_FLOAT_EQ (sample.sampleRate, 44100.0f);

    // The codec is lossy, so values may differ a little, but not the position: the tone changes by
    // up to 0.5 * 0.05 = 0.025 a frame, so a shift by one frame would exceed the limit.
    for (int i = 1000; i < 1100; ++i)
        ASSERT_NEAR (sample.getReadPointer (0)[i], tone.getSample (0, i), 0.02f) << i;
}

TEST_F (MultiSamples, TheSameFileIsHeldOnceUntilItChanges)
{
    const auto wav = files::Wav { { ramp } }.bytes();
    // Both stay loaded until the end of the test, so equal pointers mean shared audio and not
    // memory that was used again.
    const auto first = load ("a.wav", wav), second = load (folder.path + "/a.wav");
    const auto audio = [] (auto& loaded) { return loaded->getSample (60, 100)->getReadPointer (0); };
    EXPECT_EQ (audio (first), audio (second));

    const juce::File file (folder.write ("a.wav", files::Wav { { Words (20, 7) } }.bytes()));
    // An hour back, so a file has to count as changed when its time differs, not just when it is
    // newer. It also makes sure that the next write gets another time, even on a file system with
    // coarse ones.
    file.setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::hours (1));
    const auto changed = load (folder.path + "/a.wav");
    EXPECT_EQ (changed->getSample (60, 100)->getLengthInSamples(), 20);

    // The length is still 20 and the former audio is still held by the set above, so nothing but
    // the time of the file can tell that 7 has become 9.
    const auto retouched = load ("a.wav", files::Wav { { Words (20, 9) } }.bytes());
    EXPECT_NEAR (audio (retouched)[0], 9.0f / 32768.0f, 1e-7f) << "as long as it was, but another sound";
}

TEST_F (MultiSamples, RecordingsOfEveryDepthAreRead)
{
    juce::WavAudioFormat wav;
    juce::AiffAudioFormat aiff;
    juce::AudioBuffer<float> tone (2, 100);

    // i counts through both channels by turns: 5 is frame 2 of channel 1. The channels differ, so
    // a swap would be noticed.
    for (int i = 0; i < 200; ++i)
        tone.setSample (i % 2, i / 2, 0.9f * (float) std::sin (0.1 * i));

    for (juce::AudioFormat* format : { (juce::AudioFormat*) &wav, (juce::AudioFormat*) &aiff })
        for (const int bits : format->getPossibleBitDepths())
        {
            // Each depth and format has a file of its own, such as 16.wav, which the trace names
            // when a check fails.
            const auto file = juce::File (folder.path).getChildFile (juce::String (bits) + format->getFileExtensions()[0]);
            SCOPED_TRACE (file.getFileName());

            {
                std::unique_ptr<juce::AudioFormatWriter> writer (format->createWriterFor (new juce::FileOutputStream (file), 48000.0, 2, bits, {}, 0));
                writer->writeFromAudioSampleBuffer (tone, 0, tone.getNumSamples());
            }

            const auto loaded = load (file.getFullPathName().toStdString());
            ASSERT_NE (loaded, nullptr);

            // A step of 8 bits is 1 / 128, or about 0.008, and needs the wider limit; one of 16
            // bits is about 0.00003.
            for (int i = 0; i < 200; ++i)
                ASSERT_NEAR (loaded->getSample (60, 100)->getReadPointer (i % 2)[i / 2], tone.getSample (i % 2, i / 2), bits == 8 ? 0.01f : 0.0001f) << i;
        }

    const auto fromMac = load ("mac.aiff", files::Aiff { ramp, {}, false, true }.bytes());
    ASSERT_NE (fromMac, nullptr);
    EXPECT_NEAR (fromMac->getSample (60, 100)->getReadPointer (0)[7], 800.0f / 32768.0f, 1e-7f);
}

TEST_F (MultiSamples, AContainerIsUnscrambled)
{
    auto bytes = files::Wav { { ramp } }.bytes();
    std::ifstream keyFile (SOURCE_FOLDER "/resources/instrument/scramble.bin", std::ios::binary);
    const std::string key { std::istreambuf_iterator<char> (keyFile), {} };

    // The key is repeated over the whole file, counted from its first byte. XOR undoes itself, so
    // the step that scrambles here is also the one that restores the bytes.
    for (size_t i = 0; i < bytes.size(); ++i)
        bytes[i] = (char) (bytes[i] ^ key[i % key.size()]);

    const auto loaded = load ("a.AurikSample", bytes);
    ASSERT_NE (loaded, nullptr);
    EXPECT_NEAR (loaded->getSample (60, 100)->getReadPointer (0)[7], 800.0f / 32768.0f, 1e-7f);
    // The ending decides whether bytes are unscrambled: as .wav the same ones are taken as they
    // stand, and are no recording.
    EXPECT_EQ (load ("a.wav", bytes), nullptr);
}

TEST_F (MultiSamples, ExsSetsPlayFilesAndAudioInsideInEitherByteOrder)
{
    // The recording has a root note of 40, which must give way to what the set says.
    const auto wav = files::Wav { { ramp }, 48000, 40 }.bytes();
    folder.write ("Samples/Low.wav", wav);

    for (const auto isBigEndian : { false, true })
    {
        // Four sets in all: either byte order, with the audio in the set or in a file. Each
        // replaces set.exs, so a set that has changed must also be read anew.
        for (const auto isInside : { false, true })
        {
            // The folder is that of another machine; the sample lies beside the set.
            files::Exs exs { isBigEndian, 60, -1, 25, 10, 90, "/Volumes/Disk/Samples", "Low.wav", isInside ? wav : std::string() };
            const auto loaded = load ("set.exs", exs.bytes());
            ASSERT_NE (loaded, nullptr) << isBigEndian << isInside;
            EXPECT_EQ (loaded->getSample (9, 100), nullptr);
            EXPECT_EQ (loaded->getSample (91, 100), nullptr);

            // Key 90 is the last one of the zone and still belongs to it. Velocity 0 has a sample
            // here, unlike in a plain recording.
            const auto* sample = loaded->getSample (90, 0);
            ASSERT_NE (sample, nullptr);
            EXPECT_FLOAT_EQ (sample->rootNote, 60.5f);
            EXPECT_NEAR (sample->getReadPointer (0)[1], 200.0f / 32768.0f, 1e-7f);
        }
    }
}

TEST_F (MultiSamples, SoundFontsPlayTheirRangesRatesPairsAndLoops)
{
    enum { startOffset = 0, keyRange = 43, instrumentLoops = 54, rootKey = 58, fineTune = 52, sampleID = 53 };
    // The low end is in the lower byte and the high end in the next: 60 to 127 is 60 + 127 * 256 =
    // 32572.
    const auto range = [] (int low, int high) { return low | high << 8; };

    files::SoundFont bank;
    // The second and third sample are the right and the left half of a pair, and each names the
    // other by its index as its partner.
    bank.samples = { { ramp, 2, 6, 22050, 50 }, { { 11, 12, 13, 14 }, 0, 0, 48000, 60, 2, 2 }, { { 21, 22, 23, 24 }, 0, 0, 48000, 60, 1, 4 } };
    bank.zones = { { { fineTune, 50 } }, // for all zones of the instrument that say nothing of their own
                   { { keyRange, range (0, 59) }, { fineTune, -10 }, { instrumentLoops, 3 }, { sampleID, 0 } },
                   { { keyRange, range (60, 127) }, { rootKey, 72 }, { startOffset, 2 }, { sampleID, 1 } },
                   { { keyRange, range (60, 127) }, { rootKey, 72 }, { startOffset, 2 }, { sampleID, 2 } } };
    // A zone's own value replaces the common one of its level, so 25 holds here and not 90; preset
    // values are then added to those of the instrument. Key ranges are intersected instead: 0 to
    // 59 and 60 to 127 leave 20 to 59 and 60 to 100.
    bank.presetCommon = { { fineTune, 90 }, { keyRange, range (20, 100) } };
    bank.presetZone = { { fineTune, 25 } };

    const auto loaded = load ("bank.sf2", bank.bytes());
    ASSERT_NE (loaded, nullptr);
    EXPECT_EQ (loaded->getSample (19, 100), nullptr);
    EXPECT_EQ (loaded->getSample (101, 100), nullptr);

    const auto* low = loaded->getSample (20, 100);
    ASSERT_NE (low, nullptr);
    EXPECT_FLOAT_EQ (low->sampleRate, 22050.0f);
    // The zone's -10 takes the place of the common 50, and the preset adds 25: 15 cents up, so the
    // root note is 50 - 0.15.
    EXPECT_FLOAT_EQ (low->rootNote, 49.85f);
    ASSERT_EQ (low->loops.size(), 1u);
    EXPECT_TRUE (low->loops[0].isActive); // a loop until the release holds a held note, too
    // The end is already the frame after the last one here, so 6 stays 6, whereas the WAV file
    // above needed one added to its 5.
    EXPECT_EQ (low->loops[0].start, 2.0);
    EXPECT_EQ (low->loops[0].end, 6.0);

    const auto* high = loaded->getSample (60, 100);
    ASSERT_NE (high, nullptr);
    // This zone has no fine tuning, so the common 50 holds: with the preset's 25 it is 72 - 0.75.
    EXPECT_FLOAT_EQ (high->rootNote, 71.25f);
    ASSERT_EQ (high->getNumChannels(), 2);
    EXPECT_NEAR (high->getReadPointer (0)[0], 23.0f / 32768.0f, 1e-7f) << "both sides begin as far into their recordings";
    EXPECT_NEAR (high->getReadPointer (1)[0], 13.0f / 32768.0f, 1e-7f);

    // Many banks have lost the links between the halves of their pairs.
    bank.samples[1].partner = bank.samples[2].partner = 0;
    // Both links now lead to sample 0. The halves must still find each other, and sample 0 must
    // stay mono rather than be drawn into a pair.
    const auto unlinked = load ("unlinked.sf2", bank.bytes());
    ASSERT_NE (unlinked, nullptr);
    ASSERT_EQ (unlinked->getSample (60, 100)->getNumChannels(), 2);
    EXPECT_NEAR (unlinked->getSample (60, 100)->getReadPointer (0)[0], 23.0f / 32768.0f, 1e-7f);
    EXPECT_EQ (unlinked->getSample (20, 100)->getNumChannels(), 1);
}

TEST_F (MultiSamples, SoundFontPresetsOfOneNameAreToldApart)
{
    files::SoundFont bank;
    bank.samples = { { ramp } };
    bank.zones = { { { 53, 0 } } };
    bank.presetName = "Bells";
    bank.emptyPresets = { "Bells", "Bells 2" };

    const auto path = folder.write ("bells.sf2", bank.bytes());
    // The empty presets come first and the one that sounds last. It keeps its name, and the first
    // Bells becomes Bells 3, since Bells 2 is taken.
    EXPECT_EQ (manager.getPresetNames (juce::File (path)).joinIntoString ("|"), "Bells 3|Bells 2|Bells");
    // A preset is addressed as if it were a file inside its bank.
    EXPECT_NE (load (path + "/Bells"), nullptr);
    EXPECT_EQ (load (path + "/Bells 3"), nullptr);
}

TEST_F (MultiSamples, NamesInOtherEncodingsAreReadAndFindTheirFiles)
{
    files::SoundFont bank;
    bank.samples = { { ramp } };
    bank.zones = { { { 53, 0 } } };
    // A lone e0 or c0 byte isn't valid UTF-8; in Latin-1 they are à and À.
    bank.presetName = "Voix \xe0 4 temps";
    bank.emptyPresets = { "\xc0 la carte" };

    const auto path = folder.write ("voix.sf2", bank.bytes());
    EXPECT_EQ (manager.getPresetNames (juce::File (path)).joinIntoString ("|").toStdString(), "À la carte|Voix à 4 temps");

    // Older projects have stored what was left of the names.
    for (auto* name : { "/Voix à 4 temps", "/Voix" })
        EXPECT_NE (load (path + name), nullptr) << name;

    // One is a preset without zones, the other a name that the bank doesn't have.
    for (auto* name : { "/À la carte", "/Preset 1" })
        EXPECT_EQ (load (path + name), nullptr) << name;

    folder.write ("Øst.wav", files::Wav { { ramp } }.bytes());
    files::Exs exs;
    exs.folder = "/Volumes/Lyd";

    // Ø is af in Mac Roman and d8 in Latin-1. Either must lead to the one file, whose name on the
    // disk is UTF-8.
    for (auto* name : { "\xafst.wav", "\xd8st.wav" })
    {
        exs.sampleName = name;
        EXPECT_NE (load ("a.exs", exs.bytes()), nullptr);
    }
}

TEST_F (MultiSamples, OfSoundFontZonesThatOverlapTheLoudestIsHeard)
{
    enum { delay = 33, keyRange = 43, velocityRange = 44, attenuation = 48, coarseTune = 51, sampleID = 53, loops = 54 };
    constexpr int tone = 0, knock = 1, looped = 2;
    const auto range = [] (int low, int high) { return low | high << 8; };

    files::SoundFont bank;
    bank.samples = { { files::sine (40000, 100.0, 0.25) }, { files::sine (2000, 10.0) }, { files::sine (2000, 100.0, 0.25), 0, 2000 } };

    // A bank's zones and what is heard of them at key 60. With secondInstrument at 0 there is one
    // instrument; at 2, as in the last case, the third zone belongs to another.
    struct Case
    {
        std::vector<files::SoundFont::Generators> zones;
        std::vector<std::pair<int, int>> expected; ///< velocity and sample
        size_t secondInstrument = 0;
    };

    // Of zones that come close the first one wins, unless it is attenuated, as by 50 in the third
    // case. A loop wins in either order, since it holds the note, but not when it is far quieter,
    // as with an attenuation of 500. Delays are in timecents: 2400 is 2^(2400 / 1200) = 4 seconds.
    const Case cases[] {
        { { { { sampleID, tone } }, { { sampleID, knock } } }, { { 1, tone }, { 127, tone } } },
        { { { { sampleID, knock } }, { { sampleID, tone } } }, { { 1, knock }, { 127, knock } } },
        { { { { attenuation, 50 }, { sampleID, knock } }, { { sampleID, tone } } }, { { 64, tone } } },
        { { { { sampleID, tone } }, { { loops, 1 }, { sampleID, looped } } }, { { 64, looped } } },
        { { { { loops, 1 }, { sampleID, looped } }, { { sampleID, tone } } }, { { 64, looped } } },
        { { { { sampleID, tone } }, { { attenuation, 500 }, { loops, 1 }, { sampleID, looped } } }, { { 64, tone } } },
        { { { { velocityRange, range (40, 80) }, { sampleID, tone } }, { { sampleID, knock } } }, { { 39, knock }, { 40, tone }, { 80, tone }, { 81, knock } } },

        // What no zone covers goes with the one that is heard below.
        { { { { velocityRange, range (0, 20) }, { sampleID, tone } }, { { velocityRange, range (0, 20) }, { sampleID, knock } },
            { { velocityRange, range (50, 120) }, { loops, 1 }, { sampleID, looped } } },
          { { 20, tone }, { 49, tone }, { 50, looped }, { 127, looped } } },

        // What the bank holds back for seconds doesn't carry the note, however loud it is.
        { { { { sampleID, tone } }, { { delay, 2400 }, { loops, 1 }, { sampleID, looped } } }, { { 64, tone } } },

        // A fifth above the key would be heard as another note, an octave as the same one.
        { { { { attenuation, 50 }, { coarseTune, 7 }, { loops, 1 }, { sampleID, looped } }, { { sampleID, tone } } }, { { 64, tone } } },
        { { { { attenuation, 50 }, { coarseTune, -12 }, { loops, 1 }, { sampleID, looped } }, { { sampleID, tone } } }, { { 64, looped } } },

        // An instrument goes on where it is a little quieter than another one.
        { { { { keyRange, range (0, 59) }, { sampleID, tone } }, { { keyRange, range (60, 127) }, { attenuation, 100 }, { sampleID, tone } },
            { { attenuation, 50 }, { sampleID, knock } } },
          { { 64, tone } }, 2 },
    };

    for (auto& c : cases)
    {
        bank.zones = c.zones;
        bank.secondInstrument = c.secondInstrument;
        // A file for each case, so that no bank of an earlier one can stand in for it.
        const auto loaded = load ("bank" + std::to_string (&c - cases) + ".sf2", bank.bytes());
        ASSERT_NE (loaded, nullptr);

        for (auto& [velocity, sample] : c.expected)
        {
            const auto* heard = loaded->getSample (60, velocity);
            ASSERT_NE (heard, nullptr);
            // A sample doesn't say which recording it came from, so its length and whether it
            // loops have to tell, and only the looped one may have an active loop.
            EXPECT_EQ (heard->getLengthInSamples(), (juce::int64) bank.samples[(size_t) sample].words.size()) << "case " << &c - cases << ", velocity " << velocity;
            EXPECT_EQ (heard->loops[0].isActive, sample == looped) << "case " << &c - cases << ", velocity " << velocity;
        }
    }
}

TEST_F (MultiSamples, ZonesHaveTheirLevelPartVelocitiesLoopAndKeyTracking)
{
    files::Exs exs;
    exs.audioInside = files::Wav { { ramp } }.bytes();
    exs.level = -6;
    exs.start = 2;
    exs.end = 7;
    exs.lowVelocity = 40;
    exs.loopStart = 3;
    exs.loopEnd = 6;

    const auto slice = load ("slice.exs", exs.bytes());
    ASSERT_NE (slice, nullptr);
    // -6 dB is 10^(-6 / 20) = 0.501.
    EXPECT_NEAR (slice->getSample (60, 100)->gain, 0.501f, 0.001f);
    // The part is marked by its start and end, not cut out, so the loop from 3 to 6 still counts
    // from the beginning of the recording.
    EXPECT_EQ (slice->getSample (60, 100)->start, 2);
    EXPECT_EQ (slice->getSample (60, 100)->end, 7);
    EXPECT_EQ (slice->getSample (60, 39), nullptr);
    EXPECT_TRUE (slice->getSample (60, 40)->loops[0].isActive);
    EXPECT_EQ (slice->getSample (60, 40)->loops[0].start, 3.0);
    EXPECT_EQ (slice->getSample (60, 40)->loops[0].end, 6.0);

    // A drum that sounds the same on every key, and one that rises by a semitone over two keys
    enum { keyRange = 43, attenuation = 48, sampleID = 53, centsPerKey = 56, rootKey = 58 };
    files::SoundFont drums;
    drums.samples = { { ramp } };
    // 59 << 8 is the range 0 to 59, which meets the next one at 60 without a gap.
    drums.zones = { { { keyRange, 59 << 8 }, { centsPerKey, 0 }, { attenuation, 150 }, { sampleID, 0 } },
                    { { keyRange, 60 | 127 << 8 }, { centsPerKey, 50 }, { rootKey, 70 }, { sampleID, 0 } } };

    const auto kit = load ("drums.sf2", drums.bytes());
    ASSERT_NE (kit, nullptr);
    // Attenuation counts tenths of a decibel, but just 0.4 of it is applied: 150 gives 15 * 0.4 =
    // 6 dB.
    EXPECT_NEAR (kit->getSample (10, 100)->gain, 0.501f, 0.001f);

    // Key tracking is folded into the root note, which therefore differs from key to key. At 72,
    // two keys above 70 at 50 cents each make one semitone, so the root note is 71; at 60 it is
    // 65. Without tracking it equals the key.
    for (const auto& [key, semitones] : { std::pair { 0, 0.0f }, { 59, 0.0f }, { 60, -5.0f }, { 70, 0.0f }, { 72, 1.0f } })
        EXPECT_FLOAT_EQ ((float) key - kit->getSample (key, 100)->rootNote, semitones) << key;
}

TEST_F (MultiSamples, AWaldorfSetLaysItsSamplesSideBySide)
{
    const auto low = folder.write ("low.wav", files::Wav { { ramp } }.bytes());
    folder.write ("sub/high.wav", files::Wav { { ramp }, 48000, 80 }.bytes());

    // Each sample begins one key above the highest so far: 0 to 40, 41 to 50 and 51 to 60. The
    // second, with its 30, comes after 40 and is left without keys. The third isn't at its Path,
    // so RelativePath leads to it from the folder of the set.
    const auto loaded = load ("set.xml", "<?xml version=\"1.0\"?><WaldorfSampleSet><SampleProgram Name=\"P\">"
                                         "<Sample HighKey=\"40\" Path=\"" + low + "\" Pitch=\"36\"/>"
                                         "<Sample HighKey=\"30\" Path=\"" + low + "\" Filename=\"wrong\"/>"
                                         "<Sample HighKey=\"50\" Path=\"/gone/high.wav\" RelativePath=\"sub/high.wav\" Pitch=\"36\"/>"
                                         "<Sample HighKey=\"60\" Path=\"" + low + "\" Pitch=\"36\" FixedPitch=\"1\"/>"
                                         "</SampleProgram></WaldorfSampleSet>");
    ASSERT_NE (loaded, nullptr);
    EXPECT_FLOAT_EQ (loaded->getSample (40, 1)->rootNote, 36.0f);
    EXPECT_FLOAT_EQ (loaded->getSample (41, 1)->rootNote, 80.0f); // what the sample itself says holds
    // A fixed pitch sounds the same on every key, so the root note is the key itself and Pitch
    // doesn't count.
    EXPECT_EQ (loaded->getSample (51, 1)->rootNote, 51.0f);
    EXPECT_EQ (loaded->getSample (60, 1)->rootNote, 60.0f);
    EXPECT_EQ (loaded->getSample (61, 1), nullptr);
    EXPECT_EQ (loaded->getSample (41, 0), nullptr);
}

TEST_F (MultiSamples, WhatCantBePlayedGivesNothingButAnError)
{
    const auto wav = files::Wav { { ramp }, 48000, 60, 0, 1, 4 }.bytes();
    auto claimsGigabytes = wav, hugeChunk = wav;
    // The size follows the name of its chunk, lowest byte first: 7ffffff0 is almost 2 GB, fffffff0
    // almost 4.
    claimsGigabytes.replace (claimsGigabytes.find ("data") + 4, 4, "\xf0\xff\xff\x7f");
    hugeChunk.replace (hugeChunk.find ("smpl") + 4, 4, "\xf0\xff\xff\xff");

    // The frames that are there play.
    const auto cut = load ("cut.wav", claimsGigabytes);
    ASSERT_NE (cut, nullptr);
    // The length must come from what the file holds and not from what it claims.
    EXPECT_LE (cut->getSample (60, 100)->getLengthInSamples(), (juce::int64) wav.size());

    // So they do when only what follows them is damaged, or out of place by a missing byte.
    const auto tail = load ("tail.wav", wav + "IST\x1a\xff\xff\xff\x7f and more");
    ASSERT_NE (tail, nullptr);
    EXPECT_EQ (tail->getSample (60, 100)->getLengthInSamples(), 8);

    files::Exs lost;
    lost.folder = "/nowhere";
    lost.sampleName = "lost.wav";

    files::SoundFont packed;
    packed.samples = { { ramp } };
    // 1 is a mono sample, and the bit 0x10 marks it as compressed.
    packed.samples[0].type = 0x11;
    packed.zones = { { { 53, 0 } } };

    // The rate in endless.aiff starts at byte 28, after 12 bytes of file header, 8 of chunk header
    // and 8 for channels, frames and bits; 7fff is the exponent of infinity. In half.sf2 the
    // length of 20 is given because the text would otherwise end at its first zero byte. The
    // entity in bomb.xml contains itself, so expanding it has to stop with an error.
    const std::tuple<std::string, std::string, LoadError> cases[] {
        { "huge.wav", hugeChunk, LoadError::notReadable },
        { "endless.aiff", files::Aiff { files::sine (1000, 100.0) }.bytes().replace (28, 2, "\x7f\xff"), LoadError::notReadable }, // its rate
        { "text.wav", "not a sample at all, but long enough to have a header of some kind", LoadError::notReadable },
        { "empty.wav", "", LoadError::notReadable },
        { "lost.exs", lost.bytes(), LoadError::notFound },
        { "packed.sf2", packed.bytes(), LoadError::notReadable }, // Ogg streams in place of words
        { "half.sf2", std::string ("RIFF\x10\0\0\0sfbkLIST\xff\xff\xff\xff", 20), LoadError::notReadable },
        { "bomb.xml", "<?xml version=\"1.0\"?><!DOCTYPE a [<!ENTITY b \"&b;\">]><WaldorfSampleSet>&b;</WaldorfSampleSet>", LoadError::notReadable },
    };

    for (auto& [name, bytes, expected] : cases)
    {
        EXPECT_EQ (load (name, bytes), nullptr) << name;
        EXPECT_EQ (error, expected) << name;
    }

    // A folder can't be played, even though it exists.
    EXPECT_EQ (load (folder.path), nullptr);
    EXPECT_EQ (load (folder.path + "/missing.wav"), nullptr);
    EXPECT_EQ (error, LoadError::notFound);
}

TEST_F (MultiSamples, ALostZoneBringsToLightWhatLayBelowIt)
{
    const auto there = folder.write ("there.wav", files::Wav { { ramp } }.bytes());
    // Both programs cover all keys and the later one lies on top, but its file is missing. It must
    // neither silence the one below nor make the whole set fail.
    const auto loaded = load ("set.xml", "<?xml version=\"1.0\"?><SampleSet><SampleProgram><Sample HighKey=\"127\" Path=\"" + there + "\"/></SampleProgram>"
                                         "<SampleProgram><Sample HighKey=\"127\" Path=\"/gone.wav\"/></SampleProgram></SampleSet>");
    ASSERT_NE (loaded, nullptr);
    EXPECT_NE (loaded->getSample (60, 100), nullptr);
}
