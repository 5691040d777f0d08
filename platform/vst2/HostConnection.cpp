/*
 * Answers the vendor-specific calls that the entry point makes, and writes the program count
 * straight into the host's record once the connect call has handed over where it lies.
 */
#include "HostConnection.h"

namespace corvane
{

void HostConnection::programsChanged()
{
    if (numProgramsOfHost == nullptr)
        return;

    *numProgramsOfHost = processor.getNumPrograms();
    // The count is written first, so a host that reads it on this notice finds the new one.
    processor.updateHostDisplay (juce::AudioProcessorListener::ChangeDetails().withProgramChanged (true));
}

juce::pointer_sized_int HostConnection::handleVstManufacturerSpecific (juce::int32 index, juce::pointer_sized_int value, void* data, float option)
{
    if (index == valueTextIndex && data != nullptr && juce::isPositiveAndBelow (value, processor.getParameters().size()))
    {
        // The 64 bytes include the closing zero, which leaves at most 63 for the text.
        constexpr int answered = 0xbeef, largestText = 64;
        processor.getParameters()[(int) value]->getText (option, 0).copyToUTF8 (static_cast<char*> (data), largestText);
        return answered;
    }

    if (index == numOutputsIndex)
        return processor.getTotalNumOutputChannels();

    if (index == editorIndex)
        return reinterpret_cast<juce::pointer_sized_int> (processor.getActiveEditor());

    if (index != connectIndex || value != connectValue)
        return 0;

    numProgramsOfHost = static_cast<juce::int32*> (data);
    return 1;
}

} // namespace corvane
