#pragma once

#include "BoundParameter.h"
#include "IconButton.h"

namespace corvane
{

/** A button that is lit while a parameter has a certain value. */
class ParamButton : public IconButton
{
public:
    enum class Action
    {
        toggle, ///< a click changes between 0 and the value
        choose  ///< a click always sets the value
    };

    ParamButton (ButtonIcon, CorvaneAudioProcessor&, int parameterIndex, float onValue = 1.0f, Action = Action::toggle);

private:
    void clicked() override;
    void update();

    const BoundParameter parameter;
    const float onValue;
    const Action action;
};

} // namespace corvane
