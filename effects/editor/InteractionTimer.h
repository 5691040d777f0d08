#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <array>
#include <vector>

namespace corvane
{

/** Fades a level in a straight line whenever a widget's state changes, such as idle, hovered and selected, and repaints
    the widget meanwhile. States count from 0 to 2.
*/
class InteractionTimer
{
public:
    InteractionTimer();
    ~InteractionTimer();

    void changeState (int newState);

    /** Jumps to the end of a running fade. */
    void completeTransition();

    float getValue() const;
    bool isInTransition() const                        { return getProgress() < 1.0f; }

    /** By default the states' levels are 0, 0.5 and 1. */
    void setLevelForState (int state, float level)     { stateValues[(size_t) state] = level; }
    void setInteractionTime (float seconds)            { transitionMs = juce::roundToInt (seconds * 1000.0f); }

    /** The component must outlive the timer. */
    void addComponent (juce::Component& component, bool repaint, bool resize);

private:
    /** Drives all fades of the process. */
    class UpdateCaller;

    struct Entry
    {
        juce::Component& component;
        bool repaint, resize;
    };

    float getProgress() const;
    void updateComponents();

    juce::uint32 startTime = 0;
    int transitionMs = 330;
    int activeState = 0;
    std::array<float, 3> stateValues { 0.0f, 0.5f, 1.0f };
    float startValue = 0.0f;
    juce::SharedResourcePointer<UpdateCaller> updateCaller;
    std::vector<Entry> components;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (InteractionTimer)
};

} // namespace corvane
