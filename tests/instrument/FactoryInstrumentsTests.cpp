// What musicians hear first: every instrument that comes with the plug-in.

#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

using namespace host;

namespace
{

std::vector<std::filesystem::path> findInstruments()
{
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator (INSTRUMENT_FOLDER))
        if (entry.path().extension() == ".fennikinstrument")
            files.push_back (entry.path());

    return files;
}

float getPeak (const Channels& sound)
{
    float peak = 0.0f;
    for (const auto& channel : sound)
        for (float sample : channel)
            peak = std::max (peak, std::isfinite (sample) ? std::abs (sample) : 1.0e9f);

    return peak;
}

void load (Plugin& plugin, const std::filesystem::path& path)
{
    std::ifstream file (path, std::ios::binary);
    plugin.setChunk ({ std::istreambuf_iterator<char> (file), {} });
}

} // namespace

TEST (FactoryInstruments, SoundEndAndHaveMacros)
{
    const auto files = findInstruments();
    ASSERT_GE (files.size(), 30u);

    for (const auto& path : files)
    {
        Plugin plugin ("Fennik");
        load (plugin, path);

        constexpr int second = 48000;
        for (int note : { 48, 55, 64 })
            plugin.queueNote (0, 2 * second, note);

        const float peak = getPeak (plugin.process (3 * second));
        EXPECT_GT (peak, 0.08f) << path.stem();
        EXPECT_LT (peak, 0.9f) << path.stem();

        plugin.process (20 * second);
        EXPECT_LT (getPeak (plugin.process (second)), 1.0e-3f) << path.stem() << " goes on after its notes";

        plugin.setParameter ("Arp Active", 1.0f);
        plugin.setParameter ("Arp Latch", 1.0f);
        plugin.queueNote (0, second, 60);
        plugin.process (20 * second);
        EXPECT_GT (getPeak (plugin.process (second)), 1.0e-2f) << path.stem() << " can't be latched";

        for (int macro = 0; macro < 3; ++macro)
            EXPECT_NE (plugin.parameterName (macro).substr (0, 10), "Automation") << path.stem();
    }
}

TEST (FactoryInstruments, AreBouncedAsTheyPlay)
{
    for (const auto& path : findInstruments())
    {
        const auto play = [&] (bool isOffline, int blockSize) {
            Plugin plugin ("Fennik");
            plugin.isOffline = isOffline;
            load (plugin, path);
            plugin.transport.isPlaying = true;
            for (int note : { 48, 55, 64 })
                plugin.queueNote (100, 24000, note);

            return plugin.process (48000, {}, { blockSize });
        };

        const Channels live = play (false, 128), bounced = play (true, 4096);
        float difference = 0.0f;
        for (size_t channel = 0; channel < live.size(); ++channel)
            for (size_t i = 0; i < live[channel].size(); ++i)
                difference = std::max (difference, std::abs (live[channel][i] - bounced[channel][i]));

        EXPECT_LT (difference, 1.0e-4f) << path.stem();
    }
}
