#pragma once

#include <cstdint>

/** In a namespace of its own, so that a test may include JUCE beside it. */
namespace vst2
{
#include "pluginterfaces/vst2.x/aeffect.h"
#include "pluginterfaces/vst2.x/aeffectx.h"
} // namespace vst2
