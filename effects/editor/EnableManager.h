#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <list>

namespace corvane
{

/** Enables components while a value is true and greys them out while it isn't. The components may be deleted any time. */
class EnableManager : private juce::Value::Listener
{
public:
    void addComponent (juce::Component&, const juce::Value& condition);
    void addComponents (const std::vector<juce::Component*>&, const juce::Value& condition);

private:
    void valueChanged (juce::Value&) override;

    struct Entry
    {
        juce::Component::SafePointer<juce::Component> component;
        juce::Value condition;

        void apply();
    };

    std::list<Entry> entries;
};

} // namespace corvane
