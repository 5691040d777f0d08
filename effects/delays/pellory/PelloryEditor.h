/*
 * Declares the stereo delay's editor, which holds two equal sides and the headings of the shared
 * input and output column.
 */
#pragma once

#include "PelloryProcessor.h"
#include "effects/delays/common/EchoEditor.h"
#include "effects/editor/DelayKnobComponent.h"
#include "effects/editor/LowHiCutSlider.h"

namespace corvane
{

class StereoDelayAudioProcessorEditor : public EchoEditor
{
public:
    explicit StereoDelayAudioProcessorEditor (StereoDelayAudioProcessor&);

private:
    // Holds the components a side owns directly. Its feedback and pan controls are looked up by
    // parameter instead.
    struct Side
    {
        Side (StereoDelayAudioProcessor&, const juce::String& name, int index);

        SectionLabel heading;
        DelayKnobComponent delayKnob;
        LowHiCutSlider filter;
    };

    void resized() override;
    void layoutSide (Side&, int index, juce::Rectangle<int> area);

    Side left, right;
    SectionLabel inputHeading { "INPUT" }, outputHeading { "OUTPUT" };
};

} // namespace corvane
