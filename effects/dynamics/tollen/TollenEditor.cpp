/*
 * Builds the ducker's window and makes room for a second meter while the side-chain is on. The
 * bound parameter's callback runs resized, so that a switch moves the meters at once.
 */
#include "TollenEditor.h"

#include "effects/editor/ParamButton.h"

namespace corvane
{

using Effect = DuckerAudioProcessor;

DuckerAudioProcessorEditor::DuckerAudioProcessorEditor (DuckerAudioProcessor& p)
    : DynamicsEditor (p, p.dynamics, GainCurve::Mode::compressor, { Effect::threshold, Effect::ratio },
                      { { Effect::sidechain, Effect::threshold, Effect::ratio }, 334 },
                      { { Effect::attack, Effect::release }, 223 }, Effect::sidechain, LevelMeters::ScaleSide::right),
      sidechainMeter ([&p] { return p.sidechainLevel.getLevel(); }, { -60.0f, 0.0f }),
      sidechain (p, Effect::sidechain, [this] { resized(); })
{
    const auto& icon = PluginLookAndFeelInstances::getInstance()->icons.sidechainDiagram;
    addControlWithReadout (Effect::sidechain, std::make_unique<ParamButton> (icon, p, Effect::sidechain), true);

    addChildComponent (sidechainMeter);
    // Comes last, as a new size lays out the window, and the layout needs the button and the
    // side-chain's meter.
    setSize (892, 206);
}

void DuckerAudioProcessorEditor::layoutInputMeters (juce::Rectangle<int>& area)
{
    const auto isKeyed = sidechain.get() > 0.5f;
    const auto room = isKeyed ? LevelMeters::meterSlot + 5 : 0;

    // The side-chain's meter stands before the scale, which serves them all
    inputMeters.setBounds (area.removeFromLeft (inputMeters.getWidth() + room));
    sidechainMeter.setVisible (isKeyed);
    // The input's meters have been cut off the area, so its left edge is now their right one. From
    // there the place is counted back over the scale and one slot; the area itself stays as it is.
    sidechainMeter.setBounds (area.withX (area.getX() - LevelMeters::scaleWidth - LevelMeters::meterSlot)
                                  .withWidth (LevelMeters::meterSlot).reduced (2, 10));
}

juce::AudioProcessorEditor* DuckerAudioProcessor::createEditor()
{
    return new DuckerAudioProcessorEditor (*this);
}

} // namespace corvane
