#pragma once

#include "GainCurve.h"
#include "effects/editor/BoundParameter.h"
#include "effects/framework/LevelMeasurer.h"
#include "platform/controls/FineDrag.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** Output over input level of a compressor, a limiter or an expander, from -60 to 0 dB, with the levels of the moment.

    The handle on the diagonal is the threshold; with a modifier key, or with the wheel over it, it sets the knee. The one
    at a compressor's right edge is the ratio.
*/
class CompressorGraph : public juce::Component,
                        private juce::Timer
{
public:
    /** Parameters of the effect, by index; -1 where it has none. */
    struct Bindings
    {
        int threshold;
        int ratio = -1;      ///< without one the curve is a limiter's, and only its threshold is dragged
        int knee = -1;
    };

    CompressorGraph (CorvaneAudioProcessor&, GainCurve::Mode, Bindings, const LevelMeasurer& input, const LevelMeasurer& output);

    void paint (juce::Graphics&) override;
    void mouseEnter (const juce::MouseEvent&) override    { repaint(); }
    void mouseMove (const juce::MouseEvent&) override     { repaint(); }
    void mouseExit (const juce::MouseEvent&) override     { repaint(); }
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    bool isLimiter() const noexcept                       { return ratio.parameter == nullptr; }
    bool hasRatioHandle() const noexcept                  { return mode == GainCurve::Mode::compressor && ! isLimiter(); }
    bool hasKneeHandle() const noexcept                   { return knee.parameter != nullptr && ! isLimiter(); }
    GainCurve getCurve() const;

    juce::Rectangle<float> getPlot() const                { return getLocalBounds().toFloat().reduced (1.0f); }
    juce::Point<float> getPlace (float inputDb, float outputDb) const;
    float getDb (float y) const;

    // A handle goes by its parameter: the threshold or the ratio
    float getLevel (const BoundParameter& handle) const;
    juce::Point<float> getCentre (const BoundParameter& handle) const;
    BoundParameter* findHandle (juce::Point<float>);
    void drawHandle (juce::Graphics&, const BoundParameter& handle);
    void drawCurveAndLevels (juce::Graphics&);

    void timerCallback() override;

    const GainCurve::Mode mode;
    BoundParameter threshold, ratio, knee;
    const LevelMeasurer &inputLevel, &outputLevel;
    juce::Point<int> shownLevels;

    BoundParameter* dragged = nullptr;
    FineDrag drag;
    float startY = 0.0f, kneeAtPress = 0.0f;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (CompressorGraph)
};

} // namespace corvane
