#pragma once

#include <bitset>
#include <optional>
#include <vector>

namespace fennik
{

/** Which MIDI controller moves which of the instrument's targets. A target has at most one controller, and a controller one target.

    Channels are 0 to 15. Beside the 128 controllers there is room for two more numbers. What doesn't exist is ignored. For one
    thread at a time.
*/
class MIDIMap
{
public:
    static constexpr int numChannels = 16, numControllers = 130;

    struct Controller
    {
        int channel, number;
        bool operator== (const Controller& other) const noexcept { return channel == other.channel && number == other.number; }
    };

    /** Those that are no longer there lose their controllers. */
    void setNumTargets (int number)                          { targets.resize ((std::size_t) number); }

    /** Takes the controller away from another target. One that isn't available stays without a target. */
    void assign (int target, Controller);
    void clearTarget (int target);
    void clearAllAssignments();

    /** Some controllers mean something already, and may not be assigned. */
    void setAvailable (Controller, bool shouldBeAvailable);

    /** For all in a rectangle, whose corners may be any two that lie opposite each other. */
    void setRangeAvailable (Controller, Controller, bool shouldBeAvailable);
    bool isAvailable (Controller) const;

    std::optional<int> getTarget (Controller) const;
    std::optional<Controller> getController (int target) const;

    /** A target that waits for the next controller to move. It waits until it is told not to. */
    void setLearnTarget (std::optional<int> target)          { learnTarget = target; }
    std::optional<int> getLearnTarget() const                { return learnTarget; }

    /** Whether an assignment has changed since this was last set to false. */
    void setChanged (bool hasItChanged)                      { changed = hasItChanged; }
    bool hasChanged() const                                  { return changed; }

private:
    static bool exists (Controller controller) noexcept;
    static std::size_t placeOf (Controller controller) noexcept { return (std::size_t) (controller.channel * numControllers + controller.number); }
    void release (Controller);

    std::vector<std::optional<Controller>> targets;
    std::bitset<numChannels * numControllers> excluded;
    std::optional<int> learnTarget;
    bool changed = false;
};

} // namespace fennik
