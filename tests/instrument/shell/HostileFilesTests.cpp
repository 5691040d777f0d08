// Flipped, cut and extended files of every kind that the instrument reads. FUZZ_SECONDS=3600 makes it a long run, FUZZ_SEED
// another one.

#include "instrument/common/AutomationLanes.h"
#include "instrument/engine/ArpPattern.h"
#include "instrument/guibuilder/GUIComponentBuilder.h"
#include "instrument/presets/PresetLibrary.h"
#include "instrument/samples/MultiSampleManager.h"
#include "instrument/shell/AurikAudioProcessor.h"
#include "tests/instrument/PackedSilence.h"
#include "tests/instrument/SampleFiles.h"
#include "tests/platform/MessageLoop.h"

#include <gtest/gtest.h>
#include <malloc.h>

#include <chrono>
#include <functional>
#include <numeric>
#include <random>

namespace fennik
{

namespace
{

// Damages valid instruments, samples, banks, patterns and interface definitions at random and
// demands that reading them stays within limits of time, memory and level. Helpers build one
// intact specimen per kind, a table pairs each with its reader and its style of damage, and the
// loop harms a copy, reads it and checks. All damage is drawn from one seeded generator, so a seed
// repeats its sequence only while the order of cases and draws stays the same. A setting that is
// not in the environment falls back to the given number, and one that is no number counts as 0.
int getSetting (const char* name, int otherwise)
{
    const char* const value = std::getenv (name);
    return value != nullptr ? std::atoi (value) : otherwise;
}

// Each public method is one style of damage. They share a signature, so that the table of cases
// can point to any of them, and take the bytes by value, so that the specimen stays intact for the
// next round. One more draw anywhere changes all damage that follows.
class Damage
{
public:
    explicit Damage (unsigned seed) : generator (seed) {}

    std::string inBytes (std::string bytes)
    {
        // One to six harms. Emptiness is checked before each, since a cut at place 0 leaves
        // nothing to index.
        for (int i = 1 + below (6); --i >= 0 && ! bytes.empty();)
        {
            // The length is 1 to 64 but ends with the bytes: at place 95 of 100 it is 5 at most.
            const size_t place = below (bytes.size()), length = std::min (bytes.size() - place, 1 + below (64));

            switch (below (7))
            {
                case 0: bytes[place] = (char) below (256); break;
                case 1: bytes[place] = (char) (bytes[place] ^ (1 << below (8))); break;
                case 2: bytes.resize (place); break;
                case 3: bytes.erase (place, length); break;
                case 4: bytes.insert (below (bytes.size()), bytes.substr (place, length)); break;
                // Read as little-endian 32-bit numbers, these are 2147483647 and 4294967295, or -1
                // if signed: sizes and counts with which careless sums overflow.
                case 5: bytes.replace (place, std::min<size_t> (4, length), below (2) == 0 ? "\xff\xff\xff\x7f" : "\xff\xff\xff\xff"); break;
                // The same idea for formats that write their numbers as text.
                default: bytes.replace (place, std::min<size_t> (9, length), "999999999"); break;
            }
        }

        return bytes;
    }

    /** Leaves chunks whole, but in another order, twice or not at all, and with wild numbers where counts and sizes stand. */
    std::string inChunks (std::string file)
    {
        constexpr size_t header = 12, sizeAt = 4;
        // An AIFF file begins with "FORM" and stores its sizes with the high byte first, while a
        // WAV file begins with "RIFF" and stores the low byte first. The file must not be empty.
        const bool isBigEndian = file[0] == 'F';
        std::vector<std::string> chunks;

        for (size_t place = header; place + 8 <= file.size();)
        {
            size_t size = 0;
            // With the high byte first, the shifts are 24, 16, 8 and 0, so the bytes 0, 0, 1, 44
            // give 300. The other way round they run from 0 to 24.
            for (size_t i = 0; i < 4; ++i)
                size |= (size_t) (unsigned char) file[place + sizeAt + i] << 8 * (isBigEndian ? 3 - i : i);

            // Chunks are padded to even lengths, so a body of 5 bytes takes 8 + 5 + 1 = 14. If a
            // size reaches beyond the file, substr() ends the chunk there and the loop stops.
            chunks.push_back (file.substr (place, 8 + size + (size & 1)));
            place += chunks.back().size();
        }

        for (int i = 1 + below (4); --i >= 0 && ! chunks.empty();)
        {
            std::string& chunk = chunks[below (chunks.size())];

            switch (below (5))
            {
                case 0: std::swap (chunk, chunks[below (chunks.size())]); break;
                // The copy is made before the insertion moves the elements, because chunk refers
                // into the same vector.
                case 1: chunks.insert (chunks.begin() + below (chunks.size()), std::string (chunk)); break;
                // The chunk stays in the list as an empty string. A later wild number finds no
                // room in it and does nothing.
                case 2: chunk.clear(); break;
                // Two of five draws land here. The first 64 bytes hold the chunk's size and the
                // leading fields of its body.
                default: putWildNumber (chunk, below (std::min<size_t> (64, chunk.size()))); break;
            }
        }

        // The header goes back as it was, so the total size that it states may no longer fit what
        // follows.
        return std::accumulate (chunks.begin(), chunks.end(), file.substr (0, header));
    }

    /** Somewhere, such as in a list of zones */
    std::string inNumbers (std::string bytes)
    {
        // 1, 2, 4, 8 or 16 numbers, each amount equally likely, so that light and heavy damage
        // both get their turn.
        for (int i = 1 << below (5); --i >= 0;)
            putWildNumber (bytes, below (bytes.size()));

        return bytes;
    }

    /** Leaves the document whole but for values that no one could have set. */
    std::string inValues (std::string text)
    {
        // Besides values outside the usual ranges there are ones that are no number at all, and
        // 1e-40, which is too small for a normal float.
        const char* const odd[] = { "nan", "inf", "-inf", "1e30", "-1e30", "-1", "0", "0.5", "1", "3", "127", "1e-40", "" };
        const std::string label = "value=\"";

        // Up to 128 values. The search starts at a random place, and where no label follows, that
        // turn changes nothing.
        for (int i = 1 << below (8); --i >= 0;)
            if (const size_t found = text.find (label, below (text.size())); found != std::string::npos)
            {
                const size_t start = found + label.size();
                // Only the text between the quotes is exchanged, so the XML remains readable and
                // the odd value gets past the parser.
                text.replace (start, text.find ('"', start) - start, odd[below (std::size (odd))]);
            }

        return text;
    }

private:
    // Gives 0 to end - 1, and 0 for an end of 0, where the remainder would be undefined. Callers
    // with an empty string rely on this.
    size_t below (size_t end) { return generator() % std::max<size_t> (1, end); }

    void putWildNumber (std::string& bytes, size_t place)
    {
        // The strings with zero bytes are built with a length, since a plain literal would end at
        // the first zero. 32767 is there in both byte orders.
        const std::string wild[] = { std::string (4, '\0'), std::string (4, '\xff'), std::string (2, '\xff'), "\x7f\xff", "\xff\x7f", "\x20", "\x80", std::string ("\0\x01", 2) };
        const std::string& number = wild[below (std::size (wild))];
        // Rounds down to an even place, 7 to 6 for instance, so that numbers meet 16-bit fields
        // squarely. One that would pass the end is dropped, so the length never changes.
        place &= ~(size_t) 1;

        if (place + number.size() <= bytes.size())
            bytes.replace (place, number.size(), number);
    }

    std::minstd_rand generator;
};

// The stream does not copy the bytes, so the string has to outlive it.
juce::MemoryInputStream toStream (const std::string& bytes) { return { bytes.data(), bytes.size(), false }; }
juce::String toText (const std::string& bytes) { return juce::String::createStringFromData (bytes.data(), (int) bytes.size()); }

std::string getPattern()
{
    juce::MidiMessageSequence notes;
    // Eight notes, 240 ticks apart at 960 per quarter, are sixteenths. Each sounds for 200 ticks,
    // which leaves a gap of 40 before the next.
    for (int i = 0; i < 8; ++i)
    {
        notes.addEvent (juce::MidiMessage::noteOn (1, 60 + i, (juce::uint8) 90), 240.0 * i);
        notes.addEvent (juce::MidiMessage::noteOff (1, 60 + i), 240.0 * i + 200.0);
    }

    juce::MidiFile file;
    file.setTicksPerQuarterNote (960);
    file.addTrack (notes);
    juce::MemoryOutputStream stream;
    file.writeTo (stream);
    return { static_cast<const char*> (stream.getData()), stream.getDataSize() };
}

/** Ten zones on each of the keys, each a little further into the one sample */
std::string getSharedZones()
{
    constexpr int startOffset = 0, keyRange = 43, velocityRange = 44, sampleID = 53;
    files::SoundFont bank;
    bank.samples = { { files::sine (20000, 50.0), 100, 15000 } };

    // Ranges hold the lowest value in the low byte and the highest in the high byte. Multiplying
    // by 257 puts the key into both: zone 605 is on key 60, as 60 * 257 is 0x3C3C. Its velocities
    // run from 1 + 12 * 5 = 61 to 127, so a loud note meets all ten zones of its key.
    for (int i = 0; i < 1280; ++i)
        bank.zones.push_back ({ { keyRange, i / 10 * 257 }, { velocityRange, (1 + 12 * (i % 10)) | 127 << 8 }, { startOffset, i }, { sampleID, 0 } });

    return bank.bytes();
}

std::string getAiff()
{
    files::Bytes marks (true);
    marks.number (300, 2);

    // The 3 counts the letters of "end". Together they take four bytes, so that each mark has an
    // even length of 10.
    for (std::uint64_t i = 0; i < 300; ++i)
        marks.number (i, 2).number (i, 4).number (3, 1).text ("end");

    return files::Aiff { files::sine (300, 50.0), marks.data }.bytes();
}

std::string getFactoryInstrument (const char* name)
{
    juce::MemoryBlock bytes;
    // A file that cannot be read is noted as a failure and gives no bytes. The check for failures
    // in the loop then ends the test at its first case.
    EXPECT_TRUE (juce::File (juce::String::fromUTF8 (INSTRUMENT_FOLDER)).getChildFile (name + juce::String (".fennikinstrument")).loadFileAsData (bytes)) << name;
    return bytes.toString().toStdString();
}

/** Hands over a state, plays a chord and lets it go, as a host does. */
void play (AurikAudioProcessor& processor, const std::string& state)
{
    processor.setStateInformation (state.data(), (int) state.size());

    for (int block = 0; block < 12; ++block)
    {
        juce::AudioBuffer<float> sound (2, 1024);
        juce::MidiBuffer notes;

        for (int note : { 40, 60, 64, 67 })
            if (block % 6 == 0)
                notes.addEvent (block == 0 ? juce::MidiMessage::noteOn (1, note, 0.8f) : juce::MidiMessage::noteOff (1, note), note);

        processor.processBlock (sound, notes);

        for (int i = 0; i < sound.getNumSamples(); ++i)
            ASSERT_TRUE (std::abs (sound.getSample (0, i)) < 100.0f) << sound.getSample (0, i);
    }
}

std::string getMovement()
{
    AutomationLanes lanes;
    for (int beat = 0; beat < 8; ++beat)
        lanes.getLane (3)[beat] = 0.1f * (float) beat;

    return lanes.toString().toStdString();
}

} // namespace

TEST (HostileFiles, NeitherCrashNorHangNorTakeAllMemory)
{
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    AurikAudioProcessor processor;
    processor.prepareToPlay (48000.0, 1024);
    juce::Component window;
    GUIComponentBuilder builder (processor.getController(), window);
    const files::Folder folder;

    const auto write = [&] (const juce::String& name, const std::string& bytes) { return juce::File (folder.write (name.toStdString(), bytes)); };
    const auto loadSample = [&] (const char* name) {
        // The name is captured by value because the outer lambda has returned by the time the
        // reader runs. What the other captures refer to lives until the end of the test.
        return [&, name] (const std::string& bytes) {
            LoadError error = LoadError::none;
            Sample::freeUnused();
            const auto loaded = juce::SharedResourcePointer<MultiSampleManager>()->loadMultiSample (write (name, bytes), error);

            // A refused file gives a null pointer and passes. Otherwise every seventh key is
            // asked, 0 to 126, and a key without a sample is passed over.
            for (int key = 0; loaded != nullptr && key < 128; key += 7)
            {
                const Sample* const sample = loaded->getSample (key, 100);

                for (int channel = 0; sample != nullptr && channel < sample->getNumChannels(); ++channel)
                {
                    const float* const frames = sample->getReadPointer (channel);
                    // Goes through all frames between start and end, so a range that reaches
                    // beyond the data is really read and not just believed. NaN fails here as
                    // well.
                    ASSERT_TRUE (std::all_of (frames + sample->start, frames + sample->end, [&] (float frame) { return std::abs (frame * sample->gain) <= 16.0f; }));
                }
            }
        };
    };

    const FennikInstrumentDocument instrument;
    juce::MemoryOutputStream instrumentText, soundText;
    instrument.writeToStream (instrumentText);
    instrument.getChild (instrument.getNumChildren() - 1)->writeToStream (soundText);

    const std::string wav = files::Wav { { files::sine (300, 50.0) }, 48000, 60, 0, 10, 90 }.bytes();
    // Lies beside the files under test, because the exs and xml specimens refer to it by name.
    // While that reference survives the damage, there is a sample for them to find.
    write ("sine.wav", wav);
    folder.write ("Øst.wav", wav);
    const files::Exs exs { false, 60, -1, 25, 10, 90, "/Disk", "sine.wav", wav }, macExs { false, 60, -1, 25, 10, 90, "/Disk/\x8eté", "\xafst.wav", {} };

    Damage damage ((unsigned) getSetting ("FUZZ_SEED", 1));
    const auto playState = [&] (const std::string& bytes) { play (processor, bytes); };

    // An entry that names no harm gets inBytes. The specimens are built once, before the first
    // round.
    const struct
    {
        const char* kind;
        std::string bytes;
        std::function<void (const std::string&)> read;
        std::string (Damage::*harm) (std::string) = &Damage::inBytes;
    } cases[] = {
        { "instrument", getFactoryInstrument ("Cathedral Dust"), playState },
        { "values", getFactoryInstrument ("Cathedral Dust"), playState, &Damage::inValues },
        { "arpeggio", getFactoryInstrument ("Clockwork Garden"), playState, &Damage::inValues },
        { "sound", soundText.toString().toStdString(),
          [] (const std::string& bytes) {
              const juce::ReferenceCountedObjectPtr<InstrumentDocument> tree (new InstrumentDocument());
              auto stream = toStream (bytes);
              tree->createChildDocumentFromStream (tree.get(), stream);
          } },
        { "preset", instrumentText.toString().toStdString().substr (0, 3000),
          [&] (const std::string& bytes) { PresetLibrary::readPresetInfo (write ("a.fennikinstrument", bytes)); } },
        { "wav", wav, loadSample ("a.wav") },
        { "chunks of a wav", wav, loadSample ("a.wav"), &Damage::inChunks },
        { "aiff", getAiff(), loadSample ("a.aiff") },
        { "chunks of an aiff", getAiff(), loadSample ("a.aiff"), &Damage::inChunks },
        { "packed silence", files::packedSilence (60), loadSample ("a.wav") },
        { "chunks of packed silence", files::packedSilence (5), loadSample ("a.wav"), &Damage::inChunks },
        { "exs", exs.bytes(), loadSample ("a.exs") },
        { "exs in another encoding", macExs.bytes(), loadSample ("a.exs") },
        { "numbers of an exs", exs.bytes(), loadSample ("a.exs"), &Damage::inNumbers },
        { "sf2", getSharedZones(), loadSample ("a.sf2") },
        { "numbers of an sf2", getSharedZones(), loadSample ("a.sf2"), &Damage::inNumbers },
        { "xml", "<?xml version=\"1.0\"?><SampleSet><SampleProgram><Sample HighKey=\"60\" Path=\"sine.wav\" Pitch=\"50\"/><Sample HighKey=\"127\" "
                 "RelativePath=\"x/sine.wav\" FixedPitch=\"1\"/></SampleProgram></SampleSet>", loadSample ("a.xml") },
        { "pattern", getPattern(), [&] (const std::string& bytes) { ArpPattern::fromMidiFile ({ bytes.data(), bytes.size() }); } },
        { "movement", getMovement(), [] (const std::string& bytes) { AutomationLanes (toText (bytes)); } },
        { "definition",
          "<juce-ui><colours><colour name='a' argb='ff102030'/></colours><fonts><font name='f' size='12'/></fonts><frames><component "
          "bounds='0,0,90,90'><parameterslider bounds='1,1,20,20' index='Sound Pan'/><envelope stageCount='8' bounds='2,2,60,20' autoIndex='true' "
          "rate00='Sound Env 1 Rate 00'/><textbutton menu='true' index='Sound FX1 Type' font='f'/></component></frames></juce-ui>",
          [&] (const std::string& bytes) { builder.build (toText (bytes), {}); } },
    };

    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::seconds (getSetting ("FUZZ_SECONDS", 4));

    // At least 20 rounds, however slow the computer is, and then more until the time is up.
    for (int round = 0; round < 20 || Clock::now() < end; ++round)
    {
        runMessageLoop (20); // What was replaced goes.

        for (const auto& c : cases)
        {
            SCOPED_TRACE (c.kind + (" in round " + std::to_string (round)));
            // Starts from the intact specimen each time, so damage does not add up over the
            // rounds.
            const std::string bytes = (damage.*c.harm) (c.bytes);
            const auto start = Clock::now();
            // Counts the bytes in blocks that glibc has mapped separately, as it does for large
            // ones. The comparison after reading is about what is still held by then.
            const size_t memory = mallinfo2().hblkhd;
            c.read (bytes);

            ASSERT_LT (Clock::now() - start, std::chrono::seconds (20));
            ASSERT_LT (mallinfo2().hblkhd, memory + (size_t) 500e6);
            // An assertion within a reader leaves only that reader. This one ends the test at the
            // first file that did harm, with its kind and round in the trace.
            ASSERT_FALSE (HasFailure());
        }
    }
}

} // namespace fennik
