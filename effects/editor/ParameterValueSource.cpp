/*
 * Makes parameters observable as juce::Value sources by polling. Each source registers with one
 * shared poller, whose timer compares the current value with the last one sent and tells listeners
 * of a difference. sendChanges() runs the same comparison without waiting for the timer.
 */
#include "ParameterValueSource.h"

namespace corvane
{

// Shared by all sources through SharedResourcePointer: it comes with the first holder and goes
// with the last, and its timer with it.
class ParameterValueSource::Poller : private juce::Timer
{
public:
    Poller() { startTimerHz (60); }

    void add (ParameterValueSource& source)       { sources.push_back (&source); }
    void remove (ParameterValueSource& source)    { sources.erase (std::find (sources.begin(), sources.end(), &source)); }

    void sendChanges()
    {
        // Listeners may add and remove sources. One that is skipped for it has its turn next time.
        for (auto i = sources.size(); i-- > 0;)
            if (i < sources.size())
                sources[i]->sendChangeIfNeeded();
    }

private:
    void timerCallback() override    { sendChanges(); }

    std::vector<ParameterValueSource*> sources;
};

ParameterValueSource::ParameterValueSource (juce::AudioProcessorValueTreeState& state, const juce::String& parameterID)
    : parameter (state, parameterID), lastValue (getPlainValue())
{
    poller->add (*this);
}

ParameterValueSource::~ParameterValueSource()
{
    poller->remove (*this);
}

float ParameterValueSource::getPlainValue() const noexcept
{
    // A relaxed load is enough, as no other data depends on this one. Without a parameter the
    // value reads as 0.
    return parameter.value != nullptr ? parameter.value->load (std::memory_order_relaxed) : 0.0f;
}

juce::var ParameterValueSource::getValue() const
{
    return (double) getPlainValue();
}

void ParameterValueSource::setValue (const juce::var& newValue)
{
    // lastValue stays as it is, so the next comparison still finds the change and tells the
    // listeners.
    parameter.setValue ((float) newValue);
}

void ParameterValueSource::sendChanges()
{
    juce::SharedResourcePointer<Poller>()->sendChanges();
}

void ParameterValueSource::sendChangeIfNeeded()
{
    const auto value = getPlainValue();

    // The new value is stored before listeners run, so a nested sendChanges() doesn't report it
    // again.
    if (std::exchange (lastValue, value) != value)
        sendChangeMessage (true);
}

juce::Value getParameterValue (CorvaneAudioProcessor& processor, int parameterIndex)
{
    // The juce::Value holds the source by reference count. Each call makes a source of its own,
    // even for the same parameter.
    return juce::Value (new ParameterValueSource (processor.parameters, processor.getParameterIDForIndex (parameterIndex)));
}

} // namespace corvane
