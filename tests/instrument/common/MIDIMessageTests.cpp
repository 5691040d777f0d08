#include "instrument/common/JuceMIDIBuffer.h"
#include "instrument/common/MIDIBufferImplementation.h"

#include <gtest/gtest.h>

namespace fennik
{

TEST (MIDIMessage, NotesFromTheHostHaveNoPitchOffset)
{
    for (auto [status, fourthByte] : { std::pair (0x90, 64), { 0x8f, 64 }, { 0xb0, 0 }, { 0xe0, 0 } })
    {
        MIDIMessage message;
        message.setShortMessage (2, status, 60, 100, 7.5);
        const MIDIMessage copy (message);

        EXPECT_EQ (copy.getSize(), 3) << status;
        EXPECT_EQ (copy.getByte (3), fourthByte) << status;
        EXPECT_EQ (copy.port, 2);
        EXPECT_EQ (copy.time, 7.5);
    }
}

TEST (MIDIMessage, CopiesKeepTheSerialAndTheirOwnBytes)
{
    const uint8_t bytes[] = { 0xf0, 1, 2, 3, 4, 0xf7 };
    MIDIMessage first, second, copy;
    EXPECT_EQ (second.getSerial(), first.getSerial() + 1);

    first.setData (1, bytes, 6, 3.0);
    copy = first;
    first.clear();

    EXPECT_EQ (copy.getSerial(), first.getSerial());
    ASSERT_EQ (copy.getSize(), 6);
    EXPECT_TRUE (std::equal (bytes, bytes + 6, copy.getData()));
    EXPECT_EQ (first.getSize(), 0);
}

TEST (MIDIMessage, RecordsHoldTheMessageBigEndian)
{
    const MIDIMessage message (0x01020304, 0x90, 60, 100, 70, 1.0);
    uint8_t record[28] = {};
    EXPECT_EQ (message.writeTo (record, 27), 0);
    EXPECT_EQ (record[0], 0);
    ASSERT_EQ (message.writeTo (record, 28), 28);

    const uint8_t afterSerial[] = { 1, 2, 3, 4, 0x3f, 0xf0, 0, 0, 0, 0, 0, 0, 70, 100, 60, 0x90 };
    EXPECT_EQ (std::memcmp (record, "MM04", 4), 0);
    EXPECT_TRUE (std::equal (std::begin (afterSerial), std::end (afterSerial), record + 12));

    MIDIMessage read;
    EXPECT_EQ (read.readFrom (record, 27), 0);
    EXPECT_EQ (read.readFrom (record, 28), 28);
    EXPECT_EQ (read.getSerial(), message.getSerial());
    EXPECT_EQ (read.port, message.port);
    EXPECT_EQ (read.time, 1.0);
    EXPECT_EQ (read.getByte (3), 70);

    record[3] = '5';
    EXPECT_EQ (read.readFrom (record, 28), 0);
    EXPECT_EQ (read.getSize(), 4);
}

TEST (MIDIMessage, ARecordsStatusDecidesTheSize)
{
    const std::pair<int, int> sizes[] = { { 0x7f, 0 }, { 0x80, 3 }, { 0x9f, 4 }, { 0xa0, 3 }, { 0xc5, 2 },
                                          { 0xd0, 2 }, { 0xe0, 3 }, { 0xf0, 0 }, { 0xf1, 0 }, { 0xf2, 3 },
                                          { 0xf3, 2 }, { 0xf8, 1 }, { 0xf9, 0 }, { 0xff, 0 } };
    for (auto [status, size] : sizes)
    {
        uint8_t record[28];
        MIDIMessage (0, status, 0, 0, 0, 0.0).writeTo (record, 28);
        MIDIMessage read;
        read.readFrom (record, 28);
        EXPECT_EQ (read.getSize(), size) << status;
    }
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
