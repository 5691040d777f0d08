#include "PSlider.h"

#include "instrument/widgets/WidgetProperties.h"

#include <cmath>

namespace fennik
{

namespace
{

/** A slider's way from end to end, on which its centre takes up a tenth, so that it is easily found. */
class CentredWay
{
public:
    explicit CentredWay (double sliderCentre)
        : centre (sliderCentre), reach (std::min ({ 0.05, centre / 2.0, (1.0 - centre) / 2.0 }))
    {
    }

    bool hasRest() const noexcept { return centre > 0.0 && centre < 1.0; }

    double toValue (double way) const noexcept
    {
        if (way > centre + reach)
            return centre + (way - centre - reach) * (1.0 - centre) / (1.0 - centre - reach);

        return way < centre - reach ? way * centre / (centre - reach) : centre;
    }

    double fromValue (double value) const noexcept
    {
        if (value > centre)
            return centre + reach + (value - centre) * (1.0 - centre - reach) / (1.0 - centre);

        return value < centre ? value * (centre - reach) / centre : centre;
    }

private:
    const double centre, reach;
};

/** The way of a slider with very many steps, of which the lowest are used most: those lie well apart, and the others ever closer. */
class WideWay
{
public:
    explicit WideWay (const juce::Slider& slider) : numSteps (slider.getInterval() > 0.0 ? slider.getRange().getLength() / slider.getInterval() : 0.0) {}

    bool isWide() const noexcept { return numSteps > 500.0; }

    // Both from 0 to 1
    double toProportion (double way) const noexcept { return (std::pow (reach, way) - 1.0) / (reach - 1.0); }
    double fromProportion (double proportion) const noexcept { return std::log (1.0 + proportion * (reach - 1.0)) / std::log (reach); }

    static constexpr int pixels = 400;

private:
    static constexpr double stepsToHalf = 16.0; ///< after so many, they lie half as far apart
    const double numSteps, reach = 1.0 + numSteps / stepsToHalf;
};

/** Whether a click in its middle would reach the slider, and not something that lies above it. */
bool isInReach (const juce::Slider& slider)
{
    auto& window = *slider.getTopLevelComponent();
    const auto* reached = window.getComponentAt (window.getLocalPoint (&slider, slider.getLocalBounds().getCentre()));
    return reached == &slider || slider.isParentOf (reached);
}

/** In the order in which a window is laid out. */
void collectSliders (const juce::Component& parent, std::vector<PSlider*>& sliders)
{
    for (auto* child : parent.getChildren())
    {
        if (! child->isVisible())
            continue;

        if (auto* slider = dynamic_cast<PSlider*> (child))
            sliders.push_back (slider);
        else
            collectSliders (*child, sliders);
    }
}

} // namespace

/** Where a value is typed. */
class PSlider::Field : public juce::Label
{
public:
    explicit Field (PSlider& s) : slider (s) {}

    bool keyPressed (const juce::KeyPress& key) override
    {
        if (! key.isKeyCode (juce::KeyPress::tabKey))
            return false;

        hideEditor (false);
        slider.openNextField (key.getModifiers().isShiftDown());
        return true;
    }

private:
    PSlider& slider;
};

PSlider::~PSlider() = default;

PSlider::PSlider (const WidgetHost& widgetHost, GlobalParameterId id)
    : FineSlider (Rotary), host (widgetHost), parameterId (id)
{
    if (parameterId != noParameter)
    {
        setRange (0.0, 1.0);
        setDoubleClickReturnValue (true, 0.0, {});
        followParameter();
    }
}

void PSlider::followParameter()
{
    if (parameterId == noParameter)
        return;

    const auto* ownSteps = getProperties().getVarPointer (WidgetProperties::numSteps);
    const int numSteps = ownSteps != nullptr && ! ownSteps->isVoid() ? (int) *ownSteps : host.getParameterNumSteps (parameterId);

    if (const auto interval = numSteps > 0 ? 1.0 / numSteps : 0.0; interval != getInterval())
        setRange (getMinimum(), getMaximum(), interval);

    const auto defaultValue = juce::jlimit (getMinimum(), getMaximum(), (double) host.getParameterDefaultValue (parameterId));
    setDoubleClickReturnValue (isDoubleClickReturnEnabled(), defaultValue, {});
}

/** Where the steps lie closer together than the pixels, the mouse can't point at one. A drag then starts from the value, as a knob's. */
void PSlider::prepareFineSteps()
{
    const auto length = isHorizontal() ? getWidth() : isVertical() ? getHeight() : 0;

    if (length > 0 && getInterval() > 0.0 && getInterval() * length < getRange().getLength())
        setSliderSnapsToMousePosition (false);

    if (WideWay (*this).isWide())
        setMouseDragSensitivity (WideWay::pixels);
}

double PSlider::proportionOfLengthToValue (double proportion)
{
    const WideWay way (*this);
    return FineSlider::proportionOfLengthToValue (way.isWide() ? way.toProportion (proportion) : proportion);
}

double PSlider::valueToProportionOfLength (double value)
{
    const WideWay way (*this);
    const auto proportion = FineSlider::valueToProportionOfLength (value);
    return way.isWide() ? way.fromProportion (proportion) : proportion;
}

/** The value, if it has a text, pops up within the window and at its scale. As a window of its own it would have black corners on
    many desktops. It isn't put on the outermost component: a plug-in's deletes whatever lies on it, before the slider does.
*/
void PSlider::preparePopup()
{
    auto* parent = getParentComponent();
    const auto* outermost = getTopLevelComponent();

    while (parent != nullptr && parent != outermost && parent->getParentComponent() != outermost && ! parent->isTransformed())
        parent = parent->getParentComponent();

    const auto isWanted = getProperties().getWithDefault (WidgetProperties::showPopup, true) && getTextFromValue (getValue()).isNotEmpty();
    setPopupDisplayEnabled (parent != nullptr && isWanted, false, parent);
}

bool PSlider::isSpring() const
{
    return getProperties()[WidgetProperties::spring];
}

bool PSlider::takesTypedValues()
{
    return isEnabled() && ! isSpring() && ! isTwoValue() && getParentComponent() != nullptr && getTextFromValue (getValue()).isNotEmpty();
}

/** Goes round within what is in sight. */
void PSlider::openNextField (bool isBackwards)
{
    std::vector<PSlider*> sliders;
    collectSliders (*getTopLevelComponent(), sliders);
    sliders.erase (std::remove_if (sliders.begin(), sliders.end(), [this] (auto* slider) { return slider != this && ! (slider->takesTypedValues() && isInReach (*slider)); }),
                   sliders.end());

    const auto count = sliders.size(), own = (size_t) std::distance (sliders.begin(), std::find (sliders.begin(), sliders.end(), this));

    if (own < count && count > 1)
        sliders[(own + (isBackwards ? count - 1 : 1)) % count]->openField();
}

/** It lies beside the slider, not in it: small knobs are narrower than their texts. */
void PSlider::openField()
{
    if (! takesTypedValues())
        return;

    auto* parent = getParentComponent();

    if (field == nullptr)
    {
        field = std::make_unique<Field> (*this);
        field->setFont (13.0f);
        field->setJustificationType (juce::Justification::centred);
        const auto background = juce::Colours::black, selection = background.overlaidWith (parent->findColour (juce::TextEditor::highlightColourId, true));
        field->setColour (juce::Label::backgroundWhenEditingColourId, background);
        field->setColour (juce::Label::textWhenEditingColourId, juce::Colours::white);
        field->setColour (juce::TextEditor::highlightedTextColourId, selection.contrasting());
        field->onTextChange = [this] { applyTypedText(); };
        field->onEditorHide = [this] { field->setVisible (false); };
    }

    constexpr int width = 88, height = 24;
    parent->addAndMakeVisible (*field);
    field->setBounds (getBounds().withSizeKeepingCentre (width, height).constrainedWithin (parent->getLocalBounds()));
    field->setText (getTextFromValue (getValue()), juce::dontSendNotification);
    field->showEditor();

    if (auto* editor = field->getCurrentTextEditor())
        editor->setJustification (juce::Justification::centred);
}

void PSlider::forgetTyping()
{
    if (field != nullptr)
        field->hideEditor (true);
}

void PSlider::applyTypedText()
{
    const auto value = juce::jlimit (getMinimum(), getMaximum(), getValueFromText (field->getText()));

    if (value == getValue())
        return;

    const ScopedDragNotification gesture (*this);
    setValue (value, juce::sendNotificationSync);
}

void PSlider::mouseDown (const juce::MouseEvent& event)
{
    if (event.mods.isPopupMenu())
        return openField();

    if (isRotary() && getProperties()[WidgetProperties::variableDragMode])
        setSliderStyle (host.getControlMode() ? RotaryVerticalDrag : Rotary);

    followParameter();
    prepareFineSteps();
    preparePopup();

    // A press must not move the value by itself
    const CentredWay way (getProperties()[WidgetProperties::center]);
    wayAhead = way.hasRest() && startsFromValue (event) ? way.fromValue (getValue()) - getValue() : 0.0;

    isPressed = isEnabled();
    FineSlider::mouseDown (event);
}

void PSlider::mouseDrag (const juce::MouseEvent& event)
{
    if (isPressed)
        FineSlider::mouseDrag (event);
}

void PSlider::mouseUp (const juce::MouseEvent& event)
{
    if (! isPressed)
        return;

    if (isSpring())
        setValue (getProperties()[WidgetProperties::center], juce::sendNotificationSync);

    isPressed = false;
    FineSlider::mouseUp (event);
}

/** Two typed values in a row begin with two clicks of the right button. */
void PSlider::mouseDoubleClick (const juce::MouseEvent& event)
{
    if (! event.mods.isPopupMenu())
        FineSlider::mouseDoubleClick (event);
}

void PSlider::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    const auto* view = findParentComponentOfClass<juce::Viewport>();
    const auto isInList = view != nullptr && view->canScrollVertically();

    // Nothing would let go of a spring that the wheel has moved.
    if (isSpring() || isInList)
        return Component::mouseWheelMove (event, wheel);

    const juce::ScopedValueSetter<bool> turning (isTurned, true);
    FineSlider::mouseWheelMove (event, wheel);
}

/** Where the wheel and the keys take the value. One that is heard in whole steps goes to the next of them, wherever between two it lies. */
double PSlider::getNextStep (double attemptedValue) const
{
    const auto numSteps = parameterId != noParameter && getInterval() == 0.0 ? host.getParameterNumWholeSteps (parameterId) : 0;

    if (numSteps == 0)
        return attemptedValue;

    const auto current = host.getParameterValueFromText (parameterId, host.getParameterText (parameterId, (float) getValue()));
    return current + (attemptedValue > getValue() ? 1.0 : -1.0) / numSteps;
}

bool PSlider::keyPressed (const juce::KeyPress& key)
{
    const auto isUp = key.isKeyCode (juce::KeyPress::upKey) || key.isKeyCode (juce::KeyPress::rightKey);
    const auto isDown = key.isKeyCode (juce::KeyPress::downKey) || key.isKeyCode (juce::KeyPress::leftKey);

    if (! isEnabled() || isSpring() || isTwoValue() || isUp == isDown)
        return false;

    const auto isFine = key.getModifiers().isCtrlDown() || key.getModifiers().isShiftDown();
    const auto step = std::max (getInterval(), isFine ? 0.001 : 0.01);

    const ScopedDragNotification gesture (*this);
    setValue (getNextStep (getValue() + (isUp ? step : -step)), juce::sendNotificationSync);
    return true;
}

double PSlider::snapValue (double attemptedValue, DragMode)
{
    if (isTurned)
        return getNextStep (attemptedValue);

    const CentredWay way (getProperties()[WidgetProperties::center]);

    if (! isPressed || ! way.hasRest() || getSliderStyle() == IncDecButtons)
        return attemptedValue;

    const auto value = way.toValue (attemptedValue + wayAhead);
    return std::abs (value - getValue()) < 1.0e-9 ? getValue() : value;
}

juce::String PSlider::getTextFromValue (double value)
{
    if (parameterId == noParameter)
        return {};

    return (host.getParameterText (parameterId, (float) value) + " " + host.getParameterUnit (parameterId)).trimEnd();
}

double PSlider::getValueFromText (const juce::String& text)
{
    return parameterId == noParameter ? getValue() : host.getParameterValueFromText (parameterId, text);
}

juce::String getValueText (juce::Slider& slider)
{
    const auto getText = [&] (double value) { return slider.getTextFromValue (value).trimEnd(); };

    if (! slider.isTwoValue())
        return getText (slider.getValue());

    const auto low = getText (slider.getMinValue());
    return low.isEmpty() ? low : low + " - " + getText (slider.getMaxValue());
}

} // namespace fennik
