/*
 * Works out and draws the frequency response of one filter or a row of equaliser bands.
 * FilterComponent::makeLevels goes through the stages, hands each one's values to its filter with
 * updateBand, then samples getLevel across the width, so getLevel answers from the state that
 * updateBand left behind. Frequencies are fractions of one fixed sample rate and levels are
 * logarithms. The equaliser also keeps a path for each band, made along with the common curve,
 * painted behind it and searched for the band under the mouse.
 */
#include "FilterDisplays.h"

#include "instrument/dsp/ControlValues.h"

namespace fennik
{

namespace
{

constexpr float sampleRate = 44100.0f;

// Position 0 is the left edge and 1 the right. The result is a fraction of the sample rate, as the
// filters' response functions take it.
float getFrequency (float position) { return toCutoff (position, 1.0f / sampleRate); }

/** -200 dB where nothing is left. */
float toLevel (float factor) { return std::log10 (std::max (factor, 1.0e-10f)); }

} // namespace

FilterComponent::FilterComponent (const WidgetHost& widgetHost, std::size_t numBands) : StageDisplayComponent (widgetHost, numBands, {})
{
    // The lower edge lies at -20 dB.
    style.lowest = -1.0f;
}

// Adding logarithms multiplies the responses, as for filters in a row: bands of 0.3 and -0.1 give
// 0.2, or 4 dB.
void FilterComponent::makeLevels (std::vector<float>& levels)
{
    const auto area = getCurveArea();
    std::fill (levels.begin(), levels.end(), 0.0f);

    for (std::size_t band = 0; band < stages.size(); ++band)
    {
        const float position = stages[band].values[horizontal].value, cutoff = getFrequency (position);
        // Has to come before getLevel, which reads the filter that is set here.
        updateBand (band, cutoff);

        for (std::size_t i = 0; i < levels.size(); ++i)
            levels[i] += getLevel (band, getFrequency ((float) i / (float) levels.size()));

        const float x = area.getX() + area.getWidth() * position;
        // The handle sits on the band's own curve, not on the sum, and stays at the edge where
        // that curve leaves the area.
        stages[band].handle.centre = { x, juce::jlimit (area.getY(), area.getBottom(), getY (getLevel (band, cutoff))) };
        // A slope of 0 puts this handle on the lower edge, 1 on the upper.
        stages[band].slopeHandle.centre = { x, area.getBottom() - area.getHeight() * stages[band].values[slope].value };
    }

    // Limits the finished sum only. Limited one by one, a high boost and a deep cut would no
    // longer cancel out.
    std::transform (levels.begin(), levels.end(), levels.begin(), [this] (float level) { return limitLevel (level); });
}

/** A line for each digit of a frequency, and for each 6 dB. */
void FilterComponent::paintGuides (juce::Graphics& g)
{
    const auto area = getCurveArea();
    const float lowest = getFrequency (0.0f), highest = getFrequency (1.0f), step = std::log10 (2.0f);
    const auto line = findStateColour (guideColourId);

    for (float decade = 10.0f; decade < highest * sampleRate; decade *= 10.0f)
    {
        for (int digit = 1; digit < 10; ++digit)
        {
            // Turns a frequency back into a position, on the assumption that equal steps in
            // position multiply the frequency by equal factors. Digits beyond either end give
            // positions outside 0 to 1 and are left out below.
            const float position = std::log (decade * (float) digit / sampleRate / lowest) / std::log (highest / lowest);
            g.setColour (digit == 1 ? line : line.withMultipliedAlpha (0.4f));

            if (position > 0.0f && position < 1.0f)
                g.fillRect (area.getX() + area.getWidth() * position, area.getY(), 1.0f, area.getHeight());
        }
    }

    // Counts in steps of 6 dB from 0 dB, so that one line always falls on it. With a lowest level
    // of -1 and a step of 0.301, the first i is -3, at about -18 dB.
    for (int i = (int) std::ceil (style.lowest / step); (float) i * step < style.highest; ++i)
    {
        g.setColour (i == 0 ? line : line.withMultipliedAlpha (0.4f));
        g.fillRect (area.getX(), getY ((float) i * step), area.getWidth(), 1.0f);
    }
}

//==============================================================================
FennikFilterComponent::FennikFilterComponent (const WidgetHost& widgetHost) : FilterComponent (widgetHost, 1)
{
    // Ends up at -2, which is 20 dB below the lower edge. It depends on the lowest level that the
    // base constructor has set.
    style.base = limitLevel (-10.0f); // out of sight, so that no line runs along the lower edge
    showsHandles = false;
}

// Sets every filter, whichever is chosen. Only type decides in getLevel which of them is drawn.
void FennikFilterComponent::updateBand (std::size_t band, float cutoff)
{
    const auto& values = stages[band].values;
    type = (FilterType) juce::roundToInt (values[kind].value * (float) ((int) FilterType::count - 1));
    // Types four apart share a mode: 2 and 6 both give 0. This ties the code to the order of
    // FilterType, so a type inserted there shifts the modes.
    mode = ((int) type + 2) % 4;

    onePole.setParameter (OnePole::mode, type == FilterType::highPass6 ? 1.0f : 0.0f);
    onePole.setParameter (OnePole::cutoff, cutoff);
    comb.setParameter (CombFilter::tuning, cutoff);
    comb.setParameter (CombFilter::feedback, values[slope].value);
    decimator.setParameterFrom0to1 (Decimator::step, cutoff);

    // The list names the base class because the two filters differ in type.
    for (auto* filter : std::initializer_list<StateVariableFilterOversample*> { &filter12, &filter24 })
    {
        filter->setParameter (StateVariableFilterOversample::cutoff, cutoff);
        filter->setParameter (StateVariableFilterOversample::resonance, values[slope].value);
        filter->setParameter (StateVariableFilterOversample::mode, (float) mode);
    }
}

/** The modes of the resonant filters differ in loudness. What they let through is drawn at 0 dB in all of them. */
float FennikFilterComponent::getLevel (std::size_t, float frequency)
{
    switch (type)
    {
        case FilterType::lowPass6:
        case FilterType::highPass6: return toLevel (std::abs (onePole.getResponse (frequency)));
        case FilterType::comb:      return toLevel (std::abs (comb.getResponse (frequency)));
        case FilterType::decimator: return toLevel (decimator.getGain (frequency));

        case FilterType::lowPass12:
        case FilterType::bandPass12:
        case FilterType::highPass12:
        case FilterType::notch12:
        case FilterType::lowPass24:
        case FilterType::bandPass24:
        case FilterType::highPass24:
        case FilterType::notch24:
        case FilterType::count:     break;
    }

    // The 24 dB filter takes the factor twice: a mode with a gain of 2 is scaled by 0.5 for 12 dB
    // and by 0.25 for 24 dB.
    const auto factor = 1.0f / StateVariableFilterOversample::gainsOfModes[mode];
    return type < FilterType::lowPass24 ? toLevel (factor * std::abs (filter12.getResponse (frequency))) : toLevel (factor * factor * std::abs (filter24.getResponse (frequency)));
}

//==============================================================================
FennikEqualizerComponent::FennikEqualizerComponent (const WidgetHost& widgetHost, std::size_t numBands)
    : FilterComponent (widgetHost, numBands), bands (numBands)
{
    // The filters need the same rate that getFrequency divides by, or their curves would be
    // shifted against the guides.
    for (auto& band : bands)
        band.filter.prepare (1, sampleRate);
}

void FennikEqualizerComponent::setBandColours (std::size_t band, const Handle::Colours& colours)
{
    bands[band].colours = colours;
    repaint();
}

// Replaces the colours of all bands, so setBandColours has to be called after this to last.
void FennikEqualizerComponent::setTint (juce::Colour tint)
{
    FilterComponent::setTint (tint);

    for (auto& band : bands)
        band.colours = { tint.withMultipliedAlpha (0.3f), tint.withMultipliedAlpha (0.1f), tint.withMultipliedAlpha (0.1f) };
}

void FennikEqualizerComponent::updateBand (std::size_t band, float cutoff)
{
    auto& filter = bands[band].filter;
    const auto& values = stages[band].values;
    const auto choice = 2.0f * values[kind].value;
    // The first and last band choose from their own tables, those between are always peaks. A
    // single band counts as the first.
    const auto type = band == 0 ? choose (eqLowTypes, choice) : band + 1 == bands.size() ? choose (eqHighTypes, choice) : BiQuadFilter::Type::peak;

    filter.setParameter (BiQuadFilter::type, (float) type);
    filter.setParameterFrom0to1 (BiQuadFilter::cutoff, cutoff);
    // Maps 0 to 1 onto -1 to 1, so a value in the middle gives 0.
    filter.setParameterFrom0to1 (BiQuadFilter::gain, 2.0f * values[vertical].value - 1.0f);
    filter.setParameterFrom0to1 (BiQuadFilter::resonance, values[slope].value);
}

float FennikEqualizerComponent::getLevel (std::size_t band, float frequency)
{
    return toLevel (std::abs (bands[band].filter.getResponse (frequency)));
}

void FennikEqualizerComponent::makeLevels (std::vector<float>& levels)
{
    // Comes first because it updates the filters that the curves below are read from.
    FilterComponent::makeLevels (levels);

    const auto area = getCurveArea();

    for (std::size_t band = 0; band < bands.size(); ++band)
    {
        auto& curve = bands[band].curve;
        curve.clear();
        // Starting and ending at the base level closes the shape, so that it can be filled as well
        // as stroked.
        curve.startNewSubPath (area.getX(), getY (style.base));

        for (float x = 0.0f; x <= area.getWidth(); x += 1.0f)
            curve.lineTo (area.getX() + x, getY (limitLevel (getLevel (band, getFrequency (x / area.getWidth())))));

        curve.lineTo (area.getRight(), getY (style.base));
    }
}

/** The one whose own curve lies closest behind the point, seen from the middle. */
int FennikEqualizerComponent::findSegment (juce::Point<float> point)
{
    const auto area = getCurveArea();
    // Undoes getY: the upper edge gives the highest level, the lower edge the lowest.
    const float level = style.highest - (style.highest - style.lowest) * (point.y - area.getY()) / area.getHeight();
    const float frequency = getFrequency ((point.x - area.getX()) / area.getWidth());
    int found = -1;
    float closest = std::numeric_limits<float>::max();

    for (std::size_t band = 0; band < bands.size(); ++band)
    {
        const float own = getLevel (band, frequency), size = std::abs (own);

        // The curve must lie on the point's side of 0 dB and reach at least as far out. For a
        // point at 0.2, bands of 0.5, 0.3 and -0.4 yield the one at 0.3. Of equal bands the first
        // wins, and without a match the result is -1.
        if (own * level > 0.0f && size >= std::abs (level) && size < closest)
        {
            found = (int) band;
            closest = size;
        }
    }

    return found;
}

void FennikEqualizerComponent::paintGuides (juce::Graphics& g)
{
    FilterComponent::paintGuides (g);

    // A disabled equaliser keeps its guide lines but shows no single bands.
    if (! isEnabled())
        return;

    for (auto& band : bands)
    {
        fillPath (g, band.curve, band.colours.start, band.colours.end);
        g.setColour (band.colours.line);
        g.strokePath (band.curve, juce::PathStrokeType (1.0f));
    }
}

} // namespace fennik
