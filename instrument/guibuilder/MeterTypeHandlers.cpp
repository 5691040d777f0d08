/*
 * Turns definition elements into level meters and lamps. A meter is a slider underneath, so the
 * slider handler binds and styles it first, and the gradient, the leak and the treatment of the
 * mouse come on top. A lamp takes its value straight from setComponentValue.
 */
#include "MeterTypeHandlers.h"

#include "instrument/widgets/WidgetProperties.h"
#include "instrument/widgets/controls/LEDComponent.h"
#include "instrument/widgets/controls/VUMeter.h"

namespace fennik
{

std::unique_ptr<juce::Component> VUMeterTypeHandler::createComponent (const DefinitionElement& element)
{
    return std::make_unique<VUMeter> (getControls(), element.getParameter ("index"));
}

/** Pairs of a position and a colour's name. */
static juce::ColourGradient readGradient (const DefinitionElement& element)
{
    juce::ColourGradient gradient;
    auto words = juce::StringArray::fromTokens (element.getText ("gradient"), ",; \t\r\n", {});
    // A comma followed by a space leaves an empty token, which would shift positions and names
    // against each other. "0 green, 1 red" becomes four words and so two stops.
    words.removeEmptyStrings();

    for (int i = 0; i < words.size(); i += 2)
        gradient.addColour (juce::jlimit (0.0, 1.0, words[i].getDoubleValue()), element.getResources().getColour (words[i + 1], juce::Colours::cyan));

    return gradient;
}

void VUMeterTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ParameterSliderTypeHandler::updateComponent (component, element);

    auto& meter = static_cast<VUMeter&> (component);

    // The slider code has just set linearHorizontal for a missing style, so the bar has to be
    // chosen after it.
    if (! element.has ("style"))
        meter.setSliderStyle (juce::Slider::LinearBar);

    meter.setGradient (readGradient (element));
    meter.getProperties().set (WidgetProperties::leak, element.getNumber ("leak"));
    // Without allowClicks, takesMouse is false for this meter, and the slider callbacks don't
    // write to its parameter.
    meter.setInterceptsMouseClicks (element.isTrue ("allowClicks", false), false);
}

std::unique_ptr<juce::Component> LEDTypeHandler::createComponent (const DefinitionElement&)    { return std::make_unique<LEDComponent>(); }

void LEDTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ComponentTypeHandler::updateComponent (component, element);

    auto& lamp = static_cast<LEDComponent&> (component);
    lamp.setOutline (element.getNumber ("lineWidth", 2.0f), element.getNumber ("cornerRadius"));
    lamp.setInterval (element.getNumber ("interval"));

    for (auto [attribute, colourId] : { std::pair { "lineColour", LEDComponent::lineColourId }, { "fillColour", LEDComponent::fillColourId } })
        if (const auto colour = element.getColour (attribute, juce::Colours::green))
            lamp.setColour (colourId, *colour);
}

void LEDTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId, float value)
{
    // The value stays normalised, and whichever parameter is bound drives the lamp, as the id is
    // ignored.
    static_cast<LEDComponent&> (component).setValue (value);
}

} // namespace fennik
