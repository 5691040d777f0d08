#pragma once

#include <juce_core/juce_core.h>

namespace fennik
{

/** Whether a PNG, JPEG or GIF file holds a picture that a window may have. A small file can unpack to gigabytes. */
bool isPictureOfBearableSize (const juce::File&);

} // namespace fennik
