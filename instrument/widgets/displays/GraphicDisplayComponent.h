#pragma once

#include "instrument/model/GlobalParameterId.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <initializer_list>
#include <vector>

namespace fennik
{

/** Draws a curve that follows parameters of the instrument, whose values are all from 0 to 1.

    The curve is made anew only when something that it depends on has changed. It lets the mouse through.
*/
class GraphicDisplayComponent : public juce::Component
{
public:
    enum ColourIds
    {
        lineColourId = 0x70000101,
        startColourId, ///< of the area under the curve, at its top
        endColourId,   ///< and at its bottom
        guideColourId,
        handleLineColourId,
        handleStartColourId,
        handleEndColourId
    };

    /** A rounded box that turns about its centre. */
    struct HandleShape
    {
        juce::Point<float> size;
        float radius = 0.0f, angle = 0.0f, lineWidth = 0.0f;

        void draw (juce::Graphics&, juce::Point<float> centre, juce::Colour line, juce::Colour start, juce::Colour end) const;
    };

    struct Style
    {
        float lineWidth = 2.0f;
        juce::BorderSize<int> insets; ///< below 0 the ends of the curve lie outside
        float lowest = 0.0f, highest = 1.0f; ///< the values at the lower and upper edge
        float base = 0.0f; ///< the value that the area under the curve starts from
        HandleShape marker { { 8.0f, 8.0f }, 4.0f };
        juce::Font font { 13.0f };
    };

    const Style& getStyle() const noexcept { return style; }
    void setStyle (const Style&);

    /** Derives all colours from one. */
    virtual void setTint (juce::Colour);

    /** Lets a parameter drive one of the display's values, which it calls by their places. */
    void bindValue (std::size_t place, GlobalParameterId);

    void setValue (std::size_t place, float);

    /** Takes a new value, if the parameter is one of the display's. */
    virtual void setParameterValue (GlobalParameterId, float value);

    void paint (juce::Graphics&) override;
    void resized() override { updateCurve(); }
    void colourChanged() override { repaint(); }
    void enablementChanged() override { repaint(); }

protected:
    /** Those of the values that nothing drives keep what they are given here. */
    explicit GraphicDisplayComponent (std::initializer_list<float> initialValues);

    float getValue (std::size_t place) const { return boundValues[place].value; }
    GlobalParameterId getParameter (std::size_t place) const { return boundValues[place].id; }

    /** The curve from the left to the right edge, at even distances. */
    virtual void makeLevels (std::vector<float>& levels) {}

    /** The line around the area under the curve; usually that between the levels and the base. */
    virtual void makeCurve (juce::Path&);

    /** Called for each change of a value. */
    virtual void valueChanged (std::size_t place) { updateCurve(); }

    virtual void paintGuides (juce::Graphics&) {}
    void paintLine (juce::Graphics&) const;

    void updateCurve();
    void makeCurveIfOld();

    /** With a gradient from the shape's top to its bottom. */
    static void fillPath (juce::Graphics&, const juce::Path&, juce::Colour top, juce::Colour bottom);

    juce::Rectangle<float> getCurveArea() const;
    float getY (float level) const; ///< where the level lies in the curve's area

    /** One of its colours, fainter while the display is idle or disabled. */
    virtual juce::Colour findStateColour (int colourId) const;

    Style style;

private:
    struct Value
    {
        float value = 0.0f;
        GlobalParameterId id = noParameter;
    };

    std::vector<Value> boundValues;
    juce::Path filled, outline;
    bool curveIsOld = true;
};

} // namespace fennik
