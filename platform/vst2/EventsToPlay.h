#pragma once

#include "CallsToHost.h"

#include <algorithm>
#include <cstddef>
#include <memory>

namespace corvane
{

/** The notes and controllers that wait for the next block. Most hosts bring them on the audio thread, some on another one beside it, and
    neither waits, whatever the host does with the effect at the same time: JUCE empties its own list when the effect is switched on.
*/
class EventsToPlay
{
public:
    /** For one block: a controller for each of 4096 samples, and as many ends of notes. */
    static constexpr std::size_t most = 2 * 4096;

    /** An effect that gets none has no need of memory for them. */
    explicit EventsToPlay (bool areWanted) : events (areWanted ? new Vst2::VstMidiEvent[most] : nullptr) {}

    /** System-exclusive messages, to which no plug-in of ours listens, don't get in: JUCE loses its way with one of nearly 64 KB. */
    void add (const Vst2::VstEvents& added) noexcept
    {
        const auto* const* all = static_cast<Vst2::VstEvent* const*> (added.events);

        for (int i = 0; i < added.numEvents && events != nullptr; ++i)
            if (all[i] != nullptr && all[i]->type == Vst2::kVstMidiType)
                add (reinterpret_cast<const Vst2::VstMidiEvent&> (*all[i]));
    }

    /** When a block has gone by without them. They keep their order. */
    void becomeLate() noexcept { numLate = numAdded; }

    template <typename Player>
    void moveTo (Player&& play)
    {
        const auto end = numAdded.load();

        for (auto number = getFirst(); number < end; ++number)
        {
            auto& event = events[number % most];

            if (number < numLate)
                event.deltaFrames = 0;

            play (event);
        }

        numPlayed = end;
    }

    /** While no block is let in: those that are there now will not be played. */
    void forget() noexcept { numForgotten = numAdded.load(); }

private:
    std::size_t getFirst() const noexcept { return std::max (numPlayed.load(), numForgotten.load()); }

    /** Nothing can be allocated here. What ends a note, or lets go of a pedal, always finds room. */
    void add (const Vst2::VstMidiEvent& event) noexcept
    {
        const auto isEnd = (event.midiData[0] & 0xf0) == 0x80 || event.midiData[2] == 0;

        if (numAdded - getFirst() < (isEnd ? most : most / 2))
        {
            events[numAdded % most] = event;
            ++numAdded;
        }
    }

    const std::unique_ptr<Vst2::VstMidiEvent[]> events; ///< each at the place that its number leads to, over and over
    std::atomic<std::size_t> numAdded { 0 }, numPlayed { 0 }, numForgotten { 0 };
    std::size_t numLate = 0;
};

} // namespace corvane
