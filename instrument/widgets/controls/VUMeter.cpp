/*
 * Shows a level as a bar that rises at once and may fall back in steps. The shared updater's timer
 * drives it: update() takes the slider's value, limits the fall and asks for a repaint of just the
 * strip that changed. paint() then fills the bar from its centre to the level that was kept.
 */
#include "VUMeter.h"

#include "instrument/widgets/WidgetProperties.h"

namespace fennik
{

VUMeter::VUMeter (const WidgetHost& widgetHost, GlobalParameterId id) : PSlider (widgetHost, id)
{
    setSliderStyle (LinearBar);
    setInterceptsMouseClicks (false, false);
    updater->add (*this);
}

VUMeter::~VUMeter()
{
    // The updater holds a plain pointer, so it must forget the meter before that is gone.
    updater->remove (*this);
}

void VUMeter::setGradient (const juce::ColourGradient& newGradient)
{
    gradient = newGradient;
    repaint();
}

void VUMeter::update()
{
    const auto value = (float) getValue();
    const float leak = getProperties()[WidgetProperties::leak];
    // With a leak of 0.1 and a level of 0.8, a value of 0.3 gives 0.7 and one of 0.9 gives 0.9.
    const auto newLevel = leak > 0.0f ? std::max (value, level - leak) : value;

    if (newLevel != level)
        repaint (getBar (level, newLevel).getSmallestIntegerContainer());

    level = newLevel;
}

juce::Rectangle<float> VUMeter::getBar (float from, float to) const
{
    const auto area = getLocalBounds().toFloat();
    const auto low = std::min (from, to), high = std::max (from, to);

    if (getSliderStyle() == LinearBarVertical)
        return area.withTop ((1.0f - high) * area.getHeight()).withBottom ((1.0f - low) * area.getHeight());

    return area.withLeft (low * area.getWidth()).withRight (high * area.getWidth());
}

void VUMeter::paint (juce::Graphics& g)
{
    if (! isBar())
        return;

    const auto area = getLocalBounds().toFloat();
    g.fillAll (findColour (trackColourId));

    if (gradient.getNumColours() > 0)
    {
        // Laid over the whole area, so that a colour belongs to a place and doesn't move with the
        // level.
        gradient.point1 = area.getBottomLeft();
        gradient.point2 = getSliderStyle() == LinearBarVertical ? area.getTopLeft() : area.getBottomRight();
        g.setGradientFill (gradient);
        g.fillRect (getBar (getProperties()[WidgetProperties::center], level));
    }

    g.setColour (findColour (textBoxOutlineColourId));
    g.drawRect (getLocalBounds());
}

void VUMeter::lookAndFeelChanged()
{
    PSlider::lookAndFeelChanged();

    // What lies behind needs no repainting for a moving bar then
    setOpaque (isBar() && findColour (trackColourId).isOpaque());
}

} // namespace fennik
