#pragma once

#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <cmath>

/** A delay with these values typed in, after half a second of silence. */
struct Delay : host::Plugin
{
    using Typed = std::vector<std::pair<const char*, const char*>>;

    Delay (const std::string& name, const Typed& typed, double hostRate = 48000.0, double tempo = 120.0, int beatUnit = 4) : Plugin (name)
    {
        transport.tempo = tempo;
        transport.beatUnit = beatUnit;
        type (typed);
        start (hostRate, 512);
        process (host::stereo (makeSilence (0.5)));
    }

    void type (const Typed& typed)
    {
        for (auto& [parameter, text] : typed)
            EXPECT_TRUE (typeParameter (parameter, text)) << parameter;
    }

    host::Signal makeSilence (double seconds) const { return host::silence ((int) (seconds * sampleRate())); }
};

/** A tone of 8 ms that swells and fades, `delay` samples late. */
inline void addPing (host::Signal& signal, double delay, float level, double sampleRate)
{
    constexpr double pi = 3.14159265358979, seconds = 0.008, frequencyHz = 1000.0;

    for (auto i = (size_t) std::ceil (delay); i < signal.size() && i < delay + seconds * sampleRate; ++i)
    {
        const auto time = ((double) i - delay) / sampleRate;
        signal[i] += (float) (level * std::pow (std::sin (pi * time / seconds), 2.0) * std::sin (2.0 * pi * frequencyHz * time));
    }
}

struct Echo
{
    size_t side;
    double seconds;
    float level;
};

/** Plays a ping into both channels and expects these echoes and nothing else. */
inline void expectEchoes (Delay& delay, float leftLevel, float rightLevel, const std::vector<Echo>& echoes, double seconds = 0.5)
{
    const auto rate = delay.sampleRate();
    host::Channels input { delay.makeSilence (seconds), delay.makeSilence (seconds) }, expected = input;
    addPing (input[0], 0.0, leftLevel, rate);
    addPing (input[1], 0.0, rightLevel, rate);

    // A second of delay is one sample short of a second.
    for (const auto& echo : echoes)
        addPing (expected[echo.side], echo.seconds * (rate - 1.0), echo.level, rate);

    const auto output = delay.process (input);

    for (size_t side = 0; side < 2; ++side)
        EXPECT_LT (host::maxDifference (output[side], expected[side]), 0.04f) << "side " << side;
}

/** Every program of a delay plays without a fault. */
inline void expectSoundPresets (const std::string& name)
{
    host::Plugin plugin (name);
    const auto input = host::noise (0.25f, 4800);

    for (int program = 0; program < plugin.numPrograms(); ++program)
    {
        plugin.setProgram (program);
        plugin.start (48000.0, 512);
        plugin.process (host::stereo (input));

        for (const auto& signal : plugin.process (host::stereo (host::silence (96000))))
        {
            EXPECT_TRUE (host::isFinite (signal)) << plugin.programName();
            EXPECT_GT (host::peak (signal), 0.01f) << plugin.programName();
            EXPECT_LT (host::peak (signal), 1.0f) << plugin.programName();
        }
    }
}
