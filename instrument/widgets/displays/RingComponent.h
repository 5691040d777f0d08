#pragma once

#include "instrument/widgets/controls/XYPad.h"

#include <vector>

namespace fennik
{

/** A point that moves two parameters above a small round world, which turns into another one as the point moves. */
class RingComponent final : public XYPad, private juce::Timer
{
public:
    enum class Look
    {
        picture, ///< the same wherever the point is
        still,
        moving
    };

    RingComponent (GlobalParameterId xParameter, GlobalParameterId yParameter);
    ~RingComponent() override;

    void setLook (Look);

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    struct Picture;

    void timerCallback() override;
    void pointMoved() override;
    void drawWorld (float scale);

    template <class Condition>
    void drawLayers (juce::Graphics&, Condition&&) const;

    Look look = Look::moving;
    std::vector<Picture> pictures; ///< of the layers, and one in place of them all; loaded when they are first seen

    // The world is drawn at an even pace, however fast the point moves. What stands still for a while waits in two images.
    juce::Image back, front;
    juce::Point<float> worldPoint, drawnPoint;
    double worldTime = 0.0; ///< in seconds
    int numTicks = 0;
    bool isWorldOld = true;
};

} // namespace fennik
