#pragma once

#include "GraphicDisplayComponent.h"

namespace fennik
{

/** The newest samples of a signal. With the trigger the picture stands still, as each one starts where the signal rises through 0. */
class OscilloscopeComponent final : public GraphicDisplayComponent
{
public:
    enum Values
    {
        sample, ///< a signal whose samples arrive one by one, as values
        buffer, ///< one whose samples arrive in blocks
        zoom,
        yScale,
        yCenter,
        trigger,
        triggerOffset ///< where the rise is drawn
    };

    OscilloscopeComponent();

    /** Without them, each block is a picture of its own. */
    void setContinuous (bool shouldBeContinuous) { isContinuous = shouldBeContinuous; }

    /** Draws lines from sample to sample where there is room between them, or else steps. */
    void setInterpolated (bool shouldBeInterpolated) { isInterpolated = shouldBeInterpolated; }

    void pushSamples (const float* newSamples, std::size_t number);

    void setParameterValue (GlobalParameterId, float value) override;

private:
    void valueChanged (std::size_t place) override;
    void makeLevels (std::vector<float>&) override;
    void paintGuides (juce::Graphics&) override;

    std::size_t findStart (double length, double offset) const;
    float getSample (double position, double step) const;

    std::vector<float> samples, shown;
    bool isContinuous = true, isInterpolated = true;
};

} // namespace fennik
