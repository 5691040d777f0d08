#pragma once

#include "GainMarks.h"
#include "effects/framework/LevelMeasurer.h"

namespace corvane
{

/** A row of upright meters with one scale, as it stands at either end of most windows. */
class LevelMeters
{
public:
    enum class ScaleSide { left, right };

    static constexpr int meterSlot = 14, scaleWidth = 25;

    /** Adds one meter for each of the first channels to the window. */
    LevelMeters (juce::Component& window, const std::array<LevelMeasurer, 2>& levels, int numChannels, ScaleSide);

    /** The same for other levels, in decibels. */
    LevelMeters (juce::Component& window, const std::vector<std::function<float()>>& levels, ScaleSide,
                 const juce::NormalisableRange<float>& range = { -60.0f, 0.0f }, GainMeter::Mode = GainMeter::Mode::level);

    int getWidth() const;

    /** The area is getWidth() wide; more leaves room for another meter before a scale at the right. The meters leave 10 pixels
        free above and below, where the scale's ends need them.
    */
    void setBounds (juce::Rectangle<int> area);

private:
    std::vector<std::unique_ptr<GainMeter>> meters;
    std::unique_ptr<GainMarks> scale;
    const ScaleSide scaleSide;
};

} // namespace corvane
