#pragma once

#include "instrument/model/InstrumentDocument.h"
#include "instrument/model/ParameterIndices.h"
#include "tests/host/Plugin.h"

namespace fennik
{

/** Fennik in a host, with an instrument whose sounds a test sets up. */
class PlayedInstrument
{
public:
    BaseDocument& sound (int part = 0) { return *document->findChild (DocumentType::sound, part); }

    /** Lets the plug-in play the document from now on. */
    void load()
    {
        juce::MemoryBlock state;
        document->getStateInformation (state);
        plugin.setChunk ({ state.begin(), state.end() });
    }

    juce::ReferenceCountedObjectPtr<InstrumentDocument> document { new FennikInstrumentDocument };
    host::Plugin plugin { "Fennik" };
};

} // namespace fennik
