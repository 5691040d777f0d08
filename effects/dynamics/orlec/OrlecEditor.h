/*
 * Declares the expander's window, which differs from the shared editor only in its constructor.
 */
#pragma once

#include "OrlecProcessor.h"
#include "effects/dynamics/common/DynamicsEditor.h"

namespace corvane
{

class GateExpanderAudioProcessorEditor : public DynamicsEditor
{
public:
    explicit GateExpanderAudioProcessorEditor (GateExpanderAudioProcessor&);
};

} // namespace corvane
