#include "instrument/common/AutomationLanes.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

using Points = std::vector<std::pair<double, double>>;

void writeLane (juce::OutputStream& out, int parameter, const Points& points)
{
    out.write ("Lane", 4);
    out.writeInt (parameter);
    out.writeDouble (16.0);
    out.writeInt ((int) points.size());

    for (auto [beat, value] : points)
    {
        out.writeDouble (beat);
        out.writeDouble (value);
    }
}

struct Chunk : juce::MemoryOutputStream
{
    explicit Chunk (int numLanes)
    {
        write ("Auto", 4);
        writeInt (numLanes);
    }
};

} // namespace

TEST (AutomationLanes, GlideFromPointToPointAndAroundTheEnd)
{
    Chunk data (2);
    writeLane (data, 2300, { { 0.0, 0.0 }, { 2.0, 1.0 } });
    writeLane (data, 2301, { { 1.5, 0.25 } });
    const AutomationLanes lanes (data.getMemoryBlock().toBase64Encoding());

    ASSERT_TRUE (lanes.find (2300) != nullptr && lanes.find (2301) != nullptr);
    EXPECT_EQ (lanes.find (2302), nullptr);

    for (auto [beat, value] : Points { { 0.0, 0.0 }, { 1.0, 0.5 }, { 2.0, 1.0 }, { 3.0, 0.5 } })
        EXPECT_FLOAT_EQ (AutomationLanes::getValueAt (*lanes.find (2300), beat, 4.0), (float) value) << beat;

    for (double beat : { 0.0, 1.5, 3.0 })
        EXPECT_FLOAT_EQ (AutomationLanes::getValueAt (*lanes.find (2301), beat, 4.0), 0.25f) << beat;
}

TEST (AutomationLanes, AreStoredAsTheyWereRead)
{
    Chunk data (2);
    writeLane (data, 2300, { { 0.0, 0.25 }, { 1.5, 0.75 } });
    writeLane (data, 2301, { { 0.0, (double) 0.1f } });
    const auto text = data.getMemoryBlock().toBase64Encoding();

    AutomationLanes lanes (text);
    lanes.getLane (7);
    EXPECT_EQ (lanes.toString(), text);
    EXPECT_EQ (AutomationLanes().toString(), Chunk (0).getMemoryBlock().toBase64Encoding());
}

TEST (AutomationLanes, LeaveOutWhatFollowsAFault)
{
    Chunk data (3);
    writeLane (data, 1, { { 0.0, 0.5 }, { std::nan (""), 0.5 } });
    writeLane (data, 2, {});
    data.write ("Nonsense", 8);
    writeLane (data, 3, { { 0.0, 0.5 } });

    const AutomationLanes lanes (data.getMemoryBlock().toBase64Encoding());
    ASSERT_NE (lanes.find (1), nullptr);
    EXPECT_EQ (lanes.find (1)->size(), 1u);
    EXPECT_EQ (lanes.find (2), nullptr);
    EXPECT_EQ (lanes.find (3), nullptr);

    for (auto* text : { "", "rubbish", "2000000000.A", "-5.AAAA", "4.AAAA" })
        EXPECT_EQ (AutomationLanes (text).find (0), nullptr);
}
