/*
 * Builds a PDF in memory and writes it out in one go. Drawing calls append PDF operators to a
 * string per page and note which glyphs each font has shown, while images become objects at once.
 * write() then adds the fonts, the shared resources, the pages and the catalogue, and puts out the
 * object list with a table of byte positions. An object's number is its place in that list,
 * counted from 1, so objects are appended and never moved. A page has to be started before it is
 * drawn on, and drawing has to come before write().
 */
#include "PdfFile.h"

namespace manuals
{

namespace
{

// Keeps at most three decimals: 12.5 passes through "12.500", and 100 through "100.000" and
// "100.", whose own zeros survive because the first trim stops at the point.
juce::String number (double value) { return juce::String (value, 3).trimCharactersAtEnd ("0").trimCharactersAtEnd ("."); }

juce::String colour (juce::Colour c)
{
    return number (c.getFloatRed()) + " " + number (c.getFloatGreen()) + " " + number (c.getFloatBlue()) + " rg ";
}

juce::String hex (int value) { return juce::String::toHexString (value).paddedLeft ('0', 4); }

juce::String reference (int object) { return juce::String (object) + " 0 R"; }

juce::String textString (const juce::String& text)
{
    // The byte order mark feff marks the string as UTF-16, so "A" becomes <feff0041>.
    juce::String result ("<feff");

    for (auto character : text)
        result << hex ((int) character);

    return result + ">";
}

/** A PNG file's pixels are packed in a way that PDF understands. */
juce::MemoryBlock getPackedPixels (const juce::Image& image)
{
    juce::MemoryOutputStream png;
    juce::PNGImageFormat().writeImageToStream (image, png);

    juce::MemoryInputStream file (png.getMemoryBlock());
    juce::MemoryOutputStream pixels;
    // Skips the PNG signature, after which the file is a row of chunks: length, type, data,
    // checksum.
    file.setPosition (8);

    while (! file.isExhausted())
    {
        const auto length = file.readIntBigEndian();
        const auto type = file.readIntBigEndian();

        // The zlib stream may be split over several of these chunks; joined in order they are what
        // FlateDecode reads.
        if (type == 0x49444154) // "IDAT"
            pixels.writeFromInputStream (file, length);
        else
            file.skipNextBytes (length);

        file.skipNextBytes (4); // the chunk's checksum
    }

    return pixels.getMemoryBlock();
}

} // namespace

//==============================================================================
void PdfFile::drawText (int page, const juce::String& text, const TypeStyle& style, double x, double baseline)
{
    auto& font = fonts[style.font];

    // The lookup has already added a new font to the map, so the first is named F1.
    if (font.name.isEmpty())
        font.name = "F" + juce::String (fonts.size());

    juce::String shown;
    auto previous = 0;

    for (auto character : text)
    {
        const auto glyph = style.font->getGlyph (character);

        // TJ subtracts its numbers, hence the changed sign: a kerning of -80 between glyphs 0x12
        // and 0x34 gives <0012>80<0034>.
        if (const auto kerning = previous != 0 ? style.font->getKerning (previous, glyph) : 0.0; kerning != 0.0)
            shown << ">" << number (-kerning) << "<";

        // Whoever copies a value with a true minus can paste it into the plug-in.
        font.glyphs[glyph] = character == 0x2212 ? '-' : character;
        shown << hex (glyph);
        previous = glyph;
    }

    // PDF counts y upwards from the bottom edge: a baseline at 100 becomes 841.89 - 100 = 741.89.
    pages[(size_t) page] << "BT " << colour (style.colour) << "/" << font.name << " " << number (style.size) << " Tf "
                        << number (x) << " " << number (pageHeight - baseline) << " Td [<" << shown << ">] TJ ET\n";
}

void PdfFile::fillRectangle (int page, juce::Rectangle<double> area, juce::Colour c)
{
    pages[(size_t) page] << colour (c) << number (area.getX()) << " " << number (pageHeight - area.getBottom()) << " "
                        << number (area.getWidth()) << " " << number (area.getHeight()) << " re f\n";
}

void PdfFile::drawImage (int page, const juce::Image& image, juce::Rectangle<double> area)
{
    const auto size = " /Width " + juce::String (image.getWidth()) + " /Height " + juce::String (image.getHeight());
    // Predictor 15 lets each row name its own PNG filter, so the rows can stay as the PNG writer
    // left them. The conversion to RGB drops alpha, to match the three colours declared here.
    const auto object =
        addStream ("/Type /XObject /Subtype /Image /ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter /FlateDecode"
                   " /DecodeParms << /Predictor 15 /Colors 3 /BitsPerComponent 8 /Columns "
                       + juce::String (image.getWidth()) + " >>" + size,
                   getPackedPixels (image.convertedToFormat (juce::Image::RGB)));

    const auto name = "/I" + juce::String (object);
    images << name << " " << reference (object) << " ";
    // An image fills the unit square, which "cm" stretches and moves to the area. q and Q keep
    // that matrix from later commands.
    pages[(size_t) page] << "q " << number (area.getWidth()) << " 0 0 " << number (area.getHeight()) << " "
                         << number (area.getX()) << " " << number (pageHeight - area.getBottom()) << " cm " << name << " Do Q\n";
}

//==============================================================================
int PdfFile::addStream (const juce::String& dictionary, const juce::MemoryBlock& bytes)
{
    objects.push_back ({ dictionary, bytes });
    return (int) objects.size();
}

int PdfFile::addText (const juce::String& text, const juce::String& dictionary)
{
    juce::MemoryOutputStream packed;
    // The compressor is a temporary, so it is destroyed and flushed at the end of this statement,
    // before packed is read.
    juce::GZIPCompressorOutputStream (packed, 9).write (text.toRawUTF8(), text.getNumBytesAsUTF8());
    return addStream (dictionary + " /Filter /FlateDecode", packed.getMemoryBlock());
}

// Embeds the whole font file and returns the number of the object that pages refer to. File,
// descriptor, glyph font and composite font are added in this order, as each is referred to by a
// later one.
int PdfFile::addFont (const PdfFont& font, const UsedFont& used)
{
    const auto* face = font.getFace();
    const auto units = [&] (double value) { return juce::String (juce::roundToInt (font.toThousandths (value))); };

    juce::MemoryOutputStream packed;
    juce::GZIPCompressorOutputStream (packed, 9).write (font.getFile().getData(), font.getFile().getSize());
    const auto file =
        addStream ("/Filter /FlateDecode /Length1 " + juce::String (font.getFile().getSize()), packed.getMemoryBlock());

    const auto descriptor = addObject ("/Type /FontDescriptor /FontName /" + font.getName()
                                       + " /Flags 32 /ItalicAngle 0 /StemV 80"
                                         " /FontBBox ["
                                       + units ((double) face->bbox.xMin) + " " + units ((double) face->bbox.yMin) + " "
                                       + units ((double) face->bbox.xMax) + " " + units ((double) face->bbox.yMax) + "] /Ascent "
                                       + units (face->ascender) + " /Descent " + units (face->descender) + " /CapHeight "
                                       + units (face->ascender) + " /FontFile2 " + reference (file));

    juce::String widths, characters;

    for (const auto& [glyph, character] : used.glyphs)
    {
        // An entry such as "36 [650]" gives glyph 36 its width; without it a reader would fall
        // back on a default width.
        widths << glyph << " [" << number (font.getAdvance (glyph)) << "] ";
        characters << "1 beginbfchar <" << hex (glyph) << "> <" << hex ((int) character) << "> endbfchar\n";
    }

    const auto shapes = addObject ("/Type /Font /Subtype /CIDFontType2 /BaseFont /" + font.getName()
                                   + " /CIDSystemInfo << /Registry (Adobe) /Ordering (Identity) /Supplement 0 >>"
                                     " /CIDToGIDMap /Identity /FontDescriptor "
                                   + reference (descriptor) + " /W [" + widths + "]");

    const auto toText = addText ("/CIDInit /ProcSet findresource begin 12 dict begin begincmap\n"
                                 "/CIDSystemInfo << /Registry (Adobe) /Ordering (UCS) /Supplement 0 >> def\n"
                                 "/CMapName /Adobe-Identity-UCS def /CMapType 2 def\n"
                                 "1 begincodespacerange <0000> <ffff> endcodespacerange\n"
                                 + characters + "endcmap CMapName currentdict /CMap defineresource pop end end\n");

    return addObject ("/Type /Font /Subtype /Type0 /Encoding /Identity-H /BaseFont /" + font.getName() + " /DescendantFonts ["
                      + reference (shapes) + "] /ToUnicode " + reference (toText));
}

void PdfFile::write (juce::OutputStream& out, const juce::String& title, const juce::String& author)
{
    juce::String fontList, pageList;

    for (const auto& [font, used] : fonts)
        fontList << "/" << used.name << " " << reference (addFont (*font, used)) << " ";

    const auto resources = addObject ("/Font << " + fontList + ">> /XObject << " + images + ">>");
    // Pages name their parent before it exists, so its number is worked out ahead: with 7 objects
    // and 3 pages, contents and pages take 8 to 13 and the tree gets 14. Adding another object in
    // the loop would break this.
    const auto pageTree = (int) objects.size() + 2 * (int) pages.size() + 1;

    for (const auto& commands : pages)
    {
        const auto contents = addText (commands);
        pageList << reference (addObject ("/Type /Page /Parent " + reference (pageTree) + " /Contents " + reference (contents)
                                          + " /Resources " + reference (resources)))
                 << " ";
    }

    addObject ("/Type /Pages /Count " + juce::String (pages.size()) + " /Kids [ " + pageList + "] /MediaBox [0 0 "
               + number (pageWidth) + " " + number (pageHeight) + "]");

    const auto catalogue =
        addObject ("/Type /Catalog /Lang (en) /ViewerPreferences << /DisplayDocTitle true >> /Pages " + reference (pageTree));
    const auto info = addObject ("/Title " + textString (title) + " /Author " + textString (author));

    // Positions count from the start of the PDF, even if the stream already holds something.
    const auto start = out.getPosition();
    juce::String positions;
    out << "%PDF-1.5\n%\xc3\xa4\xc3\xb6\xc3\xbc\n";

    for (size_t i = 0; i < objects.size(); ++i)
    {
        const auto& [dictionary, stream] = objects[i];
        // An entry must take exactly 20 bytes, including the space before the line end, as readers
        // compute where it is.
        positions << juce::String (out.getPosition() - start).paddedLeft ('0', 10) << " 00000 n \n";
        out << juce::String (i + 1) << " 0 obj\n<< " << dictionary;

        if (! stream.isEmpty())
            out << " /Length " << juce::String (stream.getSize()) << " >>\nstream\n" << stream << "\nendstream\nendobj\n";
        else
            out << " >>\nendobj\n";
    }

    const auto table = out.getPosition() - start;
    // One more than the number of objects, since entry 0 heads the list of free ones.
    out << "xref\n0 " << juce::String (objects.size() + 1) << "\n0000000000 65535 f \n"
        << positions << "trailer\n<< /Size " << juce::String (objects.size() + 1) << " /Root " << reference (catalogue)
        << " /Info " << reference (info) << " >>\nstartxref\n"
        << juce::String (table) << "\n%%EOF\n";
}

} // namespace manuals
