/*
 * Declares the handler that creates an on-screen keyboard component and applies the attributes of
 * a definition element to it.
 */
#pragma once

#include "ComponentTypeHandler.h"

namespace fennik
{

/** The keyboard on the screen. */
class MidiKeyboardTypeHandler : public ComponentTypeHandler
{
public:
    explicit MidiKeyboardTypeHandler (GUIComponentBuilder&);
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
};

} // namespace fennik
