/*
 * Lets the mouse grab, move and bend the stages of a curve, and reports each drag to the listeners
 * as one gesture. findTargets works out which values the mouse would move; mouseMove keeps that
 * list for highlighting, and mouseDown collects it afresh with the values at that moment.
 * mouseDrag then computes new values from those starting values, and endDrag closes the gesture.
 * The same list serves hovering and dragging, and isDragging tells the two apart. Painting reads
 * the list too, so a handle lights up when a press there would move it.
 */
#include "StageDisplayComponent.h"

namespace fennik
{

void StageDisplayComponent::Handle::setTint (juce::Colour tint)
{
    // Keeps the hue but only 0.15 of the brightness, so the usual handle is a dark body inside a
    // line of the full tint. Under the mouse the body takes the tint itself and the line turns
    // white.
    const auto dark = tint.withMultipliedSaturation (0.3f).withMultipliedBrightness (0.15f);
    colours[normal] = { tint, dark, dark };
    colours[hovered] = { juce::Colours::white, tint, tint };
    colours[clicked] = colours[hovered];
    colours[disabled] = { tint.withMultipliedAlpha (0.5f), dark, dark };
}

StageDisplayComponent::StageDisplayComponent (const WidgetHost& widgetHost, std::size_t numStages, std::initializer_list<float> initialValues)
    : GraphicDisplayComponent (initialValues), host (widgetHost), stages (numStages)
{
    setTint (juce::Colours::white);
    setColour (handleTextColourId, juce::Colours::white);
    setColour (valueTextColourId, juce::Colours::white);
    setInterceptsMouseClicks (true, false);
    setRepaintsOnMouseActivity (true);
}

/** The window may close while the mouse holds a handle. */
StageDisplayComponent::~StageDisplayComponent() { endDrag(); }

// Replaces the whole stage, including the colours, text and centres of its handles, so whatever
// should survive has to be in the stage passed in. The index isn't checked and must be below
// getNumStages().
void StageDisplayComponent::setStage (std::size_t index, const Stage& stage)
{
    stages[index] = stage;
    updateCurve();
}

void StageDisplayComponent::setTint (juce::Colour tint)
{
    GraphicDisplayComponent::setTint (tint);

    for (auto& stage : stages)
        for (auto* handle : { &stage.handle, &stage.slopeHandle })
            handle->setTint (tint);
}

void StageDisplayComponent::setShowValueTexts (bool always, bool underMouse)
{
    showsAllTexts = always;
    showsTextsUnderMouse = underMouse;
    repaint();
}

// Takes a value from outside and calls no listener for it. More than one stage may show the same
// parameter, so the loop goes on after a match.
void StageDisplayComponent::setParameterValue (GlobalParameterId id, float newValue)
{
    GraphicDisplayComponent::setParameterValue (id, newValue);

    for (auto& stage : stages)
    {
        for (auto& value : stage.values)
        {
            // Values without a parameter all share noParameter, so that id must not match, or they
            // would all change together. An equal value leaves the curve as it is.
            if (value.id == id && id != noParameter && value.value != newValue)
            {
                value.value = newValue;
                updateCurve();
            }
        }
    }
}

void StageDisplayComponent::changeValue (StageValue& value, float newValue)
{
    // A stepped parameter snaps to its nearest step: with 4 steps, 0.6 becomes round (2.4) / 4 =
    // 0.5. With 0 steps the value stays continuous. Either way it ends between 0 and 1, however
    // far the mouse has gone.
    const auto numSteps = (float) host.getParameterNumSteps (value.id);
    newValue = juce::jlimit (0.0f, 1.0f, numSteps > 0.0f ? std::round (newValue * numSteps) / numSteps : newValue);

    // Small movements within one step end here, so listeners hear of a stepped parameter only when
    // it reaches another step.
    if (juce::approximatelyEqual (newValue, value.value))
        return;

    // Stored before the listeners are called: if one of them passes the same value back to
    // setParameterValue, the stages already hold it and nothing more happens to them.
    value.value = newValue;
    updateCurve();
    listeners.call ([&] (Listener& l) { l.displayValueChanged (value.id, newValue); });
}

//==============================================================================
int StageDisplayComponent::findHandle (juce::Point<float> point, Handle Stage::*handle) const
{
    constexpr float nearby = 4.0f;
    int found = -1;

    if (! showsHandles)
        return found;

    float shortest = std::numeric_limits<float>::max();

    // Of those on the same spot, the later one lies above.
    for (int i = (int) getNumUsedStages(); --i >= 0;)
    {
        const auto& candidate = stages[(std::size_t) i].*handle;
        // The longer side counts, and the reach is a circle around the centre: a handle of 15 by
        // 15 can be grabbed up to 7.5 + 4 = 11.5 pixels away. A size of 0 marks a handle that
        // isn't there.
        const auto distance = candidate.centre.getDistanceFrom (point), size = std::max (candidate.shape.size.x, candidate.shape.size.y);

        if (size > 0.0f && distance < shortest && distance <= size / 2.0f + nearby)
        {
            found = i;
            shortest = distance;
        }
    }

    return found;
}

// Tries the handles first and then the part of the curve under the mouse. A handle whose values
// are all fixed adds nothing, so the search goes on to the curve behind it.
std::vector<StageDisplayComponent::Target> StageDisplayComponent::findTargets (const juce::MouseEvent& event)
{
    const auto isBending = event.mods.isAltDown();
    std::vector<Target> found;
    makeCurveIfOld();

    const auto add = [&] (int stage, Direction direction)
    {
        // A slave hands the drag to the stage before it, and so on through a row of slaves: if
        // stages 2 and 3 are slaves in this direction, grabbing 3 moves the value of 1. Stage 0
        // has none before it and keeps its own.
        while (stage > 0 && stages[(std::size_t) stage].values[direction].behaviour == Behaviour::slave)
            --stage;

        if (! isFixed ((std::size_t) stage, direction))
            found.push_back ({ (std::size_t) stage, direction, stages[(std::size_t) stage].values[direction].value });
    };

    // Both kinds are looked up, but the main handle wins where they overlap, as it does in paint,
    // which draws it on top.
    const int grabbed = findHandle (event.position, &Stage::handle), bent = findHandle (event.position, &Stage::slopeHandle);

    if (grabbed >= 0 && ! isBending)
    {
        add (grabbed, horizontal);
        add (grabbed, vertical);
    }
    else if (grabbed >= 0 || bent >= 0)
    {
        // Reached with Alt on either handle, or without it on a bend handle alone. With Alt, the
        // main handle bends its own stage.
        add (grabbed >= 0 ? grabbed : bent, slope);
    }

    if (! found.empty())
        return found;

    if (const int stage = findSegment (event.position); stage >= 0)
    {
        if (! isBending)
        {
            add (stage, horizontal);
            add (stage, vertical);
        }

        // Where nothing else moves up and down, the bend does.
        if (isBending || isFixed ((std::size_t) stage, vertical))
            add (stage, slope);
    }

    return found;
}

// The way is measured in parts of the curve's area: 50 pixels to the right in an area 200 wide add
// 0.25. Pixels count downwards and values upwards, hence the minus. A slope follows the vertical
// way as well. The result may leave the range from 0 to 1; changeValue limits it.
float StageDisplayComponent::getMovedValue (std::size_t, Direction direction, float start, juce::Point<float> way) const
{
    const auto area = getCurveArea();
    return start + (direction == horizontal ? way.x / area.getWidth() : -way.y / area.getHeight());
}

void StageDisplayComponent::mouseMove (const juce::MouseEvent& event)
{
    // Targets compare by stage and direction, not by starting value, so a repaint comes only when
    // the mouse reaches something else.
    if (auto found = findTargets (event); found != targets)
    {
        targets = std::move (found);
        repaint();
    }
}

void StageDisplayComponent::mouseExit (const juce::MouseEvent&)
{
    // A drag may leave the component, and its targets are still needed to move the values and to
    // end the gestures.
    if (isDragging)
        return;

    targets.clear();
    repaint();
}

void StageDisplayComponent::mouseDown (const juce::MouseEvent& event)
{
    // A further button pressed during a drag must not begin the gestures a second time.
    if (! isEnabled() || ! event.mods.isLeftButtonDown() || isDragging)
        return;

    // Searched again, since the list from mouseMove may hold starting values that have changed in
    // the meantime.
    targets = findTargets (event);
    drag.start (event);
    isDragging = true;

    for (auto& target : targets)
        listeners.call ([&] (Listener& l) { l.displayGestureBegan (stages[target.stage].values[target.direction].id); });
}

void StageDisplayComponent::mouseDrag (const juce::MouseEvent& event)
{
    if (! isDragging)
        return;

    const auto way = drag.getOffset (event);
    makeCurveIfOld();

    // Another instrument, for one, may have fewer stages than the one in which the drag began.
    for (auto& target : targets)
        if (target.stage < getNumUsedStages())
            changeValue (stages[target.stage].values[target.direction], getMovedValue (target.stage, target.direction, target.start, way));
}

void StageDisplayComponent::mouseUp (const juce::MouseEvent& event)
{
    if (! isDragging)
        return;

    // A click with Ctrl that hasn't moved. The defaults are set before endDrag, so that listeners
    // get these changes inside the gesture.
    if (event.mods.isCtrlDown() && drag.getOffset (event).isOrigin())
    {
        for (auto& target : targets)
        {
            auto& value = stages[target.stage].values[target.direction];
            changeValue (value, host.getParameterDefaultValue (value.id));
        }
    }

    endDrag();
}

void StageDisplayComponent::endDrag()
{
    // The flag is cleared first, so a second call, such as the one from the destructor after a
    // normal mouseUp, ends no gesture twice.
    if (! std::exchange (isDragging, false))
        return;

    for (auto& target : targets)
        listeners.call ([&] (Listener& l) { l.displayGestureEnded (stages[target.stage].values[target.direction].id); });
}

//==============================================================================
bool StageDisplayComponent::isTouched (std::size_t stage, std::initializer_list<Direction> directions) const
{
    // Looks at the targets, not at the mouse itself. Over a slave it is therefore the stage that
    // leads it which counts as touched in that direction.
    return std::any_of (targets.begin(), targets.end(), [&] (auto& target)
    {
        return target.stage == stage && std::find (directions.begin(), directions.end(), target.direction) != directions.end();
    });
}

void StageDisplayComponent::paint (juce::Graphics& g)
{
    GraphicDisplayComponent::paint (g);

    if (! showsHandles)
        return;

    g.setFont (style.font);

    // Three passes over the stages, so that no bend handle covers a main handle of another stage
    // and no handle covers a text.
    for (std::size_t stage = 0; stage < getNumUsedStages(); ++stage)
        paintHandle (g, stage, &Stage::slopeHandle, { slope });

    for (std::size_t stage = 0; stage < getNumUsedStages(); ++stage)
        paintHandle (g, stage, &Stage::handle, { horizontal, vertical });

    for (std::size_t stage = 0; stage < getNumUsedStages(); ++stage)
    {
        // The place taken by the first texts and their handle goes on to the second call, which
        // moves the bend's text out of its way.
        const auto end = paintValueTexts (g, stage, &Stage::handle, { horizontal, vertical }, {});
        paintValueTexts (g, stage, &Stage::slopeHandle, { slope }, end);
    }
}

/** A flat stage has no handle for its bend. */
bool StageDisplayComponent::isVisible (std::size_t index, Handle Stage::*member, std::initializer_list<Direction> directions) const
{
    const auto& stage = stages[index];
    const auto& handle = stage.*member;
    const auto isBound = [&] (auto direction) { return stage.values[direction].id != noParameter; };

    return ! handle.shape.size.isOrigin() && getLocalBounds().toFloat().contains (handle.centre)
           && std::any_of (directions.begin(), directions.end(), isBound);
}

void StageDisplayComponent::paintHandle (juce::Graphics& g, std::size_t index, Handle Stage::*member,
                                         std::initializer_list<Direction> directions) const
{
    if (! isVisible (index, member, directions))
        return;

    const auto& handle = stages[index].*member;
    const auto touched = isTouched (index, directions);
    // The first that applies wins: disabled, then untouched, then held, then hovered.
    const auto& colours = handle.colours[! isEnabled() ? Handle::disabled : ! touched ? Handle::normal : isDragging ? Handle::clicked : Handle::hovered];
    handle.shape.draw (g, handle.centre, colours.line, colours.start, colours.end);

    g.setColour (findStateColour (handleTextColourId));
    g.drawText (handle.text, juce::Rectangle<float> (handle.shape.size.x, handle.shape.size.y).withCentre (handle.centre), juce::Justification::centred, false);
}

/** Beside the handle, on the side that has room for them. A flat curve runs between two of them, and below a single one. Where something
    else stands already, they move above or below it. Answers with the place that they and their handle take. */
juce::Rectangle<float> StageDisplayComponent::paintValueTexts (juce::Graphics& g, std::size_t index, Handle Stage::*member,
                                                               std::initializer_list<Direction> directions, juce::Rectangle<float> taken) const
{
    if (! isVisible (index, member, directions))
        return {};

    const auto& handle = stages[index].*member;
    const auto place = juce::Rectangle<float> (handle.shape.size.x, handle.shape.size.y).withCentre (handle.centre);
    const auto touched = isTouched (index, directions);

    if (! showsAllTexts && ! (showsTextsUnderMouse && touched))
        return place;

    const auto lineHeight = std::ceil (style.font.getHeight());
    juce::StringArray texts;
    float width = 0.0f;

    for (auto direction : directions)
        if (const auto& value = stages[index].values[direction]; value.id != noParameter)
            texts.add ((host.getParameterText (value.id, value.value) + " " + host.getParameterUnit (value.id)).trimEnd());

    for (auto& text : texts)
        width = std::max (width, style.font.getStringWidthFloat (text) + 1.0f);

    juce::Rectangle<float> box (width, lineHeight * (float) texts.size());
    // Measured from the centre: for a handle 15 wide, the text begins 13.25 pixels away, 5.75
    // beyond its edge. With the centre at 260, a text 40 wide would end at 313.25, so in a
    // component 300 wide it goes to the left.
    const auto reach = handle.shape.size.x * 0.75f + 2.0f;
    const auto isRight = handle.centre.x + reach + width <= (float) getWidth();
    const auto rise = texts.size() == 1 ? 0.6f * lineHeight : 0.0f;
    box.setCentre (handle.centre.translated ((isRight ? 1.0f : -1.0f) * (reach + width / 2.0f), -rise));

    // Above if the box fits between the top of the component and the taken place, otherwise below.
    if (box.intersects (taken))
        box.setY (taken.getY() >= box.getHeight() ? taken.getY() - box.getHeight() : taken.getBottom());

    box = box.constrainedWithin (getLocalBounds().toFloat());
    g.setColour (findColour (valueTextColourId).withMultipliedAlpha (touched ? 1.0f : 0.5f));

    auto rest = box;

    for (auto& text : texts)
        g.drawText (text, rest.removeFromTop (lineHeight), isRight ? juce::Justification::centredLeft : juce::Justification::centredRight, false);

    return place.getUnion (box);
}

} // namespace fennik
