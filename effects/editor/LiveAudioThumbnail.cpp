/*
 * Carries sound from the audio thread to a scrolling waveform. push() copies blocks into a ring
 * buffer, and a timer 20 times a second empties it into columns, one per pixel, that hold the
 * lowest and highest sample of their stretch. The two threads meet only in the fifo and its sample
 * buffer; columns and counters belong to the timer's side. Each channel must hold exactly as many
 * columns as the component is wide, which resized() sets up and finishColumns() preserves.
 */
#include "LiveAudioThumbnail.h"

#include "DrawingColumns.h"
#include "PluginLookAndFeel.h"

namespace corvane
{

// The fifo is declared before the buffer, so its size is already known here.
LiveAudioThumbnail::LiveAudioThumbnail (int numChannels, int samplesToShow)
    : window (samplesToShow), samplesInFifo (numChannels, fifo.getTotalSize()), channels ((size_t) numChannels)
{
    setInterceptsMouseClicks (false, false);
    startTimerHz (20);
}

void LiveAudioThumbnail::push (const juce::AudioBuffer<float>& block) noexcept
{
    // A block that doesn't fit is dropped whole. At 48 kHz the fifo holds about 0.68 seconds,
    // while a tick comes every 0.05.
    if (block.getNumSamples() > fifo.getFreeSpace())
        return;

    // The samples become readable when this object is destroyed at the end of push(), after the
    // copies. The second part is for a block that wraps: 1000 samples from index 32000 split into
    // 768 and 232.
    const auto place = fifo.write (block.getNumSamples());

    for (int i = 0; i < samplesInFifo.getNumChannels(); ++i)
    {
        samplesInFifo.copyFrom (i, place.startIndex1, block, i, 0, place.blockSize1);
        samplesInFifo.copyFrom (i, place.startIndex2, block, i, place.blockSize1, place.blockSize2);
    }
}

void LiveAudioThumbnail::timerCallback()
{
    // Must live until the columns are filled: its destruction gives the space back to the audio
    // thread.
    const auto place = fifo.read (fifo.getNumReady());

    if (place.blockSize1 == 0)
        return;

    // What neither the old nor the new wave touches stays as it is.
    repaintWave();
    addToColumns (place.startIndex1, place.blockSize1);
    addToColumns (place.startIndex2, place.blockSize2);
    repaintWave();
}

juce::Rectangle<float> LiveAudioThumbnail::getBar (size_t channel, size_t column) const
{
    constexpr auto margin = 3.0f;

    const auto rowHeight = (float) getHeight() / (float) channels.size(), rowTop = rowHeight * (float) channel;
    const auto getY = [&] (float sample)
    {
        // Limiting keeps loud samples inside their own row. With two channels in 100 pixels, the
        // second row maps 1 to y 53 and -1 to y 97.
        return juce::jmap (juce::jlimit (-1.0f, 1.0f, sample), 1.0f, -1.0f, rowTop + margin, rowTop + rowHeight - margin);
    };

    const auto range = channels[channel].columns[column];
    const auto top = getY (range.getEnd());
    // A column whose lowest and highest sample are equal has no height, so callers skip it. That
    // also leaves columns blank that haven't been filled since the last resize.
    return { (float) column, top, 1.0f, getY (range.getStart()) - top };
}

void LiveAudioThumbnail::repaintWave()
{
    forEachColumn (*this, [this] (juce::Rectangle<int> part)
    {
        const auto columns = part.getHorizontalRange().getIntersectionWith ({ 0, getWidth() });

        for (size_t channel = 0; channel < channels.size(); ++channel)
        {
            juce::Rectangle<float> wave;

            for (auto x = columns.getStart(); x < columns.getEnd(); ++x)
                if (const auto bar = getBar (channel, (size_t) x); ! bar.isEmpty())
                    wave = wave.isEmpty() ? bar : wave.getUnion (bar);

            // Covers the part's full width, but only the height that its wave reaches.
            if (! wave.isEmpty())
                repaint (wave.withX ((float) columns.getStart()).withWidth ((float) columns.getLength()).getSmallestIntegerContainer());
        }
    });
}

void LiveAudioThumbnail::addToColumns (int start, int count)
{
    if (getWidth() == 0)
        return;

    while (count > 0)
    {
        // Stops at the column's end or with the samples, whichever comes first. Columns may need a
        // fraction: 1000 samples over 400 pixels is 2.5 each, taken as 3, 2, 3, 2.
        const auto run = juce::jmin (count, (int) std::ceil (samplesToNextColumn));

        for (size_t i = 0; i < channels.size(); ++i)
        {
            const auto* const samples = samplesInFifo.getReadPointer ((int) i, start);
            auto& next = channels[i].next;
            // Joined to what earlier calls left, as a column can span several ticks.
            next = next.getUnionWith (juce::FloatVectorOperations::findMinAndMax (samples, run));
        }

        start += run;
        count -= run;
        samplesToNextColumn -= run;

        if (samplesToNextColumn <= 0.0)
        {
            // Added rather than assigned, so the fraction carries over and the wave doesn't drift
            // against the sound.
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
    // Clears the history, since the old columns stood for another number of samples.
    for (auto& channel : channels)
        channel.columns.assign ((size_t) getWidth(), {});

    samplesToNextColumn = getWidth() > 0 ? (double) window / getWidth() : 0.0;
}

void LiveAudioThumbnail::paint (juce::Graphics& g)
{
    const auto* topLevel = getTopLevelComponent();
    const auto scale = g.getInternalContext().getPhysicalPixelScaleFactor();
    const auto left = (float) topLevel->getLocalPoint (this, juce::Point<int>()).x;
    // Rounds in physical pixels, counted from the top-level window. At a scale of 1.5 and left at
    // 0, x = 1 becomes 1.33 and x = 2 stays 2. Neighbours round their common edge alike, so they
    // neither overlap nor part.
    const auto toWholePixel = [&] (float x) { return std::round ((left + x) * scale) / scale - left; };

    g.setColour (findColour (PluginLookAndFeel::thumbnailColourId));

    // One by one, side by side on whole pixels: a list of them would first be cut into every line that they cross.
    drawInColumns (g, *this, [&] (juce::Rectangle<int> part)
    {
        const auto columns = part.getHorizontalRange().getIntersectionWith ({ 0, getWidth() });

        for (size_t channel = 0; channel < channels.size(); ++channel)
            for (auto x = columns.getStart(); x < columns.getEnd(); ++x)
                if (const auto bar = getBar (channel, (size_t) x); ! bar.isEmpty())
                    g.fillRect (bar.withLeft (toWholePixel (bar.getX())).withRight (toWholePixel (bar.getRight())));
    });
}

} // namespace corvane
