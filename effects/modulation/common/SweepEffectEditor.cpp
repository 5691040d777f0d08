/*
 * Builds and lays out a window with one row of knobs between two level meters. The constructor
 * makes the controls from the parameter groups, then sets the size, which leads to the first
 * resized(). Both rate knobs exist from the start and share one cell; showRate() decides by the
 * sync value which of them is seen, at the start and whenever the bound parameter calls back.
 */
#include "SweepEffectEditor.h"

#include "effects/editor/ParamButton.h"

namespace corvane
{

SweepEffectEditor::SweepEffectEditor (CorvaneAudioProcessor& p, SweepParameters sweepParameters, std::vector<Group> groupsToShow,
                                      int width, bool withOuterLines)
    : CorvaneAudioProcessorEditor (p),
      inputMeters (*this, p.inputLevels, p.getMainBusNumInputChannels(), LevelMeters::ScaleSide::right),
      outputMeters (*this, p.outputLevels, p.getMainBusNumOutputChannels(), LevelMeters::ScaleSide::left),
      sweep (sweepParameters),
      groups (std::move (groupsToShow)),
      hasOuterLines (withOuterLines),
      sync (p, sweep.sync, [this] { showRate(); })
{
    // Sync is left out because it gets a button below instead of a knob. The groups don't name the
    // division, so its knob is added separately.
    for (auto& group : groups)
        for (auto parameter : group)
            if (parameter != sweep.sync)
                addRotaryControl (parameter);

    const auto& icons = PluginLookAndFeelInstances::getInstance()->icons;
    addControlWithReadout (sweep.sync, std::make_unique<ParamButton> (icons.metronome, p, sweep.sync), true);
    addRotaryControl (sweep.division);

    for (auto parameter : { sweep.division, sweep.rate })
        getLabelForControl (getControlForParameter (parameter))->setText ("Rate", juce::dontSendNotification);

    // The controls must exist by now, since this hides one of them.
    showRate();
    setSize (width, 206);
}

void SweepEffectEditor::showRate()
{
    const auto isSynced = sync.get() > 0.5f;
    setControlsVisible (sweep.division, isSynced);
    setControlsVisible (sweep.rate, ! isSynced);
}

void SweepEffectEditor::resized()
{
    CorvaneAudioProcessorEditor::resized();
    // The lines are added anew at every layout, so the old ones have to go first.
    clearLines();

    constexpr auto margin = 11, gap = 11, besideMeters = 8;

    const auto content = getContentBounds();
    auto area = content.reduced (margin, 0);
    inputMeters.setBounds (area.removeFromLeft (inputMeters.getWidth()));
    outputMeters.setBounds (area.removeFromRight (outputMeters.getWidth()));
    area.reduce (besideMeters, margin);

    // Uses the height of `content`, not of the reduced area, so lines run past the margin above
    // and below the knobs.
    const auto addLineIn = [&] (juce::Rectangle<int> strip) { addFaintLine (content.withX (strip.getCentreX()).withWidth (1)); };

    if (hasOuterLines)
    {
        addLineIn (area.removeFromLeft (1));
        addLineIn (area.removeFromRight (1));
    }

    // Groups of 1, 4, 1 and 2 parameters make 8 columns, and their 4 gaps take 44 pixels. The
    // count divides the width, so there must be at least one parameter.
    auto numColumns = 0;

    for (auto& group : groups)
        numColumns += (int) group.size();

    // Half a gap at either end
    const auto columnWidth = (area.getWidth() - (int) groups.size() * gap) / numColumns;
    area.removeFromLeft (gap / 2);

    for (auto& group : groups)
    {
        if (&group != &groups.front())
            addLineIn (area.removeFromLeft (gap));

        for (auto parameter : group)
        {
            const auto cell = area.removeFromLeft (columnWidth);
            layoutControl (parameter, cell);

            if (parameter == sweep.rate)
                layoutControl (sweep.division, cell);
        }
    }
}

} // namespace corvane
