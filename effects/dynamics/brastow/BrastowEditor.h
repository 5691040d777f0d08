/*
 * A DynamicsEditor that its constructor fits to the bus compressor's parameters and levels.
 */
#pragma once

#include "BrastowProcessor.h"
#include "effects/dynamics/common/DynamicsEditor.h"

namespace corvane
{

class BusCompressorAudioProcessorEditor : public DynamicsEditor
{
public:
    explicit BusCompressorAudioProcessorEditor (BusCompressorAudioProcessor&);
};

} // namespace corvane
