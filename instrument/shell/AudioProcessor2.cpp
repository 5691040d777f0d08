/*
 * Connects the host with the synthesizer: events, transport and parameters go in, audio comes out,
 * and values that the engine has changed return to the controller. A block goes through
 * runBlock(), which splits it if need be, to render(), which first takes the changes waiting in
 * toEngine. What returns waits in fromEngine and scopeSamples until it is delivered, for the most
 * part by deliverEngineValues(). Instruments are numbered, and the numbers decide which of the
 * returned values still concern the current document.
 */
#include "instrument/shell/AudioProcessor2.h"

#include "instrument/common/JuceMIDIBuffer.h"
#include "instrument/common/MIDIBufferImplementation.h"
#include "instrument/model/AutomationTarget.h"

namespace fennik
{

namespace
{

constexpr int feedbackRateHz = 20;
constexpr double bypassFadeSeconds = 0.01;

/** Some hosts announce no blocks at all, or shorter ones than it is worth to begin with. */
constexpr int shortestLongestPiece = 64;

/** No instrument sounds different for it. Where the player's controllers stand isn't stored either, but does count. */
bool isForDisplays (ParameterLocation location)
{
    const auto& row = AurikParameterManager::getDescriptor (location.type, location.index);
    const bool isShown = row.isString() || (row.flags & ParameterDescriptor::output) != 0 || location.type == DocumentType::global;
    return isShown && AurikParameterManager::isTransient (location.type, location.index);
}

} // namespace

AudioProcessor2::AudioProcessor2()
    : AudioProcessor (BusesProperties().withOutput ("Output", juce::AudioChannelSet::stereo(), true)),
      HostConnection (static_cast<juce::AudioProcessor&> (*this))
{
}

AudioProcessor2::~AudioProcessor2()
{
    // A timer that still ran could call into an object already half taken down.
    stopTimer();
}

std::array<AutomationSlot*, numAutomationSlots> AudioProcessor2::addAutomationSlots()
{
    std::array<AutomationSlot*, numAutomationSlots> slots {};
    // addParameter() takes ownership, so the array only points to the slots.
    for (int i = 0; i < numAutomationSlots; ++i)
        addParameter (slots[(size_t) i] = new AutomationSlot (i, toEngine));

    return slots;
}

bool AudioProcessor2::isBusesLayoutSupported (const BusesLayout& layout) const
{
    return layout.getMainInputChannels() == 0 && layout.getMainOutputChannelSet() == juce::AudioChannelSet::stereo();
}

//==============================================================================
void AudioProcessor2::prepareToPlay (double sampleRate, int maximumBlockSize)
{
    // An announced 0 gives 64, while 512 stays 512. runBlock() hands the engine no piece longer
    // than this.
    longestPiece = std::max (shortestLongestPiece, maximumBlockSize);
    midiOfPiece.ensureSize (2048);

    synthesizer.prepare ((size_t) longestPiece, (float) sampleRate);
    // At 48 kHz the fade takes 480 samples.
    hostGain.reset (sampleRate, bypassFadeSeconds);
    startTimerHz (feedbackRateHz);
}

void AudioProcessor2::releaseResources()
{
    stopTimer();
    synthesizer.reset();
    keyboard.forgetHostNotes();
}

void AudioProcessor2::processBlock (juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    runBlock (buffer, midi, 1.0f);
}

/** The engine goes on, so that no note misses its end and hangs afterwards. */
void AudioProcessor2::processBlockBypassed (juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    runBlock (buffer, midi, 0.0f);
}

void AudioProcessor2::runBlock (juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi, float gain)
{
    const int numSamples = buffer.getNumSamples(); // 0 in hosts that send events and parameters by themselves
    const juce::ScopedNoDenormals noDenormals;
    buffer.clear();
    // The time has to be set before anything renders, and the keyboard gets the events of the
    // whole block before they are divided.
    updateTransport();
    keyboard.processNextBlock (midi);

    if (numSamples <= longestPiece)
    {
        render (buffer, midi);
    }
    else // Some hosts send longer blocks than they have announced.
    {
        // Goes on through all pieces, so that each event is played once. With pieces of 512, a
        // block of 1200 becomes 512, 512 and 176, and an event at 600 lands at 88 of the second.
        auto event = midi.begin();

        for (int start = 0; start < numSamples; start += longestPiece)
        {
            const int length = std::min (longestPiece, numSamples - start);
            const bool isLast = start + length == numSamples;
            juce::AudioBuffer<float> piece (buffer.getArrayOfWritePointers(), buffer.getNumChannels(), start, length);
            midiOfPiece.clear();

            // An event whose time lies outside the block is heard all the same: it may be the end of a note.
            for (; event != midi.end() && (isLast || (*event).samplePosition < start + length); ++event)
                midiOfPiece.addEvent ((*event).data, (*event).numBytes, (*event).samplePosition - start);

            render (piece, midiOfPiece);
            advanceTransport (length);
        }
    }

    // Ramps from where the gain stands, so that switching the bypass makes no click.
    hostGain.setTargetValue (gain);
    hostGain.applyGain (buffer, numSamples);
    // What stayed in it would go back to the host as output.
    midi.clear();
}

void AudioProcessor2::render (juce::AudioBuffer<float>& buffer, const juce::MidiBuffer& midi)
{
    // The waiting changes apply from the start of the piece. A block without samples takes them
    // too.
    for (ParameterFifoEntry change; toEngine.take (change);)
        synthesizer.setGlobalParameter (change.id, takeHostValue (change));

    JuceMIDIBuffer midiIn (midi);
    MIDIBufferImplementation midiOut; // without room: the host gets no notes back
    synthesizer.renderNextBlock (buffer.getArrayOfReadPointers(), buffer.getArrayOfWritePointers(),
                                 (size_t) buffer.getNumSamples(), midiIn, midiOut);
    synthesizer.takeChangedValues (fromEngine);
}

/** Of several values for a slot, only the last is worth playing. The documents hear which one that is before they hear what follows. */
float AudioProcessor2::takeHostValue (const ParameterFifoEntry& change) noexcept
{
    if (change.id < 0 || change.id >= numAutomationSlots)
        return change.value;

    const auto last = getAutomationSlot (change.id).takeHostValue();
    if (last.number == 0)
        return change.value;

    fromEngine.push ({ change.id, (float) last.number });
    return last.value;
}

void AudioProcessor2::updateTransport() noexcept
{
    const auto position = getPlayHead() != nullptr ? getPlayHead()->getPosition() : juce::nullopt;
    if (! position.hasValue())
    {
        // Without a position the time stands as it was, and only the sign of a change is taken
        // back.
        advanceTransport (0);
        return;
    }

    const auto loop = position->getLoopPoints().orFallback (juce::AudioPlayHead::LoopPoints());
    const auto timeSignature = position->getTimeSignature().orFallback (juce::AudioPlayHead::TimeSignature());

    EngineTimeInfo& info = synthesizer.getTimeInfo();
    info.samplePosition = position->getTimeInSamples().orFallback (0);
    info.sampleRate = getSampleRate();
    info.nanoseconds = position->getTimeInSeconds().orFallback (0.0) * 1.0e9;
    info.ppqPosition = position->getPpqPosition().orFallback (0.0);
    info.songTempo = position->getBpm().orFallback (120.0);
    info.barStartPosition = position->getPpqPositionOfLastBarStart().orFallback (0.0);
    info.loopStart = loop.ppqStart;
    info.loopEnd = loop.ppqEnd;
    info.timeSigNumerator = timeSignature.numerator;
    info.timeSigDenominator = timeSignature.denominator;

    const int transportBits = (position->getIsPlaying() ? EngineTimeInfo::playing : 0)
                              | (position->getIsRecording() ? EngineTimeInfo::recording : 0)
                              | (position->getIsLooping() ? EngineTimeInfo::looping : 0);
    // Compared with the start of the block before, in quarter notes: after 8.0, 8.02 goes on,
    // while 4.0 or 9.5 is a jump.
    const bool hasJumped = info.ppqPosition < lastPpqPosition || info.ppqPosition > lastPpqPosition + 1.0;

    info.flags = EngineTimeInfo::everythingValid | transportBits
                 | (hasJumped || transportBits != lastTransportBits ? EngineTimeInfo::transportChanged : 0);
    lastPpqPosition = info.ppqPosition;
    lastTransportBits = transportBits;
}

/** For a piece that the host tells nothing of. */
void AudioProcessor2::advanceTransport (int numSamples) noexcept
{
    EngineTimeInfo& info = synthesizer.getTimeInfo();
    info.flags &= ~EngineTimeInfo::transportChanged;

    // The position stands still with the transport. The flag is cleared before this, so that a
    // change is reported for one piece only.
    if ((info.flags & EngineTimeInfo::playing) == 0)
        return;

    info.samplePosition += numSamples;
    // At 120 beats a minute and 48 kHz, 24000 samples are one quarter note.
    info.ppqPosition += numSamples * info.songTempo / (60.0 * synthesizer.getSampleRate());
}

void AudioProcessor2::scopeDataArrived (GlobalParameterId id, const float* samples, std::size_t numSamples)
{
    std::for_each_n (samples, numSamples, [&] (float sample) { scopeSamples.push ({ id, sample }); });
}

//==============================================================================
void AudioProcessor2::playInstrument (InstrumentDocument& instrument)
{
    forgetQueuedValues ([] (int type) { return type != DocumentType::global; });
    // The number of the next instrument, set before the document is announced. If 7 is the latest,
    // values from 7 no longer reach the documents, except those for displays, and those from 8 on
    // do.
    firstOfDocument = synthesizer.getLatestInstrument() + 1;
    instrument.sendDocumentChanged();
}

void AudioProcessor2::settleSounds()
{
    // The documents are brought up to date first, as the values are gone afterwards.
    updateDocuments();
    forgetQueuedValues ([] (int type) { return type == DocumentType::sound; });
}

void AudioProcessor2::forgetQueuedValues (bool (*isForgotten) (int documentType))
{
    // A value can wait in two places, in its slot and in the queue, and has to go from both.
    for (int slot = 0; slot < numAutomationSlots; ++slot)
        if (isForgotten (getAutomationTarget (slot).type))
            getAutomationSlot (slot).forgetPendingValue();

    // The queue is taken empty, and the entries to keep go back in their order. A slot's entry
    // counts by the parameter that the slot is assigned to.
    std::vector<ParameterFifoEntry> others;
    for (ParameterFifoEntry change; toEngine.take (change);)
        if (! isForgotten (change.id < numAutomationSlots ? getAutomationTarget (change.id).type : getParameterLocation (change.id).type))
            others.push_back (change);

    for (const ParameterFifoEntry& change : others)
        toEngine.push (change);
}

void AudioProcessor2::deliverEngineValues()
{
    synthesizer.doMessageThreadWork();

    deliverValues();
    deliverScopeData();
    keyboard.showHostNotes();
}

void AudioProcessor2::updateDocuments()
{
    deliverValues();
    controller.takeHostValues();
}

/** An instrument reports until the next one plays, but its values only concern the document that it was built from. */
void AudioProcessor2::deliverValues()
{
    // Read before the queue is emptied, so that an instrument that begins meanwhile is left to its
    // own entry, and older values aren't taken for its own.
    const int playsAlready = synthesizer.getPlayingInstrument();

    for (ParameterFifoEntry change; fromEngine.take (change);)
    {
        // From this entry on, the values are those of the instrument that it names.
        if (change.id == noParameter)
        {
            instrumentPlays ((int) change.value);
            continue;
        }

        if (change.id < numAutomationSlots)
        {
            getAutomationSlot (change.id).engineHas ((uint32_t) change.value);
            continue;
        }

        const ParameterLocation location = getParameterLocation (change.id);
        const bool isShownOnly = isForDisplays (location);

        if (isShownOnly || playingInstrument >= firstOfDocument)
            controller.engineValueChanged (change.id, change.value);

        // A newer instrument is on its way and may lack this value; instrumentPlays() sends it
        // once that one plays.
        if (! isShownOnly && playingInstrument < synthesizer.getLatestInstrument())
            movedWhileBuilt.insert (change.id);
    }

    // A queue that was full has lost its oldest entries.
    if (playingInstrument < playsAlready)
        instrumentPlays (playsAlready);
}

/** What moved while the latest instrument was built has reached its documents, but not itself. */
void AudioProcessor2::instrumentPlays (int number)
{
    playingInstrument = number;

    // With a still newer one to come, the list is kept for that one.
    if (number < synthesizer.getLatestInstrument() || movedWhileBuilt.empty())
        return;

    // What is sent is what the documents hold now, not what was reported, so the host's latest
    // values have to be in them first.
    controller.takeHostValues();

    // The list is emptied before the first value is sent, so that an entry made during the loop
    // stays for the next time.
    for (const GlobalParameterId id : std::exchange (movedWhileBuilt, {}))
        sendToEngine (id, controller.getParameterValue (id));
}

void AudioProcessor2::deliverScopeData()
{
    isWatched = controller.hasListeners();

    std::vector<float> samples;
    ParameterFifoEntry previous;
    const auto deliver = [&] {
        if (! samples.empty())
            controller.sendScopeData (previous.id, samples.data(), (int) samples.size());
        samples.clear();
    };

    // Samples of one id that follow each other go out together: A, A, B makes two calls. The last
    // run has no other id after it, hence the call of deliver() behind the loop.
    for (ParameterFifoEntry sample; scopeSamples.take (sample); previous = sample)
    {
        if (sample.id != previous.id)
            deliver();
        samples.push_back (sample.value);
    }

    deliver();
}

} // namespace fennik
