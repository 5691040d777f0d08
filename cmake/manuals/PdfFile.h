#pragma once

#include "PdfFont.h"

#include <juce_graphics/juce_graphics.h>

#include <set>

namespace manuals
{

struct TypeStyle
{
    const PdfFont* font;
    double size;
    juce::Colour colour;

    double getWidth (const juce::String& text) const    { return font->getWidth (text) * size / 1000.0; }
};

/** Writes a PDF of A4 pages. Positions are in points from the page's top left corner. */
class PdfFile
{
public:
    static constexpr double pageWidth = 595.28, pageHeight = 841.89;

    void startPage()    { pages.emplace_back(); }
    int getNumPages() const    { return (int) pages.size(); }

    // All of these draw on the page with this number, counted from 0.
    void drawText (int page, const juce::String&, const TypeStyle&, double x, double baseline);
    void fillRectangle (int page, juce::Rectangle<double>, juce::Colour);
    void drawImage (int page, const juce::Image&, juce::Rectangle<double>);

    void write (juce::OutputStream&, const juce::String& title, const juce::String& author);

private:
    struct Object
    {
        juce::String dictionary;
        juce::MemoryBlock stream;
    };

    struct UsedFont
    {
        juce::String name;
        std::map<int, juce::juce_wchar> glyphs;
    };

    int addObject (const juce::String& text)    { return addStream (text, {}); }
    int addStream (const juce::String& dictionary, const juce::MemoryBlock& bytes);
    int addText (const juce::String& text, const juce::String& dictionary = {});
    int addFont (const PdfFont&, const UsedFont&);

    std::vector<juce::String> pages;    ///< the drawing commands of each
    std::map<const PdfFont*, UsedFont> fonts;
    std::vector<Object> objects;
    juce::String images;                ///< names and objects, as the pages' resources list them
};

} // namespace manuals
