#pragma once

#include "tests/host/Plugin.h"

/** Gives any plug-in something to do: noise to an effect, a chord that ends in time to an instrument. */
inline host::Channels makeSound (host::Plugin& plugin, int length, const std::vector<int>& blockSizes = { 512 }, unsigned seed = 1)
{
    if (plugin.isInstrument())
        for (const auto note : { 36, 60, 64, 67, 71 })
            plugin.queueNote (length / 8, length / 2, note + (int) (seed % 12));

    return plugin.process (length, host::onChannels (plugin.record().numInputs, host::noise (0.7f, length, seed)), blockSizes);
}
