/*
 * Draws a slider by cutting one frame out of a tall image. The state of the mouse and of the
 * slider chooses the picture, and the value chooses the frame. Painting and hit testing share both
 * choices, so the mouse meets the shape that is shown.
 */
#include "ImageSlider.h"

#include "instrument/widgets/WidgetProperties.h"

namespace fennik
{

ImageSlider::ImageSlider (const WidgetHost& widgetHost, GlobalParameterId id) : PSlider (widgetHost, id)
{
    getProperties().set (WidgetProperties::showValueText, false);
}

void ImageSlider::setPictures (const Picture& normal, const Picture& over, const Picture& down)
{
    normalPicture = normal;
    overPicture = over;
    downPicture = down;

    // Only the image is inherited; opacity and overlay stay each picture's own. This one is filled
    // first because the pressed picture may take its image from it.
    if (overPicture.image.isNull())
        overPicture.image = normal.image;

    if (downPicture.image.isNull())
        downPicture.image = overPicture.image;

    repaint();
}

const ImageSlider::Picture& ImageSlider::getPicture() const
{
    if (isEnabled() && isMouseButtonDown())
        return downPicture;

    // isMouseOver() would ask hitTest(), which asks for the picture.
    const auto isUnderMouse = juce::Desktop::getInstance().getMainMouseSource().getComponentUnderMouse() == this;
    return isEnabled() && isUnderMouse ? overPicture : normalPicture;
}

/** Empty when the image is lower than the slider. */
juce::Rectangle<int> ImageSlider::getFrame (const juce::Image& image) const
{
    const auto numFrames = getHeight() > 0 ? image.getHeight() / getHeight() : 0;

    if (numFrames == 0)
        return {};

    const auto frameHeight = image.getHeight() / numFrames;
    // With an image 1000 high and a slider 50 high there are 20 frames, and value 1 shows frame
    // 19, from row 950.
    const auto frame = juce::roundToInt (getValue() * (numFrames - 1));
    return { 0, frame * frameHeight, image.getWidth(), frameHeight };
}

void ImageSlider::paint (juce::Graphics& g)
{
    const auto& [image, opacity, overlay] = getPicture();
    const auto frame = getFrame (image);

    if (frame.isEmpty())
        return;

    const auto draw = [&] (bool asOverlay)
    {
        g.drawImage (image, 0, 0, getWidth(), getHeight(), frame.getX(), frame.getY(), frame.getWidth(), frame.getHeight(),
                     asOverlay);
    };

    if (const auto visible = isEnabled() ? opacity : 0.3f * opacity; visible > 0.0f)
    {
        g.setOpacity (visible);
        draw (false);
    }

    if (! overlay.isTransparent())
    {
        g.setColour (overlay);
        // As an overlay, the frame's alpha serves as a mask for the colour, so transparent parts
        // stay clear.
        draw (true);
    }
}

bool ImageSlider::hitTest (int x, int y)
{
    const auto& image = getPicture().image;

    if (hitTestAlphaThreshold == 0 || image.isNull())
        return true;

    // The row is moved down to the current frame, since y counts from the slider's top.
    return image.getPixelAt (x, y + getFrame (image).getY()).getAlpha() > hitTestAlphaThreshold;
}

} // namespace fennik
