#pragma once

#include <juce_core/juce_core.h>

namespace fennik
{

/** A named folder of the instrument's library. Projects and files name a sample as "[name]/path below the folder", so that it is
    found on another machine, too. An open document has the full path, and keeps its samples when the user chooses another folder.

    The locations belong to the process, not to an instance of the instrument. Any thread but the audio thread may ask for them.
*/
struct LibraryLocation
{
    juce::String name;
    juce::String kind; /**< "Instrument", "Sound" or "Sample". */
    juce::File folder; /**< The one that the user has chosen, if any. */
    juce::String defaultExtension; /**< Without a dot. */
    juce::String wildcard;         /**< Patterns, separated by ";". */
    juce::File usualFolder {};     /**< Where a file is looked for that isn't in the chosen one. */
};

/** Registers the public and the private folders for instruments, sounds and samples. Those that are there already stay as they
    are, except that missing folders are created again. */
void registerLibraryLocations (const juce::String& maker, const juce::String& product);

/** In the order of their names. */
std::vector<LibraryLocation> getLibraryLocations();

/** An unknown name gives an empty record. */
LibraryLocation getLibraryLocation (const juce::String& name);

/** These take a stored path as well as a location's name. */
juce::String getLocationExtension (const juce::String& nameOrPath);
juce::String getLocationWildcard (const juce::String& nameOrPath);

/** The place that a location's name, "[name]/path" or an absolute path means. Unlike resolveLibraryPath, it looks for nothing. */
juce::File getLocationFolder (const juce::String& nameOrPath);

/** Lasts until the process ends. */
void setLocationFolder (const juce::String& name, const juce::File& folder);

/** The file that a stored path means. A file that is not where the path says is found by its name, as long as only one file in
    the whole library is called so; otherwise the answer is a file that does not exist. A preset's path goes on behind that of its
    bank, as if the bank were a folder. */
juce::File resolveLibraryPath (const juce::String& storedPath);

/** The form in which the path of a file is stored, and back. Only a file that is in its place has a full path: one that is missing may
    turn up in the next folder that the user chooses. */
juce::String makeLibraryPath (const juce::String& fullPath);
juce::String makeFullPath (const juce::String& storedPath);

} // namespace fennik
