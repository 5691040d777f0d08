/*
 * Creates sliders from definition elements and carries values both ways between them and their
 * parameters. updateComponent sets style, range and look and registers the handler as listener;
 * setComponentValue moves thumbs without notification, and the listener callbacks write the user's
 * moves back inside gestures. Parameters may cross where thumbs can't, so with two or three thumbs
 * findPlaces settles where they stand, and sliderValueChanged uses the same answer to tell thumbs
 * that were moved from ones that were merely held up. The subclasses add their attributes after
 * the base has run.
 */
#include "SliderTypeHandlers.h"

#include "GUIComponentBuilder.h"
#include "instrument/widgets/WidgetProperties.h"
#include "instrument/widgets/controls/ImageSlider.h"
#include "instrument/widgets/controls/LabelSlider.h"
#include "instrument/widgets/controls/Wheel.h"
#include "instrument/widgets/looks/InstrumentLookAndFeel.h"

namespace fennik
{

namespace
{

/** The position of a name in a list, whatever its letter case; the first one stands for all others. */
template <class Choice, size_t num>
Choice find (const juce::String& name, const char* const (&names)[num])
{
    for (size_t i = 0; i < num; ++i)
        if (name.equalsIgnoreCase (names[i]))
            return (Choice) i;

    // An unknown name falls back to the first entry, which is linearHorizontal for styles and no
    // box for text boxes.
    return (Choice) 0;
}

// The position in the list is cast to the enum, so this order has to match
// juce::Slider::SliderStyle, and the one below juce::Slider::TextEntryBoxPosition.
constexpr const char* styles[] { "linearHorizontal", "linearVertical", "linearBar", "linearBarVertical", "rotary", "rotaryHorizontalDrag",
                                 "rotaryVerticalDrag", "rotaryHorizontalVerticalDrag", "incDecButtons", "twoValueHorizontal", "twoValueVertical",
                                 "threeValueHorizontal", "threeValueVertical" };
constexpr const char* textBoxPositions[] { "no", "left", "right", "above", "below" };

bool hasSeveralThumbs (const juce::Slider& slider)    { return slider.isTwoValue() || slider.isThreeValue(); }

/** One of several thumbs, by the attribute that binds it. */
struct Thumb
{
    juce::Identifier attribute;
    double place;
};

/** From the lowest to the highest. */
std::vector<Thumb> getThumbs (const juce::Slider& slider)
{
    using namespace BindingIdentifiers;

    // The attributes change places with the style: "index" is the lower of two thumbs but the
    // middle one of three, where "index2" is the lowest. getDraggedThumb has to keep to the same
    // assignment.
    if (slider.isTwoValue())
        return { { index, slider.getMinValue() }, { index2, slider.getMaxValue() } };

    return { { index2, slider.getMinValue() }, { index, slider.getValue() }, { index3, slider.getMaxValue() } };
}

/** Moves all at once: a thumb that moves by itself stops at where its neighbour still is. */
void setThumbs (juce::Slider& slider, const std::vector<double>& places)
{
    slider.setMinAndMaxValues (places.front(), places.back(), juce::dontSendNotification);

    // JUCE confines the middle value to the outer ones, which therefore have to be in place first.
    if (slider.isThreeValue())
        slider.setValue (places[1], juce::dontSendNotification);
}

juce::Identifier getDraggedThumb (const juce::Slider& slider)
{
    using namespace BindingIdentifiers;
    constexpr int lower = 1, upper = 2; // as JUCE numbers them
    const auto thumb = slider.getThumbBeingDragged();

    if (slider.isTwoValue())
        return thumb == upper ? index2 : index;

    // Thumb 0 is the main one; -1, which stands for none, ends up as "index" too.
    return thumb == lower ? index2 : thumb == upper ? index3 : index;
}

/** The attribute of the thumb that was dragged last. When a drag ends, and its last value comes, JUCE has forgotten it. */
const juce::Identifier movedThumb { "movedThumb" };

juce::Identifier getMovedThumb (const juce::Slider& slider)
{
    const auto* moved = slider.getProperties().getVarPointer (movedThumb);
    return moved != nullptr ? juce::Identifier (moved->toString()) : BindingIdentifiers::index;
}

// The listener callbacks return early for a slider that takes no clicks, so its movements aren't
// written back to the parameter.
bool takesMouse (const juce::Slider& slider)
{
    bool takesClicks = false, childrenDo = false;
    slider.getInterceptsMouseClicks (takesClicks, childrenDo);
    return takesClicks;
}

} // namespace

SliderTypeHandler::SliderTypeHandler (GUIComponentBuilder& owner) : ComponentTypeHandler (owner)
{
    addColour (juce::Slider::backgroundColourId, "backgroundColour");
    addColour (juce::Slider::thumbColourId, "thumbColour");
    addColour (juce::Slider::trackColourId, "trackColour");
    addColour (juce::Slider::rotarySliderFillColourId, "rotarySliderFillColour");
    addColour (juce::Slider::rotarySliderOutlineColourId, "rotarySliderOutlineColour");
    addColour (juce::Slider::textBoxTextColourId, "textBoxTextColour");
    addColour (juce::Slider::textBoxBackgroundColourId, "textBoxBackgroundColour");
    addColour (juce::Slider::textBoxHighlightColourId, "textBoxHighlightColour");
    addColour (juce::Slider::textBoxOutlineColourId, "textBoxOutlineColour");
    addColour (juce::Label::textColourId, "textColour");
}

std::unique_ptr<juce::Component> SliderTypeHandler::createComponent (const DefinitionElement&)    { return std::make_unique<juce::Slider>(); }

void SliderTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    using namespace WidgetProperties;
    ComponentTypeHandler::updateComponent (component, element);

    auto& slider = static_cast<juce::Slider&> (component);
    auto& properties = slider.getProperties();
    // The style comes before the text box and bindValue, because both ask how many thumbs there
    // are.
    slider.setSliderStyle (find<juce::Slider::SliderStyle> (element.getText ("style"), styles));
    // Angles run clockwise from the top, so the defaults go from 225 at the lower left through the
    // top at 360 to 495, which is 135 again, at the lower right: a turn of 270 degrees.
    slider.setRotaryParameters (juce::degreesToRadians (element.getNumber ("startAngle", 225.0f)), juce::degreesToRadians (element.getNumber ("endAngle", 495.0f)),
                                element.isTrue ("stopAtEnd", true));

    // Set only if given, so a missing value can be told from 0.
    for (auto& property : { center, thumbRadius })
        if (element.has (property))
            properties.set (property, element.getNumber (property));

    // Two values don't fit into one box.
    const auto textBox = find<juce::Slider::TextEntryBoxPosition> (element.getText ("textBox"), textBoxPositions);
    const auto textBoxSize = element.getPoint ("textBoxSize", { 100, 20 });
    slider.setTextBoxStyle (slider.isTwoValue() ? juce::Slider::NoTextBox : textBox, ! element.isTrue ("textBoxEdit", false), textBoxSize.x, textBoxSize.y);

    bindValue (slider, element);

    for (auto& attribute : { BindingIdentifiers::index2, BindingIdentifiers::index3 })
        if (element.has (attribute))
            bindComponent (slider, element, attribute);

    slider.setSliderSnapsToMousePosition (element.isTrue ("snapToMouse", true));

    if (const auto sensitivity = element.getInt ("sensitivity"); sensitivity > 0)
        slider.setMouseDragSensitivity (sensitivity);

    if (element.has ("showPopup"))
    {
        const auto isShown = element.isTrue ("showPopup", false);
        slider.setPopupDisplayEnabled (isShown, false, nullptr);
        properties.set (showPopup, isShown); // for those that place it themselves
    }

    if (const auto ownFont = element.getFont ("font"))
        properties.set (font, ownFont->toString());
}

void SliderTypeHandler::bindValue (juce::Slider& slider, const DefinitionElement& element)
{
    const auto id = getParameter (slider, BindingIdentifiers::index);

    // Without a parameter for "index" the slider gets no range and no listener here, even if its
    // other thumbs are bound.
    if (id == noParameter)
        return;

    if (element.has ("numSteps"))
        slider.getProperties().set (WidgetProperties::numSteps, element.getInt ("numSteps"));

    const auto steps = element.getInt ("numSteps", getControls().getParameterNumSteps (id));
    // Steps divide a span of 1: 4 steps give an interval of 0.25 and so five positions from 0 to
    // 1, while 0 steps leave the slider without a grid.
    slider.setRange (element.getNumber ("minValue", 0.0f), element.getNumber ("maxValue", 1.0f), steps > 0 ? 1.0 / steps : 0.0);

    // Thumbs without a parameter leave the others all of the way.
    if (hasSeveralThumbs (slider))
        slider.setMinAndMaxValues (slider.getMinimum(), slider.getMaximum(), juce::dontSendNotification);

    slider.setDoubleClickReturnValue (element.isTrue ("resetOnDoubleClick", true), getControls().getParameterDefaultValue (id), juce::ModifierKeys());
    // JUCE keeps the same listener only once, so another update doesn't double the callbacks. The
    // slider holds a plain pointer, so this handler has to outlive any callback.
    slider.addListener (this);
}

void SliderTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId id, float value)
{
    auto& slider = static_cast<juce::Slider&> (component);

    // Another instrument doesn't get what the user types for the last one, or holds from it.
    if (auto* ownSlider = dynamic_cast<PSlider*> (&slider))
    {
        ownSlider->followParameter();

        if (builder.isRefreshing())
            ownSlider->forgetTyping();
    }

    // A change to one parameter can shift the other thumbs, so all are placed anew whatever the
    // id. During a drag the held thumb keeps the user's position, except in a refresh, which goes
    // by the parameters.
    if (hasSeveralThumbs (slider))
        setThumbs (slider, findPlaces (slider, slider.getThumbBeingDragged() >= 0 && ! builder.isRefreshing()));
    else if (getParameter (slider, BindingIdentifiers::index) == id)
        slider.setValue (value, juce::dontSendNotification);
}

// Collects the wanted places first and then pushes outwards from the leading thumb. With "index"
// at 0.7 and "index2" at 0.4 on a two-value slider, both thumbs stand at 0.7 if "index" leads, and
// at 0.4 if "index2" was dragged last. The parameters themselves stay as they are.
std::vector<double> SliderTypeHandler::findPlaces (const juce::Slider& slider, bool isDragged) const
{
    const auto thumbs = getThumbs (slider);
    const auto moved = getMovedThumb (slider);
    const juce::NormalisableRange<double> steps (slider.getMinimum(), slider.getMaximum(), slider.getInterval());
    std::vector<double> places;
    size_t leader = slider.isThreeValue() ? 1 : 0; // the thumb of "index"

    for (auto& thumb : thumbs)
    {
        const auto id = getParameter (slider, thumb.attribute);
        const auto isInHand = isDragged && thumb.attribute == moved;

        // A thumb without a parameter can't lead, or its resting place would push away the ones
        // that have a value to show.
        if (thumb.attribute == moved && id != noParameter)
            leader = places.size();

        // Parameter values are snapped to the slider's steps: with an interval of 0.25 from 0, a
        // value of 0.3 gives 0.25. A thumb without a parameter, or in the user's hand, stays where
        // it is.
        places.push_back (id == noParameter || isInHand ? thumb.place : steps.snapToLegalValue (getControls().getParameterValue (id)));
    }

    // Going outwards, a thumb that was pushed pushes the next in turn. From 0.6, 0.5 and 0.4 with
    // the middle one leading, all three end at 0.5.
    for (size_t i = leader; i > 0; --i)
        places[i - 1] = std::min (places[i - 1], places[i]);

    for (size_t i = leader + 1; i < places.size(); ++i)
        places[i] = std::max (places[i - 1], places[i]);

    return places;
}

void SliderTypeHandler::sliderDragStarted (juce::Slider* slider)
{
    if (! takesMouse (*slider))
        return;

    const auto thumb = getDraggedThumb (*slider);
    // Has to be stored before findPlaces is called below, which reads it to choose the leader.
    slider->getProperties().set (movedThumb, thumb.toString());
    getControls().beginParameterGesture (getParameter (*slider, thumb));

    // Another thumb may have held the others up until now. That isn't the user's doing.
    if (hasSeveralThumbs (*slider))
        setThumbs (*slider, findPlaces (*slider, false));
}

void SliderTypeHandler::sliderValueChanged (juce::Slider* slider)
{
    if (! takesMouse (*slider))
        return;

    // A single thumb needs no gesture here: the start of the drag opens it and the end closes it.
    if (! hasSeveralThumbs (*slider))
        return getControls().setParameterValue (getParameter (*slider, BindingIdentifiers::index), (float) slider->getValue());

    // A thumb takes others along that it runs into, or all of them with Shift. Hosts record those, too, if each has a gesture.
    const auto thumbs = getThumbs (*slider);
    // Where the thumbs would stand if nobody had touched them. A thumb that is still there wasn't
    // moved, whatever its parameter says: one held up at 0.7 while its parameter is 0.4 must not
    // write 0.7.
    const auto places = findPlaces (*slider, false);
    const auto isDragged = slider->getThumbBeingDragged() >= 0;

    for (size_t i = 0; i < thumbs.size(); ++i)
    {
        const auto id = getParameter (*slider, thumbs[i].attribute);
        const auto value = (float) thumbs[i].place;

        if (id == noParameter || value == (float) places[i] || value == getControls().getParameterValue (id))
            continue;

        getControls().beginParameterGesture (id);
        getControls().setParameterValue (id, value);

        // Outside a drag no sliderDragEnded will follow, so the gesture closes at once.
        if (! isDragged)
            getControls().endParameterGesture (id);
    }
}

void SliderTypeHandler::sliderDragEnded (juce::Slider* slider)
{
    if (! takesMouse (*slider))
        return;

    if (! hasSeveralThumbs (*slider))
        return getControls().endParameterGesture (getParameter (*slider, BindingIdentifiers::index));

    // These tell their last value later, when the gesture is over.
    sliderValueChanged (slider);

    // Any of the thumbs may have been taken along and had a gesture opened, so the parameters of
    // all get an end.
    for (auto& thumb : getThumbs (*slider))
        getControls().endParameterGesture (getParameter (*slider, thumb.attribute));
}

//==============================================================================
std::unique_ptr<juce::Component> ParameterSliderTypeHandler::createComponent (const DefinitionElement& element)
{
    return std::make_unique<PSlider> (getControls(), element.getParameter ("index"));
}

void ParameterSliderTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    SliderTypeHandler::updateComponent (component, element);

    auto& properties = component.getProperties();
    properties.set (WidgetProperties::showValueText, element.isTrue ("showValueText", true));
    properties.set (WidgetProperties::spring, element.isTrue ("spring", false));
    properties.set (WidgetProperties::variableDragMode, element.isTrue ("variableDragMode", true));

    if (const auto colour = element.getColour ("neutralThumbColour", juce::Colours::black))
        component.setColour (InstrumentLookAndFeel::centreMarkerColourId, *colour);
}

std::unique_ptr<juce::Component> LabelSliderTypeHandler::createComponent (const DefinitionElement& element)
{
    return std::make_unique<LabelSlider> (getControls(), element.getParameter ("index"));
}

void LabelSliderTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ParameterSliderTypeHandler::updateComponent (component, element);
    // Replaces the base handler's default of true, so it has to come after that call. With the
    // attribute given, both read the same value.
    component.getProperties().set (WidgetProperties::showValueText, element.isTrue ("showValueText", false));
    component.getProperties().set (WidgetProperties::inset, element.getNumber ("inset"));

    if (const auto font = element.getFont ("font"))
        static_cast<LabelSlider&> (component).setLabelFont (*font);
}

std::unique_ptr<juce::Component> WheelTypeHandler::createComponent (const DefinitionElement& element)
{
    return std::make_unique<Wheel> (getControls(), element.getParameter ("index"));
}

void WheelTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ParameterSliderTypeHandler::updateComponent (component, element);

    // A fresh shape supplies the fallbacks, so a missing attribute brings back the default and not
    // the value of an earlier update.
    Wheel::Shape shape;
    shape.inset = element.getNumber ("inset", shape.inset);
    shape.cornerRadius = element.getNumber ("cornerRadius", shape.cornerRadius);
    shape.indicatorProportion = element.getNumber ("indicatorProportion", shape.indicatorProportion);
    shape.wheelProportion = element.getNumber ("wheelProportion", shape.wheelProportion);
    shape.tickSpacing = element.getNumber ("tickSpacing", shape.tickSpacing);
    shape.tickProportion = element.getNumber ("tickProportion", shape.tickProportion);
    static_cast<Wheel&> (component).setShape (shape);
}

std::unique_ptr<juce::Component> ImageSliderTypeHandler::createComponent (const DefinitionElement& element)
{
    return std::make_unique<ImageSlider> (getControls(), element.getParameter ("index"));
}

void ImageSliderTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ParameterSliderTypeHandler::updateComponent (component, element);

    // The name of a picture is also the stem of its other attributes: "overImage" goes with
    // "overImageOpacity" and "overImageColourOverlay".
    const auto getPicture = [&] (const juce::String& image)
    {
        return ImageSlider::Picture { element.getImage (image), element.getNumber (image + "Opacity", 1.0f),
                                      element.getColourOr (image + "ColourOverlay", juce::Colours::transparentBlack) };
    };

    auto& slider = static_cast<ImageSlider&> (component);
    slider.setPictures (getPicture ("normalImage"), getPicture ("overImage"), getPicture ("downImage"));
    // A threshold of 0.2 becomes 51. The limit comes before the cast, which would wrap 256 round
    // to 0.
    slider.setHitTestAlphaThreshold ((juce::uint8) juce::jlimit (0, 255, juce::roundToInt (255.0f * element.getNumber ("hitTestAlphaThreshold"))));
}

} // namespace fennik
