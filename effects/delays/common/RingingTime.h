#pragma once

namespace corvane
{

/** How long the echoes of a sound can go on when another one is chosen. */
constexpr double ringingSeconds = 2.0;

} // namespace corvane
