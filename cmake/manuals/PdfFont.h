#pragma once

#include <juce_core/juce_core.h>

#include <ft2build.h>
#include FT_FREETYPE_H

#include <map>
#include <memory>
#include <vector>

namespace manuals
{

/** A TrueType font as a typesetter sees it. All lengths are in thousandths of the type size. */
class PdfFont
{
public:
    explicit PdfFont (const juce::File&);

    int getGlyph (juce::juce_wchar) const;
    double getAdvance (int glyph) const;

    /** What to add between two neighbours; negative for pairs such as "To". */
    double getKerning (int left, int right) const;

    double getWidth (const juce::String&) const;

    juce::String getName() const;
    const juce::MemoryBlock& getFile() const    { return file; }
    FT_Face getFace() const                     { return face.get(); }
    double toThousandths (double fontUnits) const;

private:
    struct FaceDeleter
    {
        void operator() (FT_Face f) const    { FT_Done_Face (f); }
    };

    int read16 (size_t position) const;
    size_t readOffset (size_t base, size_t position) const    { return base + (size_t) read16 (position); }
    void findKerningTables();
    int findInCoverage (size_t table, int glyph) const;
    int findClass (size_t table, int glyph) const;
    bool findPair (size_t table, int left, int right, int& adjustment) const;

    juce::MemoryBlock file;
    std::unique_ptr<std::remove_pointer_t<FT_Face>, FaceDeleter> face;
    std::vector<juce::uint8> positioning;   ///< the font's GPOS table
    std::vector<size_t> kerningTables;      ///< where pair adjustments start in it
};

} // namespace manuals
