/*
 * Gives a component the attributes that all elements share, and is the way by which handlers reach
 * the instrument. bindComponent() writes the parameter's id into the component's properties and
 * tells the builder; from then on getParameter() finds it there, so a handler needs no list of its
 * widgets. sendValue() and sendText() carry changes from the widgets to the instrument.
 */
#include "ComponentTypeHandler.h"

#include "GUIComponentBuilder.h"
#include "instrument/widgets/looks/LookAndFeelManager.h"

namespace fennik
{

std::unique_ptr<juce::Component> ComponentTypeHandler::createComponent (const DefinitionElement&)
{
    return std::make_unique<juce::Component>();
}

void ComponentTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    if (element.has ("index"))
        bindComponent (component, element, BindingIdentifiers::index);

    // A colour that the element doesn't give is left as it was.
    for (auto& colour : colours)
        if (const auto value = element.getColour (colour.name, juce::Colours::white))
            component.setColour (colour.colourId, *value);

    component.setName (element.getText ("name"));
    component.setComponentID (element.getText ("id"));
    component.setVisible (element.isTrue ("visible", true));
    component.setBounds (element.getRectangle ("bounds", { 0, 0, 100, 100 }));

    // An unknown look leaves the component with the one it had.
    if (element.has ("look"))
        if (auto* look = LookAndFeelManager::getInstance()->findLookAndFeel (element.getText ("look")))
            component.setLookAndFeel (look);

    component.setOpaque (element.isTrue ("opaque", false));
    component.setBroughtToFrontOnMouseClick (element.isTrue ("clickToFront", false));
    component.setWantsKeyboardFocus (element.isTrue ("wantKeyFocus", false));
    component.setEnabled (element.isTrue ("enabled", true));
    component.setAlpha (element.getNumber ("alpha", 1.0f));

    if (element.has ("allowClicks"))
        component.setInterceptsMouseClicks (element.isTrue ("allowClicks", true), element.isTrue ("allowClicksOnChildren", false));
}

void ComponentTypeHandler::buildChildren (juce::Component& component, const juce::XmlElement& element, const DefinitionResources& resources)
{
    builder.buildChildComponents (component, element, resources);
}

GlobalParameterId ComponentTypeHandler::bindComponent (juce::Component& component, const DefinitionElement& element, const juce::Identifier& attribute)
{
    const auto id = element.getParameter (attribute);
    // The name of the attribute is the key, so one widget can hold several parameters, such as
    // index and index2.
    component.getProperties().set (attribute, id);
    builder.bindComponent (component, *this, id);
    return id;
}

GlobalParameterId ComponentTypeHandler::getParameter (const juce::Component& component, const juce::Identifier& attribute)
{
    // A component that was never bound gives noParameter, which both send methods ignore.
    return component.getProperties().getWithDefault (attribute, noParameter);
}

void ComponentTypeHandler::sendValue (GlobalParameterId id, float normalised)
{
    if (id == noParameter)
        return;

    // The check above comes before the gesture begins, so one that begins is also ended.
    getControls().beginParameterGesture (id);
    getControls().setParameterValue (id, normalised);
    getControls().endParameterGesture (id);
}

void ComponentTypeHandler::sendText (GlobalParameterId id, const juce::String& text, float normalised)
{
    if (id == noParameter)
        return;

    getControls().beginParameterGesture (id);
    // The text goes first, so it has been handed over when the value changes.
    getControls().setParameterString (id, text);
    getControls().setParameterValue (id, normalised);
    getControls().endParameterGesture (id);
}

InstrumentControls& ComponentTypeHandler::getControls() const    { return builder.getControls(); }

} // namespace fennik
