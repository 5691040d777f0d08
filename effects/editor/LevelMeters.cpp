/*
 * Builds a row of meters with a scale inside a window and lays them out. The constructor for
 * measurers wraps each in a reader function and leaves the rest to the other constructor.
 */
#include "LevelMeters.h"

namespace corvane
{

namespace
{

std::vector<std::function<float()>> getReaders (const std::array<LevelMeasurer, 2>& levels, int numChannels)
{
    std::vector<std::function<float()>> readers;

    // The readers keep references, so the measurers must outlive the meters.
    for (int i = 0; i < juce::jmin (numChannels, (int) levels.size()); ++i)
        readers.push_back ([&level = levels[(size_t) i]] { return level.getLevel(); });

    return readers;
}

} // namespace

LevelMeters::LevelMeters (juce::Component& window, const std::array<LevelMeasurer, 2>& levels, int numChannels, ScaleSide side)
    : LevelMeters (window, getReaders (levels, numChannels), side)
{
}

LevelMeters::LevelMeters (juce::Component& window, const std::vector<std::function<float()>>& levels, ScaleSide side,
                          const juce::NormalisableRange<float>& range, GainMeter::Mode mode)
    : scaleSide (side)
{
    for (auto& level : levels)
    {
        meters.push_back (std::make_unique<GainMeter> (level, range, mode));
        window.addAndMakeVisible (*meters.back());
    }

    // The meters share range and mode, so one stands for all. There must be at least one, as
    // back() needs an element.
    scale = std::make_unique<GainMarks> (*meters.back());
    window.addAndMakeVisible (*scale);
}

int LevelMeters::getWidth() const
{
    return (int) meters.size() * meterSlot + scaleWidth;
}

void LevelMeters::setBounds (juce::Rectangle<int> area)
{
    // Two meters need 2 * 14 + 25 = 53 pixels. In 67 with the scale at the right, 28 to 42 stays
    // free.
    scale->setBounds (scaleSide == ScaleSide::left ? area.removeFromLeft (scaleWidth) : area.removeFromRight (scaleWidth));

    for (auto& meter : meters)
        meter->setBounds (area.removeFromLeft (meterSlot).reduced (2, 10));
}

} // namespace corvane
