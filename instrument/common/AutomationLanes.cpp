/*
 * Stores recorded parameter movements as text and reads values back from them. The binary form
 * begins with "Auto" and the number of lanes; each lane has the tag "Lane", the parameter's index,
 * the grid, the number of points and then pairs of beat and value. The constructor and toString
 * must agree on this layout. For playback, find yields a lane with points and getValueAt
 * interpolates in it.
 */
#include "AutomationLanes.h"

#include "instrument/common/TextFunctions.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

AutomationLanes::AutomationLanes (const juce::String& text)
{
    const auto data = decodeBytes (text);
    juce::MemoryInputStream stream (data, false);
    const auto nextIs = [&stream] (const char* tag)
    {
        // Moves the stream on by four bytes even if they do not match; too short a rest counts as
        // no match.
        char bytes[4] {};
        return stream.read (bytes, 4) == 4 && std::equal (bytes, bytes + 4, tag);
    };

    if (! nextIs ("Auto"))
        return;

    for (int numLanes = stream.readInt(); numLanes > 0 && nextIs ("Lane"); --numLanes)
    {
        const auto parameter = stream.readInt();
        // Unused, but its eight bytes have to be consumed to reach the number of points.
        stream.readDouble(); // the grid that it was recorded on
        Lane lane;

        // The count comes from the text, so the end of the data stops the loop as well.
        for (int numPoints = stream.readInt(); numPoints > 0 && ! stream.isExhausted(); --numPoints)
        {
            const auto beat = stream.readDouble();
            const auto value = (float) stream.readDouble();

            // A NaN as a key would break the ordering of the map, and infinities would spoil the
            // interpolation. If a beat occurs twice, the later value wins.
            if (std::isfinite (beat) && std::isfinite (value))
                lane[beat] = value;
        }

        if (! lane.empty())
            lanes[parameter] = std::move (lane);
    }
}

juce::String AutomationLanes::toString() const
{
    juce::MemoryOutputStream stream;
    stream.write ("Auto", 4);
    // Counts just the lanes that are written below, since getLane can leave empty ones behind and
    // the reader relies on this number.
    stream.writeInt ((int) std::count_if (lanes.begin(), lanes.end(), [] (auto& entry) { return ! entry.second.empty(); }));

    for (const auto& [parameter, lane] : lanes)
    {
        if (lane.empty())
            continue;

        stream.write ("Lane", 4);
        stream.writeInt (parameter);
        stream.writeDouble (stepsPerBeat);
        stream.writeInt ((int) lane.size());

        for (const auto& [beat, value] : lane)
        {
            stream.writeDouble (beat);
            stream.writeDouble (value);
        }
    }

    return stream.getMemoryBlock().toBase64Encoding();
}

void AutomationLanes::stretch (Lane& lane, double factor)
{
    // The keys of a map cannot be changed in place, so the lane is rebuilt: with a factor of 0.5,
    // a point at beat 4 moves to beat 2. A factor of 0 would merge the points into one.
    Lane stretched;

    for (const auto& [beat, value] : lane)
        stretched[beat * factor] = value;

    lane = std::move (stretched);
}

const AutomationLanes::Lane* AutomationLanes::find (int parameter) const
{
    const auto lane = lanes.find (parameter);
    // An empty lane counts as none, so a result that is not null meets the precondition of
    // getValueAt.
    return lane != lanes.end() && ! lane->second.empty() ? &lane->second : nullptr;
}

// The lane must have at least one point, as its first one is read without a check.
float AutomationLanes::getValueAt (const Lane& lane, double beat, double lengthOfRound)
{
    const auto next = lane.upper_bound (beat);

    if (next == lane.begin())
        return next->second;

    const auto [start, value] = *std::prev (next);
    // After the last point the target is the first one, a round later. With 0.2 at beat 0, 0.8 at
    // beat 3 and a round of 4, beat 3.5 is halfway and gives 0.5.
    const auto end = next != lane.end() ? next->first : lane.begin()->first + lengthOfRound;
    const auto target = next != lane.end() ? next->second : lane.begin()->second;
    // If the last point lies a whole round or more after the first, there is no span to divide by,
    // and its value is held.
    return end > start ? value + (target - value) * (float) ((beat - start) / (end - start)) : value;
}

} // namespace fennik
