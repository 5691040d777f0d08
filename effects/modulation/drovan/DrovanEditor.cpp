/*
 * Sets out the flanger's knobs in four groups, with lines beside the meters too.
 */
#include "DrovanEditor.h"

namespace corvane
{

using Effect = FlangerAudioProcessor;

FlangerAudioProcessorEditor::FlangerAudioProcessorEditor (FlangerAudioProcessor& p)
    : SweepEffectEditor (p, { Effect::sync, Effect::division, Effect::rate },
                         { { Effect::gain }, { Effect::delay, Effect::depth, Effect::sync, Effect::rate },
                           { Effect::feedback }, { Effect::wet, Effect::dry } }, 932, true)
{
    // The gain reaches from -20 to 20 dB, so 0 dB lies in the middle.
    getControlForParameter (Effect::gain)->getProperties().set ("fromCentre", true);
}

// The caller owns the editor.
juce::AudioProcessorEditor* FlangerAudioProcessor::createEditor()
{
    return new FlangerAudioProcessorEditor (*this);
}

} // namespace corvane
