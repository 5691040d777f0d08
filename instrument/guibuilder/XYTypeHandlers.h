/*
 * Declares the handlers that link a pad, or a ring derived from it, to its parameters. The ring
 * handler reuses the pad handler's drag callbacks and value handling, and extends the update and
 * the incoming values by its own binding.
 */
#pragma once

#include "ComponentTypeHandler.h"
#include "instrument/widgets/controls/XYPad.h"

namespace fennik
{

/** A pad that moves two parameters. */
class XYPadTypeHandler : public ComponentTypeHandler, private XYPad::Listener
{
public:
    using ComponentTypeHandler::ComponentTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
    void setComponentValue (juce::Component&, GlobalParameterId, float) override;

protected:
    // The listener base is private, so a derived handler can't pass itself to addListener. It
    // calls this from its own createComponent instead.
    void connect (XYPad& pad)    { pad.addListener (this); }

private:
    void xyPadChanged (XYPad&, float x, float y) override;
    void xyPadDragStarted (XYPad&) override;
    void xyPadDragEnded (XYPad&) override;
};

/** The ring, which a parameter lets move or keeps still. */
class RingTypeHandler final : public XYPadTypeHandler
{
public:
    using XYPadTypeHandler::XYPadTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
    void setComponentValue (juce::Component&, GlobalParameterId, float) override;
};

} // namespace fennik
