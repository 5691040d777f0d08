/*
 * Plays a note by drawing fixed steps from a circuit and adding them to blocks of whatever length
 * is asked for. started() builds the circuit if need be and sets two counters: the samples still
 * to wait, and how much of the latest step is used up. render() works these off, then computes
 * further steps for several voices at once. Apart from setTuning(), what reaches into the circuit
 * expects makeReady() or started() to have come first.
 */
#include "instrument/engine/AurikVoice.h"

#include "instrument/engine/AurikSound.h"
#include "instrument/engine/AurikSynthesizer.h"
#include "instrument/model/ParameterIndices.h"

#include <algorithm>
#include <functional>

namespace fennik
{

namespace Parameter = SoundParameter;

static constexpr auto stepSize = VoiceCircuit::stepSize;

AurikVoice::AurikVoice (AurikSynthesizer& s) : synthesizer (s), number (s.getNumVoices()) {}

void AurikVoice::prepare (float newSampleRate)
{
    sampleRate = newSampleRate;
    // A circuit is built for one sample rate, so the old one goes; makeReady() builds the next at
    // the new rate.
    circuit.reset();
}

void AurikVoice::makeReady()
{
    if (! circuit.has_value())
        circuit.emplace (synthesizer, number, sampleRate, tuning);
}

void AurikVoice::rehearse (const Sound& layer) { circuit->rehearse (static_cast<const AurikSound&> (layer)); }

void AurikVoice::setTuning (float noteAInHz)
{
    tuning = noteAInHz;

    if (circuit.has_value())
        circuit->setTuning (tuning);
}

void AurikVoice::setPolyPressure (float pressure) { circuit->getModulation().setSource (ModulationSource::polyPressure, pressure); }
float AurikVoice::getLevel() const { return circuit->getModulation().getAmplitude().getLevelForStage(); }
float AurikVoice::getPitch() const { return circuit->getModulation().getPitch(); }

//==============================================================================
void AurikVoice::started()
{
    makeReady();

    const auto& layer = static_cast<AurikSound&> (*getSound());
    const auto& note = getNote();
    const auto* before = static_cast<AurikVoice*> (note.previousVoice);
    const auto goesOn = before == this;

    VoiceModulation::Previous previous { layer.getModulation(), false, false };

    // On the same voice the note's legato flag decides the last value; on another, its key must
    // still be down and the voice not stolen. With no voice before, the layer's modulation stands
    // in and both flags stay false.
    if (before != nullptr)
        previous = { &before->circuit->getModulation(), true, goesOn ? note.legato : before->isKeyDown() && ! before->isStolen() };

    circuit->start (layer, note, previous);

    // A note that goes on in the same voice finishes the current step and has no delay. Any other
    // counts that step as used up, so that nothing of an earlier note is heard.
    if (! goesOn)
    {
        samplesUntilStart = getTriggerDelay();
        numDelivered = stepSize;
    }

    // With 10 of 16 samples delivered and no wait, the next step begins 6 samples from now; after
    // a new start with a delay of 100, it is 100 + 16 - 16 = 100.
    circuit->getModulation().setNextStep (synthesizer.getClock() + (std::int64_t) (samplesUntilStart + stepSize - numDelivered));
}

std::size_t AurikVoice::getTriggerDelay() const
{
    const auto& values = static_cast<AurikSound&> (*getSound()).getValues();
    const auto delay = values[Parameter::triggerDelayClockActive] >= 0.5f
                           ? synthesizer.getSeconds (getTempoDivision (delayDivisions, values[Parameter::triggerDelayClock]))
                           : values[Parameter::triggerDelayTime]; // in seconds, and its text says so

    return (std::size_t) (std::max (0.0f, delay) * sampleRate);
}

void AurikVoice::released() { circuit->getModulation().release (getReleaseVelocity()); }

void AurikVoice::fadeOut()
{
    circuit->getModulation().fadeOut();
    // A note that still waits has nothing to fade, so it is over at once.
    finished = samplesUntilStart > 0;
}

void AurikVoice::ended() { circuit->end(); }

void AurikVoice::modulateAhead()
{
    // Within a step the modulation has already been computed; to advance it there would run ahead
    // of the sound.
    if (samplesUntilStart == 0 && numDelivered == stepSize && ! finished)
        circuit->getModulation().advanceAhead();
}

//==============================================================================
void AurikVoice::render (Voice* const* voices, int count, float* const* out, std::size_t numSamples)
{
    std::array<std::size_t, VoiceCircuit::mostTogether> positions {};
    const auto getVoice = [voices] (int i) -> AurikVoice& { return static_cast<AurikVoice&> (*voices[i]); };

    // After this pass, a voice with room left in the block has used up its step and needs a new
    // one.
    for (int i = 0; i < count; ++i)
    {
        auto& position = positions[(std::size_t) i];
        position = getVoice (i).wait (numSamples);
        position += getVoice (i).deliver (out, position, numSamples);
    }

    for (;;)
    {
        std::array<VoiceCircuit*, VoiceCircuit::mostTogether> circuits;
        std::array<int, VoiceCircuit::mostTogether> numbers;
        std::size_t numBusy = 0;

        for (int i = 0; i < count; ++i)
        {
            if (positions[(std::size_t) i] < numSamples && ! getVoice (i).finished)
            {
                numbers[numBusy] = i;
                circuits[numBusy++] = &*getVoice (i).circuit;
            }
        }

        if (numBusy == 0)
            return;

        VoiceCircuit::process (circuits.data(), numBusy);

        for (std::size_t i = 0; i < numBusy; ++i)
        {
            auto& voice = getVoice (numbers[i]);
            auto& position = positions[(std::size_t) numbers[i]];
            // Positions may differ between voices. A block of 40 takes 16, 16 and 8 samples from a
            // new voice, and the other 8 open the next block.
            voice.numDelivered = 0;
            position += voice.deliver (out, position, numSamples);
        }
    }
}

/** How many of the samples pass before the note begins. */
std::size_t AurikVoice::wait (std::size_t numSamples)
{
    const auto numSilent = std::min (samplesUntilStart, numSamples);
    samplesUntilStart -= numSilent;
    return numSilent;
}

/** Adds what the circuit has ready, and answers how many samples that were. */
std::size_t AurikVoice::deliver (float* const* out, std::size_t position, std::size_t numSamples)
{
    const auto count = std::min (stepSize - numDelivered, numSamples - position);

    for (std::size_t channel = 0; channel < circuit->getNumOutputs(); ++channel)
    {
        auto* const mix = out[channel] + position;
        const auto& step = circuit->getOutput()[channel];

        // A whole step implies that numDelivered is 0, so step is read from its start. The local
        // sum can't overlap the output, which helps to vectorise the loop.
        if (count == stepSize)
        {
            VoiceCircuit::Step sum;
            std::copy_n (mix, stepSize, sum.begin());
            std::transform (sum.begin(), sum.end(), step.begin(), sum.begin(), std::plus<float>());
            std::copy_n (sum.begin(), stepSize, mix);
        }
        else
        {
            std::transform (mix, mix + count, step.begin() + numDelivered, mix, std::plus<float>());
        }
    }

    numDelivered += count;

    // The last step has to be delivered in full first, even if that takes another block.
    // endPosition is the sample after it: 32 + 16 = 48.
    if (! finished && numDelivered == stepSize && circuit->isOver())
    {
        finished = true;
        endPosition = count > 0 ? position + count : 0; // A note may end while it waits for its start.
    }

    return count;
}

} // namespace fennik
