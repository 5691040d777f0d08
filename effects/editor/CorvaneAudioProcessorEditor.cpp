/*
 * Builds and lays out the window that the effects share. Each control gets an entry in one list,
 * which owns it together with its optional label and read-out and notes its parameter. Lookups
 * search that list by component or by parameter, and layout uses them to place the three pieces
 * around one cell. A control therefore has to be registered before a label or read-out can join
 * it, and resized() has to size the title bar before the content bounds are right. The colour
 * scheme follows the settings through a change listener.
 */
#include "CorvaneAudioProcessorEditor.h"

#include "PluginLookAndFeel.h"

namespace corvane
{

CorvaneAudioProcessorEditor::CorvaneAudioProcessorEditor (CorvaneAudioProcessor& p)
    : AudioProcessorEditor (p), processor (p), titlebar (p)
{
    addAndMakeVisible (titlebar);
    // JUCE gives focus only to components that want it; without this, focusGained() would not get
    // to pass the keyboard back to the host.
    setWantsKeyboardFocus (true);
    processor.settings.addChangeListener (this);
    applyColourScheme();
}

CorvaneAudioProcessorEditor::~CorvaneAudioProcessorEditor()
{
    // The processor must forget this editor before the base destructor runs, which asserts that it
    // is no longer the active one.
    processor.editorBeingDeleted (this);
    processor.settings.removeChangeListener (this);
    // The look-and-feel isn't owned here, and JUCE asserts if one is destroyed while a component
    // still refers to it.
    setLookAndFeel (nullptr);
}

void CorvaneAudioProcessorEditor::applyColourScheme()
{
    // The title bar's menu stores 0 for Dark and 1 for Light. Children without a look of their own
    // take the window's, so one call recolours them too.
    setLookAndFeel (&PluginLookAndFeelInstances::getLookAndFeel (processor.settings.getIntValue ("colourScheme") == 0));
}

void CorvaneAudioProcessorEditor::focusGained (FocusChangeType)
{
    // The keyboard comes here when nobody in the window types.
    giveAwayKeyboardFocus();
    returnKeyboardToHost (*this);
}

juce::Rectangle<int> CorvaneAudioProcessorEditor::getContentBounds() const
{
    // The bar has no height until resized() has run here, so an effect that asks earlier gets the
    // whole window.
    return getLocalBounds().withTrimmedTop (titlebar.getHeight());
}

void CorvaneAudioProcessorEditor::resized()
{
    titlebar.setBounds (getLocalBounds().removeFromTop (CorvaneAudioProcessorEditorTitlebar::preferredHeight));
}

void CorvaneAudioProcessorEditor::paint (juce::Graphics& g)
{
    fillVerticalGradient (g, findColour (PluginLookAndFeel::backgroundTopColourId),
                          findColour (PluginLookAndFeel::backgroundBottomColourId), getLocalBounds());

    // Both lists hold rectangles in window coordinates. The faint lines are drawn second and lie
    // on top where they cross the others.
    g.setColour (findColour (PluginLookAndFeel::lineColourId));

    for (auto& line : lines)
        g.fillRect (line);

    g.setColour (findColour (PluginLookAndFeel::faintLineColourId));

    for (auto& line : faintLines)
        g.fillRect (line);
}

void CorvaneAudioProcessorEditor::clearLines()
{
    lines.clear();
    faintLines.clear();
    // Painting happens later, so lines that resized() adds right after this call are already in
    // the next picture.
    repaint();
}

//==============================================================================
void CorvaneAudioProcessorEditor::registerControl (int parameter, std::unique_ptr<juce::Component> control,
                                                   juce::Component* parent)
{
    (parent != nullptr ? parent : this)->addAndMakeVisible (*control);
    // The list may move its entries as it grows, but the components stay where they are on the
    // heap. References to controls handed out earlier remain valid; pointers to entries don't.
    controls.push_back ({ parameter, std::move (control), nullptr, nullptr });
}

const CorvaneAudioProcessorEditor::Control* CorvaneAudioProcessorEditor::findEntry (const juce::Component* control) const
{
    const auto found = std::find_if (controls.begin(), controls.end(), [=] (auto& c) { return c.component.get() == control; });
    return found != controls.end() ? &*found : nullptr;
}

CorvaneAudioProcessorEditor::Control& CorvaneAudioProcessorEditor::getEntry (const juce::Component& control)
{
    const auto* entry = findEntry (&control);
    jassert (entry != nullptr); // add the control first
    // The list itself isn't const in this method, so casting away the const that findEntry() adds
    // is allowed.
    return const_cast<Control&> (*entry);
}

ParameterSlider& CorvaneAudioProcessorEditor::addRotaryControl (int parameter, juce::Component* parent)
{
    return addControlWithReadout (parameter, std::make_unique<ParameterSlider> (processor, parameter), true, parent);
}

ParameterSlider& CorvaneAudioProcessorEditor::addLinearControl (int parameter, juce::Component* parent)
{
    auto& slider = addControl (parameter, std::make_unique<ParameterSlider> (processor, parameter, juce::Slider::LinearHorizontal),
                               true, parent);
    getLabelForControl (&slider)->setJustificationType (juce::Justification::centredLeft);
    // Added by hand because addControlWithReadout() offers no justification, and this read-out has
    // to end at the right of the row it shares with the name.
    addReadout (std::make_unique<ParamReadout> (processor, parameter, juce::Justification::centredRight), slider);
    return slider;
}

ParameterComboBox& CorvaneAudioProcessorEditor::addChoiceControl (int parameter, const juce::StringArray& items,
                                                                  juce::Component* parent)
{
    return addControl (parameter, std::make_unique<ParameterComboBox> (processor, parameter, items), true, parent);
}

ParamLabel& CorvaneAudioProcessorEditor::addParameterLabel (juce::Component& control, int parameter)
{
    auto& label = getEntry (control).label;
    // parameter must be a valid index. Assigning here deletes any label the control had before.
    label = std::make_unique<ParamLabel> (processor.getParameters()[parameter]->getName (100));
    control.getParentComponent()->addAndMakeVisible (*label);
    return *label;
}

void CorvaneAudioProcessorEditor::addReadout (std::unique_ptr<juce::Component> readout, juce::Component& control)
{
    // Label and read-out become siblings of the control, so one cell in the parent's coordinates
    // serves all three.
    control.getParentComponent()->addAndMakeVisible (*readout);
    getEntry (control).readout = std::move (readout);
}

juce::Component* CorvaneAudioProcessorEditor::getControlForParameter (int parameter) const
{
    const auto found = std::find_if (controls.begin(), controls.end(), [=] (auto& c) { return c.parameter == parameter; });
    return found != controls.end() ? found->component.get() : nullptr;
}

std::vector<juce::Component*> CorvaneAudioProcessorEditor::getControlsForParameter (int parameter) const
{
    // Collected apart so that controls come first: two labelled controls give control, control,
    // label, label.
    std::vector<juce::Component*> components, companions;

    for (auto& control : controls)
    {
        if (control.parameter != parameter)
            continue;

        components.push_back (control.component.get());

        for (auto* companion : { (juce::Component*) control.label.get(), control.readout.get() })
            if (companion != nullptr)
                companions.push_back (companion);
    }

    components.insert (components.end(), companions.begin(), companions.end());
    return components;
}

ParamLabel* CorvaneAudioProcessorEditor::getLabelForControl (const juce::Component* control) const
{
    const auto* entry = findEntry (control);
    return entry != nullptr ? entry->label.get() : nullptr;
}

juce::Component* CorvaneAudioProcessorEditor::getReadoutForControl (const juce::Component* control) const
{
    const auto* entry = findEntry (control);
    return entry != nullptr ? entry->readout.get() : nullptr;
}

void CorvaneAudioProcessorEditor::setControlsVisible (int parameter, bool shouldBeVisible)
{
    for (auto* component : getControlsForParameter (parameter))
        component->setVisible (shouldBeVisible);
}

//==============================================================================
static void layoutLinearSlider (juce::Component& slider, juce::Component* label, juce::Component* readout,
                                juce::Rectangle<int> cell)
{
    // A cell of 100 by 80 at the origin gives the slider x 3 to 97 and y 43 to 77. The text row
    // then takes x 8 to 92 and y 18 to 38, ending 5 pixels above the slider, and the read-out
    // starts at x 50.
    slider.setBounds (cell.removeFromBottom (cell.getHeight() / 2).reduced (3));
    const auto row = slider.getBounds().withHeight (20).translated (0, -25).withTrimmedLeft (5).withTrimmedRight (5);

    // The value's half may be mostly empty: the name takes what it needs of it
    if (label != nullptr)
        label->setBounds (row);

    if (readout != nullptr)
        readout->setBounds (row.withLeft (row.getCentreX()));
}

void CorvaneAudioProcessorEditor::layoutControl (juce::Component& control, juce::Rectangle<int> cell, int maxKnobSize)
{
    auto* label = getLabelForControl (&control);
    auto* readout = getReadoutForControl (&control);
    const auto* slider = dynamic_cast<juce::Slider*> (&control);

    if (slider != nullptr && slider->getSliderStyle() == juce::Slider::LinearHorizontal)
    {
        layoutLinearSlider (control, label, readout, cell);
        return;
    }

    const auto textHeight = juce::jmin (20, cell.getHeight() * 2 / 11);
    // A cell of 100 by 90 has text 16 high (180 / 11), which leaves 58 for the knob; 70 and 80 are
    // the other limits. The square then runs from y 16 to 74, with the label exactly above and the
    // read-out exactly below. From a height of 110 on, text stays at 20.
    const auto knobSize = juce::jmax (0, juce::jmin (cell.getHeight() - 2 * textHeight, maxKnobSize, cell.getWidth() * 4 / 5));
    const auto square = cell.withSizeKeepingCentre (knobSize, knobSize);

    if (label != nullptr)
        label->setBounds (cell.withHeight (textHeight).withBottomY (square.getY()));

    if (readout != nullptr)
        readout->setBounds (cell.withHeight (textHeight).withY (square.getBottom()));

    if (dynamic_cast<juce::ComboBox*> (&control) != nullptr)
    {
        // A box uses the cell's width rather than the square, while its label and read-out keep
        // the places a knob would give them.
        control.setBounds (cell.withSizeKeepingCentre (juce::jmax (0, cell.getWidth() - 8), juce::jmin (20, knobSize)));
    }
    else if (dynamic_cast<juce::Button*> (&control) != nullptr)
    {
        // Upper limits only: with a knob size of 58, a button without a label becomes 58 by 46.
        const auto width = label != nullptr ? 48 : 70, height = label != nullptr ? 48 : 46;
        control.setBounds (square.withSizeKeepingCentre (juce::jmin (knobSize, width), juce::jmin (knobSize, height)));
    }
    else
    {
        control.setBounds (square);
    }
}

void CorvaneAudioProcessorEditor::layoutControl (int parameter, juce::Rectangle<int> cell, int maxKnobSize)
{
    if (auto* control = getControlForParameter (parameter))
        layoutControl (*control, cell, maxKnobSize);
}

// Moves both from where they stand now, so call it after layoutControl(), and once per layout, or
// the offsets add up. Positive values move them away from the control.
void CorvaneAudioProcessorEditor::offsetLabelAndReadout (const juce::Component& control, int labelUp, int readoutDown)
{
    if (auto* label = getLabelForControl (&control))
        label->setTopLeftPosition (label->getPosition().translated (0, -labelUp));

    if (auto* readout = getReadoutForControl (&control))
        readout->setTopLeftPosition (readout->getPosition().translated (0, readoutDown));
}

} // namespace corvane
