#pragma once

#include "instrument/model/GlobalParameterId.h"
#include "instrument/model/ParameterIndices.h"

namespace fennik
{

/** The parameter that follows a MIDI controller, with the same index in a sound and in the instrument; or noParameter. */
constexpr int getParameterOfController (int controller) noexcept
{
    switch (controller)
    {
        case 1: return SoundParameter::modWheel;
        case 2: return SoundParameter::breath;
        case 4: return SoundParameter::foot;
        case 7: return SoundParameter::midiVolume;
        case 10: return SoundParameter::midiPanning;
        case 11: return SoundParameter::midiExpression;
        case 64: return SoundParameter::sustainPedal;
        case 66: return SoundParameter::sostenutoPedal;
        default: return noParameter;
    }
}

constexpr int resetAllControllers = 121;

} // namespace fennik
