#pragma once

#include <juce_core/juce_core.h>

#include <map>

namespace corvane
{

/** Finds files by paths from other machines, where the same names may be written in another encoding or with their accents apart. Reads
    each folder once in its life.
*/
class FileFinder
{
public:
    /** What is there under the path itself, or else under one that reads the same; no file when there is neither. */
    juce::File find (const juce::File&);

private:
    using Names = std::multimap<juce::String, juce::String>; ///< of the entries that have other readings, by each of these

    const juce::File& findFolder (const juce::File& wanted);
    const Names& getNames (const juce::File& folder);

    std::map<juce::File, juce::File> foundFolders; ///< by their wanted paths; no file for those that aren't there
    std::map<juce::File, Names> folders;
};

} // namespace corvane
