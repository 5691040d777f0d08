// Files of strangers that mean harm, in a project that plays them: the host must hardly notice.

#include "PackedSilence.h"
#include "PlayedInstrument.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstring>
#include <ctime>
#include <sys/stat.h>
#include <thread>

using namespace fennik;
using files::Words;

namespace
{

/** The most memory that this process has taken since it was last asked, in megabytes. */
size_t takeLargestMemory()
{
    // VmHWM is the peak of resident memory in kilobytes. Reading word by word finds the label
    // wherever it stands.
    std::ifstream status ("/proc/self/status");
    size_t kilobytes = 0;

    for (std::string word; status >> word;)
        if (word == "VmHWM:")
            status >> kilobytes;

    // Writing 5 makes the kernel lower the peak to the present use. A test therefore asks once
    // before the work, to begin afresh, and once after it.
    std::ofstream ("/proc/self/clear_refs") << 5;
    return kilobytes / 1024;
}

// By the clock on the wall, so that waiting counts as well, as on a pipe that nobody writes to.
double measureSeconds (const std::function<void()>& function)
{
    const auto start = std::chrono::steady_clock::now();
    function();
    return std::chrono::duration<double> (std::chrono::steady_clock::now() - start).count();
}

/** Of the processors' time, which other programs don't lengthen */
double measureWork (const std::function<void()>& function)
{
    // clock() adds up the work of all threads of the process, so what a load hands to other
    // threads counts too, while sleeping doesn't.
    const auto start = std::clock();
    function();
    return (double) (std::clock() - start) / CLOCKS_PER_SEC;
}

// Overwrites bytes in a copy and keeps its length, provided that the new bytes end within the
// file.
std::string withBytes (std::string file, size_t place, const std::string& bytes) { return file.replace (place, bytes.size(), bytes); }

// One channel of 32-bit floats (format 3) at 48 kHz, which can carry values far beyond full scale.
std::string floatWav (const std::vector<float>& samples)
{
    files::Bytes audio;
    const auto format = files::Bytes().number (3, 2).number (1, 2).number (48000, 4).number (4 * 48000, 4).number (4, 2).number (32, 2).data;

    for (const float sample : samples)
    {
        std::uint32_t bits = 0;
        std::memcpy (&bits, &sample, 4);
        audio.number (bits, 4);
    }

    return files::Bytes().chunk ("RIFF", files::Bytes().text ("WAVE").chunk ("fmt ", format).chunk ("data", audio.data).data).data;
}

// The zones share one sample of a million values, but each starts one value later than the one
// before, so that no two are alike. A copy for each would take nearly 16 billion values. Zone 300
// answers to key 44 (300 % 128) at velocity 3 (1 + 300 / 128).
std::string overlappingZones()
{
    // A range keeps its lowest value in the low byte and its highest in the high byte, so n * 257
    // means n alone: 44 * 257 is 0x2c2c.
    constexpr int sampleID = 53, startOffset = 0, keyRange = 43, velocityRange = 44;
    files::SoundFont bank;
    bank.samples = { { files::sine (1000000, 100.0) } };

    // Each plays on one key at one velocity, so that all can be heard.
    for (int i = 0; i < 16000; ++i)
        bank.zones.push_back ({ { keyRange, (i % 128) * 257 }, { velocityRange, (1 + i / 128) * 257 }, { startOffset, i }, { sampleID, 0 } });

    return bank.bytes();
}

/** A SoundFont in which every second zone, of so many, takes all of the 65535 settings there are. */
std::string endlessLists (int numPresetZones, int numInstrumentZones)
{
    constexpr int instrument = 41, fineTune = 52, sampleID = 53, numSettings = 65535;
    const auto repeat = [] (int count, auto&& add) { files::Bytes b; for (int i = 0; i < count; ++i) add (b, i); return b.data; };
    // Each record says where a zone's settings begin, and the next record ends them, hence one
    // record more than zones. The starts alternate: zone 0 spans all settings, zone 1 runs from
    // 65535 back to 0, zone 2 spans all again. With 65535 zones, 32768 of them are full, which
    // makes some two billion settings.
    const auto makeZones = [&] (int count) { return repeat (count + 1, [] (auto& b, int i) { b.number (i % 2 * numSettings, 2).zeros (2); }); };
    const auto makeSettings = [&] (int usual, int last)
    {
        // The setting that refers to an instrument or a sample has to end a zone's list, so it
        // stands at index 65534, the last of a full zone, and again in the closing record.
        return repeat (numSettings + 1, [=] (auto& b, int i) { b.number ((std::uint64_t) (i < numSettings - 1 ? usual : last), 2).zeros (2); });
    };

    files::Bytes sample, lists;
    sample.zeros (20).number (0, 4).number (20000, 4).zeros (8).number (48000, 4).number (60, 1).zeros (3).number (1, 2).zeros (46);
    // 200 presets and a closing record. Their first zones alternate between 0 and numPresetZones,
    // so every second preset has all the zones.
    lists.text ("pdta").chunk ("phdr", repeat (201, [&] (auto& b, int i) { b.text ("P", 24).number (i % 2 * numPresetZones, 2).zeros (12); }));
    lists.chunk ("pbag", makeZones (numPresetZones)).chunk ("pgen", makeSettings (fineTune, instrument));
    // Two records of 22 bytes: the only instrument starts at zone 0, and the start in the closing
    // record gives the number of its zones.
    lists.chunk ("inst", files::Bytes().zeros (42).number ((std::uint64_t) numInstrumentZones, 2).data);
    lists.chunk ("ibag", makeZones (numInstrumentZones)).chunk ("igen", makeSettings (sampleID, sampleID)).chunk ("shdr", sample.data);

    const auto audio = files::Bytes().text ("sdta").chunk ("smpl", files::Bytes().words (files::sine (20000, 100.0)).data).data;
    return files::Bytes().chunk ("RIFF", files::Bytes().text ("sfbk").chunk ("LIST", audio).chunk ("LIST", lists.data).data).data;
}

/** 256 codebooks of four million entries each, in two kilobytes */
std::string hugeCodebooks()
{
    oggpack_buffer bits;
    oggpack_writeinit (&bits);

    // A Vorbis setup packet starts with its type, 5, the name, and the number of codebooks less
    // one.
    for (const char c : std::string ("\x05vorbis\xff"))
        oggpack_write (&bits, (unsigned char) c, 8);

    for (int book = 0; book < 256; ++book)
    {
        constexpr unsigned long entries = 1 << 22;
        oggpack_write (&bits, 0x564342, 24);
        oggpack_write (&bits, 1, 16);
        oggpack_write (&bits, entries, 24);
        // The lengths come in order from 22 bits (21 + 1), and a single run gives this length to
        // all 4194304 entries. They fill the code tree exactly, as that is 2 to the power of 22,
        // so each book is valid although it takes just 97 bits.
        oggpack_write (&bits, 1, 1);
        oggpack_write (&bits, 21, 5);
        oggpack_write (&bits, entries, 23);
        oggpack_write (&bits, 0, 4);
    }

    // Copied before the buffer is cleared, since the bytes belong to it.
    const std::string setup (reinterpret_cast<char*> (oggpack_get_buffer (&bits)), (size_t) oggpack_bytes (&bits));
    oggpack_writeclear (&bits);
    return files::packedSilence (1, setup);
}

// Each program has one sample of its own name. The attributes are put in as they are, so they need
// a space in front.
std::string missingSamples (const std::string& attributes = {})
{
    std::string set = "<?xml version=\"1.0\"?><SampleSet>";

    for (int i = 0; i < 10000; ++i)
        set += "<SampleProgram><Sample HighKey=\"127\" Path=\"/gone/" + std::to_string (i) + ".wav\"" + attributes + "/></SampleProgram>";

    return set + "</SampleSet>";
}

std::string emptyLayers()
{
    std::string instrument = "<?xml version=\"1.0\"?><Instrument>";

    for (int i = 0; i < 4093; ++i)
        instrument += "<Sound/>";

    return instrument + "</Instrument>";
}

} // namespace

TEST (HarmfulFiles, AProjectPlaysOnWithWhateverItsSamplesAre)
{
    const auto tone = files::sine (20000, 100.0);
    const auto wav = files::Wav { { tone } }.bytes();
    // Announces 65535 marks but holds the data of one, at position 5 and with an empty name.
    const auto oneMark = files::Bytes (true).number (65535, 2).number (1, 2).number (5, 4).number (0, 2).data;

    std::vector<float> flipped (20000, 0.25f);
    flipped[5000] = 5e36f;

    // Bytes 22 and 23 of the WAV file hold the number of channels, lowest byte first: 01 20 makes
    // 8193. An hour of stereo at 44.1 kHz would take 1.27 GB as floats, against the 300 MB allowed
    // below.
    const struct
    {
        const char* name;
        std::string bytes;
        // Whether the note must sound after loading. Where this is false, it must stay silent.
        bool isHeard;
    } cases[] = {
        { "channels.wav", withBytes (wav, 22, "\x01\x20"), false },
        { "order.aiff", files::Aiff { tone, {}, true }.bytes(), true },
        { "marks.aiff", files::Aiff { Words (4000, 9000), oneMark }.bytes(), true },
        { "hour.wav", files::packedSilence (3600), false },
        { "hours.wav", files::packedSilence (36000), false },
        { "codebooks.wav", hugeCodebooks(), false },
        { "zones.sf2", overlappingZones(), true },
        { "presets.sf2", endlessLists (65535, 1), true },
        { "regions.sf2", endlessLists (1, 65535), true },
        { "loud.wav", floatWav (flipped), true },
        { "missing.xml", missingSamples(), false },
        { "drums.xml", missingSamples (" FixedPitch=\"1\""), false },
        { "layers.fennikinstrument", emptyLayers(), true },
    };

    const files::Folder folder;
    PlayedInstrument fennik;

    // One instance takes all cases in turn, so each also has to replace what the one before left.
    for (const auto& c : cases)
    {
        SCOPED_TRACE (c.name);
        fennik.sound().setPlainValue (SoundParameter::osc1Type, 0);
        fennik.sound().setStringValueNoUndo (SoundParameter::oscSamplePath (0), juce::String (folder.write (c.name, c.bytes)));

        const auto memory = takeLargestMemory();
        const auto work = measureWork ([&]
        {
            // An instrument file comes in as the project itself, the others by the path set above.
            if (juce::String (c.name).endsWith (".fennikinstrument"))
                fennik.plugin.setChunk ({ c.bytes.begin(), c.bytes.end() });
            else
                fennik.load();

            fennik.plugin.chunk(); // A host may save at any moment.
        });
        const auto taken = takeLargestMemory();

        fennik.plugin.queueNote (0, 20000, 60);
        const auto sound = fennik.plugin.process (24000);
        // The limits on work and memory cover loading and saving together, but not the playing
        // after them.
        EXPECT_LT (work, 2.0);
        EXPECT_LT (taken, memory + 300);
        EXPECT_LT (host::peak (sound[0]), 2.0f);
        EXPECT_EQ (host::peak (sound[0]) > 0.01f, c.isHeard);
    }
}

TEST (HarmfulFiles, PackedSamplesTakeTheMemoryOfTheirSoundAndLittleMoreForAllTheirSilence)
{
    const files::Folder folder;
    PlayedInstrument fennik;
    // Loaded once beforehand, so that what the instance itself needs is already in the first
    // figure.
    fennik.load();

    std::string set = "<?xml version=\"1.0\"?><SampleSet><SampleProgram>";

    for (int key = 0; key < 128; ++key)
    {
        const auto number = std::to_string (key);
        set += "<Sample HighKey=\"" + number + "\" Path=\"" + folder.write (number + ".wav", files::packedSilence (0.2)) + "\"/>";
    }

    const auto path = folder.write ("set.xml", set + "</SampleProgram></SampleSet>");
    fennik.sound().setStringValueNoUndo (SoundParameter::oscSamplePath (0), juce::String (path));
    auto memory = takeLargestMemory();
    fennik.load();
    EXPECT_LT (takeLargestMemory(), memory + 30); // The sound takes 9 MB.

    while (fennik.document->getNumChildrenOfType (DocumentType::sound) < 5)
        fennik.document->createChild (DocumentType::sound, -1, false);

    // Twenty files of ten minutes would take more than 4 GB as floats. They are written before the
    // memory is asked for, so that packing them doesn't count.
    for (int part = 0; part < 5; ++part)
        for (int source = 0; source < 4; ++source)
        {
            const auto silence = folder.write (std::to_string (part) + std::to_string (source) + ".wav", files::packedSilence (600));
            fennik.sound (part).setStringValueNoUndo (SoundParameter::oscSamplePath (source), juce::String (silence));
        }

    memory = takeLargestMemory();
    fennik.load();
    EXPECT_LT (takeLargestMemory(), memory + 600); // Each would be 212 MB.
}

/** The user's folders of this test alone */
class HarmfulLibrary : public testing::Test
{
protected:
    // Runs after each test, even one that an ASSERT ended early. remove_all doesn't follow links,
    // so of a link to the root just the link goes. HOME must be set to a folder meant for tests,
    // as all that lies in this one is lost.
    ~HarmfulLibrary() override { std::filesystem::remove_all (folder); }

    void write (const std::string& name, const std::string& bytes = {}) const
    {
        std::filesystem::create_directories ((folder / name).parent_path());
        std::ofstream (folder / name, std::ios::binary) << bytes;
    }

    const std::filesystem::path folder = std::filesystem::path (getenv ("HOME")) / "Corvane/Fennik";
};

TEST_F (HarmfulLibrary, HoldsNobodyUpWhoRemovesFennik)
{
    juce::MemoryOutputStream stream;
    FennikInstrumentDocument instrument;
    instrument.setStringValueNoUndo (InstrumentParameter::comment, "[comment]");
    instrument.writeToStream (stream);
    // The mark is exchanged after writing, so that the ampersands reach the file raw and not as
    // the escapes that XML demands.
    write ("Instruments/And.fennikinstrument", stream.toString().replace ("[comment]", juce::String::repeatedString ("&", 4000000)).toStdString());
    // Opening a pipe to read waits until someone opens it to write, which nobody does here.
    ASSERT_EQ (mkfifo ((folder / "Instruments/Pipe.fennikinstrument").c_str(), 0600), 0);
    ASSERT_EQ (mkfifo ((folder / "Instruments/Default.fennikinstrument").c_str(), 0600), 0);

    EXPECT_LT (measureSeconds ([]
    {
        // Destroyed at the closing brace, within the measured time, so a thread that it had to
        // wait for would show.
        const host::Plugin fennik ("Fennik");
        std::this_thread::sleep_for (std::chrono::milliseconds (200)); // by now it reads the library
    }), 2.0);
}

TEST_F (HarmfulLibrary, IsSearchedOnceForAllSamplesThatAProjectMisses)
{
    for (int i = 0; i < 20000; ++i)
        write ("Samples/" + std::to_string (i / 500) + "/" + std::to_string (i) + ".wav");

    write ("Samples/7/moved.wav", files::Wav { { files::sine (20000, 100.0) } }.bytes());
    // A search that followed this link would walk through the whole disk.
    std::filesystem::create_directory_symlink ("/", folder / "Samples/disk");

    PlayedInstrument fennik;
    while (fennik.document->getNumChildrenOfType (DocumentType::sound) < 8)
        fennik.document->createChild (DocumentType::sound, -1, false);

    // The names all differ, so a search for each would go through the 20000 files 32 times.
    for (int part = 0; part < 8; ++part)
        for (int source = 0; source < 4; ++source)
            fennik.sound (part).setStringValueNoUndo (SoundParameter::oscSamplePath (source), "/gone/" + juce::String (4 * part + source) + "-lost.wav");

    // Half a million characters that come to no more than /moved.wav once the steps back are
    // resolved.
    fennik.sound (7).setStringValueNoUndo (SoundParameter::oscSamplePath (0), "/" + juce::String::repeatedString ("a/../", 100000) + "moved.wav");
    fennik.sound().setPlainValue (SoundParameter::osc1Type, 0);
    fennik.sound().setStringValueNoUndo (SoundParameter::oscSamplePath (0), "/gone/moved.wav");

    EXPECT_LT (measureWork ([&] { fennik.load(); }), 1.0);
    fennik.plugin.queueNote (0, 20000, 60);
    // The path set leads to /gone, so a sound shows that the library's file was found by its name.
    EXPECT_GT (host::peak (fennik.plugin.process (24000)[0]), 0.01f);
}

TEST_F (HarmfulLibrary, PlaysWhateverEncodingItsNamesHave)
{
    juce::MemoryOutputStream instrument;
    FennikInstrumentDocument().writeToStream (instrument);

    const auto wav = files::Wav { { files::sine (20000, 100.0) } }.bytes();
    PlayedInstrument fennik;
    fennik.sound().setPlainValue (SoundParameter::osc1Type, 0);

    // None of these names is valid UTF-8.
    for (const std::string name : { "Fl\xfbte \xe0 bec, tr\xe8s d\xe9tach\xe9", "Fl\x9ete \x88 bec", "\xd1\xea\xf0\xe8\xef\xea\xe0", "\xf3\xcb\xd2\xc9\xd0\xcb\xc1", "caf\xe9",
                                    "\xc0\xaf\xc0\xaf", "\xe2\x82" })
    {
        const auto path = "Samples/" + name + "/" + name + ".wav";
        write (path, wav);
        write ("Instruments/" + name + ".fennikinstrument", instrument.toString().toStdString());

        fennik.sound().setStringValueNoUndo (SoundParameter::oscSamplePath (0), juce::String ((folder / path).string()));
        fennik.load();
        // This instance gets nothing but the saved project, so the path must survive saving as
        // well as loading.
        host::Plugin restored ("Fennik");
        restored.setChunk (fennik.plugin.chunk());
        restored.queueNote (0, 20000, 60);
        EXPECT_GT (host::peak (restored.process (24000)[0]), 0.01f) << name;
    }
}

TEST (HarmfulMidi, LongMessagesLeaveTheNotesBesideThem)
{
    host::Plugin fennik ("Fennik");

    // The sizes pass 65535, the most that 16 bits can hold, so a size kept in 16 bits would wrap
    // on the way.
    for (int size = 65528; size <= 65540; ++size)
    {
        std::vector<unsigned char> message ((size_t) size, 1);
        message.front() = 0xf0;
        message.back() = 0xf7;
        fennik.queueMidi (0, message);
        fennik.queueNote (0, 300, 60);
        fennik.queueMidi (400, message);
        EXPECT_GT (host::peak (fennik.process (512)[0]), 0.001f) << size;
    }
}
