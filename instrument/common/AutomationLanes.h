#pragma once

#include <juce_core/juce_core.h>

#include <map>

namespace fennik
{

/** Recorded movements of parameters: for each, the values that it has at times in beats. */
class AutomationLanes
{
public:
    using Lane = std::map<double, float>;

    AutomationLanes() = default;

    /** Reads the text form, as instruments store it. What follows a fault in it is left out. */
    explicit AutomationLanes (const juce::String& text);

    /** The text form. Lanes without points are left out. */
    juce::String toString() const;

    bool isEmpty() const { return lanes.empty(); }

    /** The lane of a parameter's index; null where nothing was recorded. */
    const Lane* find (int parameter) const;

    /** For recording: makes a lane without points where there is none. */
    Lane& getLane (int parameter) { return lanes[parameter]; }

    /** Between two points the value glides, and from the last one to the first of the next round. */
    static float getValueAt (const Lane&, double beat, double lengthOfRound);

    static void stretch (Lane&, double factor);

    /** The grid on which movements are recorded. */
    static constexpr double stepsPerBeat = 16.0;

private:
    std::map<int, Lane> lanes;
};

} // namespace fennik
