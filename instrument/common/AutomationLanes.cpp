#include "AutomationLanes.h"

#include <cmath>

namespace fennik
{

AutomationLanes::AutomationLanes (const juce::String& text)
{
    // The text begins with the number of bytes, for which memory is taken.
    juce::MemoryBlock data;

    if (! juce::isPositiveAndNotGreaterThan (text.getIntValue(), text.length()) || ! data.fromBase64Encoding (text))
        return;

    juce::MemoryInputStream stream (data, false);
    const auto nextIs = [&stream] (const char* tag)
    {
        char bytes[4] {};
        return stream.read (bytes, 4) == 4 && std::equal (bytes, bytes + 4, tag);
    };

    if (! nextIs ("Auto"))
        return;

    for (int numLanes = stream.readInt(); numLanes > 0 && nextIs ("Lane"); --numLanes)
    {
        const auto parameter = stream.readInt();
        stream.readDouble(); // the grid that it was recorded on
        Lane lane;

        for (int numPoints = stream.readInt(); numPoints > 0 && ! stream.isExhausted(); --numPoints)
        {
            const auto beat = stream.readDouble();
            const auto value = (float) stream.readDouble();

            if (std::isfinite (beat) && std::isfinite (value))
                lane[beat] = value;
        }

        if (! lane.empty())
            lanes[parameter] = std::move (lane);
    }
}

const AutomationLanes::Lane* AutomationLanes::find (int parameter) const
{
    const auto lane = lanes.find (parameter);
    return lane != lanes.end() ? &lane->second : nullptr;
}

float AutomationLanes::getValueAt (const Lane& lane, double beat, double lengthOfRound)
{
    const auto next = lane.upper_bound (beat);

    if (next == lane.begin())
        return next->second;

    const auto [start, value] = *std::prev (next);
    const auto end = next != lane.end() ? next->first : lane.begin()->first + lengthOfRound;
    const auto target = next != lane.end() ? next->second : lane.begin()->second;
    return end > start ? value + (target - value) * (float) ((beat - start) / (end - start)) : value;
}

} // namespace fennik
