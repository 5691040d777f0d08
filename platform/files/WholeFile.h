#pragma once

#include <juce_core/juce_core.h>

namespace corvane
{

/** Writes beside the file and renames, so that whatever fails, the disk's space included, keeps the file that was there. */
bool writeWholeFile (const juce::File&, const void* data, size_t size);

} // namespace corvane
