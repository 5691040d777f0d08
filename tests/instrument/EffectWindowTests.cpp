// A user changes the effects of a note that he holds.

#include "PlayedInstrument.h"
#include "tests/host/Editor.h"

#include <gtest/gtest.h>

using namespace fennik;

// One note is held throughout while the effects change under it, and every change is judged by the
// half second that follows it.
TEST (EffectWindow, ChangesEffectsWithoutAClick)
{
    PlayedInstrument fennik;
    fennik.sound().setPlainValue (SoundParameter::osc1Type, 1); // a sine
    fennik.sound().setPlainValue (SoundParameter::effectMix, 1.0);
    fennik.load();

    auto& plugin = fennik.plugin;
    plugin.start (48000.0, 480);
    host::Editor editor (plugin);
    editor.click (770, 24); // the page

    plugin.queueMidi (0, { 0x90, 48, 100 });
    auto sound = plugin.process (24000, {}, { 480 }).front();

    // The tone bends by a 3000th of its height, and a click by its own.
    const auto playAndFindSharpestBend = [&]
    {
        // The last two samples are carried over so that the first bend spans the border between
        // two calls. Without them a jump right at the change would be missed.
        sound = { sound.end()[-2], sound.back() };

        // Ten turns of 2400 samples make 24000, and the window gets its time in between, so that a
        // click reaches the sound while audio runs.
        for (int i = 0; i < 10; ++i)
        {
            editor.idle (20);
            const auto next = plugin.process (2400, {}, { 480 }).front();
            sound.insert (sound.end(), next.begin(), next.end());
        }

        float bend = 0.0f;
        // A second difference: a smooth curve leaves little of it, while a jump by h leaves about
        // h.
        for (std::size_t i = 2; i < sound.size(); ++i)
            bend = std::max (bend, std::abs (sound[i] - 2.0f * sound[i - 1] + sound[i - 2]));

        return bend;
    };

    // Nothing has been changed yet. This call only replaces the note's start by a steady half
    // second, from which the height is taken.
    playAndFindSharpestBend();
    const auto height = host::peak (sound);
    ASSERT_GT (height, 0.01f);

    const auto choose = [&] (int kind)
    {
        editor.click (190, 73);
        editor.idle (250);
        // The rows of the menu are 17 pixels apart, so kind 5 is clicked at 97 + 85 = 182.
        editor.click (120, 97 + 17 * kind);
    };

    const std::pair<const char*, std::function<void()>> changes[] {
        { "on", [&] { editor.click (25, 70); } },
        { "delay", [&] { choose (5); } },
        { "a shorter delay", [&] { editor.drag (239, 165, 239, 230); } },
        { "in tempo", [&] { editor.click (242, 264); } },
        { "hall", [&] { choose (6); } },
        { "phaser", [&] { choose (2); } },
        { "off", [&] { editor.click (25, 70); } },
    };

    // The order counts, since each change starts from what the one before it left.
    for (const auto& [name, change] : changes)
    {
        change();
        EXPECT_LT (playAndFindSharpestBend(), 0.01f * height) << name;
        // Silence has no bends either, so the tone must still be there.
        EXPECT_GT (host::peak (sound), 0.5f * height) << name;
    }

    EXPECT_EQ (plugin.audioFaults(), std::set<std::string>());
}
