/*
 * Sets up the shared dynamics editor for the limiter, with three controls on each side. A ratio
 * index of -1 tells the graph to draw a limiter's curve. The base class leaves out the soft knee's
 * rotary control, and a button is added here instead.
 */
#include "CarvashEditor.h"

#include "effects/editor/ParamButton.h"

namespace corvane
{

using Effect = LimiterAudioProcessor;

LimiterAudioProcessorEditor::LimiterAudioProcessorEditor (LimiterAudioProcessor& p)
    : DynamicsEditor (p, p.dynamics, GainCurve::Mode::compressor, { Effect::ceiling, -1, Effect::softKnee },
                      { { Effect::inputGain, Effect::ceiling, Effect::release }, 300 },
                      { { Effect::softKnee, Effect::lookahead, Effect::outputLevel }, 300 }, Effect::softKnee)
{
    const auto& icon = PluginLookAndFeelInstances::getInstance()->icons.limiterCurve;
    auto button = std::make_unique<ParamButton> (icon, p, Effect::softKnee, Effect::softKneeDb);
    // Has to happen before setSize(), whose layout already includes the soft knee's control.
    addControlWithReadout (Effect::softKnee, std::move (button), true);
    getControlForParameter (Effect::inputGain)->getProperties().set ("fromCentre", true);
    setSize (900, 206);
}

juce::AudioProcessorEditor* LimiterAudioProcessor::createEditor()
{
    return new LimiterAudioProcessorEditor (*this);
}

} // namespace corvane
