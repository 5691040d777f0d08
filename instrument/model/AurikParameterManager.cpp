/*
 * Answers questions about parameters from constant tables, which are indexed by document type and
 * then by row. An unknown type or index leads to a stand-by record instead of a null pointer, so
 * callers can use the returned reference without a check. Names are found through their hash: a
 * binary search in the type's sorted list gives the row, and the full name is then compared.
 */
#include "instrument/model/AurikParameterManager.h"
#include "instrument/common/StoredNumbers.h"
#include "instrument/model/ParameterIndices.h"

#include <algorithm>

namespace fennik
{

namespace
{

using ParameterTable = AurikParameterManager::ParameterTable;
using DocumentTypeInfo = AurikParameterManager::DocumentTypeInfo;

#include "instrument/model/ParameterRows.inc"

// Has no rows, so every index fails the range check in getDescriptor, and the search by hash runs
// over an empty range.
constexpr DocumentTypeInfo unknownType { {}, "", 0, -1 };

/** By the numbers of DocumentType. */
constexpr DocumentTypeInfo documentTypes[] {
    { tableOfAutomation, "Automation", 1, -1 },
    unknownType,
    unknownType,
    { tableOfInstrument, "Instrument", 1, -1 },
    { tableOfBus, "Bus", 255, selectedBusPart },
    { tableOfSound, "Sound", 4095, selectedSoundPart },
    { tableOfSoundSource, "Sound Source", 1, -1 },
    { tableOfSoundDest, "Sound Dest", 1, -1 },
    unknownType,
    unknownType,
    unknownType,
    { tableOfGlobal, "Global", 1, -1 },
};

constexpr int numDocumentTypes = (int) std::size (documentTypes);

constexpr ParameterDescriptor invalidParameter { "Invalid Parameter", "", 0, DisplayKind::hidden, 0.0f, 1.0f, 0.0f, 0.0f, 0 };

/** Files rely on this number. Names are plain ASCII. */
std::int32_t hash (std::string_view name) noexcept
{
    // Unsigned, because the result is meant to wrap at 32 bits and signed overflow would be
    // undefined. "ab" gives 31 * 97 + 98 = 3105.
    std::uint32_t result = 0;
    for (const auto c : name)
        result = 31 * result + (unsigned char) c;

    return (std::int32_t) result;
}

} // namespace

const DocumentTypeInfo& AurikParameterManager::getDocumentType (int type) noexcept
{
    return type >= 0 && type < numDocumentTypes ? documentTypes[type] : unknownType;
}

int AurikParameterManager::findDocumentType (std::string_view name) noexcept
{
    // The unused numbers have an empty name, which an empty text would match without the test of
    // maxInstances.
    for (int type = 0; type < numDocumentTypes; ++type)
        if (documentTypes[type].maxInstances > 0 && name == documentTypes[type].name)
            return type;

    return DocumentType::none;
}

GlobalParameterId AurikParameterManager::getInstanceSelectorId (int type) noexcept
{
    constexpr auto soundSelect = getParameterId (DocumentType::instrument, 0, InstrumentParameter::soundSelect);
    return type == DocumentType::sound ? soundSelect : noParameter;
}

const ParameterDescriptor& AurikParameterManager::getDescriptor (int type, int index) noexcept
{
    const auto& table = getDocumentType (type);
    return index >= 0 && index < table.numParameters ? table.rows[index] : invalidParameter;
}

const ParameterDescriptor& AurikParameterManager::getDescriptor (GlobalParameterId id) noexcept
{
    const auto location = getParameterLocation (id);
    return getDescriptor (location.type, location.index);
}

int AurikParameterManager::findParameterIndexByHash (int type, std::int32_t hash) noexcept
{
    const auto& table = getDocumentType (type);
    // `hashOrder` holds row indices and not hashes, so the comparison looks up each row's hash.
    // The search depends on the list being sorted by it.
    const auto end = table.hashOrder + table.numHashes;
    const auto found = std::lower_bound (table.hashOrder, end, hash,
                                         [&] (int index, std::int32_t wanted) { return table.rows[index].hash < wanted; });

    // lower_bound gives the first hash that isn't lower than the wanted one. It may be a higher
    // one or the end, which must be ruled out before it is read.
    return found != end && table.rows[*found].hash == hash ? *found : noParameter;
}

GlobalParameterId AurikParameterManager::findParameterIdByName (std::string_view longName) noexcept
{
    const auto key = hash (longName);

    for (int type = 0; type < numDocumentTypes; ++type)
    {
        const auto index = findParameterIndexByHash (type, key);
        // Different names can share a hash, so the name decides. A type with a single instance has
        // the selection part -1, which becomes part 0. If several types have the name, the lowest
        // type number wins.
        if (index != noParameter && longName == documentTypes[type].rows[index].longName)
            return getParameterId (type, std::max (0, documentTypes[type].selectionPart), index);
    }

    return noParameter;
}

AurikParameterManager::EffectParameters AurikParameterManager::getEffectParameterDescriptors (int effectKind) noexcept
{
    // Ordered by the number of the effect kind. The last three kinds share the reverb's rows.
    static constexpr ParameterTable tables[] { tableOfSoundOverdrive,  tableOfSoundChorus, tableOfSoundPhaser,
                                               tableOfSoundCompressor, tableOfSoundFilter, tableOfSoundDelay,
                                               tableOfSoundReverb,     tableOfSoundReverb, tableOfSoundReverb };
    static_assert (std::size (tables) == EffectKind::count);

    // A null pointer with a count of 0 is an empty range, so a loop over the result simply does
    // nothing.
    if (effectKind < 0 || effectKind >= (int) std::size (tables))
        return { nullptr, 0 };

    return { tables[effectKind].rows, tables[effectKind].numParameters };
}

} // namespace fennik
