/*
 * Builds small MIDI files, reads them as arpeggiator patterns and compares a text form of the
 * result, made by describe, with the expected one. The tests cover what notes and command keys
 * turn into, which damage makes a file unusable, and the way from a file on disk through text to a
 * pattern. A null pattern is written as "none".
 */
#include "instrument/engine/ArpPattern.h"
#include "tests/instrument/MidiFiles.h"

#include <gtest/gtest.h>

using namespace fennik;
using Kind = ArpPattern::Step::Kind;

namespace
{

/** Steps as "position+length kind transposition velocity", then the pattern's length. */
std::string describe (const ArpPattern* pattern)
{
    if (pattern == nullptr)
        return "none";

    std::ostringstream text;
    for (const auto& step : pattern->steps)
        text << step.position << "+" << step.length << (step.kind == Kind::normal ? " " : step.kind == Kind::chord ? " chord " : " random ")
             << step.transposition << " " << step.velocityOffset << ", ";

    text << "end " << pattern->length;
    return text.str();
}

juce::MemoryBlock toBlock (const std::string& file) { return { file.data(), file.size() }; }
std::string read (const std::string& file) { return describe (ArpPattern::fromMidiFile (toBlock (file)).get()); }

const std::string defaultPattern = [] { const auto pattern = ArpPattern::makeDefault(); return describe (&pattern); }();

} // namespace

TEST (ArpPattern, ReadsStepsAndCommands)
{
    using files::makeMidiFile;

    // Notes hold position, length, key and velocity. Steps count from key 60 and velocity 64, so
    // 48 and 100 give -12 and 36. Patterns come out as whole bars of 4 unless key 34 ends them
    // earlier; keys 27, 26 and 24 switch to chord, random and normal.
    const struct
    {
        const char* what;
        std::vector<files::MidiNote> notes;
        std::string expected;
    } cases[] {
        { "pitch, velocity and length", { { 0.5, 0.25, 48, 100 }, { 1.0, 2.0, 72, 1 } }, "0.5+0.25 -12 36, 1+2 12 -63, end 4" },
        { "a step on the bar line belongs to the next bar", { { 4.0, 1.0, 60, 64 } }, "4+1 0 0, end 8" },
        { "commands reach back a little, and on; a repeated note ends the one before",
          { { 0.0, 1.0, 60, 64 }, { 1.0, 1.0, 60, 64 }, { 1.03125, 1.0, 27, 64 }, { 2.0, 1.0, 60, 64 },
            { 3.0, 1.0, 26, 64 }, { 3.0, 1.0, 60, 64 }, { 3.5, 1.0, 24, 1 }, { 3.75, 0.25, 60, 64 } },
          "0+1 0 0, 1+1 chord 0 0, 2+1 chord 0 0, 3+0.75 random 0 0, 3.75+0.25 0 0, end 4" },
        { "the end command", { { 0.0, 3.0, 60, 64 }, { 2.0, 1.0, 62, 64 }, { 2.0, 1.0, 34, 64 }, { 2.5, 1.0, 64, 64 } }, "0+3 0 0, end 2" },
        { "nothing before the end", { { 0.0, 1.0, 34, 64 }, { 1.0, 1.0, 60, 64 } }, defaultPattern },
        { "no steps at all", { { 0.0, 1.0, 23, 64 }, { 0.0, 1.0, 35, 64 } }, defaultPattern },
    };

    for (const auto& c : cases)
        EXPECT_EQ (read (makeMidiFile (c.notes)), c.expected) << c.what;
}

TEST (ArpPattern, TellsDamagedFilesFromUsableOnes)
{
    const auto whole = files::makeMidiFile ({ { 0.0, 1.0, 60, 64 }, { 1.0, 1.0, 62, 64 } });
    const auto withTimeFormat = [&] (int format)
    {
        auto file = whole;
        // Bytes 12 and 13 of a MIDI header hold the time format, high byte first. With the top bit
        // set, as in 0xe728, it counts in frames per second instead of ticks per quarter note.
        file[12] = (char) (format >> 8);
        file[13] = (char) format;
        return read (file);
    };

    EXPECT_EQ (read (whole + "and more"), "0+1 0 0, 1+1 2 0, end 4");
    EXPECT_EQ (withTimeFormat (0), "none");
    EXPECT_EQ (withTimeFormat (0xe728), "none") << "film frames";

    auto wrongNote = whole;
    // 0x90 0x3e starts key 62. 0xfe is no valid key, as data bytes end at 127; that note is
    // dropped and the rest still counts.
    wrongNote[whole.find ("\x90\x3e") + 1] = '\xfe';
    EXPECT_EQ (read (wrongNote), "0+1 0 0, end 4");

    const std::vector<files::MidiNote> tooMany (5000, { 1.0, 1.0, 60, 64 });
    EXPECT_EQ (ArpPattern::fromMidiFile (toBlock (files::makeMidiFile (tooMany)))->steps.size(), 128u);

    // Even a file that lacks just its last byte gives no pattern, rather than the steps read so
    // far.
    for (size_t length = 0; length < whole.size(); ++length)
        EXPECT_EQ (read (whole.substr (0, length)), "none") << length;
}

TEST (ArpPattern, TravelsAsTextFromFileToDocument)
{
    const files::Folder folder;
    const auto read = [&] (const std::string& path) { return readArpPatternFile (juce::File (path)); };

    const auto text = read (folder.write ("Gallop.mid", files::makeMidiFile ({ { 0.0, 0.5, 67, 80 } })));
    ASSERT_TRUE (text.has_value());
    EXPECT_EQ (describe (ArpPattern::fromText (*text).get()), "0+0.5 7 16, end 4");
    EXPECT_EQ (describe (ArpPattern::fromText ({}).get()), defaultPattern);
    // Puts a huge number in place of the digits before the first point, so the text keeps its form
    // but goes out of range.
    EXPECT_EQ (ArpPattern::fromText ("2000000000." + text->fromFirstOccurrenceOf (".", false, false)), nullptr);
    EXPECT_EQ (ArpPattern::fromText ("nonsense"), nullptr);

    EXPECT_FALSE (read (folder.write ("Notes.mid", "not music")).has_value());
    // Extra bytes at the end do no harm by themselves, as the test above shows; here it is their
    // amount.
    EXPECT_FALSE (read (folder.write ("Huge.mid", files::makeMidiFile ({ { 0.0, 0.5, 67, 80 } }) + std::string (1 << 20, ' '))).has_value());
    EXPECT_FALSE (read ("/no/such/file.mid").has_value());
    EXPECT_FALSE (read ("/dev/zero").has_value());
}
