#pragma once

#include <algorithm>
#include <array>
#include <set>
#include <vector>

namespace fennik
{

/** Which of many things plays a key at a velocity. Things are numbers from 0; `nothing` stands where none plays. */
class KeyMap
{
public:
    static constexpr int nothing = -1;

    /** A thing plays from its lowest velocity up to the next thing's. A new one takes the place of all that start within its
        range; where one of these reached beyond the range, it goes on from there.
    */
    void add (int lowKey, int highKey, int lowVelocity, int highVelocity, int thing)
    {
        for (int key = std::max (0, lowKey); key <= std::min (highKey, 127); ++key)
        {
            auto& spans = keys[(size_t) key];
            clear (spans, lowVelocity, highVelocity);

            const auto place = std::find_if (spans.begin(), spans.end(), [&] (const Span& s) { return s.lowVelocity >= lowVelocity; });

            if (place == spans.end() || place->lowVelocity != lowVelocity)
                spans.insert (place, { lowVelocity, thing });
        }
    }

    int get (int key, int velocity) const noexcept
    {
        int thing = nothing;

        for (auto& span : keys[(size_t) key])
        {
            if (span.lowVelocity > velocity)
                break;

            thing = span.thing;
        }

        return thing;
    }

    /** All that can be heard, each once, from the lowest number up. */
    std::set<int> getThings() const
    {
        std::set<int> things;

        for (auto& spans : keys)
            for (auto& span : spans)
                things.insert (span.thing);

        return things;
    }

private:
    struct Span
    {
        int lowVelocity;
        int thing;
    };

    using Spans = std::vector<Span>; // in the order of their velocities

    static void clear (Spans& spans, int low, int high)
    {
        if (spans.empty() || spans.back().lowVelocity < low || spans.front().lowVelocity > high)
            return;

        const auto isWithin = [&] (const Span& s) { return s.lowVelocity >= low && s.lowVelocity <= high; };
        const auto coversAll = isWithin (spans.front()) && isWithin (spans.back());
        const auto first = std::find_if (spans.begin(), spans.end(), isWithin);
        const auto last = std::find_if_not (first, spans.end(), isWithin);

        if (first == last)
            return;

        const auto reachesBeyond = ! coversAll && high < 127 && (last == spans.end() || last->lowVelocity > high + 1);
        const Span remainder { high + 1, std::prev (last)->thing };
        const auto next = spans.erase (first, last);

        if (reachesBeyond)
            spans.insert (next, remainder);
    }

    std::array<Spans, 128> keys;
};

} // namespace fennik
