#include "PavonneProcessor.h"

namespace corvane
{

juce::AudioProcessorEditor* PhaserAudioProcessor::createEditor()
{
    return new juce::GenericAudioProcessorEditor (*this);
}

} // namespace corvane
