/*
 * Declares the editor that joins level meters, two plots of the reverb's response and what
 * supplies them.
 */
#pragma once

#include "ReverbFreqResponseComponent.h"
#include "ReverbResponseComponent.h"
#include "ReverbSampleWave.h"
#include "effects/editor/CorvaneAudioProcessorEditor.h"
#include "effects/editor/LevelMeters.h"

namespace corvane
{

class ReverbAudioProcessorEditor : public CorvaneAudioProcessorEditor
{
public:
    explicit ReverbAudioProcessorEditor (ReverbAudioProcessor&);

private:
    void resized() override;

    LevelMeters inputMeters, outputMeters;
    ReverbFreqResponseComponent waterfall;
    ReverbResponseComponent tail;
    // Declared last, so that it is destroyed first: its callback uses both plots.
    const ReverbSampleWave wave;
};

} // namespace corvane
