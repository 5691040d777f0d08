/*
 * Builds the crusher's window: five knobs on the left, the graph between two level meters, and the
 * clip level above three mode buttons on the right. The constructor creates the controls and sets
 * the size last, which makes JUCE call resized. There the outer groups are cut off first, and the
 * meters and the graph share what remains between them.
 */
#include "ZindleEditor.h"

#include "effects/editor/ParamButton.h"

namespace corvane
{

using Crusher = BitCrusherAudioProcessor;

BitCrusherAudioProcessorEditor::BitCrusherAudioProcessorEditor (BitCrusherAudioProcessor& p)
    : CorvaneAudioProcessorEditor (p),
      inputMeters (*this, p.inputLevels, p.getMainBusNumInputChannels(), LevelMeters::ScaleSide::right),
      outputMeters (*this, p.outputLevels, p.getMainBusNumOutputChannels(), LevelMeters::ScaleSide::left),
      graph (p)
{
    for (auto parameter : { Crusher::drive, Crusher::resolution, Crusher::downsample, Crusher::wetDb, Crusher::dryDb })
        addRotaryControl (parameter);

    addLinearControl (Crusher::clip);

    const auto& icons = PluginLookAndFeelInstances::getInstance()->icons;
    // The order must be that of BitCrusher::ClipMode. The loop below numbers the buttons 0, 1 and
    // 2, and getSettings casts the parameter's value to that enum.
    const ButtonIcon clipModes[] { { "Clip", icons.waveSmooth }, { "Fold", icons.waveNotched }, { "Wrap", icons.waveStepped } };
    auto value = 0.0f;

    for (auto& mode : clipModes)
        addControl (Crusher::clipMode, std::make_unique<ParamButton> (mode, p, Crusher::clipMode, value++, ParamButton::Action::choose), false);

    addAndMakeVisible (graph);
    // Stays last, since it triggers resized, which needs the controls to exist.
    setSize (1120, 206);
}

void BitCrusherAudioProcessorEditor::resized()
{
    CorvaneAudioProcessorEditor::resized();

    auto area = getContentBounds();
    const auto inner = area.reduced (11);
    auto knobs = inner.withWidth (juce::roundToInt ((float) inner.getWidth() * 0.42f));
    auto clipping = inner.withLeft (inner.getRight() - juce::roundToInt ((float) inner.getWidth() * 0.2f));

    // Whole pixels: a width of 423 gives five knobs of 84 and leaves 3 pixels empty.
    const auto knobWidth = knobs.getWidth() / 5;

    for (auto parameter : { Crusher::drive, Crusher::resolution, Crusher::downsample, Crusher::wetDb, Crusher::dryDb })
        layoutControl (parameter, knobs.removeFromLeft (knobWidth));

    layoutControl (Crusher::clip, clipping.removeFromTop (clipping.getHeight() / 2));
    const auto buttonWidth = clipping.getWidth() / 3;

    for (auto* button : getControlsForParameter (Crusher::clipMode))
        button->setBounds (clipping.removeFromLeft (buttonWidth).withSizeKeepingCentre (46, 46));

    // Taking slices from the left moves the left edge only, so the right edge of `knobs` is still
    // where the group ends.
    area.setLeft (knobs.getRight());
    // The buttons have moved the left edge of `clipping` by three widths, which is undone here.
    // From 800 with buttons of 66 it went to 998, and 998 - 198 is 800 again. Another clip mode
    // would change the 3 here and in buttonWidth.
    area.setRight (clipping.getX() - 3 * buttonWidth);
    inputMeters.setBounds (area.removeFromLeft (inputMeters.getWidth()));
    outputMeters.setBounds (area.removeFromRight (outputMeters.getWidth()));
    // The 11 pixels match the inset of `inner`, which lines the graph up with the controls, while
    // the meters use the full height.
    graph.setBounds (area.reduced (10, 11));
}

juce::AudioProcessorEditor* BitCrusherAudioProcessor::createEditor()
{
    return new BitCrusherAudioProcessorEditor (*this);
}

} // namespace corvane
