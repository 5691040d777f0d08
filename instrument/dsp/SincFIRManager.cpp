/*
 * Builds one shared set of kernels, with a table that leads from whole ratios to kernel indices.
 */
#include "SincFIRManager.h"

namespace fennik
{

SincFIRManager::SincFIRManager (int order)
{
    // One linear kernel and two for each of order - 1 octaves: 19 for an order of 10.
    kernels.reserve (2 * (std::size_t) order - 1);
    kernels.emplace_back().makeLinear (1.0f);
    table.push_back (0);

    // Fills only the entries still missing below endOfRatios: 1 and 2 get ratio 2, 3 gets 3, 4 and
    // 5 get 4, 6 and 7 get 6.
    const auto add = [this] (float ratio, int endOfRatios)
    {
        kernels.emplace_back().makeSinc (ratio, 1.0f);
        table.resize ((std::size_t) endOfRatios, (unsigned char) (kernels.size() - 1));
    };

    for (int octave = 2; octave < 1 << order; octave *= 2)
    {
        add ((float) octave, octave * 3 / 2);
        add (1.5f * (float) octave, octave * 2);
    }

    wideKernels.reserve (numWideKernels);

    for (int i = 1; i <= numWideKernels; ++i)
        wideKernels.emplace_back (1.0f + (float) i / (float) numWideKernels);
}

const SincFIRManager& SincFIRManager::getShared()
{
    static const SincFIRManager shared (10);
    return shared;
}

} // namespace fennik
