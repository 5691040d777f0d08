#include "DisplayTypeHandlers.h"

#include "GUIComponentBuilder.h"

namespace fennik
{

void GraphicDisplayTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ComponentTypeHandler::updateComponent (component, element);

    auto& display = static_cast<GraphicDisplayComponent&> (component);
    auto style = display.getStyle();
    const auto topLeft = element.getPoint ("insetTopLeft", {}), bottomRight = element.getPoint ("insetBottomRight", {});

    style.lineWidth = element.getNumber ("lineWidth", style.lineWidth);
    style.insets = { topLeft.y, topLeft.x, bottomRight.y, bottomRight.x };
    style.lowest = element.getNumber ("yMin", style.lowest);
    style.highest = element.getNumber ("yMax", style.highest);
    style.base = element.getNumber ("yCenter", style.base);
    style.marker.size = element.getPoint ("handleSize", style.marker.size.toInt()).toFloat();
    style.marker.radius = element.getNumber ("handleRadius", style.marker.radius);
    style.marker.angle = element.getNumber ("handleAngle", style.marker.angle);
    style.font = element.getFont ("font").value_or (style.font);
    display.setStyle (style);

    if (const auto tint = element.getColour ("tintColour", juce::Colours::green))
        display.setTint (*tint);

    using Display = GraphicDisplayComponent;
    constexpr std::pair<const char*, int> displayColours[] { { "lineColour", Display::lineColourId },
                                                      { "startColour", Display::startColourId },
                                                      { "endColour", Display::endColourId },
                                                      { "guideColour", Display::guideColourId },
                                                      { "handleLineColour", Display::handleLineColourId },
                                                      { "handleStartColour", Display::handleStartColourId },
                                                      { "handleEndColour", Display::handleEndColourId } };

    for (auto [name, id] : displayColours)
        if (const auto colour = element.getColour (name, juce::Colours::green))
            display.setColour (id, *colour);

    for (std::size_t place = 0; place < attributes.size(); ++place)
    {
        const auto id = element.getParameter (attributes[place]);
        display.bindValue (place, id);
        builder.bindComponent (display, *this, id);
    }
}

void GraphicDisplayTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId id, float value)
{
    static_cast<GraphicDisplayComponent&> (component).setParameterValue (id, value);
}

LFODisplayTypeHandler::LFODisplayTypeHandler (GUIComponentBuilder& owner)
    : DisplayTypeHandler (owner, { "shapeIndex", "rateIndex", "symmetryIndex", "amountIndex", "saturationIndex", "startPhaseIndex", "activeIndex",
                                   "phaseIndex", "outputIndex" })
{
}

void LFODisplayTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    DisplayTypeHandler::updateComponent (component, element);
    static_cast<LFODisplayComponent&> (component).setActiveRange ({ element.getNumber ("activeMinValue", 0.0f), element.getNumber ("activeMaxValue", 1.0f) });
}

} // namespace fennik
