/*
 * Gives the common sweep window the flanger's own choice of parameters and width.
 */
#pragma once

#include "DrovanProcessor.h"
#include "effects/modulation/common/SweepEffectEditor.h"

namespace corvane
{

class FlangerAudioProcessorEditor : public SweepEffectEditor
{
public:
    explicit FlangerAudioProcessorEditor (FlangerAudioProcessor&);
};

} // namespace corvane
