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
    static constexpr int numEffectSlots = 4, numAssignSlots = 200, numSampleSources = 4;

    /** One assignment of the modulation matrix. A slot whose first source is 0 is free. */
    struct AssignSlot
    {
        int source1, source2, destination;
        float depth; ///< normalised

        /** The order of the sources doesn't matter. */
        bool joins (int a, int b) const noexcept
        {
            return (source1 == a && source2 == b) || (source1 == b && source2 == a);
        }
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

    /** For a sound that was stored on its own. */
    bool convertFromOlderVersion (juce::String& report) override;

protected:
    void resetValues() override;
    int getFormatToWrite() const override;

private:
    int getGenericPlainValue (int index) const;
};

} // namespace fennik
