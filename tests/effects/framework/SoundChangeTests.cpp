#include "tests/host/Plugin.h"
#include "tests/host/RealtimeWatch.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <future>
#include <malloc.h>

using namespace host;

namespace
{

constexpr int second = 48000;

/** Two seconds of a held chord that repeat without a seam. */
Signal chord()
{
    Signal sum (2 * second);

    for (const auto hz : { 220.0, 277.0, 330.0, 440.5 })
        for (int partial = 1; partial < 9; ++partial)
        {
            const auto wave = sine (hz * partial, 0.04f / (float) (partial * partial), 2 * second);
            std::transform (sum.begin(), sum.end(), wave.begin(), sum.begin(), std::plus<>());
        }

    return sum;
}

/** The loudest 10 ms of any channel. */
double loudness (const Channels& channels)
{
    constexpr int length = 480;
    double loudest = 0.0;

    for (auto& channel : channels)
        for (int start = 0; start + length <= (int) channel.size(); start += length / 4)
            loudest = std::max (loudest, rms (slice (channel, start, length)));

    return toDb (loudest);
}

Signal burstAt (int position, int length)
{
    auto signal = silence (length);
    const auto burst = sine (1000.0, 0.5f, 480);
    std::copy (burst.begin(), burst.end(), signal.begin() + position);
    return signal;
}

/** A cosine at 55 Hz, which a tick stands out from. */
Signal bass (int length) { return sine (55.0, 0.9f, length, 48000.0, 1.5708); }

/** The loudest sample that is left when four differences have taken the lows away: at 55 Hz 3e-9, at 5 kHz a sixth. */
float tick (Signal signal)
{
    for (int order = 0; order < 4; ++order)
        for (size_t i = signal.size(); --i > 0;)
            signal[i] -= signal[i - 1];

    return peak (slice (signal, 4));
}

/** What happens to a plug-in at a sample. */
struct Event
{
    int position;
    std::function<void (Plugin&)> act;
};

std::function<void (Plugin&)> program (const char* name)
{
    return [name] (Plugin& plugin) { plugin.setProgram (name); };
}

std::function<void (Plugin&)> type (const char* parameter, const char* text)
{
    return [=] (Plugin& plugin) { EXPECT_TRUE (plugin.typeParameter (parameter, text)) << parameter; };
}

/** Plays a song from its beginning, with each event at the start of a block. */
Signal play (const char* name, const std::vector<Event>& events, const Signal& input, int block)
{
    Plugin plugin (name);
    plugin.transport.isPlaying = true;
    Signal output;

    for (size_t i = 0; i < events.size(); ++i)
    {
        events[i].act (plugin);
        const auto end = i + 1 < events.size() ? events[i + 1].position : (int) input.size();
        const auto part = plugin.process (stereo (slice (input, events[i].position, end - events[i].position)), block)[0];
        output.insert (output.end(), part.begin(), part.end());
    }

    return output;
}

/** Echoes every tenth of a second, which hardly get quieter. */
struct LongEchoes : Plugin
{
    LongEchoes() : Plugin ("Pellory")
    {
        for (auto& [parameter, text] : { std::pair { "Sync", "None" }, { "L Delay", "100" }, { "L Feedback", "99" }, { "Wet", "0" }, { "Dry", "-50" } })
            EXPECT_TRUE (typeParameter (parameter, text)) << parameter;
    }
};

} // namespace

TEST (SoundChange, IsNoLouderThanTheLouderOfBothSounds)
{
    struct Case
    {
        const char *plugin, *from, *to;
    };

    const Case cases[] {
        { "Quillon", "Infinite Repeat 4 Bar", "1_4 Alternating Pan" }, // a full loop meets a wet level that is 11 dB higher
        { "Pellory", "1_8 Note ", "Dual 1_8 Note " },
        { "Ostrand", "Ultra Dub", "1/4 Vocal Pingpong delay" },
        { "Carvash", "Factory Default", "Track Slammer" },
        { "Brastow", "Mastering", "Pumping" },
        { "Pavonne", "GTR Background PS", "Phasari PS" },
    };

    const auto music = chord();

    for (auto& [name, from, to] : cases)
    {
        Plugin plugin (name);
        plugin.transport.isPlaying = true;

        const auto playToTheEnd = [&]
        {
            for (int i = 0; i < 5; ++i)
                plugin.process (stereo (music));

            return loudness (plugin.process (stereo (music)));
        };

        plugin.setProgram (from);
        const auto before = playToTheEnd();
        plugin.process (stereo (slice (music, 0, 33333)));
        plugin.setProgram (to);
        const auto change = loudness (plugin.process (stereo (slice (music, 33333))));
        EXPECT_LT (change, std::max (before, playToTheEnd()) + 2.0) << name << ": " << from << " -> " << to;
    }
}

/** The old sound is the input itself. The new ones have that at -40 dB, and their first echo comes later than a third of a second. */
TEST (SoundChange, TakesNewNotesAwayFromTheOldSoundAtOnce)
{
    const auto passInput = [] (Plugin& plugin)
    {
        plugin.setProgram (1);
        EXPECT_TRUE (plugin.typeParameter ("Dry", "0") && plugin.typeParameter ("Wet", "-50"));
    };

    for (auto& [name, preset] : { std::pair { "Pellory", "1_4 Note Dotted" }, { "Ostrand", "1_2 Note Dotted Feedback" },
                                  { "Quillon", "Factory Default" } })
    {
        const auto output = play (name, { { 0, passInput }, { second, program (preset) } }, bass (2 * second), 512);
        EXPECT_NEAR (peak (slice (output, second / 2, second / 2)), 0.9f, 0.01f) << name;
        EXPECT_LT (peak (slice (output, second + 480, second / 3)), 0.02f) << name;
    }
}

/** Both presets have the input itself at -40 dB. */
TEST (SoundChange, LeavesNothingBehindWhenItIsCutShort)
{
    Plugin plugin ("Pellory");
    plugin.transport.isPlaying = true;
    ASSERT_TRUE (plugin.typeParameter ("Dry", "0"));
    plugin.process (stereo (bass (second)));
    plugin.setProgram ("1_4 Note Dotted");
    plugin.process (stereo (bass (480)));

    plugin.start();
    plugin.process (second);
    plugin.setProgram ("1_8 Note Dotted");
    EXPECT_LT (peak (plugin.process (stereo (bass (480)))[0]), 0.02f);
}

TEST (SoundChange, DoesNotTickUnderALoudBass)
{
    struct Case
    {
        const char* plugin;
        std::function<void (Plugin&)> before, change;
    };

    const Case cases[] {
        { "Carvash", program ("- 3 dB Limiting"), program ("For Classical Music") },
        { "Carvash", program ("0 dB Limiting"), type ("Input Gain", "20") },
        { "Carvash", type ("Input Gain", "20"), type ("Input Gain", "0") },
        { "Sorrith", program ("Always Rising"), program ("Frequency lil'monster") },
        { "Pavonne", program ("Oxynox PS"), program ("Drum Loop PS") },
    };

    for (auto& c : cases)
    {
        const auto output = play (c.plugin, { { 0, c.before }, { second, c.change } }, bass (2 * second), 512);
        const auto before = tick (slice (output, second / 2, 4800)), after = tick (slice (output, 2 * second - 4800));
        EXPECT_LT (tick (slice (output, second - 64, 4800)), 2.0f * std::max (before, after) + 1.0e-4f)
            << c.plugin << ", case " << &c - cases;
    }
}

/** A look at another preset and back, while the echoes from before still ring */
TEST (SoundChange, DoesNotTickOnTheWayBack)
{
    for (auto& [name, preset] : { std::pair { "Quillon", "1_8 Slow Pan" }, { "Ostrand", "1/2 Stereo Vocal" }, { "Pellory", "Dual 1_16 Slap" } })
        for (const auto pause : { 2400, 20000 })
        {
            const auto back = second + pause;
            const auto output = play (name, { { 0, program (preset) }, { second, program ("Factory Default") }, { back, program (preset) } },
                                      bass (2 * second), 512);
            EXPECT_LT (tick (slice (output, back - 64, 4800)), 1.0e-4f) << name << " " << pause;
        }
}

/** Nor when they are empty, as some hosts send them to hand over parameters. */
TEST (SoundChange, DoesNotDependOnTheBlocks)
{
    const auto sendNothing = [] (Plugin& plugin)
    {
        float nothing = 0.0f;
        float* channels[] { &nothing, &nothing };
        plugin.processBlock (channels, channels, 0);
    };

    for (auto& [name, first, then, last] : { std::array { "Drovan", "Funky Bass", "2 Bar D&B Build", "High Spheres" },
                                             { "Pavonne", "Extreme PS", "Pads PS", "Phasari PS" },
                                             { "Sorrith", "Dirty Filter", "Wah-Wah Filter", "Always Rising" },
                                             { "Pellory", "1_8 Note ", "Dual Resonating", "Dual 1_16 Slap" },
                                             { "Quillon", "1_8 Slow Pan", "Disco Filter", "1_4 Filter Pan" } })
    {
        const std::vector<Event> events { { 0, program (first) }, { 8192, program (then) }, { 16384, program (last) } };
        auto withEmptyBlocks = events;

        for (auto* event : { &withEmptyBlocks[1], &withEmptyBlocks[2] })
            event->act = [&, act = event->act] (Plugin& plugin) { sendNothing (plugin); act (plugin); sendNothing (plugin); };

        const auto expected = play (name, events, chord(), 64);
        EXPECT_LT (maxDifference (play (name, events, chord(), 4096), expected), 1.0e-4f) << name;
        EXPECT_LT (maxDifference (play (name, withEmptyBlocks, chord(), 64), expected), 1.0e-4f) << name;
    }
}

/** The first change of all, on whatever thread the host makes it. */
TEST (SoundChange, LetsOldEchoesRingOutAndNewOnesBegin)
{
    for (const auto launch : { std::launch::deferred, std::launch::async })
    {
        LongEchoes plugin;
        plugin.process (stereo (burstAt (0, 4800)));
        std::async (launch, [&] { plugin.setProgram (0); }).get(); // echoes after an eighth of a second at -10 dB

        const auto output = plugin.process (stereo (burstAt (2400, 3 * second)))[0];
        const auto peakAt = [&] (int position) { return peak (slice (output, position, 480)); };

        EXPECT_NEAR (peakAt (0), 0.5f, 0.02f);
        EXPECT_NEAR (peakAt (4800), 0.36f, 0.02f); // 99 % of it, with a tenth of the time gone
        EXPECT_NEAR (peakAt (2400 + second / 8), 0.158f, 0.01f);
        EXPECT_LT (peakAt (second + 4800), 0.005f);
    }
}

/** A project may hold a hundred delays, of which hardly one changes its presets. */
TEST (SoundChange, TakesMemoryForTwoSoundsFromTheFirstChangeOn)
{
    if (! RealtimeWatch::canSee())
        GTEST_SKIP() << "a sanitizer has a memory of its own";

    const auto getMegabytes = []
    {
        const auto info = mallinfo2();
        return (double) (info.uordblks + info.hblkhd) / 1.0e6;
    };

    // Ten seconds in stereo, five and 7.6
    for (const auto& [name, lines] : { std::pair { "Quillon", 3.84 }, { "Pellory", 1.92 }, { "Ostrand", 2.92 } })
    {
        Plugin plugin (name);
        plugin.setProgram (1);
        plugin.process (stereo (chord()));
        const auto atStart = getMegabytes();

        plugin.setProgram (2);
        plugin.process (stereo (chord()));
        const auto afterFirstChange = getMegabytes();

        plugin.setProgram (3);
        plugin.process (stereo (chord()));

        EXPECT_NEAR (afterFirstChange - atStart, lines, 0.4) << name;
        EXPECT_NEAR (getMegabytes(), afterFirstChange, 0.1) << name;
        EXPECT_EQ (plugin.audioFaults(), std::set<std::string>()) << name;
    }
}

TEST (SoundChange, IsNoneWhenASingleValueReturns)
{
    LongEchoes plugin;
    const auto state = plugin.chunk();
    plugin.typeParameter ("Wet", "-6");
    plugin.process (stereo (burstAt (0, 4800)));
    plugin.setChunk (state);

    const auto output = plugin.process (3 * second)[0];
    EXPECT_NEAR (peak (slice (output, 28 * 4800, 480)), 0.5f * std::pow (0.99f, 28.0f), 0.02f);
}
