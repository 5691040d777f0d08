/*
 * Works the plugin windows as a user would, with mouse and keys, and judges them by the gestures
 * that reach the host and by the pixels of screenshots. Plot turns decibels into window
 * coordinates, so that tests can grab a handle or look for the curve where the settings should put
 * it. Tone keeps sound running on a thread of its own for the tests of meters and levels, while
 * the test's thread idles the editor and takes pictures. Positions and colours are fixed numbers,
 * so a change of layout has to be followed here.
 */
#include "tests/host/Editor.h"
#include "tests/host/Gestures.h"

#include <atomic>
#include <cmath>
#include <thread>

using namespace host;

namespace
{

using Settings = std::vector<std::pair<const char*, const char*>>;

void type (Plugin& plugin, const Settings& settings)
{
    for (auto& [parameter, text] : settings)
        EXPECT_TRUE (plugin.typeParameter (parameter, text)) << parameter;
}

/** Where a window draws its curve: 0 dB is at the right and at the top, -60 dB at the left and at the bottom. */
struct Plot
{
    int left, width;

    int x (double db) const           { return left + (int) std::lround (width * (1.0 + db / 60.0)); }
    // The height is the same in all windows, which is why no Plot object is needed: -30 dB lies at
    // 47 + 74 = 121.
    static int y (double db)          { return 47 + (int) std::lround (148 * -db / 60.0); }
};

// Tollen's plot gives up 19 pixels on its left for the key's meter when the side-chain is on; the
// right edge stays at 569.
constexpr Plot brastow { 616, 258 }, orlec { 538, 289 }, carvash { 356, 144 }, tollen { 390, 179 }, keyedTollen { 409, 160 };

/** Plays the same level without end while the window is looked at. */
class Tone
{
public:
    // The plugin is held by reference and used by the thread, so it has to outlive the Tone. Three
    // inputs are handed over whatever the effect is; the third is the key.
    Tone (Plugin& plugin, float level, float keyLevel = 0.0f)
    {
        plugin.start (48000.0, 480);
        thread = std::thread ([this, &plugin, samples = constant (level, 480), key = constant (keyLevel, 480)]() mutable
        {
            Channels output (2, samples);
            float *in[] { samples.data(), samples.data(), key.data() }, *out[] { output[0].data(), output[1].data() };

            while (! isDone)
            {
                plugin.processBlock (in, out, 480);
                std::this_thread::sleep_for (std::chrono::milliseconds (5));
            }
        });
    }

    ~Tone()
    {
        // The flag ends the loop after the current block. The join must follow, as destroying a
        // thread that can still be joined ends the program, and the loop uses this object's
        // members.
        isDone = true;
        thread.join();
    }

private:
    std::atomic<bool> isDone { false };
    std::thread thread;
};

} // namespace

TEST (DynamicsWindow, EveryControlChangesItsParameterInOneGesture)
{
    struct Control
    {
        int x;
        const char* parameter;
        bool isButton = false;
    };

    const std::map<const char*, std::vector<Control>> windows {
        { "Tollen", { { 55, "Sidechain", true }, { 166, "Threshold" }, { 277, "Ratio" }, { 724, "Attack" },
                      { 835, "Release" } } },
        { "Brastow", { { 70, "Threshold" }, { 210, "Ratio" }, { 350, "Attack" }, { 490, "Release" },
                       { 1047, "Make-up Gain" } } },
        { "Orlec", { { 48, "Threshold" }, { 144, "Ratio" }, { 240, "Attack" }, { 336, "Hold" }, { 432, "Release" },
                     { 975, "Soft Knee" }, { 1071, "Lookahead" } } },
        { "Carvash", { { 50, "Input Gain" }, { 150, "Ceiling" }, { 250, "Release" }, { 650, "Soft Knee", true },
                       { 750, "Lookahead" }, { 850, "Output" } } }
    };

    for (auto& [name, controls] : windows)
    {
        SCOPED_TRACE (name);
        Plugin plugin (name);

        // From the middle, a step of the wheel has room to move the value; at the end of a range
        // nothing might change.
        for (auto& control : controls)
            plugin.setParameter (control.parameter, 0.5f);

        Editor editor (plugin);
        // Setting up has made calls of its own, which must not count as gestures of the controls.
        plugin.clearHostCalls();

        for (auto& control : controls)
        {
            control.isButton ? editor.click (control.x, 121) : editor.wheel (control.x, 121, -1);
            expectGestures (plugin, { control.parameter });
        }
    }
}

TEST (DynamicsWindow, HandlesPullWhatTheyStandFor)
{
    struct Handle
    {
        const char* plugin;
        Settings settings;
        Plot plot;
        double inputDb, outputDb;
        const char* parameter;
        const char* key = nullptr;
    };

    // Threshold handles sit where the curve bends, ratio handles at its right end: 0 dB at -30 dB
    // and 2:1 gives -15 dB. Orlec has two parameters on one spot, and shift chooses the knee.
    const Handle handles[] {
        { "Tollen", { { "Sidechain", "On" } }, keyedTollen, -30, -30, "Threshold" },
        { "Tollen", { { "Sidechain", "Off" } }, tollen, 0, -15, "Ratio" },
        { "Brastow", {}, brastow, -30, -30, "Threshold" },
        { "Brastow", {}, brastow, 0, -15, "Ratio" },
        { "Orlec", {}, orlec, -18, -18, "Threshold" },
        { "Orlec", {}, orlec, -18, -18, "Soft Knee", "shift" },
        { "Carvash", {}, carvash, 0, 0, "Ceiling" },
    };

    for (auto& handle : handles)
    {
        SCOPED_TRACE (std::string (handle.plugin) + " " + handle.parameter);
        Plugin plugin (handle.plugin);
        type (plugin, handle.settings);
        Editor editor (plugin);
        plugin.clearHostCalls();

        if (handle.key != nullptr)
            editor.holdKey (handle.key);

        // Two pixels off the centre, so that a handle must be caught by its area and not just by
        // one exact point.
        const auto x = handle.plot.x (handle.inputDb) - 2, y = Plot::y (handle.outputDb) + 2;
        editor.drag (x, y, x, y + 20);

        if (handle.key != nullptr)
            editor.releaseKey (handle.key);

        expectGestures (plugin, { handle.parameter });
    }
}

TEST (DynamicsWindow, HandlesMoveATenthAsFarWithCtrl)
{
    // Each call builds a fresh plugin, so both drags start from the same -30 dB. The result is
    // positive when the threshold has moved down.
    const auto getMove = [] (bool isFine) {
        Plugin plugin ("Brastow");
        type (plugin, { { "Threshold", "-30" }, { "Ratio", "2" } });
        Editor editor (plugin);

        if (isFine)
            editor.holdKey ("ctrl");

        const auto x = brastow.x (-30) - 2, y = Plot::y (-30) + 2;
        editor.drag (x, y, x, y + 20);

        if (isFine)
            editor.releaseKey ("ctrl");

        return -30.0 - std::stod (plugin.parameterText ("Threshold"));
    };

    const double usual = getMove (false);
    // Without this a handle that does not move at all would pass, since a tenth of nothing is
    // nothing.
    EXPECT_GT (usual, 1.0);
    EXPECT_NEAR (getMove (true), usual / 10.0, 0.05);
}

TEST (DynamicsWindow, CurveShowsTheSettingsFromTheStartAndFollowsTheHost)
{
    struct Curve
    {
        const char* plugin;
        Settings settings;
        Plot plot;
        std::map<double, double> points;
    };

    // Two points for each curve, one of them where the gain is at work. Tollen at 4:1 turns -10 dB
    // into -30 + 20 / 4 = -25 dB. Orlec at ratio 2 loses 9 dB for each dB under its threshold, so
    // -27 dB becomes -54 dB; with a knee of 8 dB to both sides it already loses 18 dB at the
    // threshold.
    const Curve curves[] {
        { "Tollen", {}, keyedTollen, { { -40, -40 }, { -10, -20 } } },
        { "Tollen", { { "Sidechain", "Off" }, { "Ratio", "4" } }, tollen, { { -40, -40 }, { -10, -25 } } },
        { "Brastow", {}, brastow, { { -40, -40 }, { -10, -20 } } },
        { "Brastow", { { "Threshold", "-20" }, { "Ratio", "4" } }, brastow, { { -30, -30 }, { -8, -17 } } },
        { "Orlec", { { "Threshold", "-24" }, { "Ratio", "2" } }, orlec, { { -12, -12 }, { -27, -54 } } },
        { "Orlec", { { "Threshold", "-24" }, { "Ratio", "2" }, { "Soft Knee", "8" } }, orlec,
          { { -12, -12 }, { -24, -42 } } },
        { "Carvash", { { "Ceiling", "-20" } }, carvash, { { -40, -40 }, { -5, -20 } } },
    };

    for (auto& curve : curves)
        for (auto isOpenFirst : { false, true })
        {
            SCOPED_TRACE (curve.plugin + std::string (isOpenFirst ? " changes under its window" : " has its settings already"));
            Plugin plugin (curve.plugin);

            if (! isOpenFirst)
                type (plugin, curve.settings);

            Editor editor (plugin);

            if (isOpenFirst)
                type (plugin, curve.settings);

            editor.idle (200);
            const auto window = editor.screenshot();

            for (auto [input, output] : curve.points)
            {
                // A field of 3 by 3 pixels around the point forgives a rounding error of one
                // pixel, and three pixels of the curve's colour are enough for a thin line.
                const auto place = window.crop (curve.plot.x (input) - 1, Plot::y (output) - 1, 3, 3);
                EXPECT_GE (place.count (0x42a2d4, 16), 3) << input;
            }
        }
}

TEST (DynamicsWindow, EveryMeterStandsInItsPlace)
{
    struct Case
    {
        const char* name;
        Settings settings;
        std::vector<int> meters;
        float keyLevel = 0.5f;
    };

    // The key's meter at 374 shows only with the side-chain on and a key that sounds. In the
    // second case it is silent, so nothing is lit there.
    const Case cases[] { { "Tollen", { { "Sidechain", "On" } }, { 341, 355, 374, 623, 637 } },
                         { "Tollen", { { "Sidechain", "On" } }, { 341, 355, 623, 637 }, 0.0f },
                         { "Tollen", { { "Sidechain", "Off" } }, { 341, 355, 623, 637 } },
                         { "Brastow", {}, { 592, 606, 928, 942 } },
                         { "Orlec", {}, { 514, 528, 881, 895 } },
                         { "Carvash", {}, { 332, 346, 554, 568 } } };

    for (auto& [name, settings, expected, keyLevel] : cases)
    {
        SCOPED_TRACE (name);
        Plugin plugin (name);
        type (plugin, settings);
        Editor editor (plugin);
        // Declared after the plugin and the editor, so it is destroyed first and the thread has
        // ended before they go.
        const Tone tone (plugin, 0.5f, keyLevel);
        editor.idle (200);

        // The lowest part of a lit meter is green
        const auto foot = editor.screenshot().crop (0, 190, editor.width(), 1);
        std::vector<int> meters;

        // Finds runs of bright green. Each dark pixel moves the start behind itself, and the tenth
        // lit pixel in a row reports the run once, by its centre: a run from 336 reaches x = 345
        // and gives 341. Shorter runs are ignored.
        for (int x = 0, start = 0; x < foot.width; ++x)
            if ((foot.at (x, 0) >> 8 & 0xff) < 0x90)
                start = x + 1;
            else if (x - start == 9)
                meters.push_back (x - 4);

        EXPECT_EQ (meters, expected);
    }
}

TEST (DynamicsWindow, LevelRidesOnTheCurveAndTheGainHangsFromItsMeter)
{
    struct Case
    {
        const char* name;
        Settings settings;
        Plot plot;
        void (*switchOff) (Plugin&);
    };

    // Sound 10 dB too loud
    const Case cases[] {
        { "Brastow", { { "Threshold", "-30" }, { "Ratio", "2" } }, brastow, [] (Plugin& p) { p.setParameter ("Enable", 0.0f); } },
        { "Carvash", { { "Ceiling", "-20" } }, carvash, [] (Plugin& p) { p.setBypass (true); } }
    };

    for (auto& [name, settings, plot, switchOff] : cases)
    {
        SCOPED_TRACE (name);
        Plugin plugin (name);
        type (plugin, settings);
        Editor editor (plugin);

        // The meter hangs down from the top, 10 pixels right of the plot. Lit pixels are counted
        // until the first dark one, and 150 pixels stand for 30 dB, so 10 dB are 50 pixels.
        const auto getGainReduction = [&editor = editor, x = plot.x (0.0) + 10]
        {
            const auto meter = editor.screenshot().crop (x, 46, 1, 150);
            int length = 0;

            while (length < 150 && (meter.at (0, length) >> 16) > 0x80)
                ++length;

            return length * 30.0 / 150.0;
        };

        EXPECT_EQ (getGainReduction(), 0.0) << "before any sound";

        // 0.31623 is -10 dB. Brastow takes 20 / 2 = 10 dB off and Carvash brings it down to its
        // ceiling, so both dots belong at -10 dB in and -20 dB out.
        Tone tone (plugin, 0.31623f);
        editor.idle (1000);
        EXPECT_NEAR (getGainReduction(), 10.0, 0.3);
        EXPECT_GT (editor.screenshot().crop (plot.x (-10) - 2, Plot::y (-20) - 2, 5, 5).count (0x4dc3ff, 2), 20);

        switchOff (plugin);
        // Time for the meter to fall back. Sound is still playing, so it must read zero because
        // the gain has gone, not because of silence.
        editor.idle (600);
        EXPECT_EQ (getGainReduction(), 0.0) << "while the sound passes unchanged";
    }
}
