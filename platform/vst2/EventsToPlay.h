#pragma once

#include "CallsToHost.h"

#include <cstddef>
#include <vector>

namespace corvane
{

/** The notes and controllers that wait for the next block. The audio thread has them to itself, whatever the host does with the effect at the
    same time: JUCE empties its own list when the effect is switched on.
*/
class EventsToPlay
{
public:
    /** For one block: a controller for each of 4096 samples, and as many ends of notes. */
    static constexpr std::size_t most = 2 * 4096;

    /** An effect that gets none has no need of memory for them. */
    explicit EventsToPlay (bool areWanted) { events.reserve (areWanted ? most : 0); }

    /** System-exclusive messages, to which no plug-in of ours listens, don't get in: JUCE loses its way with one of nearly 64 KB. */
    void add (const Vst2::VstEvents& added) noexcept
    {
        const auto* const* all = static_cast<Vst2::VstEvent* const*> (added.events);
        removeForgotten();

        for (int i = 0; i < added.numEvents; ++i)
            if (all[i] != nullptr && all[i]->type == Vst2::kVstMidiType)
                add (reinterpret_cast<const Vst2::VstMidiEvent&> (*all[i]));
    }

    /** When a block has gone by without them. They keep their order. */
    void becomeLate() noexcept
    {
        removeForgotten();

        for (auto& event : events)
            event.deltaFrames = 0;
    }

    template <typename Player>
    void moveTo (Player&& play)
    {
        removeForgotten();

        for (auto& event : events)
            play (event);

        events.clear();
    }

    /** From any thread: those that are there now will not be played. */
    void forget() noexcept { areForgotten = true; }

private:
    void removeForgotten() noexcept
    {
        if (areForgotten.exchange (false))
            events.clear();
    }

    /** Nothing can be allocated here. What ends a note, or lets go of a pedal, always finds room. */
    void add (const Vst2::VstMidiEvent& event) noexcept
    {
        const auto isEnd = (event.midiData[0] & 0xf0) == 0x80 || event.midiData[2] == 0;

        if (events.size() < (isEnd ? events.capacity() : events.capacity() / 2))
            events.push_back (event);
    }

    std::vector<Vst2::VstMidiEvent> events;
    std::atomic<bool> areForgotten { false };
};

} // namespace corvane
