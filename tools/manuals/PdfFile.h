#pragma once

#include <juce_graphics/juce_graphics.h>

#include <cairo.h>
#include <pango/pangocairo.h>

namespace manuals
{

struct TypeStyle
{
    const char* font; ///< such as "Open Sans Bold"
    double size;
    juce::Colour colour;
};

/** Writes a PDF of A4 pages, one after the other. Positions are in points from the page's top left corner. */
class PdfFile
{
public:
    static constexpr double pageWidth = 595.28, pageHeight = 841.89;

    /** All fonts come from this folder, none from the machine. */
    explicit PdfFile (const juce::File& fontFolder);

    void startNextPage();
    double getWidth (const juce::String&, const TypeStyle&) const;
    void drawText (const juce::String&, const TypeStyle&, double x, double baseline);
    void fillRectangle (juce::Rectangle<double>, juce::Colour);
    void drawImage (const juce::Image&, juce::Rectangle<double>);

    /** A line of the list of contents that a reader shows beside the pages. */
    void addToContents (const juce::String&, double top);

    /** Ends the file. */
    juce::MemoryBlock finish (const juce::String& title, const juce::String& author);

private:
    template <auto release>
    struct Release
    {
        template <typename Type>
        void operator() (Type* object) const { release (object); }
    };

    template <typename Type, auto release>
    using Owned = std::unique_ptr<Type, Release<release>>;

    using Text = Owned<PangoLayout, g_object_unref>;
    Text set (const juce::String&, const TypeStyle&) const;

    juce::MemoryOutputStream output;
    Owned<cairo_surface_t, cairo_surface_destroy> surface;
    Owned<cairo_t, cairo_destroy> cairo;
    Owned<PangoContext, g_object_unref> fonts;
    int page = 1;
};

} // namespace manuals
