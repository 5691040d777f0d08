#pragma once

#include "instrument/common/StoredNumbers.h"
#include "instrument/engine/ParameterValues.h"
#include "instrument/model/ParameterIndices.h"

#include <array>
#include <atomic>
#include <cstdint>
#include <vector>

namespace fennik
{

namespace ModulationSource
{
/** Whether it only moves while a note sounds. */
constexpr bool isModulator (int source) noexcept
{
    return (source >= lfo1 && source < random1) || (source >= modifier1 && source < macro1) || source >= lfo5;
}

class Set
{
public:
    bool has (int source) const noexcept           { return (bits[source / 64] >> (source % 64) & 1) != 0; }
    bool overlaps (const Set& other) const noexcept { return ((bits[0] & other.bits[0]) | (bits[1] & other.bits[1])) != 0; }
    bool operator== (const Set& other) const noexcept { return bits[0] == other.bits[0] && bits[1] == other.bits[1]; }

    void add (int source) noexcept                 { bits[source / 64] |= std::uint64_t (1) << (source % 64); }
    void addAll() noexcept                         { bits[0] = bits[1] = ~std::uint64_t (0); }

private:
    std::uint64_t bits[2] {};
};

inline Set getModulators() noexcept
{
    Set modulators;

    for (int source = 0; source < count; ++source)
        if (isModulator (source))
            modulators.add (source);

    return modulators;
}
}

/** What a layer's modulation matrix comes down to: which parameters move, by what, and which modulators must run for it.

    Most of the matrix is empty, and most LFOs, envelopes and modifiers move nothing. The voices of a layer run what stands here
    and nothing else. The layer has a second plan, for its effects and arpeggiator. Both are made anew between blocks when the
    matrix or a modifier has changed.
*/
class ModulationPlan
{
public:
    static constexpr int numAssignments = 200, numModifiers = 32, numLfos = 8, numEnvelopes = 3;

    ModulationPlan();

    enum class Scope
    {
        voices,
        layer
    };

    /** Some modulators may be wanted though they move nothing. */
    void update (const ParameterValues&, Scope, const ModulationSource::Set& wanted = {});

    /** Whether a parameter belongs to an effect or the arpeggiator. */
    static bool isInLayer (int parameter) noexcept;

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
        ModulationSource::Set sources; ///< what the routes read
    };

    const std::vector<Destination>& getDestinations() const noexcept    { return destinations; }
    const Route* getRoutes (const Destination& d) const noexcept        { return routes.data() + d.firstRoute; }

    /** The place of a parameter among the destinations; notModulated when nothing moves it. */
    int findDestination (int parameter) const noexcept                  { return places[(std::size_t) parameter]; }
    static constexpr int notModulated = 255;
    bool isModulated (int parameter) const noexcept                     { return findDestination (parameter) != notModulated; }

    /** Whether the LFO runs otherwise in one note than in another, as modulation moves its own parameters. */
    bool isLfoModulated (int number) const noexcept;

    /** The volume that is given away so that velocity and the like can bring it back: full modulation plays at the set volume. */
    float getVolumeReserve() const noexcept                             { return volumeReserve; }

    /** Something reads the output of the modulator with this number, counted from 0. The fourth envelope always runs. */
    bool needsLfo (int number) const noexcept                           { return needed.has (ModulationSource::lfo (number)); }
    bool needsEnvelope (int number) const noexcept                      { return needed.has (ModulationSource::env1 + number); }
    bool needsModifier (int number) const noexcept                      { return needed.has (ModulationSource::modifier1 + number); }

    bool needsModifiers() const noexcept                                { return hasModifiers; }
    const ModulationSource::Set& getNeededSources() const noexcept      { return needed; }

    /** Another one after each update, and no two plans share any. */
    std::uint64_t getVersion() const noexcept                           { return version; }

private:
    /** The parameter that each slot of the matrix moves; 0 where it moves none. */
    using Targets = std::array<int, numAssignments>;
    Targets findTargets (const ParameterValues&, Scope) const;

    void addRoute (const Route&); ///< to the last destination
    void addSourcesOfModifiers (const ParameterValues&);

    std::vector<Destination> destinations;
    std::vector<Route> routes;
    std::array<std::uint8_t, SoundParameter::osc4CurrentSampleName + 1> places;
    float volumeReserve = 0.0f;
    ModulationSource::Set needed;
    bool hasModifiers = false;

    static inline std::atomic<std::uint64_t> nextVersion { 1 };
    std::uint64_t version = 0;
};

} // namespace fennik
