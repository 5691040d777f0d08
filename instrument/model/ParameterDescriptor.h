#pragma once

#include "instrument/model/DisplayKind.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace fennik
{

/** One parameter of the instrument, as Parameters.txt describes it. The rows are constant and live as long as the program.
    Their texts stand in them, so that loading the program has no pointers to adjust.
*/
struct ParameterDescriptor
{
    enum Flags : std::uint8_t
    {
        automatable = 1, ///< a host automation slot or a modulation assignment may drive it
        output = 2       ///< the engine writes it, for display
    };

    char longName[44];
    char unit[4]; ///< UTF-8: it may be a degree sign
    std::uint8_t flags;
    DisplayKind displayKind;
    float minimum, maximum;
    float numSteps; ///< above 1 the plain value is an integer; a switch has 1 and is continuous in every conversion
    float defaultValue;
    std::int32_t hash; ///< of the long name, the parameter's key in files; 0 in those that are never stored

    constexpr bool isStepped() const noexcept { return numSteps > 1.0f; }

    /** Holds a text, which documents keep beside the values. */
    constexpr bool isString() const noexcept { return displayKind == DisplayKind::text || displayKind == DisplayKind::path; }

    constexpr bool isInternal() const noexcept { return displayKind == DisplayKind::internal; }

    constexpr bool isModulationTarget() const noexcept
    {
        return flags == automatable && ! isInternal() && displayKind != DisplayKind::hidden
            && displayKind != DisplayKind::modulationDepth;
    }

    /** The value in the parameter's own range, for a normalised one from 0 to 1. */
    float toPlainValue (float normalised) const noexcept
    {
        const auto position = normalised > 0.0f ? std::min (normalised, 1.0f) : 0.0f;

        return isStepped() ? std::floor (minimum + std::min ((numSteps + 1.0f) * position, numSteps))
                           : minimum + position * (maximum - minimum);
    }

    /** From 0 to 1 for plain values within the range. A parameter without a range always has 0. */
    constexpr float toNormalisedValue (float plain) const noexcept
    {
        const auto range = isStepped() ? numSteps : maximum - minimum;
        return range > 0.0f ? (plain - minimum) / range : 0.0f;
    }

    constexpr float getNormalisedDefault() const noexcept { return toNormalisedValue (defaultValue); }
};

} // namespace fennik
