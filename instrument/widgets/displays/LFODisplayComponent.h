#pragma once

#include "GraphicDisplayComponent.h"

#include "instrument/dsp/MultiLFO.h"

namespace fennik
{

/** A cycle of an LFO. While it runs slowly enough to be followed, a dot shows where it is. */
class LFODisplayComponent final : public GraphicDisplayComponent
{
public:
    enum Values
    {
        shape,
        rate,
        symmetry,
        depth,
        saturation,
        startPhase,
        active, ///< the LFO plays this shape while the value is in the active range
        phase,  ///< where the LFO is now
        output
    };

    LFODisplayComponent();

    void setActiveRange (juce::Range<float>);

    void paint (juce::Graphics&) override;

private:
    void makeLevels (std::vector<float>&) override;
    void valueChanged (std::size_t place) override;

    juce::Colour findStateColour (int colourId) const override;

    bool isActive() const;
    bool showsDot() const;
    juce::Point<float> getDot() const;
    void repaintDot (juce::Point<float>);

    MultiLFO lfo;
    juce::Range<float> activeRange { 0.0f, 1.0f };
    juce::Point<float> drawnDot;
};

} // namespace fennik
