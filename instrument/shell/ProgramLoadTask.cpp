#include "instrument/shell/ProgramLoadTask.h"

#include "instrument/model/LibraryLocation.h"
#include "instrument/model/SoundDocument.h"

namespace fennik
{

static bool matches (const juce::File& file, const juce::String& wildcard)
{
    return juce::WildcardFileFilter (wildcard, {}, {}).isFileSuitable (file);
}

ProgramLoadTask::ProgramLoadTask (const juce::File& f, Receiver r)
    : file (f), receiver (std::move (r)), worker ([this] { load(); })
{
}

ProgramLoadTask::~ProgramLoadTask()
{
    isCancelled = true;
    worker.join();
    cancelPendingUpdate();
}

//==============================================================================
void ProgramLoadTask::load()
{
    if (matches (file, getLocationWildcard ("public instruments") + ";" + getLocationWildcard ("public sounds")))
    {
        loadDocument();
        program.isUnreadable = program.instrument == nullptr && program.soundOrBus == nullptr;
    }
    else if (matches (file, juce::SharedResourcePointer<MultiSampleManager>()->getWildcardForAllFormats() + ";" + getLocationWildcard ("public samples")))
    {
        loadSample (file);
        program.isSample = ! program.samples.empty();
        program.isUnreadable = ! program.isSample;
    }

    triggerAsyncUpdate();
}

void ProgramLoadTask::loadDocument()
{
    juce::FileInputStream stream (file);
    if (! stream.openedOk())
        return;

    const juce::ReferenceCountedObjectPtr<InstrumentDocument> instrument (new InstrumentDocument());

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

void ProgramLoadTask::loadSamplesOf (BaseDocument& sound)
{
    if (sound.getTypeIndex() != DocumentType::sound)
        return;

    for (int source = 0; source < SoundDocument::numSampleSources; ++source)
        if (const juce::String path = sound.getStringValueNoUndo (SoundParameter::oscSamplePath (source)); path.isNotEmpty())
            loadSample (resolveLibraryPath (path));
}

void ProgramLoadTask::loadSample (const juce::File& sample)
{
    LoadError error = LoadError::none;
    const auto goOn = [this] (float) { return ! isCancelled; };

    if (! isCancelled)
        if (auto loaded = juce::SharedResourcePointer<MultiSampleManager>()->loadMultiSample (sample, error, goOn))
            program.samples.push_back (std::move (loaded));

    program.isTooLarge = error == LoadError::tooLarge;
}

//==============================================================================
void ProgramLoadTask::handleAsyncUpdate()
{
    // Whoever deletes the task from here keeps what it has loaded.
    const Receiver deliver = receiver;
    const LoadedProgram loaded = std::move (program);
    deliver (loaded);
}

} // namespace fennik
