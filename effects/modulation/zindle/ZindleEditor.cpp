#include "ZindleProcessor.h"

namespace corvane
{

juce::AudioProcessorEditor* BitCrusherAudioProcessor::createEditor()
{
    return new juce::GenericAudioProcessorEditor (*this);
}

} // namespace corvane
