#include "ReverbSampleWave.h"

#include <sys/resource.h>

namespace corvane
{

/** An automated knob moves for minutes, and no rendering is cheap. */
constexpr juce::uint32 shortestIntervalMs = 400;

ReverbSampleWave::ReverbSampleWave (ReverbAudioProcessor& p, Callback callback)
    : processor (p), onNewResponse (std::move (callback))
{
    for (int i = ReverbAudioProcessor::enable + 1; i < ReverbAudioProcessor::numParameters; ++i)
        parameters.emplace_back (p, i, [this] { parameterChanged(); });

    parameterChanged();
}

ReverbSampleWave::~ReverbSampleWave()
{
    shouldStop = true;
}

void ReverbSampleWave::parameterChanged()
{
    isOutdated = true;

    if (! isTimerRunning())
        startTimer (15);
}

/** Runs until the last change has been rendered and handed over. It never waits for the rendering. */
void ReverbSampleWave::timerCallback()
{
    if (rendering.valid())
    {
        if (rendering.wait_for (std::chrono::seconds (0)) != std::future_status::ready)
            return;

        onNewResponse (rendering.get());
    }

    if (! isOutdated)
    {
        stopTimer();
        return;
    }

    const auto now = juce::Time::getMillisecondCounter();

    if (now - lastStart < shortestIntervalMs)
        return;

    lastStart = now;
    isOutdated = false;
    rendering = std::async (std::launch::async, [this, settings = processor.getEngineSettings()]
    {
        setpriority (PRIO_PROCESS, 0, 10); // of this thread alone, on Linux
        return ReverbResponse::render (settings, shouldStop);
    });
}

} // namespace corvane
