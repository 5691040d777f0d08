/*
 * Shows a level as a coloured bar that polls its source. One timer, shared by the meters, calls
 * updateLevel() on each registered meter, which reads the source, stores the result as a share
 * from 0 to 1 and repaints only the strip that the bar's edge crossed. paint() derives the bar
 * from that stored share, so it never calls the source itself. A meter registers once it is ready
 * and leaves the list in its destructor.
 */
#include "GainMeter.h"

#include "PluginLookAndFeel.h"

#include <algorithm>

namespace corvane
{

class GainMeter::MeterUpdater : private juce::Timer
{
public:
    MeterUpdater()                         { startTimer (30); }

    void add (GainMeter& meter)            { meters.push_back (&meter); }
    // The meter must be in the list, as erasing end() is undefined. The constructor's add() and
    // the destructor's remove() keep that pairing.
    void remove (GainMeter& meter)         { meters.erase (std::find (meters.begin(), meters.end(), &meter)); }

private:
    void timerCallback() override
    {
        for (auto* meter : meters)
            meter->updateLevel();
    }

    std::vector<GainMeter*> meters;
};

//==============================================================================
GainMeter::GainMeter (std::function<float()> levelSource, const juce::NormalisableRange<float>& levelRange, Mode meterMode)
    : getLevel (std::move (levelSource)), range (levelRange), mode (meterMode)
{
    setColour (redColourId, juce::Colour (0xffff4d4d));
    setColour (amberColourId, juce::Colour (0xffffc44d));
    setColour (greenColourId, juce::Colour (0xff41d980));
    setOpaque (true);

    // Gives the meter a level before the first tick, up to 30 ms later.
    updateLevel();
    updater->add (*this);
}

GainMeter::~GainMeter()
{
    // The updater holds plain pointers, and other meters may keep it running after this one is
    // gone.
    updater->remove (*this);
}

void GainMeter::setRange (const juce::NormalisableRange<float>& newRange)
{
    range = newRange;
    updateLevel();
}

void GainMeter::updateLevel()
{
    // Values off the range stop at its ends: from -60 to 0 without skew, -15 gives 0.75 and +3
    // gives 1.
    const auto newLevel = range.convertTo0to1 (juce::jlimit (range.start, range.end, getLevel()));

    // Silence below the range's start stays at 0, so an idle meter repaints nothing.
    if (newLevel == level)
        return;

    // The old edge has to be taken before the level is overwritten. Upright and 100 pixels high, a
    // step from 0.5 to 0.75 moves the edge from 50 to 25, and the strip to repaint runs from 24 to
    // 51.
    const auto oldEdge = getLevelPosition (level), newEdge = getLevelPosition (newLevel);
    level = newLevel;

    // The strip between both edges, and the pixel that each edge covers in part
    const auto strip = juce::Range<int>::between (oldEdge, newEdge).expanded (1);

    if (isVertical())
        repaint (0, strip.getStart(), getWidth(), strip.getLength());
    else
        repaint (strip.getStart(), 0, strip.getLength(), getHeight());
}

int GainMeter::getLevelPosition (float normalisedLevel) const
{
    return (int) (isVertical() ? (float) getHeight() * (1.0f - normalisedLevel) : (float) getWidth() * normalisedLevel);
}

//==============================================================================
juce::Rectangle<float> GainMeter::getBar() const
{
    // The end of the bar that stays put. A gain reduction at 0.8 fills 0.8 to 1, and a bipolar
    // level of 0.3 fills 0.3 to 0.5; between() sorts the two ends.
    const auto origin = mode == Mode::level ? 0.0f : mode == Mode::gainReduction ? 1.0f : 0.5f;
    const auto bar = juce::Range<float>::between (origin, level);
    const auto area = getLocalBounds().toFloat();

    if (isVertical())
        return area.withTop (area.getHeight() * (1.0f - bar.getEnd())).withBottom (area.getHeight() * (1.0f - bar.getStart()));

    return area.withLeft (area.getWidth() * bar.getStart()).withRight (area.getWidth() * bar.getEnd());
}

juce::ColourGradient GainMeter::makeGradient (float alpha) const
{
    const auto area = getLocalBounds().toFloat();
    const auto red = findColour (redColourId).withAlpha (alpha), amber = findColour (amberColourId).withAlpha (alpha),
               green = findColour (greenColourId).withAlpha (alpha);

    // From the top of the range down
    juce::ColourGradient gradient;
    gradient.point1 = isVertical() ? area.getTopLeft() : area.getTopRight();
    gradient.point2 = isVertical() ? area.getBottomLeft() : area.getTopLeft();

    // Position 0 is the top of the range. addColour() sorts by position, so the middle colour can
    // be added last.
    gradient.addColour (0.0, mode == Mode::gainReduction ? amber : red);
    gradient.addColour (1.0, mode == Mode::level ? green : red);

    if (mode == Mode::level)
        gradient.addColour (0.16, amber);
    else if (mode == Mode::bipolar)
        gradient.addColour (0.5, amber);

    return gradient;
}

void GainMeter::paint (juce::Graphics& g)
{
    // Opaque, so that a level's change doesn't repaint the window: the background goes on as if it were seen through
    if (auto* parent = getParentComponent())
        fillVerticalGradient (g, findColour (PluginLookAndFeel::backgroundTopColourId, true),
                              findColour (PluginLookAndFeel::backgroundBottomColourId, true),
                              getLocalArea (parent, parent->getLocalBounds()));

    // The gradient spans the whole meter in both passes, so a colour belongs to a place on the
    // range, however long the bar is.
    g.setGradientFill (makeGradient (0.05f));
    g.fillAll();
    g.setGradientFill (makeGradient (0.8f));
    g.fillRect (getBar());
}

} // namespace corvane
