/*
 * Holds the controls that stay the same for all effects and keeps its buttons in step with changes
 * made elsewhere. A redirected value tree and a change message both end in updateButtons, so the
 * state shown is worked out in one place. The listener bases are private: only the class itself
 * can register with what it listens to.
 */
#pragma once

#include "ParamButton.h"
#include "PluginAboutBox.h"
#include "ProgramSelector.h"
#include "VersionNumberComponent.h"

namespace corvane
{

/** The strip across the top of every effect's window: menu, name and version, undo, programs, enable and A/B compare. */
class CorvaneAudioProcessorEditorTitlebar : public juce::Component,
                                            private juce::ValueTree::Listener,
                                            private juce::ChangeListener
{
public:
    static constexpr int preferredHeight = 36;

    explicit CorvaneAudioProcessorEditorTitlebar (CorvaneAudioProcessor&);
    ~CorvaneAudioProcessorEditorTitlebar() override;

private:
    // Counts from 1 because a juce::PopupMenu returns 0 when it is dismissed without a choice.
    enum MenuItem { about = 1, darkScheme, lightScheme, help };

    void paint (juce::Graphics&) override;
    void resized() override;
    void valueTreePropertyChanged (juce::ValueTree&, const juce::Identifier&) override;
    // Pointing a ValueTree at other data sends this callback instead of one for each property, so
    // the buttons are refreshed here as well.
    void valueTreeRedirected (juce::ValueTree&) override                { updateButtons(); }
    void changeListenerCallback (juce::ChangeBroadcaster*) override     { updateButtons(); }

    void updateButtons();
    void showMenu();
    void perform (int menuItem);

    CorvaneAudioProcessor& processor;
    juce::Label titleLabel;
    IconButton menuButton, undoButton, redoButton;
    ProgramSelector programSelector;
    ParamButton enableButton;
    IconButton aButton, bButton;
    VersionNumberComponent versionNumber;
    juce::Rectangle<int> logoArea;
    std::unique_ptr<PluginAboutBox> aboutBox;
};

} // namespace corvane
