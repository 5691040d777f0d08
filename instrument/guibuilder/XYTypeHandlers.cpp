/*
 * Ties a two-dimensional pad, and the ring built on it, to one parameter for each axis. A drag
 * arrives as a start, changes and an end, and the start and end open and close a gesture on both
 * parameters around the values sent between them. In the other direction, setComponentValue moves
 * the axis whose parameter has changed. The ring adds a third binding, which picks its look.
 */
#include "XYTypeHandlers.h"

#include "instrument/widgets/displays/RingComponent.h"

namespace fennik
{

std::unique_ptr<juce::Component> XYPadTypeHandler::createComponent (const DefinitionElement& element)
{
    auto pad = std::make_unique<XYPad> (element.getParameter ("xIndex"), element.getParameter ("yIndex"));
    pad->addListener (this);
    return pad;
}

void XYPadTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ComponentTypeHandler::updateComponent (component, element);
    bindComponent (component, element, BindingIdentifiers::xIndex);
    bindComponent (component, element, BindingIdentifiers::yIndex);
}

void XYPadTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId id, float value)
{
    auto& pad = static_cast<XYPad&> (component);

    // Two separate tests, since both axes may have the same parameter; then one value moves both.
    if (id == pad.xParameterId)
        pad.setXPosition (value);

    if (id == pad.yParameterId)
        pad.setYPosition (value);
}

void XYPadTypeHandler::xyPadDragStarted (XYPad& pad)
{
    for (auto id : { pad.xParameterId, pad.yParameterId })
        getControls().beginParameterGesture (id);
}

void XYPadTypeHandler::xyPadChanged (XYPad& pad, float x, float y)
{
    // An axis without a parameter sends nothing, while the other one still works.
    for (auto [id, value] : { std::pair { pad.xParameterId, x }, { pad.yParameterId, y } })
        if (id != noParameter)
            getControls().setParameterValue (id, value);
}

void XYPadTypeHandler::xyPadDragEnded (XYPad& pad)
{
    for (auto id : { pad.xParameterId, pad.yParameterId })
        getControls().endParameterGesture (id);
}

//==============================================================================
std::unique_ptr<juce::Component> RingTypeHandler::createComponent (const DefinitionElement& element)
{
    // The base class would make a plain pad here, but setComponentValue below casts to
    // RingComponent and relies on this type.
    auto ring = std::make_unique<RingComponent> (element.getParameter ("xIndex"), element.getParameter ("yIndex"));
    connect (*ring);
    return ring;
}

void RingTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    XYPadTypeHandler::updateComponent (component, element);
    bindComponent (component, element, BindingIdentifiers::animationIndex);
}

void RingTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId id, float value)
{
    XYPadTypeHandler::setComponentValue (component, id, value);

    // The cast to int cuts off decimals and the limits keep the result among the numbers 0 to 2: a
    // plain value of 1.9 gives look 1, and 7 gives look 2.
    if (id == getParameter (component, BindingIdentifiers::animationIndex))
        static_cast<RingComponent&> (component).setLook ((RingComponent::Look) juce::jlimit (0, 2, (int) getControls().normalisedToPlain (id, value)));
}

} // namespace fennik
