#pragma once

#include "BoundParameter.h"
#include "platform/controls/FineSlider.h"

namespace corvane
{

/** A slider that turns a parameter. A drag, a turn of the wheel and a double click, which brings back the default, each
    reach the host as one gesture; a press that changes nothing doesn't.
*/
class ParameterSlider : public FineSlider
{
public:
    ParameterSlider (CorvaneAudioProcessor&, int parameterIndex, SliderStyle = RotaryHorizontalVerticalDrag);

private:
    void startedDragging() override;
    void stoppedDragging() override;
    void valueChanged() override;

    BoundParameter parameter;
    bool isDragging = false;
};

} // namespace corvane
