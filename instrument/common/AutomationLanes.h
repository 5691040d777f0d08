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

    /** The lane of a parameter's index; null where nothing was recorded. */
    const Lane* find (int parameter) const;

    /** Between two points the value glides, and from the last one to the first of the next round. */
    static float getValueAt (const Lane&, double beat, double lengthOfRound);

private:
    std::map<int, Lane> lanes;
};

} // namespace fennik
