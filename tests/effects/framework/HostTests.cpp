// What a host relies on in every effect, tried on the simplest one.

#include "tests/host/CommaLocale.h"
#include "tests/host/Plugin.h"
#include "tests/host/RealtimeWatch.h"
#include "tests/host/ScopedFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace host;

namespace
{

/** Runs in a process of its own that ends with it, and returns what it wrote. */
std::vector<char> inAnotherProcess (const std::function<std::vector<char>()>& work)
{
    // The child sends its bytes through a pipe, and its exit code tells whether all of them were
    // written.
    int ends[2];
    EXPECT_EQ (pipe (ends), 0);

    if (const auto child = fork(); child == 0)
    {
        const auto bytes = work();
        const auto written = write (ends[1], bytes.data(), bytes.size());
        // _exit skips the exit handlers and the destructors of statics that the child has copied
        // from the test program and that are the parent's to run.
        _exit (written == (ssize_t) bytes.size() ? 0 : 1);
    }

    // As long as this end is open here, read() would wait for more instead of reporting the end.
    close (ends[1]);
    std::vector<char> result;
    char bytes[4096];

    // Reading comes before wait(): a pipe holds a limited amount, and a child with more to write
    // would never end while nobody reads.
    for (ssize_t count; (count = read (ends[0], bytes, sizeof (bytes))) > 0;)
        result.insert (result.end(), bytes, bytes + count);

    close (ends[0]);
    int status = -1;
    wait (&status);
    EXPECT_EQ (status, 0);
    return result;
}

/** How often any of this process's threads has gone to sleep. */
int countSleeps()
{
    int count = 0;

    for (const auto& thread : std::filesystem::directory_iterator ("/proc/self/task"))
    {
        std::ifstream status (thread.path() / "status");

        // The kernel lists the count in each thread's status. Comparing whole words leaves out
        // nonvoluntary_ctxt_switches, which counts threads that were interrupted and not those
        // that chose to wait.
        for (std::string word; status >> word;)
            if (word == "voluntary_ctxt_switches:" && status >> word)
                count += std::stoi (word);
    }

    return count;
}

} // namespace

// This test comes first: a process that has loaded a plug-in has threads, and isn't fit to be copied.
TEST (Host, AProjectComesBackInANewProcess)
{
    const auto chunk = inAnotherProcess ([]
    {
        Plugin plugin ("Zindle");
        plugin.setProgram ("AM Radio");
        // Typed after the program is chosen, so the chunk has to carry the program's name and also
        // a value of its own.
        plugin.typeParameter ("Wet", "-3.21");
        return plugin.chunk();
    });

    Plugin plugin ("Zindle");
    plugin.setChunk (chunk);
    EXPECT_EQ (plugin.programName(), "AM Radio");
    EXPECT_EQ (plugin.parameterText ("Wet"), "-3.21 dB");
    // Clip Level was never typed and comes with the program. Saving once more must give the same
    // bytes, so loading may neither lose nor add anything.
    EXPECT_EQ (plugin.parameterText ("Clip Level"), "-4.80 dB");
    EXPECT_EQ (plugin.chunk(), chunk);
}

TEST (Host, OneHostGetsOneProgram)
{
    // The test runs itself again under that host's name.
    const auto path = std::filesystem::temp_directory_path();

    // The copies started below have this variable set and mustn't start copies of their own.
    if (getenv ("EXPECTED_PROGRAMS") != nullptr)
        return;

    for (const auto& [name, expected] : { std::pair ("BitwigPluginHost", "one"), std::pair ("Bitwig-in-Ardour", "all"), std::pair ("Host", "all") })
    {
        // The process ID keeps test runs at the same time out of each other's folders.
        const auto copy = path / (std::to_string (getpid()) + "-dir") / name;
        std::filesystem::create_directories (copy.parent_path());
        std::filesystem::copy_file ("/proc/self/exe", copy, std::filesystem::copy_options::overwrite_existing);
        // The copy runs under its new file name and takes only the InThisHost tests; system()
        // returns 0 if they pass. The second name begins like the first, yet it is expected to get
        // all programs.
        const auto command = std::string ("EXPECTED_PROGRAMS=") + expected + " \"" + copy.string() + "\" --gtest_filter=InThisHost.*";
        EXPECT_EQ (system ((command + " >/dev/null").c_str()), 0) << name;
        std::filesystem::remove_all (copy.parent_path());
    }
}

TEST (InThisHost, ProgramsAreCounted)
{
    const auto* expected = getenv ("EXPECTED_PROGRAMS");
    // In a normal run the variable is missing, and the full list is expected.
    const auto isOne = expected != nullptr && std::string (expected) == "one";

    Plugin plugin ("Zindle");
    EXPECT_EQ (plugin.numPrograms() == 1, isOne);

    plugin.setProgram (3);
    // Where there is only one program, choosing number 3 must leave both the program number and
    // the sound alone.
    EXPECT_EQ (plugin.program(), isOne ? 0 : 3);
    EXPECT_TRUE (! isOne || plugin.parameterText ("Drive") == "+3.00 dB");
}

TEST (Host, SelectingAFactoryProgramSetsEveryParameter)
{
    Plugin plugin ("Zindle");
    // A value that the program has to overwrite: Dry must end at -22.49 dB.
    plugin.typeParameter ("Dry", "0");
    plugin.setProgram ("Breakdown vox");

    const std::pair<const char*, const char*> texts[] = { { "Enable", "1" }, { "Drive", "+4.49 dB" }, { "Resolution", "4 bit" }, { "Downsampling", "16 x" },
                                                          { "Clip Level", "+0.00 dB" }, { "Clip Mode", "0" }, { "Wet", "-8.37 dB" }, { "Dry", "-22.49 dB" } };

    for (const auto& [parameter, text] : texts)
        EXPECT_EQ (plugin.parameterText (parameter), text) << parameter;

    // Dry still has the -22.49 dB of the program before, which would stay if only the values named
    // in the preset were set.
    plugin.setProgram ("8-Bit Classic");
    EXPECT_EQ (plugin.parameterText ("Dry"), "-INF dB") << "what a preset doesn't name is the default";
}

TEST (Host, HostileChunksChangeNothing)
{
    Plugin plugin ("Zindle");
    plugin.typeParameter ("Drive", "12.5");
    const auto good = plugin.chunk();

    auto foreign = good;
    const char id[] = "Zindle";
    // id + 6 leaves out the terminating zero, so the name is found whatever byte follows it.
    const auto position = std::search (foreign.begin(), foreign.end(), id, id + 6);
    ASSERT_NE (position, foreign.end());
    *position = 'X';

    const std::vector<char> cut (good.begin(), good.end() - 20), hanging { 'a', 0, 0, 4, -1, -1, -1, 127, 0, 0, 0, 0, 0 };

    // All chunks go to the same plug-in, one after another, and after each the whole state is
    // compared with the good one byte for byte.
    for (const auto& chunk : { foreign, cut, hanging, std::vector<char> (1000, 'x'), std::vector<char> { 0 } })
    {
        plugin.setChunk (chunk);
        EXPECT_EQ (plugin.chunk(), good);
    }
}

TEST (Host, AStateIsSavedWithoutPropertiesThatNobodyKnows)
{
    Plugin plugin ("Zindle");
    auto damaged = plugin.chunk();
    // Both names have 12 letters, so the exchange moves nothing else in the chunk.
    const std::string known = "programDirty", unknown = "programFirty";
    const auto position = std::search (damaged.begin(), damaged.end(), known.begin(), known.end());
    ASSERT_NE (position, damaged.end());
    std::copy (unknown.begin(), unknown.end(), position);

    plugin.setChunk (damaged);
    const auto saved = plugin.chunk();
    EXPECT_EQ (std::search (saved.begin(), saved.end(), unknown.begin(), unknown.end()), saved.end());
}

TEST (Host, APipeInPlaceOfTheSettingsHoldsNobodyUp)
{
    const ScopedFolder config ("XDG_CONFIG_HOME", "settings-");
    std::filesystem::create_directories (config.path / "Corvane/Zindle");
    // Opening a pipe for reading normally waits until somebody opens it for writing, which nobody
    // does here. A plug-in that waited would hang the test, not fail it.
    ASSERT_EQ (mkfifo ((config.path / "Corvane/Zindle/Zindle.settings").c_str(), 0600), 0);

    Plugin plugin ("Zindle");
    plugin.setProgram ("AM Radio");
    EXPECT_EQ (plugin.programName(), "AM Radio");
}

TEST (Host, PresetsAreThereWhateverEncodingTheirFilesNamesHave)
{
    const ScopedFolder config ("XDG_CONFIG_HOME", "names-");
    // File names on Linux are plain bytes. None of these is valid UTF-8, so a name that is turned
    // into text and back may no longer lead to its file.
    const std::string names[] = { "Fl\xfbte \xe0 bec, tr\xe8s d\xe9tach\xe9", "Fl\x9ete \x88 bec", "\xd1\xea\xf0\xe8\xef\xea\xe0", "caf\xe9", "\xc0\xaf\xc0\xaf", "\xe2\x82" };

    for (const auto& name : names)
    {
        const auto folder = config.path / "Corvane/Plugin Presets/Zindle/user" / name;
        std::filesystem::create_directories (folder);
        // &name - names is the index: the third file holds the program "Number 2" with a Drive of
        // 2, shown as +2.00 dB. The program's name is plain ASCII, so it can be chosen whatever
        // becomes of the file's name.
        std::ofstream (folder / (name + ".preset")) << "<PROGRAM name=\"Number " << &name - names << "\"><PARAM id=\"drive\" value=\"" << &name - names << "\"/></PROGRAM>";
    }

    Plugin plugin ("Zindle");

    for (size_t i = 0; i < std::size (names); ++i)
    {
        plugin.setProgram ("Number " + std::to_string (i));
        EXPECT_EQ (plugin.parameterText ("Drive"), "+" + std::to_string (i) + ".00 dB");
    }
}

TEST (Host, SettingsThatAreNoneHoldNobodyUp)
{
    const ScopedFolder config ("XDG_CONFIG_HOME", "settings-");
    std::filesystem::create_directories (config.path / "Corvane/Zindle");

    for (auto* text : { "<PROPERTIES><?a?>b</PROPERTIES>", "<PROPERTIES <!--'-->>", "PROP\xff\xff\xff\x7f" })
    {
        // The temporary stream closes at the end of this statement, so the text is in the file
        // before the plug-in is made. Each text replaces the one before.
        std::ofstream (config.path / "Corvane/Zindle/Zindle.settings") << text;
        Plugin plugin ("Zindle");
        plugin.setProgram ("AM Radio");
        EXPECT_EQ (plugin.programName(), "AM Radio");
    }
}

TEST (Host, BlocksAfterTheStopAreSilent)
{
    Plugin plugin ("Zindle");
    const auto signal = stereo (sine (100.0, 0.5f, 1000));
    EXPECT_GT (peak (plugin.process (signal)[0]), 0.1f);

    // The value 0 stops the effect and 1 starts it again.
    plugin.call (vst2::effMainsChanged, 0, 0);
    EXPECT_EQ (peak (plugin.process (signal)[0]), 0.0f);

    plugin.call (vst2::effMainsChanged, 0, 1);
    EXPECT_GT (peak (plugin.process (signal)[0]), 0.1f);
}

TEST (Host, MonoTracksGetTheLeftSideWithoutItsStereoPhase)
{
    const auto process = [] (bool isMono, const char* stereoPhase)
    {
        Plugin plugin ("Sorrith");
        plugin.typeParameter ("Stereo Phase", stereoPhase);
        EXPECT_TRUE (! isMono || plugin.setSpeakers (vst2::kSpeakerArrMono, 1, vst2::kSpeakerArrMono, 1));
        return plugin.process (stereo (noise (0.5f, 48000)))[0];
    };

    const auto expected = process (false, "0");
    EXPECT_GT (peak (expected), 0.05f);
    EXPECT_EQ (process (true, "0"), expected);
    EXPECT_EQ (process (true, "180"), expected);
    // In stereo the phase does change the left side, which shows that the equal results above are
    // due to the mono layout.
    EXPECT_NE (process (false, "180"), expected);
}

TEST (Host, MonoTracksHearWhatGoesToEitherSide)
{
    struct Case
    {
        const char* effect;
        std::vector<std::pair<const char*, const char*>> settings;
    };

    const Case cases[] = {
        { "Pellory", { { "Sync", "None" }, { "L Delay", "100" }, { "R Delay", "150" }, { "Dry", "-10" } } },
        { "Quillon", { { "T1: Enable", "1" }, { "T1: Delay", "100" }, { "T1: Pan", "-1" }, { "T2: Enable", "1" }, { "T2: Delay", "150" }, { "T2: Pan", "1" } } },
        { "Ostrand", { { "Sync", "None" }, { "Delay", "150" }, { "L/R Trim", "1.3" } } },
    };

    for (const auto& [effect, settings] : cases)
    {
        // C++17 doesn't let a lambda capture structured bindings, so they get names of their own
        // here.
        const auto process = [&, name = effect, typed = settings] (bool isMono)
        {
            Plugin plugin (name);

            for (const auto& [parameter, text] : typed)
                EXPECT_TRUE (plugin.typeParameter (parameter, text)) << parameter;

            EXPECT_TRUE (! isMono || plugin.setSpeakers (vst2::kSpeakerArrMono, 1, vst2::kSpeakerArrMono, 1));
            // The burst of 1000 samples is short, and the run is long enough for the delays to
            // come out: 150 ms are 7200 samples at 48 kHz.
            return plugin.process (24000, stereo (noise (0.5f, 1000)));
        };

        const auto sides = process (false);
        auto expected = sides[0];

        for (size_t i = 0; i < expected.size(); ++i)
            expected[i] = 0.5f * (sides[0][i] + sides[1][i]);

        // If both sides were alike, the left one alone would equal their mean, and the next check
        // would prove nothing.
        EXPECT_GT (maxDifference (sides[0], sides[1]), 0.05f) << effect;
        EXPECT_LT (maxDifference (process (true)[0], expected), 1.0e-6f) << effect;
    }
}

TEST (Host, TheTextOfAnyValueCanBeAskedFor)
{
    Plugin plugin ("Sorrith");
    // Filled with #, so that the text ends only where the plug-in writes a zero.
    std::string text (100, '#');
    // Asks for the text of 0.75 without setting it: -180 + 0.75 * 360 = 90 degrees. The parameter
    // itself must stay at 0.
    plugin.call (vst2::effVendorSpecific, vst2::effGetParamDisplay, plugin.parameterIndex ("Sync Phase"), text.data(), 0.75f);
    EXPECT_STREQ (text.c_str(), "90.00 \xc2\xb0");
    EXPECT_EQ (plugin.parameterText ("Sync Phase"), "0.00 \xc2\xb0");
}

TEST (Host, NumbersKeepTheirPointWhereTheHostWritesCommas)
{
    if (! RealtimeWatch::canSee())
        GTEST_SKIP() << "with sanitizers, plug-ins share the host's C++ library";

    // Comes before the plug-in, so that it is made and used under this locale. Number reading that
    // follows the locale would stop at the point and make -3 of -3.21.
    const CommaLocale comma;
    Plugin plugin ("Zindle");
    plugin.typeParameter ("Wet", "-3.21");
    EXPECT_EQ (plugin.parameterText ("Wet"), "-3.21 dB");
}

TEST (Host, CallsMayComeFromAnyThreadWhileAudioRuns)
{
    Plugin plugin ("Zindle");
    plugin.start();
    std::atomic<bool> isDone { false };

    std::thread audio ([&]
    {
        while (! isDone)
            EXPECT_TRUE (isFinite (plugin.process (stereo (noise (1.0f, 512)))[0]));
    });

    std::vector<std::thread> callers;

    for (int caller = 0; caller < 4; ++caller)
        callers.emplace_back ([&plugin, caller]
        {
            for (int i = 0; i < 50; ++i)
            {
                // The callers overwrite each other's changes, so no particular state can be
                // expected. What is checked is that the audio stays finite and that names aren't
                // empty.
                plugin.setProgram ((i * 7 + caller) % plugin.numPrograms());
                plugin.setParameter (i % 8, (float) (i % 10) / 10.0f);
                plugin.setChunk (plugin.chunk());
                EXPECT_FALSE (plugin.programName (i % plugin.numPrograms()).empty());
                plugin.parameterText (i % 8);
            }
        });

    for (auto& caller : callers)
        caller.join();

    // Set only after the last caller has ended, so that audio runs through all the calls.
    isDone = true;
    audio.join();
}

TEST (Host, UnderstandsWhatPeopleType)
{
    const struct
    {
        const char *plugin, *parameter, *before, *typed, *after;
    } cases[] = {
        { "Tessaly", "Band 3 Frequency", "777", "2k", "2000.000 Hz" },
        { "Tessaly", "Band 3 Frequency", "777", "5 kHz", "5000.000 Hz" },
        { "Tessaly", "Band 3 Frequency", "777", "loud", "777.000 Hz" },
        { "Zindle", "Wet", "-3", "loud", "-3.00 dB" },
        { "Quillon", "T1: Delay", "7", "0.5 s", "500.000 ms" },
        { "Halvane", "Predelay", "7", "0,1 Sec", "100 ms" },
        { "Halvane", "Decay", "0.1", "0.5 s", "0.50" }, // no time, though some call it one
        { "Halvane", "Enable", "0", "on", "1" },
        { "Halvane", "Enable", "1", "off", "0" },
    };

    for (const auto& c : cases)
    {
        Plugin plugin (c.plugin);
        // This first value makes it visible when a text is refused: after "loud", 777 Hz must
        // still be there. Accepted text is converted to the parameter's unit, as 0.5 s becomes 500
        // ms.
        plugin.typeParameter (c.parameter, c.before);
        plugin.typeParameter (c.parameter, c.typed);
        EXPECT_EQ (plugin.parameterText (c.parameter), c.after) << c.typed;
    }
}

TEST (Host, AnIdleEffectLetsTheProcessorSleep)
{
    Plugin plugin ("Zindle");
    // Lets the start-up settle before the counting begins.
    std::this_thread::sleep_for (std::chrono::milliseconds (100));

    const auto before = countSleeps();
    std::this_thread::sleep_for (std::chrono::milliseconds (500));
    // All threads together may go to sleep fewer than 100 times in half a second. A single timer
    // of 1 ms would already come to about 500.
    EXPECT_LT (countSleeps(), before + 100);
}
