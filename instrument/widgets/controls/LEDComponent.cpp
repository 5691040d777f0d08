/*
 * Keeps setting a value apart from drawing it: setValue only stores, and update repaints when the
 * stored value differs from the drawn one, so several changes between two updates cost one
 * repaint. The lamp is registered with the shared updater for its whole life.
 */
#include "LEDComponent.h"

namespace fennik
{

LEDComponent::LEDComponent()
{
    updater->add (*this);
}

LEDComponent::~LEDComponent()
{
    updater->remove (*this);
}

void LEDComponent::setValue (float newValue)
{
    // With 4 steps, 0.3 becomes round (1.2) / 4 = 0.25.
    if (interval > 1.0f)
        newValue = std::round (newValue * interval) / interval;
    else if (interval > 0.0f)
        newValue = newValue > 0.0f ? 1.0f : 0.0f;

    value = juce::jlimit (0.0f, 1.0f, newValue);
}

void LEDComponent::setOutline (float newLineWidth, float newCornerRadius)
{
    lineWidth = newLineWidth;
    cornerRadius = newCornerRadius;
    repaint();
}

void LEDComponent::update()
{
    if (drawnValue != value)
        repaint();

    drawnValue = value;
}

void LEDComponent::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat().reduced (lineWidth / 2.0f);

    g.setColour (findColour (fillColourId).withMultipliedAlpha (value));
    g.fillRoundedRectangle (area, cornerRadius);
    g.setColour (findColour (lineColourId));
    g.drawRoundedRectangle (area, cornerRadius, lineWidth);
}

} // namespace fennik
