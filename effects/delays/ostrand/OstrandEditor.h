/*
 * Arranges the tape delay's controls in headed sections on top of EchoEditor, which is given the
 * processor's thumbnail source on construction.
 */
#pragma once

#include "OstrandProcessor.h"
#include "effects/delays/common/EchoEditor.h"
#include "effects/editor/DelayKnobComponent.h"
#include "effects/editor/LowHiCutSlider.h"

namespace corvane
{

class TapeDelayAudioProcessorEditor : public EchoEditor
{
public:
    explicit TapeDelayAudioProcessorEditor (TapeDelayAudioProcessor&);

private:
    void resized() override;

    SectionLabel delayHeading { "Delay" }, wowHeading { "Wow" }, flutterHeading { "Flutter" }, outputHeading { "Output" },
        mixHeading { "Mix" };
    // Covers sync, note, note offset and milliseconds in one component.
    DelayKnobComponent delayKnob;
    LowHiCutSlider filter;
};

} // namespace corvane
