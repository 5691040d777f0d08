#pragma once

#include "instrument/model/DisplayKind.h"

namespace fennik
{

/** The names of a parameter's values, in their order. */
struct ChoiceList
{
    const char* const* names;
    int count;

    const char* const* begin() const noexcept { return names; }
    const char* const* end() const noexcept { return names + count; }
};

/** Empty for kinds that are no choice. */
ChoiceList getChoices (DisplayKind) noexcept;

} // namespace fennik
