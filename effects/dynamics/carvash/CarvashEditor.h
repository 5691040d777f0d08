/*
 * A DynamicsEditor that its constructor fits to the limiter, including a soft knee button.
 */
#pragma once

#include "CarvashProcessor.h"
#include "effects/dynamics/common/DynamicsEditor.h"

namespace corvane
{

class LimiterAudioProcessorEditor : public DynamicsEditor
{
public:
    explicit LimiterAudioProcessorEditor (LimiterAudioProcessor&);
};

} // namespace corvane
