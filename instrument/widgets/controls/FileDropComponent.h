#pragma once

#include <juce_gui_extra/juce_gui_extra.h>

#include <memory>

namespace fennik
{

/** A group box onto which files are dragged from the desktop. Those that it takes are copied into a library folder, if one is
    set, and its listeners are told where they are then.
*/
class FileDropComponent : public juce::GroupComponent, public juce::FileDragAndDropTarget
{
public:
    struct Listener
    {
        virtual ~Listener() = default;

        /** The files that the area doesn't take are listed where they were. */
        virtual void filesDropped (FileDropComponent&, const juce::StringArray& paths) = 0;
    };

    FileDropComponent();

    void addListener (Listener* listener) { listeners.add (listener); }
    void removeListener (Listener* listener) { listeners.remove (listener); }

    /** Patterns such as "*.wav;*.aif". Without any, all files are taken. */
    void setFileTypes (const juce::String& patterns);
    void setLibraryFolder (const juce::File& folder) { libraryFolder = folder; }

    bool takes (const juce::File&) const;
    bool isInterestedInFileDrag (const juce::StringArray& files) override;
    void filesDropped (const juce::StringArray& files, int x, int y) override;

private:
    juce::File copyToLibrary (const juce::File&) const;

    std::unique_ptr<juce::WildcardFileFilter> filter;
    juce::File libraryFolder;
    juce::ListenerList<Listener> listeners;
};

} // namespace fennik
