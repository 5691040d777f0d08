/*
 * Checks the functions that turn a control's value into what the instrument's devices take, by
 * running one table of inputs and expected results through a single loop.
 */
#include "instrument/engine/ValueConverters.h"

#include <gtest/gtest.h>

using namespace fennik;

TEST (ValueConverters, GiveWhatDevicesWant)
{
    struct Case
    {
        const char* name;
        float (*convert) (float) noexcept;
        float x, expected;
    };

    // Some inputs lie outside 0 to 1 to pin the limits: a reverb size of 2 gives 1, and -0.2 gives
    // the same 1536 clocks as 0.
    const Case cases[] {
        { "reverb time", toReverbSeconds, 0.5f, 15.0f },    { "reverb time", toReverbSeconds, -0.01f, 0.0f }, { "reverb size", toReverbSize, 0.5f, 0.125f },
        { "reverb size", toReverbSize, 2.0f, 1.0f },        { "delay", toDelaySeconds, 0.5f, 0.25f },         { "clocked delay", limitClockedDelay, 2.0f, 1.0f },
        { "clocked delay", limitClockedDelay, 1.5f, 0.75f }, { "effect rate", toEffectRate, 0.5f, 1.0f },      { "LFO rate", toLfoRate, 0.5f, 1.0f },
        { "clocks", toMidiClocks, 0.0f, 1536.0f },          { "clocks", toMidiClocks, 1.001f / 36.0f, 768.0f }, { "clocks", toMidiClocks, 1.0f, 0.5f },
        { "clocks", toMidiClocks, -0.2f, 1536.0f },         { "arpeggio step", toArpStepLength, 0.23f, 1.0f }, { "arpeggio step", toArpStepLength, 0.0f, 256.0f },
        { "arpeggio note", toArpNoteLength, 0.0f, 0.25f },  { "arpeggio note", toArpNoteLength, 0.5f, 1.0f }, { "arpeggio note", toArpNoteLength, 1.0f, 4.0f },
        { "pitch", toNote, 0.0625f, 72.0f },                { "noise", toNoiseNote, 0.25f, 138.0f },
    };

    // The tolerance shrinks with the expected value, so 1536 may be off by about 0.15 while an
    // expected 0 must be met exactly.
    for (const auto& c : cases)
        EXPECT_NEAR (c.convert (c.x), c.expected, 1e-4f * c.expected) << c.name << ' ' << c.x;
}
