#include "XYTypeHandlers.h"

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
    for (auto [id, value] : { std::pair { pad.xParameterId, x }, { pad.yParameterId, y } })
        if (id != noParameter)
            getControls().setParameterValue (id, value);
}

void XYPadTypeHandler::xyPadDragEnded (XYPad& pad)
{
    for (auto id : { pad.xParameterId, pad.yParameterId })
        getControls().endParameterGesture (id);
}

} // namespace fennik
