#pragma once

#include "effects/editor/CorvaneAudioProcessorEditor.h"

namespace corvane
{

/** A row of controls that floats above a window's graph, with a cross to close it. The window owns the controls. */
class ControlPopup : public juce::Component
{
public:
    ControlPopup (CorvaneAudioProcessorEditor& window, CorvaneAudioProcessor&, std::function<void()> onClose);

    void addKnob (int parameter);
    ParameterComboBox& addList (int parameter, const juce::StringArray& items, int valuesPerItem = 1);

    /** Colours the parameters' values. */
    void setAccent (juce::Colour);

private:
    void paint (juce::Graphics&) override;
    void resized() override;

    CorvaneAudioProcessorEditor& window;
    CorvaneAudioProcessor& processor;
    std::vector<juce::Component*> controls;
    IconButton closeButton;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (ControlPopup)
};

} // namespace corvane
