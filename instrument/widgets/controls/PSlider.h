#pragma once

#include "instrument/model/GlobalParameterId.h"
#include "instrument/widgets/WidgetHost.h"
#include "platform/controls/FineSlider.h"

namespace fennik
{

/** The slider of one parameter, whose value is the parameter's, from 0 to 1. Each drag, turn of the wheel, double click, typed
    value and key is one gesture to its listeners. A click with the right button opens a field for a typed value, from which Tab leads on to
    the next slider's.

    Its properties (WidgetProperties) let it spring back when it is released, hold it at its centre for a stretch of the way, and
    say whether its value pops up beside it during a drag: setPopupDisplayEnabled has no lasting effect.
*/
class PSlider : public corvane::FineSlider
{
public:
    PSlider (const WidgetHost&, GlobalParameterId);
    ~PSlider() override;

    GlobalParameterId getParameterId() const noexcept { return parameterId; }

    /** Takes over the parameter's steps and default. What an id stands for may change with the selected sound or an effect's type. */
    void followParameter();

    /** Closes the field. What is being typed doesn't count. */
    void forgetTyping();

    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;
    bool keyPressed (const juce::KeyPress&) override;

    double snapValue (double attemptedValue, DragMode) override;
    double proportionOfLengthToValue (double proportion) override;
    double valueToProportionOfLength (double value) override;
    juce::String getTextFromValue (double value) override;
    double getValueFromText (const juce::String&) override;

protected:
    const WidgetHost& host;

private:
    void prepareFineSteps();
    void preparePopup();
    class Field;

    bool takesTypedValues();
    void openField();
    void openNextField (bool isBackwards);
    void applyTypedText();
    bool isSpring() const;
    double getNextStep (double attemptedValue) const;

    const GlobalParameterId parameterId;
    bool isPressed = false, isTurned = false; ///< by the wheel
    double wayAhead = 0.0; ///< how far a drag's way runs ahead of the value that it started from
    std::unique_ptr<Field> field; ///< made when it is first needed
};

/** What a slider stands at; with two thumbs, from where to where. */
juce::String getValueText (juce::Slider&);

} // namespace fennik
