#include "instrument/engine/ModulationPlan.h"

#include "instrument/common/ValueMeanings.h"
#include "instrument/model/ParameterIndices.h"

#include <algorithm>
#include <cmath>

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

int limitSource (float value) { return std::clamp ((int) value, 0, ModulationSource::count - 1); }

} // namespace

ModulationPlan::ModulationPlan()
{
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
    return (int) parameter >= Parameter::assignSource1 (0) && (int) parameter <= Parameter::modifierResult (numModifiers - 1);
}

bool ModulationPlan::isLfoModulated (int number) const noexcept
{
    return std::any_of (destinations.begin(), destinations.end(), [number] (const Destination& destination)
    { return destination.parameter >= Parameter::lfoActive (number) && destination.parameter < Parameter::lfoActive (number + 1); });
}

void ModulationPlan::update (const ParameterValues& values, Scope scope, const ModulationSource::Set& wanted)
{
    const auto valueOf = [&values] (int index) { return values[(std::size_t) index]; };

    const auto getDestination = [&] (int slot)
    {
        const auto destination = (int) valueOf (Parameter::assignDestination (slot));
        const auto isUsed = valueOf (Parameter::assignSource1 (slot)) >= 1.0f && destination > 0 && destination < (int) places.size();
        return isUsed && isWithin (scope, destination) ? destination : 0;
    };

    destinations.clear();
    routes.clear();
    places.fill (notModulated);
    volumeReserve = 0.0f;
    needed = wanted;
    moment = values.getNow();

    for (int first = 0; first < numAssignments; ++first)
    {
        const auto parameter = getDestination (first);

        if (parameter == 0 || findDestination (parameter) != notModulated)
            continue;

        places[(std::size_t) parameter] = (std::uint8_t) destinations.size();
        destinations.push_back ({ parameter, (int) routes.size(), 0, {} });
        auto& destination = destinations.back();

        for (int slot = first; slot < numAssignments; ++slot)
        {
            if (getDestination (slot) != parameter)
                continue;

            constexpr auto deepestPitch = (float) deepestPitchModulation / (float) pitchRange;
            const auto depth = toModulationDepth (valueOf (Parameter::assignDepth (slot)));
            const Route route { limitSource (valueOf (Parameter::assignSource1 (slot))), limitSource (valueOf (Parameter::assignSource2 (slot))),
                                depth * (isPitch (parameter) ? deepestPitch : 1.0f) };

            routes.push_back (route);
            ++destination.numRoutes;

            for (const int source : { route.source1, route.source2 })
            {
                destination.sources.add (source);
                needed.add (source);
            }

            if (parameter == Parameter::volume)
                volumeReserve += std::max (0.0f, route.depth);
        }
    }

    // A modifier may read any other, also one that comes later, with its value of the step before.
    for (bool hasGrown = true; hasGrown;)
    {
        const auto before = needed;

        for (int modifier = 0; modifier < numModifiers; ++modifier)
        {
            if (needsModifier (modifier))
            {
                needed.add (limitSource (valueOf (Parameter::modifierSourceA (modifier))));
                needed.add (limitSource (valueOf (Parameter::modifierSourceB (modifier))));
            }
        }

        hasGrown = ! (before == needed);
    }

    numNeededModifiers = 0;

    for (int modifier = 0; modifier < numModifiers; ++modifier)
        numNeededModifiers += needsModifier (modifier) ? 1 : 0;
}

} // namespace fennik
