#pragma once

#include "ThumbnailSource.h"
#include "effects/editor/LiveAudioThumbnail.h"

namespace corvane
{

/** What a delay sends out, as a live waveform. It may come and go while audio runs. */
class OutputThumbnail : public LiveAudioThumbnail
{
public:
    explicit OutputThumbnail (ThumbnailSource& sourceToShow) : LiveAudioThumbnail (2, 44100), source (sourceToShow)
    {
        source.setCallback ([this] (const juce::AudioBuffer<float>& block) { push (block); });
    }

    ~OutputThumbnail() override { source.setCallback (nullptr); }

private:
    ThumbnailSource& source;
};

} // namespace corvane
