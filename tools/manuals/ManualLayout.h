#pragma once

#include "PdfFile.h"

#include <functional>

namespace manuals
{

/** Text that may have bold words in it. */
struct TextStyle
{
    TypeStyle plain, bold;
    double leading;
};

/** Sets a manual on its pages, in three columns: names, text and figures. */
class ManualLayout
{
public:
    /** One line of the last column, or more if it is too long. */
    struct Figure
    {
        juce::String name, value;
        bool isIndented = false;
    };

    explicit ManualLayout (const juce::File& fontFolder) : pdf (fontFolder) {}

    /** The dark head of the first page, with the plug-in's window in it. */
    void addHead (const juce::String& name, const juce::String& subtitle, const juce::Image& window, const juce::String& caption);

    /** The names stand above the figures of the section's rows. */
    void addHeading (const juce::String&, const Figure& columnNames);

    /** Text across the last two columns; the lead is the larger text that opens a manual. */
    void addText (const juce::StringArray& paragraphs, bool isLead);

    /** A control with its range and its default. */
    void addControl (const juce::String& name, const juce::StringArray& paragraphs, const juce::String& range,
                     const juce::String& defaultValue);

    /** Anything else with a name; without figures the text takes their place too. */
    void addRow (const juce::String& name, const juce::StringArray& paragraphs, const std::vector<Figure>&);

    /** Spreads everything over the pages. */
    juce::MemoryBlock finish (const juce::String& name, const juce::String& version, const juce::String& maker);

private:
    /** Text between two places where a line may break. Each piece is plain or bold. */
    struct Word
    {
        struct Piece
        {
            juce::String text;
            bool isBold;
        };

        std::vector<Piece> pieces;
        double width = 0.0;
    };

    using Line = std::vector<Word>;

    /** Draws something and returns its height. */
    using Draw = std::function<double (double top)>;

    /** What stays on one page. */
    struct Block
    {
        double gapAbove, height; ///< there is no gap at the top of a page
        bool staysWithNext;
        std::function<void (double top)> draw;
    };

    enum class Align { left, right };

    std::vector<Word> splitIntoWords (const juce::String&, const TextStyle&) const;
    std::vector<Line> breakIntoLines (const std::vector<Word>&, const TextStyle&, double width) const;

    /** Returns the height that the text takes. */
    double setParagraphs (const juce::StringArray&, const TextStyle&, juce::Rectangle<double> column, Align = Align::left);

    void addRow (const Draw& drawContent);
    double measure (const Draw&);
    std::vector<size_t> findPageStarts() const;

    PdfFile pdf;
    bool isMeasuring = false;
    double firstPageTop = 0.0;
    std::vector<Block> blocks;
};

} // namespace manuals
