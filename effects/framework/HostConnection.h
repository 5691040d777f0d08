#pragma once

#include <cstdint>

namespace corvane
{

/** The vendor-specific call by which the plug-in's entry point hands the processor the program count in the host's
    effect record, which nothing else keeps up to date.
*/
constexpr std::int32_t hostConnectionIndex = 0x436f7276;
constexpr std::intptr_t hostConnectionValue = 0x50726f67;

/** The one by which it asks for the text of a value that the parameter doesn't have. */
constexpr std::int32_t valueTextIndex = 0x54657874;

} // namespace corvane
