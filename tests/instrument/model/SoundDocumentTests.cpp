/*
 * Checks how a sound describes its parameters, turns values into text and finds its modulation
 * assignments, partly through the instrument that owns it. Names, units, ranges and texts are not
 * fixed: they follow other values of the same document, such as the type of an effect or the
 * polarity of a macro. Tests therefore set that value first and ask for the description
 * afterwards. Nearly all values passed in are normalised from 0 to 1, while setPlainValue() takes
 * the parameter's own scale.
 */
#include "instrument/model/InstrumentDocument.h"
#include "instrument/model/SoundDocument.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

struct Sound : testing::Test
{
    FennikInstrumentDocument instrument;
    // This refers into the instrument, which has to be declared first so that it is constructed
    // before.
    SoundDocument& sound = dynamic_cast<SoundDocument&> (*instrument.findChild (DocumentType::sound, 0));

    /** The text of a parameter that is set to this normalised value. */
    juce::String getText (int index, float value) { return sound.getValueText (index, value); }
    // The instrument is addressed by global ids, so the index is converted first.
    juce::String getInstrumentText (int index, float value)
    {
        return instrument.getValueText (instrument.getParameterId (index), value);
    }
};

enum Source : int { off, maximum, key, velocity, pitchBend = 8 };
enum Effect : int { distortion, chorus, filter = 4, delay };

} // namespace

TEST_F (Sound, EffectParametersAreDescribedByTheEffect)
{
    // Parameters that an effect does not use keep a general name with the slot counted from one,
    // and have no unit.
    const struct
    {
        int effect, parameter;
        const char *name, *unit;
    } cases[] = {
        { distortion, 5, "Sound Overdrive Mix", "%" },
        { distortion, 6, "Sound FX2 06", "" },
        { chorus, 5, "Sound Chorus Mod Depth", "%" },
        { filter, 2, "Sound Filter Resonance", "%" },
        { filter, 3, "Sound FX2 03", "" },
    };

    for (const auto& [effect, parameter, name, unit] : cases)
    {
        const auto index = SoundParameter::fx (1, parameter);
        sound.setPlainValue (SoundParameter::fxType (1), (float) effect);
        EXPECT_STREQ (sound.getDescriptor (index).longName, name);
        EXPECT_STREQ (sound.getDescriptor (index).unit, unit) << name;
        // The addresses are compared: sound and instrument have to hand out the very same
        // descriptor.
        EXPECT_EQ (&instrument.getDescriptor (sound.getParameterId (index)), &sound.getDescriptor (index)) << name;
        // The text is empty exactly when the name is the general one.
        EXPECT_EQ (getText (index, 0.5f).isEmpty(), juce::String (name).startsWith ("Sound FX")) << name;
    }

    // The type of a distortion has six values, and keeps its place when another effect is put there for a while.
    const auto type = SoundParameter::fx (1, 0);
    sound.setPlainValue (SoundParameter::fxType (1), distortion);
    sound.setPlainValue (type, 4.0f);
    // Six values run from 0 to 5, so the plain value 4 is normalised to 4 / 5.
    EXPECT_EQ (sound.getValue (type), 0.8f);

    sound.setPlainValue (SoundParameter::fxType (1), delay);
    // For a delay this parameter has no steps, so the kept 0.8 is also its plain value.
    EXPECT_EQ (sound.getPlainValue (type), 0.8f);
    EXPECT_EQ (sound.getDefaultValue (type), 0.25f);
}

TEST_F (Sound, ValueTextsDependOnOtherValues)
{
    const auto destination = SoundParameter::assignDestination (9), low = SoundParameter::triggerLow (2);

    sound.setPlainValue (SoundParameter::fxType (1), delay);
    // Destinations run from 0 to 2634, so dividing a parameter's index by 2634 gives its
    // normalised value.
    EXPECT_EQ (getText (destination, (float) SoundParameter::fx (1, 12) / 2634.0f), "Sound Delay Pan");

    // On a range up to 127, 0.46875 is 59.5 and reads as 60. With trigger type 1 the same number
    // is shown as a note.
    EXPECT_EQ (getText (low, 0.46875f), "60");
    EXPECT_EQ (getText (low, 1.0f), "127");
    sound.setPlainValue (SoundParameter::triggerType (2), 1.0f);
    EXPECT_EQ (getText (low, 0.46875f), "C 3");

    EXPECT_EQ (getText (SoundParameter::name, 0.0f), "Default");
}

TEST_F (Sound, TheInstrumentShowsItsMacrosAndSounds)
{
    const auto macro = SoundParameter::macro (4), select = (int) InstrumentParameter::soundSelect;
    EXPECT_EQ (getInstrumentText (macro, 0.25f), "25.0");
    EXPECT_EQ (instrument.getDefaultValue (instrument.getParameterId (macro)), 0.0f);

    instrument.setValueNoUndo (SoundParameter::macroPolarity (4), 1.0f);
    // A bipolar macro maps 0 to 1 onto -100 to 100: 0.75 gives 2 * 0.75 - 1, or 50. Its default
    // moves to 0.5, which is zero on that scale.
    EXPECT_EQ (getInstrumentText (macro, 0.75f), "50");
    EXPECT_EQ (getInstrumentText (macro, 0.0f), "-100");
    EXPECT_EQ (instrument.getDefaultValue (instrument.getParameterId (macro)), 0.5f);

    EXPECT_EQ (getInstrumentText (select, 0.0f), "Default");
    // The instrument has one sound, so the far end of the selection has no name to show.
    EXPECT_EQ (getInstrumentText (select, 1.0f), "");
}

TEST_F (Sound, AssignmentsAreFoundWithTheirSourcesInEitherOrder)
{
    const auto find = [&] (int source1, int source2, int destination)
    {
        const auto found = sound.findAssignSlot (source1, source2, destination);
        return std::pair (found.slot, found.holdsAssignment);
    };

    // A new sound comes with these assignments. The two queries name the constant maximum second
    // and first, so both orders are tried.
    EXPECT_EQ (find (velocity, maximum, SoundParameter::volume), std::pair (4, true));
    EXPECT_EQ (find (maximum, key, SoundParameter::osc4Pitch), std::pair (3, true));
    EXPECT_EQ (find (pitchBend, maximum, SoundParameter::pitch), std::pair (6, false)) << "the first free one";

    // One source is enough to make a slot count as taken. Slots 0 to 5 are in use already, so none
    // is free afterwards and the search returns -1.
    for (int slot = 6; slot < SoundDocument::numAssignSlots; ++slot)
        sound.setPlainValue (SoundParameter::assignSource1 (slot), key);

    EXPECT_EQ (find (pitchBend, maximum, SoundParameter::pitch), std::pair (-1, false));
    EXPECT_EQ (sound.getAssignSlot (4).depth, 0.625f); // a quarter, of -1 to 1
}
