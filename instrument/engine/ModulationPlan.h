#pragma once

#include "instrument/engine/ParameterValues.h"

#include <cstdint>
#include <vector>

namespace fennik
{

/** What can modulate, by the numbers that documents store. */
namespace ModulationSource
{
enum : int
{
    off,
    max,
    key,
    velocity,
    releaseVelocity,
    unison,
    channelPressure,
    polyPressure,
    pitchBend,
    modWheel,
    breath,
    foot,
    sustain,
    sostenuto,
    lfo1,
    env1 = 18,
    env4 = 21, ///< the amplitude
    random1,
    modifier1 = 26,
    macro1 = 58,
    lfo5 = 90,
    count = 94
};

constexpr int lfo (int number) noexcept    { return number < 4 ? lfo1 + number : lfo5 + number - 4; }
}

/** What a layer's modulation matrix comes down to: which parameters move, by what, and which modulators must run for it.

    Most of the matrix is empty, and most LFOs, envelopes and modifiers move nothing. The voices of a layer run what stands here
    and nothing else. Made anew between blocks when the matrix or a modifier has changed.
*/
class ModulationPlan
{
public:
    static constexpr int numAssignments = 200, numModifiers = 32, numLfos = 8, numEnvelopes = 3;

    ModulationPlan();

    void update (const ParameterValues&);

    /** Whether the plan has to be made anew after a change of this parameter. */
    static bool dependsOn (std::size_t parameter) noexcept;

    /** Adds source 1 x source 2 x depth to its destination. */
    struct Route
    {
        int source1, source2;
        float depth;
    };

    /** A parameter that moves, with its routes in the order of the matrix. */
    struct Destination
    {
        int parameter;
        int firstRoute, numRoutes;
    };

    const std::vector<Destination>& getDestinations() const noexcept    { return destinations; }
    const Route* getRoutes (const Destination& d) const noexcept        { return routes.data() + d.firstRoute; }

    /** Something reads the output of the modulator with this number, counted from 0. The fourth envelope always runs. */
    bool needsLfo (int number) const noexcept                           { return needs (ModulationSource::lfo (number)); }
    bool needsEnvelope (int number) const noexcept                      { return needs (ModulationSource::env1 + number); }
    bool needsModifier (int number) const noexcept                      { return needs (ModulationSource::modifier1 + number); }

private:
    bool needs (int source) const noexcept                              { return (needed[source / 64] >> (source % 64) & 1) != 0; }
    void need (int source) noexcept                                     { needed[source / 64] |= std::uint64_t (1) << (source % 64); }

    std::vector<Destination> destinations;
    std::vector<Route> routes;
    std::uint64_t needed[2] {};
};

} // namespace fennik
