#include "VarnetProcessor.h"

namespace corvane
{

juce::AudioProcessorEditor* CrossoverAudioProcessor::createEditor()
{
    return new juce::GenericAudioProcessorEditor (*this);
}

} // namespace corvane
