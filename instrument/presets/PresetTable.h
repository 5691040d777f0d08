#pragma once

#include "LibraryWatch.h"
#include "PresetDetails.h"
#include "PresetTableModel.h"
#include "TagComponent.h"

namespace fennik
{

/** The list of all instruments: tags to choose from, a text to search for, and below the list what the selected ones say of
    themselves, where their tags can be changed. While it can be seen, changes to the folders show up within seconds.
*/
class PresetTable : public juce::Component, private juce::ChangeListener, private juce::ValueTree::Listener, private juce::AsyncUpdater
{
public:
    explicit PresetTable (PresetLibrary&);
    ~PresetTable() override;

    /** Puts on the tags that have been typed. */
    void finishTyping()    { details.finishTyping(); }

    /** Gets the file of the preset that the user has chosen. */
    std::function<void (const juce::File&)> onChoice;

    /** Gets the file of each preset whose tags the user has changed. */
    std::function<void (const juce::File&)> onTagsChanged;

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
    void lookAndFeelChanged() override;

private:
    class Divider;
    class Header;

    void setTagAreaProportion (float);
    void showRows();
    void showDetails();
    void goToList();
    void changeTag (const juce::String&, bool isWanted);
    void offerRemoval (const juce::String&);

    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void handleAsyncUpdate() override;

    void valueTreePropertyChanged (juce::ValueTree&, const juce::Identifier&) override    { triggerAsyncUpdate(); }
    void valueTreeChildAdded (juce::ValueTree&, juce::ValueTree&) override    { triggerAsyncUpdate(); }
    void valueTreeChildRemoved (juce::ValueTree&, juce::ValueTree&, int) override    { triggerAsyncUpdate(); }

    LibraryWatch watch;
    PresetLibrary& library;
    juce::ValueTree presets;
    TagManager tagManager;
    PresetTableModel model;
    TagComponent tagComponent;
    std::unique_ptr<Divider> divider;
    juce::TextEditor searchBox;
    juce::ShapeButton searchButton;
    juce::TableListBox list;
    PresetDetails details;
    float tagAreaProportion = 0.25f;
    std::vector<juce::ValueTree> selected;
    bool isShowingRows = false;
};

} // namespace fennik
