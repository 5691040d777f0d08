#pragma once

#include "ComponentTypeHandler.h"

namespace fennik
{

/** A plain coloured panel. */
class FrameTypeHandler : public ComponentTypeHandler
{
public:
    explicit FrameTypeHandler (GUIComponentBuilder&);
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
};

/** Scrolls the element that lies in it; of several, the last. */
class ScrollViewTypeHandler : public ComponentTypeHandler
{
public:
    using ComponentTypeHandler::ComponentTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
};

/** A box with a title. */
class GroupTypeHandler : public ComponentTypeHandler
{
public:
    explicit GroupTypeHandler (GUIComponentBuilder&);
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
};

/** One of the instrument's pictures. */
class DrawableTypeHandler : public ComponentTypeHandler
{
public:
    using ComponentTypeHandler::ComponentTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
};

} // namespace fennik
