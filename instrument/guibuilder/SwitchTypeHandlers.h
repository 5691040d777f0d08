/*
 * Holds one template for handlers whose components compare a parameter with a range. Switch has to
 * derive from ParentSwitch, since attributes and values are handed over through that base.
 * updateComponent sets the range in plain units, so setComponentValue converts each normalised
 * value before it passes it on.
 */
#pragma once

#include "ComponentTypeHandler.h"
#include "instrument/widgets/controls/ParentSwitch.h"

namespace fennik
{

/** Elements that switch the one in which they lie by the plain value of a parameter. */
template <class Switch>
class SwitchTypeHandler : public ComponentTypeHandler
{
public:
    using ComponentTypeHandler::ComponentTypeHandler;

    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override    { return std::make_unique<Switch>(); }

    void updateComponent (juce::Component& component, const DefinitionElement& element) override
    {
        ComponentTypeHandler::updateComponent (component, element);
        auto& parentSwitch = static_cast<ParentSwitch&> (component);

        // A range needs both ends. With only one given, onValue is tried instead, and without that
        // the switch keeps the range it has.
        if (element.has ("onMinValue") && element.has ("onMaxValue"))
        {
            parentSwitch.setOnMinValue (element.getNumber ("onMinValue"));
            parentSwitch.setOnMaxValue (element.getNumber ("onMaxValue"));
        }
        else if (element.has ("onValue"))
        {
            // A plain value converted from a normalised float may miss the exact number, so an
            // onValue of 3 becomes the range from 2.9999 to 3.0001.
            constexpr float tolerance = 0.0001f;
            parentSwitch.setOnMinValue (element.getNumber ("onValue") - tolerance);
            parentSwitch.setOnMaxValue (element.getNumber ("onValue") + tolerance);
        }

        parentSwitch.setNormal (element.isTrue ("normal", true));
    }

    void setComponentValue (juce::Component& component, GlobalParameterId id, float value) override
    {
        static_cast<ParentSwitch&> (component).setValue (getControls().normalisedToPlain (id, value));
    }
};

using VisiblerTypeHandler = SwitchTypeHandler<Visibler>;
using EnablerTypeHandler = SwitchTypeHandler<Enabler>;

} // namespace fennik
