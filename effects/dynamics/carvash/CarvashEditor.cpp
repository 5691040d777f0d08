#include "CarvashProcessor.h"

namespace corvane
{

juce::AudioProcessorEditor* LimiterAudioProcessor::createEditor()
{
    return new juce::GenericAudioProcessorEditor (*this);
}

} // namespace corvane
