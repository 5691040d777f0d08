/*
 * Ties a button's lit state to a parameter: a click writes to the parameter, and its update
 * callback lights or dims the button.
 */
#include "ParamButton.h"

namespace corvane
{

ParamButton::ParamButton (ButtonIcon picture, CorvaneAudioProcessor& processor, int parameterIndex, float valueWhenOn,
                          Action actionToUse)
    : IconButton (Style::dimmed, std::move (picture)), parameter (processor, parameterIndex, [this] { update(); }),
      onValue (valueWhenOn), action (actionToUse)
{
    update();
}

void ParamButton::clicked()
{
    // With a value of 1, a toggle at 0.6 goes to 0 and one at 0.4 goes to 1.
    const auto isAtValue = parameter.get() > 0.5f * onValue;
    parameter.setValueWithGesture (action == Action::toggle && isAtValue ? 0.0f : onValue);
}

void ParamButton::update()
{
    setToggleState (parameter.get() == onValue, juce::dontSendNotification);
}

} // namespace corvane
