#include "OrlecProcessor.h"

namespace corvane
{

juce::AudioProcessorEditor* GateExpanderAudioProcessor::createEditor()
{
    return new juce::GenericAudioProcessorEditor (*this);
}

} // namespace corvane
