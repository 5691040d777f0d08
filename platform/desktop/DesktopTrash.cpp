#include "DesktopTrash.h"

namespace corvane
{

static juce::File getTrashFolder()
{
    const auto dataFolder = juce::SystemStats::getEnvironmentVariable ("XDG_DATA_HOME", {});

    return (juce::File::isAbsolutePath (dataFolder)
                ? juce::File (dataFolder)
                : juce::File::getSpecialLocation (juce::File::userHomeDirectory).getChildFile (".local/share"))
        .getChildFile ("Trash");
}

bool moveToTrash (const juce::File& file)
{
    const auto trash = getTrashFolder();
    const auto target = trash.getChildFile ("files").getNonexistentChildFile (file.getFileNameWithoutExtension(), file.getFileExtension());
    const auto record = trash.getChildFile ("info").getChildFile (target.getFileName() + ".trashinfo");
    const auto path = juce::URL::addEscapeChars (file.getFullPathName(), false).replace ("%2F", "/", true);

    const auto isRecorded = target.getParentDirectory().createDirectory() && record.getParentDirectory().createDirectory()
                            && record.replaceWithText ("[Trash Info]\nPath=" + path + "\nDeletionDate="
                                                           + juce::Time::getCurrentTime().formatted ("%Y-%m-%dT%H:%M:%S") + "\n",
                                                       false, false, "\n");

    if (isRecorded && file.moveFileTo (target))
        return true;

    record.deleteFile();
    return false;
}

} // namespace corvane
