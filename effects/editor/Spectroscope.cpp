#include "Spectroscope.h"

#include "DrawingColumns.h"

#include <limits>

namespace corvane
{

static constexpr auto strokeThickness = 1.5f;

float Spectroscope::Peak::getDb (juce::uint32 now) const noexcept
{
    constexpr auto holdMs = 50, dbPerSecond = 24;
    return db - (float) juce::jmax (0, (int) (now - timeMs) - holdMs) * 0.001f * (float) dbPerSecond;
}

Spectroscope::Spectroscope (BufferGenerator& source)
    : generator (source)
{
    setInterceptsMouseClicks (false, false);
    setColour (lineColourId, juce::Colours::black.withAlpha (0.5f));
    setColour (fillColourId, juce::Colours::black.withAlpha (0.05f));
    setActive (true);
}

Spectroscope::~Spectroscope()
{
    generator.removeListener (this);
}

void Spectroscope::setActive (bool shouldBeActive)
{
    if (shouldBeActive)
    {
        generator.addListener (this);
        startTimerHz (30);
    }
    else
    {
        generator.removeListener (this);
        stopTimer();
    }
}

void Spectroscope::setScale (const SpectrumScale& newScale)
{
    scale = newScale;
    updatePath();
}

void Spectroscope::spectrumReady (const float* magnitudes, int numBins, double newSampleRate)
{
    const auto now = juce::Time::getMillisecondCounter();
    sampleRate = newSampleRate;
    peaks.resize ((size_t) numBins);

    for (auto& peak : peaks)
    {
        const auto db = juce::Decibels::gainToDecibels (*magnitudes++, -100.0f);

        if (db >= peak.getDb (now))
            peak = { db, now };
    }
}

std::vector<juce::Point<float>> Spectroscope::findPoints() const
{
    constexpr auto closestPoints = 8.0f;

    const auto now = juce::Time::getMillisecondCounter();
    const auto width = (float) getWidth(), height = (float) getHeight();

    // What lies below the window ends just outside it
    const auto lowest = height + strokeThickness * 2.0f;

    std::vector<juce::Point<float>> result;

    if (peaks.empty())
        return result;

    // From the last bin before the left edge to the first one behind the right edge, if there are such
    const auto binWidth = (float) sampleRate * 0.5f / (float) peaks.size();
    const auto first = juce::jmax ((size_t) 1, (size_t) (scale.minFrequency / binWidth));
    const auto last = juce::jmin (peaks.size() - 1, (size_t) (scale.maxFrequency / binWidth) + 1);
    auto groupStart = 0.0f;

    for (auto i = first; i <= last; ++i)
    {
        const juce::Point<float> point { width * scale.getX ((float) i * binWidth),
                                         juce::jmin (lowest, height * scale.getY (peaks[i].getDb (now))) };

        // Bins that lie close together share a point, which stands at the highest of them
        if (result.empty() || point.x >= groupStart + closestPoints)
        {
            result.push_back (point);
            groupStart = point.x;
        }
        else if (point.y < result.back().y)
        {
            result.back() = point;
        }

        if (i == last)
            result.back().x = point.x;
    }

    return result;
}

/** The part of the curve that lies in a column. It has its peaks and valleys where the points have them. */
static juce::Path makeLine (const std::vector<juce::Point<float>>& points, juce::Rectangle<int> column)
{
    const auto getSlope = [&] (size_t i)
    {
        if (i == 0 || i + 1 == points.size())
            return 0.0f;

        const auto before = points[i] - points[i - 1], after = points[i + 1] - points[i];
        const auto a = before.y / before.x, b = after.y / after.x;
        return a * b > 0.0f ? 2.0f * a * b / (a + b) : 0.0f;
    };

    const auto part = findPointsIn (points, column);
    juce::Path line;

    // Where no bin lies before the left edge, the lowest one's level goes on to there
    const auto start = points[part.getStart()];
    line.startNewSubPath (part.getStart() == 0 ? juce::jmin (0.0f, start.x) : start.x, start.y);
    line.lineTo (start);

    for (auto i = part.getStart() + 1; i < part.getEnd(); ++i)
    {
        const auto from = points[i - 1], to = points[i];
        const auto third = (to.x - from.x) / 3.0f;
        line.cubicTo (from.translated (third, third * getSlope (i - 1)), to.translated (-third, -third * getSlope (i)), to);
    }

    return line;
}

void Spectroscope::paint (juce::Graphics& g)
{
    if (points.empty())
        return;

    drawInColumns (g, *this, [&] (juce::Rectangle<int> column)
    {
        const auto line = makeLine (points, column);

        if (const auto colour = findColour (fillColourId); ! colour.isTransparent())
        {
            auto area = line;
            area.lineTo (line.getCurrentPosition().x, (float) getHeight());
            area.lineTo (line.getBounds().getX(), (float) getHeight());
            area.closeSubPath();
            g.setColour (colour);
            g.fillPath (area);
        }

        g.setColour (findColour (lineColourId));
        strokeWithin (g, line, juce::PathStrokeType (strokeThickness));
    });
}

/** In a large window each picture takes longer to draw. */
void Spectroscope::timerCallback()
{
    updatePath();
    startTimerHz (getApproximateScaleFactorForComponent (this) > 1.6f ? 16 : 30);
}

void Spectroscope::updatePath()
{
    const auto oldPoints = std::exchange (points, findPoints());

    if (points == oldPoints)
        return;

    if (oldPoints.empty())
    {
        repaint(); // all of the area below the line is new
        return;
    }

    // What lies below both the old and the new line stays as it is
    forEachColumn (*this, [&] (juce::Rectangle<int> column)
    {
        auto top = std::numeric_limits<float>::max(), bottom = std::numeric_limits<float>::lowest();

        for (auto* line : { &oldPoints, &std::as_const (points) })
        {
            const auto part = findPointsIn (*line, column);

            for (auto i = part.getStart(); i < part.getEnd(); ++i)
            {
                top = juce::jmin (top, (*line)[i].y);
                bottom = juce::jmax (bottom, (*line)[i].y);
            }
        }

        if (top <= bottom)
            repaint (column.toFloat().withTop (top).withBottom (bottom).expanded (0.0f, strokeThickness).getSmallestIntegerContainer());
    });
}

} // namespace corvane
