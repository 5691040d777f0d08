#pragma once

#include "SincFIR.h"
#include "WideSincFIR.h"

#include <algorithm>
#include <cstddef>
#include <vector>

namespace fennik
{

/** The kernels for reading samples at other speeds: in steps of 1.5 and 2, and in fine ones from 1 to 2. Once built, any thread may
    read them.
*/
class SincFIRManager
{
public:
    /** For ratios up to 2 to the power of the order. */
    explicit SincFIRManager (int order);

    /** The one that all instruments of the process share, of order 10. The first call builds it: not on the audio thread. */
    static const SincFIRManager& getShared();

    /** Straight lines for ratios below 1, and the last kernel for those beyond the table. */
    const SincFIR& getKernel (float ratio) const noexcept
    {
        const auto last = table.size() - 1;
        return kernels[table[ratio < (float) last ? (ratio > 0.0f ? (std::size_t) ratio : 0) : last]];
    }

    /** The 8 weights for a position between two samples, 0 to 1. */
    const float* getKernelRow (float ratio, float fraction) const noexcept
    {
        return getKernel (ratio).getRow ((int) (fraction * (float) SincFIR::numRows));
    }

    /** For speeds from 1 to 2. A glide passes so many that it doesn't show them. */
    const WideSincFIR& getWideKernel (float speed) const noexcept
    {
        const auto last = (float) (numWideKernels - 1);
        return wideKernels[(std::size_t) std::min (std::max (0.0f, (speed - 1.0f) * (float) numWideKernels), last)];
    }

private:
    static constexpr int numWideKernels = 64;

    std::vector<SincFIR> kernels;
    std::vector<WideSincFIR> wideKernels; ///< each for the highest speed that it serves
    std::vector<unsigned char> table; ///< the kernel's number for each whole ratio
};

} // namespace fennik
