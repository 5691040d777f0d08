/*
 * Runs one layer of an instrument: its values, arpeggiator, modulation, voices, samples and
 * effects. A changed value goes through setParameter, which stores it and then updates what
 * depends on it. Samples, arpeggio patterns and delay lines are offered when they are ready, taken
 * at the start of a block and collected by the message thread. Within a block, beginStretch and
 * advanceClock drive the modulation, the effects follow in pieces up to each change of their
 * settings, and processMix plays the rest and adds the layer to the output.
 */
#include "instrument/engine/AurikSound.h"

#include "instrument/common/TextFunctions.h"
#include "instrument/engine/AurikSynthesizer.h"
#include "instrument/engine/AurikVoice.h"
#include "instrument/engine/ControllerParameters.h"
#include "instrument/engine/ValueConverters.h"
#include "instrument/model/AurikParameterManager.h"
#include "instrument/model/LibraryLocation.h"
#include "instrument/model/ParameterIndices.h"

#include <utility>

namespace fennik
{

namespace Parameter = SoundParameter;

namespace
{

// Rests on the slots lying at equal distances, one behind the other; updateEffect finds the slot
// by dividing by it.
constexpr int effectSlotSize = Parameter::fxActive (1) - Parameter::fxActive (0);
// Values of voiceAssign: 1 is monophonic, and from 2 on they stand for exclusive groups.
constexpr int mono = 1, firstExclusiveGroup = 2;

// Both tests rest on the order of the parameter indices. A setting placed outside its range would
// be stored, but settingMoved would not pass it on.
bool belongsToArpeggiator (std::size_t index) { return index >= Parameter::arpActive && index <= Parameter::arpRandVel; }
bool belongsToEffect (std::size_t index) { return (int) index >= Parameter::fxActive (0) && (int) index <= Parameter::fx (3, 29); }

/** What an oscillator says in place of a sample that it looks for in vain. */
juce::String describeMissing (const juce::String& path, LoadError error)
{
    if (path.isEmpty())
        return {};

    // A preset's path goes on behind that of its bank.
    const auto folder = path.upToLastOccurrenceOf ("/", false, false);
    // For "Banks/Keys.sf2/Piano" the folder ends in .sf2, so the file is "Banks/Keys.sf2" and the
    // name "Keys.sf2". For "Drums/Kick.wav" the path itself is the file.
    const auto file = folder.endsWithIgnoreCase (".sf2") ? folder : path;
    const auto name = file.fromLastOccurrenceOf ("/", false, false);

    if (error != LoadError::notFound)
        return "Can't load " + name;

    // When the file itself is there, what wasn't found must be something that it refers to.
    return (resolveLibraryPath (file).existsAsFile() ? "Missing: samples of " : "Missing: ") + name;
}

/** A long name is cut off at its end. */
juce::String describeSet (const juce::String& name, int numMissing)
{
    // The number stands in front, where the cut can't reach it: 3 gives "3 samples missing: " and
    // then the name.
    return numMissing == 0 ? name : juce::String (numMissing) + (numMissing > 1 ? " samples missing: " : " sample missing: ") + name;
}

// Lets null through, so that the result of getLeaderVoice can be passed in while no voice sounds.
// The cast needs each voice of this layer to be an AurikVoice.
VoiceModulation* getModulationOf (Voice* voice) { return voice != nullptr ? &static_cast<AurikVoice*> (voice)->getModulation() : nullptr; }

} // namespace

AurikSound::AurikSound (BaseDocument& d, int p, AurikSynthesizer& s)
    : Sound (s), synthesizer (s), part (p), document (&d), values ((std::size_t) d.getNumParameters()), layerModulation (s, values, *this),
      triggerConditions (values, s)
{
    // The values go in without setParameter, so nothing follows from them yet. What depends on
    // them is brought up to date step by step below.
    for (std::size_t i = 0; i < values.size(); ++i)
        values.set (i, convertFrom0to1 (i, d.getValueNoUndo ((int) i)));

    // Displays show the slots before any audio runs. What the engine tells them is normalised, so that 0 is news.
    for (int lfo = 0; lfo < ModulationPlan::numLfos; ++lfo)
    {
        const auto index = Parameter::lfo1SlotOutput + lfo;
        document->setValueNoUndo (index, limitSlot (lfo, values[(std::size_t) Parameter::lfoSlotBlend (lfo)]));
        // show() drops a value that equals the stored one. limitSlot gives nothing below 0, so -1
        // makes sure that the first report gets through.
        values.set ((std::size_t) index, -1.0f);
    }

    provideDelayLines();

    // These two indices are enough for a slot, because the branch for the type in updateEffect
    // sends all settings along.
    for (int slot = 0; slot < (int) effects.size(); ++slot)
        for (const int index : { Parameter::fxActive (slot), Parameter::fxType (slot) })
            updateEffect ((std::size_t) index);

    updateArpeggiator();
    offerArpPattern (document->getStringValueNoUndo (Parameter::arpMidiData));

    setUnisonCount ((int) values[Parameter::unisonCount]);
    updateWindow();
}

//==============================================================================
Sample* AurikSound::findSample (int oscillator, int key, int velocity) const noexcept
{
    auto* multiSample = samples[(std::size_t) oscillator].get();
    // Null when the oscillator has no multisample. A newly loaded one is found here once
    // startBlock has taken it.
    return multiSample != nullptr ? multiSample->getSample (key, velocity) : nullptr;
}

// Loads on the calling thread. The document is told the outcome in either case: one text is the
// name of the set, the other what the oscillator shows, which may be an error or a count of
// missing samples.
void AurikSound::loadSamples (int oscillator, const juce::String& path, PackedSilence& silence, const MultiSampleManager::Progress& progress)
{
    auto error = LoadError::none;
    std::unique_ptr<MultiSample> loaded;

    if (path.isNotEmpty())
        loaded = juce::SharedResourcePointer<MultiSampleManager>()->loadMultiSample (resolveLibraryPath (path), error, silence, progress);

    auto bareName = loaded != nullptr ? path.toStdString() : std::string();
    const auto isSet = loaded != nullptr && loaded->name.isNotEmpty();
    // A name that the set brings along goes before that of its file.
    const auto name = isSet ? loaded->name : juce::String::fromUTF8 (withoutExtension (bareName).c_str());
    const auto shownName = loaded != nullptr ? describeSet (name, loaded->numMissing) : describeMissing (path, error);

    // Adding the oscillator to the first index works because the names of the oscillators lie side
    // by side.
    for (auto& [index, text] : { std::pair (Parameter::osc1SampleName, name), { Parameter::osc1CurrentSampleName, shownName } })
    {
        document->setStringValueNoUndo (index + oscillator, text);
        document->sendValueChanged (index + oscillator, 0.0f);
    }

    // After a failure, or for an empty path, null is offered in place of a set.
    samples[(std::size_t) oscillator].offer (std::move (loaded));
}

void AurikSound::setStringParameter (std::size_t index, const std::string& text)
{
    if (index == Parameter::arpMidiData)
        offerArpPattern (juce::String::fromUTF8 (text.c_str()));

    for (int oscillator = 0; oscillator < numOscillators; ++oscillator)
    {
        if ((int) index != Parameter::oscSamplePath (oscillator))
            continue;

        PackedSilence silence;
        loadSamples (oscillator, juce::String::fromUTF8 (text.c_str()), silence, [this] (float done)
        {
            synthesizer.reportProgress (done);
            return true;
        });

        // Progress ends at 0, not at 1, whether the load succeeded or not.
        synthesizer.reportProgress (0.0f);
    }
}

/** Damaged data leaves the pattern as it is. */
void AurikSound::offerArpPattern (const juce::String& midiData)
{
    if (auto next = ArpPattern::fromText (midiData))
        arpPattern.offer (std::move (next));
}

void AurikSound::doMessageThreadWork()
{
    // The other side of take() in startBlock: the audio side takes what is new, and this thread
    // collects.
    arpPattern.collect();

    for (auto& multiSample : samples)
        multiSample.collect();

    delayLines.collect();
    provideDelayLines();

    for (auto& effect : effects)
        effect.provideDevice();
}

// Finds out which filters and modifiers need delay lines and offers a larger set when one of them
// has none yet. It reads the document rather than the values, so a newly chosen type is met the
// next time this is called.
void AurikSound::provideDelayLines()
{
    DelayLines::Devices needed;
    std::size_t device = 0;

    // The order is the numbering of the devices: two for each filter, then the modifiers. A comb
    // as filter 1 sets the first two bits.
    for (const auto type : { Parameter::filter1Type, Parameter::filter1Type, Parameter::filter2Type, Parameter::filter2Type })
        needed[device++] = document->getPlainValueAsInt (type) == (int) VoiceFilter::Type::comb;

    for (int modifier = 0; modifier < ModulationPlan::numModifiers; ++modifier)
        needed[device++] = Modifier::isDelay ((Modifier::Operation) document->getPlainValueAsInt (Parameter::modifierOperation (modifier)));

    // Nothing is built unless a device is needed that had no lines before.
    if ((needed & ~delayingDevices).none())
        return;

    // Devices are added and never taken away, so switching a filter to comb and back again builds
    // one set, not several. With 0011 present and 1100 needed, the new set serves 1111.
    delayingDevices |= needed;
    delayLines.offer (std::make_unique<DelayLines> (delayingDevices, synthesizer.getNumVoices()));
}

//==============================================================================
float AurikSound::convertFrom0to1 (std::size_t index, float normalised) const
{
    return AurikParameterManager::getDescriptor (DocumentType::sound, (int) index).toPlainValue (normalised);
}

float AurikSound::convertTo0to1 (std::size_t index, float value) const
{
    return AurikParameterManager::getDescriptor (DocumentType::sound, (int) index).toNormalisedValue (value);
}

void AurikSound::setParameter (std::size_t index, float value)
{
    // An index beyond the parameters is ignored.
    if (index >= values.size())
        return;

    // Must come before the switch, as the update methods called there read the new value from
    // here.
    values.set (index, value);

    // Just a note for startBlock, which renews the plans once however many values have changed
    // since.
    hasModulationChanged = hasModulationChanged || LayerModulation::dependsOn (index);

    switch (index)
    {
        case Parameter::lowKey:
        case Parameter::highKey:
        case Parameter::lowVel:
        case Parameter::highVel: updateWindow(); break;

        case Parameter::unisonCount: setUnisonCount ((int) value); break;

        case Parameter::mute: updateGate(); break;
        case Parameter::solo: synthesizer.updateSolo(); break;

        case Parameter::sustainPedal:
        case Parameter::sustainPedalActive: updateSustain(); break;

        case Parameter::sostenutoPedal:
        case Parameter::sostenutoPedalActive: updateSostenuto(); break;

        // A parameter that belongs neither to the arpeggiator nor to an effect leaves settingMoved
        // without further work.
        default: settingMoved ((int) index, synthesizer.getClock()); break;
    }
}

void AurikSound::settingMoved (int parameter, std::int64_t time)
{
    const auto index = (std::size_t) parameter;

    // The arpeggiator's settings are put together anew as a whole, whichever of them has moved.
    if (belongsToArpeggiator (index))
        return updateArpeggiator();

    if (! belongsToEffect (index))
        return;

    // What came before is heard as it was.
    if (! isSilent())
        playEffects (synthesizer.getPosition (time));

    // Must follow playEffects. For a change at sample 200 of the block, the effects have by then
    // played samples 0 to 199 with the old setting, and the rest gets the new one.
    updateEffect (index);
}

// Passes one value on to the effect in its slot. The index must be one that belongsToEffect
// accepts.
void AurikSound::updateEffect (std::size_t index)
{
    // Whole division finds the slot: if slots were 32 indices apart, an offset of 40 would lie in
    // slot 1.
    const auto slot = ((int) index - Parameter::fxActive (0)) / effectSlotSize;
    auto& effect = effects[(std::size_t) slot];

    if ((int) index == Parameter::fxActive (slot))
        return effect.setActive (values[index] >= 0.5f);

    if ((int) index == Parameter::fxType (slot))
    {
        effect.setKind ((int) values[index]);

        // The type decides what each setting means, so after a change of type they all have to be
        // worked out and sent again.
        for (int setting = 0; setting < Effect::numSettings; ++setting)
            effect.setSetting (setting, getEffectSetting (slot, setting));

        return;
    }

    // What is neither the switch nor the type counts as a setting, numbered from fx (slot, 0).
    const auto setting = (int) index - Parameter::fx (slot, 0);
    effect.setSetting (setting, getEffectSetting (slot, setting));
}

/** What a value means depends on the effect in the slot. What is chosen from a list is not for modulation: another type would need
    another device. */
float AurikSound::getEffectSetting (int slot, int setting) const noexcept
{
    const auto index = Parameter::fx (slot, setting);
    const auto effect = AurikParameterManager::getEffectParameterDescriptors ((int) values[(std::size_t) Parameter::fxType (slot)]);
    // An effect may have fewer rows than the slot has settings. The count is tested first, as it
    // guards the access to the row; a setting without one takes the value from layerModulation.
    const auto isStepped = setting < effect.count && effect.rows[setting].isStepped();
    return isStepped ? effect.rows[setting].toPlainValue (values[(std::size_t) index]) : layerModulation.getValue (index);
}

void AurikSound::updateWindow()
{
    // Rounds rather than cuts off, as a converted value may fall just short: 59.9999 must be key
    // 60, not 59.
    const auto limit = [this] (int index) { return (int) std::lround (values[(std::size_t) index]); };
    setWindow ({ limit (Parameter::lowKey), limit (Parameter::highKey), limit (Parameter::lowVel), limit (Parameter::highVel) });
}

/** The pedals hold the keys of an arpeggio, not its notes. */
bool AurikSound::isSustainPedalDown() const
{
    // The product joins pedal and switch: 1 * 1 passes 0.5, while a switch at 0 makes it 0
    // wherever the pedal stands.
    return ! arpeggiator.getSettings().isActive && values[Parameter::sustainPedal] * values[Parameter::sustainPedalActive] > 0.5f;
}

void AurikSound::updateSustain()
{
    // The arpeggiator hears of the pedal even while it is off. The voices below are told that the
    // pedal is up as long as the arpeggiator is on.
    arpeggiator.setSustain (values[Parameter::sustainPedal] * values[Parameter::sustainPedalActive] > 0.5f);

    for (auto* voice : getVoices())
        voice->setSustain (isSustainPedalDown());
}

/** The pedal catches keys only in the moment in which it goes down. */
void AurikSound::updateSostenuto()
{
    const auto isDown = ! arpeggiator.getSettings().isActive && values[Parameter::sostenutoPedal] * values[Parameter::sostenutoPedalActive] > 0.5f;

    // Voices are told of a change of state alone. If the pedal moves from 0.6 to 0.9 it was down
    // already, and keys struck in between are not caught.
    if (std::exchange (isSostenutoDown, isDown) != isDown)
        for (auto* voice : getVoices())
            voice->setSostenuto (isDown);
}

// These switches stand above the layer's own: updateArpeggiator needs both to be on.
void AurikSound::setArpSwitches (bool isActive, bool isLatched)
{
    areArpsActive = isActive;
    areArpsLatched = isLatched;
    updateArpeggiator();
}

// Gathers the settings from values and modulation and hands them over in one piece. Called for a
// change of a single setting too, so it must not rely on what has changed.
void AurikSound::updateArpeggiator()
{
    const auto isOn = [this] (int index) { return values[(std::size_t) index] >= 0.5f; };
    const auto number = [this] (int index) { return (int) values[(std::size_t) index]; };

    // Time that is no number would never pass.
    const auto modulated = [this] (int index)
    {
        const auto value = layerModulation.getValue (index);
        // Comparing with NaN gives false, so NaN ends at 0 as negative values do; 1.3 becomes 1.
        return value > 0.0f ? std::min (value, 1.0f) : 0.0f;
    };

    Arpeggiator::Settings s;
    s.isActive = areArpsActive && isOn (Parameter::arpActive);
    s.isLatched = areArpsLatched && isOn (Parameter::arpLatch);
    s.isFrozen = isOn (Parameter::arpFreeze);

    // The numbers of the parameter must follow the order of the enum, in which 0 is up, 1 down and
    // 2 cascade. The same holds for the sort order and the note range.
    s.direction = (Arpeggiator::Direction) number (Parameter::arpDirection);
    s.sortOrder = (Arpeggiator::SortOrder) number (Parameter::arpSortOrder);
    s.octaveRange = number (Parameter::arpOctaveRange);
    s.maxNotes = number (Parameter::arpMaximumNotes); // as its text says

    // The clock is modulated while it is still normalised and then converted. The note length
    // below takes its plain value without modulation.
    s.clock = toArpStepLength (modulated (Parameter::arpClock));
    s.length = toArpNoteLength (values[Parameter::arpLength]);
    s.swing = values[Parameter::arpSwing];
    s.numSteps = number (Parameter::arpStepCount);

    s.randomPosition = modulated (Parameter::arpRandPosition);
    s.randomLength = modulated (Parameter::arpRandLength);
    s.randomVelocity = modulated (Parameter::arpRandVel);

    s.hasFixedVelocity = isOn (Parameter::arpVelocityMode);
    s.fixedVelocity = number (Parameter::arpFixVelocity);

    s.noteRange = (Arpeggiator::NoteRange) number (Parameter::arpNoteMode);
    s.lowestNote = number (Parameter::arpLowestNote);
    s.highestNote = number (Parameter::arpHighestNote);

    // Has to be read before setSettings, after which getSettings returns the new state.
    const auto wasActive = arpeggiator.getSettings().isActive;
    arpeggiator.setSettings (s);

    if (s.isActive != wasActive)
    {
        // Whether the pedals hold the voices depends on isActive. If the arpeggiator goes on while
        // the sustain pedal is down, this tells the voices that it is up.
        updateSustain();
        updateSostenuto();
    }
}

//==============================================================================
void AurikSound::controllerChange (std::int64_t, int, int controller, int value)
{
    // The trigger conditions hear of every controller, also of those that have no parameter here.
    triggerConditions.controllerChange (controller, value);

    if (controller == resetAllControllers)
        resetControllers();
    else if (const auto index = getParameterOfController (controller); index != noParameter)
        setController (index, (float) value / 127.0f);
}

void AurikSound::channelPressure (std::int64_t, int, int value) { setController (Parameter::pressure, (float) value / 127.0f); }
void AurikSound::pitchBend (std::int64_t, int, int value) { setController (Parameter::pitchBend, (float) value / 16383.0f); }

void AurikSound::setController (int index, float normalised)
{
    setParameterFrom0to1 ((std::size_t) index, normalised);
    // Reported under the number of this layer, unlike the instrument's own controllers.
    synthesizer.reportChangedValue (getParameterId (DocumentType::sound, part, index), normalised);
}

//==============================================================================
bool AurikSound::isMonophonic() const { return (int) values[Parameter::voiceAssign] == mono; }
bool AurikSound::isSolo() const { return values[Parameter::solo] > 0.5f; }
bool AurikSound::isMuted() const { return values[Parameter::mute] > 0.5f; }

/** The voices hear of it as a change of the volume. */
void AurikSound::updateGate()
{
    Sound::updateGate();
    // Writes the same value back; setting it is what makes the voices look again. The gate has to
    // be updated first.
    values.set (Parameter::volume, values[Parameter::volume]);
}

// Values 0 and 1 give group 0, 2 gives group 1 and 3 gives group 2.
int AurikSound::getExclusiveGroup() const { return std::max (0, (int) values[Parameter::voiceAssign] - firstExclusiveGroup + 1); }

void AurikSound::noteOn (std::int64_t source, int channel, int note, int retrigger, int tag, float pitchOffset, float velocity)
{
    // Comes before the new note starts, so that its own voice isn't among those that are silenced.
    synthesizer.silenceExclusiveGroup (getExclusiveGroup());

    // The first note of a silent layer starts the layer's modulation; later ones find it running.
    // This must precede Sound::noteOn, after which the layer may have a voice. removeVoice is the
    // counterpart.
    if (getVoices().empty())
    {
        NoteStart start;
        start.channel = channel;
        start.note = note;
        start.pitchOffset = pitchOffset;
        start.velocity = velocity;
        start.legato = true; // Free LFOs run on.
        layerModulation.start (start);
    }

    Sound::noteOn (source, channel, note, retrigger, tag, pitchOffset, velocity);
}

void AurikSound::releaseAllNotes (int channel)
{
    arpeggiator.releaseKeys (channel);
    triggerConditions.releaseAllKeys();
    Sound::releaseAllNotes (channel);
}

void AurikSound::forgetNotes()
{
    Sound::forgetNotes();
    // Ends the arpeggiator's notes at once, whereas releaseKeys in releaseAllNotes lets them sound
    // to their end.
    arpeggiator.stop();
    triggerConditions.releaseAllKeys();
}

bool AurikSound::acceptsNote (int key, int velocity)
{
    // The conditions are asked last, so a note outside the window never reaches them. They are
    // told whether the layer is sounding already.
    return Sound::acceptsNote (key, velocity) && triggerConditions.allowNote (! getVoices().empty());
}

//==============================================================================
void AurikSound::prepare (std::size_t newBlockSize, float newSampleRate)
{
    Sound::prepare (newBlockSize, newSampleRate);
    arpeggiator.prepare (newSampleRate);

    layerModulation.prepare (newSampleRate);

    for (auto& effect : effects)
        effect.prepare (newSampleRate);
}

void AurikSound::reset()
{
    for (auto& effect : effects)
        effect.reset();
}

void AurikSound::setTempo (double beatsPerMinute)
{
    arpeggiator.setTempo (beatsPerMinute);

    // The effects are given a time in seconds from the synthesizer instead of the beats per
    // minute.
    for (auto& effect : effects)
        effect.setTempo (synthesizer.getSeconds ({ 1.0f, "" }));
}

void AurikSound::startBlock()
{
    // processMix sets hasPlayed. If it hasn't run since the last call, the effects learn that
    // there was a gap.
    const auto wasSilent = ! std::exchange (hasPlayed, false);

    for (auto& effect : effects)
        effect.startBlock (wasSilent);

    // New samples are taken here, between blocks, so that a set doesn't change while a block is
    // being played.
    for (auto& multiSample : samples)
        multiSample.take();

    // The arpeggiator keeps a pointer to the pattern and doesn't own it, so it must be given the
    // new one as soon as that is taken.
    if (arpPattern.take())
        arpeggiator.setPattern (*arpPattern.get());

    // The rising number shows a user of the former lines that others have taken their place.
    if (delayLines.take())
        ++delayLinesVersion;

    // The layer's plan depends on whether someone is watching, so a change of that calls for a new
    // plan too.
    if (const auto isWatchedNow = synthesizer.isWatched(); std::exchange (isWatched, isWatchedNow) != isWatchedNow)
        hasModulationChanged = true;

    if (std::exchange (hasModulationChanged, false))
        updateModulation();
}

/** A step of the layer finds its notes together, and the latest one where it will be in the next sample. */
std::size_t AurikSound::beginStretch()
{
    if (layerModulation.isStepDue())
    {
        // The other voices join the LFOs of the first one, which sets the measure and is therefore
        // left out.
        if (layerModulation.doNotesDriftApart())
            for (auto* voice : getVoices())
                if (voice != getVoices().front())
                    getModulationOf (voice)->joinMonophonicLfos (*getModulationOf (getVoices().front()));

        // Must happen before layerModulation.beginStretch below, which is given this voice's
        // modulation.
        if (auto* leader = getLeaderVoice())
            static_cast<AurikVoice*> (leader)->modulateAhead();
    }

    // Without a voice null goes in, and the layer's modulation runs on its own.
    return layerModulation.beginStretch (getModulationOf (getLeaderVoice()));
}

void AurikSound::advanceClock (std::size_t numSamples)
{
    // numSamples must not reach beyond the arpeggiator's next event, which would otherwise be
    // passed over. The modulation takes the synthesizer's clock instead of a number of samples.
    arpeggiator.advance (numSamples);
    layerModulation.advance (synthesizer.getClock(), getModulationOf (getLeaderVoice()));
}

void AurikSound::removeVoice (Voice& voice)
{
    // The voice has to leave the list first; an empty list then shows that it was the last one.
    Sound::removeVoice (voice);

    // The modulation ends where the voice did, not at the edge of the block: with the clock at
    // 48000 and an end position of 37, that is 48037.
    if (getVoices().empty())
        layerModulation.end (synthesizer.getClock() + (std::int64_t) voice.getEndPosition(), *getModulationOf (&voice));
}

void AurikSound::updateModulation()
{
    // The order counts: the plan of the voices needs the shared envelopes, which are read after
    // the layer's plan has been updated.
    layerModulation.updatePlan (isWatched);
    modulationPlan.update (values, ModulationPlan::Scope::voices, layerModulation.getSharedEnvelopes());
}

void AurikSound::renderVoices (Voice* const* group, int count, float* const* out, std::size_t numSamples)
{
    AurikVoice::render (group, count, out, numSamples);
}

bool AurikSound::isRinging() const
{
    // One ringing effect is enough, even when no voice sounds any more.
    return std::any_of (effects.begin(), effects.end(), [] (auto& effect) { return effect.isRinging(); });
}

/** Lets what the voices have sent pass through the effects, up to this place in the block. */
void AurikSound::playEffects (std::size_t end)
{
    // effectPosition tells how far the effects have come in this block. With calls for 200, 200
    // and 512, they play 200 samples, none, and then 312.
    if (end <= effectPosition)
        return;

    // The mix has four channels: 0 and 1 are dry, 2 and 3 go to the effects and are replaced by
    // what comes out.
    auto* const* channels = getMix();
    float* const sent[] { channels[2] + effectPosition, channels[3] + effectPosition };

    // The slots work in a row on the same samples, so each effect hears the result of the one
    // before.
    for (auto& effect : effects)
        effect.process (sent, end - effectPosition);

    effectPosition = end;
}

/** What comes out of the effects joins the dry sound. */
void AurikSound::processMix (float* const* out, std::size_t numSamples)
{
    hasPlayed = true;
    playEffects (numSamples);
    // The next block starts at its first sample again. Left at the end of this one, it would make
    // playEffects skip that part of the next.
    effectPosition = 0;
    auto* const* channels = getMix();

    for (std::size_t channel = 0; channel < 2; ++channel)
    {
        // Dry and wet are joined in the layer's own channel first, so that the meter below hears
        // this layer alone. The output is added to, not overwritten, as it may hold other layers.
        juce::FloatVectorOperations::add (channels[channel], channels[channel + 2], (int) numSamples);
        juce::FloatVectorOperations::add (out[channel], channels[channel], (int) numSamples);

        if (isWatched)
            meters[channel].listen (channels[channel], numSamples);
    }
}

void AurikSound::reportDisplayValues (float secondsSinceLast)
{
    const auto left = meters[0].update (secondsSinceLast), right = meters[1].update (secondsSinceLast);
    show (Parameter::vuLeft, left);
    show (Parameter::vuRight, right);
    // The louder side, not a sum: 0.3 and 0.5 show 0.5.
    show (Parameter::vuSum, std::max (left, right));

    for (int i = 0; i < ModulationPlan::numLfos; ++i)
        reportLfo (i);
}

/** As the latest note hears it, or as it runs without one */
void AurikSound::reportLfo (int number)
{
    const auto* leader = getModulationOf (getLeaderVoice());
    // The latest note goes first if it has this LFO of its own, then the layer; when neither has
    // it, lfo stays null.
    const auto* modulation = leader != nullptr && leader->findLfo (number) != nullptr ? leader : layerModulation.get();
    const auto* lfo = modulation != nullptr ? modulation->findLfo (number) : nullptr;

    // Without a running LFO the blend is the plain value, free of modulation.
    const auto blend = lfo != nullptr ? modulation->getValue (Parameter::lfoSlotBlend (number)) : values[(std::size_t) Parameter::lfoSlotBlend (number)];
    show (Parameter::lfo1SlotOutput + number, limitSlot (number, blend));

    // Output and phase then keep what was shown last.
    if (lfo == nullptr)
        return;

    // Brings -1 to 1 into the 0 to 1 of the display: -1 gives 0, and 0 gives 0.5.
    show (Parameter::lfo1Output + number, 0.5f + 0.5f * lfo->getParameter (MultiLFO::output));
    show (Parameter::lfo1Phase + number, 0.5f + 0.5f * lfo->getParameter (MultiLFO::phase));
}

float AurikSound::limitSlot (int lfo, float blend) const
{
    // The end of the slots in use is the limit: a slot count value of 3 allows (3 + 1) / 8 = 0.5,
    // so a blend of 0.8 is shown as 0.5. A value of 7 allows the full range.
    return std::clamp (blend, 0.0f, (values[(std::size_t) Parameter::lfoSlotCount (lfo)] + 1.0f) / 8.0f);
}

void AurikSound::show (int index, float value)
{
    // Values that stand still are not reported again, which matters as this is called for every
    // display each time.
    if (values[(std::size_t) index] == value)
        return;

    values.show ((std::size_t) index, value);
    synthesizer.reportChangedValue (getParameterId (DocumentType::sound, part, index), value);
}

} // namespace fennik
