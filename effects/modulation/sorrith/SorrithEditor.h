/*
 * Declares the auto filter's editor, which adds level meters, three section labels and two
 * parameter bindings to the controls' base class.
 */
#pragma once

#include "SorrithProcessor.h"
#include "effects/editor/BoundParameter.h"
#include "effects/editor/CorvaneAudioProcessorEditor.h"
#include "effects/editor/LevelMeters.h"
#include "effects/editor/SectionLabel.h"

namespace corvane
{

class AutoFilterAudioProcessorEditor : public CorvaneAudioProcessorEditor
{
public:
    explicit AutoFilterAudioProcessorEditor (AutoFilterAudioProcessor&);

private:
    void resized() override;
    void showRate();
    void enablePulseWidth();

    LevelMeters inputMeters, outputMeters;
    SectionLabel lfoLabel { "LFO" }, filterLabel { "Filter" }, outputLabel { "Output" };
    // Declared last, so they are destroyed first: the meters and labels outlive the bindings.
    const BoundParameter wave, sync;
};

} // namespace corvane
