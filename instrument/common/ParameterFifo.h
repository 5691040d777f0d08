#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

namespace fennik
{

struct ParameterFifoEntry
{
    int32_t id = 0;
    float value = 0.0f; /**< Normalised: 0 to 1. */
};

/** Carries parameter changes between threads, in the order in which they were pushed. Any thread may push, any may take, and
    none ever waits or allocates. Holds the newest 32767 entries: a full queue loses its oldest. */
class ParameterFifo
{
public:
    static constexpr int capacity = 32767;

    ParameterFifo();

    void push (ParameterFifoEntry) noexcept;

    /** Answers false when nothing is there. */
    bool take (ParameterFifoEntry&) noexcept;

private:
    static constexpr uint32_t numPlaces = capacity + 1;

    /** The turn counts who may use the place next: the writer of position p when it equals p, its reader when it is p + 1. */
    struct Place
    {
        std::atomic<uint32_t> turn;
        ParameterFifoEntry entry;
    };

    Place& placeAt (uint32_t position) const noexcept { return places[position % numPlaces]; }

    const std::unique_ptr<Place[]> places;
    std::atomic<uint32_t> writePosition { 0 };
    std::atomic<uint32_t> readPosition { 0 };
};

} // namespace fennik
