/*
 * Turns the designs of a filter collection into curves in pixels. update() computes a band's gains
 * only if its design differs from the one held here, then multiplies the gains of all bands that
 * are on into the total. The gains are sampled on a grid that depends on the width, so setSize()
 * discards them all. The collection is held by reference and must outlive this object.
 */
#include "ResponseCurves.h"

#include "effects/framework/dsp/Constants.h"
#include <juce_audio_basics/juce_audio_basics.h>

namespace corvane
{

// A width of 100 pixels gives 201 samples, both ends included.
static constexpr int columnsPerPixel = 2;

ResponseCurves::ResponseCurves (const FilterCollectionBase& collection)
    : filters (collection), bands ((size_t) collection.getNumFilters())
{
}

void ResponseCurves::setSize (int newWidth, int newHeight)
{
    width = newWidth;
    height = newHeight;
    // Dropping the held designs makes update() compute the gains again. Gains of the old width
    // would not match the total's length.
    std::fill (bands.begin(), bands.end(), Band());
    update();
}

float ResponseCurves::getY (double gain) const
{
    // The conversion stops at -100 dB, so a gain of 0 still has a finite height.
    return (float) height * scale.getY (juce::Decibels::gainToDecibels ((float) gain));
}

double ResponseCurves::getGain (int band, double frequency) const
{
    // Bands reach no higher, wherever their frequency stands.
    const auto normalised = juce::jmin (Dsp::highestFrequency, frequency / filters.getDesign (band).sampleRate);
    return std::abs (filters.getFilter (band).getResponse (normalised));
}

juce::Point<float> ResponseCurves::getCentre (int band) const
{
    const auto frequency = filters.getDesign (band).frequency;
    return { getX (frequency), getY (getGain (band, frequency)) };
}

void ResponseCurves::update()
{
    // Starting from 1, the total is a flat line at 0 dB if no band is on.
    std::vector<double> totalGains ((size_t) (width * columnsPerPixel + 1), 1.0);
    std::vector<int> active;

    for (int i = 0; i < (int) bands.size(); ++i)
    {
        auto& band = bands[(size_t) i];
        const auto& design = filters.getDesign (i);
        const auto isOn = design.state == BandParameters::on;

        // Stores the new design and compares the old one with it in a single step.
        if (std::exchange (band.design, design) != design)
        {
            band.gains = design.state != BandParameters::removed ? computeGains (i) : std::vector<double>();
            band.curve.setPoints (makeLine (band.gains, { i }), isOn ? 1.5f : 1.0f);
        }

        if (isOn)
        {
            // Filters in series multiply their gains: 2 and 0.5 at the same frequency give 1,
            // which is 0 dB.
            std::transform (totalGains.begin(), totalGains.end(), band.gains.begin(), totalGains.begin(), std::multiplies<>());
            active.push_back (i);
        }
    }

    total.setPoints (makeLine (totalGains, active), 2.0f);
}

std::vector<double> ResponseCurves::computeGains (int band) const
{
    std::vector<double> gains;

    for (int i = 0; i <= width * columnsPerPixel; ++i)
        gains.push_back (getGain (band, scale.getFrequency ((float) i / (float) (width * columnsPerPixel))));

    return gains;
}

std::vector<juce::Point<float>> ResponseCurves::makeLine (const std::vector<double>& gains, const std::vector<int>& sources) const
{
    std::vector<juce::Point<float>> points;

    for (auto gain : gains)
        points.push_back ({ (float) points.size() / (float) columnsPerPixel, getY (gain) });

    // The tip of a narrow band may stand between two columns.
    for (auto tip : sources)
    {
        const auto frequency = filters.getDesign (tip).frequency;
        auto gain = 1.0;

        for (auto band : sources)
            gain *= getGain (band, frequency);

        const juce::Point<float> point { getX (frequency), getY (gain) };
        const auto next = std::lower_bound (points.begin(), points.end(), point, [] (auto& a, auto& b) { return a.x < b.x; });

        // A tip at x = 10.3 goes between the columns at 10 and 10.5. One that falls on an existing
        // point is left out, since a curve's points must not share an x. A removed band has no
        // points, and its tip is dropped too.
        if (next != points.begin() && next != points.end() && next->x > point.x)
            points.insert (next, point);
    }

    return points;
}

} // namespace corvane
