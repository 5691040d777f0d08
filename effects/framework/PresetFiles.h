#pragma once

#include "platform/files/EmbeddedFile.h"

#include <juce_data_structures/juce_data_structures.h>

#include <array>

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

    /** Every readable preset as a PROGRAM tree, sorted by path; `path`, `programID` and `userProgram` are filled in.

        Only files that have changed since the last call are read; the others' trees are the same as then. Hosts know programs by their
        places, so what was there keeps its order, and what is new comes last.
    */
    std::vector<juce::ValueTree> load();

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
    struct KnownFile
    {
        juce::File file;
        std::array<juce::int64, 4> version;
        juce::ValueTree preset;     ///< invalid when the file holds none
        juce::String identity;      ///< as the file has it
        bool liesWhereSaved;
    };

    juce::String makeIdentity (const juce::File&) const;
    juce::ValueTree complete (juce::ValueTree preset, const juce::File&, const juce::String& identity) const;

    const juce::File folder;
    EmbeddedFile archive {};
    std::vector<juce::ValueTree> embedded; ///< the archive's presets, once they had to be read there
    std::vector<KnownFile> known;
};

} // namespace corvane
