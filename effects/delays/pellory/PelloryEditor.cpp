#include "PelloryProcessor.h"

namespace corvane
{

juce::AudioProcessorEditor* StereoDelayAudioProcessor::createEditor()
{
    return new juce::GenericAudioProcessorEditor (*this);
}

} // namespace corvane
