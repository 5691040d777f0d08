/*
 * Finds the curve of a display by its pixels. The constructor makes the other parts transparent
 * and the line white, then keeps one enlarged picture, which passes() searches around a point. The
 * display keeps these colours, and what changes in it later is not seen.
 */
#pragma once

#include "instrument/widgets/displays/GraphicDisplayComponent.h"

/** Looks where the drawn curve of a display runs. Positions are from 0 at its left to 1 at its right edge. */
class CurveReader
{
public:
    explicit CurveReader (fennik::GraphicDisplayComponent& display) : style (display.getStyle())
    {
        using Display = fennik::GraphicDisplayComponent;

        for (int colour : { Display::startColourId, Display::endColourId, Display::guideColourId, Display::handleLineColourId, Display::handleStartColourId,
                            Display::handleEndColourId })
            display.setColour (colour, juce::Colours::transparentBlack);

        display.setColour (Display::lineColourId, juce::Colours::white);
        image = display.createComponentSnapshot (display.getLocalBounds(), true, scale);
    }

    /** Whether the line passes within a pixel and a half of a point. */
    bool passes (float position, float level) const
    {
        /* At a scale of 4, a pixel and a half is 6 pixels of the picture. Half the line's width is
           taken off at each edge, so the lowest level lies at the bottom of what remains and the
           highest at its top. */
        const float margin = std::floor (style.lineWidth / 2.0f), reach = 1.5f * scale;
        const auto curve = image.getBounds().toFloat().reduced (scale * margin);
        const juce::Point<float> point (curve.getX() + position * curve.getWidth(),
                                        curve.getBottom() - curve.getHeight() * (level - style.lowest) / (style.highest - style.lowest));
        const auto around = juce::Rectangle<float> (point, point).expanded (reach).getSmallestIntegerContainer().getIntersection (image.getBounds());

        for (int y = around.getY(); y < around.getBottom(); ++y)
            for (int x = around.getX(); x < around.getRight(); ++x)
                if (image.getPixelAt (x, y).getAlpha() > 128)
                    return true;

        return false;
    }

private:
    static constexpr float scale = 4.0f;

    const fennik::GraphicDisplayComponent::Style style;
    juce::Image image;
};
