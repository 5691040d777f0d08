/*
 * Draws text, rectangles and images on PDF pages with cairo and Pango, and keeps the file in
 * memory. The surface hands its bytes to write(), which appends them to the output stream.
 * Measuring and drawing both lay text out through set(), so a width that was measured is the width
 * that gets drawn. A page can't be reopened: all that belongs on it is drawn before
 * startNextPage(), and finish() comes last because it closes the surface.
 */
#include "PdfFile.h"

#include <cairo-pdf.h>
#include <fontconfig/fontconfig.h>
#include <pango/pangofc-fontmap.h>

namespace manuals
{

namespace
{

cairo_status_t write (void* output, const unsigned char* bytes, unsigned int size)
{
    return static_cast<juce::MemoryOutputStream*> (output)->write (bytes, size) ? CAIRO_STATUS_SUCCESS : CAIRO_STATUS_WRITE_ERROR;
}

PangoContext* createContext (const juce::File& fontFolder)
{
    // A new configuration has no fonts in it, so the files added below are all that Pango can
    // find.
    auto* known = FcConfigCreate();

    for (const auto& file : fontFolder.findChildFiles (juce::File::findFiles, false, "*.ttf"))
        if (! FcConfigAppFontAddFile (known, reinterpret_cast<const FcChar8*> (file.getFullPathName().toRawUTF8())))
            throw std::runtime_error (("no font: " + file.getFullPathName()).toStdString());

    // The FreeType kind is asked for by name, since only a font map based on fontconfig can take
    // the configuration.
    auto* fonts = pango_cairo_font_map_new_for_font_type (CAIRO_FONT_TYPE_FT);
    pango_fc_font_map_set_config (PANGO_FC_FONT_MAP (fonts), known);
    // The font map keeps its own reference, as the context does to the map below, so both can be
    // let go here.
    FcConfigDestroy (known);

    auto* context = pango_font_map_create_context (fonts);
    g_object_unref (fonts);

    // Letters stand where the font wants them, not where a screen has its pixels.
    auto* options = cairo_font_options_create();
    cairo_font_options_set_hint_style (options, CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics (options, CAIRO_HINT_METRICS_OFF);
    pango_cairo_context_set_font_options (context, options);
    cairo_font_options_destroy (options);
    // At 72 dots per inch, a point of type is one unit of the page.
    pango_cairo_context_set_resolution (context, 72.0);
    pango_context_set_round_glyph_positions (context, FALSE);
    return context;
}

} // namespace

PdfFile::PdfFile (const juce::File& fontFolder)
    : surface (cairo_pdf_surface_create_for_stream (write, &output, pageWidth, pageHeight)),
      cairo (cairo_create (surface.get())), fonts (createContext (fontFolder))
{
}

void PdfFile::startNextPage()
{
    cairo_show_page (cairo.get());
    ++page;
}

PdfFile::Text PdfFile::set (const juce::String& text, const TypeStyle& style) const
{
    Text result (pango_layout_new (fonts.get()));
    const Owned<PangoFontDescription, pango_font_description_free> font (pango_font_description_from_string (style.font));
    // Pango counts in 1024ths of a point: a size of 9.5 becomes 9728.
    pango_font_description_set_size (font.get(), juce::roundToInt (style.size * PANGO_SCALE));
    pango_layout_set_font_description (result.get(), font.get());
    pango_layout_set_text (result.get(), text.toRawUTF8(), -1);
    return result;
}

double PdfFile::getWidth (const juce::String& text, const TypeStyle& style) const
{
    int width = 0;
    pango_layout_get_size (set (text, style).get(), &width, nullptr);
    return (double) width / PANGO_SCALE;
}

void PdfFile::drawText (const juce::String& text, const TypeStyle& style, double x, double baseline)
{
    const auto& colour = style.colour;
    cairo_set_source_rgb (cairo.get(), colour.getFloatRed(), colour.getFloatGreen(), colour.getFloatBlue());
    cairo_move_to (cairo.get(), x, baseline);
    // The current point is the left end of the baseline. Only the first line of the layout is
    // drawn, so the text must not have line breaks.
    pango_cairo_show_layout_line (cairo.get(), pango_layout_get_line_readonly (set (text, style).get(), 0));
}

void PdfFile::fillRectangle (juce::Rectangle<double> area, juce::Colour colour)
{
    cairo_set_source_rgb (cairo.get(), colour.getFloatRed(), colour.getFloatGreen(), colour.getFloatBlue());
    cairo_rectangle (cairo.get(), area.getX(), area.getY(), area.getWidth(), area.getHeight());
    cairo_fill (cairo.get());
}

void PdfFile::drawImage (const juce::Image& image, juce::Rectangle<double> area)
{
    const auto argb = image.convertedToFormat (juce::Image::ARGB);
    const juce::Image::BitmapData pixels (argb, juce::Image::BitmapData::readOnly);
    // The surface borrows the pixels, so the converted image and its BitmapData are declared first
    // and outlive it. RGB24 ignores the alpha byte, which makes the picture opaque.
    const Owned<cairo_surface_t, cairo_surface_destroy> picture (
        cairo_image_surface_create_for_data (pixels.data, CAIRO_FORMAT_RGB24, pixels.width, pixels.height, pixels.lineStride));

    cairo_save (cairo.get());
    cairo_translate (cairo.get(), area.getX(), area.getY());
    // From here on a unit is a pixel of the image: 1200 pixels across 400 points give a scale of
    // one third. The restore below keeps this away from later drawing.
    cairo_scale (cairo.get(), area.getWidth() / pixels.width, area.getHeight() / pixels.height);
    cairo_set_source_surface (cairo.get(), picture.get(), 0.0, 0.0);
    cairo_paint (cairo.get());
    cairo_restore (cairo.get());
}

void PdfFile::addToContents (const juce::String& text, double top)
{
    // The entry leads to the current page, so it has to be added before startNextPage() moves on.
    const auto place = "page=" + juce::String (page) + " pos=[0 " + juce::String (top, 1) + "]";
    cairo_pdf_surface_add_outline (surface.get(), CAIRO_PDF_OUTLINE_ROOT, text.toRawUTF8(), place.toRawUTF8(), {});
}

juce::MemoryBlock PdfFile::finish (const juce::String& title, const juce::String& author)
{
    cairo_pdf_surface_set_metadata (surface.get(), CAIRO_PDF_METADATA_TITLE, title.toRawUTF8());
    cairo_pdf_surface_set_metadata (surface.get(), CAIRO_PDF_METADATA_AUTHOR, author.toRawUTF8());
    cairo_surface_finish (surface.get());

    // A surface keeps its error once it has one, so a write() that failed on an earlier page shows
    // up here as well.
    if (const auto status = cairo_surface_status (surface.get()); status != CAIRO_STATUS_SUCCESS)
        throw std::runtime_error (cairo_status_to_string (status));

    return output.getMemoryBlock();
}

} // namespace manuals
