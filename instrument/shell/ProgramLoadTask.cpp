/*
 * Reads a program file on a worker and hands the result to a receiver on the message thread.
 * ProgramLoader fills a LoadedProgram with a document and its samples, or with a single sample.
 * The task takes it over inside owner.tell and triggers an async update, from which
 * handleAsyncUpdate delivers it.
 */
#include "instrument/shell/ProgramLoadTask.h"

#include "instrument/model/LibraryLocation.h"
#include "instrument/model/SoundDocument.h"
#include "platform/files/PlainFile.h"

namespace fennik
{

static bool matches (const juce::File& file, const juce::String& wildcard)
{
    return juce::WildcardFileFilter (wildcard, {}, {}).isFileSuitable (file);
}

namespace
{

/** The worker's part */
class ProgramLoader
{
public:
    ProgramLoader (const juce::File& f, const corvane::Worker::Owner& o) : file (f), owner (o) {}

    LoadedProgram load()
    {
        // The ending decides, documents before samples, so a file that fits both patterns is read
        // as a document. A sample missing from a document doesn't make it unreadable: only the
        // document itself counts here.
        if (matches (file, getLocationWildcard ("public instruments") + ";" + getLocationWildcard ("public sounds")))
        {
            loadDocument();
            program.isUnreadable = program.instrument == nullptr && program.soundOrBus == nullptr;
        }
        else if (matches (file, samples->getWildcardForAllFormats() + ";" + getLocationWildcard ("public samples")))
        {
            program.isTooLarge = loadSample (file) == LoadError::tooLarge;
            program.isSample = ! program.samples.empty();
            program.isUnreadable = ! program.isSample;
        }

        // A member isn't moved from by itself on return. The loader is spent afterwards.
        return std::move (program);
    }

private:
    void loadDocument()
    {
        if (! corvane::isPlainFile (file))
            return;

        juce::FileInputStream stream (file);
        if (! stream.openedOk())
            return;

        const juce::ReferenceCountedObjectPtr<InstrumentDocument> instrument (new InstrumentDocument());

        // The same stream is tried twice: first as a whole instrument, then from the start again
        // as a sound or bus.
        if (instrument->readFromStream (stream))
        {
            program.instrument = instrument;

            for (int i = 0; i < instrument->getNumChildren(); ++i)
                loadSamplesOf (*instrument->getChild (i));
        }
        else if (stream.setPosition (0))
        {
            program.soundOrBus = instrument->createChildDocumentFromStream (instrument.get(), stream);
            if (program.soundOrBus == nullptr)
                return;

            // It leaves this tree when the tree goes.
            instrument->addChild (program.soundOrBus);
            loadSamplesOf (*program.soundOrBus);
        }
    }

    void loadSamplesOf (BaseDocument& sound)
    {
        if (sound.getTypeIndex() != DocumentType::sound)
            return;

        // Asked before each sample, so an abandoned load doesn't go on to the next.
        for (int source = 0; source < SoundDocument::numSampleSources; ++source)
            if (const juce::String path = sound.getStringValueNoUndo (SoundParameter::oscSamplePath (source)); path.isNotEmpty() && ! owner.isGone())
                loadSample (resolveLibraryPath (path));
    }

    LoadError loadSample (const juce::File& sample)
    {
        LoadError error = LoadError::none;

        if (auto loaded = samples->loadMultiSample (sample, error, silence, [this] (float) { return ! owner.isGone(); }))
            program.samples.push_back (std::move (loaded));

        return error;
    }

    const juce::File file;
    const corvane::Worker::Owner& owner;
    const juce::SharedResourcePointer<MultiSampleManager> samples;
    PackedSilence silence;
    LoadedProgram program;
};

} // namespace

ProgramLoadTask::ProgramLoadTask (const juce::File& file, Receiver r) : receiver (std::move (r))
{
    // The file is captured by value, as the worker runs on after the constructor has returned.
    worker = std::make_unique<corvane::Worker> ([this, file] (corvane::Worker::Owner& owner)
    {
        LoadedProgram loaded = ProgramLoader (file, owner).load();

        owner.tell ([&]
        {
            program = std::move (loaded);
            triggerAsyncUpdate();
        });
    });
}

ProgramLoadTask::~ProgramLoadTask()
{
    // The worker goes first: in the reverse order it could trigger another update after the
    // pending one was cancelled.
    worker = nullptr;
    cancelPendingUpdate();
}

//==============================================================================
void ProgramLoadTask::handleAsyncUpdate()
{
    // Whoever deletes the task from here keeps what it has loaded.
    const Receiver deliver = receiver;
    // A local result stays alive until the receiver returns, and its samples with it, even if the
    // task is deleted meanwhile.
    const LoadedProgram loaded = std::move (program);
    deliver (loaded);
}

} // namespace fennik
