#include "TollenEditor.h"

#include "effects/editor/ParamButton.h"

namespace corvane
{

using Effect = DuckerAudioProcessor;

DuckerAudioProcessorEditor::DuckerAudioProcessorEditor (DuckerAudioProcessor& p)
    : DynamicsEditor (p, p.dynamics, GainCurve::Mode::compressor, { Effect::threshold, Effect::ratio },
                      { { Effect::sidechain, Effect::threshold, Effect::ratio }, 334 },
                      { { Effect::attack, Effect::release }, 223 }, Effect::sidechain),
      sidechainMeter ([&p] { return p.sidechainLevel.getLevel(); }, { -60.0f, 0.0f }),
      sidechain (p, Effect::sidechain, [this] { resized(); })
{
    const auto& icon = PluginLookAndFeelInstances::getInstance()->icons.sidechainDiagram;
    addControlWithReadout (Effect::sidechain, std::make_unique<ParamButton> (icon, p, Effect::sidechain), true);

    addChildComponent (sidechainMeter);
    setSize (892, 206);
}

void DuckerAudioProcessorEditor::resized()
{
    DynamicsEditor::resized();
    sidechainMeter.setVisible (sidechain.get() > 0.5f);

    if (sidechainMeter.isVisible())
    {
        sidechainMeter.setBounds (graph.getBounds().withWidth (10));
        graph.setBounds (graph.getBounds().withTrimmedLeft (16));
    }
}

juce::AudioProcessorEditor* DuckerAudioProcessor::createEditor()
{
    return new DuckerAudioProcessorEditor (*this);
}

} // namespace corvane
