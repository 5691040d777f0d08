#pragma once

#include "CorvaneAudioProcessorEditorTitlebar.h"
#include "EnableManager.h"
#include "ParamLabel.h"
#include "ParamReadout.h"
#include "ParameterComboBox.h"
#include "ParameterSlider.h"
#include "platform/desktop/HostKeyboard.h"
#include "platform/desktop/KeyboardAfterClicks.h"

namespace corvane
{

/** The base of every effect's window: title bar, background and colour scheme, and the controls with their names and
    values.

    An effect's constructor adds its controls and ends with setSize(). Its resized() calls this one and places the
    controls within getContentBounds(). The window owns the controls.
*/
class CorvaneAudioProcessorEditor : public juce::AudioProcessorEditor,
                                    private juce::ChangeListener
{
public:
    explicit CorvaneAudioProcessorEditor (CorvaneAudioProcessor&);
    ~CorvaneAudioProcessorEditor() override;

    /** The window without its title bar. */
    juce::Rectangle<int> getContentBounds() const;

    void resized() override;
    void paint (juce::Graphics&) override;

    //==============================================================================
    // Controls. A parameter may have several. Those without a parent are children of the window.

    ParameterSlider& addRotaryControl (int parameter, juce::Component* parent = nullptr);
    ParameterSlider& addLinearControl (int parameter, juce::Component* parent = nullptr);
    ParameterComboBox& addChoiceControl (int parameter, const juce::StringArray& items, juce::Component* parent = nullptr);

    /** Adds any other control. */
    template <typename Control>
    Control& addControl (int parameter, std::unique_ptr<Control> control, bool withLabel, juce::Component* parent = nullptr)
    {
        auto& added = *control;
        registerControl (parameter, std::move (control), parent);

        if (withLabel)
            addParameterLabel (added, parameter);

        return added;
    }

    template <typename Control>
    Control& addControlWithReadout (int parameter, std::unique_ptr<Control> control, bool withLabel,
                                    juce::Component* parent = nullptr)
    {
        auto& added = addControl (parameter, std::move (control), withLabel, parent);
        addReadout (std::make_unique<ParamReadout> (processor, parameter), added);
        return added;
    }

    /** These stand beside a control that was added before. */
    ParamLabel& addParameterLabel (juce::Component& control, int parameter);
    void addReadout (std::unique_ptr<juce::Component> readout, juce::Component& control);

    /** The parameter's first control, or null. */
    juce::Component* getControlForParameter (int parameter) const;

    /** All of the parameter's controls, then their labels and read-outs. */
    std::vector<juce::Component*> getControlsForParameter (int parameter) const;

    ParamLabel* getLabelForControl (const juce::Component*) const;
    juce::Component* getReadoutForControl (const juce::Component*) const;

    void setControlsVisible (int parameter, bool shouldBeVisible);

    /** Greys components out by a condition, such as getParameterValue (processor, index). */
    EnableManager enableManager;

    //==============================================================================
    /** Places a control in the middle of a cell, its label above and its read-out below. Linear sliders lie in the lower
        half, with both above them.
    */
    void layoutControl (juce::Component& control, juce::Rectangle<int> cell, int maxKnobSize = 70);

    /** The parameter's first control; the cell stays empty if there is none. */
    void layoutControl (int parameter, juce::Rectangle<int> cell, int maxKnobSize = 70);

    void offsetLabelAndReadout (const juce::Component& control, int labelUp, int readoutDown);

    //==============================================================================
    // Lines on the background, one pixel thick or more. A resized() that adds them starts with clearLines().

    void addLine (juce::Rectangle<int> area)         { lines.push_back (area); }
    void addFaintLine (juce::Rectangle<int> area)    { faintLines.push_back (area); }
    void clearLines();

protected:
    CorvaneAudioProcessor& processor;

private:
    struct Control
    {
        int parameter;
        std::unique_ptr<juce::Component> component;
        std::unique_ptr<ParamLabel> label;
        std::unique_ptr<juce::Component> readout;
    };

    void registerControl (int parameter, std::unique_ptr<juce::Component>, juce::Component* parent);
    Control& getEntry (const juce::Component& control);
    const Control* findEntry (const juce::Component* control) const;

    void focusGained (FocusChangeType) override;
    void focusOfChildComponentChanged (FocusChangeType) override    { keyboard.keepWithOwner(); }
    void changeListenerCallback (juce::ChangeBroadcaster*) override    { applyColourScheme(); }
    void applyColourScheme();

    KeyboardAfterClicks keyboard { *this }; // hears of controls until the last has gone
    std::vector<Control> controls;
    std::vector<juce::Rectangle<int>> lines, faintLines;
    CorvaneAudioProcessorEditorTitlebar titlebar;
    const KeysForHost keysForHost { *this };
};

} // namespace corvane
