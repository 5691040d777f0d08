/*
 * Keeps an optional controller for each target, and a bit for each controller that says whether it
 * is excluded. Before assign and setAvailable write anything they call release, which empties
 * whichever target held the controller. So no controller ends up with two targets, and getTarget
 * can stop at the first match.
 */
#include "instrument/engine/MIDIMap.h"

#include <algorithm>

namespace fennik
{

bool MIDIMap::exists (Controller controller) noexcept
{
    return controller.channel >= 0 && controller.channel < numChannels && controller.number >= 0 && controller.number < numControllers;
}

void MIDIMap::release (Controller controller)
{
    for (auto& assigned : targets)
    {
        if (assigned == controller)
        {
            assigned.reset();
            changed = true;
        }
    }
}

void MIDIMap::assign (int target, Controller controller)
{
    if (target < 0 || target >= (int) targets.size() || ! isAvailable (controller))
        return;

    release (controller);
    targets[(std::size_t) target] = controller;
    changed = true;
}

void MIDIMap::clearTarget (int target)
{
    if (const auto controller = getController (target))
        release (*controller);
}

void MIDIMap::clearAllAssignments()
{
    std::fill (targets.begin(), targets.end(), std::nullopt);
    changed = true;
}

void MIDIMap::setAvailable (Controller controller, bool shouldBeAvailable)
{
    if (! exists (controller))
        return;

    release (controller);
    excluded[placeOf (controller)] = ! shouldBeAvailable;
}

void MIDIMap::setRangeAvailable (Controller a, Controller b, bool shouldBeAvailable)
{
    // The braces matter: minmax of a list returns values, while with two arguments it could return
    // references to temporaries that are gone by the next line. Corners (3, 20) and (1, 10) give
    // channels 1 to 3 and numbers 10 to 20.
    const auto [firstChannel, lastChannel] = std::minmax ({ std::min (a.channel, numChannels - 1), std::min (b.channel, numChannels - 1) });
    const auto [first, last] = std::minmax ({ std::min (a.number, 127), std::min (b.number, 127) });

    for (int channel = firstChannel; channel <= lastChannel; ++channel)
        for (int number = first; number <= last; ++number)
            setAvailable ({ channel, number }, shouldBeAvailable);
}

// exists has to come first, as placeOf is sure to stay within the bitset only for a controller
// that exists: channel 1, number 5 is at 1 * 130 + 5 = 135.
bool MIDIMap::isAvailable (Controller controller) const { return exists (controller) && ! excluded[placeOf (controller)]; }

std::optional<int> MIDIMap::getTarget (Controller controller) const
{
    const auto found = std::find (targets.begin(), targets.end(), controller);
    return found != targets.end() ? std::optional<int> ((int) (found - targets.begin())) : std::nullopt;
}

std::optional<MIDIMap::Controller> MIDIMap::getController (int target) const
{
    return target >= 0 && target < (int) targets.size() ? targets[(std::size_t) target] : std::nullopt;
}

} // namespace fennik
