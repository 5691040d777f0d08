/*
 * Adapts the shared sweep editor to the phaser, adding only a constructor.
 */
#pragma once

#include "PavonneProcessor.h"
#include "effects/modulation/common/SweepEffectEditor.h"

namespace corvane
{

class PhaserAudioProcessorEditor : public SweepEffectEditor
{
public:
    explicit PhaserAudioProcessorEditor (PhaserAudioProcessor&);
};

} // namespace corvane
