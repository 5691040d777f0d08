/*
 * Sets up the shared dynamics editor for the compressor: the graph gets threshold and ratio, four
 * controls share the left side and the make-up gain has the right.
 */
#include "BrastowEditor.h"

namespace corvane
{

using Effect = BusCompressorAudioProcessor;

BusCompressorAudioProcessorEditor::BusCompressorAudioProcessorEditor (BusCompressorAudioProcessor& p)
    : DynamicsEditor (p, p.dynamics, GainCurve::Mode::compressor, { Effect::threshold, Effect::ratio },
                      { { Effect::threshold, Effect::ratio, Effect::attack, Effect::release }, 560 },
                      { { Effect::makeupGain }, 146 })
{
    getControlForParameter (Effect::makeupGain)->getProperties().set ("fromCentre", true);
    // Comes last, because a new size calls resized(), which lays out the controls.
    setSize (1120, 206);
}

juce::AudioProcessorEditor* BusCompressorAudioProcessor::createEditor()
{
    return new BusCompressorAudioProcessorEditor (*this);
}

} // namespace corvane
