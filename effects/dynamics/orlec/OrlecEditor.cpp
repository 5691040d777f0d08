/*
 * Sets up the expander's window by handing the shared editor a curve mode, the parameters bound to
 * the graph and the columns to either side, with their widths.
 */
#include "OrlecEditor.h"

namespace corvane
{

using Effect = GateExpanderAudioProcessor;

GateExpanderAudioProcessorEditor::GateExpanderAudioProcessorEditor (GateExpanderAudioProcessor& p)
    : DynamicsEditor (p, p.dynamics, GainCurve::Mode::expander, { Effect::threshold, Effect::ratio, Effect::knee },
                      { { Effect::threshold, Effect::ratio, Effect::attack, Effect::hold, Effect::release }, 482 },
                      { { Effect::knee, Effect::lookahead }, 193 })
{
    setSize (1120, 206);
}

juce::AudioProcessorEditor* GateExpanderAudioProcessor::createEditor()
{
    return new GateExpanderAudioProcessorEditor (*this);
}

} // namespace corvane
