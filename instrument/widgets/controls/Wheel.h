#pragma once

#include "PSlider.h"

namespace fennik
{

/** A pitch or modulation wheel, seen from the side: its ribs and the band that marks its value roll over a cylinder. It turns up
    and down in the style of a vertical bar, else to the left and right. A thumb colour of its own is that of the band.
*/
class Wheel : public PSlider
{
public:
    struct Shape
    {
        float inset = 0.0f;        ///< pixels left free at both sides; more than 0 rounds the wheel's ends as far
        float cornerRadius = 0.0f; ///< more than 0 also draws an outline
        float wheelProportion = 1.6f; ///< how much of the value's range would cover half a turn of the cylinder
        float indicatorProportion = 0.2f; ///< this and the following are parts of the value's range
        float tickProportion = 0.01f;
        float tickSpacing = 0.0f; ///< 0.01 or less draws no ribs

        bool operator== (const Shape&) const noexcept;
    };

    Wheel (const WidgetHost&, GlobalParameterId);

    void setShape (const Shape&);

    void paint (juce::Graphics&) override;

private:
    Shape shape;
};

} // namespace fennik
