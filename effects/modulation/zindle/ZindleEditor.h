/*
 * Declares the crusher's editor, which places two level meters and a response graph among the
 * controls kept by its base class.
 */
#pragma once

#include "BitCrusherGraph.h"
#include "effects/editor/CorvaneAudioProcessorEditor.h"
#include "effects/editor/LevelMeters.h"

namespace corvane
{

class BitCrusherAudioProcessorEditor : public CorvaneAudioProcessorEditor
{
public:
    explicit BitCrusherAudioProcessorEditor (BitCrusherAudioProcessor&);

private:
    void resized() override;

    LevelMeters inputMeters, outputMeters;
    BitCrusherGraph graph;
};

} // namespace corvane
