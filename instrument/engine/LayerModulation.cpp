/*
 * Works out the modulation of a layer as a whole with a VoiceModulation of its own, made when
 * first needed. updatePlan decides whether it runs at all and whether it has to keep pace with the
 * notes. If so, beginStretch makes the step that is due and limits the stretch; if not, advance
 * catches up afterwards. Both go through makeStep, which moves nextStep along the synthesizer's
 * clock, and moved settings reach the listener through parameterMoved.
 */
#include "instrument/engine/LayerModulation.h"

#include "instrument/engine/AurikSynthesizer.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace fennik
{

namespace Parameter = SoundParameter;

LayerModulation::LayerModulation (AurikSynthesizer& s, const ParameterValues& v, Listener& l) : synthesizer (s), values (v), listener (l) {}

void LayerModulation::prepare (float newSampleRate)
{
    sampleRate = newSampleRate;
    // The next start makes it anew with this rate. Until then getValue answers with the plain
    // values.
    modulation.reset();
}

bool LayerModulation::dependsOn (std::size_t parameter) noexcept
{
    // Matches parameters that repeat at a fixed distance. With first 100, second 110 and number 3,
    // parameter 120 is at position 20 and passes, while 130 gives 3 and fails.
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
    auto hasMonophonicLfo = false;

    for (int i = 0; i < ModulationPlan::numLfos; ++i)
    {
        hasMonophonicLfo = hasMonophonicLfo || isMonophonic (i);

        if (isWatched || isMonophonic (i))
            wanted.add (ModulationSource::lfo (i));
    }

    plan.update (values, ModulationPlan::Scope::layer, wanted);

    const auto& destinations = plan.getDestinations();
    const auto movesSettings = std::any_of (destinations.begin(), destinations.end(), [] (auto& d) { return ModulationPlan::isInLayer (d.parameter); });

    // Otherwise a layer that was idle would have to make all the steps of the time in between.
    // This has to come before isNeeded gets its new value.
    if (! isNeeded) // until now
        nextStep = synthesizer.getClock();

    isNeeded = isWatched || hasMonophonicLfo || movesSettings;
    hasWanderingLfo = false;

    for (int i = 0; i < ModulationPlan::numLfos; ++i)
        hasWanderingLfo = hasWanderingLfo || (isMonophonic (i) && plan.isLfoModulated (i));

    keepsPace = hasWanderingLfo || hasToKeepPace();
}

/** An arpeggio decides when notes begin, and notes share LFOs and envelopes with their layer. All else can be worked out after them. */
bool LayerModulation::hasToKeepPace() const noexcept
{
    const auto modulators = ModulationSource::getModulators();
    auto shares = false, movesEffects = false;

    for (int i = 0; i < ModulationPlan::numLfos; ++i)
        shares = shares || isMonophonic (i);

    for (int i = 0; i <= ModulationPlan::numEnvelopes; ++i)
        shares = shares || (plan.getNeededSources().has (ModulationSource::env1 + i) && isShared (i));

    for (const auto& destination : plan.getDestinations())
    {
        if (! ModulationPlan::isInLayer (destination.parameter) || ! destination.sources.overlaps (modulators))
            continue;

        if (destination.parameter >= Parameter::arpActive)
            return true;

        movesEffects = true;
    }

    // What is shared matters only if modulators move an effect, too. Otherwise the steps can wait
    // until the notes are rendered.
    return shares && movesEffects;
}

ModulationSource::Set LayerModulation::getSharedEnvelopes() const noexcept
{
    ModulationSource::Set shared;

    for (int i = 0; i < ModulationPlan::numEnvelopes; ++i)
        if (plan.needsEnvelope (i) && isShared (i))
            shared.add (ModulationSource::env1 + i);

    return shared;
}

void LayerModulation::start (const NoteStart& note)
{
    if (! isNeeded)
        return;

    if (! modulation.has_value())
        modulation.emplace (synthesizer, sampleRate, static_cast<VoiceModulation::Listener&> (*this));

    present = synthesizer.getClock();
    modulation->start (values, plan, note, { &*modulation, false, false });
    // Steps restart with the note, and the lead they had is kept for later. With nextStep at 1008
    // and the clock at 1000, samplesAhead grows by 8.
    samplesAhead += std::exchange (nextStep, present) - present;
}

void LayerModulation::end (std::int64_t time, const VoiceModulation& note)
{
    if (! isNeeded || ! modulation.has_value())
        return;

    advance (time, &note);
    modulation->takeMonophonicLfos (note);
    // Gives the lead back: with 8 samples ahead, a nextStep of 2000 becomes 2008.
    nextStep += std::exchange (samplesAhead, 0);
}

bool LayerModulation::isStepDue() const noexcept { return keepsPace && nextStep <= synthesizer.getClock(); }

std::size_t LayerModulation::beginStretch (const VoiceModulation* leader)
{
    if (! isNeeded)
        return std::numeric_limits<std::size_t>::max();

    if (! modulation.has_value())
        start ({});

    present = synthesizer.getClock();

    if (isStepDue())
        makeStep (leader);
    else
        modulation->followControllers();

    // With nextStep at 1008 and the clock at 1000 the stretch may have 8 samples, so that it ends
    // where the next step begins.
    return keepsPace ? (std::size_t) (nextStep - present) : std::numeric_limits<std::size_t>::max();
}

void LayerModulation::advance (std::int64_t time, const VoiceModulation* leader)
{
    // A step that begins exactly at this time is left for the next stretch: from 1000 to 1032,
    // steps of 16 are made at 1000 and 1016.
    while (isNeeded && nextStep < time)
        makeStep (leader);
}

void LayerModulation::makeStep (const VoiceModulation* leader)
{
    // Set before anything moves, as parameterMoved hands it on as the time of the change.
    present = nextStep;
    modulation->accompany (leader);
    modulation->setNextStep (present);
    modulation->advance();
    nextStep += (std::int64_t) VoiceModulation::stepSize;
}

void LayerModulation::parameterMoved (int parameter)
{
    if (ModulationPlan::isInLayer (parameter))
        listener.settingMoved (parameter, present);
}

} // namespace fennik
