// What the user's hands in the window do to the host and the sound, also when it goes while they hold something.

#include "PlayedInstrument.h"
#include "tests/host/Editor.h"
#include "tests/host/Gestures.h"
#include "tests/host/ScopedFolder.h"

using namespace fennik;
using namespace host;

namespace
{

// Presses at a point, drags up by 5 pixels, runs the action and then lets the window go with the
// button still down. The calls to the host are cleared before the press, so afterwards the plug-in
// has those of the drag and of the closing.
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
    // One drag on the ring moves two parameters, and closing has to end the gestures of both.
    closeWhileHolding (plugin, 214, 300, [] {}); // the ring
    expectGestures (plugin, { "Automation 1", "Automation 2" });
}

TEST (ClosingWindow, TakesTheValueAlongThatADragShows)
{
    Plugin plugin ("Fennik");
    closeWhileHolding (plugin, 1170, 24, [] {}); // the volume
    expectGestures (plugin, { "Master Volume" });
}

TEST (ClosingWindow, EndsTheNotesOfItsKeyboard)
{
    Plugin plugin ("Fennik");
    // The key is heard while it is held, or the silence afterwards would prove nothing.
    closeWhileHolding (plugin, 600, 740, [&] { EXPECT_GT (peak (plugin.process (9600)[0]), 0.01f); });
    // Two seconds for the release to fade. A note that was left hanging would still sound after
    // them.
    plugin.process (96000);
    EXPECT_LT (peak (plugin.process (4800)[0]), 0.001f);
}

TEST (Knob, TakesTypedValuesOneAfterAnother)
{
    fennik::PlayedInstrument fennik;
    Editor editor (fennik.plugin);

    const struct
    {
        const char* page;
        int pageX, x, y;
        GlobalParameterId id;
    } cases[] {
        { "Browser", 244, 828, 298, getParameterId (DocumentType::instrument, 0, InstrumentParameter::rating) },
        { "Layers", 485, 115, 505, getParameterId (DocumentType::sound, 0, SoundParameter::lowVel) },
        { "Sound", 549, 103, 307, getParameterId (DocumentType::sound, 0, SoundParameter::osc1Asymmetry) },
        { "Modulators", 627, 415, 129, getParameterId (DocumentType::sound, 0, SoundParameter::lfo1SlotBlend) },
        { "Effects", 771, 71, 578, getParameterId (DocumentType::sound, 0, SoundParameter::effectMix) },
        { "Settings", 1261, 294, 110, getParameterId (DocumentType::instrument, 0, InstrumentParameter::voiceCount) },
    };

    for (const auto& [page, pageX, x, y, id] : cases)
    {
        editor.click (pageX, 24);

        // Opens the knob's text with the right button, types and ends with the given key. The
        // coordinates are captured as copies by name because lambdas before C++20 can't capture
        // structured bindings.
        const auto enter = [&, x = x, y = y] (const char* text, const char* lastKey, bool isQuick)
        {
            isQuick ? editor.tap (x, y, Editor::right) : editor.click (x, y, Editor::right);

            // Waits up to two seconds until the text has the keyboard. Keys typed earlier would go
            // to the host.
            for (int i = 0; i < 100 && editor.hostHasKeyboard(); ++i) // A busy machine takes its time.
                editor.idle (20);

            *text != 0 ? editor.type (text) : editor.key ("BackSpace");
            editor.key (lastKey);
        };

        // Forgets the keys that reached the host so far, so the check at the end of the page sees
        // only those of its entries.
        editor.takeKeysOfHost();

        for (auto value : { 20, 30, 40 })
        {
            // A good value goes in first, then an entry that must not change it: nothing after 20,
            // a word after 30, and a 50 that is given up with Escape after 40. The quick tap is
            // used for the good entry at 30 and for the bad one at 40.
            enter (std::to_string (value).c_str(), "Return", value == 30);
            enter (value == 20 ? "" : value == 30 ? "what" : "50", value == 40 ? "Escape" : "Return", value == 40);

            // The document belongs to the test and doesn't follow the plug-in, so it is loaded
            // from the plug-in's chunk before a value is read from it.
            const auto chunk = fennik.plugin.chunk();
            ASSERT_TRUE (fennik.document->setStateInformation (chunk.data(), chunk.size()));
            EXPECT_NEAR (fennik.document->getValueText (id, fennik.document->getValue (id)).getFloatValue(), value, 0.01f) << page;
        }

        EXPECT_EQ (editor.takeKeysOfHost(), std::vector<std::string>()) << page;
    }
}

TEST (Knob, TabTakesTheTypedValueAndLeadsToTheNext)
{
    fennik::PlayedInstrument fennik;
    Editor editor (fennik.plugin);
    editor.click (549, 24); // Sound
    editor.click (43, 231, Editor::right); // the first oscillator's level
    editor.takeKeysOfHost();

    // The level gets -20, the octave 2 and the semitone 3, and the last Tab goes on to the knob
    // behind them.
    for (auto* text : { "-20", "2", "3" })
    {
        editor.type (text);
        editor.key ("Tab");
    }

    // Back to the semitone, where 4 replaces the 3. So Tab has to lead in both directions.
    editor.key ("shift+Tab");
    editor.type ("4");
    editor.key ("Return");
    EXPECT_EQ (editor.takeKeysOfHost(), std::vector<std::string>());

    const auto chunk = fennik.plugin.chunk();
    ASSERT_TRUE (fennik.document->setStateInformation (chunk.data(), chunk.size()));

    for (auto& [index, text] : { std::pair (SoundParameter::osc1Level, "-20.0"), { SoundParameter::osc1Octave, "2" }, { SoundParameter::osc1Semitone, "4" } })
        EXPECT_EQ (fennik.sound().getValueText (index, fennik.sound().getValueNoUndo (index)), text);
}

TEST (Knob, ATypedValueIsForTheInstrumentThatItWasTypedFor)
{
    fennik::PlayedInstrument fennik;
    // The state before anything is typed. It is put back below while a text is still open.
    const auto other = fennik.plugin.chunk();

    // Reads the level from the plug-in by way of the test's document. EXPECT is used because
    // ASSERT can't leave a function that returns a value.
    const auto getLevel = [&]
    {
        const auto chunk = fennik.plugin.chunk();
        EXPECT_TRUE (fennik.document->setStateInformation (chunk.data(), chunk.size()));
        return fennik.sound().getValueText (SoundParameter::osc1Level, fennik.sound().getValueNoUndo (SoundParameter::osc1Level));
    };

    const auto usual = getLevel();
    {
        Editor editor (fennik.plugin);
        editor.click (549, 24); // Sound

        // Leaves the text open, as no Return follows. What becomes of the value depends on what
        // happens next.
        const auto type = [&] (const char* text)
        {
            editor.click (43, 231, Editor::right); // the first oscillator's level
            editor.type (text);
        };

        type ("-20");
        editor.takeKeysOfHost();
        // A shortcut isn't text: it goes on to the host, and the value typed so far is taken, so
        // that a host that saves now finds it in the project.
        editor.key ("ctrl+s");
        EXPECT_EQ (editor.takeKeysOfHost(), (std::vector<std::string> { "s", "-s" }));
        EXPECT_EQ (getLevel(), "-20.0");

        type ("-30");
        // The instrument changes under the open text. The -30 was meant for the old one, so not
        // even the Return that follows may put it into the new one.
        fennik.plugin.setChunk (other);
        editor.idle (200);
        editor.key ("Return");
        EXPECT_EQ (getLevel(), usual);

        // The window closes at the end of this block with the text still open, and the value has
        // to be kept.
        type ("-40");
    }
    EXPECT_EQ (getLevel(), "-40.0") << "the window was closed";
}

TEST (Keyboard, BelongsToTheHostOnceTheUserLeavesAText)
{
    Plugin plugin ("Fennik");
    Editor editor (plugin);
    editor.click (485, 24);
    editor.click (374, 278); // the layer's name
    editor.type ("a");
    // A drag on another control takes the user out of the text without a Return.
    editor.drag (1110, 370, 1110, 350); // its octave
    // What was typed before doesn't count, only the space that follows.
    editor.takeKeysOfHost();
    editor.key ("space");
    EXPECT_EQ (editor.takeKeysOfHost(), (std::vector<std::string> { "space", "-space" }));
}

TEST (Button, ComesUpWhenThePressedMouseLeavesIt)
{
    Plugin plugin ("Fennik");
    Editor editor (plugin);
    editor.click (244, 24);
    // Beside the button, so its usual colour is taken without the mouse over it.
    editor.moveTo (848, 320);
    // A point at the button's left, away from the mouse at 848, so the pointer can't cover it.
    const auto getColour = [&] { return editor.screenshot().at (760, 372); }; // of "Save instrument"
    const auto usual = getColour();

    editor.moveTo (848, 372);
    editor.press();
    EXPECT_NE (getColour(), usual);
    // Back to where the usual colour was taken, still pressed, and let go only there. Any
    // difference that is left comes from the button and not from the place of the mouse.
    editor.moveTo (848, 320);
    editor.release();
    EXPECT_EQ (getColour(), usual);
}

TEST (FileDialog, TakesATypedNameAtOnceWhereTheDesktopHasNone)
{
    // With a PATH of its own the plug-in finds no program of the desktop that could show a dialog.
    // The other folder keeps the saved file out of the real home. Both are set before the plug-in
    // is made.
    const ScopedFolder home ("HOME", "home-"), programs ("PATH", "programs-");
    Plugin plugin ("Fennik");
    Editor editor (plugin);
    editor.click (244, 24);
    editor.click (848, 372); // Save instrument

    // Up to five seconds for the dialog to take the keyboard from the host.
    for (int i = 0; i < 100 && editor.hostHasKeyboard(); ++i)
        editor.idle (50);

    editor.type ("Dune");
    editor.key ("Return");
    // Only "Dune" was typed, so the folder and the ending have to come from the plug-in.
    const auto file = home.path / "Corvane/Fennik/Instruments/Dune.fennikinstrument";

    for (int i = 0; i < 100 && ! std::filesystem::exists (file); ++i)
        editor.idle (50);

    EXPECT_TRUE (std::filesystem::exists (file));
}

TEST (Preferences, ReachWindowsThatAreOpen)
{
    // A home of its own, so that the chosen size doesn't stay for the tests that follow.
    const ScopedFolder home ("HOME", "home-");
    Plugin first ("Fennik"), second ("Fennik");
    Editor below (first), editor (second);
    const int width = editor.width();
    below.idle (4000); // JUCE treats a window differently that wasn't drawn for some seconds

    editor.click (1261, 24);
    editor.click (728, 144); // 125 %

    // Only the other window is given time here, so it has to take up the new size by itself.
    for (int i = 0; i < 100 && below.width() == width; ++i)
        below.idle (50);

    EXPECT_EQ (below.width(), width * 5 / 4);
}

TEST (Preferences, ASizeBeyondTheScreenLeavesTheSettingsInReach)
{
    const ScopedFolder home ("HOME", "home-");
    Plugin plugin ("Fennik");
    Editor editor (plugin);
    const auto screen = editor.wholeScreen();
    const int width = editor.width();

    editor.click (1261, 24);
    editor.click (824, 144); // 200 %
    editor.idle (200);
    ASSERT_LT (screen.width, 2 * width) << "the test needs a screen that is too small";
    // The window grows, but only as far as the screen allows, so its settings can still be
    // clicked.
    EXPECT_LE (editor.width(), screen.width);
    EXPECT_LE (editor.height(), screen.height);
    EXPECT_GT (editor.width(), width);

    // The size that came out lies somewhere between 100 % and 200 %. Places are given for 100 %,
    // so they are multiplied by it before the click.
    const auto scale = (double) editor.width() / width;
    editor.idle (1200); // a change of its size would count as the user's now
    editor.click ((int) (632 * scale), (int) (144 * scale)); // 75 %
    editor.idle (200);
    EXPECT_EQ (editor.width(), width * 3 / 4);
}

// A clean picture of a sine rises without jumps from one column to the next, so a break in the
// line shows as a steep step.
TEST (Scope, ShowsTheSoundAlone)
{
    Plugin plugin ("Fennik");
    plugin.start (48000.0, 480);
    Editor editor (plugin);
    editor.click (1261, 24);
    editor.drag (914, 598, 914, 800); // more at a time
    editor.drag (1014, 598, 1014, 560); // and higher
    plugin.queueMidi (0, { 0x90, 24, 100 }); // a sine

    plugin.process (9600, {}, { 480 });
    int steepest = 0, highest = 0;

    for (int i = 0; i < 10; ++i)
    {
        // 960 samples are 20 ms, as long as the window is given to draw, so sound and picture move
        // on at the same pace.
        plugin.process (960, {}, { 480 });
        editor.idle (20);
        const auto picture = editor.screenshot().crop (880, 190, 370, 350);
        // Goes down a column to the first pixel whose red reaches 0xa0, which is the line. Without
        // one it ends at the bottom row.
        const auto findLine = [&] (int x)
        {
            int y = 0;
            while (y < picture.height - 1 && picture.at (x, y) >> 16 < 0xa0)
                ++y;

            return y;
        };

        for (int x = 1; x < picture.width; ++x)
        {
            steepest = std::max (steepest, std::abs (findLine (x) - findLine (x - 1)));
            // Height above the middle, which is row 175 of 350. A column without a line gives a
            // negative number and can't raise it.
            highest = std::max (highest, picture.height / 2 - findLine (x));
        }
    }

    // A flat or missing line would have no steep steps either, so the wave has to be seen first.
    EXPECT_GT (highest, 30);
    EXPECT_LT (steepest, 10);
}
