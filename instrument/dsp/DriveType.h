#pragma once

namespace fennik
{

/** By the numbers that documents store. */
enum class DriveType
{
    light,
    medium,
    hard,
    clip,
    tube,
    fuzz
};

} // namespace fennik
