#pragma once

#include "instrument/model/GlobalParameterId.h"
#include "instrument/model/ParameterDescriptor.h"

#include <string>
#include <string_view>

namespace fennik
{

/** Knows every parameter of the instrument: its row, its id, its name and its texts.

    Everything is constant, so that there is no instance to make or to keep, and any thread may ask. What returns a
    std::string allocates. An unknown parameter has a row of its own, called "Invalid Parameter".
*/
class AurikParameterManager
{
public:
    struct ParameterTable
    {
        const ParameterDescriptor* rows;
        int numParameters;
        int numPersistent;              ///< rows from here on are never stored
        const std::uint16_t* hashOrder; ///< the indices of those that have a hash, from the lowest to the highest hash
        int numHashes;
    };

    /** A document type and its table. */
    struct DocumentTypeInfo : ParameterTable
    {
        const char* name; ///< also the XML element of its documents
        int maxInstances;
        int selectionPart; ///< stands for the selected instance; -1 when there is only one
    };

    /** Stands in every document that is written, but for sounds with newer settings (see OlderSounds.h). Where a text doesn't
        say what is heard, the text changes and the format stays.
    */
    static constexpr int formatVersion = 6;

    /** The type's record; an unknown type has one without rows, name or instances. */
    static const DocumentTypeInfo& getDocumentType (int type) noexcept;

    /** The type with exactly this name, or DocumentType::none. */
    static int findDocumentType (std::string_view name) noexcept;

    /** The parameter that selects the instance which a type's selection part stands for, or noParameter. */
    static GlobalParameterId getInstanceSelectorId (int type) noexcept;

    //==============================================================================
    static const ParameterDescriptor& getDescriptor (int type, int index) noexcept;
    static const ParameterDescriptor& getDescriptor (GlobalParameterId id) noexcept;

    /** The id of the parameter with this long name, in the type's selection part; noParameter when there is none. */
    static GlobalParameterId findParameterIdByName (std::string_view longName) noexcept;

    /** The index of the parameter with this key, or noParameter. */
    static int findParameterIndexByHash (int type, std::int32_t hash) noexcept;

    /** Lives only while the instrument runs: neither files nor undo know it. */
    static bool isTransient (int type, int index) noexcept { return index >= getDocumentType (type).numPersistent; }

    //==============================================================================
    /** The rows that describe the generic parameters of an effect slot, for a kind of effect; none for an unknown kind. */
    struct EffectParameters
    {
        const ParameterDescriptor* rows;
        int count;

        const ParameterDescriptor* begin() const noexcept { return rows; }
        const ParameterDescriptor* end() const noexcept { return rows + count; }
    };

    static EffectParameters getEffectParameterDescriptors (int effectKind) noexcept;

    //==============================================================================
    /** What a value looks like to the user, without its unit. */
    static std::string getValueText (const ParameterDescriptor&, float normalised);

    /** The normalised value of a typed text, always from 0 to 1. */
    static float getValueFromText (const ParameterDescriptor&, const std::string& text);

    /** How many steps lead through all texts of a value that has no steps itself, but means whole octaves, semitones or lengths of notes;
        0 for others.
    */
    static int getNumWholeSteps (const ParameterDescriptor&) noexcept;

    /** Whether the text says anything. What can't be read counts as 0 above, which is loud in decibels. */
    static bool canRead (const ParameterDescriptor&, const std::string& text);
};

} // namespace fennik
