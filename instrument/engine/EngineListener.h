#pragma once

#include "instrument/model/GlobalParameterId.h"

#include <cstddef>

namespace fennik
{

/** What the engine tells its owner. */
class EngineListener
{
public:
    virtual ~EngineListener() = default;

    /** The samples behind a meter, for displays that draw them. Called on the audio thread at the end of every block. */
    virtual void scopeDataArrived (GlobalParameterId, const float* samples, std::size_t numSamples) {}
};

} // namespace fennik
