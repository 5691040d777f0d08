#pragma once

#include "instrument/common/MIDIBuffer.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace fennik
{

/** Reads a host's block of MIDI where it lies, once from front to back. Events are on port 0, their times in samples.

    Longer messages than a MIDIMessage holds (system exclusive) are passed over.
*/
class JuceMIDIBuffer : public MIDIBuffer
{
public:
    /** The host's buffer must outlive this object and stay as it is. */
    explicit JuceMIDIBuffer (const juce::MidiBuffer&);

    int64_t getNumEvents() const noexcept override { return buffer.getNumEvents(); }
    bool getCurrentEvent (MIDIMessage& event) const override;
    bool moveToNext() override;

private:
    const juce::MidiBuffer& buffer;
    juce::MidiBufferIterator next;
    MIDIMessage currentEvent;
};

} // namespace fennik
