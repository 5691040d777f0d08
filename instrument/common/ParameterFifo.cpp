/*
 * Runs a ring of places in which each place's turn tells whether it is free to write or ready to
 * read. push and take claim a position by advancing their counter, then touch the entry, then
 * store the next turn with release, which the other side's acquire load pairs with. Place 0 goes
 * through turns 0 (free), 1 (filled) and 32768 (free for the next round).
 */
#include "instrument/common/ParameterFifo.h"

namespace fennik
{

ParameterFifo::ParameterFifo() : places (new Place[numPlaces])
{
    for (uint32_t i = 0; i < numPlaces; ++i)
        places[i].turn.store (i, std::memory_order_relaxed);
}

void ParameterFifo::push (ParameterFifoEntry entry) noexcept
{
    uint32_t position = writePosition.load (std::memory_order_relaxed);

    for (;;)
    {
        if ((int32_t) (position - readPosition.load (std::memory_order_relaxed)) >= capacity)
        {
            ParameterFifoEntry oldest;
            take (oldest);
        }

        Place& place = placeAt (position);
        // The signed difference stays right when the counters wrap past 2^32, which is a multiple
        // of numPlaces.
        const auto turnsAhead = (int32_t) (place.turn.load (std::memory_order_acquire) - position);

        if (turnsAhead == 0)
        {
            if (writePosition.compare_exchange_weak (position, position + 1, std::memory_order_relaxed))
            {
                place.entry = entry;
                place.turn.store (position + 1, std::memory_order_release);
                return;
            }
        }
        else if (turnsAhead < 0)
        {
            // A whole round ago somebody began to use this place and has not finished: rather lose a value than wait.
            return;
        }
        else
        {
            position = writePosition.load (std::memory_order_relaxed);
        }
    }
}

bool ParameterFifo::take (ParameterFifoEntry& entry) noexcept
{
    uint32_t position = readPosition.load (std::memory_order_relaxed);

    for (;;)
    {
        Place& place = placeAt (position);
        const auto turnsAhead = (int32_t) (place.turn.load (std::memory_order_acquire) - (position + 1));

        // Also the answer while a writer has claimed this position but not finished: later entries
        // wait behind it, which keeps the order.
        if (turnsAhead < 0)
            return false;

        if (turnsAhead > 0)
        {
            position = readPosition.load (std::memory_order_relaxed);
        }
        else if (readPosition.compare_exchange_weak (position, position + 1, std::memory_order_relaxed))
        {
            entry = place.entry;
            place.turn.store (position + numPlaces, std::memory_order_release);
            return true;
        }
    }
}

} // namespace fennik
