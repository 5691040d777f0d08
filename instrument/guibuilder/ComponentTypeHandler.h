#pragma once

#include "DefinitionElement.h"
#include "InstrumentControls.h"

#include <vector>

namespace fennik
{

class GUIComponentBuilder;

/** Makes the widgets of one type of element, and carries values between them and the instrument. This one makes plain components,
    and gives every widget what all elements share.

    Which parameters a widget moves is in its properties, under the names of the attributes that bind it.
*/
class ComponentTypeHandler
{
public:
    explicit ComponentTypeHandler (GUIComponentBuilder& owner) : builder (owner) {}
    virtual ~ComponentTypeHandler() = default;

    ComponentTypeHandler (const ComponentTypeHandler&) = delete;
    ComponentTypeHandler& operator= (const ComponentTypeHandler&) = delete;

    /** A bare widget; null when the element can't have one. */
    virtual std::unique_ptr<juce::Component> createComponent (const DefinitionElement&);

    /** Gives it the element's attributes, once it was created. */
    virtual void updateComponent (juce::Component&, const DefinitionElement&);

    /** Makes the widgets of the elements that lie in its own. */
    virtual void buildChildren (juce::Component&, const juce::XmlElement& ownElement, const DefinitionResources&);

    /** Shows the newest value of a parameter that the widget is bound to, without sending it back. */
    virtual void setComponentValue (juce::Component&, GlobalParameterId, float normalised) {}

    /** What the user is typing into it counts from now on. */
    virtual void finishTyping (juce::Component&) {}

    /** Shows the newest samples of a signal that is called like the parameter. */
    virtual void showSamples (juce::Component&, const float* samples, int numSamples) {}

protected:
    /** Widgets take this colour from the attribute. */
    void addColour (int colourId, const char* attribute)    { colours.push_back ({ colourId, attribute }); }

    /** Lets the widget hear of the parameter that the attribute names, and remembers it under the attribute's name. */
    GlobalParameterId bindComponent (juce::Component&, const DefinitionElement&, const juce::Identifier& attribute);

    static GlobalParameterId getParameter (const juce::Component&, const juce::Identifier& attribute);

    /** As one gesture. Does nothing without a parameter. */
    void sendValue (GlobalParameterId, float normalised);
    void sendText (GlobalParameterId, const juce::String&, float normalised);

    InstrumentControls& getControls() const;

    GUIComponentBuilder& builder;

private:
    struct ColourAttribute
    {
        int colourId;
        const char* name;
    };

    std::vector<ColourAttribute> colours;
};

/** The attributes that bind widgets. */
namespace BindingIdentifiers
{
inline const juce::Identifier index { "index" }, index2 { "index2" }, index3 { "index3" };
inline const juce::Identifier xIndex { "xIndex" }, yIndex { "yIndex" }, animationIndex { "animationIndex" };
} // namespace BindingIdentifiers

} // namespace fennik
