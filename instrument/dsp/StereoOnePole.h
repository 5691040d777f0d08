#pragma once

#include "Stereo.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

/** A first-order low-pass or high-pass for two channels. Cutoffs are parts of the sample rate, up to 0.5. */
class StereoOnePole
{
public:
    /** At 0, it would hold its last value for ever: it stops at a hundred-thousandth. */
    void setLowPass (float cutoff) noexcept { setHighPass (std::max (cutoff, 1e-5f)); }

    /** At 0, it lets everything through to the last bit. */
    void setHighPass (float cutoff) noexcept { targetRate = 1.0f - std::exp (-6.2831853f * std::clamp (cutoff, 0.0f, 0.5f)); }

    /** Comes nearer to the cutoff by this part of the way; without it, nothing changes. */
    void glide (float part) noexcept { rate += part * (targetRate - rate); }

    void reset() noexcept { low = Stereo {}; }

    Stereo lowPass (Stereo x) noexcept { return low = (1.0f - rate) * low + rate * x; }

    Stereo highPass (Stereo x) noexcept
    {
        const auto high = x - low;
        lowPass (x);
        return (1.0f - 0.5f * rate) * high;
    }

private:
    Stereo low {};
    float rate = 0.0f, targetRate = 0.0f;
};

} // namespace fennik
