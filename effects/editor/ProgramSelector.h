#pragma once

#include "IconButton.h"
#include "MessageBox.h"
#include "effects/framework/CorvaneAudioProcessor.h"

namespace corvane
{

/** The current program's name, with a star once it has been changed, between arrows to the neighbouring programs. A press
    opens the menu of all programs.
*/
class ProgramSelector : public juce::Component,
                        private juce::ValueTree::Listener
{
public:
    explicit ProgramSelector (CorvaneAudioProcessor&);
    ~ProgramSelector() override;

private:
    enum Command { save = 1, saveAs, remove, showFolder, firstProgram = 1000 };

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;
    void valueTreePropertyChanged (juce::ValueTree&, const juce::Identifier&) override;
    void valueTreeRedirected (juce::ValueTree&) override { repaint(); }

    void updatePrograms();
    void step (int direction);
    void perform (int command);
    void askForName();
    void removeCurrentProgram();
    void showFailure (const juce::Result&);

    CorvaneAudioProcessor& processor;
    IconButton previousButton, nextButton;
    std::unique_ptr<MessageBox> nameBox, failureBox;
};

} // namespace corvane
