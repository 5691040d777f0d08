#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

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

TEST (SoundChange, LetsOldEchoesRingOutAndNewOnesBegin)
{
    LongEchoes plugin;
    plugin.process (stereo (burstAt (0, 4800)));
    plugin.setProgram (0); // echoes after an eighth of a second at -10 dB

    const auto output = plugin.process (stereo (burstAt (2400, 3 * second)))[0];
    const auto peakAt = [&] (int position) { return peak (slice (output, position, 480)); };

    EXPECT_NEAR (peakAt (0), 0.5f, 0.02f);
    EXPECT_NEAR (peakAt (4800), 0.42f, 0.02f); // 99 % of it, with a twentieth of the time gone
    EXPECT_NEAR (peakAt (2400 + second / 8), 0.158f, 0.01f);
    EXPECT_LT (peakAt (2 * second + 4800), 0.005f);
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
