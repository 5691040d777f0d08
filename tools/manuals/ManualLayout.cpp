/*
 * Lays out a manual on PDF pages: a head with the window's picture, then headings, text and rows
 * in columns. addHead draws at once and sets firstPageTop, while the other add methods queue
 * blocks that know their height and can draw themselves at a given top. finish chooses the page
 * breaks from those heights, then draws the blocks in order with a footer on each page.
 * setParagraphs both measures and draws, switched by isMeasuring, so the two agree. The queued
 * blocks point to this layout, which must stay in place until finish has run.
 */
#include "ManualLayout.h"

namespace manuals
{

namespace
{

// The text styles below read these colours when the program starts, in the order of definition, so
// the colours must stay above them.
const juce::Colour ink (0xff23262f), quietInk (0xff6c7280), accent (0xff0b78b3), brightAccent (0xff4dc3ff), rule (0xffd5d8de),
    ground (0xff131624), paleInk (0xff9aa1b2);

constexpr double marginLeft = 56.0, marginRight = 56.0, marginTop = 58.0, marginBottom = 66.0;
constexpr double rightEdge = PdfFile::pageWidth - marginRight, contentWidth = rightEdge - marginLeft;
constexpr double pageEnd = PdfFile::pageHeight - marginBottom;

constexpr double columnGap = 16.0, namesWidth = 82.0, defaultsWidth = 50.0, rangesWidth = 84.0;
constexpr double textLeft = marginLeft + namesWidth + columnGap;
// Ranges, gap and defaults take 84 + 10 + 50 = 144 points at the right edge. With the column gap
// of 16, text beside figures is thus 160 points narrower than wide text.
constexpr double defaultsLeft = rightEdge - defaultsWidth, figuresLeft = defaultsLeft - 10.0 - rangesWidth;
constexpr double textWidth = figuresLeft - columnGap - textLeft, wideTextWidth = rightEdge - textLeft;

const char* const regular = "Open Sans";
const char* const bold = "Open Sans Bold";
const char* const title = "Titillium Web";
const char* const titleLight = "Titillium Web Light";

const TextStyle lead { { regular, 10.5, ink }, { bold, 10.5, ink }, 16.5 };
// The four styles used in rows share a leading of 13, and baselines depend on the leading alone,
// so the first lines of all columns stand level despite their different sizes.
const TextStyle body { { regular, 9.0, ink }, { bold, 9.0, ink }, 13.0 };
const TextStyle name { { bold, 9.0, ink }, { bold, 9.0, ink }, 13.0 };
const TextStyle figureName { { regular, 8.5, quietInk }, { bold, 8.5, quietInk }, 13.0 };
const TextStyle figure { { regular, 8.5, accent }, { bold, 8.5, accent }, 13.0 };

constexpr double paragraphGap = 5.0, rowPadding = 6.5, indent = 8.0;
constexpr double tallestPicture = 360.0, bleed = 3.0;

// The height stays 0 because setParagraphs reads only the position and the width, and returns the
// height it needs.
juce::Rectangle<double> column (double left, double width, double top = 0.0) { return { left, top, width, 0.0 }; }

constexpr juce::juce_wchar noBreakSpace = 0xa0, minus = 0x2212, openingQuote = 0x201c, closingQuote = 0x201d, apostrophe = 0x2019;

/** A number stays with its unit. */
bool isUnit (const juce::String& word)
{
    // Punctuation behind a unit is ignored, so "ms," counts as "ms". Case matters: "khz" is no
    // unit here.
    return juce::StringArray { "dB", "ms", "Hz", "kHz", "%", "x", "bit", "s" }.contains (word.trimCharactersAtEnd (".,;:)"));
}

/** Sets the signs that a keyboard lacks: a hyphen that begins a word is a minus, and quotes have two ends. */
juce::String withTrueSigns (const juce::String& text)
{
    juce::String result;

    for (auto p = text.getCharPointer(); ! p.isEmpty(); ++p)
    {
        const auto beginsWord = result.isEmpty() || result.endsWithChar (' ');
        // So "-6" gets a minus, while "low-cut" keeps its hyphen.
        const auto sign = *p == '-' && beginsWord ? minus
                        : *p == '"'               ? (beginsWord ? openingQuote : closingQuote)
                        : *p == '\''              ? apostrophe
                                                  : *p;
        result << juce::String::charToString (sign);
    }

    return result;
}

} // namespace

//==============================================================================
std::vector<ManualLayout::Word> ManualLayout::splitIntoWords (const juce::String& text, const TextStyle& style) const
{
    std::vector<Word> words;
    // Kept across words, so that one pair of ** can embrace several of them.
    auto isBold = false;

    for (auto token : juce::StringArray::fromTokens (withTrueSigns (text), " ", {}))
    {
        // "10 ms" becomes a single word with a no-break space inside, which breakIntoLines can't
        // divide. The digit is sought in the last piece, so this also works behind a bold number.
        const auto staysWithNumber = ! words.empty() && isUnit (token)
                                  && juce::CharacterFunctions::isDigit (words.back().pieces.back().text.getLastCharacter());

        if (! staysWithNumber)
            words.emplace_back();
        else
            token = juce::String::charToString (noBreakSpace) + token;

        // Each ** switches between bold and plain. "**Gain**." gives an empty piece, which is
        // dropped, then "Gain" in bold and "." in plain, both in one word without a space between
        // them.
        for (auto rest = token; rest.isNotEmpty();)
        {
            const auto piece = rest.upToFirstOccurrenceOf ("**", false, false);

            if (piece.isNotEmpty())
            {
                words.back().pieces.push_back ({ piece, isBold });
                words.back().width += pdf.getWidth (piece, isBold ? style.bold : style.plain);
            }

            isBold ^= rest.contains ("**");
            rest = rest.fromFirstOccurrenceOf ("**", false, false);
        }
    }

    return words;
}

/** Finds the breaks that leave the most even right edge, and no lonely word in the last line. */
std::vector<ManualLayout::Line> ManualLayout::breakIntoLines (const std::vector<Word>& words, const TextStyle& style,
                                                              double width) const
{
    // The cheapest way to set the words from one start to the end of the paragraph: its cost, and
    // the word at which the next line begins.
    struct Start
    {
        double cost;
        size_t end;
    };

    const auto space = pdf.getWidth (" ", style.plain);
    std::vector<Start> best (words.size() + 1, { 0.0, words.size() });

    // Goes backwards, so that best[end] is already final when a line from start to end is tried.
    // The extra entry behind the last word costs nothing and ends the search.
    for (auto start = words.size(); start-- > 0;)
    {
        best[start].cost = std::numeric_limits<double>::max();
        // Cancels the space that the loop adds before the first word of the line.
        auto length = -space;

        for (auto end = start + 1; end <= words.size(); ++end)
        {
            length += space + words[end - 1].width;

            // A line takes at least one word, even one that is too wide, so each start moves on
            // and the loop that collects the lines ends.
            if (length > width && end > start + 1)
                break;

            // A line filled to 90% costs 0.1 squared, or 0.01. The last line may be short: it
            // costs nothing from a quarter of the width on, but 0.0225 at 10%.
            const auto gap = end < words.size() ? 1.0 - length / width : juce::jmax (0.0, 0.25 - length / width);
            const auto cost = gap * gap + best[end].cost;

            if (cost < best[start].cost)
                best[start] = { cost, end };
        }
    }

    std::vector<Line> lines;

    for (size_t start = 0; start < words.size(); start = best[start].end)
        lines.emplace_back (words.begin() + (std::ptrdiff_t) start, words.begin() + (std::ptrdiff_t) best[start].end);

    return lines;
}

double ManualLayout::setParagraphs (const juce::StringArray& paragraphs, const TextStyle& style, juce::Rectangle<double> area,
                                    Align align)
{
    // The same plain space as in breakIntoLines, even between bold words; another width here would
    // let lines miss the edge they were broken for.
    const auto space = pdf.getWidth (" ", style.plain);
    auto height = 0.0;

    for (auto& paragraph : paragraphs)
    {
        if (height > 0.0)
            height += paragraphGap;

        for (auto& line : breakIntoLines (splitIntoWords (paragraph, style), style, area.getWidth()))
        {
            height += style.leading;

            if (isMeasuring)
                continue;

            auto x = area.getX();

            if (align == Align::right)
            {
                // One space too far right, to make up for the one that the loop takes off behind
                // the last word.
                x = area.getRight() + space;

                for (auto& word : line)
                    x -= word.width + space;
            }

            for (auto& word : line)
            {
                for (auto& piece : word.pieces)
                {
                    const auto& pieceStyle = piece.isBold ? style.bold : style.plain;
                    // The baseline lies 28% of the leading above the line's lower end: with a
                    // leading of 13, 9.36 below its top.
                    pdf.drawText (piece.text, pieceStyle, x, area.getY() + height - 0.28 * style.leading);
                    x += pdf.getWidth (piece.text, pieceStyle);
                }

                x += space;
            }
        }
    }

    return height;
}

//==============================================================================
void ManualLayout::addHead (const juce::String& plugin, const juce::String& subtitle, const juce::Image& window,
                            const juce::String& caption)
{
    // Wide windows run from edge to edge.
    const auto proportion = (double) window.getHeight() / window.getWidth();
    // Other windows are fitted into both the margins and the greatest height: one 1.2 times as
    // high as wide becomes at most 300 wide and 360 high.
    const auto isWide = PdfFile::pageWidth * proportion <= tallestPicture;
    const auto width = isWide ? PdfFile::pageWidth : juce::jmin (contentWidth, tallestPicture / proportion);
    const auto height = width * proportion;
    const auto nameBaseline = 78.0, pictureTop = 104.0, captionBaseline = pictureTop + height + 19.0,
               bottom = captionBaseline + 12.0;

    const TypeStyle nameStyle { titleLight, 42.0, juce::Colours::white }, subtitleStyle { titleLight, 18.0, brightAccent },
        captionStyle { regular, 8.0, paleInk };

    // Reaches beyond the page on three sides, so that no white edge shows where paper is trimmed.
    pdf.fillRectangle ({ -bleed, -bleed, PdfFile::pageWidth + 2.0 * bleed, bottom + bleed }, ground);
    pdf.drawText (plugin, nameStyle, marginLeft - 2.0, nameBaseline);
    pdf.drawText (subtitle, subtitleStyle, rightEdge - pdf.getWidth (subtitle, subtitleStyle), nameBaseline);
    pdf.drawImage (window, { (PdfFile::pageWidth - width) / 2.0, pictureTop, width, height });
    pdf.drawText (withTrueSigns (caption), captionStyle, marginLeft, captionBaseline);

    // finish needs this to know how much room the first page has left.
    firstPageTop = bottom + 22.0;
}

void ManualLayout::addHeading (const juce::String& text, const Figure& columnNames)
{
    // Runs only in finish, when the caller's strings may be gone, so it holds copies.
    const auto draw = [this, text, columnNames] (double top)
    {
        const auto& style = figureName.plain;
        const auto baseline = top + 16.0;
        pdf.addToContents (text, top);
        pdf.drawText (text, { title, 17.0, accent }, marginLeft, baseline);
        pdf.drawText (columnNames.name, style, figuresLeft, baseline);
        pdf.drawText (columnNames.value, style, rightEdge - pdf.getWidth (columnNames.value, style), baseline);
    };

    // The height is fixed because this draws without setParagraphs and so can't be measured. Only
    // headings have a gap above, by which findPageStarts knows where a section begins.
    blocks.push_back ({ 20.0, 25.0, true, draw });
}

void ManualLayout::addText (const juce::StringArray& paragraphs, bool isLead)
{
    const auto draw = [this, paragraphs, isLead] (double top)
    {
        return setParagraphs (paragraphs, isLead ? lead : body, column (textLeft, wideTextWidth, top));
    };

    // Text that introduces a section stays with the block that follows, but a page may end after
    // the lead.
    blocks.push_back ({ 0.0, measure (draw) + rowPadding, ! isLead, draw });
}

void ManualLayout::addRow (const Draw& drawContent)
{
    const auto draw = [this, drawContent] (double top)
    {
        pdf.fillRectangle ({ marginLeft, top, contentWidth, 0.5 }, rule);
        drawContent (top + rowPadding);
    };

    // Measures the content alone, since isMeasuring wouldn't keep the rule from being drawn. A row
    // with one line of body text is 13 + 2 * 6.5 = 26 high.
    blocks.push_back ({ 0.0, measure (drawContent) + 2.0 * rowPadding, false, draw });
}

void ManualLayout::addControl (const juce::String& control, const juce::StringArray& paragraphs, const juce::String& range,
                               const juce::String& defaultValue)
{
    addRow ([this, control, paragraphs, range, defaultValue] (double top)
    {
        // The row is as high as its highest cell; each cell starts from the same top.
        return juce::jmax (setParagraphs (control, name, column (marginLeft, namesWidth, top)),
                           setParagraphs (paragraphs, body, column (textLeft, textWidth, top)),
                           setParagraphs (range, figure, column (figuresLeft, rangesWidth, top)),
                           setParagraphs (defaultValue, figure, column (defaultsLeft, defaultsWidth, top), Align::right));
    });
}

void ManualLayout::addRow (const juce::String& heading, const juce::StringArray& paragraphs, const std::vector<Figure>& figures)
{
    addRow ([this, heading, paragraphs, figures] (double top)
    {
        const auto width = figures.empty() ? wideTextWidth : textWidth;
        auto figuresEnd = top;

        for (auto& f : figures)
        {
            const auto nameLeft = figuresLeft + (f.isIndented ? indent : 0.0), nameWidth = pdf.getWidth (f.name, figureName.plain);
            const auto valueLeft = nameLeft + nameWidth, valueWidth = rightEdge - valueLeft;

            // The extra point keeps rounding from breaking the name into two lines. Its height
            // isn't counted, as the value beside it moves figuresEnd on, by several lines if it
            // must.
            setParagraphs (f.name, figureName, column (nameLeft, nameWidth + 1.0, figuresEnd));
            figuresEnd += setParagraphs (f.value, figure, column (valueLeft, valueWidth, figuresEnd), Align::right);
        }

        return juce::jmax (setParagraphs (heading, name, column (marginLeft, namesWidth, top)),
                           setParagraphs (paragraphs, body, column (textLeft, width, top)), figuresEnd - top);
    });
}

double ManualLayout::measure (const Draw& draw)
{
    // Put back on return, so that the same function draws when finish calls it.
    const juce::ScopedValueSetter<bool> onlyMeasures (isMeasuring, true);
    return draw (0.0);
}

//==============================================================================
/** Finds the breaks that fill the pages most evenly, without a lonely row at either side of a break. */
std::vector<size_t> ManualLayout::findPageStarts() const
{
    struct Start
    {
        double cost;
        size_t end;
    };

    // A further page costs 10, a lonely row 1 and a half-empty page 0.25, so another page is taken
    // only where it saves more than it costs.
    constexpr double forEachPage = 10.0, forLonelyRow = 1.0;
    const auto count = blocks.size();
    // The end of the blocks counts as a new section too, which also keeps end + 1 below from
    // reading past them.
    const auto opensSection = [&] (size_t i) { return i == count || blocks[i].gapAbove > 0.0; };
    std::vector<Start> best (count + 1, { 0.0, count });

    // Backwards, as in breakIntoLines: the best breaks behind each possible page end are known
    // before it is tried.
    for (auto start = count; start-- > 0;)
    {
        const auto room = pageEnd - (start == 0 ? firstPageTop : marginTop);
        // The gap above a page's first block is left out, as finish does when drawing: a heading
        // there takes 25, not 45.
        auto used = -blocks[start].gapAbove;
        best[start].cost = std::numeric_limits<double>::max();

        for (auto end = start + 1; end <= count; ++end)
        {
            used += blocks[end - 1].gapAbove + blocks[end - 1].height;

            // A block higher than the page still gets one, so that the search moves on.
            if (used > room && end > start + 1)
                break;

            if (end < count && blocks[end - 1].staysWithNext)
                continue;

            // White space at the end of the manual matters less: a half-empty last page costs 0.15
            // squared, or 0.0225.
            const auto gap = (1.0 - used / room) * (end < count ? 1.0 : 0.3);
            // Take a heading 0, rows 1 to 3 and a heading 4. A break before 2 leaves row 1 alone
            // under its heading, and one before 3 leaves row 3 alone on the next page; a break
            // before 4 is fine.
            const auto leavesLonelyRow =
                end < count && ! opensSection (end) && (opensSection (end + 1) || (end > 1 && blocks[end - 2].staysWithNext));
            const auto cost = forEachPage + gap * gap + (leavesLonelyRow ? forLonelyRow : 0.0) + best[end].cost;

            if (cost < best[start].cost)
                best[start] = { cost, end };
        }
    }

    std::vector<size_t> starts;

    for (size_t start = 0; start < count; start = best[start].end)
        starts.push_back (start);

    return starts;
}

juce::MemoryBlock ManualLayout::finish (const juce::String& plugin, const juce::String& version, const juce::String& maker)
{
    const TypeStyle style { regular, 8.0, quietInk };
    const auto baseline = PdfFile::pageHeight - 36.0;
    auto starts = findPageStarts();
    // Gives the last page an end like the others. Without blocks there is just this one entry, and
    // the loop draws no page.
    starts.push_back (blocks.size());

    for (int page = 0; page + 1 < (int) starts.size(); ++page)
    {
        if (page > 0)
            pdf.startNextPage();

        const auto start = starts[(size_t) page], end = starts[(size_t) page + 1];
        // Takes off the gap that the loop adds for the first block, so that it begins exactly at
        // the top.
        auto y = (page == 0 ? firstPageTop : marginTop) - blocks[start].gapAbove;

        for (auto i = start; i < end; ++i)
        {
            y += blocks[i].gapAbove;
            blocks[i].draw (y);
            y += blocks[i].height;
        }

        const juce::String number (page + 1);
        pdf.drawText (plugin + " " + version, style, marginLeft, baseline);
        pdf.drawText (number, style, rightEdge - pdf.getWidth (number, style), baseline);
    }

    return pdf.finish (plugin + " Manual", maker);
}

} // namespace manuals
