#include "TollenProcessor.h"

namespace corvane
{

juce::AudioProcessorEditor* DuckerAudioProcessor::createEditor()
{
    return new juce::GenericAudioProcessorEditor (*this);
}

} // namespace corvane
