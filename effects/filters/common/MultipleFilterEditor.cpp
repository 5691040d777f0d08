#include "MultipleFilterEditor.h"

#include "BandMark.h"
#include "effects/editor/DrawingColumns.h"
#include "effects/editor/FrequencyGainGrid.h"
#include "effects/editor/PluginLookAndFeel.h"
#include "effects/framework/dsp/BiquadFilter.h"

namespace corvane
{

namespace
{

constexpr float markRadius = 8.0f, markerRadius = 6.0f;
constexpr float qAtLeast = 0.1f; ///< of its range: below that, Q hardly changes
constexpr auto wheelGestureMs = 100u;

bool standsAtZeroDb (int shape)
{
    return shape == BiquadFilter::lowPass || shape == BiquadFilter::highPass || shape == BiquadFilter::bandStop;
}

/** Only a value that differs is news for the host. */
void move (BoundParameter& parameter, float value)
{
    if (parameter.range.snapToLegalValue (value) != parameter.get())
        parameter.setWithinGesture (value);
}

} // namespace

MultipleFilterEditor::Band::Band (MultipleFilterEditor& editor, CorvaneAudioProcessor& p, const BandParameterMap& map)
    : state (p, map.state, [] {}), shape (p, map.shape, [] {}), frequency (p, map.frequency, [] {}), q (p, map.q, [] {}),
      gain (p, map.gain, [] {})
{
    emphasis.addComponent (editor, true, false);
}

void MultipleFilterEditor::Band::endGestures()
{
    for (auto* parameter : { &state, &shape, &frequency, &q, &gain })
        parameter->endGesture();
}

MultipleFilterEditor::MultipleFilterEditor (CorvaneAudioProcessor& processor, std::unique_ptr<FilterCollectionBase> bandFilters,
                                            Style styleToUse)
    : filters (std::move (bandFilters)), curves (*filters), style (styleToUse)
{
    for (int i = 0; i < getNumBands(); ++i)
        bands.push_back (std::make_unique<Band> (*this, processor, filters->getBandParameterMap (i)));

    totalEmphasis.addComponent (*this, true, false);
    filters->updateFilters();
    startTimerHz (60);
}

void MultipleFilterEditor::selectBand (int band)
{
    selectedBand = band;
    repaint();
}

void MultipleFilterEditor::setBandState (int band, int state)
{
    bands[(size_t) band]->state.setValueWithGesture ((float) state);
    update();
}

//==============================================================================
void MultipleFilterEditor::timerCallback()
{
    if (wheelBand >= 0 && juce::Time::getMillisecondCounter() - wheelTime >= wheelGestureMs)
        endWheelGesture();

    update();
}

void MultipleFilterEditor::update()
{
    if (! filters->updateFilters())
        return;

    curves.update();
    repaint();

    if (onBandsChanged != nullptr)
        onBandsChanged();
}

void MultipleFilterEditor::resized()
{
    curves.setSize (getWidth(), getHeight());
}

//==============================================================================
juce::Point<float> MultipleFilterEditor::getHandlePosition (int band) const
{
    auto place = curves.getCentre (band);

    if (standsAtZeroDb (getBand (band).shape))
        place.y = curves.getY (1.0) + 5.0f;

    constexpr auto room = markRadius + 2.0f;

    if (place.x < corner.x + room)
        place.y = juce::jmax (place.y, corner.y + room);

    return getLocalBounds().toFloat().reduced (room).getConstrainedPoint (place);
}

void MultipleFilterEditor::paint (juce::Graphics& g)
{
    {
        const juce::Graphics::ScopedSaveState state (g);
        g.reduceClipRegion (getLocalBounds().withTrimmedBottom (FrequencyGainGrid::labelHeight));
        drawInColumns (g, *this, [&] (juce::Rectangle<int> column) { paintCurves (g, column); });
        paintOverlay (g);
    }

    paintHandles (g);
}

void MultipleFilterEditor::paintCurves (juce::Graphics& g, juce::Rectangle<int> column)
{
    for (int i = 0; i < getNumBands(); ++i)
    {
        const auto isOn = getBand (i).state == BandParameters::on;

        if (const auto alpha = bands[(size_t) i]->emphasis.getValue() * (isOn ? 0.3f : 0.2f); alpha > 0.0f)
        {
            g.setColour (getBandColour (i).withAlpha (alpha));
            curves.getBand (i).fillTo (g, column, getBand (i).shape == style.filledShape ? (float) getHeight() : curves.getY (1.0));
        }

        g.setColour (getBandColour (i).withMultipliedAlpha (isOn ? 1.0f : 0.5f));
        curves.getBand (i).drawLine (g, column);
    }

    if (! style.hasTotalCurve)
        return;

    const auto totalColour = findColour (PluginLookAndFeel::textColourId);

    if (const auto alpha = totalEmphasis.getValue() * 0.6f; alpha > 0.0f)
    {
        g.setColour (totalColour.withMultipliedAlpha (alpha));
        curves.getTotal().fillTo (g, column, curves.getY (1.0));
    }

    g.setColour (totalColour);
    curves.getTotal().drawLine (g, column);
}

void MultipleFilterEditor::paintHandles (juce::Graphics& g)
{
    const auto drawCircle = [&] (juce::Point<float> centre, float radius, float thickness)
    {
        g.drawEllipse (juce::Rectangle<float> (radius * 2.0f, radius * 2.0f).withCentre (centre), thickness);
    };

    if (marker.has_value())
    {
        g.setColour (juce::Colours::white);
        g.fillEllipse (juce::Rectangle<float> (markerRadius * 2.0f, markerRadius * 2.0f).withCentre (*marker));
        g.setColour (juce::Colours::black);
        drawCircle (*marker, markerRadius, 1.0f);
    }

    const auto paintHandle = [&] (int band)
    {
        if (getBand (band).state == BandParameters::removed)
            return;

        const auto centre = getHandlePosition (band);
        const juce::Graphics::ScopedSaveState state (g);

        if (! g.reduceClipRegion (juce::Rectangle<float> (markRadius * 2.0f, markRadius * 2.0f).withCentre (centre)
                                      .expanded (3.0f).getSmallestIntegerContainer()))
            return;

        drawBandMark (g, *this, band, getBandColour (band), getBand (band).state == BandParameters::on,
                      juce::Rectangle<float> (markRadius * 2.0f, markRadius * 2.0f).withCentre (centre));

        g.setColour (band == hoveredBand ? findColour (PluginLookAndFeel::textColourId).withAlpha (1.0f)
                                         : findColour (PluginLookAndFeel::backgroundTopColourId));
        drawCircle (centre, markRadius + 1.0f, 2.0f);
    };

    for (int i = 0; i < getNumBands(); ++i)
        if (i != selectedBand)
            paintHandle (i);

    if (selectedBand >= 0)
        paintHandle (selectedBand);
}

//==============================================================================
bool MultipleFilterEditor::hitTest (int x, int y)
{
    const auto position = juce::Point<int> (x, y).toFloat();
    return findBand (position) >= 0 || findOnTotalCurve (position).has_value();
}

int MultipleFilterEditor::findBand (juce::Point<float> position) const
{
    auto found = -1;
    auto nearest = markRadius + 2.0f;

    for (int i = 0; i < getNumBands(); ++i)
    {
        if (getBand (i).state == BandParameters::removed)
            continue;

        // Where handles lie on top of each other, the one in front is meant.
        const auto distance = position.getDistanceFrom (getHandlePosition (i)) - (i == selectedBand ? 1.0f : 0.0f);

        if (distance <= nearest)
        {
            found = i;
            nearest = distance;
        }
    }

    return found;
}

std::optional<juce::Point<float>> MultipleFilterEditor::findOnTotalCurve (juce::Point<float> position) const
{
    const auto nearest = curves.getTotal().findNearest (position);
    const auto isNear = style.hasTotalCurve && nearest.getDistanceFrom (position) < 2.0f * markerRadius;
    return isNear ? std::optional (nearest) : std::nullopt;
}

void MultipleFilterEditor::hover (juce::Point<float> position)
{
    const auto band = drag.has_value() ? drag->band : findBand (position);
    const auto place = band < 0 ? findOnTotalCurve (position) : std::nullopt;

    if (band != hoveredBand || place != marker)
        repaint();

    hoveredBand = band;
    marker = place;

    for (int i = 0; i < getNumBands(); ++i)
        bands[(size_t) i]->emphasis.changeState (i != band ? 0 : drag.has_value() ? 2 : 1);

    totalEmphasis.changeState (marker.has_value() ? 1 : 0);
}

void MultipleFilterEditor::mouseExit (const juce::MouseEvent&)
{
    // The mouse may still be above a curve, but on something that lies in front.
    constexpr juce::Point<float> nowhere { -1000.0f, -1000.0f };
    hover (nowhere);
}

void MultipleFilterEditor::mouseMove (const juce::MouseEvent& event)
{
    hover (event.position);
}

void MultipleFilterEditor::mouseDown (const juce::MouseEvent& event)
{
    auto band = findBand (event.position);

    if (event.mods.isPopupMenu())
    {
        if (band >= 0 && onBandMenu != nullptr)
            onBandMenu (band);

        return;
    }

    // The toolkit counts on: a click and, after a moment, a double click make three
    isSecondClick = event.getNumberOfClicks() > 1 && ! isSecondClick;

    if (! isSecondClick)
        isBandNew = false;

    if (band < 0)
    {
        const auto place = findOnTotalCurve (event.position);
        band = place.has_value() ? addBand (*place) : -1;
        isBandNew = band >= 0;
    }

    if (band < 0)
        return;

    endWheelGesture();
    const auto& design = getBand (band);
    drag = { band, event.mods.isAnyModifierKeyDown(), event.position, (float) design.frequency, design.gain };
    hover (event.position);

    if (onBandPressed != nullptr)
        onBandPressed (band);
}

int MultipleFilterEditor::addBand (juce::Point<float> place)
{
    for (int i = 0; i < getNumBands(); ++i)
    {
        if (getBand (i).state != BandParameters::removed)
            continue;

        constexpr auto scale = ResponseCurves::scale;
        auto& band = *bands[(size_t) i];
        band.shape.setWithinGesture (BiquadFilter::peakNotch);
        band.frequency.setWithinGesture (scale.getFrequency (place.x / (float) getWidth()));
        band.gain.setWithinGesture (scale.maxDb - place.y / (float) getHeight() * (scale.maxDb - scale.minDb));
        band.q.setWithinGesture (1.0f);
        band.state.setWithinGesture (BandParameters::on);
        update();
        return i;
    }

    return -1;
}

void MultipleFilterEditor::mouseDrag (const juce::MouseEvent& event)
{
    // A hand that shakes in a double click doesn't move the band.
    if (! drag.has_value() || (event.getNumberOfClicks() > 1 && ! event.mouseWasDraggedSinceMouseDown()))
        return;

    auto& band = *bands[(size_t) drag->band];
    const auto way = event.position - drag->position;

    if (drag->changesQ)
    {
        changeQ (band, -way.y / (float) getHeight());
        drag->position = event.position;
    }
    else
    {
        constexpr auto scale = ResponseCurves::scale;
        const auto decibels = -way.y / (float) getHeight() * (scale.maxDb - scale.minDb);
        move (band.frequency, drag->frequency * std::pow (scale.maxFrequency / scale.minFrequency, way.x / (float) getWidth()));
        move (band.gain, drag->gain + decibels / getHandleRise (getBand (drag->band)));
    }

    update();
}

void MultipleFilterEditor::mouseUp (const juce::MouseEvent& event)
{
    if (! drag.has_value())
        return;

    const auto band = drag->band;
    bands[(size_t) band]->endGestures();
    drag.reset();
    hover (event.position);

    if (isSecondClick && event.mouseWasClicked() && ! isBandNew)
        bandDoubleClicked (band);
}

void MultipleFilterEditor::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    constexpr auto speed = 0.15f;
    const auto band = findBand (event.position);

    if (band < 0 || drag.has_value())
        return;

    if (band != wheelBand)
        endWheelGesture();

    wheelBand = band;
    wheelTime = juce::Time::getMillisecondCounter();
    changeQ (*bands[(size_t) band], wheel.deltaY * (wheel.isReversed ? -speed : speed));
    update();
}

void MultipleFilterEditor::endWheelGesture()
{
    if (wheelBand >= 0)
        bands[(size_t) std::exchange (wheelBand, -1)]->endGestures();
}

void MultipleFilterEditor::changeQ (Band& band, float proportion)
{
    band.q.setNormalisedWithinGesture (juce::jmax (qAtLeast, band.q.getNormalised()) + proportion);
}

} // namespace corvane
