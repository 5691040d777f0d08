#include "SorrithProcessor.h"

namespace corvane
{

juce::AudioProcessorEditor* AutoFilterAudioProcessor::createEditor()
{
    return new juce::GenericAudioProcessorEditor (*this);
}

} // namespace corvane
