#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <vector>

namespace fennik
{

/** The plain values of a sound's parameters, which all of its voices read, and an account of what changed when.

    Nobody sends a change to sixty voices. Each voice keeps the moment up to which it knows the values, and catches up at the
    start of its next step. Written on the audio thread between two renderings, read by any thread that renders.
*/
class ParameterValues
{
public:
    explicit ParameterValues (std::size_t number) : values (number), birth (nextBirth.fetch_add (1) << 40), now (birth) {}

    std::size_t size() const noexcept                          { return values.size(); }
    float operator[] (std::size_t index) const noexcept        { return values[index]; }

    void set (std::size_t index, float value) noexcept
    {
        values[index] = value;
        journal[++now % journal.size()] = (std::uint16_t) index;
    }

    /** Writes a value that only displays read. */
    void show (std::size_t index, float value) noexcept        { values[index] = value; }

    /** A point in the history of one set of values: no two sets share any. 0 is before all of them. */
    using Moment = std::uint64_t;
    Moment getNow() const noexcept                             { return now; }

    /** Calls changed (index) for every parameter set after this moment, in that order. False, without any call, when too much
        has happened since, or when the moment belongs to other values: then everything may have changed. */
    template <typename Callback>
    bool forEachChangeSince (Moment moment, Callback&& changed) const
    {
        if (moment < birth || moment > now || now - moment > journal.size())
            return false;

        while (moment < now)
            changed ((std::size_t) journal[++moment % journal.size()]);

        return true;
    }

private:
    static inline std::atomic<Moment> nextBirth { 1 };

    std::vector<float> values;
    std::array<std::uint16_t, 256> journal {};
    const Moment birth;
    Moment now;
};

} // namespace fennik
