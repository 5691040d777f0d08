/*
 * Makes the widgets that deal with files: trees of library folders, the preset table and browser,
 * the download window and the drop area. Choices flow from a widget's callback or listener to
 * InstrumentControls, which remembers or loads the file. In the other direction, a bound parameter
 * serves as a command that rereads a tree or opens the download window. The callbacks capture the
 * handler, which works because the builder destroys its widgets before its handlers.
 */
#include "FileTypeHandlers.h"

#include "GUIComponentBuilder.h"
#include "instrument/common/Identifiers.h"
#include "instrument/model/LibraryLocation.h"
#include "instrument/presets/PresetTable.h"
#include "instrument/presets/browser/PresetBrowserComponent.h"
#include "instrument/presets/downloads/DownloadManagerWrapper.h"
#include "platform/desktop/UserFolders.h"

namespace fennik
{

// The tree carries the name of its library under this key, because setComponentValue gets the
// component without its element.
static const juce::Identifier libraryProperty { "library" };

// The list keeps a pointer to the filter, so the filter must be declared first and a Library must
// not move in memory. That is why the map holds it by unique_ptr. The "*" lets folders of every
// name through, while files must match the wildcard of the location.
FileTreeTypeHandler::Library::Library (const juce::String& location, juce::TimeSliceThread& thread)
    : filter (getLocationWildcard (location), "*", location), files (&filter, thread)
{
}

FileTreeTypeHandler::FileTreeTypeHandler (GUIComponentBuilder& owner) : ComponentTypeHandler (owner)
{
    addColour (juce::TreeView::backgroundColourId, "backgroundColour");
    addColour (juce::TreeView::linesColourId, "linesColour");
    addColour (juce::TreeView::dragAndDropIndicatorColourId, "dragAndDropIndicatorColour");
    addColour (juce::TreeView::selectedItemBackgroundColourId, "selectedItemBackgroundColour");
    addColour (juce::DirectoryContentsDisplayComponent::highlightColourId, "highlightColour");
    addColour (juce::DirectoryContentsDisplayComponent::textColourId, "textColour");
}

// Returns the list for a location and makes it at the first request. The trees refer to these
// lists, so entries stay in the map as long as the handler lives.
FileTreeTypeHandler::Library& FileTreeTypeHandler::getLibrary (const juce::String& location)
{
    // The thread starts with the first tree, so a window without trees costs none. Low priority
    // keeps the scan of a large folder out of the way of other work.
    if (! reader.isThreadRunning())
        reader.startThread (juce::Thread::Priority::low);

    // The subscript inserts a null pointer for a new location, which the next step fills.
    auto& library = libraries[location];

    if (library == nullptr)
        library = std::make_unique<Library> (location, reader);

    // Set at each call, so that a library folder that has changed is picked up. JUCE scans again
    // only if the folder or the flags differ, which is why a refresh must be asked for separately.
    library->files.setDirectory (getLocationFolder (location), true, true);
    return *library;
}

std::unique_ptr<juce::Component> FileTreeTypeHandler::createComponent (const DefinitionElement& element)
{
    return std::make_unique<juce::FileTreeComponent> (getLibrary (element.getText ("library")).files);
}

void FileTreeTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ComponentTypeHandler::updateComponent (component, element);

    auto& tree = static_cast<juce::FileTreeComponent&> (component);
    tree.getProperties().set (libraryProperty, element.getText ("library"));
    tree.setItemHeight (element.getInt ("itemHeight", 22));
    tree.setIndentSize (element.getInt ("indentSize", 22));
    tree.addListener (this);
}

// The value itself is ignored: any change means "read again". During a refresh of all widgets the
// call is no command, and acting on it would collapse the trees for nothing.
void FileTreeTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId, float)
{
    // Reading anew closes all folders of the tree.
    if (! builder.isRefreshing())
        getLibrary (component.getProperties()[libraryProperty]).files.refresh();
}

// Folders are remembered too; the test for them is made only before loading.
void FileTreeTypeHandler::fileClicked (const juce::File& file, const juce::MouseEvent&)    { getControls().rememberPresetFile (file); }

void FileTreeTypeHandler::fileDoubleClicked (const juce::File& file)
{
    if (! file.isDirectory())
        getControls().loadProgram (file);
}

//==============================================================================
std::unique_ptr<juce::Component> PresetTableTypeHandler::createComponent (const DefinitionElement&)
{
    // The shared pointer gives every table and browser in the process the same PresetLibrary, and
    // the handler keeps it alive between two builds.
    auto table = std::make_unique<PresetTable> (library.get());
    table->onChoice = [this] (const juce::File& file) { getControls().loadProgram (file); };
    table->onTagsChanged = [this] (const juce::File& file) { getControls().presetTagsChanged (file); };
    return table;
}

// The cast holds because the builder stores each widget with the handler that made it.
void PresetTableTypeHandler::finishTyping (juce::Component& component)    { static_cast<PresetTable&> (component).finishTyping(); }

std::unique_ptr<juce::Component> PresetBrowserTypeHandler::createComponent (const DefinitionElement&)
{
    // A new browser receives the last selection, so building the window again doesn't lose the
    // user's place. Both callbacks below keep it up to date.
    auto panel = std::make_unique<PresetBrowserComponent> (library.get(), selection);
    const auto getFile = [] (const juce::ValueTree& preset) { return juce::File (preset[PresetIdentifiers::path].toString()); };

    panel->getBrowser().onPresetSelected = [this, getFile] (const juce::ValueTree& preset)
    {
        selection = preset;
        getControls().rememberPresetFile (getFile (preset));
    };

    panel->getBrowser().onPresetActivated = [this, getFile] (const juce::ValueTree& preset)
    {
        selection = preset;
        getControls().loadProgram (getFile (preset));
    };

    return panel;
}

//==============================================================================
std::unique_ptr<juce::Component> DownloadManagerTypeHandler::createComponent (const DefinitionElement& element)
{
    using namespace corvane_utilities;

    const auto product = getControls().getProductInfo();
    const auto settingsFile = corvane::getUserConfigFolder().getChildFile ("Corvane/CorvaneDownloads.xml");
    auto window = std::make_unique<DownloadManagerWrapper> (product.id, product.version, settingsFile, DownloadService::getDefault());
    // The id is copied into the callback, since the element is gone once the build is over.
    // Sending 0 on closing takes the parameter back below the threshold, so that setting it to 1
    // is a change again.
    window->onClose = [this, id = element.getParameter ("index")] { sendValue (id, 0.0f); };
    return window;
}

void DownloadManagerTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId, float value)
{
    // Values from 0.5 open the window. Lower ones do nothing, not even close it, because the 0
    // sent by onClose arrives from a window that is closing already.
    if (value >= 0.5f)
        static_cast<corvane_utilities::DownloadManagerWrapper&> (component).show();
}

//==============================================================================
std::unique_ptr<juce::Component> FileDropTypeHandler::createComponent (const DefinitionElement&)    { return std::make_unique<FileDropComponent>(); }

void FileDropTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    GroupTypeHandler::updateComponent (component, element);

    auto& area = static_cast<FileDropComponent&> (component);
    const auto& library = element.getText ("library");
    area.setLibrary (library);
    // An explicit list of types wins; otherwise the area takes what the library's wildcard allows.
    area.setFileTypes (element.has ("fileTypes") ? element.getText ("fileTypes") : getLocationWildcard (library));
    area.addListener (this);
}

void FileDropTypeHandler::filesDropped (FileDropComponent& area, const juce::StringArray& paths)
{
    for (auto& path : paths)
        if (area.takes (juce::File (path)))
        {
            sendText (getParameter (area, BindingIdentifiers::index), path, 0.0f);

            // The list of the user's samples shows those that have just come.
            return sendValue (getParameterId (DocumentType::global, 0, GlobalParameter::refreshPrivateSampleBrowser), 0.0f);
        }
}

} // namespace fennik
