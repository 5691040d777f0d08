/*
 * Moves a file into the trash folder in two steps: first a record of its old path and the time
 * goes into "info", then the file itself into "files". If the second fails, the record is deleted
 * again.
 */
#include "DesktopTrash.h"

#include "platform/files/WholeFile.h"

#include <cstdio>

namespace corvane
{

static juce::File getTrashFolder()
{
    const auto usual = juce::File::getSpecialLocation (juce::File::userHomeDirectory).getChildFile (".local/share");
    return juce::File (juce::SystemStats::getEnvironmentVariable ("XDG_DATA_HOME", usual.getFullPathName())).getChildFile ("Trash");
}

/** The trash may be on another disk, and that may be full. */
static bool moveWhole (const juce::File& file, const juce::File& target)
{
    if (std::rename (file.getFullPathName().toRawUTF8(), target.getFullPathName().toRawUTF8()) == 0)
        return true;

    juce::MemoryBlock content;

    if (file.loadFileAsData (content) && writeWholeFile (target, content.getData(), content.getSize()) && file.deleteFile())
        return true;

    // Half a copy, or a whole one whose original can't be deleted, must not stay in the trash.
    target.deleteFile();
    return false;
}

bool moveToTrash (const juce::File& file)
{
    const auto trash = getTrashFolder();
    const auto target = trash.getChildFile ("files").getNonexistentChildFile (file.getFileNameWithoutExtension(), file.getFileExtension());
    // Both share one name: a.txt belongs to a.txt.trashinfo.
    const auto record = trash.getChildFile ("info").getChildFile (target.getFileName() + ".trashinfo");
    // Escaping turns the separators into %2F too, so they are put back. A %2F in a file's own name
    // has become %252F by then and stays.
    const auto path = juce::URL::addEscapeChars (file.getFullPathName(), false).replace ("%2F", "/", true);

    const auto note = ("[Trash Info]\nPath=" + path + "\nDeletionDate=" + juce::Time::getCurrentTime().formatted ("%Y-%m-%dT%H:%M:%S") + "\n").toStdString();

    const auto isRecorded = target.getParentDirectory().createDirectory() && record.getParentDirectory().createDirectory()
                            && writeWholeFile (record, note.data(), note.size());

    if (isRecorded && moveWhole (file, target))
        return true;

    record.deleteFile();
    return false;
}

} // namespace corvane
