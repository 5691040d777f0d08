// What the user's hands in the window do to the host and the sound, also when it goes while they hold something.

#include "tests/host/Editor.h"
#include "tests/host/Gestures.h"

using namespace host;

namespace
{

template <typename Action>
void closeWhileHolding (Plugin& plugin, int x, int y, Action&& whileHeld)
{
    {
        Editor editor (plugin);
        plugin.clearHostCalls();
        editor.moveTo (x, y);
        editor.press();
        editor.moveTo (x, y - 5);
        whileHeld();
    }

    Editor (plugin).release(); // or the next test would find the button down
}

} // namespace

TEST (ClosingWindow, EndsTheGesturesOfAutomation)
{
    Plugin plugin ("Fennik");
    closeWhileHolding (plugin, 214, 300, [] {}); // the ring
    expectGestures (plugin, { "Automation 1", "Automation 2" });
}

TEST (ClosingWindow, EndsTheNotesOfItsKeyboard)
{
    Plugin plugin ("Fennik");
    closeWhileHolding (plugin, 600, 740, [&] { EXPECT_GT (peak (plugin.process (9600)[0]), 0.01f); });
    plugin.process (96000);
    EXPECT_LT (peak (plugin.process (4800)[0]), 0.001f);
}

TEST (Knob, TakesATypedValue)
{
    Plugin plugin ("Fennik");
    Editor editor (plugin);

    const auto type = [&] (const char* text, const char* lastKey) {
        editor.click (1131, 180, Editor::right); // the level of LFO 1
        editor.key ("ctrl+a");
        editor.type (text);
        editor.key (lastKey);
    };

    type ("25 %", "Return");
    type ("75 %", "Escape");
    EXPECT_NEAR (plugin.parameter ("LFO 1 Level"), 0.25f, 1.0e-4f);
}
