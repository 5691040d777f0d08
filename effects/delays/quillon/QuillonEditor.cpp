/*
 * Builds the plugin window and keeps it in step with the processor. Global controls fill a column
 * on either side, the tap selector lies over the output thumbnail between them, and a row below
 * holds the settings of the selected tap. A change of the shared view arrives in showView, which
 * replaces that row when another tap is selected. Switching the sync mode or choosing a division
 * also rewrites the times of all taps, and each of the two does so in its own order, so that the
 * taps stay where they were heard.
 */
#include "QuillonEditor.h"

namespace corvane
{

using Quillon = MultiTapAudioProcessor;

MultiTapAudioProcessorEditor::MultiTapAudioProcessorEditor (MultiTapAudioProcessor& p)
    : CorvaneAudioProcessorEditor (p), taps (p), view (p.parameters.state),
      inputMeters (*this, p.inputLevels, p.getMainBusNumInputChannels(), LevelMeters::ScaleSide::right),
      outputMeters (*this, p.outputLevels, p.getMainBusNumOutputChannels(), LevelMeters::ScaleSide::left),
      thumbnail (p.thumbnailSource), selector (p, view), sync (p, Quillon::sync, [this] { showSync(); })
{
    // Added before the selector and so drawn behind it; resized gives both the same bounds.
    addAndMakeVisible (thumbnail);
    addAndMakeVisible (selector);
    addTimeControls();
    addMixControls();

    // SharedTapView calls onChange without testing it, so it has to be set before a tap can be
    // selected or a project loaded.
    view.onChange = [this] { showView(); };
    // Builds the first settings row, as tapOfSettings starts at -1. It also runs resized, which
    // uses the controls without a null check, so both groups of controls must exist by now.
    showView();
    showSync();
    lookAndFeelChanged();
    setSize (1000, 650);
}

void MultiTapAudioProcessorEditor::addTimeControls()
{
    const auto& icons = PluginLookAndFeelInstances::getInstance()->icons;
    constexpr auto iconMargin = 7;

    auto button = std::make_unique<IconButton> (IconButton::Style::dimmed, icons.metronome, iconMargin);
    auto& syncButton = addControl (Quillon::sync, std::move (button), true);
    syncButton.onClick = [this] { switchSync(); };

    // Only the button keeps the taps where they are.
    auto mode = std::make_unique<ParamReadout> (taps, Quillon::sync);
    mode->setInterceptsMouseClicks (false, false);
    addReadout (std::move (mode), syncButton);

    juce::StringArray divisions;

    // The entries follow the values of "grid" from 0 on, so an item's index is the parameter's
    // value. Rounding hides the error of the reciprocal: value 1 is a sixth and gives "1 / 6".
    for (int i = 0; i <= Quillon::lastDivision; ++i)
        divisions.add ("1 / " + juce::String (juce::roundToInt (1.0 / Quillon::getNoteDivision (i))));

    auto& divisionBox = addChoiceControl (Quillon::grid, divisions);
    // Capturing the reference binds the box itself, not the local name, so the callback remains
    // usable after this function has returned.
    divisionBox.onChange = [this, &divisionBox] { chooseDivision (divisionBox.getSelectedItemIndex()); };

    auto swing = std::make_unique<ParameterSlider> (taps, Quillon::swing, juce::Slider::LinearVertical);
    addControlWithReadout (Quillon::swing, std::move (swing), true);

    for (auto parameter : { Quillon::grid, Quillon::swing })
        enableManager.addComponents (getControlsForParameter (parameter), getParameterValue (taps, Quillon::sync));
}

void MultiTapAudioProcessorEditor::addMixControls()
{
    const auto& icons = PluginLookAndFeelInstances::getInstance()->icons;

    auto feedback = std::make_unique<ParamButton> (icons.feedbackDiagram, taps, Quillon::feedbackEnable);
    addControlWithReadout (Quillon::feedbackEnable, std::move (feedback), true);
    addChoiceControl (Quillon::feedbackTap, getTapNames());

    for (auto parameter : { Quillon::feedbackLevel, Quillon::dryDb, Quillon::wetDb })
        addRotaryControl (parameter);
}

//==============================================================================
void MultiTapAudioProcessorEditor::showView()
{
    const auto tap = view.get().selectedTap;
    selector.showView();

    // The exchange notes the new tap and compares it with the old one in one step. Other changes
    // of the view keep the row and whatever the user is doing in it.
    if (std::exchange (tapOfSettings, tap) != tap)
    {
        settings = std::make_unique<TapSettingsRow> (taps, tap);
        addAndMakeVisible (*settings);
        // The new row has no bounds until the next layout.
        resized();
    }
}

void MultiTapAudioProcessorEditor::showSync()
{
    // The cast is unchecked and relies on addTimeControls having registered an IconButton for
    // "sync". Sending a notification here would run the button's onClick and so switch the mode
    // again.
    auto* button = static_cast<IconButton*> (getControlForParameter (Quillon::sync));
    button->setToggleState (taps.followsTempo(), juce::dontSendNotification);
}

void MultiTapAudioProcessorEditor::lookAndFeelChanged()
{
    // Asks the window and not the thumbnail for the colour. The thumbnail's own colour is the
    // faded one, and each further call would fade it again.
    const auto colour = findColour (PluginLookAndFeel::thumbnailColourId);
    thumbnail.setColour (PluginLookAndFeel::thumbnailColourId, colour.withMultipliedAlpha (0.25f));
}

//==============================================================================
void MultiTapAudioProcessorEditor::switchSync()
{
    // The taps are ready before the switch, so that no block is played with old places on a new grid.
    for (int tap = 0; tap < Quillon::numTaps; ++tap)
        TapTime (taps, tap).copyToOtherMode();

    sync.setValueWithGesture (taps.followsTempo() ? 0.0f : 1.0f);
    showSync();
}

// Keeps the times and changes the step numbers. With whole notes of 2 s and straight swing, step 3
// of quarters lies at 1.5 s, which is step 6 of eighths.
void MultiTapAudioProcessorEditor::chooseDivision (int division)
{
    // Read before the division changes, since getTapDelaySeconds works with the current grid and
    // would give other times for the same steps afterwards.
    std::array<double, Quillon::numTaps> seconds;

    for (int tap = 0; tap < Quillon::numTaps; ++tap)
        seconds[(size_t) tap] = taps.getTapDelaySeconds (tap);

    // No block is played with old steps on the new grid.
    const Quillon::ScopedTapHold hold (taps);
    BoundParameter (taps, Quillon::grid, [] {}).setValueWithGesture ((float) division);

    for (int tap = 0; tap < Quillon::numTaps; ++tap)
        TapTime (taps, tap).set (seconds[(size_t) tap]);
}

//==============================================================================
void MultiTapAudioProcessorEditor::resized()
{
    CorvaneAudioProcessorEditor::resized();
    clearLines();

    constexpr auto margin = 5, columnWidth = 85, settingsHeight = 50;

    // Each removeFrom call cuts a strip off the area, so the order decides what spans what: the
    // meters get the full height, the settings row the width between them, and the columns what is
    // left above it.
    auto area = getContentBounds().reduced (margin, 0);
    inputMeters.setBounds (area.removeFromLeft (inputMeters.getWidth()));
    outputMeters.setBounds (area.removeFromRight (outputMeters.getWidth()));
    area.reduce (margin, 0);

    addLine (area.withWidth (1));
    addLine (area.withX (area.getRight()).withWidth (1));

    const auto bottom = area.removeFromBottom (settingsHeight);
    addLine (bottom.withHeight (1));

    if (settings != nullptr)
        settings->setBounds (bottom);

    // The right column has five rows. The left one has two, and the swing slider gets the
    // remaining height.
    const auto rowHeight = area.getHeight() / 5;
    const auto layoutRow = [&] (int parameter, juce::Rectangle<int>& column)
    {
        const auto isBox = parameter == Quillon::grid || parameter == Quillon::feedbackTap;
        layoutControl (parameter, column.removeFromTop (rowHeight), isBox ? 30 : 60);
    };

    auto left = area.removeFromLeft (columnWidth), right = area.removeFromRight (columnWidth);
    addLine (area.withWidth (1));
    addLine (area.withX (right.getX()).withWidth (1));

    for (auto parameter : { Quillon::sync, Quillon::grid })
    {
        layoutRow (parameter, left);
        // The row above has been cut off already, so the top of what remains is the row's lower
        // edge.
        addFaintLine (left.withHeight (1));
    }

    auto* swing = getControlForParameter (Quillon::swing);
    getLabelForControl (swing)->setBounds (left.removeFromTop (20));
    getReadoutForControl (swing)->setBounds (left.removeFromBottom (20));
    swing->setBounds (left.reduced (5));

    for (auto parameter : { Quillon::feedbackEnable, Quillon::feedbackTap, Quillon::feedbackLevel, Quillon::dryDb,
                            Quillon::wetDb })
    {
        layoutRow (parameter, right);

        if (parameter != Quillon::wetDb)
            addFaintLine (right.withHeight (1));
    }

    selector.setBounds (area.reduced (8));
    thumbnail.setBounds (selector.getBounds());
}

// Defined here so that the processor's source does without the editor's headers. The caller owns
// the new editor.
juce::AudioProcessorEditor* MultiTapAudioProcessor::createEditor()
{
    return new MultiTapAudioProcessorEditor (*this);
}

} // namespace corvane
