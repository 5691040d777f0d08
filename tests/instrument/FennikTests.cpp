// What a host and its user rely on, through the built plug-in.

#include "tests/host/CommaLocale.h"
#include "tests/host/Plugin.h"
#include "tests/host/RealtimeWatch.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <fstream>
#include <thread>

using namespace host;

namespace
{

// Both variables must be set when the program starts, since a path can't be made from the null
// pointer that getenv returns otherwise. They are read once, so a later change of the environment
// doesn't reach them.
const std::filesystem::path home = getenv ("HOME"), config = getenv ("XDG_CONFIG_HOME");

// A file that is missing reads as an empty text.
std::string readFile (const std::filesystem::path& path)
{
    std::ifstream file (path, std::ios::binary);
    return { std::istreambuf_iterator<char> (file), {} };
}

// Replaces a file that is already there. The stream ends with the statement, so the bytes are
// written before a plug-in that is made next looks for them.
void writeFile (const std::filesystem::path& path, const std::vector<char>& bytes)
{
    std::filesystem::create_directories (path.parent_path());
    std::ofstream (path, std::ios::binary).write (bytes.data(), (std::streamsize) bytes.size());
}

// Goes on behind each find, so finds don't overlap: "aa" is found twice in "aaaa". The part must
// not be empty, or the search would never move on.
size_t count (const std::string& text, const std::string& part)
{
    size_t result = 0;
    for (size_t position = 0; (position = text.find (part, position)) != text.npos; position += part.size())
        ++result;

    return result;
}

} // namespace

TEST (Fennik, TellsTheHostWhatItIs)
{
    Plugin plugin ("Fennik");
    EXPECT_EQ (plugin.uniqueCode(), "VNfk");
    EXPECT_EQ (plugin.effectName(), "Fennik");
    EXPECT_EQ (plugin.vendorName(), "Corvane");
    EXPECT_EQ (plugin.vendorVersion(), 165);
    EXPECT_EQ (plugin.category(), vst2::kPlugCategSynth);
    EXPECT_EQ (plugin.record().numParams, 40);
    EXPECT_EQ (plugin.record().numInputs, 0);
    EXPECT_EQ (plugin.record().numOutputs, 2);
    // The flag would let a host take the plug-in for silent once its input stops. The endless tail
    // in the next line says the same in another way.
    EXPECT_EQ (plugin.record().flags & vst2::effFlagsNoSoundInStop, 0);
    EXPECT_EQ (plugin.tailSamples(), std::numeric_limits<int>::max());
    EXPECT_EQ (plugin.numPrograms(), 1);
    EXPECT_EQ (plugin.programName(), "Default Instrument");

    EXPECT_EQ (plugin.parameterName (0), "Automation 1");
    EXPECT_EQ (plugin.parameterName (37), "Master Volume");
    EXPECT_EQ (plugin.parameterText ("Master Volume"), "-7.53");
    EXPECT_EQ (plugin.parameterLabel (37), "dB");
}

TEST (Fennik, AProjectComesBackWhateverTheHostsLocaleAndHoweverShortTheSession)
{
    // Has to live through the whole test: under it a number could be written as 0,3 and read back
    // as 0.
    const CommaLocale comma;
    Plugin saved ("Fennik"), restored ("Fennik");
    saved.setParameter ("Master Volume", 0.3f);
    saved.setParameter (12, 0.123456789f);
    std::string name = "Klang \xc3\xa9";
    saved.call (vst2::effSetProgramName, 0, 0, name.data());

    const auto chunk = saved.chunk();
    // Only the restored plug-in has this value, so the chunk has to replace what it finds and not
    // just add to it.
    restored.setParameter (13, 1.0f);
    restored.setChunk (chunk);

    // Compared before any audio has run, as in a session that is closed at once, and again below
    // after 2000 samples.
    EXPECT_EQ (restored.chunk(), chunk);
    EXPECT_EQ (restored.programName(), name);
    for (int i = 0; i < 40; ++i)
        EXPECT_EQ (restored.parameter (i), saved.parameter (i)) << i;

    restored.process (2000);
    EXPECT_EQ (restored.chunk(), chunk);
}

// One plug-in takes all the bad chunks in turn, and its state is compared after each. A chunk that
// got halfway would show in its own turn.
TEST (Fennik, ChunksThatAreNoWholeInstrumentChangeNothing)
{
    Plugin plugin ("Fennik");
    plugin.setParameter (5, 0.5f);
    const auto good = plugin.chunk();
    const std::string text (good.begin(), good.end());

    auto renamed = good;
    // The new word is as long as the old one, so the text stays well formed and only a name in it
    // is unknown.
    std::copy_n ("Instrumenz", 10, renamed.begin() + (long) text.find ("Instrument"));

    auto withDoctype = text;
    // An entity that contains itself twice, which a parser that expands it without a limit would
    // never finish.
    withDoctype.insert (text.find ("<Instrument"), "<!DOCTYPE a [<!ENTITY a \"&a;&a;\">]>");

    // Six bytes are missing at the end, so the text breaks off although nearly all of its values
    // are there.
    const std::vector<char> cut (good.begin(), good.end() - 6), hostile (withDoctype.begin(), withDoctype.end());
    for (const auto& chunk : { cut, renamed, hostile, std::vector<char> (100000, '<'), std::vector<char> { 0 } })
    {
        plugin.setChunk (chunk);
        EXPECT_EQ (plugin.chunk(), good);
    }
}

TEST (Fennik, OpensWithTheUsersDefaultInstrument)
{
    const auto path = home / "Corvane/Fennik/Instruments/Default.fennikinstrument";
    std::vector<char> chunk;
    {
        Plugin plugin ("Fennik");
        plugin.setParameter (1, 0.75f);
        chunk = plugin.chunk();
    }

    writeFile (path, chunk);
    EXPECT_EQ (Plugin ("Fennik").parameter (1), 0.75f);

    // The first 5000 bytes only. The value of 0.75 must not come back from them, not even if it
    // was among them.
    writeFile (path, { chunk.begin(), chunk.begin() + 5000 });
    Plugin plugin ("Fennik");
    EXPECT_EQ (plugin.parameter (1), 0.0f) << "a damaged one is passed over";
    EXPECT_EQ (plugin.programName(), "Default Instrument");
    // Every plug-in made after this would open with the file otherwise. The checks above are
    // EXPECT and not ASSERT, so a failure doesn't skip this line.
    std::filesystem::remove (path);
}

TEST (Fennik, PlaysOnUntilTheNextInstrumentStartsAndChangesWithoutAClick)
{
    Plugin plugin ("Fennik"); // sounds as a sine
    const auto chunk = plugin.chunk();
    plugin.queueNote (0, 96000, 48);
    const Channels before = plugin.process (24000);
    // The note lasts 96000 samples and is still held here, so the old sound is cut off in the
    // middle.
    plugin.setChunk (chunk);
    const Channels after = plugin.process (4800);

    const auto& old = before[0];
    const float peak = *std::max_element (old.end() - 4800, old.end());
    ASSERT_GT (peak, 0.01f);

    // Begins with the last sample from before the change, so the step across the border is
    // measured too.
    float last = old.back(), highestStep = 0.0f;
    for (float sample : after[0])
    {
        highestStep = std::max (highestStep, std::abs (sample - last));
        last = sample;
    }

    EXPECT_LT (highestStep, 0.05f * peak) << "the sine's own steps are 0.017 of its peak";
    EXPECT_LT (std::abs (last), 0.001f * peak) << "the new instrument waits for its first note";
}

// Loading its own chunk is enough to count as a new instrument.
TEST (Fennik, AnotherInstrumentMakesTheHostReadNamesButNotSetUpItsAudioAnew)
{
    Plugin plugin ("Fennik");
    plugin.start();
    plugin.setChunk (plugin.chunk());

    const auto isTold = [&] (int opcode)
    {
        const auto calls = plugin.hostCalls();
        return std::any_of (calls.begin(), calls.end(), [&] (auto& call) { return call.opcode == opcode; });
    };

    // The call may come a little later and from another thread, so there are up to two seconds for
    // it.
    for (int i = 0; i < 200 && ! isTold (vst2::audioMasterUpdateDisplay); ++i)
        std::this_thread::sleep_for (std::chrono::milliseconds (10));

    // Gives the unwanted call time to arrive too, if it should follow the wanted one.
    std::this_thread::sleep_for (std::chrono::milliseconds (20));
    EXPECT_TRUE (isTold (vst2::audioMasterUpdateDisplay));
    EXPECT_FALSE (isTold (vst2::audioMasterIOChanged));
}

TEST (Fennik, ManyInstancesTakeLittleMemoryAndShareTheLog)
{
    const auto getMegabytes = []
    {
        long all = 0, resident = 0;
        // The second number is the memory in use, counted in pages, which are taken to be 4096
        // bytes long.
        std::ifstream ("/proc/self/statm") >> all >> resident;
        return (double) resident * 4096.0 / 1e6;
    };

    const auto memoryBefore = getMegabytes();
    // Old logs would spoil the count of 20 headings below.
    std::filesystem::remove_all (config / "Corvane");
    std::vector<std::unique_ptr<Plugin>> plugins;
    // All of them are kept alive, so they hold their memory and write to one log at the same time.
    for (int i = 0; i < 20; ++i)
        plugins.push_back (std::make_unique<Plugin> ("Fennik"));

    // Sanitizers take memory of their own.
    EXPECT_LT ((getMegabytes() - memoryBefore) / 20, RealtimeWatch::canSee() ? 30.0 : 100.0);

    const std::string log = readFile (config / "Corvane/Fennik.log");
    EXPECT_EQ (count (log, "Fennik 1.6.5 64-bit\r\nLog started: "), 20u);
    // That leaves 250 bytes for each instance, little more than its heading.
    EXPECT_LT (log.size(), 5000u);
}

TEST (Fennik, CallsMayComeFromAnyThreadWhileAudioRuns)
{
    Plugin plugin ("Fennik");
    plugin.start();
    std::atomic<bool> isDone { false };
    std::thread audio ([&] {
        // The audio runs without a pause until the callers are done, so every call of theirs meets
        // it.
        while (! isDone)
            EXPECT_TRUE (isFinite (plugin.process (512)[0]));
    });

    std::vector<std::thread> callers;
    // The number is captured by value, as the loop changes it while the threads already run.
    for (int caller = 0; caller < 4; ++caller)
        callers.emplace_back ([&plugin, caller] {
            for (int i = 0; i < 50; ++i)
            {
                // The callers are one parameter apart, so they write to neighbours at the same
                // time and to the same ones shortly after each other.
                plugin.setParameter ((i + caller) % 40, (float) (i % 10) / 10.0f);
                plugin.parameterText (i % 40);
                EXPECT_FALSE (plugin.parameterName (i % 40).empty());
                EXPECT_FALSE (plugin.programName().empty());
                // Puts the whole instrument in anew, 200 times over all callers, while others read
                // names from it.
                plugin.setChunk (plugin.chunk());
            }
        });

    for (auto& caller : callers)
        caller.join();

    // Only after the callers have finished, or the last of their calls would meet no audio. Both
    // kinds of thread must be joined before they are destroyed, which would end the program
    // otherwise.
    isDone = true;
    audio.join();
}
