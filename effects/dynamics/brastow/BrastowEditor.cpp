#include "BrastowProcessor.h"

namespace corvane
{

juce::AudioProcessorEditor* BusCompressorAudioProcessor::createEditor()
{
    return new juce::GenericAudioProcessorEditor (*this);
}

} // namespace corvane
