/*
 * Plays a plug-in through a row of situations and fails for every fault that was noted in its
 * audio calls meanwhile. The situations share one plug-in and run in order, so each goes on with
 * the parameters, program and tempo that earlier ones left. Only the last needs a new start, for
 * longer blocks.
 */
#include "MakeSound.h"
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
    plugin.followsWorkers = true;
    const auto numParameters = plugin.record().numParams;
    std::minstd_rand random;

    // The faults are cleared before beforeBlock runs, so what it causes counts for this situation
    // as well.
    const auto watch = [&] (const char* situation, int blocks, auto&& beforeBlock)
    {
        plugin.clearAudioFaults();

        for (int i = 0; i < blocks; ++i)
        {
            beforeBlock (i);
            // The sizes add up to the 512 samples: 64 + 1 + 447.
            makeSound (plugin, 512, { 64, 1, 447 }, (unsigned) i);
        }

        for (auto& fault : plugin.audioFaults())
            ADD_FAILURE() << GetParam() << " " << situation << ": " << fault;
    };

    plugin.start (48000.0, 512);
    plugin.transport.isPlaying = true;

    watch ("playing", 100, [] (int) {});

    // The remainder takes each parameter in turn, so each is moved 20 times.
    watch ("with its parameters moving", 20 * numParameters, [&] (int i)
    { plugin.setParameter (i % numParameters, (float) (random() % 1001) / 1000.0f); });

    watch ("with the song changing", 20, [&] (int i)
    {
        plugin.transport.tempo = 60.0 + 10 * i;
        plugin.transport.beatUnit = i % 2 == 0 ? 4 : 8;
    });

    watch ("changing programs", plugin.numPrograms(), [&] (int i) { plugin.setProgram (i); });
    watch ("given one place for all outputs", 3, [&] (int)
    {
        // Eight pointers lead to the same 512 floats; the second call gets null for each output
        // instead.
        std::vector<float> input (512, 0.1f), shared (512);
        std::vector<float*> inputs (8, input.data()), outputs (8, shared.data());
        plugin.processBlock (inputs.data(), outputs.data(), 512);
        outputs.assign (8, nullptr);
        plugin.processBlock (inputs.data(), outputs.data(), 512);
    });

    watch ("given longer blocks than announced", 3, [&] (int) { makeSound (plugin, 8192, { 8192 }); });

    plugin.start (48000.0, 4096);
    watch ("given more controllers than samples", 3, [&] (int)
    {
        // Three messages fall on each sample: 12288 for 4096 samples, at positions 0 to 4095.
        for (int i = 0; i < 3 * 4096; ++i)
            plugin.queueMidi (i / 3, { 0xb0, 1, (unsigned char) (i % 128) });

        plugin.process (4096, {}, { 4096 });
    });
}

INSTANTIATE_TEST_SUITE_P (Family, AudioCall, testing::ValuesIn (builtPlugins()), [] (auto& plugin) { return plugin.param; });
