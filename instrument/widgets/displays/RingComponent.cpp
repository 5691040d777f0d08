/*
 * Paints a pad whose scene answers to the point's position. Layers that depend on the point alone
 * are kept in two images, back and front, and those that move with time are drawn between them at
 * each paint. pointMoved repaints just the dot, while timerCallback later marks the scene as old
 * and asks for the next frame. The pictures are loaded at the first paint, in the order of the
 * table of layers, with one more at the end for the look that shows a single picture.
 */
#include "RingComponent.h"

#include "InstrumentPictures.h"

#include <cmath>
#include <optional>

namespace fennik
{

namespace
{

constexpr float canvas = 465.0f; ///< the pictures' width and height
constexpr juce::Point<float> middle { 232.7f, 233.2f };
constexpr float dialRadius = 162.9f; ///< what doesn't reach beyond it is hidden
constexpr float tau = juce::MathConstants<float>::twoPi;
const juce::Colour groundColour { 0xff141415 };

enum class Place
{
    around, ///< comes from behind the dial and goes there
    cover,
    inside
};

enum class Motion
{
    none,
    sways,
    circles,
    turns, ///< with the point
    tiltsLeft,
    tiltsRight,
    slidesUp,
    slidesDown
};

enum class Axis
{
    x,
    y
};

/** A picture and how it answers to the point: it loses a part of its size as the point moves along one of the axes, or gains it. */
struct Layer
{
    const EmbeddedFile& file;
    Place place;
    float strength; ///< of the lines: what is farther away is fainter
    Motion motion;
    Axis axis;
    bool grows;
    float amount;
    float from = 0.0f, to = 1.0f; ///< the part of the axis that counts
    float secondsPerTurn = 0.0f; ///< below 0 against the clock

    // Such layers are drawn live at each paint. A motion that uses the seconds but is missing here
    // would stand still in an image. Only layers around the dial may have one, as the others go
    // into the front image whatever their motion and would appear twice.
    bool movesByItself() const { return motion == Motion::sways || motion == Motion::circles; }

    // At most 1. With amount 0.275 over the part from 0.5 to 1, a point at 0.75 is halfway and
    // gives 1 - 0.1375 = 0.8625; below 0.5 the size stays 1. A layer that grows starts small and
    // ends at 1. The ends of the part must differ.
    float getSize (juce::Point<float> point) const
    {
        const float way = juce::jlimit (0.0f, 1.0f, ((axis == Axis::x ? point.x : point.y) - from) / (to - from));
        return 1.0f - amount * (grows ? 1.0f - way : way);
    }
};

using namespace InstrumentPictures;

// From the back to the front; what moves by itself is before the rest.
const Layer layers[] { { RingFlowers_svg, Place::around, 0.8f, Motion::none, Axis::y, false, 0.275f, 0.5f, 1.0f },
                       { RingLeaves_svg, Place::around, 0.6f, Motion::none, Axis::y, false, 0.25f, 0.0f, 0.5f },
                       { RingTrees_svg, Place::around, 0.55f, Motion::none, Axis::x, false, 0.3f },
                       { RingWire1_svg, Place::around, 0.9f, Motion::none, Axis::x, true, 0.15f },
                       { RingWire2_svg, Place::around, 0.7f, Motion::none, Axis::y, true, 0.15f },
                       { RingHouses_svg, Place::around, 0.6f, Motion::none, Axis::x, true, 0.4f },
                       { RingPeople_svg, Place::around, 1.0f, Motion::none, Axis::y, true, 0.2f },
                       { RingGrass1_svg, Place::around, 1.0f, Motion::sways, Axis::x, false, 0.15f },
                       { RingGrass2_svg, Place::around, 1.0f, Motion::sways, Axis::y, false, 0.15f },
                       { RingBirds1_svg, Place::around, 0.8f, Motion::circles, Axis::y, false, 0.4f, 0.0f, 1.0f, 150.0f },
                       { RingBirds2_svg, Place::around, 0.9f, Motion::sways, Axis::y, false, 0.4f },
                       { RingFlock_svg, Place::around, 0.6f, Motion::circles, Axis::x, false, 0.4f, 0.0f, 1.0f, -110.0f },
                       { RingPlanes1_svg, Place::around, 0.8f, Motion::circles, Axis::y, true, 0.4f, 0.0f, 1.0f, 100.0f },
                       { RingPlanes2_svg, Place::around, 0.8f, Motion::circles, Axis::y, true, 0.4f, 0.0f, 1.0f, -200.0f },
                       { RingRockets_svg, Place::around, 0.8f, Motion::circles, Axis::x, true, 0.4f, 0.0f, 1.0f, -130.0f },
                       { RingDisc_svg, Place::cover, 1.0f, Motion::none, Axis::x, false, 0.0f },
                       { RingCircuit1_svg, Place::inside, 0.55f, Motion::slidesUp, Axis::y, true, 1.0f },
                       { RingCircuit2_svg, Place::inside, 0.55f, Motion::slidesDown, Axis::y, true, 1.0f },
                       { RingBonsai_svg, Place::inside, 1.0f, Motion::tiltsLeft, Axis::x, false, 1.0f },
                       { RingBonsaiBird_svg, Place::inside, 1.0f, Motion::tiltsRight, Axis::x, false, 0.7f },
                       { RingDial_svg, Place::cover, 1.0f, Motion::turns, Axis::x, false, 0.0f } };

/** Where a layer's picture is drawn on the canvas; nothing when it can't be seen. */
std::optional<juce::AffineTransform> placeLayer (const Layer& layer, juce::Point<float> point, double seconds)
{
    const float size = layer.getSize (point);
    // Turns about the middle first, then shrinks towards the pivot, so a pivot off the middle also
    // pulls the picture aside.
    const auto tilted = [size] (float angle, juce::Point<float> pivot)
    { return juce::AffineTransform::rotation (angle, middle.x, middle.y).scaled (size, size, pivot.x, pivot.y); };

    switch (layer.motion)
    {
        case Motion::none:    return tilted (0.0f, middle);
        // The remainder is taken in double, as a large count of seconds would lose its fractions
        // in float. At 150 seconds a turn, 75 is half of one; a negative time per turn gives a
        // negative angle.
        case Motion::circles: return tilted (tau * (float) std::fmod (seconds / layer.secondsPerTurn, 1.0), middle);
        case Motion::turns:   return tilted (tau / 4.0f * (point.x + point.y), middle);

        case Motion::sways:
        {
            // The seconds of one sway, which differ by layer: amount 0.15 gives 3.3 along y and
            // 4.0 along x, so the two don't move in step.
            const auto ownPace = 3.0 + 2.0 * layer.amount + (layer.axis == Axis::x ? 0.7 : 0.0);
            return tilted (0.0075f * (float) std::sin (juce::MathConstants<double>::twoPi * seconds / ownPace), middle);
        }

        case Motion::tiltsLeft:
            if (size <= 0.15f)
                return {};

            return tilted (0.8f * (1.0f - size), middle + juce::Point<float> (-0.25f, 0.417f) * canvas);

        case Motion::tiltsRight:
            if (size <= 0.4f)
                return {};

            return tilted (-0.8f * (1.0f - size), middle + juce::Point<float> (0.25f, -0.417f) * canvas);

        case Motion::slidesUp:
        case Motion::slidesDown:
        {
            if (size <= 0.0f)
                return {};

            // Here the size isn't a scale but how far the picture has arrived: at 1 it is in
            // place, at 0.5 it lies 0.5 * 465 * 0.267, about 62 units, off along both axes.
            const float way = (1.0f - size) * canvas * (layer.motion == Motion::slidesUp ? -0.267f : 0.267f);
            return juce::AffineTransform::translation (way, way);
        }
    }

    return {};
}

} // namespace

/** Bare paths are drawn in half the time that a Drawable takes. */
struct RingComponent::Picture
{
    explicit Picture (const EmbeddedFile& file)
    {
        const auto drawable = juce::Drawable::createFromImageData (file.data, (std::size_t) file.size);

        for (auto* child : drawable->getChildren())
        {
            auto& shape = dynamic_cast<juce::Drawable&> (*child);
            // Red in a file is only a mark: finding it tells that the shape covers, and draw()
            // then uses the ground's colour, not the black.
            const auto covers = shape.replaceColour (juce::Colours::red, juce::Colours::black);

            shapes.push_back ({ shape.getOutlineAsPath(), covers });
            // Half the height is the reach from the middle only if the picture is centred there,
            // as drawLayers takes for granted.
            reach = std::max (reach, shape.getDrawableBounds().getHeight() / 2.0f);
        }
    }

    void draw (juce::Graphics& g, const juce::AffineTransform& transform, float strength) const
    {
        for (auto& [path, covers] : shapes)
        {
            g.setColour (covers ? groundColour : juce::Colours::white.withAlpha (strength));
            g.fillPath (path, transform);
        }
    }

    std::vector<std::pair<juce::Path, bool>> shapes; ///< true for those that hide what lies behind
    float reach = 0.0f; ///< of a round picture
};

//==============================================================================
RingComponent::RingComponent (GlobalParameterId xParameter, GlobalParameterId yParameter) : XYPad (xParameter, yParameter, 12.0f)
{
    startTimerHz (24);
}

// Defined here, where Picture is complete, as destroying the pictures needs the whole type.
RingComponent::~RingComponent() = default;

void RingComponent::setLook (Look newLook)
{
    look = newLook;
    isWorldOld = true;
    repaint();
}

void RingComponent::mouseDown (const juce::MouseEvent& event)
{
    XYPad::mouseDown (event);
    mouseDrag (event);
}

// Repaints the old and the new spot of the dot at once; the scene follows with the timer, however
// often the point moves in between.
void RingComponent::pointMoved()
{
    for (auto point : { drawnPoint, getPoint() })
        repaint (juce::Rectangle<float> (point, point).expanded (pointRadius + 1.0f).getSmallestIntegerContainer());
}

void RingComponent::timerCallback()
{
    // Compares with the point that the images were made for, so a move while hidden is still
    // noticed later.
    const auto hasMoved = look != Look::picture && worldPoint != getPosition();
    // Every second of the 24 ticks, so 12 frames a second.
    const auto isFrame = look == Look::moving && ++numTicks % 2 == 0;

    if (! isShowing() || ! (hasMoved || isFrame))
        return;

    isWorldOld = isWorldOld || hasMoved;
    // Set only here, so a repaint of just the dot's surroundings between ticks shows the moving
    // layers where the rest of the screen has them.
    worldTime = juce::Time::getMillisecondCounterHiRes() / 1000.0;
    repaint();
}

//==============================================================================
template <class Condition>
void RingComponent::drawLayers (juce::Graphics& g, Condition&& isWanted) const
{
    const auto toBounds = juce::RectanglePlacement().getTransformToFit ({ canvas, canvas }, getLocalBounds().toFloat());

    // A square whose corners lie behind the dial
    const auto insideDial = juce::Rectangle<float> (230.0f, 230.0f).withCentre (middle).transformedBy (toBounds).toNearestInt();

    for (std::size_t i = 0; i < std::size (layers); ++i)
    {
        const auto& layer = layers[i];
        // Turning about the middle doesn't change the reach, so size alone decides: 230 at size
        // 0.7 reaches 161, less than the dial's 162.9.
        const auto isHidden = layer.place == Place::around && pictures[i].reach * layer.getSize (worldPoint) <= dialRadius;

        if (! isWanted (layer) || isHidden)
            continue;

        const juce::Graphics::ScopedSaveState state (g);

        if (layer.place == Place::inside)
            g.reduceClipRegion (insideDial);

        if (const auto transform = placeLayer (layer, worldPoint, worldTime))
            pictures[i].draw (g, transform->followedBy (toBounds), layer.strength);
    }
}

/** The box that all groups have, and what stands still behind and before the rest */
void RingComponent::drawWorld (float scale)
{
    const auto width = std::max (1, juce::roundToInt (scale * (float) getWidth())), height = std::max (1, juce::roundToInt (scale * (float) getHeight()));

    // Cleared to transparent, so that back and the moving layers show through front.
    for (auto* image : { &back, &front })
        *image = juce::Image (juce::Image::ARGB, width, height, true);

    juce::Graphics behind (back), before (front);
    behind.addTransform (juce::AffineTransform::scale (scale));
    before.addTransform (juce::AffineTransform::scale (scale));

    juce::GroupComponent group;
    group.setColour (juce::GroupComponent::outlineColourId, juce::Colour (0x9ea9a9ab));
    getLookAndFeel().drawGroupComponentOutline (behind, getWidth(), getHeight(), {}, juce::Justification::centred, group);

    // Must come before drawLayers, which places the layers by worldPoint.
    worldPoint = getPosition();
    isWorldOld = false;

    if (look == Look::picture)
    {
        pictures.back().draw (behind, juce::RectanglePlacement().getTransformToFit ({ canvas, canvas }, getLocalBounds().toFloat()), 1.0f);
        return;
    }

    drawLayers (behind, [] (auto& layer) { return layer.place == Place::around && ! layer.movesByItself(); });
    drawLayers (before, [] (auto& layer) { return layer.place != Place::around; });
}

void RingComponent::paint (juce::Graphics& g)
{
    if (pictures.empty())
    {
        for (auto& layer : layers)
            pictures.emplace_back (layer.file);

        // Has to be last, as drawWorld takes it with back(), while drawLayers uses the same index
        // for layers and pictures.
        pictures.emplace_back (RingOverlay_svg);
    }

    // The images are made in physical pixels to stay sharp on dense screens, so a change of scale
    // makes them anew.
    const auto scale = g.getInternalContext().getPhysicalPixelScaleFactor();

    if (isWorldOld || back.getWidth() != juce::roundToInt (scale * (float) getWidth()))
        drawWorld (scale);

    g.drawImage (back, getLocalBounds().toFloat());

    if (look != Look::picture)
        drawLayers (g, [] (auto& layer) { return layer.movesByItself(); });

    g.drawImage (front, getLocalBounds().toFloat());

    // Kept for pointMoved, which must clear the dot from where it was last drawn.
    drawnPoint = getPoint();
    g.setColour (juce::Colour (0xffe68c1b));
    g.fillEllipse (juce::Rectangle<float> (2.0f * pointRadius, 2.0f * pointRadius).withCentre (drawnPoint));
}

} // namespace fennik
