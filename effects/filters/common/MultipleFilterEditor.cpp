/*
 * Draws the bands' curves and handles and finds what lies under the mouse. A timer calls update()
 * 60 times a second, which goes on to the curves, the repaint and onBandsChanged only if some band
 * was designed again. Painting runs from back to front: curves in columns, the overlay, then the
 * handles. The mouse object holds what the pointer is at; showMouse() passes that on to the timers
 * whose values set how strongly areas are filled.
 */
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

bool standsAtZeroDb (int shape)
{
    return shape == BiquadFilter::lowPass || shape == BiquadFilter::highPass || shape == BiquadFilter::bandStop;
}

} // namespace

// The filters must be declared before the curves and the emphasis, because both are built from
// them. The argument is empty after the move, so the rest uses the member.
MultipleFilterEditor::MultipleFilterEditor (CorvaneAudioProcessor& p, std::unique_ptr<FilterCollectionBase> bandFilters,
                                            Style styleToUse)
    : filters (std::move (bandFilters)), curves (*filters), style (styleToUse), processor (p), mouse (*this, p),
      emphasis ((size_t) getNumBands())
{
    for (auto& timer : emphasis)
        timer.addComponent (*this, true, false);

    totalEmphasis.addComponent (*this, true, false);
    // Gives getBand() real parameters from the start. The curves need no call here, since
    // resized() makes them compute everything for the new size.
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
    ParameterRef (processor.parameters, processor.getParameterIDForIndex (getBandParameterMap (band).state)).setValueWithGesture ((float) state);
    // Spares the wait for the next timer tick.
    update();
}

//==============================================================================
void MultipleFilterEditor::update()
{
    // The designs come first, as the curves are computed from them. The callback comes last, so
    // that whoever it calls finds both up to date.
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

    // A gain of 1 is 0 dB. As y grows downwards, these handles stand 5 pixels below that line,
    // whatever the curve does at the band's frequency.
    if (standsAtZeroDb (getBand (band).shape))
        place.y = curves.getY (1.0) + 5.0f;

    constexpr auto room = markRadius + 2.0f;

    // With a corner of 100 by 40, room is 10, so a handle at (60, 20) is left of 110 and moves
    // down to (60, 50). One at x = 120 keeps its height.
    if (place.x < corner.x + room)
        place.y = juce::jmax (place.y, corner.y + room);

    // Also brings back handles whose point on the curve lies above or below the graph, so that
    // they can still be grabbed.
    return getLocalBounds().toFloat().reduced (room).getConstrainedPoint (place);
}

void MultipleFilterEditor::paint (juce::Graphics& g)
{
    {
        const juce::Graphics::ScopedSaveState state (g);
        // Keeps curves and overlay off the frequency labels. The clip ends with this block, so
        // handles may reach over the labels.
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
        // Removed bands need no test here: their curves have no points.
        const auto isOn = getBand (i).state == BandParameters::on;

        if (const auto alpha = emphasis[(size_t) i].getValue() * (isOn ? 0.3f : 0.2f); alpha > 0.0f)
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

    // The total comes after all bands and so covers them where they cross.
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

    if (const auto& place = mouse.getNewPlace(); place.has_value())
    {
        g.setColour (juce::Colours::white);
        g.fillEllipse (juce::Rectangle<float> (markerRadius * 2.0f, markerRadius * 2.0f).withCentre (*place));
        g.setColour (juce::Colours::black);
        drawCircle (*place, markerRadius, 1.0f);
    }

    const auto paintHandle = [&] (int band)
    {
        if (getBand (band).state == BandParameters::removed)
            return;

        const auto centre = getHandlePosition (band);
        const juce::Graphics::ScopedSaveState state (g);

        // Skips handles outside the area being repainted. The ring reaches 10 pixels from the
        // centre, a radius of 9 plus half its thickness of 2; the clip reaches at least 11 and
        // cuts nothing off.
        if (! g.reduceClipRegion (juce::Rectangle<float> (markRadius * 2.0f, markRadius * 2.0f).withCentre (centre)
                                      .expanded (3.0f).getSmallestIntegerContainer()))
            return;

        drawBandMark (g, *this, band, getBandColour (band), getBand (band).state == BandParameters::on,
                      juce::Rectangle<float> (markRadius * 2.0f, markRadius * 2.0f).withCentre (centre));

        g.setColour (band == mouse.getBand() ? findColour (PluginLookAndFeel::textColourId).withAlpha (1.0f)
                                         : findColour (PluginLookAndFeel::backgroundTopColourId));
        drawCircle (centre, markRadius + 1.0f, 2.0f);
    };

    // The selected handle is painted last and so lies in front, which findBand() takes into
    // account.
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
    // As far as the ring around the mark reaches, 10 pixels.
    auto nearest = markRadius + 2.0f;

    for (int i = 0; i < getNumBands(); ++i)
    {
        if (getBand (i).state == BandParameters::removed)
            continue;

        // Where handles lie on top of each other, the one in front is meant.
        const auto distance = position.getDistanceFrom (getHandlePosition (i)) - (i == selectedBand ? 1.0f : 0.0f);

        // Of equally near handles the later one wins, because it is painted over the earlier. The
        // selected one wins with its bonus: at 5 pixels it counts as 4 and beats another at 4.5.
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
    // Within 12 pixels, twice the marker's radius. The result is the point on the curve, not the
    // mouse's own position.
    const auto isNear = style.hasTotalCurve && nearest.getDistanceFrom (position) < 2.0f * markerRadius;
    return isNear ? std::optional (nearest) : std::nullopt;
}

void MultipleFilterEditor::showMouse()
{
    // Every band gets a state, not just the one at the mouse, so that a band the mouse has left
    // goes back to 0. A drag counts as 2, mere hovering as 1.
    for (int i = 0; i < getNumBands(); ++i)
        emphasis[(size_t) i].changeState (i != mouse.getBand() ? 0 : mouse.isDragging() ? 2 : 1);

    totalEmphasis.changeState (mouse.getNewPlace().has_value() ? 1 : 0);
}

} // namespace corvane
