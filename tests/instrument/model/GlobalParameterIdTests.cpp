/*
 * Checks that a parameter id and the location it stands for, a document type, a part and an index,
 * convert into each other without loss, and that input out of range yields a location that does
 * not exist, or noParameter.
 */
#include "instrument/model/GlobalParameterId.h"

#include <gtest/gtest.h>

using namespace fennik;

TEST (GlobalParameterId, IsTakenApartAndPutTogether)
{
    // Read in hexadecimal, the sound id 0x10020005 splits into type 1, part 002 and index 0005.
    const struct
    {
        GlobalParameterId id;
        ParameterLocation location;
    } cases[] {
        { 0, { DocumentType::automation, 0, 0 } },
        { 39, { DocumentType::automation, 0, 39 } },
        { 0x10020005, { DocumentType::sound, 2, 5 } },
        { 0x1ffd0067, { DocumentType::soundSource, 0, 103 } },
        { 0x1ffe0067, { DocumentType::sound, selectedSoundPart, 103 } },
        { 0x1fff0067, { DocumentType::soundDest, 4095, 103 } },
        { 0x40020022, { DocumentType::bus, 2, 34 } },
        { 0x40ff0022, { DocumentType::bus, selectedBusPart, 34 } },
        { 0x50000a58, { DocumentType::instrument, 0, 2648 } },
        { 0x70000008, { DocumentType::global, 0, 8 } },
    };

    for (const auto& c : cases)
    {
        EXPECT_EQ (getParameterLocation (c.id), c.location) << std::hex << c.id;
        EXPECT_EQ (getParameterId (c.location), c.id) << std::hex << c.id;
    }
}

TEST (GlobalParameterId, MeansNothingOutsideItsRanges)
{
    // 40 is one past 39, the highest automation id that the table above accepts.
    for (GlobalParameterId id : { -1, (int) 0x80000000, 40, 0x0fffffff, 0x22000000, 0x60000000, 0x73000000, noParameter })
        EXPECT_FALSE (getParameterLocation (id).exists()) << std::hex << id;

    // Part 4096 would need a thirteenth bit and carry into the type digit of the id; 256 is
    // likewise one more than eight bits can hold.
    const ParameterLocation nowhere[] { {},
                                        { DocumentType::none, 0, 0 },
                                        { DocumentType::sound, -1, 0 },
                                        { DocumentType::sound, 4096, 0 },
                                        { DocumentType::bus, 256, 0 },
                                        { DocumentType::global, 0, -1 },
                                        { DocumentType::global, 0, noParameter },
                                        { 99, 0, 0 } };
    for (const auto& location : nowhere)
        EXPECT_EQ (getParameterId (location), noParameter) << location.type << ' ' << location.part << ' ' << location.index;
}

TEST (GlobalParameterId, IgnoresThePartOfTypesWithOneInstance)
{
    // Part 7 is dropped, so the id equals the one that part 0 has in the first test.
    EXPECT_EQ (getParameterId (DocumentType::global, 7, 8), 0x70000008);
}
