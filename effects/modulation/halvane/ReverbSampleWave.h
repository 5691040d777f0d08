#pragma once

#include "HalvaneProcessor.h"
#include "ReverbResponse.h"
#include "effects/editor/BoundParameter.h"

#include <future>
#include <list>

namespace corvane
{

/** Keeps the response to the reverb's settings: renders it in the background after changes, a few times a second at most. */
class ReverbSampleWave : private juce::Timer
{
public:
    using Callback = std::function<void (std::shared_ptr<const ReverbResponse>)>;

    /** Each response is handed over on the message thread. */
    ReverbSampleWave (ReverbAudioProcessor&, Callback);
    ~ReverbSampleWave() override;

private:
    void parameterChanged();
    void timerCallback() override;

    const ReverbAudioProcessor& processor;
    const Callback onNewResponse;

    bool isOutdated = true;
    juce::uint32 lastStart = 0;
    std::atomic<bool> shouldStop { false };
    std::future<std::shared_ptr<const ReverbResponse>> rendering;

    std::list<BoundParameter> parameters;
};

} // namespace corvane
