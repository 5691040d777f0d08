/*
 * Shows a window onto a TapSelector that is as wide as the whole axis at the current zoom and
 * shifted so that the visible part lies inside the frame. Changes arrive in two ways: showView()
 * brings all controls and the layout in line with the shared view, and a timer calls
 * showTapTimes() to poll the processor for moved or switched taps. The controls write to the view
 * or the processor and leave the display to these two.
 */
#include "TapSelectorFrame.h"

#include "TapAxis.h"
#include "effects/editor/TextFont.h"

namespace corvane
{

constexpr int rangeTextsBottom = 13, rangeTextsHeight = 13; // above the marks

juce::StringArray getTapNames()
{
    juce::StringArray names;

    for (int tap = 1; tap <= MultiTapAudioProcessor::numTaps; ++tap)
        names.add ("Tap " + juce::String (tap));

    return names;
}

TapSelectorFrame::TapSelectorFrame (MultiTapAudioProcessor& p, SharedTapView& v)
    : processor (p), view (v), selector (p, v), overview (p, v)
{
    // The selector comes first and so lies behind the controls, which share the top of the frame
    // with it.
    for (auto* child : std::initializer_list<juce::Component*> { &selector, &overview, &tapBox, &delayLabel })
        addAndMakeVisible (child);

    tapBox.addItemList (getTapNames(), 1);
    tapBox.setColour (juce::ComboBox::outlineColourId, juce::Colours::transparentWhite);
    tapBox.setWantsKeyboardFocus (false);
    // Items have the ids 1 and up, but their index counts from 0, like the taps. showView() sets
    // the index without a notification, so this does not run in a circle.
    tapBox.onChange = [this] { view.selectTap (tapBox.getSelectedItemIndex()); };

    delayLabel.setInterceptsMouseClicks (true, true);
    delayLabel.setEditable (false, true);
    delayLabel.setWantsKeyboardFocus (false); // it would get it with each click on a tap
    delayLabel.onTextChange = [this]
    {
        // The field works in milliseconds and the tap in seconds: 250 becomes 0.25. Without a
        // finite number the delay stays, and the next timer tick writes it back into the label.
        if (const auto typed = getTypedNumber (delayLabel.getText(), "ms"); std::isfinite (typed))
            TapTime (processor, view.get().selectedTap).set (typed / 1000.0);
    };

    for (int mode = 0; mode < TapView::numModes; ++mode)
    {
        const juce::String name (tapViewModes[(size_t) mode].name);
        auto& button = *modeButtons.emplace_back (std::make_unique<IconButton> (IconButton::Style::plain, name));
        addAndMakeVisible (button);
        button.onClick = [this, mode]
        {
            // A changed copy of the whole view goes back, which keeps the range and the selected
            // tap.
            auto changed = view.get();
            changed.mode = mode;
            view.set (changed);
        };
    }

    // This first call makes enableButton, which resized() uses without a check, so it must come
    // before anything that lays out the frame.
    showView();
    startTimerHz (60);
}

void TapSelectorFrame::showView()
{
    const auto tap = view.get().selectedTap;

    // The button is bound to the parameter of one tap, so another tap needs a new button.
    // tapOfButton starts at -1, which no tap has, and so the first call makes one as well.
    if (std::exchange (tapOfButton, tap) != tap)
    {
        enableButton = std::make_unique<ParamButton> (PluginLookAndFeelInstances::getInstance()->icons.power, processor,
                                                      processor.getIndex (tap, MultiTapAudioProcessor::tapEnable));
        addAndMakeVisible (*enableButton);
    }

    tapBox.setSelectedItemIndex (tap, juce::dontSendNotification);

    for (int mode = 0; mode < TapView::numModes; ++mode)
        modeButtons[(size_t) mode]->setToggleState (mode == view.get().mode, juce::dontSendNotification);

    selector.showView();
    showTapTimes();
    // The view's range may have changed while the frame kept its size, in which case nobody else
    // would call this.
    resized();
    repaint();
}

void TapSelectorFrame::showTapTimes()
{
    // Automation, undo and the host's tempo all move taps.
    selector.updateTapPositions();

    // The timer must not overwrite what someone is typing.
    if (! delayLabel.isBeingEdited())
        delayLabel.setText (getMillisecondsText (processor.getTapDelaySeconds (view.get().selectedTap)),
                            juce::dontSendNotification);

    std::vector<double> times;

    for (int tap = 0; tap < MultiTapAudioProcessor::numTaps; ++tap)
        if (processor.isTapEnabled (tap))
            times.push_back (processor.getTapDelaySeconds (tap));

    // This runs 60 times a second, so the frame repaints only if a time or the set of enabled taps
    // has changed. paint() uses the list for its hint, and drawRangeEnd() to avoid the handles.
    if (times != tapTimes)
    {
        tapTimes.swap (times);
        repaint();
    }
}

void TapSelectorFrame::colourButtons()
{
    // The buttons store fixed colours that are looked up through this component, so a new look and
    // feel or a new parent means doing this again.
    for (int mode = 0; mode < TapView::numModes; ++mode)
    {
        auto& button = *modeButtons[(size_t) mode];
        const auto colour = getTapViewColour (*this, mode);
        button.setColour (PluginLookAndFeel::accentColourId, colour);
        button.setColour (PluginLookAndFeel::textColourId,
                          colour.interpolatedWith (findColour (PluginLookAndFeel::textColourId), 0.5f).withMultipliedAlpha (0.7f));
    }
}

void TapSelectorFrame::resized()
{
    const auto& shown = view.get();
    // With 600 pixels for 0.5 to 1.5 seconds, a second takes 600 pixels and the selector starts at
    // x = -300. The range must not be empty, as its length is the divisor.
    const auto pixelsPerSecond = getWidth() / (shown.right - shown.left);
    selector.setBounds (-juce::roundToInt (shown.left * pixelsPerSecond), 0,
                        juce::roundToInt (TapEngine::longestDelaySeconds * pixelsPerSecond), getHeight());

    constexpr auto rowHeight = 16, gap = 5, fieldWidth = 75;

    auto row = getLocalBounds().reduced (2).withHeight (rowHeight);
    enableButton->setBounds (row.removeFromLeft (rowHeight));
    row.removeFromLeft (gap);
    tapBox.setBounds (row.removeFromLeft (fieldWidth).expanded (0, 4));
    row.removeFromLeft (gap);
    delayLabel.setBounds (row.removeFromLeft (fieldWidth));
    overview.setBounds (row.removeFromRight (175).expanded (0, 4));
    row.removeFromRight (gap);

    // Space is taken from the right, so going backwards leaves the first mode leftmost.
    for (auto button = modeButtons.rbegin(); button != modeButtons.rend(); ++button)
        (*button)->setBounds (row.removeFromRight ((*button)->getBestWidth()));
}

void TapSelectorFrame::paint (juce::Graphics& g)
{
    // Loud waves must not make the row above them hard to read.
    g.setColour (findColour (PluginLookAndFeel::backgroundTopColourId).withAlpha (0.85f));
    g.fillRect (getLocalBounds().removeFromTop (TapSelector::top));

    const auto mode = view.get().mode;
    g.setColour (getTapViewColour (*this, mode));
    // A line of 2 pixels under the active mode's button closes the top row.
    g.fillRect (modeButtons[(size_t) mode]->getBounds().reduced (5, 0).withY (TapSelector::top - 2).withHeight (2));

    g.setColour (findColour (PluginLookAndFeel::textColourId).withMultipliedAlpha (0.75f));

    // An effect without taps is silent, which a newcomer should not have to puzzle out.
    if (tapTimes.empty())
    {
        g.setFont (getTextFont());
        g.drawText ("Double-click to add a tap", getLocalBounds(), juce::Justification::centred, false);
    }

    g.setFont (12.0f);

    // The left text can use one half of the width and the right text the other, so they never
    // meet.
    auto row = getLocalBounds().withTrimmedBottom (rangeTextsBottom).removeFromBottom (rangeTextsHeight);
    drawRangeEnd (g, view.get().left, row.removeFromLeft (getWidth() / 2), true);
    drawRangeEnd (g, view.get().right, row, false);
}

void TapSelectorFrame::drawRangeEnd (juce::Graphics& g, double seconds, juce::Rectangle<int> area, bool isLeft) const
{
    constexpr auto gap = 3;

    const TapAxis axis { selector.getWidth() };
    const auto text = getMillisecondsText (seconds);
    const auto width = g.getCurrentFont().getStringWidth (text) + 1;
    // Both texts start at the outer edge of their area.
    auto place = isLeft ? area.withWidth (width) : area.withLeft (area.getRight() - width);

    // Handles stand in front of the text, which makes way for them.
    for (auto isBlocked = true; std::exchange (isBlocked, false);)
    {
        // Moving away from one column can lead into another that was checked before, so the passes
        // repeat until one finds no overlap. Each move goes inwards, which brings the loop to an
        // end.
        for (auto tapTime : tapTimes)
        {
            const auto column = place.withX (selector.getX() + axis.getColumnX (tapTime)).withWidth (TapAxis::columnWidth);

            if (! column.intersects (place))
                continue;

            // On the left, a column from x = 30 to 50 sends the text to 53. On the right, a column
            // that starts at 560 sends a text 40 wide to 517, so that it ends 3 pixels before it.
            place.setX (isLeft ? column.getRight() + gap : column.getX() - gap - width);
            isBlocked = true;
        }
    }

    // A text that was pushed out of its half is left out.
    if (area.contains (place))
        g.drawText (text, place, juce::Justification::centred, false);
}

} // namespace corvane
