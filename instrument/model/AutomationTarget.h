#pragma once

#include "instrument/model/GlobalParameterId.h"

namespace fennik
{

/** The parameter that one of the host's automation slots drives. A sound's parameter is driven in one sound only: the one whose
    number the instrument's parameter `soundSelector` holds. */
struct AutomationTarget
{
    int type = DocumentType::none;
    int index = noParameter;
    int soundSelector = noParameter;
};

namespace AutomationTargets
{
constexpr int numMacros = 32, firstMacro = 2300;
constexpr int lfo1Select = 2651, lfo2Select = 2652;

constexpr AutomationTarget afterMacros[] = {
    { DocumentType::sound, 243, lfo1Select }, // LFO 1 Slot Blend
    { DocumentType::sound, 300, lfo2Select }, // LFO 2 Slot Blend
    { DocumentType::instrument, 2372 },       // Arp Active
    { DocumentType::instrument, 2373 },       // Arp Latch
    { DocumentType::instrument, 2590 },       // FX Level
    { DocumentType::instrument, 230 },        // Volume
    { DocumentType::sound, 244, lfo1Select }, // LFO 1 Level
    { DocumentType::sound, 301, lfo2Select }, // LFO 2 Level
};
} // namespace AutomationTargets

constexpr AutomationTarget getAutomationTarget (int slot) noexcept
{
    using namespace AutomationTargets;

    if (slot < 0 || slot >= numAutomationSlots)
        return {};

    return slot < numMacros ? AutomationTarget { DocumentType::instrument, firstMacro + slot } : afterMacros[slot - numMacros];
}

/** The slot that drives a parameter, or noParameter. For a sound's parameter the caller checks the sound. */
constexpr int findAutomationSlot (int type, int index) noexcept
{
    for (int slot = 0; slot < numAutomationSlots; ++slot)
        if (const AutomationTarget target = getAutomationTarget (slot); target.type == type && target.index == index)
            return slot;

    return noParameter;
}

} // namespace fennik
