/*
 * Checks that sounds and instruments stored in older formats are converted on loading so that they
 * keep their sound. Most tests build a small XML state with element(), load it through read() into
 * the fixture's instrument and look at the plain values of its sounds. Which conversions apply
 * depends on the "Sound Version" of each sound, so tests often load the same settings under an old
 * and a newer number. The last steps of the conversion can also be run directly on a document,
 * which then writes a report of its changes.
 */
#include "instrument/model/InstrumentDocument.h"
#include "instrument/model/SoundDocument.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

using Params = std::vector<std::pair<const char*, double>>;

// Parameters are identified by the hash of their name, so a misspelt name here gives a different
// key. The stream writes six significant digits: 7.0 / 11.0 is stored as 0.636364.
std::string element (const char* type, const Params& params, const std::string& children = {})
{
    std::ostringstream text;
    text << "<" << type << "><params>";

    for (const auto& [name, value] : params)
        text << "<param hash=\"" << juce::String (name).hashCode() << "\" value=\"" << value << "\"/>";

    text << "</params>" << children << "</" << type << ">";
    return text.str();
}

/** What the instrument's older versions stored, read by this one. */
struct OlderSounds : testing::Test
{
    // Loading replaces the state of the instrument, so a test may call this repeatedly. A failed
    // assertion leaves only this function, and the calling test goes on.
    void read (const Params& params, const std::string& sounds)
    {
        const auto text = "<?xml?>" + element ("Instrument", params, sounds);
        ASSERT_TRUE (instrument.setStateInformation (text.data(), text.size()));
    }

    float getPlain (int sound, int index) { return instrument.findChild (DocumentType::sound, sound)->getPlainValue (index); }

    FennikInstrumentDocument instrument;
};

} // namespace

TEST_F (OlderSounds, EffectsSoundAsTheyDidBeforeTheyHadTheseSettings)
{
    // Names count effects and parameters differently: "Sound FX2 07" is fx (1, 7), with the slot
    // counted from zero in code.
    const auto withFormat = [] (double format)
    {
        return element ("Sound", { { "Sound Version", format },
                                   { "Sound FX1 Type", 0 },
                                   { "Sound FX2 Type", 1 },
                                   { "Sound FX3 Type", 5 },
                                   { "Sound FX4 Type", 7 },
                                   { "Sound FX2 07", 0.3 } });
    };

    // Both sounds hold the same settings and differ in their format alone, so that the second
    // shows what happens without conversion.
    read ({}, withFormat (3) + withFormat (6));

    EXPECT_EQ (getPlain (0, SoundParameter::fx (0, 5)), 1.0f);
    // The stored 0.3 is overwritten in the old sound, while the second sound keeps it.
    EXPECT_EQ (getPlain (0, SoundParameter::fx (1, 7)), 0.0f);
    EXPECT_EQ (getPlain (0, SoundParameter::fx (2, 12)), 0.5f);
    EXPECT_EQ (getPlain (0, SoundParameter::fx (3, 15)), 0.5f);
    EXPECT_EQ (getPlain (0, SoundParameter::version), 6.0f);

    EXPECT_EQ (getPlain (1, SoundParameter::fx (0, 5)), 0.0f) << "the second sound is of today";
    EXPECT_EQ (getPlain (1, SoundParameter::fx (1, 7)), 0.3f);
}

TEST_F (OlderSounds, PitchBendRangesMoveOutOfTheAssignments)
{
    // Source 8 is the pitch bend and source 1 the constant maximum, in either order. The expected
    // ranges fit the square of the depth times 128 with its sign kept: 0.5 gives 32 and -0.25
    // gives -8. A depth of 1 would give 128 and ends at 60. In the last case the second source is
    // 2, so the assignment is no plain pitch bend and the range is 3.
    const struct
    {
        double source1, source2, depth;
        float up;
    } cases[] = { { 8, 1, 0.5, 32.0f }, { 1, 8, -0.25, -8.0f }, { 8, 1, 1.0, 60.0f }, { 8, 2, 0.5, 3.0f } };

    for (const auto& [source1, source2, depth, up] : cases)
    {
        read ({}, element ("Sound", { { "Sound Version", 4 },
                                      { "Sound Assign 009 Source 1", source1 },
                                      { "Sound Assign 009 Source 2", source2 },
                                      { "Sound Assign 009 Destination", 100 },
                                      { "Sound Assign 009 Depth", depth } }));

        EXPECT_EQ (getPlain (0, SoundParameter::pitchBendUp), up);
        // The downward range mirrors the upward one, so a negative depth makes it positive.
        EXPECT_EQ (getPlain (0, SoundParameter::pitchBendDown), -up);
        // "Assign 009" is slot 8, counted from zero. An assignment that was turned into a range is
        // cleared, or the bend would act twice; the range of 3 marks the case where it has to
        // stay.
        EXPECT_EQ (getPlain (0, SoundParameter::assignSource1 (8)), up == 3.0f ? 8.0f : 0.0f);
        EXPECT_EQ (getPlain (0, SoundParameter::assignDepth (8)), up == 3.0f ? 0.5f : 0.0f);
    }
}

TEST_F (OlderSounds, TheSelectedSoundsTakeTheirLfoLevelsFromTheLastMacros)
{
    // Both sounds are identical, so differences in their levels below come from the instrument's
    // selection and macros.
    const auto sound = element ("Sound", { { "Sound Version", 4 },
                                           { "Sound Assign 009 Source 1", 14 },
                                           { "Sound Assign 009 Source 2", 88 },
                                           { "Sound Assign 010 Source 1", 14 },
                                           { "Sound Assign 010 Source 2", 89 } });

    // Buses before the sounds make no difference.
    read ({ { "Instrument LFO 1 Select", 1 },
            { "Instrument LFO 2 Select", 0 },
            { "Instrument Sound Macro 031", 0.25 },
            { "Instrument Sound Macro 032", 0.75 } },
          "<Bus/><Bus/>" + sound + sound);

    // The selections count sounds from zero. LFO 1 selects sound 1, which takes 0.25 from macro
    // 031, and LFO 2 selects sound 0, which takes 0.75 from macro 032. The sound that an LFO does
    // not select gets the full level of 1.
    EXPECT_EQ (getPlain (0, SoundParameter::lfo1Level), 1.0f);
    EXPECT_EQ (getPlain (0, SoundParameter::lfo2Level), 0.75f);
    EXPECT_EQ (getPlain (1, SoundParameter::lfo1Level), 0.25f);
    EXPECT_EQ (getPlain (1, SoundParameter::lfo2Level), 1.0f);
    // Source 88 becomes 1, the constant maximum, whereas 89 in the next slot is left as it is.
    EXPECT_EQ (getPlain (0, SoundParameter::assignSource2 (8)), 1.0f);
    EXPECT_EQ (getPlain (0, SoundParameter::assignSource2 (9)), 89.0f);
}

TEST_F (OlderSounds, ASoundFileIsConvertedWithoutTheInstrumentsMacros)
{
    const auto text = "<?xml?>" + element ("Sound", { { "Sound Version", 4 }, { "Sound FX1 Type", 5 } });
    // The stream does not copy the text, which therefore has to outlive it.
    juce::MemoryInputStream stream (text.data(), text.size(), false);
    const auto sound = instrument.createChildDocumentFromStream (&instrument, stream);

    // A sound loaded by itself has no stored selection or macros to take a level from, so the
    // level is full. The effect settings are converted all the same, as the next line shows.
    EXPECT_EQ (sound->getPlainValue (SoundParameter::lfo1Level), 1.0f);
    EXPECT_EQ (sound->getPlainValue (SoundParameter::fx (0, 12)), 0.5f);
}

TEST_F (OlderSounds, FiltersAndRandomArpeggiosSoundAsTheyDid)
{
    // A choice among twelve filter types is stored as a fraction of its highest index: 7 / 11
    // stands for index 7. The second effect holds the same number without being a filter, to show
    // that the conversion looks at the effect's type first.
    const auto withFormat = [] (double format)
    {
        return element ("Sound", { { "Sound Version", format },
                                   { "Sound FX1 Type", 4 },
                                   { "Sound FX1 00", 7.0 / 11.0 }, // BP 24
                                   { "Sound FX2 Type", 1 },
                                   { "Sound FX2 00", 7.0 / 11.0 },
                                   { "Sound Arp Direction", 5 }, // Random
                                   { "Sound Arp Octave Range", 2 } });
    };

    // The third sound has the old format but no arpeggio direction, so its octave range must
    // survive.
    read ({}, withFormat (6) + withFormat (7) + element ("Sound", { { "Sound Version", 6 }, { "Sound Arp Octave Range", 2 } }));

    // In format 6 the index 7 is turned into 3, while format 7 already means what it says.
    EXPECT_EQ (getPlain (0, SoundParameter::fx (0, 0)), 3.0f) << "BP 12";
    EXPECT_EQ (getPlain (1, SoundParameter::fx (0, 0)), 7.0f);
    // The tolerance covers the six digits written by element(): 0.636364 is off by less than
    // 0.0000004.
    EXPECT_NEAR (getPlain (0, SoundParameter::fx (1, 0)), 7.0 / 11.0, 1e-6) << "not a filter";
    // A random arpeggio of the old format loses one octave, from 2 to 1.
    EXPECT_EQ (getPlain (0, SoundParameter::arpOctaveRange), 1.0f);
    EXPECT_EQ (getPlain (1, SoundParameter::arpOctaveRange), 2.0f);
    EXPECT_EQ (getPlain (2, SoundParameter::arpOctaveRange), 2.0f) << "not random";

    // Saving and loading must not convert a second time, or the filter index 7 of the second sound
    // would turn into 3.
    juce::MemoryBlock state;
    instrument.getStateInformation (state);
    ASSERT_TRUE (instrument.setStateInformation (state.getData(), state.getSize()));
    EXPECT_EQ (getPlain (1, SoundParameter::fx (0, 0)), 7.0f) << "stored with its filter";
    EXPECT_EQ (getPlain (2, SoundParameter::arpOctaveRange), 2.0f);
}

TEST_F (OlderSounds, TheReportNamesEveryChange)
{
    // A new instrument already has one sound, so this adds the second.
    instrument.createChild (DocumentType::sound, -1, false);
    auto& first = *instrument.findChild (DocumentType::sound, 0);
    auto& second = *instrument.findChild (DocumentType::sound, 1);

    // The old formats are set in the document itself, so the conversion can be called directly and
    // its report read.
    first.setPlainValue (SoundParameter::version, 2.0f);
    first.setPlainValue (SoundParameter::unisonCount, 0.0f);
    first.setPlainValue (SoundParameter::fxType (1), 5.0f);
    second.setPlainValue (SoundParameter::version, 4.0f);
    second.setPlainValue (SoundParameter::fxType (0), 2.0f);
    second.setPlainValue (SoundParameter::assignSource1 (20), 8.0f);
    second.setPlainValue (SoundParameter::assignSource2 (20), 1.0f);
    second.setPlainValue (SoundParameter::assignDestination (20), 100.0f);
    second.setPlainValue (SoundParameter::assignDepth (20), -0.5f);

    juce::String report;
    EXPECT_TRUE (instrument.convertFromOlderVersion (report));
    // The normal value of the unison count is -1 / 15, since 0 lies one step below a range that
    // starts at 1 and has 15 steps. Effects whose type was never set are listed too, because type
    // 0 has a drive mix. FX 1 of the second sound has type 2 and is left out. Its depth of -0.5
    // gives the bend of -32.
    EXPECT_EQ (report, "Default Instrument\n"
                       "Converted from Sound Format 6 to 6\n"
                       "Sound 1\n"
                       "Unison Count changed from 0 to 1, normal value was -0.0666667\n"
                       "FX 1 Drive Mix set to 100%\n"
                       "FX 2 Delay Pan set to center\n"
                       "FX 3 Drive Mix set to 100%\n"
                       "FX 4 Drive Mix set to 100%\n"
                       "Sound 2\n"
                       "LFO Depth controls updated\n"
                       "FX 2 Drive Mix set to 100%\n"
                       "FX 3 Drive Mix set to 100%\n"
                       "FX 4 Drive Mix set to 100%\n"
                       "Pitch Bend Up/Down set to -32\n"
                       "----------------\n\n");
    EXPECT_EQ (first.getPlainValue (SoundParameter::unisonCount), 1.0f);

    // The first call has brought the formats up to date, so the second finds nothing to do and
    // adds nothing to the report.
    juce::String nothing;
    EXPECT_FALSE (instrument.convertFromOlderVersion (nothing)) << "once is enough";
    EXPECT_EQ (nothing, "");
}

TEST_F (OlderSounds, EveryLoadTidiesUp)
{
    // Written by hand because element() takes numbers only. No format is given, and the name is
    // stored but empty.
    const auto sound = "<Sound><params><param hash=\"" + std::to_string (juce::String ("Sound Name").hashCode())
                     + "\" value=\"\"/></params></Sound>";
    read ({}, sound + sound);
    // An empty name is replaced by one with the sound's number, counted from one.
    EXPECT_EQ (instrument.findChild (DocumentType::sound, 1)->getStringValue (SoundParameter::name), "Sound 2");
}

TEST_F (OlderSounds, OnlyMacrosThatWereTheDepthOfLfosLoseTheirNames)
{
    const auto name = "<params><param hash=\"" + std::to_string (juce::String ("Instrument Sound Macro 031 Name").hashCode()) + "\" value=\"Air\"/></params>";

    // Macro 031 gave its value to an LFO level in format 4, after which its old name would
    // mislead. From format 5 on the macro belongs to the user and the name stays.
    for (const auto& [format, kept] : { std::pair (4, ""), { 5, "Air" }, { 6, "Air" } })
    {
        const auto text = "<?xml?><Instrument>" + name + element ("Sound", { { "Sound Version", format } }) + "</Instrument>";
        ASSERT_TRUE (instrument.setStateInformation (text.data(), text.size()));
        EXPECT_EQ (instrument.getStringValueNoUndo (SoundParameter::macroName (30)), kept) << format;
    }
}
