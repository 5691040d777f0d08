#include "ParameterChangeBroadcaster.h"

namespace corvane
{

ParameterChangeBroadcaster::ParameterChangeBroadcaster (CorvaneAudioProcessor& p, const juce::StringArray& parameterIDs)
    : processor (p), ids (parameterIDs)
{
    for (const auto& id : ids)
        processor.parameters.addParameterListener (id, this);

    startTimerHz (60);
}

ParameterChangeBroadcaster::~ParameterChangeBroadcaster()
{
    for (const auto& id : ids)
        processor.parameters.removeParameterListener (id, this);
}

void ParameterChangeBroadcaster::parameterChanged (const juce::String&, float)
{
    hasNews = true;

    // Other threads, the audio thread among them, leave the news for the timer: posting a message would allocate.
    if (juce::MessageManager::existsAndIsCurrentThread())
        timerCallback();
}

void ParameterChangeBroadcaster::timerCallback()
{
    if (hasNews.exchange (false))
        listeners.call (&Listener::parametersChanged);
}

} // namespace corvane
