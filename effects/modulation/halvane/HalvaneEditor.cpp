#include "HalvaneProcessor.h"

namespace corvane
{

juce::AudioProcessorEditor* ReverbAudioProcessor::createEditor()
{
    return new juce::GenericAudioProcessorEditor (*this);
}

} // namespace corvane
