/*
 * Turns the assignment slots of a parameter set into a compact list of modulated destinations,
 * each with its routes side by side. update() first finds the target of each slot within the
 * scope, then groups slots with the same target, and at last follows the modifiers back to the
 * sources they read. On the way it collects in needed which sources have to be computed.
 * Everything is rebuilt on each update, so indices into the lists hold only until the next one.
 */
#include "instrument/engine/ModulationPlan.h"

#include "instrument/common/ValueMeanings.h"
#include "instrument/model/ParameterIndices.h"

#include <algorithm>

namespace fennik
{

namespace Parameter = SoundParameter;

namespace
{

bool isPitch (int parameter)
{
    return parameter == Parameter::pitch || parameter == Parameter::osc1Pitch || parameter == Parameter::osc2Pitch
        || parameter == Parameter::osc3Pitch || parameter == Parameter::osc4Pitch;
}

/** Modulators are there for both: in a layer's plan, too, they may move one another. */
bool isWithin (ModulationPlan::Scope scope, int parameter)
{
    const auto isModulator = (parameter >= Parameter::lfo1Active && parameter < Parameter::eqActive) || parameter >= Parameter::modifierSourceA (0);
    return isModulator || ModulationPlan::isInLayer (parameter) == (scope == ModulationPlan::Scope::layer);
}

int getSource (const ParameterValues& values, int index)
{
    // Stored values are clamped, so the result is a valid source index even if they are out of
    // range.
    return std::clamp ((int) values[(std::size_t) index], 0, ModulationSource::count - 1);
}

ModulationPlan::Route makeRoute (const ParameterValues& values, int slot, int destination)
{
    constexpr auto deepestPitch = (float) deepestPitchModulation / (float) pitchRange;
    const auto depth = toModulationDepth (values[(std::size_t) Parameter::assignDepth (slot)]);

    // Pitch depths are scaled by the ratio of the deepest pitch modulation to the whole pitch
    // range; other destinations take the depth as it is.
    return { getSource (values, Parameter::assignSource1 (slot)), getSource (values, Parameter::assignSource2 (slot)),
             depth * (isPitch (destination) ? deepestPitch : 1.0f) };
}

} // namespace

ModulationPlan::ModulationPlan()
{
    // Each slot gives at most one destination and one route, so update() never has to allocate:
    // clear() keeps the capacity.
    destinations.reserve (numAssignments);
    routes.reserve (numAssignments);
    places.fill (notModulated);
}

bool ModulationPlan::isInLayer (int parameter) noexcept
{
    return (parameter >= Parameter::fxActive (0) && parameter <= Parameter::fx (3, 29))
        || (parameter >= Parameter::arpActive && parameter <= Parameter::arpRandVel);
}

bool ModulationPlan::dependsOn (std::size_t parameter) noexcept
{
    // Relies on the order of the indices: all from the first slot's source to the last modifier's
    // result count as part of the plan.
    return (int) parameter >= Parameter::assignSource1 (0) && (int) parameter <= Parameter::modifierResult (numModifiers - 1);
}

bool ModulationPlan::isLfoModulated (int number) const noexcept
{
    return std::any_of (destinations.begin(), destinations.end(), [number] (const Destination& destination)
    { return destination.parameter >= Parameter::lfoActive (number) && destination.parameter < Parameter::lfoActive (number + 1); });
}

void ModulationPlan::update (const ParameterValues& values, Scope scope, const ModulationSource::Set& wanted)
{
    destinations.clear();
    routes.clear();
    places.fill (notModulated);
    volumeReserve = 0.0f;
    needed = wanted;
    // Relaxed order is enough, as the number only has to differ from those of other updates.
    version = nextVersion.fetch_add (1, std::memory_order_relaxed);

    const auto targets = findTargets (values, scope);

    // The first slot with a target opens its destination and collects the later slots with the
    // same one. Targets 5, 9, 5 give destination 5 with the routes of slots 0 and 2, then 9 with
    // that of slot 1.
    for (int first = 0; first < numAssignments; ++first)
    {
        const auto parameter = targets[(std::size_t) first];

        if (parameter == 0 || isModulated (parameter))
            continue;

        places[(std::size_t) parameter] = (std::uint8_t) destinations.size();
        destinations.push_back ({ parameter, (int) routes.size(), 0, {} });

        for (int slot = first; slot < numAssignments; ++slot)
            if (targets[(std::size_t) slot] == parameter)
                addRoute (makeRoute (values, slot, parameter));
    }

    addSourcesOfModifiers (values);
}

ModulationPlan::Targets ModulationPlan::findTargets (const ParameterValues& values, Scope scope) const
{
    Targets targets {};

    for (int slot = 0; slot < numAssignments; ++slot)
    {
        const auto target = (int) values[(std::size_t) Parameter::assignDestination (slot)];
        // A slot without a first source is unused, whatever its second. Target 0 is excluded,
        // since 0 marks an unused slot in the result.
        const auto isUsed = values[(std::size_t) Parameter::assignSource1 (slot)] >= 1.0f && target > 0 && target < (int) places.size();

        if (isUsed && isWithin (scope, target))
            targets[(std::size_t) slot] = target;
    }

    return targets;
}

void ModulationPlan::addRoute (const Route& route)
{
    auto& destination = destinations.back();
    routes.push_back (route);
    ++destination.numRoutes;

    for (const int source : { route.source1, route.source2 })
    {
        destination.sources.add (source);
        needed.add (source);
    }

    // Negative depths don't offset positive ones: 0.5 and -0.3 reserve 0.5.
    if (destination.parameter == Parameter::volume)
        volumeReserve += std::max (0.0f, route.depth);
}

/** A modifier may read any other, also one that comes later, with its value of the step before. */
void ModulationPlan::addSourcesOfModifiers (const ParameterValues& values)
{
    hasModifiers = false;

    // Repeats until a pass adds nothing. If modifier 2 is needed and reads 1, which reads 0, the
    // first pass adds 1, the second 0, and the third the sources of 0. Circles end too, because
    // the set only grows.
    for (bool hasGrown = true; hasGrown;)
    {
        const auto before = needed;

        for (int modifier = 0; modifier < numModifiers; ++modifier)
        {
            if (! needsModifier (modifier))
                continue;

            hasModifiers = true;
            needed.add (getSource (values, Parameter::modifierSourceA (modifier)));
            needed.add (getSource (values, Parameter::modifierSourceB (modifier)));
        }

        hasGrown = ! (before == needed);
    }
}

} // namespace fennik
