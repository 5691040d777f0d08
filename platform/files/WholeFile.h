#pragma once

#include <juce_core/juce_core.h>

namespace corvane
{

enum class Content
{
    mustLast,       ///< is on the disk when the call returns, which takes some milliseconds
    canBeMadeAgain  ///< if a power cut within half a minute takes it
};

/** Writes beside the file and renames, so that whatever fails, the disk's space and its power included, keeps the file that was there.
    That file's permissions stay, and so does a link: the file that it points to is written, unless nothing can be written there.
*/
bool writeWholeFile (const juce::File&, const void* data, size_t size, Content = Content::mustLast);

} // namespace corvane
