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

    /** A location of the library, which may be given another folder, or a path. */
    void setLibrary (const juce::String& location) { library = location; }

    bool takes (const juce::File&) const;
    bool isInterestedInFileDrag (const juce::StringArray& files) override;
    void filesDropped (const juce::StringArray& files, int x, int y) override;

private:
    static juce::File copyTo (const juce::File& libraryFolder, const juce::File&);

    std::unique_ptr<juce::WildcardFileFilter> filter;
    juce::String library;
    juce::ListenerList<Listener> listeners;
};

} // namespace fennik
