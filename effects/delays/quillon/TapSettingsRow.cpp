/*
 * Builds a row of equally wide cells for one tap's parameters, each a name above a switch or
 * readout that is bound to its parameter. Beyond that, the row keeps the two filter cuts in order:
 * a readout's user change can push the other cut, and the gesture this opens lasts until the mouse
 * is released. The order of the calls in the constructor is the order on screen, and paint()
 * counts on it.
 */
#include "TapSettingsRow.h"

#include "effects/editor/ParamButton.h"

namespace corvane
{

using Quillon = MultiTapAudioProcessor;

// The row has nothing to redraw when a cut changes, so the callbacks are empty.
TapSettingsRow::TapSettingsRow (MultiTapAudioProcessor& p, int tap)
    : processor (p), lowCut (p, p.getIndex (tap, Quillon::lowCut), [] {}),
      highCut (p, p.getIndex (tap, Quillon::highCut), [] {})
{
    const auto index = [tap] (Quillon::TapParameter parameter) { return Quillon::getIndex (tap, parameter); };

    addSwitch ("Filter", index (Quillon::filterEnable));
    auto& lowReadout = addReadout ("HP", index (Quillon::lowCut));
    auto& highReadout = addReadout ("LP", index (Quillon::highCut));
    auto& resonance = addReadout ("Resonance", index (Quillon::resonance));
    addSwitch ("Pitch", index (Quillon::transposeEnable));
    auto& transpose = addReadout ("Transpose", index (Quillon::transpose));
    addSwitch ("Flip", index (Quillon::flip));
    addReadout ("Pan", index (Quillon::pan));
    addReadout ("Spread", index (Quillon::spread));
    addReadout ("Level", index (Quillon::level));

    const auto isFiltered = getParameterValue (p, index (Quillon::filterEnable));
    // The readouts of a section follow its switch.
    enableManager.addComponents ({ &lowReadout, &highReadout, &resonance }, isFiltered);
    enableManager.addComponent (transpose, getParameterValue (p, index (Quillon::transposeEnable)));

    // One cut pushes the other along, a little ahead of itself.
    constexpr auto distanceHz = 10.0f;

    lowReadout.onUserChange = [this]
    {
        // With the high cut at 500 Hz, raising the low cut to 600 moves the high cut to 610.
        if (lowCut.get() > highCut.get())
            push (highCut, lowCut.get() + distanceHz);
    };

    highReadout.onUserChange = [this]
    {
        // The same downwards: with the low cut at 500 Hz, a high cut of 400 moves it to 390.
        if (highCut.get() < lowCut.get())
            push (lowCut, highCut.get() - distanceHz);
    };

    // The drag happens on a readout, so the row has to listen to its children to get the release
    // in mouseUp().
    addMouseListener (this, true);
}

void TapSettingsRow::push (BoundParameter& cut, float hz)
{
    // During a drag the gesture stays open, so that many small pushes count as one change.
    cut.setWithinGesture (hz);

    // A value that was typed comes without a release of the mouse.
    if (! isMouseButtonDown (true))
        cut.endGesture();
}

void TapSettingsRow::mouseUp (const juce::MouseEvent&)
{
    // This comes after every release in the row, even if no cut was pushed.
    lowCut.endGesture();
    highCut.endGesture();
}

//==============================================================================
void TapSettingsRow::addCell (const juce::String& name, std::unique_ptr<juce::Component> control)
{
    auto label = std::make_unique<ParamLabel> (name);
    addAndMakeVisible (*label);
    addAndMakeVisible (*control);
    // The pointers are empty after this, so the components have to be added to the row before it.
    cells.push_back ({ std::move (label), std::move (control) });
}

void TapSettingsRow::addSwitch (const juce::String& name, int parameter)
{
    const auto& icons = PluginLookAndFeelInstances::getInstance()->icons;
    addCell (name, std::make_unique<ParamButton> (icons.power, processor, parameter));
}

ParamReadout& TapSettingsRow::addReadout (const juce::String& name, int parameter)
{
    auto readout = std::make_unique<ParamReadout> (processor, parameter);
    // The reference is taken before the pointer moves away. It stays valid when cells grows, as
    // only the pointers move and not the readouts.
    auto& added = *readout;
    addCell (name, std::move (readout));
    return added;
}

void TapSettingsRow::paint (juce::Graphics& g)
{
    g.setColour (findColour (PluginLookAndFeel::faintLineColourId));

    // These are the indices of Pitch, Flip and Level, so a cell added before one of them shifts
    // the lines.
    for (auto firstOfGroup : { 4, 6, 9 })
        g.fillRect (getWidth() * firstOfGroup / (int) cells.size(), 0, 1, getHeight());
}

void TapSettingsRow::resized()
{
    constexpr auto margin = 5.0f;
    auto area = getLocalBounds().toFloat().reduced (0.0f, margin);
    // The width stays fractional so that rounding does not add up: 205 pixels for ten cells give
    // 20.5 each, and the last starts at 184.5 instead of 180.
    const auto width = area.getWidth() / (float) cells.size();

    for (auto& cell : cells)
    {
        auto column = area.removeFromLeft (width).toNearestInt();
        cell.label->setBounds (column.removeFromTop (column.getHeight() / 2));
        cell.control->setBounds (column);
    }
}

} // namespace corvane
