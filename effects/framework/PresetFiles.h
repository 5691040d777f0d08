#pragma once

#include "platform/files/EmbeddedFile.h"

#include <juce_data_structures/juce_data_structures.h>

namespace corvane
{

/** The preset files of one effect: the factory's, unpacked from the archive that the effect carries, and the user's. */
class PresetFiles
{
public:
    explicit PresetFiles (const juce::String& pluginName);

    /** Replaces the factory presets when the archive differs from the installed one. Either the whole new set ends up
        installed or the old one stays; the user's presets are never touched. Where nothing can be written, load() reads
        the archive itself, which must stay in memory.
    */
    void installFactoryPresets (const void* archiveData, size_t archiveSize);

    /** Every readable preset as a PROGRAM tree, sorted by path; `path`, `programID` and `userProgram` are filled in. */
    std::vector<juce::ValueTree> load() const;

    /** A new file in the user's folder, named after the program. */
    juce::File getFileForNewPreset (const juce::String& programName) const;

    /** Writes the program to such a file, whose path it gets. Several instances may do so at once. */
    juce::Result writeNew (juce::ValueTree program) const;

    /** Writes beside the file and renames, so that a failure keeps the preset that was there. */
    static juce::Result write (const juce::ValueTree& program, const juce::File& file);

    juce::File getFolder() const;         ///< created when missing, like the next one
    juce::File getUserFolder() const;
    juce::File getFactoryFolder() const { return folder.getChildFile ("factory"); }

private:
    juce::ValueTree complete (juce::ValueTree preset, const juce::File&, bool hasIdentity) const;

    const juce::File folder;
    EmbeddedFile archive {};
};

} // namespace corvane
