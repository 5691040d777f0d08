/*
 * Builds and lays out the window that the dynamics effects share. Between two sides of controls
 * stand, from left to right, the input meters, the graph, the gain meter and the output meters.
 * The layout cuts one piece after another from a single rectangle, so the order of the cuts
 * decides what stands where.
 */
#include "DynamicsEditor.h"

namespace corvane
{

DynamicsEditor::DynamicsEditor (CorvaneAudioProcessor& p, const DynamicsProcessor& dynamics, GainCurve::Mode mode,
                                CompressorGraph::Bindings bindings, Side leftSide, Side rightSide, int parameterWithButton,
                                LevelMeters::ScaleSide inputScale)
    : CorvaneAudioProcessorEditor (p),
      inputMeters (*this, p.inputLevels, p.getMainBusNumInputChannels(), inputScale),
      gainMeter (*this, { [&dynamics] { return dynamics.gainLevel.getLevel(); } }, LevelMeters::ScaleSide::right,
                 { -30.0f, 0.0f }, GainMeter::Mode::gainReduction),
      outputMeters (*this, p.outputLevels, p.getMainBusNumOutputChannels(), LevelMeters::ScaleSide::right),
      graph (p, mode, bindings, dynamics.inputLevel, dynamics.outputLevel),
      left (std::move (leftSide)),
      right (std::move (rightSide))
{
    // The parameter with a button gets no rotary control. A subclass has to add one for it before
    // the first layout, as the limiter's editor does.
    for (auto* side : { &left, &right })
        for (auto parameter : side->parameters)
            if (parameter != parameterWithButton)
                addRotaryControl (parameter);

    addAndMakeVisible (graph);
}

void DynamicsEditor::resized()
{
    CorvaneAudioProcessorEditor::resized();

    auto area = getContentBounds();
    layoutSide (left, area.removeFromLeft (left.width));
    layoutSide (right, area.removeFromRight (right.width));

    layoutInputMeters (area);
    // The meters keep the width they already have; only their place and height are set here.
    outputMeters.setBounds (area.removeFromRight (outputMeters.getWidth()));
    area.removeFromRight (5);
    gainMeter.setBounds (area.removeFromRight (gainMeter.getWidth()));
    // The graph takes whatever width the others have left.
    graph.setBounds (area.reduced (2, 10));
}

void DynamicsEditor::layoutInputMeters (juce::Rectangle<int>& area)
{
    // The area is the caller's own, so this cut also moves the start of what is laid out next.
    inputMeters.setBounds (area.removeFromLeft (inputMeters.getWidth()));
}

void DynamicsEditor::layoutSide (const Side& side, juce::Rectangle<int> area)
{
    // A side needs at least one parameter, or this would divide by zero. Four in 560 pixels get
    // 140 each; a remainder stays empty on the right.
    const auto columnWidth = area.getWidth() / (int) side.parameters.size();

    for (auto parameter : side.parameters)
        layoutControl (parameter, area.removeFromLeft (columnWidth));
}

} // namespace corvane
