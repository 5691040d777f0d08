/*
 * Declares the handlers for two displays of a value. The meter inherits binding and value updates
 * from the slider handler and changes only creation and attributes, while the lamp handles its
 * value itself.
 */
#pragma once

#include "SliderTypeHandlers.h"

namespace fennik
{

/** A bar that shows a level of the engine's. */
class VUMeterTypeHandler : public ParameterSliderTypeHandler
{
public:
    using ParameterSliderTypeHandler::ParameterSliderTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
};

/** A lamp. */
class LEDTypeHandler : public ComponentTypeHandler
{
public:
    using ComponentTypeHandler::ComponentTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
    void setComponentValue (juce::Component&, GlobalParameterId, float) override;
};

} // namespace fennik
