/*
 * Builds a playable instrument from its document and keeps its values in step with a sequencer for
 * the macros. Construction turns the document's normalised values into plain ones, passes them to
 * the sequencer and then makes one layer per sound child, with its samples. Later changes arrive
 * at setParameter, while MIDI controllers become normalised values that are stored and reported to
 * the synthesizer. The sequencer must be moved on to the synthesizer's clock before a change
 * reaches it, and doMessageThreadWork carries its lanes back into the document.
 */
#include "instrument/engine/AurikInstrument.h"

#include "instrument/engine/AurikSound.h"
#include "instrument/engine/AurikSynthesizer.h"
#include "instrument/engine/ControllerParameters.h"
#include "instrument/model/AurikParameterManager.h"

namespace fennik
{

/** The window's switches for all layers are awake before any audio runs. */
static void showArpSwitches (BaseDocument& instrument)
{
    const auto show = [&instrument] (int index, int indicator)
    {
        auto isOn = false;

        // One layer whose switch is at 0.5 or above is enough: 0, 1, 0 lights the indicator.
        // Without layers it stays 0.
        for (int part = 0; part < instrument.getNumChildrenOfType (DocumentType::sound); ++part)
            isOn = isOn || instrument.findChild (DocumentType::sound, part)->getValueNoUndo (index) >= 0.5f;

        instrument.setValueNoUndo (indicator, isOn ? 1.0f : 0.0f);
    };

    show (SoundParameter::arpActive, InstrumentParameter::anyArpActive);
    show (SoundParameter::arpLatch, InstrumentParameter::anyArpLatched);
}

AurikInstrument::AurikInstrument (BaseDocument& d, int n, AurikSynthesizer& s)
    : synthesizer (s), number (n), document (&d), values ((std::size_t) d.getNumParameters()),
      sequencer (AutomationLanes (d.getStringValueNoUndo (InstrumentParameter::modSeqPattern)))
{
    // Comes before the values are copied below, so that the copy holds the fresh indicators.
    showArpSwitches (*document);

    for (std::size_t i = 0; i < values.size(); ++i)
        values[i] = convertFrom0to1 (i, document->getValueNoUndo ((int) i));

    // The loop below sends the same value to changeLength. By then the sequencer has been told it
    // here, so the loop brings no new length.
    sequencer.restoreLength (values[InstrumentParameter::modSeqLength]);

    for (int i = 0; i < (int) values.size(); ++i)
        updateSequencer (i);

    loadSounds();
}

/** Each layer counts as one step of the progress, and so does each of its sample paths. */
void AurikInstrument::loadSounds()
{
    const auto getPath = [] (BaseDocument& sound, int oscillator) { return sound.getStringValueNoUndo (SoundParameter::oscSamplePath (oscillator)); };
    const auto numSounds = document->getNumChildrenOfType (DocumentType::sound);
    int numSteps = numSounds, numDone = 0;
    PackedSilence silence;

    for (int part = 0; part < numSounds; ++part)
        for (int oscillator = 0; oscillator < AurikSound::numOscillators; ++oscillator)
            numSteps += getPath (*document->findChild (DocumentType::sound, part), oscillator).isNotEmpty() ? 1 : 0;

    // With two layers and two sample paths there are 4 steps. When the first layer is made and its
    // first sample half loaded, this reports (1 + 0.5) / 4 = 0.375.
    const auto report = [&] (float partOfStep)
    {
        synthesizer.reportProgress (((float) numDone + partOfStep) / (float) numSteps);
        return true;
    };

    for (int part = 0; part < numSounds; ++part)
    {
        auto& soundDocument = *document->findChild (DocumentType::sound, part);
        auto sound = std::make_unique<AurikSound> (soundDocument, part, synthesizer);
        ++numDone;
        report (0.0f);

        for (int oscillator = 0; oscillator < AurikSound::numOscillators; ++oscillator)
        {
            if (const auto path = getPath (soundDocument, oscillator); path.isNotEmpty())
            {
                sound->loadSamples (oscillator, path, silence, report);
                // A path that fails to load counts as well, so numDone still reaches numSteps.
                ++numDone;
            }
        }

        // Layers are appended in the order of their documents, so a layer's index here equals its
        // part number.
        sounds.push_back (std::move (sound));
    }
}

void AurikInstrument::prepare (std::size_t newBlockSize, float newSampleRate)
{
    AudioObject::prepare (newBlockSize, newSampleRate);

    for (auto& sound : sounds)
        sound->prepare (blockSize, sampleRate);
}

float AurikInstrument::convertFrom0to1 (std::size_t index, float normalised) const
{
    return AurikParameterManager::getDescriptor (DocumentType::instrument, (int) index).toPlainValue (normalised);
}

float AurikInstrument::convertTo0to1 (std::size_t index, float value) const
{
    return AurikParameterManager::getDescriptor (DocumentType::instrument, (int) index).toNormalisedValue (value);
}

//==============================================================================
void AurikInstrument::setParameter (std::size_t index, float value)
{
    values[index] = value;
    // The time up to now is played with the old settings first; the change then applies from the
    // present on.
    sequencer.moveOn (synthesizer.getClock());
    updateSequencer ((int) index);
}

void AurikInstrument::updateSequencer (int index)
{
    const auto value = values[(std::size_t) index];

    switch (index)
    {
        case InstrumentParameter::modSeqActive: sequencer.setPlaying (value >= 0.5f); break;
        case InstrumentParameter::modSeqLoop:   sequencer.setLooping (value >= 0.5f); break;
        case InstrumentParameter::modSeqLength: sequencer.changeLength (value); break;
        // The macros have the same indices in the instrument as in a layer, hence SoundParameter.
        case SoundParameter::macro (0):         sequencer.macroMoved (0, value); break;
        case SoundParameter::macro (1):         sequencer.macroMoved (1, value); break;
        default: break;
    }
}

MacroSequencer& AurikInstrument::getSequencer() noexcept
{
    sequencer.moveOn (synthesizer.getClock());
    return sequencer;
}

void AurikInstrument::doMessageThreadWork()
{
    for (auto& sound : sounds)
        static_cast<AurikSound&> (*sound).doMessageThreadWork();

    if (! sequencer.updateLanes())
        return;

    document->setStringValueNoUndo (InstrumentParameter::modSeqPattern, sequencer.getLanes().toString());
    // The pattern is a text and has no number to report, so 0 goes along with its id.
    synthesizer.reportChangedValue (getParameterId (DocumentType::instrument, 0, InstrumentParameter::modSeqPattern), 0.0f);
}

//==============================================================================
void AurikInstrument::controllerChange (std::int64_t, int, int controller, int value)
{
    if (controller == resetAllControllers)
    {
        for (const int index : { SoundParameter::modWheel, SoundParameter::sustainPedal, SoundParameter::sostenutoPedal,
                                 SoundParameter::pressure })
            setController (index, 0.0f);

        // These two don't rest at 0: expression returns to full, and the bend to its middle, as
        // 8192 / 16383 is about 0.5.
        setController (SoundParameter::midiExpression, 1.0f);
        pitchBend (0, 0, 8192);
    }
    else if (const auto index = getParameterOfController (controller); index != noParameter)
    {
        // MIDI's 0 to 127 becomes 0 to 1. A controller that has no parameter never gets here.
        setController (index, (float) value / 127.0f);
    }
}

void AurikInstrument::channelPressure (std::int64_t, int, int value) { setController (SoundParameter::pressure, (float) value / 127.0f); }
void AurikInstrument::pitchBend (std::int64_t, int, int value) { setController (SoundParameter::pitchBend, (float) value / 16383.0f); }

void AurikInstrument::setController (int index, float normalised)
{
    setParameterFrom0to1 ((std::size_t) index, normalised);
    synthesizer.reportChangedValue (getParameterId (DocumentType::instrument, 0, index), normalised);
}

} // namespace fennik
