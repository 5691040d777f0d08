#pragma once

#include "XYComponent.h"

#include "instrument/model/GlobalParameterId.h"
#include "platform/controls/FineDrag.h"

namespace fennik
{

/** A point in a rectangle that moves two parameters. It comes to the mouse, unless it is grabbed where it is. Ctrl or Shift makes it
    ten times finer.
*/
class XYPad : public corvane_utilities::XYComponent
{
public:
    struct Listener
    {
        virtual ~Listener() = default;

        virtual void xyPadChanged (XYPad&, float x, float y) = 0;
        virtual void xyPadDragStarted (XYPad&) = 0;
        virtual void xyPadDragEnded (XYPad&) = 0;
    };

    XYPad (GlobalParameterId xParameter, GlobalParameterId yParameter, float radiusOfPoint = 5.75f)
        : xParameterId (xParameter), yParameterId (yParameter), pointRadius (radiusOfPoint) {}

    ~XYPad() override;

    void addListener (Listener* listener) { listeners.add (listener); }
    void removeListener (Listener* listener) { listeners.remove (listener); }

    /** Move the point without telling the listeners. Both are from 0 to 1; y rises upwards. */
    void setXPosition (float);
    void setYPosition (float);

    juce::Point<float> getPosition() const noexcept { return position; }

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;

    const GlobalParameterId xParameterId, yParameterId;

protected:
    /** Where the point's centre can be, and where it is. */
    juce::Rectangle<float> getArea() const { return getLocalBounds().toFloat().reduced (pointRadius); }
    juce::Point<float> getPoint() const { return getArea().getRelativePoint (position.x, 1.0f - position.y); }

    virtual void pointMoved() { repaint(); }

    const float pointRadius;

private:
    void endDrag();

    juce::Point<float> position, start;
    corvane::FineDrag drag;
    bool isDragging = false;
    juce::ListenerList<Listener> listeners;
};

} // namespace fennik
