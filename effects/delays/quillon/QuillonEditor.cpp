#include "QuillonProcessor.h"

namespace corvane
{

juce::AudioProcessorEditor* MultiTapAudioProcessor::createEditor()
{
    return new juce::GenericAudioProcessorEditor (*this);
}

} // namespace corvane
