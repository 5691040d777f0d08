#include "TessalyProcessor.h"

namespace corvane
{

juce::AudioProcessorEditor* EqualiserAudioProcessor::createEditor()
{
    return new juce::GenericAudioProcessorEditor (*this);
}

} // namespace corvane
