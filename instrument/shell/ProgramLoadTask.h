#pragma once

#include "instrument/model/InstrumentDocument.h"
#include "instrument/samples/MultiSampleManager.h"
#include "platform/threads/Worker.h"

#include <functional>

namespace fennik
{

/** A file that the user has chosen, read with all its samples. */
struct LoadedProgram
{
    // At most one of these is there.
    juce::ReferenceCountedObjectPtr<InstrumentDocument> instrument;
    BaseDocument::Ptr soundOrBus;
    bool isSample = false;

    /** For a file of a kind that the instrument knows. */
    bool isUnreadable = false, isTooLarge = false;

    /** The engine finds them in memory as long as they are held. */
    std::vector<std::unique_ptr<MultiSample>> samples;
};

/** Reads one file on a thread of its own, and hands it over on the message thread. */
class ProgramLoadTask : private juce::AsyncUpdater
{
public:
    using Receiver = std::function<void (const LoadedProgram&)>;

    /** The receiver may delete the task. */
    ProgramLoadTask (const juce::File&, Receiver);

    /** Gives up what is under way. */
    ~ProgramLoadTask() override;

private:
    void handleAsyncUpdate() override;

    const Receiver receiver;
    LoadedProgram program; ///< from the worker
    std::unique_ptr<corvane::Worker> worker;
};

} // namespace fennik
