/*
 * Holds the parameter tables behind AurikParameterManager to numbers written down here, so that a
 * row that moves or changes makes a test fail. getDigest folds the rows of a document type or of
 * an effect into one 32-bit number, which two of the tests compare with their own tables. The
 * others look parameters up by name, hash and id and expect the same row each way, ask for some
 * that don't exist, and convert values between plain and normalised. The tests share no state, as
 * they ask the manager through static calls.
 */
#include "instrument/model/AurikParameterManager.h"
#include "instrument/model/ChoiceLists.h"
#include "instrument/model/ParameterIndices.h"

#include <gtest/gtest.h>

using namespace fennik;
using Manager = AurikParameterManager;

namespace
{

/** Sums up what files and hosts rely on: names and places, units, ranges and defaults. */
std::uint32_t getDigest (const ParameterDescriptor* rows, int count)
{
    std::uint32_t digest = 0;
    const auto add = [&] (const std::string& text)
    {
        // Each text starts from zero, and unsigned arithmetic wraps without harm: "ab" gives 31 *
        // 97 + 98 = 3105.
        std::uint32_t hash = 0;
        for (const auto c : text)
            hash = 31 * hash + (unsigned char) c;

        // Multiplying first makes the order count: texts with hashes 1 and 2 give 33, the same two
        // swapped give 63.
        digest = 31 * digest + hash;
    };

    for (int i = 0; i < count; ++i)
    {
        const auto& row = rows[i];
        // An internal row may change without touching the digest, but it still counts in
        // numParameters.
        if (row.isInternal())
            continue;

        char facts[100];
        // %g keeps six significant digits, so a smaller change to a range or default goes
        // unnoticed.
        std::snprintf (facts, sizeof (facts), "%s %d %g %g %g %g", row.unit, row.flags, row.minimum, row.maximum, row.numSteps,
                       row.defaultValue);
        add (row.longName);
        add (facts);
    }

    return digest;
}

} // namespace

// If this fails, stored projects no longer open as they were saved: a row has moved or changed.
TEST (AurikParameterManager, KeepsEveryParameterAsFilesKnowIt)
{
    // The three kinds of sound have 2635 rows each, yet their digests differ because the long
    // names, such as "Sound Osc 1 Level" and "Sound Source Osc 1 Level", go into them.
    const struct
    {
        int type;
        const char* name;
        int numParameters, numPersistent, numHashes;
        std::uint32_t digest;
    } cases[] {
        { DocumentType::automation, "Automation", 40, 0, 40, 0x27c29746 },
        { DocumentType::instrument, "Instrument", 2725, 2717, 2625, 0x9008584c },
        { DocumentType::bus, "Bus", 129, 129, 129, 0xcdb7f14a },
        { DocumentType::sound, "Sound", 2635, 2562, 2552, 0x05e0c997 },
        { DocumentType::soundSource, "Sound Source", 2635, 0, 1492, 0x24e3b28c },
        { DocumentType::soundDest, "Sound Dest", 2635, 0, 1492, 0x6363e839 },
        { DocumentType::global, "Global", 239, 13, 238, 0x122364e9 },
    };

    for (const auto& c : cases)
    {
        const auto& type = Manager::getDocumentType (c.type);
        EXPECT_EQ (type.numParameters, c.numParameters) << c.name;
        EXPECT_EQ (type.numPersistent, c.numPersistent) << c.name;
        EXPECT_EQ (type.numHashes, c.numHashes) << c.name;
        EXPECT_EQ (getDigest (type.rows, type.numParameters), c.digest) << c.name << ": a row of Parameters.txt is no longer what files and hosts know";
        EXPECT_EQ (Manager::findDocumentType (c.name), c.type);
    }
}

TEST (AurikParameterManager, FindsParametersByNameAndHash)
{
    // The last four hex digits of an id belong to the index: three rows here ask for osc1Level and
    // all end in 0067. The digits in front tell which document is meant.
    const struct
    {
        const char* name;
        GlobalParameterId id;
        int type, index;
        // For "Version" this is 31 * hash + character over the long name, wrapped to 32 bits: 86,
        // then 31 * 86 + 101 = 2767, and so on up to 2016261304. The result is read as signed,
        // hence the negative ones.
        std::int32_t hash;
    } cases[] {
        { "Automation 40", 39, DocumentType::automation, 39, -1506677243 },
        { "Sound Osc 1 Level", 0x1ffe0067, DocumentType::sound, SoundParameter::osc1Level, -1836961597 },
        { "Instrument Sound Osc 1 Level", 0x50000067, DocumentType::instrument, SoundParameter::osc1Level, 1159094506 },
        { "Sound Source Osc 1 Level", 0x1ffd0067, DocumentType::soundSource, SoundParameter::osc1Level, -1953129248 },
        { "Sound Dest Osc 2 Pitch", 0x1fff0083, DocumentType::soundDest, SoundParameter::oscPitch (1), -1628369884 },
        { "Sound Assign 200 Depth", 0x1ffe083b, DocumentType::sound, SoundParameter::assignDepth (199), 1296232437 },
        { "Version", 0x40ff0000, DocumentType::bus, BusParameter::version, 2016261304 },
        { "Bus FX4 29", 0x40ff0080, DocumentType::bus, BusParameter::fx (3, 29), -2121799867 },
        { "Global Sample Player", 0x700000ee, DocumentType::global, GlobalParameter::samplePlayer, -217601926 },
    };

    for (const auto& c : cases)
    {
        EXPECT_EQ (Manager::findParameterIdByName (c.name), c.id) << c.name;
        EXPECT_EQ (Manager::getDescriptor (c.type, c.index).hash, c.hash) << c.name;
        EXPECT_EQ (Manager::findParameterIndexByHash (c.type, c.hash), c.index) << c.name;
        EXPECT_STREQ (Manager::getDescriptor (c.id).longName, c.name);
    }

    for (auto name : { "", "Sound ", "Sound Osc 1 Ratio", "sound osc 1 level", "Invalid Parameter" })
        EXPECT_EQ (Manager::findParameterIdByName (name), noParameter) << name;

    // Hash 0 must not match a row by accident, and the hash of "Sound Osc 1 Level" means nothing
    // without its document type.
    EXPECT_EQ (Manager::findParameterIndexByHash (DocumentType::sound, 0), noParameter);
    EXPECT_EQ (Manager::findParameterIndexByHash (DocumentType::none, -1836961597), noParameter);
}

TEST (AurikParameterManager, AnswersForUnknownParameters)
{
    // 40 is one past the last automation slot, whose id is 39.
    for (GlobalParameterId id : { noParameter, -1, 40, 0x10000fff, 0x50ffffff })
        EXPECT_STREQ (Manager::getDescriptor (id).longName, "Invalid Parameter") << std::hex << id;

    EXPECT_EQ (Manager::getDocumentType (99).numParameters, 0);
    EXPECT_EQ (Manager::findDocumentType (""), DocumentType::none);
}

// Here, too: a sound stores the settings of an effect as shares of these ranges.
TEST (AurikParameterManager, DescribesTheParametersOfEachEffect)
{
    // In order of the effect kinds, 0 to 8. The last three share one set of 16 parameters, so a
    // change to it shows three times.
    const struct
    {
        const char* lastName;
        int count;
        std::uint32_t digest;
    } cases[] {
        { "Sound Overdrive Mix", 6, 0xfc102f47 },
        { "Sound Chorus Auto Depth", 9, 0xf46656a6 },
        { "Sound Phaser Mod Spread", 8, 0x896d35c4 },
        { "Sound Compressor Gain Reduction", 8, 0x52cc34b6 },
        { "Sound Filter Resonance", 3, 0x001dce20 },
        { "Sound Delay Pan", 13, 0x86612af4 },
        { "Sound Reverb Pan", 16, 0x5cbcc669 },
        { "Sound Reverb Pan", 16, 0x5cbcc669 },
        { "Sound Reverb Pan", 16, 0x5cbcc669 },
    };

    for (int kind = 0; kind < 9; ++kind)
    {
        const auto& c = cases[kind];
        const auto parameters = Manager::getEffectParameterDescriptors (kind);
        // Stops here on a wrong count, because the next line uses it to reach the last row.
        ASSERT_EQ (parameters.count, c.count) << kind;
        EXPECT_STREQ (parameters.rows[parameters.count - 1].longName, c.lastName);
        EXPECT_EQ (getDigest (parameters.rows, parameters.count), c.digest)
            << getChoices (DisplayKind::effectType).names[kind] << ": stored sounds would mean something else (StoredNumbers.h)";
    }

    EXPECT_EQ (Manager::getEffectParameterDescriptors (-1).count, 0);
    EXPECT_EQ (Manager::getEffectParameterDescriptors (9).count, 0);
}

TEST (ParameterDescriptor, ConvertsBetweenPlainAndNormalisedValues)
{
    const struct
    {
        GlobalParameterId id;
        float normalised, plain;
        // False where the way back can't give the same number: several normalised values share one
        // step, or the input lies outside 0 to 1 or is no number. 0.33 of ringAnimation falls on
        // step 0 although 0.33 * 2 = 0.66 is nearer to 1.
        bool bothWays = true;
    } cases[] {
        { getParameterId (DocumentType::global, 0, GlobalParameter::ringAnimation), 0.5f, 1.0f },
        { getParameterId (DocumentType::global, 0, GlobalParameter::ringAnimation), 1.0f, 2.0f },
        { getParameterId (DocumentType::global, 0, GlobalParameter::ringAnimation), 0.33f, 0.0f, false },
        { getParameterId (DocumentType::global, 0, GlobalParameter::editorSize), 0.5f, 2.25f },
        { getParameterId (DocumentType::sound, 0, SoundParameter::uniTranspose01), 0.0f, -60.0f },
        { getParameterId (DocumentType::sound, 0, SoundParameter::filter1Active), 0.4f, 0.4f },
        { getParameterId (DocumentType::sound, 0, SoundParameter::lowKey), -3.0f, 0.0f, false },
        { getParameterId (DocumentType::sound, 0, SoundParameter::lowKey), 3.0f, 127.0f, false },
        { getParameterId (DocumentType::sound, 0, SoundParameter::lowKey), std::nanf (""), 0.0f, false },
        { getParameterId (DocumentType::sound, 0, SoundParameter::name), 0.5f, 0.0f, false },
    };

    // Input outside 0 to 1 ends at the edge of the range, so lowKey gives 0 for -3 and 127 for 3.
    // NaN needs a row of its own, since it compares false with both limits.
    for (const auto& c : cases)
    {
        const auto& row = Manager::getDescriptor (c.id);
        EXPECT_FLOAT_EQ (row.toPlainValue (c.normalised), c.plain) << row.longName << ' ' << c.normalised;

        if (c.bothWays)
        {
            EXPECT_FLOAT_EQ (row.toNormalisedValue (c.plain), c.normalised) << row.longName << ' ' << c.plain;
        }
    }

    EXPECT_NEAR (Manager::getDescriptor (DocumentType::global, GlobalParameter::editorSize).getNormalisedDefault(), 0.142857f,
                 1e-6f);
    // A name has no number behind it, so both directions give 0.
    EXPECT_EQ (Manager::getDescriptor (DocumentType::sound, SoundParameter::name).toNormalisedValue (1.0f), 0.0f);
}
