/*
 * Draws the icons for buttons and presets. The constructor builds each named shape once as a path,
 * and getPath() hands out references to them. createIconDrawable() looks among the embedded
 * pictures first, then draws the power symbol to measure, and only then turns to the shapes.
 * createCategoryPicture() needs none of the paths: it takes an embedded picture and recolours it.
 */
#include "IconPathLibrary.h"

#include "InstrumentPictures.h"

namespace fennik
{

namespace
{

using juce::MathConstants;
using juce::Path;

/** The shapes fill a square from 0 to 1. */
Path makeStop()
{
    Path p;
    p.addRectangle (0.0f, 0.0f, 1.0f, 1.0f);
    return p;
}

Path makePause()
{
    Path p;
    p.addRectangle (0.0f, 0.0f, 1.0f / 3.0f, 1.0f);
    p.addRectangle (2.0f / 3.0f, 0.0f, 1.0f / 3.0f, 1.0f);
    return p;
}

/** Triangles side by side that point right. */
Path makePlay (int number)
{
    Path p;

    // Each triangle is one unit wide and starts where the last one ends, so two of them make a
    // shape 2 wide and 1 high.
    for (int i = 0; i < number; ++i)
        p.addTriangle ((float) i, 0.0f, (float) i + 1.0f, 0.5f, (float) i, 1.0f);

    return p;
}

Path makeRewind()
{
    auto p = makePlay (2);
    // Mirroring moves the shape to negative x, and the shift by its width of 2 brings it back: a
    // tip at 2 lands on 0, a base at 0 lands on 2.
    p.applyTransform (juce::AffineTransform::scale (-1.0f, 1.0f).translated (2.0f, 0.0f));
    return p;
}

Path makeRecord()
{
    Path p;
    p.addEllipse (0.0f, 0.0f, 1.0f, 1.0f);
    return p;
}

Path makeLoop()
{
    constexpr auto pi = MathConstants<float>::pi;
    Path p;
    p.addTriangle (0.9f, 1.0f, 0.5f, 1.0f, 0.5f, 0.6f);
    // Angles run clockwise from the top, so this is the left half of a ring. The hole takes 0.6 of
    // the diameter, which leaves a band 0.2 thick, as thick as the bar that joins the two halves.
    // The right half ends at 1.5, so this shape is wider than it is high.
    p.addPieSegment (0.0f, 0.0f, 1.0f, 1.0f, pi, 2.0f * pi, 0.6f);
    p.addRectangle (0.5f, 0.0f, 0.5f, 0.2f);
    p.addPieSegment (0.5f, 0.0f, 1.0f, 1.0f, 0.0f, pi, 0.6f);
    p.addTriangle (1.0f, 1.0f, 0.8f, 0.8f, 1.0f, 0.8f);
    return p;
}

Path makeMinus()
{
    Path p;
    p.addRectangle (0.0f, 0.4f, 1.0f, 0.2f);
    return p;
}

Path makePlus()
{
    auto p = makeMinus();
    p.addRectangle (0.4f, 0.0f, 0.2f, 1.0f);
    return p;
}

Path turnByAnEighth (Path p)
{
    // The turn is about the middle of the unit square. A plus that reaches its edges becomes a
    // cross from about 0.08 to 0.92, as the corners of its arms end up (0.1 + 0.5) / √2 = 0.42
    // from the middle.
    p.applyTransform (juce::AffineTransform::rotation (MathConstants<float>::pi / 4.0f, 0.5f, 0.5f));
    return p;
}

Path makeCrossInDisc()
{
    auto p = makeRecord();
    // The cross is one outline with twelve corners. Two crossing bars would overlap in the middle,
    // and the winding rule below would fill that square again.
    const juce::Point<float> corners[] { { 0.4f, 0.1f }, { 0.4f, 0.4f }, { 0.1f, 0.4f }, { 0.1f, 0.6f }, { 0.4f, 0.6f }, { 0.4f, 0.9f },
                                         { 0.6f, 0.9f }, { 0.6f, 0.6f }, { 0.9f, 0.6f }, { 0.9f, 0.4f }, { 0.6f, 0.4f }, { 0.6f, 0.1f } };
    p.startNewSubPath (corners[0]);

    for (auto& corner : corners)
        p.lineTo (corner);

    p.closeSubPath();
    // With the even-odd rule the cross, lying inside the disc, is cut out of it.
    p.setUsingNonZeroWinding (false);
    return turnByAnEighth (p);
}

/** An open ring whose end is an arrow. */
Path makeRefresh()
{
    Path ring, p;
    // The arc runs clockwise from 0.9 to 6.0 radians, counted from the top. That leaves 2π - 5.1,
    // about 1.2 radians, open around the top, where the arrow sits.
    ring.addCentredArc (0.5f, 0.5f, 0.4f, 0.4f, 0.0f, 0.9f, 6.0f, true);
    juce::PathStrokeType (0.14f).createStrokedPath (p, ring);
    p.addTriangle (0.62f, 0.0f, 0.62f, 0.44f, 0.32f, 0.16f);
    return p;
}

Path makeOutline (juce::Rectangle<float> area)
{
    Path outline, p;
    // Half of the 0.1 wide stroke falls outside its path, so the path is drawn in by 0.05 and the
    // outer edge meets the given area.
    outline.addRoundedRectangle (area.reduced (0.05f), 0.06f);
    juce::PathStrokeType (0.1f).createStrokedPath (p, outline);
    return p;
}

Path makeDuplicate()
{
    auto p = makeOutline ({ 0.3f, 0.3f, 0.7f, 0.7f });
    // The sheet behind spans 0 to 0.7 and is drawn only where the front one, which starts at 0.3,
    // leaves it visible. Its right and lower edges are stubs that end at 0.2, which keeps a gap of
    // 0.1 between the sheets.
    p.addRectangle (0.0f, 0.0f, 0.1f, 0.7f);
    p.addRectangle (0.1f, 0.0f, 0.6f, 0.1f);
    p.addRectangle (0.6f, 0.1f, 0.1f, 0.1f);
    p.addRectangle (0.1f, 0.6f, 0.1f, 0.1f);
    return p;
}

/** A folder. */
Path makeBrowse()
{
    Path p;
    p.addRoundedRectangle (0.0f, 0.25f, 1.0f, 0.6f, 0.06f);
    p.addRoundedRectangle (0.0f, 0.12f, 0.42f, 0.3f, 0.06f);
    return p;
}

Path makeKnob()
{
    Path ring, p;
    ring.addCentredArc (0.5f, 0.5f, 0.42f, 0.42f, 0.0f, -2.4f, 2.4f, true);
    juce::PathStrokeType (0.13f).createStrokedPath (p, ring);
    p.addLineSegment ({ 0.5f, 0.5f, 0.74f, 0.26f }, 0.13f);
    return p;
}

Path makeFaders()
{
    Path p;

    for (auto [x, y] : { std::pair { 0.1f, 0.6f }, { 0.44f, 0.2f }, { 0.78f, 0.45f } })
    {
        // Track and handle share the centre x + 0.06: for x = 0.1 the track covers 0.13 to 0.19
        // and the handle 0.02 to 0.3, both around 0.16.
        p.addRectangle (x + 0.03f, 0.0f, 0.06f, 1.0f);
        p.addRoundedRectangle (x - 0.08f, y, 0.28f, 0.16f, 0.04f);
    }

    return p;
}

/** An arrow into a tray. */
Path makeSave()
{
    Path p;
    p.addRectangle (0.42f, 0.0f, 0.16f, 0.4f);
    p.addTriangle (0.2f, 0.36f, 0.8f, 0.36f, 0.5f, 0.7f);
    p.addRectangle (0.0f, 0.6f, 0.12f, 0.4f);
    p.addRectangle (0.88f, 0.6f, 0.12f, 0.4f);
    p.addRectangle (0.12f, 0.88f, 0.76f, 0.12f);
    return p;
}

Path makeCog()
{
    constexpr int numTeeth = 8;
    Path p;
    p.addEllipse (0.14f, 0.14f, 0.72f, 0.72f);

    for (int i = 0; i < numTeeth; ++i)
    {
        Path tooth;
        tooth.addRoundedRectangle (0.41f, 0.0f, 0.18f, 0.3f, 0.03f);
        // Each tooth is made at the top and turned about the middle in steps of 45 degrees. It
        // reaches down to 0.3 while the disc begins at 0.14, so the two overlap and leave no gap.
        tooth.applyTransform (juce::AffineTransform::rotation (MathConstants<float>::twoPi * (float) i / numTeeth, 0.5f, 0.5f));
        p.addPath (tooth);
    }

    // Drawn the other way round, the hole stays free of the teeth as well.
    Path hole;
    hole.addCentredArc (0.5f, 0.5f, 0.16f, 0.16f, 0.0f, MathConstants<float>::twoPi, 0.0f, true);
    hole.closeSubPath();
    p.addPath (hole);
    return p;
}

Path makePower (juce::Rectangle<float> bounds, float strokeWidth)
{
    // The bar's upper part stands out of the ring.
    const auto width = std::max (0.0f, bounds.getWidth() - strokeWidth), height = std::max (0.0f, bounds.getHeight() - strokeWidth);
    const auto left = bounds.getX() + strokeWidth / 2.0f;
    auto top = bounds.getY() + strokeWidth / 2.0f + 0.15f * height;
    auto size = width;

    if (height > width)
        top += height - width;
    else
        size = height;

    Path p;

    // Bounds no larger than the stroke leave a size of 0, by which the gap can't be divided; then
    // only the bar is drawn.
    if (size > 0.0f)
    {
        // Half of the ring's opening, as an angle from the top. A size of 20 and a stroke of 2
        // give sin (7.5 / 20) * π / 2, about 0.58 radians or 33 degrees. A larger ring gets a
        // smaller angle, so the opening stays about equally wide in pixels.
        const auto gap = std::sin ((2.5f + 2.5f * strokeWidth) / size) * MathConstants<float>::halfPi;
        p.addArc (left, top, size, height, gap, MathConstants<float>::twoPi - gap, true);
    }

    p.startNewSubPath (left + size / 2.0f, top - 0.15f * height);
    p.lineTo (left + size / 2.0f, top + height / 2.0f);
    return p;
}

} // namespace

IconPathLibrary::IconPathLibrary()
    : paths { { "stop", makeStop() },          { "pause", makePause() },
              { "play", makePlay (1) },        { "record", makeRecord() },
              { "fastforward", makePlay (2) }, { "fastrewind", makeRewind() },
              { "loop", makeLoop() },          { "delete", turnByAnEighth (makePlus()) },
              { "deletecircle", makeCrossInDisc() }, { "refresh", makeRefresh() },
              { "add", makePlus() },           { "remove", makeMinus() },
              { "duplicate", makeDuplicate() }, { "browse", makeBrowse() },
              { "rotary", makeKnob() },        { "sliders", makeFaders() },
              { "save", makeSave() },          { "settings", makeCog() },
              { "cogshape", makeCog() } }
{
}

const juce::Path& IconPathLibrary::getPath (const juce::String& name) const
{
    // Static, because a reference is returned and must stay valid after the call.
    static const juce::Path none;
    const auto entry = paths.find (name);
    return entry != paths.end() ? entry->second : none;
}

std::unique_ptr<juce::Drawable> IconPathLibrary::createIconDrawable (const juce::String& name, juce::Rectangle<float> bounds, const juce::FillType& fill,
                                                                     const juce::FillType& stroke, float strokeWidth) const
{
    if (name.isEmpty())
        return nullptr;

    // The name is looked up here as it is written, and a picture takes precedence over a shape of
    // the same name.
    if (const auto* picture = InstrumentPictures::find (name.toStdString()))
        return juce::Drawable::createFromImageData (picture->data, (size_t) picture->size);

    auto drawable = std::make_unique<juce::DrawablePath>();

    if (name == "power")
    {
        drawable->setPath (makePower (bounds, strokeWidth));
        // A shape is filled in black by default, which would close the ring.
        drawable->setFill (juce::Colours::transparentBlack);
        drawable->setStrokeFill (stroke);
        drawable->setStrokeType ({ strokeWidth, juce::PathStrokeType::mitered, juce::PathStrokeType::rounded });
    }
    else
    {
        // An unknown name gives a drawable with an empty path here, not null.
        drawable->setPath (getPath (name.toLowerCase()));
        drawable->setFill (fill);
    }

    return drawable;
}

std::unique_ptr<juce::Drawable> IconPathLibrary::createCategoryPicture (const juce::String& category, juce::Colour colour)
{
    static const std::map<juce::String, const char*> pictures {
        { "Bass", "IconBass_svg" },          { "Bell", "IconBell_svg" },            { "Brass", "IconBrass_svg" },
        { "E-Guitar", "IconEGuitar_svg" },   { "E-Organ", "IconEOrgan_svg" },       { "E-Piano", "IconEPiano_svg" },
        { "Folk", "IconEthnic_svg" },        { "Flute", "IconFlute_svg" },          { "Guitar", "IconGuitar_svg" },
        { "Keys", "IconKeys_svg" },          { "Mallets", "IconMallets_svg" },      { "Percussion", "IconPercussion_svg" },
        { "Piano", "IconPiano_svg" },        { "Pipe Organ", "IconPipeOrgan_svg" }, { "Pluck", "IconPlucked_svg" },
        { "Reed", "IconReed_svg" },          { "Atmo", "IconSFX_svg" },             { "Strings", "IconStrings_svg" },
        { "Arpeggio", "IconSynthArp_svg" },  { "Synth Bass", "IconSynthBass_svg" }, { "Effect", "IconSynthFX_svg" },
        { "Lead", "IconSynthLead_svg" },     { "Pad", "IconSynthPad_svg" },         { "Voices", "IconVoices_svg" }
    };

    // The match is exact, case included: "bass" finds nothing.
    const auto entry = pictures.find (category);
    const auto* picture = entry != pictures.end() ? InstrumentPictures::find (entry->second) : nullptr;

    if (picture == nullptr)
        return nullptr;

    auto drawable = juce::Drawable::createFromImageData (picture->data, (size_t) picture->size);
    // Only parts in exactly pictureColour change; other colours in the picture stay as they are.
    drawable->replaceColour (juce::Colour (pictureColour), colour);
    return drawable;
}

} // namespace fennik
