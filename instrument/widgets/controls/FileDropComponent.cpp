#include "FileDropComponent.h"

#include "instrument/model/LibraryLocation.h"

namespace fennik
{

FileDropComponent::FileDropComponent()
{
    // A group box lets the mouse through, and with it what is dropped between its contents
    setInterceptsMouseClicks (true, true);
}

void FileDropComponent::setFileTypes (const juce::String& patterns)
{
    filter = std::make_unique<juce::WildcardFileFilter> (patterns, "*", juce::String());
}

bool FileDropComponent::takes (const juce::File& file) const
{
    return filter == nullptr || filter->isFileSuitable (file);
}

bool FileDropComponent::isInterestedInFileDrag (const juce::StringArray& files)
{
    return filter == nullptr
        || std::any_of (files.begin(), files.end(), [this] (auto& path) { return takes (juce::File (path)); });
}

/** Returns where the file is then: where it was, if it can't be copied. A different file of the same name keeps its place. */
juce::File FileDropComponent::copyTo (const juce::File& libraryFolder, const juce::File& file)
{
    auto copy = libraryFolder.getChildFile (file.getFileName());

    if (copy == file || (copy.existsAsFile() && copy.hasIdenticalContentTo (file)))
        return copy;

    copy = copy.getNonexistentSibling();

    if (libraryFolder.createDirectory() && file.existsAsFile() && file.copyFileTo (copy) && copy.getSize() == file.getSize())
        return copy;

    copy.deleteFile();
    return file;
}

void FileDropComponent::filesDropped (const juce::StringArray& files, int, int)
{
    const auto libraryFolder = getLocationFolder (library);
    juce::StringArray paths;

    for (auto& path : files)
    {
        const juce::File file (path);
        paths.add (libraryFolder != juce::File() && takes (file) ? copyTo (libraryFolder, file).getFullPathName() : path);
    }

    listeners.callChecked (BailOutChecker (this), [&] (Listener& l) { l.filesDropped (*this, paths); });
}

} // namespace fennik
