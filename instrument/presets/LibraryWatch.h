#pragma once

#include "PresetLibrary.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace fennik
{

/** Keeps the library up to date while a component that lists it can be seen. */
class LibraryWatch : private juce::Timer
{
public:
    LibraryWatch (PresetLibrary& watched, const juce::Component& viewer) : library (watched), component (viewer) {}

    /** To be called in the component's paint(): nothing else tells it that its page comes to light. */
    void componentIsPainted()
    {
        constexpr int millisecondsBetweenLooks = 3000;

        if (isTimerRunning())
            return;

        library.reload();
        startTimer (millisecondsBetweenLooks);
    }

private:
    void timerCallback() override
    {
        if (component.isShowing())
            library.reload();
        else
            stopTimer();
    }

    PresetLibrary& library;
    const juce::Component& component;
};

} // namespace fennik
