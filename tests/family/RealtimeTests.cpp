#include "tests/host/Plugin.h"
#include "tests/host/RealtimeWatch.h"

#include <gtest/gtest.h>

#include <random>

using namespace host;

class AudioCall : public testing::TestWithParam<std::string>
{
};

TEST_P (AudioCall, NeverWaits)
{
    if (! RealtimeWatch::canSee())
        GTEST_SKIP() << "a sanitizer stands in the way";

    Plugin plugin (GetParam());
    const auto numParameters = plugin.record().numParams;
    std::minstd_rand random;

    const auto play = [&] (const char* situation, int blocks, auto&& beforeBlock)
    {
        plugin.clearAudioFaults();

        for (int i = 0; i < blocks; ++i)
        {
            beforeBlock (i);
            plugin.process (onChannels (plugin.record().numInputs, noise (0.5f, 512, (unsigned) i)), std::vector<int> { 64, 1, 447 });
        }

        for (auto& fault : plugin.audioFaults())
            ADD_FAILURE() << GetParam() << " " << situation << ": " << fault;
    };

    plugin.start (48000.0, 512);
    plugin.transport.isPlaying = true;

    play ("playing", 100, [] (int) {});

    play ("with its parameters moving", 20 * numParameters, [&] (int i)
    { plugin.setParameter (i % numParameters, (float) (random() % 1001) / 1000.0f); });

    play ("with the song changing", 20, [&] (int i)
    {
        plugin.transport.tempo = 60.0 + 10 * i;
        plugin.transport.beatUnit = i % 2 == 0 ? 4 : 8;
    });

    play ("changing programs", plugin.numPrograms(), [&] (int i) { plugin.setProgram (i); });
    play ("given longer blocks than announced", 3, [&] (int) { plugin.process (onChannels (plugin.record().numInputs, noise (0.5f, 8192)), 8192); });
}

INSTANTIATE_TEST_SUITE_P (Family, AudioCall, testing::ValuesIn (builtPlugins()), [] (auto& plugin) { return plugin.param; });
GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST (AudioCall);
