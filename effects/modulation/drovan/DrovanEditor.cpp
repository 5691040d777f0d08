#include "DrovanProcessor.h"

namespace corvane
{

juce::AudioProcessorEditor* FlangerAudioProcessor::createEditor()
{
    return new juce::GenericAudioProcessorEditor (*this);
}

} // namespace corvane
