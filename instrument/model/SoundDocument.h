#pragma once

#include "instrument/model/BaseDocument.h"

namespace fennik
{

/** One sound of an instrument. The generic parameters of its four effect slots are described by the effect that is in the
    slot; their values stay when the effect changes.
*/
class SoundDocument : public BaseDocument
{
public:
    static constexpr int numEffectSlots = 4, numAssignSlots = 200;

    /** Indices of the parameters that the program knows by name. */
    enum Parameter : int
    {
        version = 0,
        firstTrigger = 16, ///< seven for each trigger
        unisonCount = 73,
        pitch = 100,
        pitchBendUp = 226,
        pitchBendDown = 227,
        lfo1Level = 244,
        lfo2Level = 301,
        firstEffectSlot = 1180, ///< 32 for each slot: active, type, and thirty for the effect
        firstAssignSlot = 1308, ///< source 1, source 2, destination and depth of each
        name = 2545,
        arpPatternPath = 2578
    };

    /** One assignment of the modulation matrix. A slot whose first source is 0 is free. */
    struct AssignSlot
    {
        int source1, source2, destination;
        float depth; ///< normalised
    };

    SoundDocument (BaseDocument* parent, int part);

    const ParameterDescriptor& getDescriptor (int index) override;
    juce::String getValueText (int index, float normalised) override;

    /** The kind of effect in a slot, 0 to 8. */
    int getEffectKind (int slot) const;

    AssignSlot getAssignSlot (int slot) const;

    /** The slot that holds this assignment, with the sources in either order; else the first free one; else -1. */
    struct FoundSlot
    {
        int slot;
        bool holdsAssignment;
    };

    FoundSlot findAssignSlot (int source1, int source2, int destination) const;

    bool convertFromOlderVersion (juce::String& report) override;

protected:
    void resetValues() override;
};

} // namespace fennik
