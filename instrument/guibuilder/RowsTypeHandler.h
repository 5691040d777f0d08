#pragma once

#include "ComponentTypeHandler.h"

namespace fennik
{

/** A row for each of something that the instrument may have any number of, in a view that scrolls. The bound parameter tells how many
    there are. The element that lies in this one is the pattern: attributes that are "row" get the number of theirs, from 0.

    The first row is always there, and any other is made when it first comes into sight. Another one at the end is
    scrolled to, and so is the one that "selectionIndex" tells.
*/
class RowsTypeHandler : public ComponentTypeHandler
{
public:
    using ComponentTypeHandler::ComponentTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
    void buildChildren (juce::Component&, const juce::XmlElement&, const DefinitionResources&) override;
    void setComponentValue (juce::Component&, GlobalParameterId, float) override;
};

} // namespace fennik
