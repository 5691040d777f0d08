// What musicians hear first: every instrument that comes with the plug-in.

#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <fstream>

using namespace host;

namespace
{

// Looks only at the folder itself, not at folders within it, and returns the files in whatever
// order the file system gives them. A folder that doesn't exist throws.
std::vector<std::filesystem::path> findInstruments()
{
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator (INSTRUMENT_FOLDER))
        if (entry.path().extension() == ".fennikinstrument")
            files.push_back (entry.path());

    return files;
}

// A sample that is not finite counts as a huge one. Otherwise std::max would pass over a NaN,
// since comparing with it is false, and broken sound would look quiet.
float getPeak (const Channels& sound)
{
    float peak = 0.0f;
    for (const auto& channel : sound)
        for (float sample : channel)
            peak = std::max (peak, std::isfinite (sample) ? std::abs (sample) : 1.0e9f);

    return peak;
}

// Hands the bytes of the file over as a host hands over a saved project. A file that can't be
// opened gives an empty chunk.
void load (Plugin& plugin, const std::filesystem::path& path)
{
    std::ifstream file (path, std::ios::binary);
    plugin.setChunk ({ std::istreambuf_iterator<char> (file), {} });
}

/** What an ear tells apart, for each 20 ms: loudness, brightness and place, in dB. */
using Impressions = std::vector<std::array<double, 3>>;

Impressions listen (const Channels& sound)
{
    constexpr size_t length = 960;
    // Added to each sum before the logarithm, which has no value at 0. It puts the floor at -70
    // dB, so two silent moments are alike in all three numbers.
    constexpr double silence = 1.0e-7;
    Impressions heard;

    // Starts at 1 because each step needs the sample before it. A rest shorter than 960 samples at
    // the end is left out.
    for (size_t start = 1; start + length <= sound[0].size(); start += length)
    {
        std::array<double, 2> power {}, slope {};
        for (size_t channel = 0; channel < 2; ++channel)
            for (size_t i = start; i < start + length; ++i)
            {
                const double now = sound[channel][i], step = now - sound[channel][i - 1];
                power[channel] += now * now;
                slope[channel] += step * step;
            }

        const auto toDb = [] (double sum) { return 10.0 * std::log10 (sum + silence); };
        const double loudness = toDb (power[0] + power[1]);
        // Brightness is the power of the steps against that of the samples, so it grows with the
        // frequency but not with the level. Place is left minus right, 0 in the middle.
        heard.push_back ({ loudness, toDb (slope[0] + slope[1]) - loudness, toDb (power[0]) - toDb (power[1]) });
    }

    return heard;
}

double getLoudness (const Channels& sound)
{
    // Below the floor of -70 dB, so -100 comes back only if the sound is too short for a single
    // moment.
    double loudest = -100.0;
    for (const auto& moment : listen (sound))
        loudest = std::max (loudest, moment[0]);

    return loudest;
}

/** How far two sounds lie apart in the 100 ms in which they differ most. */
double getDifference (const Impressions& a, const Impressions& b)
{
    constexpr size_t length = 5;
    double largest = 0.0;

    // The spans overlap, each beginning 20 ms after the last. Sounds of fewer than five moments
    // give 0, and b must be at least as long as a.
    for (size_t start = 0; start + length <= a.size(); ++start)
    {
        double sum = 0.0;
        for (size_t i = start; i < start + length; ++i)
        {
            double difference = 0.0;
            for (size_t k = 0; k < a[i].size(); ++k)
                difference = std::max (difference, std::abs (a[i][k] - b[i][k]));

            sum += difference;
        }

        // An average over five moments: 5 dB in a single one of them count as 1 dB.
        largest = std::max (largest, sum / length);
    }

    return largest;
}

} // namespace

TEST (FactoryInstruments, SoundEndAndHaveMacros)
{
    const auto files = findInstruments();
    // Without files the loops over the instruments would pass without having tested anything.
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

        // Twenty seconds are let go for releases and echoes, and only the second after them has to
        // be quiet.
        plugin.process (20 * second);
        EXPECT_LT (getPeak (plugin.process (second)), 1.0e-3f) << path.stem() << " goes on after its notes";

        // Comes after the check for silence, as a latched arpeggio isn't meant to end. The key is
        // held for one second and must still be heard twenty seconds later.
        plugin.setParameter ("Arp Active", 1.0f);
        plugin.setParameter ("Arp Latch", 1.0f);
        plugin.queueNote (0, second, 60);
        plugin.process (20 * second);
        EXPECT_GT (getPeak (plugin.process (second)), 1.0e-2f) << path.stem() << " can't be latched";

        // A macro without a name of its own is called "Automation" and a number, so each of the
        // first three must have been named.
        for (int macro = 0; macro < 3; ++macro)
            EXPECT_NE (plugin.parameterName (macro).substr (0, 10), "Automation") << path.stem();
    }
}

TEST (FactoryInstruments, AreBouncedAsTheyPlay)
{
    for (const auto& path : findInstruments())
    {
        // Each run gets a new plug-in that is told before loading whether it is offline. Mode and
        // block size change together, as they do when a host bounces.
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

TEST (FactoryInstruments, AnswerToKeysAndVelocityAlikeEachTime)
{
    constexpr int second = 48000;
    // Stays alive while play makes and drops a plug-in for each note, so that the random numbers
    // aren't begun anew with each of them.
    const Plugin keepsItsRandomNumbers ("Fennik");

    for (const auto& path : findInstruments())
    {
        const auto play = [&] (int note, int velocity = 100) {
            Plugin plugin ("Fennik");
            load (plugin, path);
            plugin.queueNote (100, 2 * second, note, velocity);
            return getLoudness (plugin.process (2 * second));
        };

        // The distance in dB between the loudest and the softest of the notes. The list must not
        // be empty.
        const auto getSpread = [&] (const std::vector<int>& notes) {
            std::vector<double> levels;
            for (int note : notes)
                levels.push_back (play (note));

            const auto [softest, loudest] = std::minmax_element (levels.begin(), levels.end());
            return *loudest - *softest;
        };

        EXPECT_LT (getSpread ({ 36, 48, 60, 72, 84, 96 }), 12.0) << path.stem();
        // The same key six times: what is left of the spread comes from chance within the
        // instrument.
        EXPECT_LT (getSpread ({ 60, 60, 60, 60, 60, 60 }), 6.0) << path.stem();

        const double leastAnswer = path.stem() == "Drawbar Organ" ? -3.0 : 6.0; // It has switches for keys.
        double answer = -100.0;

        // Where velocities are random, one phrase alone may have drawn soft notes.
        for (int tries = 0; tries < 3 && answer <= leastAnswer; ++tries)
            answer = play (60, 127) - play (60, 30);

        EXPECT_GT (answer, leastAnswer) << path.stem();
    }
}

TEST (FactoryInstruments, HaveMacrosThatAreHeard)
{
    for (const auto& path : findInstruments())
    {
        for (int macro = 0; macro < 8; ++macro)
        {
            // Filled in by play, because the name is known only once the instrument is loaded. It
            // can therefore be looked at only after both runs.
            std::string name;
            const auto play = [&] (float value) {
                Plugin plugin ("Fennik");
                load (plugin, path);
                name = plugin.parameterName (macro);
                plugin.setParameter (macro, value);
                // A tenth of a second without notes, so that the macro has arrived at its value
                // before the first one starts.
                plugin.process (4800);
                plugin.queueNote (0, 57600, 45);
                plugin.queueNote (19200, 38400, 64);
                return listen (plugin.process (67200));
            };

            const Impressions without = play (0.0f), with = play (1.0f);
            // The first macro without a name of its own ends the instrument's turn, and those
            // after it aren't tried.
            if (name.substr (0, 10) == "Automation" || name.substr (0, 6) == "Macro ")
                break;

            EXPECT_GT (getDifference (without, with), 1.0) << path.stem() << ": " << name;
        }
    }
}
