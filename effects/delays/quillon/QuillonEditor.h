/*
 * Declares the plugin window, which shows the processor's parameters and a row of settings for the
 * tap that is selected in the shared view.
 */
#pragma once

#include "TapSelectorFrame.h"
#include "TapSettingsRow.h"
#include "effects/delays/common/OutputThumbnail.h"
#include "effects/editor/CorvaneAudioProcessorEditor.h"
#include "effects/editor/LevelMeters.h"

namespace corvane
{

class MultiTapAudioProcessorEditor : public CorvaneAudioProcessorEditor
{
public:
    explicit MultiTapAudioProcessorEditor (MultiTapAudioProcessor&);

private:
    void resized() override;
    void lookAndFeelChanged() override;

    void addTimeControls();
    void addMixControls();
    void showView();
    void showSync();

    // Both leave the taps where they are, or as near as the grid allows.
    void switchSync();
    void chooseDivision (int);

    MultiTapAudioProcessor& taps;
    // Must stay above the selector, whose constructor takes it: members are built in the order of
    // their declaration.
    SharedTapView view;
    LevelMeters inputMeters, outputMeters;
    OutputThumbnail thumbnail;
    TapSelectorFrame selector;
    std::unique_ptr<TapSettingsRow> settings;
    // The tap that the row was built for; -1 makes the first showView build one.
    int tapOfSettings = -1;
    BoundParameter sync;
};

} // namespace corvane
