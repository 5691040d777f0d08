#pragma once

#include "BandParameters.h"
#include "effects/editor/BoundParameter.h"

#include <optional>

namespace corvane
{

class MultipleFilterEditor;

/** Turns what the mouse does in a graph of bands into changes of their parameters, one gesture for each action. */
class BandMouse : public juce::MouseListener,
                  private juce::Timer
{
public:
    BandMouse (MultipleFilterEditor&, CorvaneAudioProcessor&);
    ~BandMouse() override;

    /** The band that is dragged or that the mouse is over, or -1. */
    int getBand() const noexcept                                        { return hoveredBand; }
    bool isDragging() const noexcept                                    { return drag.has_value(); }

    /** Where a press would add a band. */
    const std::optional<juce::Point<float>>& getNewPlace() const noexcept   { return newPlace; }

private:
    struct Band
    {
        Band (CorvaneAudioProcessor&, const BandParameterMap&);

        void changeQ (float proportion);
        void endGestures();

        BoundParameter state, shape, frequency, q, gain;
    };

    struct Drag
    {
        int band;
        bool changesQ;
        juce::Point<float> position; ///< where the mouse was pressed, or where Q was last changed
        float frequency, gain;       ///< when the mouse was pressed
    };

    void mouseMove (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;
    void timerCallback() override    { endWheelGesture(); }

    void hover (juce::Point<float>);
    int addBand (juce::Point<float>);
    void endWheelGesture();

    MultipleFilterEditor& graph;
    std::vector<std::unique_ptr<Band>> bands;

    int hoveredBand = -1, wheelBand = -1;
    std::optional<juce::Point<float>> newPlace;
    std::optional<Drag> drag;
    bool isSecondClick = false; ///< clicks that follow each other quickly count in pairs
    bool isBandNew = false;     ///< the click that added a band may be the first of two
};

} // namespace corvane
