/*
 * Builds and arranges the tape delay's controls. The constructor creates most of them keyed by
 * parameter, and resized() looks them up by the same keys, so a parameter placed there must have
 * been added first. The delay time parameters share one knob component and the two cuts one
 * slider, while sync also gets a button. createEditor() is defined here too, which keeps the
 * processor's own source free of editor code.
 */
#include "OstrandEditor.h"

#include "effects/editor/ParamButton.h"

namespace corvane
{

using Ostrand = TapeDelayAudioProcessor;

TapeDelayAudioProcessorEditor::TapeDelayAudioProcessorEditor (TapeDelayAudioProcessor& p)
    : EchoEditor (p, p.thumbnailSource),
      delayKnob (p, { Ostrand::sync, Ostrand::note, Ostrand::noteOffset, Ostrand::milliseconds },
                 [&p] { return p.hostTempo.getWholeNoteSeconds(); }),
      filter ("Filter", p, Ostrand::lowCut, Ostrand::highCut)
{
    for (auto parameter : { Ostrand::input, Ostrand::feedback, Ostrand::wowRate, Ostrand::wowDepth, Ostrand::flutterRate,
                            Ostrand::flutterDepth, Ostrand::trim, Ostrand::noise, Ostrand::wetDb, Ostrand::dryDb })
        addRotaryControl (parameter);

    // The headings already say Wow and Flutter, so these labels only name what the knob changes.
    // The lookup needs the controls added above.
    for (auto [parameter, name] : { std::pair { Ostrand::wowRate, "Frequency" }, { Ostrand::wowDepth, "Intensity" },
                                    { Ostrand::flutterRate, "Frequency" }, { Ostrand::flutterDepth, "Intensity" } })
        getLabelForControl (getControlForParameter (parameter))->setText (name, juce::dontSendNotification);

    const auto& icons = PluginLookAndFeelInstances::getInstance()->icons;
    addControlWithReadout (Ostrand::sync, std::make_unique<ParamButton> (icons.metronome, p, Ostrand::sync), true);

    for (auto* child : std::initializer_list<juce::Component*> { &delayHeading, &wowHeading, &flutterHeading, &outputHeading,
                                                                 &mixHeading, &delayKnob, &filter })
        addAndMakeVisible (child);

    // resized() shares these out as 2 for the delay, 1 for wow and flutter, and 1 for output and
    // mix.
    setNumColumns (4);
}

void TapeDelayAudioProcessorEditor::resized()
{
    EchoEditor::resized();

    auto area = layoutFrame();
    auto delay = takeColumns (2, area), wobble = takeColumns (1, area);

    layoutGroup (outputHeading, { Ostrand::trim, Ostrand::noise }, area);
    layoutGroup (mixHeading, { Ostrand::wetDb, Ostrand::dryDb }, area);
    layoutGroup (wowHeading, { Ostrand::wowRate, Ostrand::wowDepth }, wobble);
    layoutGroup (flutterHeading, { Ostrand::flutterRate, Ostrand::flutterDepth }, wobble);

    layoutHeading (delayHeading, delay);
    layoutPair (Ostrand::input, Ostrand::feedback, delay);

    // The line sits at the top of what is left of the column, so it is added before the next strip
    // is cut off.
    addFaintLine (delay.withHeight (1));
    delayKnob.setBounds (delay.removeFromTop (headingHeight + 2 * rowHeight).reduced (20));

    addFaintLine (delay.withHeight (1));
    auto syncRow = delay.removeFromTop (rowHeight).reduced (10, 0);
    auto* sync = getControlForParameter (Ostrand::sync);
    // Taken before the cuts, which shrink the row: at a width of 300 both sides get 100 and the
    // button is centred in the remaining 100.
    const auto third = syncRow.getWidth() / 3;
    getLabelForControl (sync)->setBounds (syncRow.removeFromLeft (third));
    getReadoutForControl (sync)->setBounds (syncRow.removeFromRight (third));
    sync->setBounds (syncRow.withSizeKeepingCentre (30, 30));

    addFaintLine (delay.withHeight (1));
    filter.setBounds (delay.removeFromTop (rowHeight).reduced (10, 0));
}

juce::AudioProcessorEditor* TapeDelayAudioProcessor::createEditor()
{
    return new TapeDelayAudioProcessorEditor (*this);
}

} // namespace corvane
