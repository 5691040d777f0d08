#pragma once

#include "CompressorGraph.h"
#include "DynamicsProcessor.h"
#include "effects/editor/CorvaneAudioProcessorEditor.h"
#include "effects/editor/LevelMeters.h"

namespace corvane
{

/** The window of a dynamics effect: the transfer curve among the levels of input, gain and output, with the controls to
    either side.
*/
class DynamicsEditor : public CorvaneAudioProcessorEditor
{
protected:
    /** Controls in columns of equal width. */
    struct Side
    {
        std::vector<int> parameters;
        int width;
    };

    /** Adds a knob for each of the parameters, but for the one that the effect adds a button for. */
    DynamicsEditor (CorvaneAudioProcessor&, const DynamicsProcessor&, GainCurve::Mode, CompressorGraph::Bindings,
                    Side left, Side right, int parameterWithButton = -1,
                    LevelMeters::ScaleSide inputScale = LevelMeters::ScaleSide::left);

    void resized() override;

    /** Takes the room of the input's meters from the left. */
    virtual void layoutInputMeters (juce::Rectangle<int>& area);

    LevelMeters inputMeters;

private:
    void layoutSide (const Side&, juce::Rectangle<int>);

    LevelMeters gainMeter, outputMeters;
    CompressorGraph graph;
    const Side left, right;
};

} // namespace corvane
