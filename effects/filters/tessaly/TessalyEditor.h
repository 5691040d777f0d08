/*
 * The equaliser's window, which adds output meters, a solo entry in the band menu and
 * shape-dependent gain controls to the common filter editor.
 */
#pragma once

#include "EQMultipleFilterEditor.h"
#include "effects/filters/common/FilterAudioProcessorEditor.h"

namespace corvane
{

class EqualiserAudioProcessorEditor : public FilterAudioProcessorEditor
{
public:
    explicit EqualiserAudioProcessorEditor (EqualiserAudioProcessor&);

private:
    void layoutOutputMeters (juce::Rectangle<int>) override;
    void bandsChanged() override;
    void addMenuItems (juce::PopupMenu&, int band) override;

    LevelMeters outputMeters;
};

} // namespace corvane
