// Where values go that the user, the engine and the host change, and what command parameters do.

#include "instrument/model/ParameterIndices.h"
#include "instrument/model/SoundDocument.h"
#include "instrument/shell/AurikAudioProcessor.h"

#include <gtest/gtest.h>

namespace fennik
{

namespace
{

// Global and instrument parameters are addressed with part 0; sounds are numbered from 0 by their
// part.
GlobalParameterId globalId (int index) { return getParameterId (DocumentType::global, 0, index); }
GlobalParameterId instrumentId (int index) { return getParameterId (DocumentType::instrument, 0, index); }
GlobalParameterId soundId (int part, int index) { return getParameterId (DocumentType::sound, part, index); }

} // namespace

// The fixture listens on two sides. As a listener of the processor it records what a host would
// hear: slot values, gestures and updates. As a listener of the controller it records what a
// window would show. Tests change something through the controller, a slot or a block of audio,
// and then check that documents, slots, engine and both records agree.
class ControllerTest : public testing::Test, private juce::AudioProcessorListener, private Controller::Listener
{
protected:
    ControllerTest()
    {
        // Both listeners join once the processor is complete, so the records start without
        // anything from its construction.
        processor.addListener (this);
        controller.addListener (this);
    }

    ~ControllerTest() override
    {
        controller.removeListener (this);
        processor.removeListener (this);
    }

    // Parameters are set from 0 to 1; this takes choices, switches and tempos in their own units.
    void setPlain (GlobalParameterId id, float plain)
    {
        controller.setParameterValue (id, controller.plainToNormalised (id, plain));
    }

    float get (GlobalParameterId id) const { return controller.getParameterValue (id); }
    int getNumSounds() const { return controller.getCurrentDocument().getNumChildrenOfType (DocumentType::sound); }
    // Writing 1 is the whole press. Nothing is set back to 0, and a second write of 1 acts again.
    void press (int command) { controller.setParameterValue (globalId (command), 1.0f); }

    /** One block of the host, and what the timer does after it. */
    void playBlock()
    {
        juce::AudioBuffer<float> buffer (2, 64);
        juce::MidiBuffer midi;
        processor.processBlock (buffer, midi);
        // The block leaves its values waiting, and this call brings them to the documents. Tests
        // that need something to happen in between spell out both steps instead of calling
        // playBlock.
        processor.deliverEngineValues();
    }

    // Members are destroyed in reverse order, so JUCE outlasts the processor.
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    AurikAudioProcessor processor;
    AurikController& controller = processor.getController();

    std::vector<std::pair<int, float>> hostAutomation;
    // A beginning is kept as the slot and an end as its negative, so { 38, -38 } is one complete
    // gesture. For slot 0 the two would look alike.
    std::vector<int> hostGestures;
    int numHostUpdates = 0;
    std::map<GlobalParameterId, float> shownValues;
    // It starts as a function that does nothing because parameterChanged calls it unconditionally,
    // and calling an empty std::function throws.
    std::function<void()> onShown = [] {};

private:
    void audioProcessorParameterChanged (juce::AudioProcessor*, int slot, float value) override
    {
        hostAutomation.push_back ({ slot, value });
    }

    void audioProcessorChanged (juce::AudioProcessor*, const ChangeDetails&) override { ++numHostUpdates; }
    void audioProcessorParameterChangeGestureBegin (juce::AudioProcessor*, int slot) override { hostGestures.push_back (slot); }
    void audioProcessorParameterChangeGestureEnd (juce::AudioProcessor*, int slot) override { hostGestures.push_back (-slot); }
    void parameterChanged (GlobalParameterId id, float value) override
    {
        shownValues[id] = value;
        onShown();
    }

    void refreshAllComponents() override {}
};

TEST_F (ControllerTest, TheHostHearsOfWhatItsSlotsDrive)
{
    press (GlobalParameter::addSound);
    // The first LFO's slots now point at the second sound while the second LFO's stay with the
    // first. That is why slot 38 belongs to sound 1 and slot 39 to sound 0 in the cases below.
    setPlain (instrumentId (InstrumentParameter::lfo1Select), 1.0f);

    const struct { GlobalParameterId id; int slot; } cases[] = {
        { instrumentId (SoundParameter::macro (4)), 4 },          { instrumentId (SoundParameter::arpLatch), 35 },
        { instrumentId (SoundParameter::volume), 37 },            { soundId (1, SoundParameter::lfo1Level), 38 },
        { soundId (0, SoundParameter::lfo1Level), noParameter },  { soundId (0, SoundParameter::lfo2Level), 39 },
        { soundId (0, SoundParameter::oscLevel (0)), noParameter },
    };

    for (const auto& c : cases)
    {
        hostAutomation.clear();
        hostGestures.clear();
        controller.beginParameterGesture (c.id);
        controller.setParameterValue (c.id, 0.25f);
        controller.endParameterGesture (c.id);

        EXPECT_EQ (get (c.id), 0.25f);
        EXPECT_EQ (shownValues[c.id], 0.25f);

        if (c.slot == noParameter)
        {
            // A parameter that no slot drives is still stored and shown, but the host gets neither
            // a value nor a gesture.
            EXPECT_TRUE (hostAutomation.empty() && hostGestures.empty()) << std::hex << c.id;
            continue;
        }

        // One change must reach the host once, though it is stored under two ids. The assertion
        // also guards the access to the first element.
        ASSERT_EQ (hostAutomation.size(), 1u) << c.slot;
        EXPECT_EQ (hostAutomation[0], std::pair (c.slot, 0.25f));
        EXPECT_EQ (hostGestures, std::vector<int> ({ c.slot, -c.slot }));
        EXPECT_EQ (processor.getAutomationSlot (c.slot).getValue(), 0.25f);
        // A slot's number is a parameter id as well. Reading it and watching it must give the same
        // value as the parameter it drives.
        EXPECT_EQ (get (c.slot), 0.25f);
        EXPECT_EQ (shownValues[c.slot], 0.25f);
    }
}

TEST_F (ControllerTest, TheHostHearsOnceOfEachThingThatWouldBeLost)
{
    press (GlobalParameter::addSound);

    // All gestures are open before the first value arrives and close after the last, so two drags
    // overlap as they would with several fingers. Three values each still make one update in
    // total.
    const auto drag = [&] (std::vector<GlobalParameterId> ids)
    {
        for (const auto id : ids)
            controller.beginParameterGesture (id);

        for (const float value : { 0.1f, 0.2f, 0.3f })
            for (const auto id : ids)
                controller.setParameterValue (id, value);

        for (const auto id : ids)
            controller.endParameterGesture (id);
    };

    const GlobalParameterId level = soundId (0, SoundParameter::oscLevel (0)), sample = soundId (0, SoundParameter::oscSamplePath (1));

    // The cases run in this order on one instrument and build on each other: the same sample is
    // the same because of the case before it, and the destination needs the source that was armed
    // just above. A count of 0 belongs to what the host hears through its slots or what isn't
    // worth an update, such as a selection, a zoom or a preference.
    const struct { const char* action; std::function<void()> act; int numUpdates; } cases[] = {
        { "a drag", [&] { drag ({ level }); }, 1 },
        { "a drag of two things", [&] { drag ({ level, soundId (1, SoundParameter::oscLevel (1)) }); }, 1 },
        { "a click from which other values follow", [&] { setPlain (soundId (0, SoundParameter::fxActive (0)), 1.0f); }, 1 },
        { "another sample", [&] { controller.setParameterString (sample, "missing.wav"); }, 1 },
        { "the same sample", [&] { controller.setParameterString (sample, "missing.wav"); }, 0 },
        { "a movement that was recorded", [&] { controller.engineValueChanged (instrumentId (InstrumentParameter::modSeqPattern), 0.0f); }, 1 },
        { "a macro, which the host hears of by itself", [&] { drag ({ instrumentId (SoundParameter::macro (4)) }); }, 0 },
        { "the pitch wheel", [&] { drag ({ instrumentId (SoundParameter::pitchBend) }); }, 0 },
        { "a look at another layer", [&] { setPlain (instrumentId (InstrumentParameter::soundSelect), 0.0f); }, 0 },
        { "a closer look at an envelope", [&] { drag ({ soundId (0, SoundParameter::envZoom (3)) }); }, 0 },
        { "a source that is armed", [&] { press (GlobalParameter::assignLfo1); }, 0 },
        { "a destination for it", [&] { drag ({ getParameterId (DocumentType::soundDest, 0, SoundParameter::oscLevel (0)) }); }, 1 },
        { "a preference", [&] { drag ({ globalId (GlobalParameter::editorSize) }); }, 0 },
    };

    for (const auto& c : cases)
    {
        // Just the count starts anew; what earlier cases have set stays.
        numHostUpdates = 0;
        c.act();
        EXPECT_EQ (numHostUpdates, c.numUpdates) << c.action;
    }
}

TEST_F (ControllerTest, TheHostsOwnParametersHaveGestures)
{
    controller.beginParameterGesture (38); // the level of an LFO
    controller.setParameterValue (38, 0.25f);
    controller.endParameterGesture (38);
    // Slot 38 and the level it drives are two ids for one thing, yet the host gets a single pair.
    EXPECT_EQ (hostGestures, std::vector<int> ({ 38, -38 }));
}

TEST_F (ControllerTest, AGestureEndsWhereItBegan)
{
    // This saves an instrument whose first LFO slots point at a second sound, which it doesn't
    // have. There, slot 38 no longer drives the level that is held below.
    setPlain (instrumentId (InstrumentParameter::lfo1Select), 1.0f);
    juce::MemoryBlock otherInstrument;
    processor.getStateInformation (otherInstrument);
    setPlain (instrumentId (InstrumentParameter::lfo1Select), 0.0f);

    controller.beginParameterGesture (soundId (0, SoundParameter::lfo1Level));
    processor.setStateInformation (otherInstrument.getData(), (int) otherInstrument.getSize());
    // If the end looked up the slot again, it would find none, and the host would be left with a
    // gesture that never closes. The slot has to be remembered from the beginning.
    controller.endParameterGesture (soundId (0, SoundParameter::lfo1Level));
    EXPECT_EQ (hostGestures, std::vector<int> ({ 38, -38 }));
}

TEST_F (ControllerTest, ASlotMayDriveNothing)
{
    // There is one sound, so a selection of 3 leads nowhere.
    setPlain (instrumentId (InstrumentParameter::lfo1Select), 3.0f);
    processor.getAutomationSlot (38).setValue (0.25f);
    playBlock();
    // The slot is also set from the window's side, under its own id, and has to keep that value
    // too. The level of the first sound stays at 1, where it was.
    controller.setParameterValue (38, 0.5f);
    playBlock();

    EXPECT_EQ (processor.getAutomationSlot (38).getValue(), 0.5f) << "hosts expect their own value back";
    EXPECT_EQ (get (soundId (0, SoundParameter::lfo1Level)), 1.0f);
}

TEST_F (ControllerTest, TheHostsValuesReachTheDocumentsAndComeBack)
{
    juce::AudioProcessorParameter& slot = processor.getAutomationSlot (7);
    const GlobalParameterId macro = instrumentId (SoundParameter::macro (7));

    slot.setValue (0.75f);
    EXPECT_EQ (slot.getValue(), 0.75f) << "before the engine has played";
    // The value travels from the slot through the block to the document, and from there to the
    // window.
    playBlock();
    EXPECT_EQ (get (macro), 0.75f);
    EXPECT_EQ (shownValues[macro], 0.75f);
    // What the host automates must not fill the undo history.
    EXPECT_EQ (controller.getCurrentDocument().getUndoManager()->getNumActionsInCurrentTransaction(), 0);

    // NaN is dropped and the last value stays.
    slot.setValue (std::nanf (""));
    EXPECT_EQ (slot.getValue(), 0.75f);

    // What the engine says of an older value doesn't move a knob that the user holds.
    slot.setValue (0.1f);
    juce::AudioBuffer<float> buffer (2, 64);
    juce::MidiBuffer midi;
    processor.processBlock (buffer, midi);
    // The block has already taken 0.1, which is still waiting when the user sets 0.9. The delivery
    // that follows carries the older value and must lose.
    controller.setParameterValue (macro, 0.9f);
    processor.deliverEngineValues();
    EXPECT_EQ (get (macro), 0.9f);
    // This block plays with the 0.9, so what comes back now agrees with the knob and with the
    // slot.
    playBlock();
    EXPECT_EQ (get (macro), 0.9f);
    EXPECT_EQ (slot.getValue(), 0.9f);
}

TEST_F (ControllerTest, TheHostNeverReadsAnOlderValueThanItsLast)
{
    AutomationSlot& slot = processor.getAutomationSlot (37);
    const GlobalParameterId volume = instrumentId (SoundParameter::volume);
    juce::AudioBuffer<float> buffer (2, 64);
    juce::MidiBuffer midi;

    // A render is done with many blocks before the documents hear of the first one.
    for (const float value : { 0.25f, 0.75f, 0.25f, 0.75f, 0.25f })
    {
        // Nothing is delivered in the loop. The values alternate so that the first equals the
        // last: comparing values alone couldn't tell an old one from the newest.
        slot.setValue (value);
        processor.processBlock (buffer, midi);
    }

    int numLooks = 0;
    // The slot is read in the middle of the delivery, whenever something is announced. An
    // intermediate 0.75 written back to it would be caught here, though it would be gone by the
    // end.
    onShown = [&] {
        EXPECT_EQ (slot.getValue(), 0.25f);
        ++numLooks;
    };
    processor.deliverEngineValues();
    // Without this, a delivery that announced nothing would pass unchecked.
    EXPECT_GT (numLooks, 0);
    EXPECT_EQ (get (volume), 0.25f);

    // It sets the next one while the documents take that.
    slot.setValue (0.5f);
    processor.processBlock (buffer, midi);
    // The host sets 0.75 while 0.5 is being delivered. Writing the delivered value back to the
    // slot would wipe out the newer one.
    onShown = [&] { slot.setValue (0.75f); };
    processor.deliverEngineValues();
    // Otherwise the next playBlock would set the slot again from inside its own delivery.
    onShown = [] {};
    EXPECT_EQ (slot.getValue(), 0.75f);
    playBlock();
    EXPECT_EQ (get (volume), 0.75f);
}

TEST_F (ControllerTest, WhatTheHostSetsLongAfterTheLastBlockIsSaved)
{
    AutomationSlot& slot = processor.getAutomationSlot (3);
    juce::AudioBuffer<float> buffer (2, 64);
    juce::MidiBuffer midi;
    slot.setValue (0.25f);
    processor.processBlock (buffer, midi); // of which the documents hear only when they are saved
    slot.setValue (0.75f);
    // The wait puts more than half a second between the last block and the saving, and no further
    // block comes to pick up the 0.75.
    juce::Thread::sleep (600);

    juce::MemoryBlock state;
    // Two values are waiting, 0.25 from the block and 0.75 from the slot. Saving has to collect
    // both and let the later one win.
    processor.getStateInformation (state);
    EXPECT_EQ (get (instrumentId (SoundParameter::macro (3))), 0.75f);
    EXPECT_EQ (slot.getValue(), 0.75f);
}

TEST_F (ControllerTest, AValueForOneSoundIsNotTakenForAnothers)
{
    const GlobalParameterId select = instrumentId (InstrumentParameter::lfo1Select), level = soundId (0, SoundParameter::lfo1Level);
    setPlain (select, 3.0f); // which isn't there
    // The slot drives nothing at this moment, so the 0.25 belongs to no sound.
    processor.getAutomationSlot (38).setValue (0.25f);
    playBlock();
    setPlain (select, 0.0f);
    // Now the slot drives the first sound and has to take over that sound's level. The other
    // direction would push the stray 0.25 into it.
    EXPECT_EQ (processor.getAutomationSlot (38).getValue(), 1.0f);

    juce::MemoryBlock state;
    // Saving collects what the host has set, which gives the stray value one more chance to slip
    // in.
    processor.getStateInformation (state);
    EXPECT_EQ (get (level), 1.0f);
}

TEST_F (ControllerTest, TheStateHoldsWhatTheHostHasJustSet)
{
    processor.getAutomationSlot (3).setValue (0.625f);
    juce::MemoryBlock state;
    // No block has played since the slot was set, so the saving itself has to fetch the 0.625.
    processor.getStateInformation (state);

    // These two are still waiting when the older state is restored, and must not be applied on top
    // of it.
    processor.getAutomationSlot (3).setValue (0.125f);
    processor.getAutomationSlot (4).setValue (0.5f);
    processor.setStateInformation (state.getData(), (int) state.getSize());

    // The first round looks right after the restore, the second after a block, which is when a
    // leftover value would arrive.
    for (int block = 0; block < 2; ++block)
    {
        EXPECT_EQ (processor.getAutomationSlot (3).getValue(), 0.625f) << "values from before the restore are void";
        EXPECT_EQ (processor.getAutomationSlot (4).getValue(), 0.0f);
        EXPECT_EQ (get (instrumentId (SoundParameter::macro (3))), 0.625f);
        playBlock();
    }
}

TEST_F (ControllerTest, AnInstrumentPlaysAndSavesWhatItsDocumentSays)
{
    const GlobalParameterId macro = instrumentId (SoundParameter::macro (3)), tempo = instrumentId (InstrumentParameter::tempo),
                            followsHost = instrumentId (InstrumentParameter::syncExternal), wheel = instrumentId (SoundParameter::pitchBend);
    // The project has its own tempo of 100, doesn't follow the host, and has macro 3 at 0.
    // Afterwards the instrument follows the host again, so that the second state gets the host's
    // 90.
    setPlain (followsHost, 0.0f);
    setPlain (tempo, 100.0f);
    juce::MemoryBlock project;
    processor.getStateInformation (project);
    setPlain (followsHost, 1.0f);

    // The host is quicker than the timer: it has played and moved something, of which nobody has told the documents.
    const auto playQuickly = [this]
    {
        // A block without a delivery. 16383 is the top of the pitch wheel, and controller 7 at 0
        // turns the MIDI volume all the way down.
        juce::AudioBuffer<float> buffer (2, 64);
        juce::MidiBuffer midi;
        midi.addEvent (juce::MidiMessage::pitchWheel (1, 16383), 0);
        midi.addEvent (juce::MidiMessage::controllerEvent (1, 7, 0), 0);
        processor.processBlock (buffer, midi);
    };

    // This asks the engine's sound, not the document, so it shows what is really played.
    const auto getPlayed = [this] (int part, int parameter = SoundParameter::macro (3))
    { return processor.getSynthesizer().getSounds()[(size_t) part]->getParameter ((size_t) parameter); };

    playQuickly();
    processor.getAutomationSlot (3).setValue (0.75f);
    processor.getSynthesizer().getTimeInfo().songTempo = 90.0;
    playQuickly();
    // The 0.75 hasn't been delivered yet. It has to reach the document before the sound is added,
    // or the new sound would start with an old macro.
    press (GlobalParameter::addSound);
    playQuickly();
    EXPECT_EQ (getPlayed (1), 0.75f);
    EXPECT_EQ (get (macro), 0.75f);

    juce::MemoryBlock saved;
    // Saving fetches the waiting wheel position, so the document has 1.0 for a wheel at its top.
    processor.getStateInformation (saved);
    EXPECT_EQ (get (wheel), 1.0f);

    for (const auto& [state, value] : { std::pair (&saved, 0.75f), { &project, 0.0f } })
    {
        // Before each restore the slot is moved and a block with a bent wheel and a muted volume
        // is played. None of this may survive the restore.
        processor.getAutomationSlot (3).setValue (0.5f);
        playQuickly();
        processor.setStateInformation (state->getData(), (int) state->getSize());
        // 0.5 is the wheel's centre. It applies to the saved state too, although that was taken
        // with the wheel at its top.
        EXPECT_EQ (get (wheel), 0.5f) << "a bent wheel has sprung back";
        playBlock();
        EXPECT_EQ (getPlayed (0), value);
        EXPECT_EQ (getPlayed (0, SoundParameter::midiVolume), 1.0f) << "a project is as loud as it was made, not mute with the last one";
        EXPECT_EQ (get (macro), value);
        // The saved state followed the host at 90 and keeps that; the project brings back its own
        // 100.
        EXPECT_EQ (controller.getPlainParameterValue (tempo), state == &project ? 100.0f : 90.0f);
    }
}

TEST_F (ControllerTest, SlotsLookLikeWhatTheyDrive)
{
    juce::AudioProcessorParameter& slot = processor.getAutomationSlot (5);
    EXPECT_EQ (slot.getText (0.75f, 0), "75.0");

    controller.setParameterString (instrumentId (SoundParameter::macroName (5)), "Glow");
    // The macro now counts from -100 to 100, so 0.75 reads as (2 * 0.75 - 1) * 100 = 50, and "-50"
    // becomes (-0.5 + 1) / 2 = 0.25. Its default moves to the centre, 0.5.
    setPlain (instrumentId (SoundParameter::macroPolarity (5)), 1.0f);
    EXPECT_EQ (slot.getName (100), "Glow");
    EXPECT_EQ (slot.getText (0.75f, 0), "50");
    EXPECT_EQ (slot.getValueForText ("-50"), 0.25f);
    slot.setValue (0.75f);
    EXPECT_EQ (slot.getValueForText ("bright"), 0.75f) << "what can't be read changes nothing";
    EXPECT_EQ (slot.getDefaultValue(), 0.5f);

    // Slots are numbered from 0 and their reserved names from 1, hence 23 for slot 22.
    for (auto [index, name] : { std::pair (22, "Reserved 23"), { 31, "Reserved 32" }, { 32, "LFO 1 Pos" }, { 39, "LFO 2 Level" } })
        EXPECT_EQ (processor.getAutomationSlot (index).getName (100), name);
}

TEST_F (ControllerTest, AGestureIsOneStepBack)
{
    const GlobalParameterId level = soundId (0, SoundParameter::oscLevel (0)), pan = soundId (0, SoundParameter::pan);
    const float original = get (level), originalPan = get (pan);

    // Set before the gesture, so it is a step of its own and must survive when the gesture is
    // undone.
    controller.setParameterValue (pan, 0.1f);
    controller.beginParameterGesture (level);
    for (float value : { 0.1f, 0.2f, 0.3f })
    {
        controller.setParameterValue (level, value);
        // The pan isn't the parameter being held, but while any gesture is open its changes join
        // the same step.
        controller.setParameterValue (pan, value);
    }
    controller.endParameterGesture (level);
    // The gesture has ended, so this starts a new step. Going back gives 0.3, then the original
    // level with pan at 0.1, and last the original pan.
    controller.setParameterValue (level, 0.4f);

    juce::UndoManager& history = *controller.getCurrentDocument().getUndoManager();
    history.undo();
    EXPECT_EQ (get (level), 0.3f);
    history.undo();
    EXPECT_EQ (get (level), original);
    EXPECT_EQ (get (pan), 0.1f);
    history.undo();
    EXPECT_EQ (get (pan), originalPan);
}

TEST_F (ControllerTest, SoundsAreAddedCopiedAndRemoved)
{
    const auto name = [&] (int part) { return controller.getParameterString (soundId (part, SoundParameter::name)); };

    press (GlobalParameter::removeSound);
    EXPECT_EQ (getNumSounds(), 1) << "the last one stays";

    controller.setParameterString (soundId (0, SoundParameter::name), "First");
    press (GlobalParameter::addSound);
    EXPECT_EQ (name (1), "Sound 2");
    controller.setParameterString (soundId (1, SoundParameter::name), "Second");
    // Clearing a name brings back the default one, which counts from 1: part 1 is "Sound 2".
    controller.setParameterString (soundId (1, SoundParameter::name), {});
    EXPECT_EQ (name (1), "Sound 2");

    controller.setParameterValue (soundId (0, SoundParameter::pan), 0.125f);
    // Slot 38 drives the level of the first sound. The copy has to contain this value, so it must
    // be fetched before the sound is duplicated.
    processor.getAutomationSlot (38).setValue (0.375f); // by the host, and no block has played since
    press (GlobalParameter::duplicateSound);
    ASSERT_EQ (getNumSounds(), 3);
    EXPECT_EQ (name (2), "First");
    EXPECT_EQ (get (soundId (2, SoundParameter::pan)), 0.125f);
    EXPECT_EQ (get (soundId (2, SoundParameter::lfo1Level)), 0.375f);
    EXPECT_EQ (controller.getIntegerParameterValue (instrumentId (InstrumentParameter::soundCount)), 3);

    controller.setParameterValue (soundId (2, SoundParameter::pan), 0.875f);
    EXPECT_EQ (shownValues[soundId (2, SoundParameter::pan)], 0.875f) << "the window hears of new sounds, too";

    setPlain (instrumentId (InstrumentParameter::soundSelect), 1.0f);
    // An id with the placeholder resolves to the sound selected at that time;
    // toSelectionPlaceholder goes the other way and replaces the part.
    const GlobalParameterId selected = soundId (selectedSoundPart, SoundParameter::name);
    EXPECT_EQ (controller.resolveSelectionPlaceholder (selected), soundId (1, SoundParameter::name));
    EXPECT_EQ (Controller::toSelectionPlaceholder (soundId (1, SoundParameter::name)), selected);

    // The copy of "Sound 2" goes to the end, giving First, Sound 2, First, Sound 2. Part 1 is
    // still selected and is the one removed, which leaves First, First, Sound 2.
    press (GlobalParameter::duplicateSound);
    press (GlobalParameter::removeSound);
    ASSERT_EQ (getNumSounds(), 3);
    EXPECT_EQ (name (0), "First");
    EXPECT_EQ (name (1), "First");
    EXPECT_EQ (name (2), "Sound 2") << "a copy of the selected one";
}

TEST_F (ControllerTest, WhatARemovedSoundWasToldStaysWithIt)
{
    const int pan = SoundParameter::pan, level = SoundParameter::lfo1Level;
    press (GlobalParameter::addSound);
    press (GlobalParameter::addSound);
    // The engine has to know all three sounds before the changes below pile up.
    playBlock();

    // No block plays until all of this is done.
    const GlobalParameterId select = instrumentId (InstrumentParameter::lfo1Select);
    setPlain (select, 1.0f);
    controller.setParameterValue (soundId (1, pan), 0.125f);
    controller.setParameterValue (soundId (2, pan), 0.875f);
    controller.setParameterValue (instrumentId (SoundParameter::macro (3)), 0.25f);
    // The second sound is about to be removed, and this value is still on its way to it. Whatever
    // was part 2 then becomes part 1, so a value addressed by number alone would reach the wrong
    // sound.
    processor.getAutomationSlot (38).setValue (0.375f); // which drives the second sound
    processor.getAutomationSlot (39).setValue (0.625f); // and the first one
    setPlain (instrumentId (InstrumentParameter::soundSelect), 1.0f);
    press (GlobalParameter::removeSound);

    // Several blocks, because a stray value might turn up later than in the first.
    for (int block = 0; block < 3; ++block)
        playBlock();

    const auto getPlayed = [this] (int part, int parameter)
    { return processor.getSynthesizer().getSounds()[(size_t) part]->getParameterAs0to1 ((size_t) parameter); };

    // This was set for part 2 and has moved down with its sound; the 0.125 went with the removed
    // one.
    EXPECT_EQ (getPlayed (1, pan), 0.875f);
    EXPECT_EQ (getPlayed (1, level), 1.0f);
    EXPECT_EQ (get (soundId (1, level)), 1.0f);
    // The slot drives the sound that moved up and shows its level, not the 0.375 that was meant
    // for the other.
    EXPECT_EQ (processor.getAutomationSlot (38).getValue(), 1.0f);

    // All else arrives.
    EXPECT_EQ (getPlayed (1, SoundParameter::macro (3)), 0.25f);
    EXPECT_EQ (getPlayed (0, SoundParameter::lfo2Level), 0.625f);
    EXPECT_EQ (processor.getAutomationSlot (39).getValue(), 0.625f);
}

TEST_F (ControllerTest, TheMenuOfLayersFollowsTheirNames)
{
    // Cleared so that finding the entry proves that the renaming itself announced the menu. The
    // selection may keep its value while its text changes.
    shownValues.clear();
    controller.setParameterString (soundId (selectedSoundPart, SoundParameter::name), "Strings");
    const auto menu = shownValues.find (instrumentId (InstrumentParameter::soundSelect));
    // This stops the test before the next line would dereference the end of the map.
    ASSERT_NE (menu, shownValues.end());
    EXPECT_EQ (controller.getParameterDisplayText (menu->first, menu->second), "Strings");
}

TEST_F (ControllerTest, WhatAnAssignmentMovesIsTypedAsItIsShown)
{
    const auto destination = soundId (0, SoundParameter::assignDestination (0));
    // Text goes to a value and back to text, so what a user types is compared with what is then
    // displayed.
    const auto type = [&] (const char* text) { return controller.getParameterDisplayText (destination, controller.getParameterValueFromText (destination, text)); };
    const auto usual = controller.getParameterDisplayText (destination, get (destination));

    // A leading "Sound", spaces in front and a small first letter are all accepted.
    for (auto [typed, expected] : { std::pair ("Osc 2 Pitch", "Osc 2 Pitch"), { "Sound Filter 1 Cutoff", "Filter 1 Cutoff" }, { " off", "Off" } })
        EXPECT_EQ (type (typed), expected);

    // None of these names a destination, and a bare number isn't taken for an index. The value
    // stays as it was.
    for (auto* typed : { "Osc 7 Pitch", "Osc 1 Type", "12", "" })
        EXPECT_EQ (type (typed), usual) << typed;
}

TEST_F (ControllerTest, EachKindOfEffectRemembersWhatTheUserLastSet)
{
    using namespace SoundParameter;
    constexpr int chorus = 2; // its second parameter counts stages, its fifth sets the speed
    // fx counts from 0, so 4 is the fifth parameter.
    const auto speed = [&] (int slot) { return get (soundId (0, fx (slot, 4))); };

    setPlain (soundId (0, fxType (1)), chorus);
    const float original = speed (1);
    // Choosing the type alone has filled in settings, or the speed would still be 0.
    EXPECT_NE (original, 0.0f);

    controller.setParameterValue (soundId (0, fx (1, 4)), 0.9f);
    // The 0.9 was set in slot 1, but it is remembered for the kind of effect, so a chorus chosen
    // in slot 3 starts with it.
    setPlain (soundId (0, fxType (3)), chorus);
    EXPECT_EQ (speed (3), 0.9f);

    // Another kind has settings of its own and must not inherit the speed of the chorus.
    setPlain (soundId (0, fxType (3)), chorus + 1);
    EXPECT_NE (speed (3), 0.9f);

    // An effect that is turned on without being chosen has settings to begin with, but loses none.
    constexpr int tone = 2;
    controller.setParameterValue (soundId (0, fxActive (0)), 1.0f);
    EXPECT_EQ (get (soundId (0, fx (0, tone))), 1.0f);
    controller.setParameterValue (soundId (0, fx (0, tone)), 0.5f);
    // The effect is on already. Switching it on again must not bring back the 1.0 it started with.
    controller.setParameterValue (soundId (0, fxActive (0)), 1.0f);
    EXPECT_EQ (get (soundId (0, fx (0, tone))), 0.5f);
}

TEST_F (ControllerTest, OneSampleSourceTakesTheUsersFiles)
{
    using namespace SoundParameter;
    controller.setParameterValue (soundId (0, oscSampleList (0)), 1.0f);
    // Turning the list on for one oscillator turns it off for the other.
    controller.setParameterValue (soundId (0, oscSampleList (2)), 1.0f);
    EXPECT_EQ (get (soundId (0, oscSampleList (0))), 0.0f);
    EXPECT_EQ (get (soundId (0, oscSampleList (2))), 1.0f);

    controller.setParameterString (soundId (0, oscSamplePath (2)), "/no/such.wav");
    // Writing the parameter is what clears the path, even with a value of 0.
    controller.setParameterValue (soundId (0, oscSampleClear (2)), 0.0f);
    EXPECT_EQ (controller.getParameterString (soundId (0, oscSamplePath (2))), "");
}

TEST_F (ControllerTest, TellsWhereTheUsersFilesAre)
{
    for (const auto& [id, folder] : { std::pair (GlobalParameter::instrumentPath, "/Instruments"), { GlobalParameter::soundPath, "/Sounds" },
                                      { GlobalParameter::privateSamplePath, "/Samples" } })
        EXPECT_TRUE (controller.getParameterString (globalId (id)).endsWith (folder)) << folder;
}

TEST_F (ControllerTest, UnknownIdsAreHarmless)
{
    // These cover a missing id, a negative one, parts and indices far out of range, and a number
    // beyond those that getParameterId made here. Writes and gestures must pass without effect,
    // and reading gives 0 even after writing 1.
    for (GlobalParameterId id : { noParameter, -1, soundId (3000, 5), soundId (0, 60000), instrumentId (50000), 0x20000000 })
    {
        controller.setParameterValue (id, 1.0f);
        controller.setParameterString (id, "text");
        controller.beginParameterGesture (id);
        controller.endParameterGesture (id);
        EXPECT_EQ (get (id), 0.0f) << id;
    }
}

} // namespace fennik
