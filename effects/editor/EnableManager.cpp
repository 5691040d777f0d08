/*
 * Ties the enabled state of components to juce::Values: each entry sets its component once when
 * added and again whenever its value changes.
 */
#include "EnableManager.h"

namespace corvane
{

void EnableManager::Entry::apply()
{
    if (component != nullptr)
        component->setEnabled (condition.getValue());
}

void EnableManager::addComponent (juce::Component& component, const juce::Value& condition)
{
    // The listener belongs to the entry's own copy of the Value, and a Value that is moved loses
    // its listeners. A std::list never moves its entries when it grows.
    auto& entry = entries.emplace_back (Entry { &component, condition });
    entry.condition.addListener (this);
    entry.apply();
}

void EnableManager::addComponents (const std::vector<juce::Component*>& components, const juce::Value& condition)
{
    for (auto* component : components)
        addComponent (*component, condition);
}

void EnableManager::valueChanged (juce::Value& changed)
{
    for (auto& entry : entries)
        if (entry.condition.refersToSameSourceAs (changed))
            entry.apply();
}

} // namespace corvane
