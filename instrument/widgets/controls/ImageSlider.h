#pragma once

#include "PSlider.h"

namespace fennik
{

/** A slider that is drawn from pictures. Each holds the slider at all its values, from 0 at the top to 1 at the bottom, in as
    many frames as it is higher than the slider.
*/
class ImageSlider : public PSlider
{
public:
    struct Picture
    {
        juce::Image image;
        float opacity = 1.0f;
        juce::Colour overlay; ///< laid over whatever the image shows
    };

    ImageSlider (const WidgetHost&, GlobalParameterId);

    /** Without an image for the mouse over the slider, the normal one stays, and without one for a press, that. */
    void setPictures (const Picture& normal, const Picture& over, const Picture& down);

    /** Lets the mouse through where the image is no more opaque than this; with 0 the whole slider takes the mouse. */
    void setHitTestAlphaThreshold (juce::uint8 threshold) { hitTestAlphaThreshold = threshold; }

    void paint (juce::Graphics&) override;
    bool hitTest (int x, int y) override;

private:
    const Picture& getPicture() const;
    juce::Rectangle<int> getFrame (const juce::Image&) const;

    Picture normalPicture, overPicture, downPicture;
    juce::uint8 hitTestAlphaThreshold = 0;
};

} // namespace fennik
