/*
 * Computes a fade from the clock instead of stepping it. changeState() notes where the fade
 * starts, when and towards which state, and getValue() works out the level on demand. The shared
 * timer only prompts the components to redraw or lay themselves out, and it runs only while there
 * are fades to drive.
 */
#include "InteractionTimer.h"

#include <algorithm>

namespace corvane
{

class InteractionTimer::UpdateCaller : private juce::Timer
{
public:
    void add (InteractionTimer& timer)
    {
        // A state that changes in the middle of a fade adds the same timer again.
        if (std::find (timers.begin(), timers.end(), &timer) == timers.end())
            timers.push_back (&timer);

        startTimerHz (25);
    }

    void remove (InteractionTimer& timer)
    {
        // Finding nothing is fine here: the destructor calls this whether or not a fade is
        // running.
        timers.erase (std::remove (timers.begin(), timers.end(), &timer), timers.end());

        if (timers.empty())
            stopTimer();
    }

private:
    void timerCallback() override
    {
        // A copy, because remove() changes the list during the loop.
        const auto current = timers;

        for (auto* timer : current)
        {
            // Asked first, so that the last update comes after the end
            const auto isFinished = ! timer->isInTransition();
            timer->updateComponents();

            if (isFinished)
                remove (*timer);
        }
    }

    std::vector<InteractionTimer*> timers;
};

//==============================================================================
InteractionTimer::InteractionTimer() = default;

InteractionTimer::~InteractionTimer()
{
    updateCaller->remove (*this);
}

void InteractionTimer::changeState (int newState)
{
    if (newState == activeState)
        return;

    // getValue() still needs the old start and state, so it comes first. A fade turned back at 0.5
    // then goes on from 0.5 without a jump.
    startValue = getValue();
    startTime = juce::Time::getMillisecondCounter();
    activeState = newState;
    updateCaller->add (*this);
}

void InteractionTimer::completeTransition()
{
    startValue = stateValues[(size_t) activeState];
    // Dated back by a whole transition, so progress is 1 at once. If the fade was running, the
    // next tick updates the components a last time.
    startTime = juce::Time::getMillisecondCounter() - (juce::uint32) transitionMs;
}

float InteractionTimer::getProgress() const
{
    const auto elapsed = (int) (juce::Time::getMillisecondCounter() - startTime);
    return elapsed < transitionMs ? (float) elapsed / (float) transitionMs : 1.0f;
}

float InteractionTimer::getValue() const
{
    const auto target = stateValues[(size_t) activeState];
    return startValue + (target - startValue) * getProgress();
}

void InteractionTimer::addComponent (juce::Component& component, bool repaint, bool resize)
{
    components.push_back ({ component, repaint, resize });
}

void InteractionTimer::updateComponents()
{
    for (auto& entry : components)
    {
        if (entry.repaint)
            entry.component.repaint();

        // Called directly, since the bounds haven't changed and nothing else would trigger a new
        // layout.
        if (entry.resize)
            entry.component.resized();
    }
}

} // namespace corvane
