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

    /** An instrument is about to be built from its document, which should know by then what the engine has reported. Called on the
        thread that changed the document. */
    virtual void updateDocuments() {}

    /** Whether anybody sees what the engine shows. It spares itself the work otherwise. Asked on the audio thread. */
    virtual bool hasDisplays() const { return true; }

    /** The samples behind a meter, for displays that draw them. Called on the audio thread at the end of every block. */
    virtual void scopeDataArrived (GlobalParameterId, const float* samples, std::size_t numSamples) {}
};

} // namespace fennik
