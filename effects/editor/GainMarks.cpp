/*
 * Writes decibel numbers next to a GainMeter, at the positions the meter itself reports for them.
 * The meter's mode selects the numbers and its range decides which of them appear.
 */
#include "GainMarks.h"

#include "PluginLookAndFeel.h"

namespace corvane
{

// Keeps only a reference, so the meter has to outlive its marks.
GainMarks::GainMarks (const GainMeter& meterToLabel)
    : meter (meterToLabel)
{
    setInterceptsMouseClicks (false, false);
}

static std::vector<int> getMarks (GainMeter::Mode mode)
{
    switch (mode)
    {
        case GainMeter::Mode::gainReduction:   return { 0, -10, -20, -30 };
        case GainMeter::Mode::bipolar:         return { 24, 12, 6, 0, -6, -12, -24 };
        default:                               return { 0, -20, -40, -60 };
    }
}

void GainMarks::paint (juce::Graphics& g)
{
    const juce::Font font (10.0f);
    g.setFont (font);
    g.setColour (findColour (PluginLookAndFeel::scaleMarkColourId));

    const auto isUpright = getHeight() > getWidth();
    auto& range = meter.getRange();

    for (auto mark : getMarks (meter.getMode()))
    {
        // Marks outside the meter's range have no place on it: a range that ends at 12 dB drops
        // the 24.
        if ((float) mark < range.start || (float) mark > range.end)
            continue;

        const juce::String text (mark);
        // The meter gives one coordinate along its length. It is used for both x and y, as only
        // the one along the scale is read after the conversion to this component, which may begin
        // elsewhere than the meter.
        const auto edge = meter.getLevelPosition (range.convertTo0to1 ((float) mark));
        const auto place = getLocalPoint (&meter, juce::Point<int> (edge, edge));

        const auto area = isUpright ? getLocalBounds().withHeight (20).withCentre ({ getWidth() / 2, place.y })
                                    : getLocalBounds().withWidth (font.getStringWidth (text) + 2).withX (place.x)
                                          .constrainedWithin (getLocalBounds());

        g.drawText (text, area, juce::Justification::centred, false);
    }
}

} // namespace corvane
