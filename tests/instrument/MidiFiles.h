/*
 * Turns notes into the bytes of a MIDI file: each note becomes two messages, which a multimap
 * sorts by tick, with false (an end) before true (a beginning), and which are then written with
 * the wait since the message before.
 */
#pragma once

#include "tests/instrument/SampleFiles.h"

#include <map>
#include <utility>

namespace files
{

/** In quarter notes. */
struct MidiNote
{
    double start, length;
    int note, velocity;
};

/** A MIDI file with one track of 96 ticks to a quarter note. Notes that end come before those that begin. */
inline std::string makeMidiFile (const std::vector<MidiNote>& notes)
{
    constexpr int ticksPerBeat = 96;
    std::multimap<std::pair<int, bool>, std::string> events;

    for (const auto& note : notes)
    {
        const auto tick = [] (double beat) { return (int) std::lround (beat * ticksPerBeat); };
        events.insert ({ { tick (note.start), true }, { '\x90', (char) note.note, (char) note.velocity } });
        events.insert ({ { tick (note.start + note.length), false }, { '\x80', (char) note.note, 0 } });
    }

    Bytes track (true);
    int now = 0;

    for (const auto& [time, message] : events)
    {
        const int wait = time.first - std::exchange (now, time.first);

        // Seven bits to a byte, highest first, with the top bit set on all but the last: a wait of
        // 200 ticks becomes 81 48.
        for (int shift = 21; shift > 0; shift -= 7)
            if (wait >> shift != 0)
                track.number ((std::uint64_t) (0x80 | (wait >> shift & 0x7f)), 1);

        track.number ((std::uint64_t) (wait & 0x7f), 1).text (message);
    }

    // The length is given because the text starts with a zero, the wait before the end of the
    // track.
    track.text (std::string ("\0\xff\x2f\0", 4));
    return Bytes (true).text ("MThd").number (6, 4).number (0, 2).number (1, 2).number (ticksPerBeat, 2)
        .text ("MTrk").number (track.data.size(), 4).text (track.data).data;
}

} // namespace files
