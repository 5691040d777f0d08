/*
 * Places one column per tap along a time axis that is as wide as the component, and draws the
 * grid's marks at its bottom. The columns are all made at the start and stay hidden until
 * updateTapPositions() reads delays and switches from the processor. That method has to be called
 * again after such a change, as nothing in here listens for one.
 */
#include "TapSelector.h"

#include "TapAxis.h"

namespace corvane
{

constexpr int markHeight = 10;

TapSelector::TapSelector (MultiTapAudioProcessor& p, SharedTapView& v) : processor (p), view (v)
{
    for (int tap = 0; tap < MultiTapAudioProcessor::numTaps; ++tap)
    {
        items.push_back (std::make_unique<TapSelectorItem> (p, v, tap));
        addChildComponent (*items.back());
    }
}

void TapSelector::showView()
{
    for (auto& item : items)
        item->showView();
}

void TapSelector::updateTapPositions()
{
    for (int tap = 0; tap < (int) items.size(); ++tap)
    {
        const auto x = TapAxis { getWidth() }.getColumnX (processor.getTapDelaySeconds (tap));
        items[(size_t) tap]->setBounds (x, top, TapAxis::columnWidth, getHeight() - top);
        items[(size_t) tap]->setVisible (processor.isTapEnabled (tap));
    }

    // Only a changed grid repaints the strip of marks, so frequent calls stay cheap.
    if (const auto now = getMarks(); now != marks)
    {
        marks = now;
        repaint (getLocalBounds().removeFromBottom (markHeight));
    }
}

TapGrid TapSelector::getMarks() const
{
    return processor.followsTempo() ? processor.getTapGrid() : TapGrid { 0.25, 0.5 };
}

void TapSelector::paint (juce::Graphics& g)
{
    constexpr auto smallestDistance = 4;

    const TapAxis axis { getWidth() };
    auto stride = 1;

    // Doubling thins the marks evenly: a stride of 4 draws steps 0, 4, 8 and so on. The check
    // against lastStep ends the loop on an axis too short to reach the distance.
    while (axis.getColumnX (stride * marks.stepSeconds) < smallestDistance && stride < TapGrid::lastStep)
        stride *= 2;

    g.setColour (findColour (PluginLookAndFeel::lineColourId));

    const auto isOnAxis = [&] (int step) { return marks.getSeconds (step) <= TapEngine::longestDelaySeconds; };

    for (int step = 0; step <= TapGrid::lastStep && isOnAxis (step); step += stride)
        g.fillRect (axis.getCentreX (marks.getSeconds (step)), getHeight() - markHeight, 1, markHeight);
}

void TapSelector::mouseDoubleClick (const juce::MouseEvent& event)
{
    for (int tap = 0; tap < (int) items.size(); ++tap)
    {
        // The first tap that is off gets the place; with all of them on, a double click does
        // nothing.
        if (processor.isTapEnabled (tap))
            continue;

        items[(size_t) tap]->place (TapAxis { getWidth() }.getSeconds (event.x));
        view.selectTap (tap);
        return;
    }
}

} // namespace corvane
