// A user records how he moves the first two macros.

#include "PlayedInstrument.h"
#include "tests/host/Editor.h"

#include <gtest/gtest.h>

#include <optional>

using namespace fennik;

namespace
{

class Movement : public testing::Test, protected PlayedInstrument
{
protected:
    static constexpr int beat = 24000; // in samples, at 120 to the minute

    void open()
    {
        load();
        plugin.start (48000.0, 480);
        editor.emplace (plugin);
    }

    void play (double beats)
    {
        plugin.process ((int) (beats * beat), {}, { 480 });
        editor->idle (100);
    }

    void clickRecord()
    {
        editor->click (845, 24); // the page
        editor->click (1030, 480);
        editor->click (424, 24); // back to where the macros are
        editor->idle (200);
    }

    /** Holds the thumb in the ring at some height for so many beats. */
    void holdAt (int height, double beats)
    {
        editor->moveTo (214, height);
        play (beats);
    }

    std::optional<host::Editor> editor;
};

} // namespace

TEST_F (Movement, IsRepeatedInTempoAndKeptInTheProject)
{
    document->setValueNoUndo (InstrumentParameter::modSeqActive, 1.0f);
    document->setValueNoUndo (InstrumentParameter::modSeqLoop, 1.0f);
    document->setValueNoUndo (InstrumentParameter::modSeqLength, 3.0f / 9998.0f);
    open();

    clickRecord();
    editor->moveTo (20, 456);
    editor->press();
    holdAt (350, 1.0);
    const auto low = plugin.parameter (1);
    holdAt (150, 2.0);
    const auto high = plugin.parameter (1);
    editor->release();
    play (1.0); // to the end of the round
    clickRecord();
    ASSERT_GT (high, low + 0.3f);

    play (0.5);
    EXPECT_NEAR (plugin.parameter (1), low, 0.01f);
    play (1.0);
    EXPECT_NEAR (plugin.parameter (1), high, 0.01f);

    EXPECT_EQ (plugin.audioFaults(), std::set<std::string>());

    const auto project = plugin.chunk();
    editor.reset();
    plugin.stop();

    host::Plugin other ("Fennik");
    other.setChunk (project);
    other.start (48000.0, 480);
    host::Editor window (other);
    other.process (beat / 2, {}, { 480 });
    window.idle (100);
    EXPECT_NEAR (other.parameter (1), low, 0.01f);
    other.process (beat, {}, { 480 });
    window.idle (100);
    EXPECT_NEAR (other.parameter (1), high, 0.01f);
}
