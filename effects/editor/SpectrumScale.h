#pragma once

#include <cmath>

namespace corvane
{

/** What an analyser or its grid shows: frequencies on a logarithmic axis, levels in decibels. */
struct SpectrumScale
{
    float minFrequency = 20.0f, maxFrequency = 20000.0f;
    float minDb = -58.0f, maxDb = 3.5f;

    /** 0 at the left edge, 1 at the right. */
    float getX (float frequency) const noexcept
    {
        return std::log (frequency / minFrequency) / std::log (maxFrequency / minFrequency);
    }

    /** The other way round. */
    float getFrequency (float x) const noexcept     { return minFrequency * std::pow (maxFrequency / minFrequency, x); }

    /** 0 at the top edge, 1 at the bottom. */
    float getY (float db) const noexcept     { return (maxDb - db) / (maxDb - minDb); }

    bool operator== (const SpectrumScale& other) const noexcept
    {
        return minFrequency == other.minFrequency && maxFrequency == other.maxFrequency
            && minDb == other.minDb && maxDb == other.maxDb;
    }
};

} // namespace corvane
