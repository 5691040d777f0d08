#include "ClearTypeface.h"

#include "Readings.h"

#include <algorithm>
#include <vector>

namespace corvane
{

namespace
{

/** The outlines of a glyph that share their height: the stem of an "i", or its dot. */
struct Part
{
    juce::Path path;
    float top, bottom;
};

/** From the lowest to the highest. */
std::vector<Part> split (const juce::Path& glyph)
{
    std::vector<Part> parts;
    juce::Path outline;

    const auto addOutline = [&]
    {
        if (const auto bounds = outline.getBounds(); ! bounds.isEmpty())
            parts.push_back ({ outline, bounds.getY(), bounds.getBottom() });

        outline.clear();
    };

    for (juce::Path::Iterator i (glyph); i.next();)
    {
        switch (i.elementType)
        {
            case juce::Path::Iterator::startNewSubPath: addOutline(); outline.startNewSubPath (i.x1, i.y1); break;
            case juce::Path::Iterator::lineTo:          outline.lineTo (i.x1, i.y1); break;
            case juce::Path::Iterator::quadraticTo:     outline.quadraticTo (i.x1, i.y1, i.x2, i.y2); break;
            case juce::Path::Iterator::cubicTo:         outline.cubicTo (i.x1, i.y1, i.x2, i.y2, i.x3, i.y3); break;
            case juce::Path::Iterator::closePath:       outline.closeSubPath(); break;
        }
    }

    addOutline();
    std::sort (parts.begin(), parts.end(), [] (auto& a, auto& b) { return a.bottom > b.bottom; });

    std::vector<Part> joined;

    for (auto& part : parts)
    {
        if (joined.empty() || part.bottom <= joined.back().top)
        {
            joined.push_back (std::move (part));
            continue;
        }

        joined.back().path.addPath (part.path);
        joined.back().top = std::min (joined.back().top, part.top);
    }

    return joined;
}

/** How far the upper part has to rise until a row of pixels below it is nearly empty. */
float findLift (float bottomOfUpper, float topOfLower)
{
    constexpr float leftover = 0.25f; // of a row: bright text on dark ground is drawn nearly twice as strong
    const auto rowBottom = std::floor (topOfLower + leftover);
    const auto taken = std::max (0.0f, rowBottom - topOfLower);
    return std::max (0.0f, bottomOfUpper - (rowBottom - 1.0f) - (leftover - taken));
}

} // namespace

juce::String ClearTypeface::decode (const juce::String& text)
{
    const auto readable = toReadable (text);
    return readable.length() == text.length() ? readable : text;
}

juce::EdgeTable* ClearTypeface::getEdgeTableForGlyph (int glyph, const juce::AffineTransform& transform, float fontHeight)
{
    juce::Path path;
    const auto isUpright = transform.mat01 == 0.0f && transform.mat10 == 0.0f && transform.mat11 > 0.0f;
    const auto hasDots = glyph < 0x2e80; // Chinese, Japanese and Korean ones are made of strokes, which keep their distance

    if (! isUpright || ! hasDots || ! getOutlineForGlyph (glyph, path))
        return face->getEdgeTableForGlyph (glyph, transform, fontHeight);

    path.applyTransform (transform);
    const auto parts = split (path);

    if (parts.size() < 2)
        return face->getEdgeTableForGlyph (glyph, transform, fontHeight);

    path = parts.front().path;
    float lift = 0.0f;

    for (size_t i = 1; i < parts.size(); ++i)
    {
        lift += findLift (parts[i].bottom - lift, parts[i - 1].top - lift);
        path.addPath (parts[i].path, juce::AffineTransform::translation (0.0f, -lift));
    }

    return new juce::EdgeTable (path.getBounds().getSmallestIntegerContainer().expanded (1, 0), path, {});
}

} // namespace corvane
