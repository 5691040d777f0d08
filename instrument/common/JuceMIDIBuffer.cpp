/*
 * Keeps the iterator one event ahead of a copy in currentEvent, whose size of 0 marks the end.
 */
#include "instrument/common/JuceMIDIBuffer.h"

namespace fennik
{

JuceMIDIBuffer::JuceMIDIBuffer (const juce::MidiBuffer& bufferToRead) : buffer (bufferToRead), next (bufferToRead.begin())
{
    // Loads the first event, so that getCurrentEvent can answer before anybody calls moveToNext.
    moveToNext();
}

bool JuceMIDIBuffer::getCurrentEvent (MIDIMessage& event) const
{
    if (currentEvent.getSize() == 0)
        return false;

    event = currentEvent;
    return true;
}

bool JuceMIDIBuffer::moveToNext()
{
    while (next != buffer.end())
    {
        const juce::MidiMessageMetadata event = *next++;
        if (event.numBytes <= MIDIMessage::maxSize)
        {
            currentEvent = { event.data, event.numBytes, (double) event.samplePosition };
            return true;
        }
    }

    currentEvent = {};
    return false;
}

} // namespace fennik
