#pragma once

#include <juce_core/juce_core.h>

#include <bitset>

namespace fennik
{

/** Memory for the devices of a layer's voices that remember more than fits into a voice: comb filters, and modifiers that delay.

    Few layers have any. It is made aside, for the devices that need it at that moment, and handed over to the layer; what changes
    into a comb or a delay meanwhile has to do without for a blink.
*/
class DelayLines
{
public:
    static constexpr std::size_t length = 32768, numFilters = 2, numModifiers = 32;

    /** The filters first, each with a line for the left and one for the right side of its voice. */
    using Devices = std::bitset<2 * numFilters + numModifiers>;
    static constexpr std::size_t firstModifier = 2 * numFilters;

    DelayLines (const Devices& d, int numVoices)
        : devices (d), samples (devices.count() * (std::size_t) numVoices * length, true)
    {
    }

    /** Null for a device that had no need for one. What is in it is left from earlier notes. */
    float* getLine (int voice, std::size_t device) noexcept
    {
        const auto devicesBefore = (devices << (devices.size() - device)).count();
        return devices[device] ? samples + ((std::size_t) voice * devices.count() + devicesBefore) * length : nullptr;
    }

private:
    const Devices devices;
    juce::HeapBlock<float> samples; ///< takes no room before it is written to
};

} // namespace fennik
