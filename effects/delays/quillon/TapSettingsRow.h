/*
 * Declares a row that owns a label and a control for each parameter it shows, and that steps in
 * itself only where the two filter cuts depend on each other.
 */
#pragma once

#include "QuillonProcessor.h"
#include "effects/editor/EnableManager.h"
#include "effects/editor/ParamLabel.h"
#include "effects/editor/ParamReadout.h"

namespace corvane
{

/** Filter, pitch, stereo and level of one tap, each under its name. */
class TapSettingsRow : public juce::Component
{
public:
    TapSettingsRow (MultiTapAudioProcessor&, int tap);

private:
    struct Cell
    {
        std::unique_ptr<ParamLabel> label;
        std::unique_ptr<juce::Component> control;
    };

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseUp (const juce::MouseEvent&) override;

    void addSwitch (const juce::String& name, int parameter);
    ParamReadout& addReadout (const juce::String& name, int parameter);
    void addCell (const juce::String& name, std::unique_ptr<juce::Component>);
    // Moves the cut that the user is not dragging.
    void push (BoundParameter& cut, float hz);

    MultiTapAudioProcessor& processor;
    // From left to right.
    std::vector<Cell> cells;
    // The row's own access to two parameters that readouts show as well.
    BoundParameter lowCut, highCut;
    EnableManager enableManager;
};

} // namespace corvane
