#pragma once

#include "SpectrumScale.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <vector>

namespace corvane
{

/** The lines and numbers behind analysers and response curves. Colours that are transparent hide what they colour. */
class FrequencyGainGrid : public juce::Component
{
public:
    enum ColourIds
    {
        backgroundColourId = 0x4000010,
        gridLineColourId,
        labelColourId
    };

    enum class LevelLabels { left, right, none };
    enum class FrequencyLabels { top, bottom, alongZeroDb, none };

    struct Style
    {
        /** The first and the last frequency stand at the edges and get no line. */
        std::vector<float> frequencies { 20, 50, 100, 200, 500, 1000, 2000, 5000, 10000, 20000 };

        /** 0 shows the labels alone. */
        float lineThickness = 1.0f;

        LevelLabels levelLabels = LevelLabels::left;
        FrequencyLabels frequencyLabels = FrequencyLabels::bottom;
    };

    /** Lines end above the frequencies at the bottom. */
    static constexpr int labelHeight = 20;

    FrequencyGainGrid();

    void setScale (const SpectrumScale&);
    void setStyle (const Style&);

    /** 20 to 20000 Hz in 28 steps: tens, hundreds, thousands. */
    static std::vector<float> getFineFrequencies();

    void colourChanged() override;
    void lookAndFeelChanged() override;
    void resized() override;
    void paint (juce::Graphics&) override;

private:
    void rebuild();
    juce::Rectangle<float> getLineArea() const;
    void addFrequencies (const juce::Font&);
    void addLevels (const juce::Font&);

    SpectrumScale scale;
    Style style;

    juce::RectangleList<float> lines;
    juce::GlyphArrangement labels;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (FrequencyGainGrid)
};

} // namespace corvane
