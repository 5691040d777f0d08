#pragma once

#include "instrument/model/GlobalParameterId.h"
#include "instrument/model/ParameterIndices.h"

#include <iterator>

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

constexpr AutomationTarget getAutomationTarget (int slot) noexcept
{
    constexpr AutomationTarget others[] = {
        { DocumentType::sound, SoundParameter::lfoSlotBlend (0), InstrumentParameter::lfo1Select },
        { DocumentType::sound, SoundParameter::lfoSlotBlend (1), InstrumentParameter::lfo2Select },
        { DocumentType::instrument, SoundParameter::arpActive },
        { DocumentType::instrument, SoundParameter::arpLatch },
        { DocumentType::instrument, SoundParameter::fxLevel },
        { DocumentType::instrument, SoundParameter::volume },
        { DocumentType::sound, SoundParameter::lfo1Level, InstrumentParameter::lfo1Select },
        { DocumentType::sound, SoundParameter::lfo2Level, InstrumentParameter::lfo2Select },
    };
    static_assert (numMacros + std::size (others) == numAutomationSlots);

    if (slot < 0 || slot >= numAutomationSlots)
        return {};

    return slot < numMacros ? AutomationTarget { DocumentType::instrument, SoundParameter::macro (slot) }
                            : others[slot - numMacros];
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
