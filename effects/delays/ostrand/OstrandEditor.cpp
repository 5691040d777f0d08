#include "OstrandProcessor.h"

namespace corvane
{

juce::AudioProcessorEditor* TapeDelayAudioProcessor::createEditor()
{
    return new juce::GenericAudioProcessorEditor (*this);
}

} // namespace corvane
