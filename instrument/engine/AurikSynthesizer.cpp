/*
 * Turns blocks of MIDI events and parameter changes into stereo output, and reports to displays
 * what has changed. The document's thread builds and prepares a new instrument and offers it
 * through a hand-over; rendering and incoming parameters first swap in whatever is pending, so
 * later steps work on the newest layers. Each block then settles the tempo, moves the macro
 * sequencer to the song, renders the voices in stretches that end where macros move, and sends the
 * sum through volume, DC filter and meters. Parameters arrive by global id, are resolved to a
 * layer, the instrument or a command, and the instrument's shared controls are passed on to all
 * layers.
 */
#include "instrument/engine/AurikSynthesizer.h"

#include "instrument/common/TextFunctions.h"
#include "instrument/dsp/DCFilter.h"
#include "instrument/dsp/Gain.h"
#include "instrument/engine/AurikSound.h"
#include "instrument/engine/AurikVoice.h"
#include "instrument/model/AutomationTarget.h"
#include "instrument/model/ParameterIndices.h"
#include "instrument/samples/Sample.h"

#include <chrono>
#include <cmath>
#include <thread>

namespace fennik
{

namespace
{

// An upper bound on the voices made in the constructor, which adds numSpareVoices to it. The
// instrument's voiceCount sets the polyphony in use.
constexpr int maxPolyphony = 256;

// In Hz, for the pole of the DC filter; prepare() turns it into a share of the sample rate.
constexpr float lowestFrequency = 4.0f;

// A compromise between smooth macros and short stretches: at 48 kHz, 64 samples are about 1.3 ms.
constexpr int samplesBetweenMovements = 64;

/** The output goes on for so long after the last sound, until nothing is left of it. */
constexpr double secondsToSilence = 1.0;

constexpr float inaudible = 1e-5f; ///< 100 dB below full scale

/** It takes so long until it counts as a rest. In blocks of few samples, a tone is often as quiet on its way from wave to wave. */
constexpr double secondsToRest = 0.01;

/** Displays are drawn anew about so often. */
constexpr double secondsBetweenReports = 0.02, secondsBetweenLoadReports = 0.5;

GlobalParameterId instrumentId (int index) { return getParameterId (DocumentType::instrument, 0, index); }

/** Layers have no controls of their own for these: those of the instrument move all layers at once. */
bool isSharedByAllSounds (int index)
{
    // Relies on the order of the indices: whatever is numbered between the first polarity and the
    // last macro counts as shared. A parameter inserted into that range would no longer be
    // settable for a single layer.
    return index >= SoundParameter::macroPolarity (0) && index <= SoundParameter::macro (31);
}

// A steady clock, because differences between these times are taken and a correction of the
// system's time would distort them.
double getTimeInSeconds()
{
    return std::chrono::duration<double> (std::chrono::steady_clock::now().time_since_epoch()).count();
}

} // namespace

// The tables that oscillators share are made before the first voice, and prepare() comes last,
// when voices and output stages exist.
AurikSynthesizer::AurikSynthesizer (EngineListener& l)
    : listener (l),
      output { { std::make_unique<Gain>(), std::make_unique<Gain>() }, { std::make_unique<DCFilter>(), std::make_unique<DCFilter>() }, {} }
{
    VoiceOscillator::makeSharedTables();

    for (int i = 0; i < maxPolyphony + numSpareVoices; ++i)
        addVoice (std::make_unique<AurikVoice> (*this));

    prepare (blockSize, sampleRate);
}

void AurikSynthesizer::prepare (std::size_t newBlockSize, float newSampleRate)
{
    // Hosts may prepare repeatedly with the same settings; that leaves everything as it is,
    // including sounds in progress. Clearing is the task of reset().
    if (newBlockSize == preparedBlockSize && newSampleRate == preparedSampleRate)
        return;

    preparedBlockSize = newBlockSize;
    preparedSampleRate = newSampleRate;

    // Swapped in before the base class prepares, so that it finds the new layers in place and not
    // those about to be replaced.
    if (hasPendingInstrument())
        swapInPendingInstrument();

    Synthesizer::prepare (newBlockSize, newSampleRate);

    output.gain.prepare (newBlockSize, newSampleRate);
    output.dcFilter.prepare (newBlockSize, newSampleRate);
    // The filter takes its pole as a fraction of the sample rate: 4 Hz at 48 kHz become about
    // 0.000083.
    output.dcFilter.setParameterFrom0to1 (DCFilter::pole, lowestFrequency * samplePeriod);
}

void AurikSynthesizer::reset()
{
    Synthesizer::reset();
    forgetHeldNotes();
    output.gain.reset();
    output.dcFilter.reset();
    output.meters = {};
}

//==============================================================================
void AurikSynthesizer::renderNextBlock (const float* const*, float* const* out, std::size_t numSamples, MIDIBuffer& midiIn, MIDIBuffer&)
{
    // Taken before all other work, so that the reported load includes swapping instruments and
    // updating displays.
    const auto startTime = getTimeInSeconds();
    watchForDropouts (numSamples);

    if (hasPendingInstrument())
        swapInPendingInstrument();

    // The tempo comes first, since followSong() derives the sequencer's speed from it.
    updateTempo();
    followSong();
    // The argument is evaluated before the call, so the voices have filled the buffers when
    // finishOutput() reads them. What renderBlock() returns is inverted into isSilent.
    finishOutput (out, numSamples, ! renderBlock (out, numSamples, midiIn));

    samplesSinceReport += numSamples;

    // Checked once per block, so reports come at block ends: at 48 kHz the limit is 960 samples,
    // which blocks of 512 reach with every second one. Without displays the count goes on growing,
    // and the first report afterwards covers the whole time.
    if (listener.hasDisplays() && samplesSinceReport >= (std::size_t) (secondsBetweenReports * sampleRate))
        reportDisplayValues();

    reportLoad (startTime, getTimeInSeconds(), numSamples);
}

/** What everything follows that is locked to the tempo: the host's, or the instrument's own. */
void AurikSynthesizer::updateTempo()
{
    const auto* current = instrument.get();

    if (current == nullptr)
        return;

    auto& time = getTimeInfo();
    auto tempo = (double) current->getParameter (InstrumentParameter::tempo);

    // The host's tempo counts only if the user wants it and the host supplies one; otherwise the
    // instrument's own stays in force.
    if (current->getParameter (InstrumentParameter::syncExternal) >= 0.5f && time.songTempo > 0.0)
    {
        tempo = time.songTempo;
        showInstrumentValue (InstrumentParameter::tempo, (float) tempo); // in place of what the user may have set meanwhile
    }

    // Layers hear of a tempo only when it differs from the last. swapInPendingInstrument() sets
    // the stored one to 0 to force this call.
    if (std::exchange (time.tempo, tempo) != tempo)
        setTempo (tempo);
}

/** The recorded movement of the macros goes with the song when that starts, stops or jumps. */
void AurikSynthesizer::followSong()
{
    auto* current = instrument.get();

    if (current == nullptr)
        return;

    auto& sequencer = current->getSequencer();
    // In quarter notes per sample: 120 per minute at 48 kHz give 120 / (60 * 48000), about
    // 0.0000417.
    sequencer.setTempo (getTimeInfo().tempo / (60.0 * sampleRate));

    const auto hasJumped = (getTimeInfo().flags & EngineTimeInfo::transportChanged) != 0;

    if (hasJumped)
        sequencer.goTo (getTimeInfo().ppqPosition);

    // While macros are moving, beginStretch() calls moveMacros() on time. It doesn't when they are
    // not, so it is done here once per block. After a jump, the values of the new position are due
    // at once.
    if (hasJumped || ! current->isMovingMacros())
        moveMacros();

    showInstrumentValue (InstrumentParameter::modSeqLength, (float) sequencer.getLength());
}

/** Of a parameter that the engine itself has set. */
void AurikSynthesizer::showInstrumentValue (int index, float value)
{
    // Needs an instrument; callers have to make sure that there is one.
    auto& current = *instrument.get();

    // Unchanged values are not reported, so callers can pass theirs in every block without
    // flooding the queue. The comparison is in plain units, the report is normalised.
    if (current.getParameter ((std::size_t) index) == value)
        return;

    current.setParameter ((std::size_t) index, value);
    reportChangedValue (instrumentId (index), current.getParameterAs0to1 ((std::size_t) index));
}

/** The recorded movement goes on at the same moments however the blocks lie. */
std::size_t AurikSynthesizer::beginStretch()
{
    const auto* current = instrument.get();

    if (current == nullptr || ! current->isMovingMacros())
        return Synthesizer::beginStretch();

    // Moved before the base class begins the stretch, so that the stretch is rendered with the new
    // values.
    if (getClock() >= nextMovement)
        moveMacros();

    // The difference is above 0, because moveMacros() has just set the moment 64 samples ahead if
    // it was reached. With the clock at 1000 and the next movement at 1040, the stretch is at most
    // 40 samples long.
    return std::min (Synthesizer::beginStretch(), (std::size_t) (nextMovement - getClock()));
}

void AurikSynthesizer::moveMacros()
{
    // Counted from now and not from the last moment, so a jump or a note that restarts the macros
    // also restarts the 64 samples.
    nextMovement = getClock() + samplesBetweenMovements;

    for (const auto& [macro, value] : instrument.get()->getSequencer().play())
    {
        const auto index = SoundParameter::macro ((int) macro);
        // The same path as for a control moved by the user, so the layers get the macro too. The
        // report lets displays follow.
        setInstrumentParameter (index, value);
        reportChangedValue (instrumentId (index), value);
    }
}

float AurikSynthesizer::getSeconds (const TempoDivision& division) const noexcept
{
    const auto tempo = getTimeInfo().tempo;
    return 60.0f / 24.0f * division.midiClocks / (tempo >= 10.0 ? (float) tempo : 120.0f);
}

void AurikSynthesizer::finishOutput (float* const* out, std::size_t numSamples, bool isSilent)
{
    if (numSamples == 0) // in hosts that send events and parameters by themselves
        return;

    // Counts whole blocks without sound; a single block with sound starts it again from 0.
    output.silentSamples = isSilent ? output.silentSamples + numSamples : 0;

    // Until then silent blocks still pass through the filter, which lets its tail fade. Afterwards
    // gain, filter and meters rest, and the cleared filter carries nothing over into the next
    // sound.
    if (output.silentSamples > (std::size_t) (secondsToSilence * sampleRate))
        return output.dcFilter.reset();

    // Where nothing has been heard, nobody hears the gain jump: a sound after a rest begins at the volume that is set by then.
    if (output.inaudibleSamples > (std::size_t) (secondsToRest * sampleRate))
        output.gain.reset();

    // Searches backwards for the end of the last sample that is audible on either channel. This
    // happens before the gain is applied, so a volume turned down to nothing doesn't count as a
    // rest.
    auto endOfSound = numSamples;

    while (endOfSound > 0 && std::abs (out[0][endOfSound - 1]) < inaudible && std::abs (out[1][endOfSound - 1]) < inaudible)
        --endOfSound;

    // The rest may span blocks: if the last audible sample of 512 is number 499, counted from 0,
    // 12 are inaudible. If the next block has none that is audible, the count becomes 524.
    output.inaudibleSamples = numSamples - endOfSound + (endOfSound == 0 ? output.inaudibleSamples : 0);

    // The filter comes after the gain, and so also removes an offset that the gain has changed.
    output.gain.process (out, out, numSamples);
    output.dcFilter.process (out, out, numSamples);

    if (! listener.hasDisplays())
        return;

    for (std::size_t channel = 0; channel < 2; ++channel)
        output.meters[channel].listen (out[channel], numSamples);

    listener.scopeDataArrived (instrumentId (InstrumentParameter::vuLeft), out[0], numSamples);
}

void AurikSynthesizer::reportDisplayValues()
{
    // Starts the count anew, and gives meters and lamp the real time that passed, as the gap
    // between reports depends on the block size.
    const auto seconds = (float) std::exchange (samplesSinceReport, 0) * samplePeriod;
    // A dropout lights the lamp fully; then it fades by 1 per second. After a report 0.02 seconds
    // later it stands at 0.98.
    const auto light = std::exchange (hasDroppedOut, false) ? 1.0f : std::max (0.0f, dropoutLamp - seconds);

    if (std::exchange (dropoutLamp, light) != light)
        reportChangedValue (getParameterId (DocumentType::global, 0, GlobalParameter::cpuClip), light);

    for (auto& sound : getSounds())
        static_cast<AurikSound&> (*sound).reportDisplayValues (seconds);

    auto* current = instrument.get();

    if (current == nullptr)
        return;

    for (int channel = 0; channel < 2; ++channel)
        showInstrumentValue (InstrumentParameter::vuLeft + channel, output.meters[(std::size_t) channel].update (seconds));

    // Rounded down, so that a moving position is reported only when it reaches another whole
    // number.
    showInstrumentValue (InstrumentParameter::modSeqPos, (float) std::floor (current->getSequencer().getPosition()));
}

/** The share of the time since the last block that this one took */
void AurikSynthesizer::reportLoad (double startTime, double endTime, std::size_t numSamples)
{
    // Has to run in every block, even without displays, or the time since the last end would span
    // several blocks. With 2 ms of work and ends 10 ms apart, the load is 0.2.
    const auto load = (endTime - startTime) / (endTime - std::exchange (lastEndTime, endTime));
    samplesSinceLoadReport += numSamples;

    if (! listener.hasDisplays() || samplesSinceLoadReport < (std::size_t) (secondsBetweenLoadReports * sampleRate))
        return;

    // What is reported is the load of this one block, not an average of the last half second.
    samplesSinceLoadReport = 0;
    reportChangedValue (getParameterId (DocumentType::global, 0, GlobalParameter::cpu), (float) load);
}

/** A song that moved on by more than the last block, but not because the user went elsewhere, has lost some of it. */
void AurikSynthesizer::watchForDropouts (std::size_t numSamples)
{
    const auto& time = getTimeInfo();

    // After a block of 512 samples at position 1000, 1512 is expected; 1600 means a gap. A
    // position that stands still or lies further back doesn't count. The flag stays up until
    // reportDisplayValues() takes it.
    if (time.samplePosition > expectedPosition && (time.flags & EngineTimeInfo::transportChanged) == 0)
        hasDroppedOut = true;

    expectedPosition = time.samplePosition + (std::int64_t) numSamples;
}

//==============================================================================
void AurikSynthesizer::documentChanged (BaseDocument& document)
{
    // A newly loaded global document sends no separate change of this value, so it is applied here
    // as if it had just been set.
    if (document.getTypeIndex() == DocumentType::global)
        valueChanged (document, DocumentType::global, 0, GlobalParameter::multiCpu, document.getValueNoUndo (GlobalParameter::multiCpu));

    if (document.getTypeIndex() != DocumentType::instrument)
        return;

    listener.updateDocuments();

    // A changed instrument document leads to a whole new instrument, while the audio thread goes
    // on playing the old one. The number is one above the latest, and is reported once the
    // instrument is in use.
    auto next = std::make_unique<AurikInstrument> (document, getLatestInstrument() + 1, *this);
    next->prepare (preparedBlockSize, preparedSampleRate);
    // Noted before the move, which leaves next empty. Ownership goes to the hand-over; this
    // pointer serves setStringParameter().
    latest = next.get();
    instrument.offer (std::move (next));
}

void AurikSynthesizer::valueChanged (BaseDocument&, int type, int, int index, float normalised)
{
    // The thread that renders does its share as well, so 8 hardware threads call for 7 helpers.
    if (type == DocumentType::global && index == GlobalParameter::multiCpu)
        setNumHelperThreads (normalised >= 0.5f ? (int) std::thread::hardware_concurrency() - 1 : 0);
}

void AurikSynthesizer::swapInPendingInstrument()
{
    // Must come before take(), as long as the layers that the sounding voices play are still the
    // current ones.
    fadeAway();

    if (! instrument.take())
        return;

    auto& current = *instrument.get();
    reportChangedValue (noParameter, (float) current.getNumber());
    current.prepare (blockSize, sampleRate);
    setSounds (&current.getSounds());

    // Goes through getSounds(), so it needs the new layers to be set. It brings volume, polyphony
    // and tuning up to date, and passes the shared controls to layers that have not received them
    // yet.
    for (int index = 0; index < (int) current.getNumParameters(); ++index)
        applyInstrumentParameter (index);

    updateArpSwitches();

    // Each instrument has its own sequencer, so the recording switch is kept here and handed to
    // the new one, which is then sent to the song's present position.
    current.getSequencer().setRecording (isRecordingMacros);
    current.getSequencer().goTo (getTimeInfo().ppqPosition);

    getTimeInfo().tempo = 0.0; // The new layers haven't heard of any.
    updateTempo();
    reportProgress (0.0f);
}

void AurikSynthesizer::reportProgress (float progress) { reportChangedValue (instrumentId (InstrumentParameter::progress), progress); }

void AurikSynthesizer::doMessageThreadWork()
{
    updateNoteList();
    provideVoices();
    instrument.collect();
    collectThreads();
    // After collect(), because an instrument freed there may have been the last user of some
    // samples.
    Sample::freeUnused();

    if (auto* current = instrument.get())
        current->doMessageThreadWork();
}

//==============================================================================
ParameterLocation AurikSynthesizer::findTarget (GlobalParameterId id) const noexcept
{
    // Ids below numAutomationSlots are slots for the host; others hold their type, part and index
    // in themselves.
    if (id < 0 || id >= numAutomationSlots)
        return getParameterLocation (id);

    const auto target = getAutomationTarget (id);
    // A slot may leave the layer to a parameter of the instrument: while that stands at 2, the
    // slot moves part 2. So one slot can reach different layers over time. Needs an instrument.
    const auto part = target.soundSelector != noParameter ? (int) instrument.get()->getParameter ((std::size_t) target.soundSelector) : 0;
    return { target.type, part, target.index };
}

void AurikSynthesizer::setGlobalParameter (GlobalParameterId id, float normalised)
{
    // The value is meant for the newest instrument; set on the old one, it would be lost with the
    // swap.
    if (hasPendingInstrument())
        swapInPendingInstrument();

    if (instrument.get() == nullptr)
        return;

    const auto target = findTarget (id);

    // The host knows just the slot, so the new value is reported under the id of the parameter
    // behind it.
    if (id < numAutomationSlots)
        reportChangedValue (getParameterId (target), normalised);

    if (target.type == DocumentType::sound)
        setSoundParameter (target.part, target.index, normalised);
    else if (target.type == DocumentType::instrument)
        setInstrumentParameter (target.index, normalised);
    else if (target.type == DocumentType::global)
        runCommand (target.index, normalised);
}

void AurikSynthesizer::runCommand (int index, float normalised)
{
    // Recording is a switch with two states. The other commands act on whatever value arrives,
    // even 0.
    switch (index)
    {
        case GlobalParameter::panic: panic(); break;

        case GlobalParameter::modSeqRecord:
            isRecordingMacros = normalised >= 0.5f;
            instrument.get()->getSequencer().setRecording (isRecordingMacros);
            break;

        case GlobalParameter::modSeqEngage: instrument.get()->getSequencer().goTo (0.0); break;
        case GlobalParameter::modSeqClear: instrument.get()->getSequencer().clear(); break;
        default: break;
    }
}

/** A pedal whose release got lost must not hold the notes any longer. */
void AurikSynthesizer::panic()
{
    for (auto& sound : getSounds())
        for (const auto pedal : { SoundParameter::sustainPedal, SoundParameter::sostenutoPedal })
            sound->setParameter ((std::size_t) pedal, 0.0f);

    allNotesOff (Sound::everyChannel);
    forgetHeldNotes();
}

void AurikSynthesizer::setSoundParameter (int part, int index, float normalised)
{
    // Ignores layers that don't exist, and parameters that layers take from the instrument alone;
    // otherwise one layer could drift away from the others.
    if (part < (int) getSounds().size() && ! isSharedByAllSounds (index) && index != SoundParameter::fxLevel)
        getSounds()[(std::size_t) part]->setParameterFrom0to1 ((std::size_t) index, normalised);

    // The layer has its new value by now, which updateArpSwitches() reads.
    if (index == SoundParameter::arpActive || index == SoundParameter::arpLatch)
        updateArpSwitches();
}

/** The instrument's switches are of use, and can be on, as long as a layer has its own on. */
void AurikSynthesizer::updateArpSwitches()
{
    // With one of three layers on, the indicator shows 1 and the instrument's switch stays as it
    // was. When the last goes off, both become 0; a layer turned on later lights the indicator
    // again, but not the switch.
    const auto update = [this] (int index, int indicator)
    {
        const auto isOn = [index] (auto& sound) { return sound->getParameter ((std::size_t) index) >= 0.5f; };
        const auto isAnyOn = std::any_of (getSounds().begin(), getSounds().end(), isOn);
        showInstrumentValue (indicator, isAnyOn ? 1.0f : 0.0f);

        if (! isAnyOn)
            showInstrumentValue (index, 0.0f);

        // Done even if nothing has changed, because layers that were just swapped in don't know
        // the switches yet.
        applyInstrumentParameter (index);
    };

    update (SoundParameter::arpActive, InstrumentParameter::anyArpActive);
    update (SoundParameter::arpLatch, InstrumentParameter::anyArpLatched);
}

void AurikSynthesizer::setInstrumentParameter (int index, float normalised)
{
    // Numbers beyond the instrument's own parameters are ignored.
    if (index >= (int) instrument.get()->getNumParameters())
        return;

    instrument.get()->setParameterFrom0to1 ((std::size_t) index, normalised);
    applyInstrumentParameter (index);
}

// Carries a value already stored in the instrument to where it takes effect. Both forms are
// fetched: the plain one for polyphony and tuning, the normalised one for gain and layers.
void AurikSynthesizer::applyInstrumentParameter (int index)
{
    const auto value = instrument.get()->getParameter ((std::size_t) index);
    const auto normalised = instrument.get()->getParameterAs0to1 ((std::size_t) index);

    // The instrument numbers the controls it has in common with layers as they do, which is why
    // indices of both kinds meet in one switch and can be passed on unchanged.
    switch (index)
    {
        case SoundParameter::volume: output.gain.setParameterFrom0to1 (Gain::level, normalised); break;

        // Layers may still be given their own pitch bend and modulation wheel by
        // setSoundParameter(), until the instrument's next move overrides them. The effect level
        // comes from here alone.
        case SoundParameter::pitchBend:
        case SoundParameter::modWheel:
        case SoundParameter::fxLevel:
            for (auto& sound : getSounds())
                sound->setParameterFrom0to1 ((std::size_t) index, normalised);
            break;

        case SoundParameter::arpActive:
        case SoundParameter::arpLatch:
            // A layer takes both switches in one call, so the one that didn't change is sent along
            // with its present value.
            for (auto& sound : getSounds())
                static_cast<AurikSound&> (*sound).setArpSwitches (instrument.get()->getParameter (SoundParameter::arpActive) >= 0.5f,
                                                                  instrument.get()->getParameter (SoundParameter::arpLatch) >= 0.5f);
            break;

        case InstrumentParameter::voiceCount: setPolyphony ((int) value); break;
        case InstrumentParameter::masterTune: setFrequencyScale (value); break;

        default:
            if (isSharedByAllSounds (index))
                for (auto& sound : getSounds())
                    sound->setParameterFrom0to1 ((std::size_t) index, normalised);
            break;
    }
}

void AurikSynthesizer::setStringParameter (GlobalParameterId id, const std::string& text)
{
    const auto location = getParameterLocation (id);

    // Uses the latest instrument instead of the one being played: the audio thread may not have
    // taken it yet, and a text set on its predecessor would be lost.
    if (location.type == DocumentType::sound && latest != nullptr && location.part < (int) latest->getSounds().size())
        static_cast<AurikSound&> (*latest->getSounds()[(std::size_t) location.part]).setStringParameter ((std::size_t) location.index, text);
}

void AurikSynthesizer::beginAutomationGesture (int slot)
{
    // The first slots belong to the macros and have the same numbers; gestures on later slots are
    // of no concern to the sequencer.
    if (auto* current = instrument.get(); current != nullptr && slot < (int) MacroSequencer::numMacros)
        current->beginMacroGesture ((std::size_t) slot);
}

void AurikSynthesizer::endAutomationGesture (int slot)
{
    if (auto* current = instrument.get(); current != nullptr && slot < (int) MacroSequencer::numMacros)
        current->endMacroGesture ((std::size_t) slot);
}

void AurikSynthesizer::takeChangedValues (ParameterFifo& queue)
{
    // Goes on until the queue is empty, which includes entries that arrive meanwhile.
    for (ParameterFifoEntry entry; changedValues.take (entry);)
        queue.push (entry);
}

//==============================================================================
void AurikSynthesizer::noteOn (std::int64_t source, int channel, int note, int retrigger, int tag, float pitchOffset, float velocity)
{
    // Before the note is counted, or the first note would find itself held and never restart the
    // macros. Before it is played, so that it starts with the macros at their beginning.
    restartMacros();
    countNote (note, 1);
    Synthesizer::noteOn (source, channel, note, retrigger, tag, pitchOffset, velocity);
}

/** The recorded movement may begin with a note. */
void AurikSynthesizer::restartMacros()
{
    // In the order of the values of modSeqTrigger. By the last of them every note restarts the
    // macros, by the middle one just a note that comes while no other is held, and by the first
    // none does.
    enum { songPosition, firstNote, lastNote };

    auto* current = instrument.get();
    const auto trigger = current != nullptr ? (int) current->getParameter (InstrumentParameter::modSeqTrigger) : songPosition;
    const auto isHeld = [] (const auto& count) { return count > 0; };

    if (trigger != lastNote && (trigger != firstNote || std::any_of (heldNotes.begin(), heldNotes.end(), isHeld)))
        return;

    // Without an instrument the trigger is songPosition, which has returned above, so the pointer
    // is valid here.
    current->getSequencer().goTo (0.0);
    moveMacros();
}

void AurikSynthesizer::noteOff (std::int64_t source, int channel, int note, int tag, float releaseVelocity)
{
    countNote (note, -1);
    Synthesizer::noteOff (source, channel, note, tag, releaseVelocity);
}

void AurikSynthesizer::controllerChange (std::int64_t source, int channel, int controller, int value)
{
    // The instrument hears the event before the layers do; channel pressure and pitch bend keep
    // the same order.
    if (auto* current = instrument.get())
        current->controllerChange (source, channel, controller, value);

    if (controller == 120 || controller == 123) // all sound off, all notes off
        forgetHeldNotes();

    Synthesizer::controllerChange (source, channel, controller, value);
}

void AurikSynthesizer::channelPressure (std::int64_t source, int channel, int value)
{
    if (auto* current = instrument.get())
        current->channelPressure (source, channel, value);

    Synthesizer::channelPressure (source, channel, value);
}

void AurikSynthesizer::pitchBend (std::int64_t source, int channel, int value)
{
    if (auto* current = instrument.get())
        current->pitchBend (source, channel, value);

    Synthesizer::pitchBend (source, channel, value);
}

void AurikSynthesizer::silenceExclusiveGroup (int group)
{
    // Group 0 means that a layer ends no others, and must not match the many layers that are in
    // none. Voices of the calling layer's own group end too, whichever layer they play.
    if (group > 0)
        for (auto* voice : getActiveVoices())
            if (static_cast<AurikSound*> (voice->getSound())->getExclusiveGroup() == group)
                voice->steal();
}

//==============================================================================
void AurikSynthesizer::countNote (int note, int change)
{
    auto& count = heldNotes[(std::size_t) note];
    // Counts how often a note is held, as several keyboards may hold it. A stray end of a note
    // leaves 0 instead of wrapping round to 255.
    count = (std::uint8_t) std::clamp (count + change, 0, 255);
    // Raised after the count is written, so that whoever sees the flag also finds the new count.
    haveHeldNotesChanged = true;
}

/** When the ends of notes will not come, or may already have been lost. */
void AurikSynthesizer::forgetHeldNotes()
{
    for (auto& count : heldNotes)
        count = 0;

    haveHeldNotesChanged = true;
}

/** Writes "C 3x1, E 3x2" into the document when the notes C 3 and E 3 are held, the latter by two keyboards. */
void AurikSynthesizer::updateNoteList()
{
    auto* current = instrument.get();

    // Without an instrument the flag is not touched, and the change is kept for later. Otherwise
    // it is lowered before the counts are read: a note that arrives during the loop raises it
    // again and leads to another list.
    if (current == nullptr || ! haveHeldNotesChanged.exchange (false))
        return;

    juce::StringArray notes;

    for (int note = 0; note < 128; ++note)
        if (const int count = heldNotes[(std::size_t) note]; count > 0)
            notes.add (getMidiNoteName (note) + "x" + std::to_string (count));

    current->getDocument().setStringValueNoUndo (InstrumentParameter::noteList, notes.joinIntoString (", "));
    // The text is in the document; the report merely announces it, and its 0 has no meaning.
    reportChangedValue (instrumentId (InstrumentParameter::noteList), 0.0f);
}

} // namespace fennik
