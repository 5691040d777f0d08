/*
 * Measures Tessaly's sound without opening its window. Tests build lists of parameter names and
 * texts with band(), join them with + and let configure() type them into a new Plugin; then they
 * process a signal and check its gain, its largest step or its peak. One test looks at parameter
 * texts alone. The names count bands from 1 while "Solo Band" counts from 0, so a solo of 2
 * belongs to Band 3.
 */
#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

using namespace host;

namespace
{

// The inherited constructors allow brace lists, and being a type of its own keeps the operator+
// below from applying to other vectors.
struct Settings : std::vector<std::pair<std::string, std::string>>
{
    using vector::vector;
};

void configure (Plugin& plugin, const Settings& settings)
{
    for (const auto& [name, text] : settings)
        plugin.typeParameter (name, text);
}

// A state of "1" switches the band on and "2" leaves it set up but off. All values are texts, as
// typeParameter() takes them.
Settings band (int number, const char* shape, const char* frequency, const char* q, const char* gain = "0", const char* state = "1")
{
    const auto name = "Band " + std::to_string (number) + " ";
    return { { name + "State", state }, { name + "Shape", shape }, { name + "Frequency", frequency }, { name + "Q", q }, { name + "Gain", gain } };
}

Settings operator+ (Settings a, const Settings& b)
{
    a.insert (a.end(), b.begin(), b.end());
    return a;
}

// Both signals are sliced alike, so the response relates matching samples, and abs() drops its
// phase. At 48000 Hz, 9600 samples hold ten whole periods of 50 Hz, the lowest frequency asked
// for.
double gainAt (Plugin& plugin, double frequency)
{
    const auto input = sine (frequency, 0.1f, 19200);
    const auto output = plugin.process (stereo (input))[1];
    return toDb (std::abs (response (slice (input, 9600), slice (output, 9600), frequency)));
}

} // namespace

TEST (Tessaly, BandsAndSolosFollowTheirFormulas)
{
    constexpr double frequencies[] = { 50.0, 500.0, 1000.0, 5000.0, 15000.0 };
    const auto peak = band (3, "2", "1000", "1", "6");

    // The gains stand in the order of the frequencies, and {} means five zeros, a signal that
    // passes unchanged. A low pass has its Q as gain at its own frequency: 0.7 is -3.098 dB. Bands
    // in a row add up in decibels: at 1000 Hz, 6.0 - 0.073 - 3 gives the 2.927 of "two bands".
    // Solo Band 8 is beyond the last band, so its gains equal those of "peak".
    struct { const char* name; Settings settings; double gains[5]; } const cases[] = {
        { "low pass",   band (1, "0", "1000", "0.7"),         { 0.0, -0.304, -3.098, -28.583, -54.343 } },
        { "low shelf",  band (2, "1", "200", "0.9", "9"),     { 9.193, -0.340, -0.131, -0.005, 0.0 } },
        { "peak",       peak,                                 { 0.016, 1.879, 6.0, 0.249, 0.012 } },
        { "band pass",  band (4, "3", "2000", "2"),           { -38.107, -17.629, -10.056, -13.052, -27.075 } },
        { "high shelf", band (6, "5", "4000", "0.7", "-12"),  { 0.0, -0.008, -0.073, -8.311, -11.975 } },
        { "high pass",  band (8, "6", "100", "0.707"),        { -12.305, -0.007, 0.0, 0.0, 0.0 } },
        { "shape 7",    band (8, "7", "100", "0.7", "20"),    {} },
        { "off",        band (3, "2", "1000", "1", "6", "2"), {} },
        { "two bands",  peak + band (7, "5", "4000", "0.7", "-12") + Settings { { "Output Gain", "-3" } },
                                                              { -2.984, -1.129, 2.927, -11.062, -14.963 } },
        { "solo of a peak", peak + Settings { { "Solo Band", "2" }, { "Solo Gain", "3" } }, { -43.006, -1.277, 5.499, -19.133, -45.277 } },
        { "solo of a narrow peak", band (3, "2", "1000", "4") + Settings { { "Solo Band", "2" } }, { -50.535, -8.747, 1.250, -26.738, -52.816 } },
        { "solo of a low shelf", peak + band (1, "1", "2000", "1", "6") + Settings { { "Solo Band", "0" } }, { -64.179, -23.916, -11.220, 0.594, 0.033 } },
        { "solo of no band", peak + Settings { { "Solo Band", "8" } }, { 0.016, 1.879, 6.0, 0.249, 0.012 } },
    };

    for (const auto& c : cases)
    {
        Plugin plugin ("Tessaly");
        configure (plugin, c.settings);

        for (int i = 0; i < 5; ++i)
            EXPECT_NEAR (gainAt (plugin, frequencies[i]), c.gains[i], 0.01) << c.name << " at " << frequencies[i] << " Hz";
    }
}

TEST (Tessaly, ShowsFrequenciesAsTheyWereTyped)
{
    Plugin plugin ("Tessaly");

    for (const auto* typed : { "10.000", "31.500", "440.125", "3200.000", "5000.000", "11000.000", "19999.500", "30000.000" })
    {
        // A parameter is a float from 0 to 1, and the frequency has to survive the way there and
        // back to all three decimals.
        plugin.typeParameter ("Band 1 Frequency", typed);
        EXPECT_EQ (plugin.parameterText ("Band 1 Frequency"), typed + std::string (" Hz"));
    }
}

TEST (Tessaly, SwitchingBandsAndSolosMakesNoClick)
{
    Plugin plugin ("Tessaly");
    // Both bands are set up but off, so that the loop switches them without changing anything else
    // about them.
    configure (plugin, band (1, "2", "100", "1", "12", "2") + band (2, "0", "80", "1", "0", "2") + Settings { { "Solo Gain", "6" } });

    // Ten whole periods, so that the tone runs on smoothly from one process() call to the next and
    // adds no step of its own.
    const auto tone = sine (100.0, 0.1f, 4800);
    plugin.process (stereo (tone));

    for (const auto& [name, value] : { std::pair ("Band 1 State", "1"), std::pair ("Solo Band", "0"), std::pair ("Solo Band", "-1"),
                                       std::pair ("Band 2 State", "1"), std::pair ("Band 1 State", "0"), std::pair ("Output Gain", "6") })
    {
        plugin.typeParameter (name, value);
        EXPECT_LT (largestStep (plugin.process (stereo (tone), 100)[0]), 0.0131f) << name << " " << value; // 2 pi 100 / 48000 at a peak of 1
    }
}

TEST (Tessaly, WildAutomationStaysBoundedAndSettles)
{
    for (double rate : { 44100.0, 192000.0 })
    {
        Plugin plugin ("Tessaly");
        configure (plugin, band (1, "0", "1000", "1"));
        plugin.start (rate);

        const auto input = stereo (noise (0.01f, 100));

        for (int i = 0; i < 2000; ++i)
        {
            // Frequency and Q race end to end, the shape changes now and then; cuts at Q 40 may raise the noise by 32 dB.
            plugin.setParameter ("Band 1 Frequency", (float) (i * 37 % 100) / 99.0f);
            // 59 shares no factor with 100, so Q visits all 100 values in large jumps: 0, 59, 18,
            // 77. The 37 does the same for the frequency.
            plugin.setParameter ("Band 1 Q", (float) (i * 59 % 100) / 99.0f);
            plugin.setParameter ("Band 1 Shape", (float) (i / 50 % 8) / 7.0f);
            // 32 dB is a factor of 40, which turns 0.01 into 0.4 and leaves room below the limit.
            ASSERT_LT (peak (plugin.process (input, 100)[0]), 1.0f) << "block " << i << " at " << rate;
        }

        // Three seconds let the filter ring out. After that the output has to be exactly zero, not
        // merely too quiet to hear.
        plugin.process (stereo (silence ((int) rate * 3)));
        EXPECT_EQ (peak (plugin.process (stereo (silence (1000)))[0]), 0.0f) << rate;
    }
}
