#include "instrument/engine/LayerModulation.h"

#include <algorithm>

namespace fennik
{

namespace Parameter = SoundParameter;

LayerModulation::LayerModulation (AurikSynthesizer& s, const ParameterValues& v, Listener& l) : synthesizer (s), values (v), listener (l) {}

void LayerModulation::prepare (float newSampleRate)
{
    sampleRate = newSampleRate;
    modulation.reset();
}

bool LayerModulation::dependsOn (std::size_t parameter) noexcept
{
    const auto isOneOf = [parameter] (int first, int second, int number)
    {
        const auto position = (int) parameter - first, distance = second - first;
        return position >= 0 && position % distance == 0 && position / distance < number;
    };

    return ModulationPlan::dependsOn (parameter) || isOneOf (Parameter::lfoMonoActive (0), Parameter::lfoMonoActive (1), ModulationPlan::numLfos)
        || isOneOf (Parameter::envTrigger (0), Parameter::envTrigger (1), ModulationPlan::numEnvelopes);
}

void LayerModulation::updatePlan (bool isWatched)
{
    ModulationSource::Set wanted;
    isNeeded = isWatched;

    for (int i = 0; i < ModulationPlan::numLfos; ++i)
    {
        const auto isMono = values[(std::size_t) Parameter::lfoMonoActive (i)] >= 0.5f;
        isNeeded = isNeeded || isMono;

        if (isMono || isWatched)
            wanted.add (ModulationSource::lfo (i));
    }

    plan.update (values, ModulationPlan::Scope::layer, wanted);

    const auto& destinations = plan.getDestinations();
    isMovingSettings = std::any_of (destinations.begin(), destinations.end(), [] (auto& d) { return ModulationPlan::isInLayer (d.parameter); });
    isNeeded = isNeeded || isMovingSettings;
}

ModulationSource::Set LayerModulation::getSharedEnvelopes() const noexcept
{
    ModulationSource::Set shared;

    for (int i = 0; i < ModulationPlan::numEnvelopes; ++i)
        if (plan.needsEnvelope (i) && values[(std::size_t) Parameter::envTrigger (i)] >= 1.0f)
            shared.add (ModulationSource::env1 + i);

    return shared;
}

void LayerModulation::start (const NoteStart& note)
{
    if (! isNeeded)
        return;

    if (! modulation.has_value())
        modulation.emplace (synthesizer, sampleRate, static_cast<VoiceModulation::Listener&> (*this));

    modulation->start (values, plan, note, { &*modulation, false, false });
}

void LayerModulation::advance (std::size_t numSamples, const VoiceModulation* leader)
{
    if (! isNeeded)
        return;

    if (! modulation.has_value())
        start ({});

    modulation->accompany (leader);

    for (samplesLeft += numSamples; samplesLeft >= VoiceModulation::stepSize; samplesLeft -= VoiceModulation::stepSize)
        modulation->advance();
}

void LayerModulation::parameterMoved (int parameter)
{
    if (ModulationPlan::isInLayer (parameter))
        listener.settingMoved (parameter);
}

} // namespace fennik
