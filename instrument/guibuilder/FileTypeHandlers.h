#pragma once

#include "ContainerTypeHandlers.h"
#include "instrument/presets/PresetLibrary.h"
#include "instrument/widgets/controls/FileDropComponent.h"

namespace fennik
{

/** The files of a library folder. A double click loads one. The bound parameter is a command: look for new files. */
class FileTreeTypeHandler : public ComponentTypeHandler, private juce::FileBrowserListener
{
public:
    explicit FileTreeTypeHandler (GUIComponentBuilder&);
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
    void setComponentValue (juce::Component&, GlobalParameterId, float) override;

private:
    /** All trees of a library share its list. */
    struct Library
    {
        Library (const juce::String& location, juce::TimeSliceThread&);

        juce::WildcardFileFilter filter;
        juce::DirectoryContentsList files;
    };

    Library& getLibrary (const juce::String& location);

    void selectionChanged() override {}
    void fileClicked (const juce::File&, const juce::MouseEvent&) override;
    void fileDoubleClicked (const juce::File&) override;
    void browserRootChanged (const juce::File&) override {}

    juce::TimeSliceThread reader { "com.corvane.filetree" };
    std::map<juce::String, std::unique_ptr<Library>> libraries;
};

/** The list of all instruments. */
class PresetTableTypeHandler : public ComponentTypeHandler
{
public:
    using ComponentTypeHandler::ComponentTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void finishTyping (juce::Component&) override;

private:
    juce::SharedResourcePointer<PresetLibrary> library;
};

/** All instruments in columns. */
class PresetBrowserTypeHandler : public ComponentTypeHandler
{
public:
    using ComponentTypeHandler::ComponentTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;

private:
    juce::SharedResourcePointer<PresetLibrary> library;
    juce::ValueTree selection; ///< outlives the browser, for the next one
};

/** Covers the window while there is something to download. The bound parameter opens it. */
class DownloadManagerTypeHandler : public ComponentTypeHandler
{
public:
    using ComponentTypeHandler::ComponentTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void setComponentValue (juce::Component&, GlobalParameterId, float) override;
};

/** A box that takes samples from the desktop into the library, and gives the first one to the bound parameter. */
class FileDropTypeHandler : public GroupTypeHandler, private FileDropComponent::Listener
{
public:
    using GroupTypeHandler::GroupTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;

private:
    void filesDropped (FileDropComponent&, const juce::StringArray& paths) override;
};

} // namespace fennik
