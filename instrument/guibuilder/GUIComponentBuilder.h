#pragma once

#include "ComponentTypeHandler.h"

#include <unordered_map>

namespace fennik
{

/** Builds the window's widgets from its definition, an XML text, and keeps them in step with the instrument's parameters.

    The widgets lie in a component of the owner's, but belong to the builder.
*/
class GUIComponentBuilder
{
public:
    GUIComponentBuilder (InstrumentControls&, juce::Component& parent);
    ~GUIComponentBuilder();

    GUIComponentBuilder (const GUIComponentBuilder&) = delete;
    GUIComponentBuilder& operator= (const GUIComponentBuilder&) = delete;

    /** Builds all elements anew. Whatever the definition has that isn't known is left out. False, and nothing changes, when the
        text is no definition.
    */
    bool build (const juce::String& definition, const juce::File& pictureFolder);

    /** Builds the definition, and lists what it says in vain: elements that there aren't, and attributes that theirs never asks for. */
    juce::StringArray findUnusedNames (const juce::String& definition);

    /** The widget of the first element; null when nothing was built. */
    juce::Component* getRoot() const;

    /** Takes over what the user is typing, as if the widget had been left. */
    void finishTyping();

    /** Hands a value to all widgets that are bound to the parameter. */
    void parameterChanged (GlobalParameterId, float normalised);
    void refreshAllComponents();

    /** While all widgets are told their values, which may be those that they have. Commands are no news then. */
    bool isRefreshing() const noexcept    { return isRefreshingAll; }

    void showSamples (GlobalParameterId, const float* samples, int numSamples);

    InstrumentControls& getControls() const noexcept    { return controls; }
    void bindComponent (juce::Component&, ComponentTypeHandler&, GlobalParameterId);

    /** Makes the widgets of all elements in this one. They don't show their values yet. */
    void buildChildComponents (juce::Component& parent, const juce::XmlElement&, const DefinitionResources&);

private:
    struct Binding
    {
        juce::Component* component;
        ComponentTypeHandler* handler;
    };

    struct Widget
    {
        std::unique_ptr<juce::Component> component;
        ComponentTypeHandler* handler;
    };

    void registerHandlers();
    void noteUnusedNames (const juce::XmlElement&, const std::set<juce::String>& used) const;
    void clear();

    template <class Handler>
    void registerHandler (const char* type)    { handlers[type] = std::make_unique<Handler> (*this); }

    InstrumentControls& controls;
    juce::Component& parentComponent;
    std::unordered_map<juce::String, std::unique_ptr<ComponentTypeHandler>> handlers;
    std::vector<Widget> widgets;
    std::unordered_map<GlobalParameterId, std::vector<Binding>> bindings;
    bool isRefreshingAll = false;
    juce::StringArray* unusedNames = nullptr; ///< while they are looked for
};

} // namespace fennik
