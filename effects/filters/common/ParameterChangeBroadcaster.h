#pragma once

#include "effects/framework/CorvaneAudioProcessor.h"

namespace corvane
{

/** Tells its listeners on the message thread that some of a list of parameters changed: at once for changes made there,
    and once for any number of changes that other threads made in the meantime.
*/
class ParameterChangeBroadcaster : private juce::AudioProcessorValueTreeState::Listener,
                                   private juce::Timer
{
public:
    struct Listener
    {
        virtual ~Listener() = default;
        virtual void parametersChanged() = 0;
    };

    ParameterChangeBroadcaster (CorvaneAudioProcessor&, const juce::StringArray& parameterIDs);
    ~ParameterChangeBroadcaster() override;

    void addListener (Listener* listener)       { listeners.add (listener); }
    void removeListener (Listener* listener)    { listeners.remove (listener); }

private:
    void parameterChanged (const juce::String&, float) override;
    void timerCallback() override;

    CorvaneAudioProcessor& processor;
    const juce::StringArray ids;
    juce::ListenerList<Listener> listeners;
    std::atomic<bool> hasNews { false };
};

} // namespace corvane
