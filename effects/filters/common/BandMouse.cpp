/*
 * Follows the mouse over the graph and writes to the parameters of the band it finds there.
 * mouseDown picks a handle, or adds a band on the total curve, and fills drag; mouseDrag changes
 * frequency and gain, or Q if a modifier key was down at the press; mouseUp ends the gestures. The
 * wheel changes Q in a gesture of its own, which a timer ends. After writing, graph.update() is
 * called before the graph's bands are read again.
 */
#include "BandMouse.h"

#include "MultipleFilterEditor.h"
#include "effects/framework/dsp/BiquadFilter.h"

namespace corvane
{

namespace
{

constexpr float qAtLeast = 0.1f; ///< of its range: below that, Q hardly changes
constexpr auto wheelGestureMs = 100;

/** Only a value that differs is news for the host. */
void move (BoundParameter& parameter, float value)
{
    // Snapped first, so that a movement within one step of the range doesn't count as a change.
    if (parameter.range.snapToLegalValue (value) != parameter.get())
        parameter.setWithinGesture (value);
}

} // namespace

BandMouse::Band::Band (CorvaneAudioProcessor& p, const BandParameterMap& map)
    : state (p, map.state, [] {}), shape (p, map.shape, [] {}), frequency (p, map.frequency, [] {}), q (p, map.q, [] {}),
      gain (p, map.gain, [] {})
{
}

void BandMouse::Band::changeQ (float proportion)
{
    // A Q at 0.02 of its range counts as 0.1, so a step of 0.05 takes it to 0.15 at once.
    q.setNormalisedWithinGesture (juce::jmax (qAtLeast, q.getNormalised()) + proportion);
}

void BandMouse::Band::endGestures()
{
    for (auto* parameter : { &state, &shape, &frequency, &q, &gain })
        parameter->endGesture();
}

BandMouse::BandMouse (MultipleFilterEditor& g, CorvaneAudioProcessor& processor)
    : graph (g)
{
    for (int i = 0; i < graph.getNumBands(); ++i)
        bands.push_back (std::make_unique<Band> (processor, graph.getBandParameterMap (i)));

    // False leaves out the events of the graph's children.
    graph.addMouseListener (this, false);
}

BandMouse::~BandMouse()
{
    graph.removeMouseListener (this);
}

//==============================================================================
void BandMouse::hover (juce::Point<float> position)
{
    // A dragged band stays the hovered one, even when the mouse runs ahead of its handle.
    const auto band = isDragging() ? drag->band : graph.findBand (position);
    const auto place = band < 0 ? graph.findOnTotalCurve (position) : std::nullopt;

    if (band != hoveredBand || place != newPlace)
        graph.repaint();

    hoveredBand = band;
    newPlace = place;
    graph.showMouse();
}

void BandMouse::mouseExit (const juce::MouseEvent&)
{
    // The mouse may still be above a curve, but on something that lies in front.
    constexpr juce::Point<float> nowhere { -1000.0f, -1000.0f };
    hover (nowhere);
}

void BandMouse::mouseMove (const juce::MouseEvent& event)
{
    hover (event.position);
}

void BandMouse::mouseDown (const juce::MouseEvent& event)
{
    auto band = graph.findBand (event.position);

    if (event.mods.isPopupMenu())
    {
        if (band >= 0 && graph.onBandMenu != nullptr)
            graph.onBandMenu (band);

        return;
    }

    // The toolkit counts on: a click and, after a moment, a double click make three
    isSecondClick = event.getNumberOfClicks() > 1 && ! isSecondClick;

    // The second press of a pair keeps the flag of the first, so a double click on the empty curve
    // adds a band without also counting as a double click on it.
    if (! isSecondClick)
        isBandNew = false;

    if (band < 0)
    {
        const auto place = graph.findOnTotalCurve (event.position);
        band = place.has_value() ? addBand (*place) : -1;
        isBandNew = band >= 0;
    }

    if (band < 0)
        return;

    // Otherwise the timer could end this band's gestures in the middle of the drag.
    endWheelGesture();
    graph.update(); // The press may have ended the typing of a number.
    const auto& design = graph.getBand (band);
    drag = { band, event.mods.isAnyModifierKeyDown(), event.position, (float) design.frequency, design.gain };
    hover (event.position);

    if (graph.onBandPressed != nullptr)
        graph.onBandPressed (band);
}

// Reuses the first band that is removed and returns its index, or -1 if none is free. The gestures
// stay open: mouseDown makes the new band the dragged one, and mouseUp ends them.
int BandMouse::addBand (juce::Point<float> place)
{
    for (int i = 0; i < graph.getNumBands(); ++i)
    {
        if (graph.getBand (i).state != BandParameters::removed)
            continue;

        constexpr auto scale = ResponseCurves::scale;
        auto& band = *bands[(size_t) i];
        band.shape.setWithinGesture (BiquadFilter::peakNotch);
        band.frequency.setWithinGesture (scale.getFrequency (place.x / (float) graph.getWidth()));
        band.gain.setWithinGesture (scale.maxDb - place.y / (float) graph.getHeight() * (scale.maxDb - scale.minDb));
        band.q.setWithinGesture (1.0f);
        // Comes last, so that the band turns on with its new settings in place.
        band.state.setWithinGesture (BandParameters::on);
        graph.update();
        return i;
    }

    return -1;
}

void BandMouse::mouseDrag (const juce::MouseEvent& event)
{
    // A hand that shakes in a double click doesn't move the band.
    if (! isDragging() || (event.getNumberOfClicks() > 1 && ! event.mouseWasDraggedSinceMouseDown()))
        return;

    auto& band = *bands[(size_t) drag->band];
    const auto way = event.position - drag->position;

    if (drag->changesQ)
    {
        // Each event adds only the way since the last one: 20 pixels up in a graph 400 high add
        // 0.05 of the range.
        band.changeQ (-way.y / (float) graph.getHeight());
        drag->position = event.position;
    }
    else
    {
        constexpr auto scale = ResponseCurves::scale;
        const auto decibels = -way.y / (float) graph.getHeight() * (scale.maxDb - scale.minDb);
        // Equal ways multiply by equal factors. From 20 Hz to 20 kHz, half the width is a factor
        // of about 31.6.
        move (band.frequency, drag->frequency * std::pow (scale.maxFrequency / scale.minFrequency, way.x / (float) graph.getWidth()));
        // Makes up for a handle that moves less than the gain: with a rise of 0.5, a way of 3 dB
        // changes the gain by 6 dB.
        move (band.gain, drag->gain + decibels / graph.getHandleRise (graph.getBand (drag->band)));
    }

    graph.update();
}

void BandMouse::mouseUp (const juce::MouseEvent& event)
{
    if (! isDragging())
        return;

    const auto band = drag->band;
    bands[(size_t) band]->endGestures();
    // Must come before hover, which would otherwise still report the dragged band and not what is
    // under the mouse now.
    drag.reset();
    hover (event.position);

    if (isSecondClick && event.mouseWasClicked() && ! isBandNew)
        graph.bandDoubleClicked (band);
}

void BandMouse::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    constexpr auto speed = 0.15f;
    const auto band = graph.findBand (event.position);

    if (band < 0 || isDragging())
        return;

    if (band != wheelBand)
        endWheelGesture();

    wheelBand = band;
    // Each turn of the wheel starts the wait again, so a run of turns is one gesture for the host.
    startTimer (wheelGestureMs);
    bands[(size_t) band]->changeQ (wheel.deltaY * (wheel.isReversed ? -speed : speed));
    graph.update();
}

void BandMouse::endWheelGesture()
{
    stopTimer();

    // The index is reset as it is read, so a second call finds nothing to end.
    if (wheelBand >= 0)
        bands[(size_t) std::exchange (wheelBand, -1)]->endGestures();
}

} // namespace corvane
