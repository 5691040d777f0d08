/*
 * Builds and arranges the stereo delay's controls: one group of two columns for each side, and a
 * last column for input and output. Both sides run through the same code, with getIndex() turning
 * a left parameter into its counterpart on the right. The constructor adds the controls, and
 * layoutSide() and resized() find them again by parameter. Cross feedback is shown on the side
 * that sends it, so both the constructor and the layout swap the index there.
 */
#include "PelloryEditor.h"

#include "effects/editor/ParamButton.h"

namespace corvane
{

using Pellory = StereoDelayAudioProcessor;

/** The parameter of a side that has this index on the left. */
static int getIndex (int side, Pellory::Parameter parameter)
{
    // The right side's parameters follow the left's in the same order, 9 places on: pan is 9 on
    // the left and 18 on the right.
    return parameter + side * Pellory::perSide;
}

// Sync is passed without getIndex(), since both sides share it.
StereoDelayAudioProcessorEditor::Side::Side (StereoDelayAudioProcessor& p, const juce::String& name, int side)
    : heading (name),
      delayKnob (p, { Pellory::sync, getIndex (side, Pellory::note), getIndex (side, Pellory::noteOffset),
                      getIndex (side, Pellory::milliseconds), getIndex (side, Pellory::source) },
                 [&p] { return p.hostTempo.getWholeNoteSeconds(); }),
      filter ("Filter", p, getIndex (side, Pellory::lowCut), getIndex (side, Pellory::highCut))
{
}

StereoDelayAudioProcessorEditor::StereoDelayAudioProcessorEditor (StereoDelayAudioProcessor& p)
    : EchoEditor (p, p.thumbnailSource), left (p, "LEFT DELAY", 0), right (p, "RIGHT DELAY", 1)
{
    // For controls whose range is symmetric around 0, namely both feedbacks, pan and input gain.
    // Dry and wet are added without it.
    const auto add = [this] (ParameterSlider& slider, const juce::String& name)
    {
        slider.getProperties().set ("fromCentre", true);
        getLabelForControl (&slider)->setText (name, juce::dontSendNotification);
    };

    for (auto side : { 0, 1 })
    {
        add (addRotaryControl (getIndex (side, Pellory::feedback)), "Feedback");
        // The index is swapped as in layoutSide(): the left group shows the right side's
        // parameter.
        add (addRotaryControl (getIndex (1 - side, Pellory::crossFeedback)), "Crossfeed");

        auto& pan = addLinearControl (getIndex (side, Pellory::pan));
        add (pan, "Pan");
        getLabelForControl (&pan)->setJustificationType (juce::Justification::centredRight);
        // The cast isn't checked at run time, so it relies on addLinearControl() having made a
        // ParamReadout.
        static_cast<ParamReadout*> (getReadoutForControl (&pan))->setJustification (juce::Justification::centredLeft);
    }

    const auto& icons = PluginLookAndFeelInstances::getInstance()->icons;
    addControlWithReadout (Pellory::sync, std::make_unique<ParamButton> (icons.metronome, p, Pellory::sync), true);

    add (addRotaryControl (Pellory::input), "Input Gain");
    addRotaryControl (Pellory::dryDb);
    addRotaryControl (Pellory::wetDb);

    for (auto* side : { &left, &right })
        for (auto* child : std::initializer_list<juce::Component*> { &side->heading, &side->delayKnob, &side->filter })
            addAndMakeVisible (child);

    addAndMakeVisible (inputHeading);
    addAndMakeVisible (outputHeading);

    // Two for each side and one for input and output, as resized() takes them.
    setNumColumns (5);
}

// The area is a copy, so strips can be cut off its top without affecting the caller's rectangle.
void StereoDelayAudioProcessorEditor::layoutSide (Side& side, int index, juce::Rectangle<int> area)
{
    layoutHeading (side.heading, area);
    side.delayKnob.setBounds (area.removeFromTop (headingHeight + 2 * rowHeight).reduced (20));

    addFaintLine (area.withHeight (1));
    side.filter.setBounds (area.removeFromTop (rowHeight).reduced (10, 0));

    // The other side's cross feedback is what this side sends there.
    addFaintLine (area.withHeight (1));
    layoutPair (getIndex (index, Pellory::feedback), getIndex (1 - index, Pellory::crossFeedback), area);

    addFaintLine (area.withHeight (1));
    auto* pan = getControlForParameter (getIndex (index, Pellory::pan));
    layoutControl (*pan, area.reduced (10, 0));

    // The name ends where the value starts.
    auto* name = getLabelForControl (pan);
    // Only the right edge moves. This has to follow layoutControl(), which gives the name and the
    // value their places.
    name->setBounds (name->getBounds().withRight (getReadoutForControl (pan)->getX()));
}

void StereoDelayAudioProcessorEditor::resized()
{
    EchoEditor::resized();

    auto area = layoutFrame();
    layoutSide (left, 0, takeColumns (2, area));
    layoutSide (right, 1, takeColumns (2, area));

    // Both groups go into the one column left over after the sides have taken four.
    layoutGroup (inputHeading, { Pellory::sync, Pellory::input }, area);
    layoutGroup (outputHeading, { Pellory::dryDb, Pellory::wetDb }, area);
}

// Defined here so that the processor's source doesn't need the editor. The caller owns the result.
juce::AudioProcessorEditor* StereoDelayAudioProcessor::createEditor()
{
    return new StereoDelayAudioProcessorEditor (*this);
}

} // namespace corvane
