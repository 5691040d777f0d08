#include "LiveAudioThumbnail.h"

#include "PluginLookAndFeel.h"

namespace corvane
{

LiveAudioThumbnail::LiveAudioThumbnail (int numChannels, int samplesToShow)
    : window (samplesToShow), samplesInFifo (numChannels, fifo.getTotalSize()), channels ((size_t) numChannels)
{
    setInterceptsMouseClicks (false, false);
    startTimerHz (20);
}

void LiveAudioThumbnail::push (const juce::AudioBuffer<float>& block) noexcept
{
    if (block.getNumSamples() > fifo.getFreeSpace())
        return;

    const auto place = fifo.write (block.getNumSamples());

    for (int i = 0; i < samplesInFifo.getNumChannels(); ++i)
    {
        samplesInFifo.copyFrom (i, place.startIndex1, block, i, 0, place.blockSize1);
        samplesInFifo.copyFrom (i, place.startIndex2, block, i, place.blockSize1, place.blockSize2);
    }
}

void LiveAudioThumbnail::timerCallback()
{
    const auto place = fifo.read (fifo.getNumReady());
    addToColumns (place.startIndex1, place.blockSize1);
    addToColumns (place.startIndex2, place.blockSize2);

    if (place.blockSize1 > 0)
        repaint();
}

void LiveAudioThumbnail::addToColumns (int start, int count)
{
    if (getWidth() == 0)
        return;

    while (count > 0)
    {
        const auto run = juce::jmin (count, (int) std::ceil (samplesToNextColumn));

        for (size_t i = 0; i < channels.size(); ++i)
        {
            const auto* const samples = samplesInFifo.getReadPointer ((int) i, start);
            auto& next = channels[i].next;
            next = next.getUnionWith (juce::FloatVectorOperations::findMinAndMax (samples, run));
        }

        start += run;
        count -= run;
        samplesToNextColumn -= run;

        if (samplesToNextColumn <= 0.0)
        {
            samplesToNextColumn += (double) window / getWidth();
            finishColumns (start - 1);
        }
    }
}

void LiveAudioThumbnail::finishColumns (int lastSample)
{
    for (size_t i = 0; i < channels.size(); ++i)
    {
        auto& channel = channels[i];
        channel.columns.erase (channel.columns.begin());
        channel.columns.push_back (channel.next);

        // The next column starts where this one ends, so that steep waves leave no gaps
        channel.next = juce::Range<float>::emptyRange (samplesInFifo.getSample ((int) i, lastSample));
    }
}

void LiveAudioThumbnail::resized()
{
    for (auto& channel : channels)
        channel.columns.assign ((size_t) getWidth(), {});

    samplesToNextColumn = getWidth() > 0 ? (double) window / getWidth() : 0.0;
}

void LiveAudioThumbnail::paint (juce::Graphics& g)
{
    constexpr auto margin = 3.0f;

    juce::RectangleList<float> bars;
    const auto rowHeight = (float) getHeight() / (float) channels.size();
    auto rowTop = 0.0f;

    for (auto& channel : channels)
    {
        const auto getY = [&] (float sample)
        {
            return juce::jmap (juce::jlimit (-1.0f, 1.0f, sample), 1.0f, -1.0f, rowTop + margin, rowTop + rowHeight - margin);
        };

        auto x = 0.0f;

        for (auto column : channel.columns)
        {
            if (! column.isEmpty())
                bars.addWithoutMerging ({ x, getY (column.getEnd()), 1.0f, getY (column.getStart()) - getY (column.getEnd()) });

            x += 1.0f;
        }

        rowTop += rowHeight;
    }

    g.setColour (findColour (PluginLookAndFeel::thumbnailColourId));
    g.fillRectList (bars);
}

} // namespace corvane
