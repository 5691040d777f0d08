/*
 * Shows one parameter as a bar, or two as the ends of a range, depending on what tapViewModes
 * holds for the mode. A press picks the end to drag and already moves it, later drag events go on
 * from there, and the release ends the gestures. Drags and the wheel write through moveEnd() or
 * moveRange(), which keep the ends in order and tell the owner. Changes from elsewhere arrive
 * through the parameters' callbacks, which repaint.
 */
#include "TapSlider.h"

namespace corvane
{

// The initialisers of first and drag read mode, so it has to be declared before them.
TapSlider::TapSlider (MultiTapAudioProcessor& p, int tap, int modeToShow)
    : mode (modeToShow), first (p, p.getIndex (tap, tapViewModes[(size_t) mode].first), [this] { repaint(); }),
      drag (tapViewModes[(size_t) mode].second.has_value())
{
    const auto bind = [&] (std::optional<BoundParameter>& parameter, std::optional<TapViewMode::Parameter> index)
    {
        // A mode without this parameter leaves it empty, which is what the has_value() checks
        // below test.
        if (index.has_value())
            parameter.emplace (p, p.getIndex (tap, *index), [this] { repaint(); });
    };

    bind (second, tapViewModes[(size_t) mode].second);
    bind (enable, tapViewModes[(size_t) mode].enable);
    setRepaintsOnMouseActivity (true);
}

//==============================================================================
juce::Rectangle<float> TapSlider::getTrack() const
{
    const auto width = isMouseOverOrDragging() ? 6 : 4;
    // Two pixels stay free above and below: a height of 104 gives a track from 2 to 102.
    return getLocalBounds().withSizeKeepingCentre (width, getHeight() - 4).toFloat();
}

bool TapSlider::hitTest (int x, int)
{
    constexpr auto reach = 4;
    // Only 9 pixels around the middle react, at any height; with a width of 20, these are x = 6 to
    // 14.
    return std::abs (x - getWidth() / 2) <= reach;
}

float TapSlider::getY (float proportion) const
{
    // Proportion 0 is at the bottom. On a track from 2 to 102, 0.25 is at y = 77.
    return getTrack().getBottom() - proportion * getTrack().getHeight();
}

void TapSlider::paint (juce::Graphics& g)
{
    const auto track = getTrack();
    const auto draw = [&] (juce::Rectangle<float> bar) { g.fillRoundedRectangle (bar, 2.0f); };

    g.setColour (findColour (PluginLookAndFeel::sectionFillColourId));
    draw (track);

    const auto isOn = ! enable.has_value() || enable->get() > 0.0f;
    g.setColour (getTapViewColour (*this, mode).withMultipliedAlpha (isOn ? 1.0f : 0.5f));

    const auto value = getY (first.getNormalised());
    // The bar runs from the value to the other end of the range, to the centre, or to the bottom.
    const auto origin = second.has_value()                            ? getY (second->getNormalised())
                        : tapViewModes[(size_t) mode].growsFromCentre ? track.getCentreY()
                                                                      : track.getBottom();

    // The value can be on either side of the origin, so the two are sorted. The extra pixel at
    // each end keeps a bar without length visible.
    draw (track.withTop (std::min (value, origin)).withBottom (std::max (value, origin)).expanded (0.0f, 1.0f));
}

//==============================================================================
void TapSlider::mouseDown (const juce::MouseEvent& event)
{
    const auto getDistance = [&] (const BoundParameter& end)
    {
        return std::abs (getY (end.getNormalised()) - event.position.y);
    };

    draggedEnd = &first;

    if (second.has_value())
    {
        // Ends in one place part towards the hand.
        const auto difference = getDistance (first) - getDistance (*second);
        const auto isAbove = event.position.y < getY (second->getNormalised());

        // With both ends at y = 77, a press at 70 takes the second, which can go up, and a press
        // at 80 the first, which can go down. The wrong one would be held by the other.
        if (difference > 0.0f || (difference == 0.0f && isAbove))
            draggedEnd = &*second;
    }

    keptLength.reset();

    // Shift moves the whole range, so its length is stored before anything changes.
    if (second.has_value() && event.mods.isShiftDown())
        keptLength = second->getNormalised() - first.getNormalised();

    // A fine drag starts from the value, not from the mouse.
    drag.start (event);
    startY = drag.getSpeed (event.mods) < 1.0f ? getY (draggedEnd->getNormalised()) : event.position.y;

    bubble = std::make_unique<ValueBubble> (*this);
    // A press without movement has to set the value, too.
    mouseDrag (event);
}

void TapSlider::mouseDrag (const juce::MouseEvent& event)
{
    if (draggedEnd == nullptr)
        return;

    const auto endY = startY + drag.getOffset (event).y;
    // This is getY() backwards. Beyond the track it gives values below 0 or above 1.
    const auto proportion = (getTrack().getBottom() - endY) / getTrack().getHeight();

    // moveRange() wants the lower end: with a length of 0.3, the second end dragged to 0.8 means
    // 0.5.
    if (keptLength.has_value())
        moveRange (draggedEnd == &first ? proportion : proportion - *keptLength);
    else
        moveEnd (*draggedEnd, proportion);

    const auto hand = juce::jlimit (0, getHeight(), juce::roundToInt (event.position.y));
    bubble->show (getText(), getLocalBounds().withY (hand).withHeight (1), ValueBubble::Side::right);
}

void TapSlider::mouseUp (const juce::MouseEvent&)
{
    // Moving a range opens a gesture on both ends, so both are ended.
    for (auto* end : getEnds())
        end->endGesture();

    draggedEnd = nullptr;
    bubble.reset();
}

void TapSlider::mouseDoubleClick (const juce::MouseEvent&)
{
    // The default is normalised, but the setter wants a real value. moveEnd() would limit each end
    // by the old place of the other.
    for (auto* end : getEnds())
        end->setValueWithGesture (end->range.convertFrom0to1 (end->parameter->getDefaultValue()));
}

void TapSlider::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    constexpr auto proportionPerTurn = 0.15f;

    // For a range it would be unclear which end to turn, and during a drag the end of the gesture
    // below would cut the drag's own short.
    if (second.has_value() || draggedEnd != nullptr)
        return;

    const auto turn = wheel.deltaY * drag.getSpeed (event.mods) * (wheel.isReversed ? -1.0f : 1.0f);
    moveEnd (first, first.getNormalised() + turn * proportionPerTurn);
    first.endGesture();
}

void TapSlider::moveEnd (BoundParameter& end, float proportion)
{
    // An end stops at the other one: with the second at 0.6, the first dragged to 0.8 stays at
    // 0.6.
    if (second.has_value())
        proportion = &end == &first ? std::min (proportion, second->getNormalised())
                                    : std::max (proportion, first.getNormalised());

    end.setNormalisedWithinGesture (proportion);
    tellUserChange();
}

void TapSlider::moveRange (float lowerEnd)
{
    // With a length of 0.3 the lower end stays between 0 and 0.7, so the range stops at the border
    // without shrinking. keptLength must be set here.
    lowerEnd = juce::jlimit (0.0f, 1.0f - *keptLength, lowerEnd);
    first.setNormalisedWithinGesture (lowerEnd);
    second->setNormalisedWithinGesture (lowerEnd + *keptLength);
    tellUserChange();
}

void TapSlider::tellUserChange()
{
    repaint();

    if (onUserChange != nullptr)
        onUserChange();
}

std::vector<BoundParameter*> TapSlider::getEnds()
{
    // The pointers lead to members, so they are good only as long as the slider lives.
    if (second.has_value())
        return { &first, &*second };

    return { &first };
}

juce::String TapSlider::getText() const
{
    const auto text = first.parameter->getCurrentValueAsText();
    return second.has_value() ? text + " - " + second->parameter->getCurrentValueAsText() : text;
}

} // namespace corvane
