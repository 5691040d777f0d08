/*
 * Draws an envelope as a chain of bent stages, lets double clicks add or remove stages and lets
 * the wheel zoom. makeCurve() turns the stages' values into corners in pixels and a scale, which
 * guides, hit tests, dragging and editing read, so they need a current curve. Corner i is the
 * start of stage i and corner i + 1 its end. Editing changes a copy of the used stages' shapes,
 * which setShapes() writes back to the parameters along with the new count.
 */
#include "EnvelopeComponent.h"

#include <cmath>

namespace fennik
{

namespace
{

constexpr float powerOfRates = 4.0f; ///< that gives a stage's time

/** How far a stage has come at a part of its time. This is where the steps of the sound's envelopes lead. */
class Bend
{
public:
    // Slopes from 0 to 1 give ratios from 0.001 to 1000, and 0.5 gives 1, a straight line. After
    // half of its time a stage has come about 3 % of its way at a slope of 1, but 97 % at 0.
    explicit Bend (float slope) : exponent (3.0f * (2.0f * slope - 1.0f)), ratio (std::pow (10.0f, exponent)) {}

    // Near a ratio of 1 the formulas below would divide 0 by 0.
    bool isStraight() const { return std::abs (exponent) < 0.001f; }

    float getWay (float time) const { return isStraight() ? time : (std::pow (ratio, time) - 1.0f) / (ratio - 1.0f); }
    float getSpeed (float time) const { return isStraight() ? 1.0f : std::pow (ratio, time) * std::log (ratio) / (ratio - 1.0f); }

    /** The bend that has come so far after half of the time. */
    static float getSlopeForMiddle (float way) { return 0.5f + std::log10 (1.0f / way - 1.0f) / 3.0f; }

private:
    const float exponent, ratio;
};

/** Arcs that have the curve's own direction at their ends. */
void addStageTo (juce::Path& path, juce::Point<float> start, juce::Point<float> end, const Bend& bend)
{
    constexpr int numArcs = 8;
    constexpr float duration = 1.0f / numArcs;

    if (bend.isStraight() || start.x == end.x || start.y == end.y)
        return path.lineTo (end);

    const auto size = end - start;
    // The point on the curve at a time, moved along the tangent there. A third of an arc's
    // duration ahead of its start and back from its end are the control points that give a cubic
    // curve these tangents.
    const auto getPoint = [&] (float time, float ahead)
    { return start + juce::Point<float> (size.x * (time + ahead), size.y * (bend.getWay (time) + bend.getSpeed (time) * ahead)); };

    for (int i = 0; i < numArcs; ++i)
    {
        const float from = duration * (float) i, to = from + duration;
        path.cubicTo (getPoint (from, duration / 3.0f), getPoint (to, -duration / 3.0f), getPoint (to, 0.0f));
    }
}

} // namespace

EnvelopeComponent::EnvelopeComponent (const WidgetHost& widgetHost, std::size_t numStages)
    : StageDisplayComponent (widgetHost, numStages, { 0.0f, 0.0f, 0.0f, 0.0f, 0.0f, 0.0f, 1.0f })
{
    for (auto& stage : stages)
    {
        stage.values[horizontal].behaviour = Behaviour::relative;
        stage.values[slope].value = 0.5f;
    }

    setTint (juce::Colours::white);
}

void EnvelopeComponent::setOptions (const Options& newOptions)
{
    options = newOptions;
    updateCurve();
}

void EnvelopeComponent::setTint (juce::Colour tint)
{
    StageDisplayComponent::setTint (tint);

    // paintPart() finds the two fill colours at the ids right after the line's, so each three must
    // stay consecutive.
    for (auto first : { sustainLineColourId, releaseLineColourId })
    {
        setColour (first, tint.withMultipliedAlpha (0.25f));
        setColour (first + 1, tint.withMultipliedAlpha (0.1f));
        setColour (first + 2, tint.withMultipliedAlpha (0.1f));
    }
}

//==============================================================================
int EnvelopeComponent::getStageNumber (Values place) const
{
    const auto id = getParameter (place);
    return id == noParameter ? -1 : juce::roundToInt (host.normalisedToPlain (id, getValue (place)));
}

std::size_t EnvelopeComponent::getNumUsedStages() const
{
    if (! options.isLengthVariable || getParameter (stageCount) == noParameter)
        return stages.size();

    // The parameter holds the index of the last used stage: 3 means four stages. The inner limit
    // keeps a negative number from wrapping into a huge size.
    return std::min (stages.size(), std::max (options.fewestStages, (std::size_t) std::max (0, getStageNumber (stageCount) + 1)));
}

bool EnvelopeComponent::isFixed (std::size_t stage, Direction direction) const
{
    const auto isSilence = options.endsInSilence && direction == vertical && stage + 1 == getNumUsedStages();
    return isSilence || StageDisplayComponent::isFixed (stage, direction);
}

/** How much room the stages need in a direction. */
float EnvelopeComponent::getExtent (Direction direction) const
{
    float extent = 0.0f, run = 0.0f;

    for (std::size_t i = 0; i < getNumUsedStages(); ++i)
    {
        const auto& value = stages[i].values[direction];

        switch (value.behaviour)
        {
            // Counts the full bounds and not the present value, so that the scale holds still
            // while a handle is dragged.
            case Behaviour::relative: run += value.bounds + std::max (0.0f, value.offset); break;
            case Behaviour::absolute: run = value.bounds + value.offset; break;
            case Behaviour::slave:    run += value.offset; break;
            case Behaviour::limit:    break;
        }

        extent = std::max (extent, run);
    }

    // Never 0, since makeCurve() divides by it.
    return extent > 0.0f ? extent : 1.0f;
}

/** The ends of the stages in a direction. */
std::vector<float> EnvelopeComponent::placeStages (Direction direction) const
{
    std::vector<float> places;

    for (std::size_t i = 0; i < getNumUsedStages(); ++i)
    {
        const auto& value = stages[i].values[direction];
        const auto& previous = stages[i > 0 ? i - 1 : 0].values[direction];
        const float start = places.empty() ? 0.0f : places.back(), way = value.offset + value.bounds * value.value;

        switch (value.behaviour)
        {
            case Behaviour::relative: places.push_back (start + way); break;
            case Behaviour::absolute: places.push_back (way); break;
            case Behaviour::slave:    places.push_back (start + value.offset); break;
            // Held within the range of the stage before: if that is 0 to 1, a way of 0.5 from 0.7
            // ends at 1 and not at 1.2.
            case Behaviour::limit:    places.push_back (juce::jlimit (previous.offset, previous.offset + previous.bounds, start + way)); break;
        }
    }

    return places;
}

void EnvelopeComponent::makeCurve (juce::Path& curve)
{
    bool takesClicks = false, childrenDo = false;
    getInterceptsMouseClicks (takesClicks, childrenDo);
    showsHandles = takesClicks;

    const auto times = placeStages (horizontal);
    auto levels = placeStages (vertical);
    corners.clear();

    if (times.empty())
        return;

    if (options.endsInSilence)
        levels.back() = 0.0f;

    auto area = getCurveArea();

    if (showsHandles)
        area.reduce (stages.front().handle.shape.size.x / 2.0f, stages.front().handle.shape.size.y / 2.0f);

    // With handles, the extent times the zoom fills the width: an extent of 4 at a zoom of 0.5
    // shows 2. In a view, the component's own width carries the zoom instead, as valueChanged()
    // sets it. Without handles the curve is stretched to the whole area.
    const auto length = showsHandles || times.back() <= 0.0f ? getExtent (horizontal) * (getView() != nullptr ? 1.0f : getValue (zoom)) : times.back();
    scale = { area.getWidth() / std::max (0.01f, length), area.getHeight() / getExtent (vertical) };
    corners.push_back ({ area.getX(), area.getBottom() - scale.y * levels.back() });

    for (std::size_t i = 0; i < times.size(); ++i)
        corners.push_back ({ area.getX() + scale.x * times[i], area.getBottom() - scale.y * levels[i] });

    curve.startNewSubPath (corners.front());

    for (std::size_t i = 0; i < times.size(); ++i)
    {
        constexpr float roomForBoth = 24.0f;
        const auto start = corners[i], end = corners[i + 1], size = end - start;
        const Bend bend (stages[i].values[slope].value);
        const auto isClear = std::abs (size.x) > 1.0f && std::abs (size.y) > 1.0f && size.getDistanceFromOrigin() > roomForBoth;

        addStageTo (curve, start, end, bend);
        stages[i].handle.centre = end;
        stages[i].slopeHandle.centre = isClear ? start + juce::Point<float> (size.x / 2.0f, size.y * bend.getWay (0.5f)) : juce::Point<float> (-100.0f, -100.0f);
    }
}

//==============================================================================
void EnvelopeComponent::paintGuides (juce::Graphics& g)
{
    const auto area = getCurveArea();
    const auto isUsed = [this] (int stage) { return stage >= 0 && stage < (int) getNumUsedStages(); };
    const int held = getStageNumber (sustain), loopStart = getStageNumber (sustainLoopStart), releaseStart = getStageNumber (releaseLoopStart);

    g.setColour (findStateColour (guideColourId));

    for (std::size_t i = 0; i < getNumUsedStages(); ++i)
    {
        if (stages[i].values[horizontal].hasGuide)
            g.fillRect (area.getX(), corners[i + 1].y, area.getWidth(), 1.0f);

        if (stages[i].values[vertical].hasGuide)
            g.fillRect (corners[i + 1].x, area.getY(), 1.0f, area.getHeight());
    }

    if (isUsed (held))
    {
        const auto end = corners[(std::size_t) held + 1].x;
        const auto isLoop = getValue (sustainLoopActive) >= 0.5f && loopStart >= 0 && loopStart <= held;
        // Without a loop both edges are the same, which leaves just the line at the end of the
        // held stage.
        paintPart (g, isLoop ? corners[(std::size_t) loopStart].x : end, end, sustainLineColourId);
    }

    if (isUsed (releaseStart) && releaseStart >= held && getValue (releaseLoopActive) >= 0.5f)
        paintPart (g, corners[(std::size_t) releaseStart].x, corners.back().x, releaseLineColourId);
}

/** From the upper to the lower edge, with a line on each side. */
void EnvelopeComponent::paintPart (juce::Graphics& g, float left, float right, ColourIds lineColour) const
{
    const auto height = (float) getHeight();
    juce::Path part;
    part.addRectangle (left, 0.0f, right - left, height);
    fillPath (g, part, findStateColour (lineColour + 1), findStateColour (lineColour + 2));

    g.setColour (findStateColour (lineColour));

    for (float x : { left, right })
        g.fillRect (x - style.lineWidth / 2.0f, 0.0f, style.lineWidth, height);
}

//==============================================================================
/** All that lies above or below a stage belongs to it. */
int EnvelopeComponent::findSegment (juce::Point<float> point)
{
    // Backwards, so that the later stage wins near a corner: with a corner at 100, a point at 99
    // belongs to the stage that starts there.
    for (int i = (int) getNumUsedStages(); --i >= 0;)
        if (point.x >= corners[(std::size_t) i].x - 2.0f && point.x < corners[(std::size_t) i + 1].x + 2.0f)
            return i;

    return -1;
}

float EnvelopeComponent::getMovedValue (std::size_t stage, Direction direction, float start, juce::Point<float> way) const
{
    // Pixels divided by scale and bounds are a part of the value's range: 25 pixels at 50 per unit
    // and bounds of 2 add 0.25.
    const auto bounds = stages[stage].values[direction].bounds;

    if (direction == horizontal)
        return start + way.x / (scale.x * bounds);

    if (direction == vertical)
        return start - way.y / (scale.y * bounds);

    // The middle of the curve goes with the mouse, but a flat one doesn't jump.
    constexpr float leastHeight = 40.0f;
    const float height = corners[stage + 1].y - corners[stage].y, middle = Bend (start).getWay (0.5f);
    // A height of 10 pixels counts as 40, so 20 pixels move the middle by 0.5 and not by 2.
    // Keeping the height's sign lets the curve follow the mouse on rising and falling stages
    // alike. At 0 or 1 getSlopeForMiddle() would have no finite result.
    return Bend::getSlopeForMiddle (juce::jlimit (0.001f, 0.999f, middle + way.y / std::copysign (std::max (std::abs (height), leastHeight), height)));
}

//==============================================================================
void EnvelopeComponent::mouseDown (const juce::MouseEvent& event)
{
    const auto id = getParameter (stageCount);
    const auto isEdit = event.getNumberOfClicks() == 2 && isEnabled() && options.isLengthVariable && options.isLengthEditable;

    if (! isEdit || id == noParameter)
        return StageDisplayComponent::mouseDown (event);

    // The click is compared with corners and handles in pixels, so these must be current.
    makeCurveIfOld();
    listeners.call ([&] (Listener& l) { l.displayGestureBegan (id); });

    if (const int stage = findHandle (event.position, &Stage::handle); stage >= 0)
        removeStage ((std::size_t) stage);
    else
        addStage (event.position);

    listeners.call ([&] (Listener& l) { l.displayGestureEnded (id); });
    mouseMove (event); // to what is at the mouse now
}

/** Divides the stage at the point, or leads on from the last one. */
void EnvelopeComponent::addStage (juce::Point<float> point)
{
    const int found = findSegment (point);
    auto shapes = getShapes();

    if (shapes.size() >= stages.size() || (found < 0 && point.x < corners.back().x))
        return;

    if (found < 0)
    {
        // Added without length first: the new count may change the scale, and the length up to the
        // point has to be worked out with the new one. At 80 pixels per unit, a point 40 pixels
        // beyond the last corner then gives 0.5.
        shapes.push_back ({ 0.0f, 0.0f, 0.5f });
        setShapes (shapes);

        // More stages stand closer together.
        makeCurveIfOld();
        shapes.back()[horizontal] = (point.x - corners.back().x) / scale.x;
        return setShapes (shapes);
    }

    const auto stage = (std::size_t) found;
    const float time = juce::jlimit (0.01f, 0.99f, (point.x - corners[stage].x) / (corners[stage + 1].x - corners[stage].x));
    const float startLevel = stage > 0 ? shapes[stage - 1][vertical] : 0.0f, endLevel = shapes[stage][vertical];

    // A reference into shapes, which insert() may invalidate, so all work on it comes before that.
    // It keeps the level at which the divided stage ended.
    auto& rest = shapes[stage];
    auto first = rest;
    // Time goes with the fourth power of the value, so a share of it scales the value by the
    // share's fourth root. At 0.25 the factors are about 0.707 and 0.931, whose fourth powers add
    // up to 1.
    first[horizontal] *= std::pow (time, 1.0f / powerOfRates);
    first[vertical] = startLevel + (endLevel - startLevel) * Bend (rest[slope]).getWay (time);
    // A piece of an exponential curve bends in proportion to its share of the time: a slope of 0.9
    // divided at 0.25 becomes 0.6 and 0.8.
    first[slope] = 0.5f + (rest[slope] - 0.5f) * time;
    rest[horizontal] *= std::pow (1.0f - time, 1.0f / powerOfRates);
    rest[slope] = 0.5f + (rest[slope] - 0.5f) * (1.0f - time);

    shapes.insert (shapes.begin() + found, first);
    setShapes (shapes);
    // After the count, so that a marker that moves to the new last stage finds it in use.
    // removeStage() goes the other way round.
    moveMarkers (found, 1);
}

/** The next stage takes over the time. */
void EnvelopeComponent::removeStage (std::size_t stage)
{
    auto shapes = getShapes();

    if (shapes.size() <= options.fewestStages)
        return;

    if (stage + 1 < shapes.size())
    {
        auto& next = shapes[stage + 1][horizontal];
        // Adds the times and not the values: 0.5 and 0.5 become about 0.59. A longer sum is cut to
        // 1.
        next = std::min (1.0f, std::pow (std::pow (next, powerOfRates) + std::pow (shapes[stage][horizontal], powerOfRates), 1.0f / powerOfRates));
    }

    shapes.erase (shapes.begin() + (int) stage);
    moveMarkers ((int) stage, -1);
    setShapes (shapes);
}

std::vector<EnvelopeComponent::Shape> EnvelopeComponent::getShapes() const
{
    std::vector<Shape> shapes;

    for (std::size_t i = 0; i < getNumUsedStages(); ++i)
    {
        const auto& values = stages[i].values;
        shapes.push_back ({ values[horizontal].value, values[vertical].value, values[slope].value });
    }

    // Whatever is stored there, a stage that follows must not bring it to life.
    if (options.endsInSilence && ! shapes.empty())
        shapes.back()[vertical] = 0.0f;

    return shapes;
}

// Expects at least one shape and no more than there are stages. Values without a parameter are
// left as they are.
void EnvelopeComponent::setShapes (std::vector<Shape> shapes)
{
    if (options.endsInSilence)
        shapes.back()[vertical] = 0.0f;

    for (std::size_t i = 0; i < shapes.size(); ++i)
        for (std::size_t direction = 0; direction < shapes[i].size(); ++direction)
            if (auto& value = stages[i].values[direction]; value.id != noParameter)
                changeValue (value, shapes[i][direction]);

    setStageNumber (stageCount, (int) shapes.size() - 1);
}

/** What is held stays the same place, and so does the start of what repeats. */
void EnvelopeComponent::moveMarkers (int changedStage, int way)
{
    // A held stage counts by its end, a loop by its start. When stage 2 is divided, its end goes
    // to stage 3 while its start stays with 2. When it is removed, a hold on 2 moves to 1, but a
    // loop from 2 now begins with the stage that followed. A missing parameter reads as -1 and
    // moves nothing.
    for (auto [place, firstToMove] : { std::pair { sustain, changedStage }, { sustainLoopStart, changedStage + 1 }, { releaseLoopStart, changedStage + 1 } })
        if (const int stage = getStageNumber (place); stage >= firstToMove)
            setStageNumber (place, std::max (0, stage + way));
}

void EnvelopeComponent::setStageNumber (Values place, int stage)
{
    if (const auto id = getParameter (place); id != noParameter)
        changeSetting (place, host.plainToNormalised (id, (float) stage));
}

void EnvelopeComponent::changeSetting (Values place, float newValue)
{
    const auto id = getParameter (place);

    if (id == noParameter || newValue == getValue (place))
        return;

    setParameterValue (id, newValue);
    listeners.call ([&] (Listener& l) { l.displayValueChanged (id, newValue); });
}

//==============================================================================
/** The scrolled view that the envelope fills. */
juce::Viewport* EnvelopeComponent::getView() const
{
    auto* view = findParentComponentOfClass<juce::Viewport>();
    return view != nullptr && view->getViewedComponent() == this ? view : nullptr;
}

void EnvelopeComponent::valueChanged (std::size_t place)
{
    // Zoom becomes width: 400 visible pixels at 0.25 make the component 1600 wide.
    if (auto* view = getView(); view != nullptr && place == zoom)
        setSize ((int) ((float) view->getMaximumVisibleWidth() / std::max (0.01f, getValue (zoom))), getHeight());

    updateCurve();
}

/** What is under the mouse stays there. */
void EnvelopeComponent::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    const auto id = getParameter (zoom);

    // Sideways turns go on to the parent, so that a view can scroll.
    if (id == noParameter || ! isEnabled() || std::abs (wheel.deltaX) > std::abs (wheel.deltaY))
        return Component::mouseWheelMove (event, wheel);

    auto* view = getView();
    // Both must be taken before the zoom changes the width. With a width of 800, the mouse at 400
    // and the view at 300 they are 0.5 and 100; at a new width of 1600 the view then moves to 700,
    // and the mouse is still over the middle.
    const float position = event.position.x / (float) getWidth(), distance = view != nullptr ? event.position.x - (float) view->getViewPositionX() : 0.0f;

    listeners.call ([&] (Listener& l) { l.displayGestureBegan (id); });
    changeSetting (zoom, juce::jlimit (0.01f, 1.0f, getValue (zoom) * std::exp2 (wheel.deltaY)));
    listeners.call ([&] (Listener& l) { l.displayGestureEnded (id); });

    if (view != nullptr)
        view->setViewPosition (juce::roundToInt (position * (float) getWidth() - distance), view->getViewPositionY());
}

} // namespace fennik
