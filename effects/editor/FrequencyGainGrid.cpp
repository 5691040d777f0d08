/*
 * Draws the grid behind a frequency plot from two cached lists, one of rectangles for the lines
 * and one of glyphs for the labels. A new scale, style, size or look leads to rebuild, which fills
 * both lists again and asks for a repaint; paint itself only draws them. Positions come from
 * SpectrumScale as fractions of the component's width and height.
 */
#include "FrequencyGainGrid.h"

namespace corvane
{

FrequencyGainGrid::FrequencyGainGrid()
{
    setInterceptsMouseClicks (false, false);
}

void FrequencyGainGrid::setScale (const SpectrumScale& newScale)
{
    scale = newScale;
    rebuild();
}

void FrequencyGainGrid::setStyle (const Style& newStyle)
{
    style = newStyle;
    rebuild();
}

std::vector<float> FrequencyGainGrid::getFineFrequencies()
{
    std::vector<float> frequencies;

    // The first decade starts at 2 because 10 Hz is left out. That makes 8 + 9 + 9 frequencies up
    // to 9000, and the two added below bring them to 28.
    for (auto decade : { 10, 100, 1000 })
        for (auto i = frequencies.empty() ? 2 : 1; i < 10; ++i)
            frequencies.push_back ((float) (i * decade));

    frequencies.push_back (10000.0f);
    frequencies.push_back (20000.0f);
    return frequencies;
}

void FrequencyGainGrid::colourChanged()
{
    // An opaque component promises to fill its whole area, which paint does only with a solid
    // background. The flag must therefore follow the colour.
    setOpaque (findColour (backgroundColourId).isOpaque());
    repaint();
}

void FrequencyGainGrid::lookAndFeelChanged()
{
    colourChanged();
    rebuild();
}

void FrequencyGainGrid::resized()
{
    rebuild();
}

void FrequencyGainGrid::paint (juce::Graphics& g)
{
    if (const auto background = findColour (backgroundColourId); ! background.isTransparent())
        g.fillAll (background);

    g.setColour (findColour (gridLineColourId));
    g.fillRectList (lines);
    g.setColour (findColour (labelColourId));

    // JUCE puts text on whole rows of the screen. At 125 and 150 % many a line lies exactly between two of them, and would
    // go up or down with the place where a repainted area begins.
    labels.draw (g, juce::AffineTransform::translation (0.0f, 0.1f));
}

//==============================================================================
void FrequencyGainGrid::rebuild()
{
    // Both lists are cleared even when the component is empty, so that nothing from an earlier
    // size remains.
    lines.clear();
    labels.clear();

    if (! getLocalBounds().isEmpty())
    {
        const juce::Font font (12.0f);
        addFrequencies (font);
        addLevels (font);
        // Vertical lines are added at full height; clipping them at the end keeps them out of the
        // row of labels at the bottom.
        lines.clipTo (getLineArea());
    }

    repaint();
}

juce::Rectangle<float> FrequencyGainGrid::getLineArea() const
{
    return getLocalBounds().toFloat().withTrimmedBottom (style.frequencyLabels == FrequencyLabels::bottom ? (float) labelHeight : 0.0f);
}

/** 10, 20, 50, 100 and so on: the others would crowd a row of labels. */
static bool isRound (float frequency)
{
    // The small addition keeps a logarithm that falls just short of a whole number, such as
    // 2.9999999 for 1000, from landing in the decade below. For 5000 the decade is 1000 and the
    // first digit 5.
    const auto decade = std::pow (10.0f, std::floor (std::log10 (frequency) + 0.001f));
    const auto firstDigit = juce::roundToInt (frequency / decade);
    return firstDigit == 1 || firstDigit == 2 || firstDigit == 5;
}

static juce::String describeFrequency (float frequency)
{
    return frequency < 1000.0f ? juce::String (juce::roundToInt (frequency))
                               : juce::String (juce::roundToInt (frequency / 1000.0f)) + "k";
}

void FrequencyGainGrid::addFrequencies (const juce::Font& font)
{
    constexpr auto closestLines = 7.0f, closestLabels = 5.0f;

    const auto area = getLocalBounds().toFloat();
    const auto zeroDb = area.getHeight() * scale.getY (0.0f);
    const auto baseline = style.frequencyLabels == FrequencyLabels::top      ? font.getHeight()
                        : style.frequencyLabels == FrequencyLabels::bottom   ? area.getHeight() - font.getHeight() * 0.5f
                                                                             : zeroDb + font.getHeight();

    // The corner belongs to the levels
    auto lastLine = 0.0f, lastLabelEnd = font.getStringWidthFloat ("0dB");

    // Skips the first and the last entry, which stand at the edges. Written as i + 1 < size, the
    // test also holds for an empty list, where size - 1 would wrap around.
    for (size_t i = 1; i + 1 < style.frequencies.size(); ++i)
    {
        const auto frequency = style.frequencies[i];

        // Whole pixels keep the lines crisp
        const auto x = std::round (area.getWidth() * scale.getX (frequency));

        // Lines closer than 7 pixels to the last one drawn are dropped along with their labels. As
        // lastLine starts at 0, the left edge is kept free in the same way.
        if (frequency < scale.minFrequency || frequency >= scale.maxFrequency || x < lastLine + closestLines)
            continue;

        lines.addWithoutMerging (area.withX (x).withWidth (style.lineThickness));
        lastLine = x;

        const auto isLast = i + 2 == style.frequencies.size();
        const auto text = describeFrequency (frequency) + (isLast ? "Hz" : "");
        const auto width = font.getStringWidthFloat (text);
        const auto start = x - width * 0.5f;

        // Measures from the end of the last label actually placed, so a label that is left out
        // makes room for the next one.
        if (style.frequencyLabels != FrequencyLabels::none && isRound (frequency) && start > lastLabelEnd + closestLabels)
        {
            labels.addLineOfText (font, text, start, baseline);
            lastLabelEnd = start + width;
        }
    }
}

void FrequencyGainGrid::addLevels (const juce::Font& font)
{
    constexpr auto margin = 2.0f;

    const auto area = getLocalBounds().toFloat();
    const auto span = scale.maxDb - scale.minDb;

    // Some six lines: every 1 to 6 dB, then every 12, 18 and so on
    auto step = 1;

    // A range of 30 dB raises the step from 1 to 6 and stops there, since 6 * 6 is more than 30.
    while (span >= 6.0f && (float) step * 6.0f <= span)
        step += step < 6 ? 1 : 6;

    // Starts at the highest multiple of the step within the range, so that 0 dB gets a line
    // whenever it is in view. From 15 down to -15 dB the lines stand at 12, 6, 0, -6 and -12.
    for (auto level = (int) std::floor (scale.maxDb / (float) step) * step; (float) level >= scale.minDb; level -= step)
    {
        const auto y = std::round (area.getHeight() * scale.getY ((float) level));
        lines.addWithoutMerging (area.withY (y).withHeight (style.lineThickness));

        // The number hangs below its line, with the baseline one font height down. It is left out
        // where it would reach into the row of frequencies.
        if (style.levelLabels != LevelLabels::none && y + font.getHeight() <= getLineArea().getBottom())
            labels.addJustifiedText (font, juce::String (level), margin, y + font.getHeight(), area.getWidth() - margin * 2.0f,
                                     style.levelLabels == LevelLabels::left ? juce::Justification::left
                                                                            : juce::Justification::right);
    }
}

} // namespace corvane
