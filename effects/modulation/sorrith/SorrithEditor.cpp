/*
 * Builds the auto-filter's editor: the oscillator's controls in the upper row, the filter and the
 * mix in the lower one, and a level meter at each side. The constructor creates the controls, and
 * resized gives them their cells. The bound wave and sync parameters call back to enable the pulse
 * width and to choose which rate control is seen.
 */
#include "SorrithEditor.h"

#include "effects/editor/ParamButton.h"

namespace corvane
{

using Effect = AutoFilterAudioProcessor;

constexpr auto columnWidth = 105, meterStripWidth = 70, numFilterColumns = 4;
// The frequency is left out because it shares the cell of the division. Six entries in each row
// fit the same column grid.
constexpr int upperRow[] { Effect::wave, Effect::sync, Effect::division,
                           Effect::syncPhase, Effect::stereoPhase, Effect::pulseWidth };
// The first four entries stand under the filter's heading, as numFilterColumns says, and the last
// two under the output's.
constexpr int lowerRow[] { Effect::shape, Effect::cutoff, Effect::resonance, Effect::depth, Effect::wet, Effect::dry };

AutoFilterAudioProcessorEditor::AutoFilterAudioProcessorEditor (AutoFilterAudioProcessor& p)
    : CorvaneAudioProcessorEditor (p),
      inputMeters (*this, p.inputLevels, p.getMainBusNumInputChannels(), LevelMeters::ScaleSide::right),
      outputMeters (*this, p.outputLevels, p.getMainBusNumOutputChannels(), LevelMeters::ScaleSide::left),
      wave (p, Effect::wave, [this] { enablePulseWidth(); }),
      sync (p, Effect::sync, [this] { showRate(); })
{
    // The names follow the order of AutoFilter::Shape.
    addChoiceControl (Effect::shape, { "Low Pass", "High Pass", "Band Pass" });
    addChoiceControl (Effect::wave, { "Sine", "Triangle", "Saw Up", "Saw Down", "Square", "Random" });

    const auto& icons = PluginLookAndFeelInstances::getInstance()->icons;
    addControlWithReadout (Effect::sync, std::make_unique<ParamButton> (icons.metronome, p, Effect::sync), true);

    for (auto parameter : { Effect::division, Effect::frequency, Effect::syncPhase, Effect::stereoPhase, Effect::pulseWidth,
                            Effect::cutoff, Effect::resonance, Effect::depth, Effect::wet, Effect::dry })
        addRotaryControl (parameter);

    for (auto parameter : { Effect::syncPhase, Effect::stereoPhase })
        getControlForParameter (parameter)->getProperties().set ("fromCentre", true);

    // A single channel has no other side to be shifted against. This is settled once, when the
    // editor opens.
    for (auto* component : getControlsForParameter (Effect::stereoPhase))
        component->setEnabled (! p.isMono());

    for (auto* label : { &lfoLabel, &filterLabel, &outputLabel })
        addAndMakeVisible (label);

    // These calls match the controls to the present values, so the controls must exist by now.
    showRate();
    enablePulseWidth();
    // Setting the size calls resized at once, so it comes after everything that is laid out there.
    // The width is 2 * 70 + 6 * 105 = 770.
    setSize (2 * meterStripWidth + (int) std::size (upperRow) * columnWidth, 376);
}

// Shows just one of the two rate controls, since they lie on top of each other.
void AutoFilterAudioProcessorEditor::showRate()
{
    const auto isSynced = sync.get() > 0.5f;
    setControlsVisible (Effect::division, isSynced);
    setControlsVisible (Effect::frequency, ! isSynced);
}

void AutoFilterAudioProcessorEditor::enablePulseWidth()
{
    // The parameter is a float, so it is rounded before it is compared with a wave's number. The
    // control is disabled rather than hidden, which leaves its cell filled.
    for (auto* component : getControlsForParameter (Effect::pulseWidth))
        component->setEnabled (juce::roundToInt (wave.get()) == SyncedLFO::pulse);
}

void AutoFilterAudioProcessorEditor::resized()
{
    CorvaneAudioProcessorEditor::resized();
    // The lines are added anew in each layout and would pile up without this.
    clearLines();

    constexpr auto headingHeight = 36, margin = 10;

    // Each removeFrom call shrinks the area, so the order of the cuts decides the layout: first
    // the meter strips, then the rows, their headings and the cells.
    auto area = getContentBounds();
    inputMeters.setBounds (area.removeFromLeft (meterStripWidth).withTrimmedLeft (margin).withWidth (inputMeters.getWidth()));
    auto outputStrip = area.removeFromRight (meterStripWidth).withTrimmedRight (margin);
    outputMeters.setBounds (outputStrip.removeFromRight (outputMeters.getWidth()));
    addLine (area.withWidth (1));
    addLine (area.withX (area.getRight()).withWidth (1));

    // The upper half is cut off before lower is copied from what remains, so these two must keep
    // their order.
    auto upper = area.removeFromTop (area.getHeight() / 2), lower = area;
    addLine (lower.withHeight (1));
    // Divides filter from output after 4 * 105 = 420 pixels, where the output's heading starts
    // too.
    addLine (lower.withX (lower.getX() + numFilterColumns * columnWidth).withWidth (1));

    lfoLabel.setBounds (upper.removeFromTop (headingHeight));
    auto headings = lower.removeFromTop (headingHeight);
    filterLabel.setBounds (headings.removeFromLeft (numFilterColumns * columnWidth));
    outputLabel.setBounds (headings);

    for (auto parameter : upperRow)
    {
        const auto cell = upper.removeFromLeft (columnWidth);
        layoutControl (parameter, cell);

        // Both rate controls get the same bounds, so showRate can swap them without a new layout.
        if (parameter == Effect::division)
            layoutControl (Effect::frequency, cell);
    }

    for (auto parameter : lowerRow)
        layoutControl (parameter, lower.removeFromLeft (columnWidth));
}

// The caller owns the new editor, which keeps a reference to this processor and must not outlive
// it.
juce::AudioProcessorEditor* AutoFilterAudioProcessor::createEditor()
{
    return new AutoFilterAudioProcessorEditor (*this);
}

} // namespace corvane
