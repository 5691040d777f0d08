/*
 * Draws a rendered reverb response as a waveform around a centre line. setResponse takes a share
 * in the new response and asks for a repaint, and paint reads it without changing it. A missing or
 * silent response leaves the line alone. Both use the pointer without a lock, so they belong on
 * the message thread.
 */
#include "ReverbResponseComponent.h"

#include "effects/editor/PluginLookAndFeel.h"
#include "effects/editor/TextFont.h"

namespace corvane
{

void ReverbResponseComponent::setResponse (std::shared_ptr<const ReverbResponse> newResponse)
{
    response = std::move (newResponse);
    repaint();
}

void ReverbResponseComponent::paint (juce::Graphics& g)
{
    constexpr auto margin = 3;
    const auto area = getLocalBounds().toFloat().reduced (0.0f, (float) margin);

    g.setColour (findColour (PluginLookAndFeel::lineColourId));
    g.fillRect (0, getHeight() / 2, getWidth(), 1);

    if (response == nullptr || response->samples.empty())
        return;

    // The square root lets the tail be seen as long as it can be heard
    const auto findY = [&] (float sample)
    {
        // A sample of 0.01, which is -40 dB, still reaches a tenth of the way to the edge. As y
        // grows downwards, positive samples are subtracted from the centre.
        return area.getCentreY() - std::copysign (std::sqrt (std::abs (sample)), sample) * area.getHeight() * 0.5f;
    };

    // Half pixels, for dense displays
    const auto numColumns = (size_t) getWidth() * 2;
    const auto numSamples = (size_t) (response->audibleSeconds * ReverbResponse::sampleRate);
    const auto* samples = response->samples.data();
    juce::RectangleList<float> columns;

    for (size_t i = 0; i < numColumns; ++i)
    {
        // Multiplying before dividing makes each column end where the next begins, so no peak is
        // skipped: 5 s across 300 pixels are 220500 samples in 600 columns, 367 or 368 to each.
        const auto [lowest, highest] = std::minmax_element (samples + numSamples * i / numColumns,
                                                            samples + numSamples * (i + 1) / numColumns);
        const auto top = findY (*highest), bottom = findY (*lowest);
        columns.addWithoutMerging ({ (float) i * 0.5f, top, 0.5f, bottom - top });
    }

    g.setGradientFill (juce::ColourGradient::horizontal (findColour (PluginLookAndFeel::accentColourId),
                                                         findColour (PluginLookAndFeel::violetColourId), area));
    g.fillRectList (columns);

    g.setColour (findColour (PluginLookAndFeel::textColourId));
    g.setFont (getTextFont());
    g.drawText (juce::String (response->audibleSeconds) + " s", getLocalBounds().reduced (6, margin),
                juce::Justification::bottomRight);
}

} // namespace corvane
