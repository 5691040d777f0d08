/*
 * Shows a part of the stored samples, stretched or squeezed by the zoom. They come in through
 * pushSamples, in blocks or one by one by way of setParameterValue, and mark the curve as old. At
 * the next paint makeLevels copies the part to show from samples into shown and reads it with
 * getSample. As shown outlives the call, the last picture stays while the trigger finds no new
 * one.
 */
#include "OscilloscopeComponent.h"

#include <cmath>

namespace fennik
{

namespace
{

constexpr std::size_t mostSamples = 65536;

} // namespace

OscilloscopeComponent::OscilloscopeComponent() : GraphicDisplayComponent ({ 0.0f, 0.0f, 0.5f, 0.0f, 0.5f, 0.0f, 0.0f })
{
    style.lowest = -1.0f;
}

void OscilloscopeComponent::pushSamples (const float* newSamples, std::size_t number)
{
    if (! isContinuous)
        samples.clear();

    samples.insert (samples.end(), newSamples, newSamples + number);

    // Trimming only beyond twice the limit makes the costly move of the kept samples rare.
    if (samples.size() > 2 * mostSamples)
        samples.erase (samples.begin(), samples.end() - mostSamples);

    updateCurve();
}

void OscilloscopeComponent::setParameterValue (GlobalParameterId id, float value)
{
    // Goes past setValue(), which would drop a sample equal to the one before and so shorten the
    // signal.
    if (id != noParameter && id == getParameter (sample))
        pushSamples (&value, 1);
    else
        GraphicDisplayComponent::setParameterValue (id, value);
}

void OscilloscopeComponent::valueChanged (std::size_t place)
{
    if (place == buffer)
        return;

    style.base = 2.0f * getValue (yCenter) - 1.0f;
    updateCurve();
}

/** Where the newest whole picture begins. */
std::size_t OscilloscopeComponent::findStart (double length, double offset) const
{
    const auto latest = samples.size() - std::min (samples.size(), (std::size_t) std::ceil (length));

    if (getValue (trigger) < 0.5f)
        return latest;

    // Searches backwards for a rise with a full picture around it. Of 1000 samples, with length
    // 200 and offset 50, it begins at 850; a rise at 830 makes the picture start at 780. If there
    // is none, the size is returned to say so.
    for (auto rise = latest + (std::size_t) offset; rise > (std::size_t) offset && rise < samples.size(); --rise)
        if (samples[rise - 1] < 0.0f && samples[rise] >= 0.0f)
            return rise - (std::size_t) offset;

    return samples.size();
}

/** Where several samples share a place, the one farthest from 0 is shown. */
float OscilloscopeComponent::getSample (double position, double step) const
{
    // Position 10 with step 3 covers samples 10 to 12, so short peaks don't vanish. The remainder
    // repeats the samples when the picture is longer than they are; shown must not be empty.
    const auto first = (std::size_t) position, last = std::max (first, (std::size_t) std::ceil (position + step) - 1);
    float farthest = 0.0f;

    for (auto i = first; i <= last; ++i)
        if (std::abs (shown[i % shown.size()]) > std::abs (farthest))
            farthest = shown[i % shown.size()];

    if (step >= 1.0 || ! isInterpolated)
        return farthest;

    const auto here = shown[first % shown.size()], next = shown[(first + 1) % shown.size()];
    return here + (next - here) * (float) (position - std::floor (position));
}

void OscilloscopeComponent::makeLevels (std::vector<float>& levels)
{
    // Zoom 0 puts 10 samples on a pixel, 0.5 puts one and 1 a tenth.
    const double samplesPerPixel = 0.1 * std::pow (100.0, 1.0 - getValue (zoom)), width = getCurveArea().getWidth();
    const double step = samplesPerPixel * width / (double) std::max ((std::size_t) 1, levels.size());

    if (! isContinuous)
        shown = samples;
    else if (const auto start = findStart (samplesPerPixel * width, samplesPerPixel * width * getValue (triggerOffset)); start < samples.size())
        shown.assign (samples.begin() + (std::ptrdiff_t) start, samples.end());

    const float factor = 1.0f + 49.0f * getValue (yScale), centre = 2.0f * getValue (yCenter) - 1.0f;

    if (shown.empty())
        return std::fill (levels.begin(), levels.end(), centre);

    // A block of its own begins at the offset, behind its end.
    const auto size = (double) shown.size(), offset = samplesPerPixel * width * getValue (triggerOffset);
    // With offset 50 and 200 samples it starts at 150, so the first sample falls on the guide.
    const double start = isContinuous ? 0.0 : size - std::fmod (offset, size);

    for (std::size_t i = 0; i < levels.size(); ++i)
        levels[i] = centre + factor * getSample (start + step * (double) i, step);
}

void OscilloscopeComponent::paintGuides (juce::Graphics& g)
{
    const auto area = getCurveArea();

    if (getValue (triggerOffset) <= 0.0f)
        return;

    g.setColour (findStateColour (guideColourId));
    g.fillRect (area.getX() + area.getWidth() * getValue (triggerOffset), 0.0f, 1.0f, (float) getHeight());
}

} // namespace fennik
