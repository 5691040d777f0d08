/*
 * Gives the values of one sound their meaning where it depends on other values of the same sound.
 * A generic parameter in an effect slot is described by the effect chosen there, and the limit of
 * a trigger is a note or a number, depending on the trigger's type. The assignments of the
 * modulation matrix are searched here too, and the format of stored sounds is left to the
 * functions of OlderSounds.h.
 */
#include "instrument/model/SoundDocument.h"
#include "instrument/common/StoredNumbers.h"

#include "instrument/common/TextFunctions.h"
#include "instrument/model/OlderSounds.h"
#include "instrument/model/ParameterIndices.h"

namespace fennik
{

namespace
{

// The distance from one slot to the next. The divisions in getDescriptor() and getValueText() rely
// on slots and triggers that follow each other evenly.
constexpr int effectSlotSize = SoundParameter::fx (1, 0) - SoundParameter::fx (0, 0);
constexpr int triggerSize = SoundParameter::triggerLogic (1) - SoundParameter::triggerLogic (0);
constexpr int keySwitch = 1; ///< a type of trigger

} // namespace

SoundDocument::SoundDocument (BaseDocument* parent, int part) : BaseDocument (parent, DocumentType::sound, part)
{
    setStringValueNoUndo (SoundParameter::name, "Default");
}

void SoundDocument::resetValues()
{
    BaseDocument::resetValues();
    // Set after the base class has reset the values, so that this name is the one that remains.
    setStringValueNoUndo (SoundParameter::name, "Default");
}

const ParameterDescriptor& SoundDocument::getDescriptor (int index)
{
    const auto& generic = BaseDocument::getDescriptor (index);

    if (generic.displayKind != DisplayKind::effectParameter)
        return generic;

    // With slots of 20 rows, say, position 45 would be parameter 5 of slot 2. Parameters beyond
    // those of the effect keep the generic row.
    const auto position = index - SoundParameter::fx (0, 0);
    const auto slot = position / effectSlotSize, parameter = position % effectSlotSize;
    const auto effect = AurikParameterManager::getEffectParameterDescriptors (getEffectKind (slot));
    return parameter < effect.count ? effect.rows[parameter] : generic;
}

juce::String SoundDocument::getValueText (int index, float normalised)
{
    const auto& generic = BaseDocument::getDescriptor (index);

    switch (generic.displayKind)
    {
        // The value is the index of another parameter. This class's getDescriptor() names it, so a
        // parameter of an effect slot appears as the loaded effect calls it.
        case DisplayKind::soundParameter:
            return getDescriptor ((int) generic.toPlainValue (normalised)).longName;

        case DisplayKind::effectParameter:
        {
            // Getting the generic row itself back, compared by address, means that the effect has
            // no such parameter; the text is then empty.
            const auto& described = getDescriptor (index);
            return &described != &generic ? AurikParameterManager::getValueText (described, normalised) : juce::String();
        }
        case DisplayKind::triggerLimit:
        {
            // A value of 0.5 gives 64. The full value would give 128 and is limited to 127.
            const auto note = juce::jlimit (0, 127, (int) (normalised * 128.0f));
            const auto trigger = (index - SoundParameter::triggerLogic (0)) / triggerSize;
            return getPlainValueAsInt (SoundParameter::triggerType (trigger)) == keySwitch ? getMidiNoteName (note)
                                                                                           : juce::String (note);
        }
        default:
            return BaseDocument::getValueText (index, normalised);
    }
}

int SoundDocument::getEffectKind (int slot) const
{
    return getGenericPlainValue (SoundParameter::fxType (slot));
}

SoundDocument::AssignSlot SoundDocument::getAssignSlot (int slot) const
{
    return { getGenericPlainValue (SoundParameter::assignSource1 (slot)),
             getGenericPlainValue (SoundParameter::assignSource2 (slot)),
             getGenericPlainValue (SoundParameter::assignDestination (slot)),
             getValueNoUndo (SoundParameter::assignDepth (slot)) };
}

SoundDocument::FoundSlot SoundDocument::findAssignSlot (int source1, int source2, int destination) const
{
    // A free slot is only remembered, as the assignment may still be in a later one: with slot 2
    // free and the assignment in slot 7, the result is slot 7. A new assignment thus isn't made
    // twice.
    int free = -1;

    for (int i = 0; i < numAssignSlots; ++i)
    {
        const auto slot = getAssignSlot (i);

        if (slot.destination == destination && slot.joins (source1, source2))
            return { i, true };

        if (free < 0 && slot.source1 == ModulationSource::off)
            free = i;
    }

    return { free, false };
}

/** Of a parameter that no effect describes. */
int SoundDocument::getGenericPlainValue (int index) const
{
    return (int) AurikParameterManager::getDescriptor (DocumentType::sound, index).toPlainValue (getValueNoUndo (index));
}

int SoundDocument::getFormatToWrite() const
{
    // The namespace is needed: inside the class the bare name finds this method, which takes no
    // argument.
    return fennik::getFormatToWrite (*this);
}

bool SoundDocument::convertFromOlderVersion (juce::String& report)
{
    // A sound already in the format it would be written in is left untouched. One stored on its
    // own has no instrument to pass on LFO levels, so both are given as 1.
    const auto isCurrent = getPlainValueAsInt (SoundParameter::version) == getFormatToWrite();
    return ! isCurrent && updateSound (*this, { 1.0f, 1.0f }, report);
}

} // namespace fennik
