// The user edits modulation on the widgets: arms sources, and moves the twins of knobs.

#include "instrument/model/ParameterIndices.h"
#include "instrument/shell/AurikAudioProcessor.h"

#include <gtest/gtest.h>

namespace fennik
{

// The fixture owns a processor, drives its controller the way widgets would, and listens to it. A
// test presses source buttons or moves a twin, then reads the matrix back with getAssignment, and
// reads from shown what the controller announced. Both views matter: a value can be stored
// correctly and still never reach a widget.
class AssignmentModeTest : public testing::Test, private Controller::Listener
{
protected:
    AssignmentModeTest()
    {
        // With every slot emptied first, tests can name the slot a new assignment will land in,
        // whatever a new document contains. It happens before addListener, so shown starts out
        // empty.
        for (int slot = 0; slot < 200; ++slot)
            setAssignment (slot, unused);

        controller.addListener (this);
    }

    // The body of a destructor runs before the members go, so the controller is still there to be
    // told.
    ~AssignmentModeTest() override { controller.removeListener (this); }

    static GlobalParameterId globalId (int index) { return getParameterId (DocumentType::global, 0, index); }
    // selectedSoundPart stands for whichever sound is selected, so this id follows soundSelect.
    // The twins and menus below take part 0 and borrow the index of the sound parameter they
    // belong to.
    static GlobalParameterId soundId (int index) { return getParameterId (DocumentType::sound, selectedSoundPart, index); }
    static GlobalParameterId twinOf (int index) { return getParameterId (DocumentType::soundDest, 0, index); }
    static GlobalParameterId menuOf (int index) { return getParameterId (DocumentType::soundSource, 0, index); }

    void press (int button, bool on = true) { controller.setParameterValue (globalId (button), on ? 1.0f : 0.0f); }
    bool isOn (int button) const { return controller.getParameterValue (globalId (button)) > 0.0f; }
    // The status texts lie one after another from assignStatusOff, so the number of a source is
    // its offset.
    juce::String getStatus (int source) const { return controller.getParameterString (globalId (GlobalParameter::assignStatusOff + source)); }

    /** Source 1, source 2, destination, and the depth from -1 to 1. */
    std::array<float, 4> getAssignment (int slot) const
    {
        // The four values of a row have consecutive indices. They are read as plain values, so
        // that sources and destinations compare as their numbers.
        std::array<float, 4> values {};
        for (int i = 0; i < 4; ++i)
            values[(size_t) i] = controller.getPlainParameterValue (soundId (SoundParameter::assignSource1 (slot) + i));
        return values;
    }

    // Source 1 is written before source 2 on purpose: choosing the former may fill in the latter,
    // and the value given here has to win.
    void setAssignment (int slot, std::array<float, 4> values)
    {
        for (int i = 0; i < 4; ++i)
        {
            const auto id = soundId (SoundParameter::assignSource1 (slot) + i);
            controller.setParameterValue (id, controller.plainToNormalised (id, values[(size_t) i]));
        }
    }

    // Declared first, so JUCE is up before the processor is built and is shut down after it is
    // destroyed.
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    AurikAudioProcessor processor;
    AurikController& controller = processor.getController();
    // The last value announced for an id. Reading an id that was never announced gives 0, so an
    // expected 0.5 also proves that there was an announcement.
    std::map<GlobalParameterId, float> shown;

    static constexpr int velocity = 3, lfo1 = 14, key = 2, pan = SoundParameter::pan, cutoff = SoundParameter::filter1Cutoff;
    // What a free row looks like. A depth of 0 alone doesn't make a row free, as
    // AFullMatrixTakesNoMore shows.
    static constexpr std::array<float, 4> unused { 0.0f, 0.0f, 0.0f, 0.0f };

private:
    void parameterChanged (GlobalParameterId id, float value) override { shown[id] = value; }
    void refreshAllComponents() override {}
};

TEST_F (AssignmentModeTest, ARowThatIsFilledByHandMovesSomething)
{
    const auto choose = [this] (int index, int plain) { controller.setParameterValue (soundId (index), controller.plainToNormalised (soundId (index), (float) plain)); };
    choose (SoundParameter::assignSource1 (6), lfo1);
    choose (SoundParameter::assignDestination (6), pan);
    // Nobody chose source 2: the controller set it to max along with the rest. The depth is still
    // 0.
    EXPECT_EQ (getAssignment (6), (std::array<float, 4> { lfo1, ModulationSource::max, pan, 0.0f }));

    choose (SoundParameter::assignSource2 (6), velocity);
    choose (SoundParameter::assignSource1 (6), key);
    EXPECT_EQ (getAssignment (6)[1], velocity) << "what was chosen stays";

    // Here off is chosen by hand while source 1 is set, so a later change of source 1 must not
    // fill it in again.
    choose (SoundParameter::assignSource2 (6), ModulationSource::off);
    choose (SoundParameter::assignSource1 (6), velocity);
    EXPECT_EQ (getAssignment (6)[1], ModulationSource::off) << "a muted row stays so";

    // JUCE begins a new transaction after an undo, so what row 7 gets isn't joined to the choices
    // above. Choosing its source 1 also fills source 2, and the single undo has to take back both.
    controller.getCurrentDocument().getUndoManager()->undo();
    choose (SoundParameter::assignSource1 (7), lfo1);
    controller.getCurrentDocument().getUndoManager()->undo();
    EXPECT_EQ (getAssignment (7), unused) << "in one step";
}

TEST_F (AssignmentModeTest, UpToTwoSourcesAreArmed)
{
    press (GlobalParameter::assignLfo1);
    EXPECT_TRUE (isOn (GlobalParameter::assignActive));
    press (GlobalParameter::assignVelocity);
    // Two are armed already, so the third press is refused and neither of the others gives way.
    press (GlobalParameter::assignKey);
    EXPECT_FALSE (isOn (GlobalParameter::assignKey));

    // A twin maps 0 to 1 onto a depth from -1 to 1: 2 * 0.75 - 1 = 0.5. Velocity (3) comes before
    // LFO 1 (14) in the row although it was armed later.
    controller.setParameterValue (twinOf (pan), 0.75f);
    EXPECT_EQ (getAssignment (0), (std::array<float, 4> { velocity, lfo1, pan, 0.5f }));

    press (GlobalParameter::assignLfo1, false);
    press (GlobalParameter::assignVelocity, false);
    EXPECT_FALSE (isOn (GlobalParameter::assignActive));

    // Slot 0 is taken, so slot 1 is where a new row would have appeared.
    controller.setParameterValue (twinOf (cutoff), 0.75f);
    EXPECT_EQ (getAssignment (1), unused) << "nothing is armed";
}

TEST_F (AssignmentModeTest, ATwinCreatesChangesAndRemovesItsAssignment)
{
    // Another source already holds slot 0. The new row must therefore go to slot 1, and this one
    // must come through the whole test unchanged.
    setAssignment (0, { key, 1.0f, cutoff, 0.25f });
    press (GlobalParameter::assignLfo1);

    juce::UndoManager& history = *controller.getCurrentDocument().getUndoManager();
    controller.setParameterValue (twinOf (pan), 0.75f);
    EXPECT_EQ (getAssignment (1), (std::array<float, 4> { lfo1, 1.0f, pan, 0.5f }));
    EXPECT_EQ (shown[twinOf (pan)], 0.75f);
    // The menu's string holds the numbers of the slots that move pan, with a bar after each.
    EXPECT_EQ (controller.getParameterString (menuOf (pan)), "1|");

    history.undo();
    EXPECT_EQ (getAssignment (1), unused) << "one step";
    // The centre means a depth of 0, so the widget has to be told to spring back when its row is
    // undone.
    EXPECT_EQ (shown[twinOf (pan)], 0.5f);
    history.redo();

    // The redo has restored the row, so this move finds it and changes slot 1 in place: 2 * 0.25 -
    // 1 = -0.5.
    controller.setParameterValue (twinOf (pan), 0.25f);
    EXPECT_EQ (getAssignment (1), (std::array<float, 4> { lfo1, 1.0f, pan, -0.5f }));
    EXPECT_EQ (controller.getParameterValue (twinOf (pan)), 0.25f);
    // Slot 0 does move the cutoff, but from key, which isn't armed. Twins show the depth for the
    // armed sources.
    EXPECT_EQ (controller.getParameterValue (twinOf (cutoff)), 0.5f) << "another source's";

    // Back at the centre the depth is 0, and the row is freed with all its four values, not kept
    // as one that does nothing.
    controller.setParameterValue (twinOf (pan), 0.5f);
    EXPECT_EQ (getAssignment (1), unused);
    EXPECT_EQ (controller.getParameterString (menuOf (pan)), "");
    EXPECT_EQ (getAssignment (0), (std::array<float, 4> { key, 1.0f, cutoff, 0.25f }));
}

TEST_F (AssignmentModeTest, TwinsCountInSemitonesWherePitchMoves)
{
    // A twin at 0.75 is a depth of 0.5, and the text fits its square, 0.25: that is 25.0 percent
    // for pan, and 0.25 * 128 = 32.0 for pitch. Reading the text has to invert this exactly, or
    // typing a shown value would move the twin.
    for (const auto& [twin, text, unit] : { std::tuple (twinOf (SoundParameter::osc2Pitch), "32.0", "s.c"), std::tuple (twinOf (pan), "25.0", "%") })
    {
        EXPECT_EQ (controller.getParameterText (twin, 0.75f), text);
        EXPECT_EQ (controller.getParameterUnit (twin), unit);
        EXPECT_FLOAT_EQ (controller.getParameterValueFromText (twin, text), 0.75f);
        EXPECT_EQ (controller.getParameterDefaultValue (twin), 0.5f);
    }
}

TEST_F (AssignmentModeTest, AFullMatrixTakesNoMore)
{
    // These rows have a depth of 0 and still count as taken, because their sources and destination
    // are set.
    for (int slot = 0; slot < 200; ++slot)
        setAssignment (slot, { key, 1.0f, cutoff, 0.0f });

    press (GlobalParameter::assignLfo1);
    // With no free slot the move is dropped. The last row is checked because it would be the
    // likeliest to be overwritten.
    controller.setParameterValue (twinOf (pan), 0.75f);
    EXPECT_EQ (controller.getParameterString (menuOf (pan)), "");
    EXPECT_EQ (getAssignment (199), (std::array<float, 4> { key, 1.0f, cutoff, 0.0f }));
}

TEST_F (AssignmentModeTest, MenusListWhatModulatesAParameterAndArmIt)
{
    // Two other buttons are on beforehand, so choosing from the menu has to release sources as
    // well as arm them.
    press (GlobalParameter::assignKey);
    press (GlobalParameter::assignRnd1);
    setAssignment (3, { key, 1.0f, pan, 0.5f });
    setAssignment (17, { lfo1, velocity, pan, -0.5f });
    EXPECT_EQ (controller.getParameterString (menuOf (pan)), "3|17|");

    // The value is a position in the list, not a slot: 1 is the second entry, slot 17. Its depth
    // of -0.5 puts the twin at (-0.5 + 1) / 2 = 0.25.
    controller.setParameterValue (menuOf (pan), controller.plainToNormalised (menuOf (pan), 1.0f));
    EXPECT_TRUE (isOn (GlobalParameter::assignLfo1) && isOn (GlobalParameter::assignVelocity));
    EXPECT_FALSE (isOn (GlobalParameter::assignKey) || isOn (GlobalParameter::assignRnd1));
    EXPECT_EQ (shown[twinOf (pan)], 0.25f);

    controller.setParameterValue (menuOf (pan), controller.plainToNormalised (menuOf (pan), 0.0f));
    EXPECT_TRUE (isOn (GlobalParameter::assignKey));
    // The second source of slot 3 is max, which stands for no second source here, so its button
    // stays off.
    EXPECT_FALSE (isOn (GlobalParameter::assignLfo1) || isOn (GlobalParameter::assignVelocity) || isOn (GlobalParameter::assignMax));

    controller.setParameterValue (menuOf (pan), controller.plainToNormalised (menuOf (pan), 2.0f));
    EXPECT_TRUE (isOn (GlobalParameter::assignKey)) << "there is no third";
}

TEST_F (AssignmentModeTest, SourcesTellWhatTheyModulate)
{
    const juce::String name = AurikParameterManager::getDescriptor (DocumentType::sound, pan).longName;
    setAssignment (0, { lfo1, 1.0f, pan, 0.5f });
    // The texts below show the square of the depth with its sign kept: 0.5 gives 25.0%, and -1/3
    // gives -1/9, or -11.1%.
    setAssignment (5, { lfo1, velocity, pan, -1.0f / 3.0f });
    EXPECT_EQ (getStatus (lfo1), name + ": 25.0%, x Vel " + name + ": -11.1%");
    // Velocity is the second source of slot 5. Seen from there, the text names the other one, LFO
    // 1, as the factor.
    EXPECT_EQ (getStatus (velocity), "x LFO 1 " + name + ": -11.1%");
    EXPECT_EQ (getStatus (key), "");
}

TEST_F (AssignmentModeTest, EachSoundHasItsOwn)
{
    press (GlobalParameter::assignLfo1);
    controller.setParameterValue (twinOf (pan), 0.75f);
    press (GlobalParameter::addSound);

    // Twin ids carry part 0 for whichever sound is selected, so a new selection changes their
    // values but not their ids. The controller has to announce them again, or widgets would go on
    // showing the previous sound.
    const auto select = [&] (int sound) {
        const auto id = getParameterId (DocumentType::instrument, 0, InstrumentParameter::soundSelect);
        controller.setParameterValue (id, controller.plainToNormalised (id, (float) sound));
    };

    select (1);
    EXPECT_EQ (shown[twinOf (pan)], 0.5f);
    EXPECT_EQ (getStatus (lfo1), "");
    select (0);
    // The assignment stayed in the first sound's own matrix and is read from there again.
    EXPECT_EQ (shown[twinOf (pan)], 0.75f);
    EXPECT_NE (getStatus (lfo1), "");
}

} // namespace fennik
