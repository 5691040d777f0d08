#pragma once

#include <juce_events/juce_events.h>

#include <algorithm>
#include <vector>

namespace fennik
{

/** Calls update() of all widgets of a kind every 20 ms, as long as there are any. The widgets share it with a
    juce::SharedResourcePointer. They come and go on the message thread, but not during an update.
*/
template <class Widget>
class WidgetUpdater : private juce::Timer
{
public:
    WidgetUpdater() { startTimer (20); }

    void add (Widget& widget) { widgets.push_back (&widget); }
    void remove (Widget& widget) { widgets.erase (std::find (widgets.begin(), widgets.end(), &widget)); }

private:
    void timerCallback() override
    {
        for (auto* widget : widgets)
            widget->update();
    }

    std::vector<Widget*> widgets;
};

} // namespace fennik
