#pragma once

#include "ComponentTypeHandler.h"
#include "instrument/presets/IconPathLibrary.h"

namespace fennik
{

/** What all buttons share. A click opens a file, a folder or a web page, offers the values of a parameter in a menu, chooses one of
    them, or switches it.
*/
class ButtonTypeHandler : public ComponentTypeHandler, private juce::Button::Listener
{
public:
    using ComponentTypeHandler::ComponentTypeHandler;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
    void setComponentValue (juce::Component&, GlobalParameterId, float) override;

private:
    void buttonClicked (juce::Button*) override;
    void showMenu (juce::Button&, GlobalParameterId);
};

class TextButtonTypeHandler : public ButtonTypeHandler
{
public:
    explicit TextButtonTypeHandler (GUIComponentBuilder&);
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
};

class ImageButtonTypeHandler : public ButtonTypeHandler
{
public:
    using ButtonTypeHandler::ButtonTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
};

class ShapeButtonTypeHandler : public ButtonTypeHandler
{
public:
    using ButtonTypeHandler::ButtonTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
};

/** A button with a picture for each of its states. */
class DrawableButtonTypeHandler : public ButtonTypeHandler
{
public:
    explicit DrawableButtonTypeHandler (GUIComponentBuilder&);
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;

private:
    juce::SharedResourcePointer<IconPathLibrary> icons;
};

/** The mark beside a control that something moves; its menu tells what. */
class SoundSourceTypeHandler : public DrawableButtonTypeHandler
{
public:
    using DrawableButtonTypeHandler::DrawableButtonTypeHandler;
    void setComponentValue (juce::Component&, GlobalParameterId, float) override;
};

} // namespace fennik
