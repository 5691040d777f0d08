/*
 * Sets up the shared sweep editor for the phaser by naming the parameters it is to work with, and
 * lets the processor create that editor.
 */
#include "PavonneEditor.h"

namespace corvane
{

using Effect = PhaserAudioProcessor;

PhaserAudioProcessorEditor::PhaserAudioProcessorEditor (PhaserAudioProcessor& p)
    : SweepEffectEditor (p, { Effect::sync, Effect::division, Effect::rate },
                         { { Effect::stages, Effect::floor, Effect::ceiling }, { Effect::sync, Effect::rate },
                           { Effect::feedback }, { Effect::wet, Effect::dry } }, 892)
{
}

// The caller takes ownership of the editor.
juce::AudioProcessorEditor* PhaserAudioProcessor::createEditor()
{
    return new PhaserAudioProcessorEditor (*this);
}

} // namespace corvane
