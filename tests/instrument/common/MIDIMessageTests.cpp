#include "instrument/common/JuceMIDIBuffer.h"
#include "instrument/common/MIDIBufferImplementation.h"

#include <gtest/gtest.h>

namespace fennik
{

TEST (MIDIMessage, NotesFromTheHostHaveNoPitchOffset)
{
    for (auto [status, fourthByte] : { std::pair (0x90, 64), { 0x8f, 64 }, { 0xb0, 0 }, { 0xe0, 0 } })
    {
        const uint8_t bytes[] = { (uint8_t) status, 60, 100 };
        const MIDIMessage message (bytes, 3, 7.5);
        EXPECT_EQ (message.getSize(), 3) << status;
        EXPECT_EQ (message.getByte (2), 100) << status;
        EXPECT_EQ (message.getByte (3), fourthByte) << status;
    }
}

TEST (MIDIMessage, NoHostSendsNotesThatDontExist)
{
    const uint8_t bytes[] = { 0x90, 0xbc, 0xff };
    const MIDIMessage message (bytes, 3, 0.0);
    EXPECT_EQ (message.getByte (0), 0x90);
    EXPECT_EQ (message.getByte (1), 0x3c);
    EXPECT_EQ (message.getByte (2), 0x7f);
}

TEST (MIDIBufferImplementation, KeepsEventsInTheOrderOfTheirTimes)
{
    MIDIBufferImplementation buffer;
    MIDIMessage event;
    EXPECT_FALSE (buffer.addEvent (event));

    buffer.setCapacity (4);
    int number = 0;
    for (double time : { 5.0, 3.0, 5.0, 3.0 })
        EXPECT_TRUE (buffer.addEvent (MIDIMessage (0, 0x90, ++number, 0, 0, time)));
    EXPECT_FALSE (buffer.addEvent (event));

    for (int expected : { 2, 4, 1, 3 })
    {
        ASSERT_TRUE (buffer.getCurrentEvent (event));
        EXPECT_EQ (event.getByte (1), expected);
        buffer.moveToNext();
    }
    EXPECT_FALSE (buffer.getCurrentEvent (event));

    buffer.rewind();
    EXPECT_TRUE (buffer.getCurrentEvent (event));
    buffer.setCapacity (1);
    EXPECT_EQ (buffer.getNumEvents(), 1);
}

TEST (JuceMIDIBuffer, ReadsTheHostsEventsAndPassesOverLongOnes)
{
    juce::MidiBuffer host;
    const uint8_t systemExclusive[] = { 0xf0, 1, 2, 3, 4, 0xf7 };
    host.addEvent (juce::MidiMessage::noteOn (1, 60, (juce::uint8) 100), 0);
    host.addEvent (systemExclusive, 6, 5);
    host.addEvent (juce::MidiMessage::noteOff (1, 60), 10);

    JuceMIDIBuffer buffer (host);
    MIDIMessage event;
    ASSERT_TRUE (buffer.getCurrentEvent (event));
    EXPECT_EQ (event.time, 0.0);
    EXPECT_EQ (event.getByte (3), 64);
    ASSERT_TRUE (buffer.moveToNext());
    ASSERT_TRUE (buffer.getCurrentEvent (event));
    EXPECT_EQ (event.time, 10.0);
    EXPECT_EQ (event.getByte (0), 0x80);
    EXPECT_FALSE (buffer.moveToNext());
    EXPECT_FALSE (buffer.getCurrentEvent (event));
}

} // namespace fennik
