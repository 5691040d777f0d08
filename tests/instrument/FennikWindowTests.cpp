// What becomes of the host and the sound when the window goes while the user holds something in it.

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
