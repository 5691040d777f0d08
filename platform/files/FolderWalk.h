#pragma once

#include <juce_core/juce_core.h>

#include <functional>

namespace corvane
{

/** Hands everything in a folder and below it to a function, each folder before what it holds, until the function returns false.
    Each folder is gone through once; hidden files are left out.

    What lies behind links comes last and ends after so many entries, and no link leads above the folder itself. So a link to the whole
    disk neither hides the nearer files nor keeps anybody waiting.
*/
void visitFolder (const juce::File& topFolder, int mostBehindLinks, const std::function<bool (const juce::DirectoryEntry&)>& visit);

} // namespace corvane
