/*
 * Measures text with a TrueType font. FreeType opens the file from memory and supplies glyph
 * numbers and advances, while pair kerning is read straight from the font's GPOS table. The
 * constructor notes where the pair tables start, so getKerning() just walks that list. Values are
 * in font units inside the tables and leave as thousandths of the type size.
 */
#include "PdfFont.h"

#include FT_TRUETYPE_TABLES_H

namespace manuals
{

static FT_Library getLibrary()
{
    static const auto library = []
    {
        FT_Library l = nullptr;
        FT_Init_FreeType (&l);
        return l;
    }();

    return library;
}

PdfFont::PdfFont (const juce::File& source)
{
    FT_Face opened = nullptr;

    // FreeType makes no copy and reads from this memory while the face is open. The file is
    // declared before the face, so it is destroyed after it.
    if (! source.loadFileAsData (file)
        || FT_New_Memory_Face (getLibrary(), (const FT_Byte*) file.getData(), (FT_Long) file.getSize(), 0, &opened) != 0)
        throw std::runtime_error (("can't read the font " + source.getFullPathName()).toStdString());

    face.reset (opened);

    FT_ULong size = 0;

    // Without a buffer the call just reports the table's size. A font that lacks the table gets no
    // kerning tables, and its kerning is 0.
    if (FT_Load_Sfnt_Table (opened, FT_MAKE_TAG ('G', 'P', 'O', 'S'), 0, nullptr, &size) == 0)
    {
        positioning.resize (size);
        FT_Load_Sfnt_Table (opened, FT_MAKE_TAG ('G', 'P', 'O', 'S'), 0, positioning.data(), &size);
        findKerningTables();
    }
}

juce::String PdfFont::getName() const
{
    return FT_Get_Postscript_Name (face.get());
}

double PdfFont::toThousandths (double fontUnits) const
{
    // With 2048 units per em, 1024 become 500.
    return fontUnits * 1000.0 / face->units_per_EM;
}

int PdfFont::getGlyph (juce::juce_wchar character) const
{
    return (int) FT_Get_Char_Index (face.get(), (FT_ULong) character);
}

double PdfFont::getAdvance (int glyph) const
{
    FT_Load_Glyph (face.get(), (FT_UInt) glyph, FT_LOAD_NO_SCALE);
    return toThousandths ((double) face->glyph->metrics.horiAdvance);
}

double PdfFont::getWidth (const juce::String& text) const
{
    auto width = 0.0;
    auto previous = 0;

    for (auto character : text)
    {
        const auto glyph = getGlyph (character);
        width += getAdvance (glyph) + (previous != 0 ? getKerning (previous, glyph) : 0.0);
        previous = glyph;
    }

    return width;
}

//==============================================================================
// Kerning: OpenType's pair adjustments, single pairs and pairs of classes. Beyond the table's end everything reads 0.

int PdfFont::read16 (size_t position) const
{
    // The table is big-endian: bytes 1 and 44 make 300.
    return position + 1 < positioning.size() ? positioning[position] * 256 + positioning[position + 1] : 0;
}

void PdfFont::findKerningTables()
{
    constexpr int pairAdjustment = 2, extension = 9;
    const auto features = readOffset (0, 6), lookups = readOffset (0, 8);
    std::vector<int> kerningLookups;

    for (int i = 0; i < read16 (features); ++i)
    {
        const auto record = features + 2 + 6 * (size_t) i;

        if (read16 (record) != ('k' << 8 | 'e') || read16 (record + 2) != ('r' << 8 | 'n'))
            continue;

        const auto feature = readOffset (features, record + 4);

        for (int j = 0; j < read16 (feature + 2); ++j)
            kerningLookups.push_back (read16 (feature + 4 + 2 * (size_t) j));
    }

    // Each script refers to the feature, mostly to the same tables
    std::sort (kerningLookups.begin(), kerningLookups.end());
    // Thanks to the sorting, equal indices are neighbours, which std::unique needs, and lookups
    // are searched in the order of the font's list.
    kerningLookups.erase (std::unique (kerningLookups.begin(), kerningLookups.end()), kerningLookups.end());

    for (const auto index : kerningLookups)
    {
        const auto lookup = readOffset (lookups, lookups + 2 + 2 * (size_t) index);

        for (int i = 0; i < read16 (lookup + 4); ++i)
        {
            auto type = read16 (lookup);
            auto table = readOffset (lookup, lookup + 6 + 2 * (size_t) i);

            if (type == extension)
            {
                // An extension wraps a table of another type and gives its place as 32 bits,
                // counted from the wrapper.
                type = read16 (table + 2);
                table += (size_t) read16 (table + 4) * 65536 + (size_t) read16 (table + 6);
            }

            if (type == pairAdjustment)
                kerningTables.push_back (table);
        }
    }
}

// Returns the glyph's index among those covered, or -1. In a list that is its position; a range
// from 40 to 50 that starts at index 7 gives 7 + 43 - 40 = 10 for glyph 43.
int PdfFont::findInCoverage (size_t table, int glyph) const
{
    const auto isList = read16 (table) == 1;

    for (int i = 0; i < read16 (table + 2); ++i)
    {
        const auto entry = table + 4 + (isList ? 2 : 6) * (size_t) i;

        if (isList && read16 (entry) == glyph)
            return i;

        if (! isList && glyph >= read16 (entry) && glyph <= read16 (entry + 2))
            return read16 (entry + 4) + glyph - read16 (entry);
    }

    return -1;
}

// Glyphs that the table doesn't list belong to class 0.
int PdfFont::findClass (size_t table, int glyph) const
{
    if (read16 (table) == 1)
    {
        const auto index = glyph - read16 (table + 2);
        return index >= 0 && index < read16 (table + 4) ? read16 (table + 6 + 2 * (size_t) index) : 0;
    }

    for (int i = 0; i < read16 (table + 2); ++i)
    {
        const auto range = table + 4 + 6 * (size_t) i;

        if (glyph >= read16 (range) && glyph <= read16 (range + 2))
            return read16 (range + 4);
    }

    return 0;
}

// True means that this table settles the pair, even with an adjustment of 0, and getKerning()
// stops there. False leaves the adjustment as it was.
bool PdfFont::findPair (size_t table, int left, int right, int& adjustment) const
{
    constexpr int advanceBit = 4;
    const auto covered = findInCoverage (readOffset (table, table + 2), left);
    const auto format = read16 (table + 4), secondFormat = read16 (table + 6);

    if (covered < 0 || (format & advanceBit) == 0)
        return false;

    // Each format bit stands for a 16-bit field, and those of the two lowest bits precede the
    // advance. Format 5 has two fields, so a value takes 4 bytes and its advance starts at byte 2.
    const auto valueSize = 2 * (size_t) juce::countNumberOfBits ((juce::uint32) format);
    const auto pairSize = valueSize + 2 * (size_t) juce::countNumberOfBits ((juce::uint32) secondFormat);
    const auto advance = 2 * (size_t) juce::countNumberOfBits ((juce::uint32) (format & (advanceBit - 1)));

    if (read16 (table) == 1)
    {
        const auto pairs = readOffset (table, table + 10 + 2 * (size_t) covered);

        for (int i = 0; i < read16 (pairs); ++i)
        {
            const auto pair = pairs + 2 + (2 + pairSize) * (size_t) i;

            if (read16 (pair) == right)
            {
                // The cast restores the sign: 0xffb0 means -80.
                adjustment = (juce::int16) read16 (pair + 2 + advance);
                return true;
            }
        }

        return false;
    }

    const auto leftClass = findClass (readOffset (table, table + 8), left);
    const auto rightClass = findClass (readOffset (table, table + 10), right);
    // Records are grouped by left class: with 4 right classes, left 2 and right 3 give 2 * 4 + 3 =
    // 11.
    const auto pair = (size_t) (leftClass * read16 (table + 14) + rightClass);
    adjustment = (juce::int16) read16 (table + 16 + pairSize * pair + advance);
    return true;
}

double PdfFont::getKerning (int left, int right) const
{
    auto adjustment = 0;

    for (const auto table : kerningTables)
        if (findPair (table, left, right, adjustment))
            break;

    return toThousandths (adjustment);
}

} // namespace manuals
