/*
 * Writes assignments and modifiers into a table of parameter values, has a plan built from it and
 * checks what the plan keeps. update() has to gather the assignment slots into routes by
 * destination, and to mark the modifiers, LFOs and envelopes that these routes need. The plan is
 * read only after update(), so a test sets its values first.
 */
#include "instrument/engine/ModulationPlan.h"
#include "instrument/model/ParameterIndices.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

class ModulationPlanTest : public testing::Test
{
protected:
    void assign (int slot, int source1, int source2, int destination, float depth)
    {
        // Numbers of sources and destinations are stored as floats, like the other values in the
        // table.
        set (SoundParameter::assignSource1 (slot), (float) source1);
        set (SoundParameter::assignSource2 (slot), (float) source2);
        set (SoundParameter::assignDestination (slot), (float) destination);
        set (SoundParameter::assignDepth (slot), depth);
    }

    void modify (int modifier, int sourceA, int sourceB)
    {
        set (SoundParameter::modifierSourceA (modifier), (float) sourceA);
        set (SoundParameter::modifierSourceB (modifier), (float) sourceB);
    }

    void set (int index, float value)    { values.set ((std::size_t) index, value); }

    ParameterValues values { 2635 };
    ModulationPlan plan;
};

} // namespace

TEST_F (ModulationPlanTest, GathersTheRoutesOfEachDestination)
{
    assign (0, ModulationSource::key, ModulationSource::max, SoundParameter::osc1Pitch, 1.0f);
    assign (1, ModulationSource::off, ModulationSource::max, SoundParameter::pan, 1.0f);
    assign (2, ModulationSource::velocity, ModulationSource::max, SoundParameter::volume, -0.5f);
    assign (3, ModulationSource::velocity, ModulationSource::max, 0, 1.0f);
    assign (199, ModulationSource::modWheel, ModulationSource::lfo (0), SoundParameter::osc1Pitch, 0.5f);
    plan.update (values, ModulationPlan::Scope::voices);

    const auto& destinations = plan.getDestinations();
    // Slot 1 has no source and slot 3 no destination, so both drop out. Slots 0 and 199 share one
    // entry, however far apart they are.
    ASSERT_EQ (destinations.size(), 2u);
    EXPECT_EQ (destinations[0].parameter, SoundParameter::osc1Pitch);
    ASSERT_EQ (destinations[0].numRoutes, 2);
    EXPECT_FLOAT_EQ (plan.getRoutes (destinations[0])[0].depth, 2.0f / 3.0f);
    // Depth counts by its square, 0.5 * 0.5 = 0.25, and this destination has a factor of 2/3 as
    // well.
    EXPECT_FLOAT_EQ (plan.getRoutes (destinations[0])[1].depth, 0.25f * 2.0f / 3.0f);
    EXPECT_EQ (plan.getRoutes (destinations[0])[1].source1, ModulationSource::modWheel);
    EXPECT_EQ (destinations[1].parameter, SoundParameter::volume);
    // Squaring keeps the sign: -0.5 becomes -0.25.
    EXPECT_FLOAT_EQ (plan.getRoutes (destinations[1])[0].depth, -0.25f);
}

TEST_F (ModulationPlanTest, RunsOnlyWhatIsRead)
{
    assign (0, ModulationSource::modifier1 + 2, ModulationSource::max, SoundParameter::pan, 1.0f);
    modify (2, ModulationSource::modifier1 + 7, ModulationSource::lfo (5));
    // Modifiers 2 and 7 read each other, and update() must still come to an end.
    modify (7, ModulationSource::env1 + 1, ModulationSource::modifier1 + 2);
    // No route leads to this one, so neither it nor the LFO and the envelope it reads may be
    // marked.
    modify (8, ModulationSource::lfo (0), ModulationSource::env1);
    plan.update (values, ModulationPlan::Scope::voices);

    for (int i = 0; i < ModulationPlan::numModifiers; ++i)
        EXPECT_EQ (plan.needsModifier (i), i == 2 || i == 7) << i;

    for (int i = 0; i < ModulationPlan::numLfos; ++i)
        EXPECT_EQ (plan.needsLfo (i), i == 5) << i;

    for (int i = 0; i < ModulationPlan::numEnvelopes; ++i)
        EXPECT_EQ (plan.needsEnvelope (i), i == 1) << i;
}

TEST_F (ModulationPlanTest, KeepsNumbersFromDamagedFilesWithinTheirLists)
{
    assign (0, 1000, -5, SoundParameter::pan, 1.0f);
    assign (1, ModulationSource::max, ModulationSource::max, 100000, 1.0f);
    assign (2, ModulationSource::max, ModulationSource::max, -100000, 1.0f);
    plan.update (values, ModulationPlan::Scope::voices);

    // Destinations beyond either end of the list are dropped. The slot with impossible sources
    // stays, but its 1000 must become a number within the list and its -5 must become off.
    ASSERT_EQ (plan.getDestinations().size(), 1u);
    EXPECT_LT (plan.getRoutes (plan.getDestinations()[0])->source1, ModulationSource::count);
    EXPECT_EQ (plan.getRoutes (plan.getDestinations()[0])->source2, ModulationSource::off);
}
