#pragma once

#include "SorrithProcessor.h"
#include "effects/editor/CorvaneAudioProcessorEditor.h"

namespace corvane
{

class AutoFilterAudioProcessorEditor : public CorvaneAudioProcessorEditor
{
public:
    explicit AutoFilterAudioProcessorEditor (AutoFilterAudioProcessor&);
};

} // namespace corvane
