/*
 * Sets up the displays of an instrument from their elements and ties them to its parameters. An
 * update begins with the base class, which reads style and colours and binds the parameters;
 * stages and the extras of one kind of display follow and may overwrite what came before. Values
 * of bound parameters come in through setComponentValue. A stage display also reports its edits to
 * its handler, which is its listener and passes them on to the controls. Style and stages are read
 * as copies, changed and then set back whole.
 */
#include "DisplayTypeHandlers.h"

#include "GUIComponentBuilder.h"
#include "instrument/model/ParameterIndices.h"

namespace fennik
{

void GraphicDisplayTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ComponentTypeHandler::updateComponent (component, element);

    auto& display = static_cast<GraphicDisplayComponent&> (component);
    // Works on a copy that setStyle hands back in one go. The range, the base and the font keep
    // their present values when their attributes are missing, while line width and marker go back
    // to fixed defaults.
    auto style = display.getStyle();
    const auto topLeft = element.getPoint ("insetTopLeft", {}), bottomRight = element.getPoint ("insetBottomRight", {});

    style.lineWidth = element.getNumber ("lineWidth", usualLineWidth);

    // One of the two attributes is enough to replace all four insets, and the missing one counts
    // as 0, 0. Each point is told as x, y but stored y first: with only insetTopLeft="5,10", the
    // insets become 10, 5, 0, 0.
    if (element.has ("insetTopLeft") || element.has ("insetBottomRight"))
        style.insets = { topLeft.y, topLeft.x, bottomRight.y, bottomRight.x };

    style.lowest = element.getNumber ("yMin", style.lowest);
    style.highest = element.getNumber ("yMax", style.highest);
    style.base = element.getNumber ("yCenter", style.base);
    style.marker.size = element.getPoint ("handleSize", { 4, 4 }).toFloat();
    style.marker.radius = element.getNumber ("handleRadius", 4.0f);
    style.marker.angle = element.getNumber ("handleAngle");
    style.font = element.getFont ("font").value_or (style.font);
    display.setStyle (style);

    // The tint is set before the single colours, so that a colour told by its own attribute has
    // the last word.
    if (const auto tint = element.getColour ("tintColour", juce::Colours::green))
        display.setTint (*tint);

    using Display = GraphicDisplayComponent;
    constexpr std::pair<const char*, int> displayColours[] { { "lineColour", Display::lineColourId },
                                                      { "startColour", Display::startColourId },
                                                      { "endColour", Display::endColourId },
                                                      { "guideColour", Display::guideColourId },
                                                      { "handleLineColour", Display::handleLineColourId },
                                                      { "handleStartColour", Display::handleStartColourId },
                                                      { "handleEndColour", Display::handleEndColourId } };

    // A missing attribute leaves the display's colour alone. A name that the definition doesn't
    // know gives green.
    for (auto [name, id] : displayColours)
        if (const auto colour = element.getColour (name, juce::Colours::green))
            display.setColour (id, *colour);

    // The place in the list of attributes is also the number under which the display knows the
    // value. The lists in the constructors therefore have to keep the order that the component
    // expects; a name put in between would shift all that follow.
    for (std::size_t place = 0; place < attributes.size(); ++place)
    {
        const auto id = element.getParameter (attributes[place]);
        display.bindValue (place, id);
        builder.bindComponent (display, *this, id);
    }
}

void GraphicDisplayTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId id, float value)
{
    static_cast<GraphicDisplayComponent&> (component).setParameterValue (id, value);
}

//==============================================================================
namespace
{

// Stages count from 0 with at least two digits: stage 3 of "rate" is "rate03", stage 100 is
// "rate100".
juce::String numbered (const juce::String& name, std::size_t stage)    { return name + juce::String (stage).paddedLeft ('0', 2); }

using Handle = StageDisplayComponent::Handle;

/** False when the attribute is missing. */
bool readColour (juce::Colour& colour, const DefinitionElement& element, const juce::String& attribute)
{
    // The present colour is also the answer for an unknown name, so such a name changes nothing
    // but still counts as told.
    const auto told = element.getColour (attribute, colour);
    colour = told.value_or (colour);
    return told.has_value();
}

/** What a handle's normal colour becomes in another state. */
juce::Colour getColourIn (Handle::State state, juce::Colour normal)
{
    if (state == Handle::disabled)
        return normal.withMultipliedSaturation (0.0f).withMultipliedAlpha (0.5f);

    // A clicked handle is brightened twice as much as one under the mouse, so the two can be told
    // apart.
    return normal.brighter (state == Handle::clicked ? 0.5f : 0.25f);
}

/** The states whose colour was never told follow a normal one that is. */
void readColours (Handle& handle, juce::Colour Handle::Colours::*part, const DefinitionElement& element, const juce::String& name, std::size_t stage,
                  std::set<juce::String>& toldNames)
{
    constexpr std::pair<Handle::State, const char*> otherStates[] { { Handle::clicked, "Clicked" },
                                                                    { Handle::hovered, "Hovered" },
                                                                    { Handle::disabled, "Disabled" } };
    // The pointer to member picks line, start or end, so that one function serves all three parts
    // of a handle.
    auto& normal = handle.colours[Handle::normal].*part;
    const auto isNewNormal = readColour (normal, element, numbered (name + "Normal", stage));

    for (auto [state, suffix] : otherStates)
    {
        // The names are noted without the stage number, so a colour told once holds for later
        // stages too. If only "handleLineColourNormal00" is told, the other three states are
        // derived from it. If stage 2 then tells "handleLineColourClicked02", a new normal colour
        // in stage 3 changes hovered and disabled, but clicked stays as told.
        auto& colour = handle.colours[state].*part;

        if (readColour (colour, element, numbered (name + suffix, stage)))
            toldNames.insert (name + suffix);
        else if (isNewNormal && toldNames.count (name + suffix) == 0)
            colour = getColourIn (state, normal);
    }
}

/** What isn't told stays as it was in the stage before. */
void readHandle (Handle& handle, const DefinitionElement& element, const juce::String& name, std::size_t stage, std::set<juce::String>& toldColours)
{
    const auto read = [&] (float& number, const char* part) { number = element.getNumber (numbered (name + part, stage), number); };

    // The handle comes in with the values of the stage before, and each of them serves as the
    // default here. Sizes are whole numbers on the way through getPoint.
    handle.shape.size = element.getPoint (numbered (name + "Size", stage), handle.shape.size.toInt()).toFloat();
    read (handle.shape.radius, "Radius");
    read (handle.shape.angle, "Angle");
    read (handle.shape.lineWidth, "LineWidth");

    readColours (handle, &Handle::Colours::line, element, name + "LineColour", stage, toldColours);
    readColours (handle, &Handle::Colours::start, element, name + "StartColour", stage, toldColours);
    readColours (handle, &Handle::Colours::end, element, name + "EndColour", stage, toldColours);
}

// The limits are applied before the cast, so a negative count can't turn into a huge unsigned one.
// "0" and unreadable texts give one stage, a missing attribute three.
std::size_t getNumStages (const DefinitionElement& element)    { return (std::size_t) juce::jlimit (1, 128, element.getInt ("stageCount", 3)); }

} // namespace

StageDisplayTypeHandler::StageDisplayTypeHandler (GUIComponentBuilder& owner, std::vector<const char*> namesOfAttributes, const StageAttributes& names)
    : GraphicDisplayTypeHandler (owner, std::move (namesOfAttributes)), stageAttributes (names)
{
}

void StageDisplayTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    using Display = StageDisplayComponent;
    GraphicDisplayTypeHandler::updateComponent (component, element);

    auto& display = static_cast<Display&> (component);
    // From here on the display can report edits to the three gesture methods below.
    display.addListener (this);
    display.setShowValueTexts (element.isTrue ("showHandleValueText", false), element.isTrue ("showMouseOverHandleValueText", true));

    constexpr std::pair<const char*, int> textColours[] { { "handleTextColour", Display::handleTextColourId }, { "valueTextColour", Display::valueTextColourId } };

    for (auto [name, id] : textColours)
        if (const auto colour = element.getColour (name, juce::Colours::green))
            display.setColour (id, *colour);

    // These two travel through the loop and collect what the stages tell. They begin with the
    // first stage's handles as they are now, but with fresh shapes, so that shapes from an earlier
    // update don't leak into this one.
    auto handle = display.getStage (0).handle, slopeHandle = display.getStage (0).slopeHandle;
    handle.shape = { { 20.0f, 20.0f }, 2.0f, 0.0f, 2.0f };
    slopeHandle.shape = { { 20.0f, 20.0f }, 6.0f, 0.0f, 2.0f };
    // Has to live as long as the loop, since a colour told in one stage matters in those after it.
    // Both handles can share it, because their names begin differently.
    std::set<juce::String> toldColours;

    for (std::size_t i = 0; i < display.getNumStages(); ++i)
    {
        auto stage = display.getStage (i);

        for (std::size_t direction = 0; direction < Display::numDirections; ++direction)
        {
            auto& value = stage.values[direction];
            // A missing default keeps the value that the stage has. The id is stored with it, and
            // it is this id that the display gives back when the value is edited.
            value.value = element.getNumber (numbered (stageAttributes.defaults[direction], i), value.value);
            value.id = getStageParameter (element, i, direction);
            builder.bindComponent (display, *this, value.id);
        }

        for (auto [own, carried, name] : { std::tuple (&stage.handle, &handle, "handle"), { &stage.slopeHandle, &slopeHandle, "slopeHandle" } })
        {
            readHandle (*carried, element, name, i, toldColours);
            // Unlike shape and colours, the text isn't carried on: a stage that tells none gets an
            // empty one.
            carried->text = element.getText (numbered (juce::String (name) + "Text", i));
            *own = *carried;
        }

        display.setStage (i, stage);
    }
}

GlobalParameterId StageDisplayTypeHandler::getStageParameter (const DefinitionElement& element, std::size_t stage, std::size_t direction) const
{
    return element.getParameter (numbered (stageAttributes.indices[direction], stage));
}

void StageDisplayTypeHandler::displayGestureBegan (GlobalParameterId id)    { getControls().beginParameterGesture (id); }
void StageDisplayTypeHandler::displayValueChanged (GlobalParameterId id, float value)    { getControls().setParameterValue (id, value); }
void StageDisplayTypeHandler::displayGestureEnded (GlobalParameterId id)    { getControls().endParameterGesture (id); }

//==============================================================================
EnvelopeTypeHandler::EnvelopeTypeHandler (GUIComponentBuilder& owner)
    : StageDisplayTypeHandler (owner, { "stageCountIndex", "sustainLoopActiveIndex", "sustainLoopStartIndex", "sustainIndex", "releaseLoopActiveIndex",
                                        "releaseLoopStartIndex", "zoomIndex" },
                               { { "rate", "level", "slope", "" }, { "rateDefault", "levelDefault", "slopeDefault", "" } })
{
    // The base class falls back on this width when an element tells no lineWidth.
    usualLineWidth = 1.0f;
}

std::unique_ptr<juce::Component> EnvelopeTypeHandler::createComponent (const DefinitionElement& element)
{
    // The number of stages is settled here, and updates then loop over the stages that the display
    // has.
    return std::make_unique<EnvelopeComponent> (getControls(), getNumStages (element));
}

/** With autoIndex, the parameters of the first stage are followed by those of all others in the same order. */
GlobalParameterId EnvelopeTypeHandler::getStageParameter (const DefinitionElement& element, std::size_t stage, std::size_t direction) const
{
    const auto own = StageDisplayTypeHandler::getStageParameter (element, stage, direction);

    // The first stage is the base for counting, and an attribute written out for a stage goes
    // before the counted parameter.
    if (stage == 0 || ! element.isTrue ("autoIndex", false) || element.has (numbered (stageAttributes.indices[direction], stage)))
        return own;

    const auto first = StageDisplayTypeHandler::getStageParameter (element, 0, direction);
    // A stage takes up three parameters if the first one has a slope, otherwise two. With the
    // first rate at id 100, the rate of stage 2 is 100 + 3 * 2 = 106, or 104 without slopes. This
    // only works while the ids of the stages lie next to each other in that order.
    const auto numOfEach = StageDisplayTypeHandler::getStageParameter (element, 0, StageDisplayComponent::slope) != noParameter ? 3 : 2;
    // Without this test an offset would be added to noParameter, and the sum could be taken for a
    // real id.
    return first != noParameter ? first + numOfEach * (GlobalParameterId) stage : noParameter;
}

void EnvelopeTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    using Behaviour = StageDisplayComponent::Behaviour;
    StageDisplayTypeHandler::updateComponent (component, element);

    auto& envelope = static_cast<EnvelopeComponent&> (component);
    // The minimum is raised to 1 before the cast, so that neither 0 nor a negative number gets
    // through.
    envelope.setOptions ({ element.isTrue ("stageCountVariable", false), element.isTrue ("stageCountEditable", true),
                           element.isTrue ("lastStageLevelIsAlwaysZero", false), (std::size_t) std::max (1, element.getInt ("minStageCount", 1)) });

    constexpr std::pair<const char*, int> loopColours[] { { "sustainLoopLineColour", EnvelopeComponent::sustainLineColourId },
                                                          { "sustainLoopStartColour", EnvelopeComponent::sustainStartColourId },
                                                          { "sustainLoopEndColour", EnvelopeComponent::sustainEndColourId },
                                                          { "releaseLoopLineColour", EnvelopeComponent::releaseLineColourId },
                                                          { "releaseLoopStartColour", EnvelopeComponent::releaseStartColourId },
                                                          { "releaseLoopEndColour", EnvelopeComponent::releaseEndColourId } };

    for (auto [name, id] : loopColours)
        if (const auto colour = element.getColour (name, juce::Colours::green))
            envelope.setColour (id, *colour);

    const std::map<juce::String, Behaviour> behaviours { { "relative", Behaviour::relative }, { "absolute", Behaviour::absolute },
                                                         { "slave", Behaviour::slave },       { "limit", Behaviour::limit } };

    // A second round over the stages that the base class has already filled. getStage brings back
    // their bindings and handles, so setting the stage again below doesn't lose them.
    for (std::size_t i = 0; i < envelope.getNumStages(); ++i)
    {
        auto stage = envelope.getStage (i);

        for (auto [direction, name] : { std::pair (StageDisplayComponent::horizontal, juce::String ("horizontal")), { StageDisplayComponent::vertical, "vertical" } })
        {
            auto& value = stage.values[direction];
            const auto behaviour = behaviours.find (element.getText (numbered (name + "Behaviour", i)));

            // A missing or unknown word leaves the behaviour as it is, just as offset, bounds and
            // guide stay when they aren't told.
            value.behaviour = behaviour != behaviours.end() ? behaviour->second : value.behaviour;
            value.offset = element.getNumber (numbered (name + "Offset", i), value.offset);
            value.bounds = element.getNumber (numbered (name + "Bounds", i), value.bounds);
            value.hasGuide = element.isTrue (numbered (name + "Guide", i), value.hasGuide);
        }

        // The definition tells slopes around 0, the display holds them around 0.5: -1 becomes 0,
        // -0.5 becomes 0.25 and 1 becomes 1. The base class has stored the number unconverted, so
        // this has to come after it.
        if (const auto slopeDefault = numbered ("slopeDefault", i); element.has (slopeDefault))
            stage.values[StageDisplayComponent::slope].value = 0.5f + 0.5f * element.getNumber (slopeDefault);

        // Takes the place of a text read from the element. People count from one, so stage 0 shows
        // "1"; slope handles keep their text.
        if (element.isTrue ("showHandleNumber", false))
            stage.handle.text = juce::String (i + 1);

        envelope.setStage (i, stage);
    }
}

//==============================================================================
std::unique_ptr<juce::Component> FennikEqualizerTypeHandler::createComponent (const DefinitionElement& element)
{
    return std::make_unique<FennikEqualizerComponent> (getControls(), getNumStages (element));
}

void FennikEqualizerTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    FennikFilterTypeHandler::updateComponent (component, element);
    auto& equaliser = static_cast<FennikEqualizerComponent&> (component);

    // Each band starts from its own present colours and not from those of the band before, so a
    // colour told for band 0 doesn't spread to the others.
    for (std::size_t band = 0; band < equaliser.getNumStages(); ++band)
    {
        auto ownColours = equaliser.getBandColours (band);
        readColour (ownColours.line, element, numbered ("lineColourNormal", band));
        readColour (ownColours.start, element, numbered ("startColourNormal", band));
        readColour (ownColours.end, element, numbered ("endColourNormal", band));
        equaliser.setBandColours (band, ownColours);
    }
}

//==============================================================================
OscilloscopeTypeHandler::OscilloscopeTypeHandler (GUIComponentBuilder& owner)
    : DisplayTypeHandler (owner, { "sampleIndex", "bufferIndex", "zoomIndex", "yScaleIndex", "yCenterIndex", "triggerIndex", "triggerOffsetIndex" })
{
}

void OscilloscopeTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    DisplayTypeHandler::updateComponent (component, element);

    auto& scope = static_cast<OscilloscopeComponent&> (component);
    scope.setContinuous (element.isTrue ("continuous", true));
    scope.setInterpolated (element.isTrue ("interpolate", true));
    // The trigger is set on each update, also when the attribute is missing. The zoom below is
    // only touched when it is told, so the present one survives an update without it.
    scope.setValue (OscilloscopeComponent::trigger, element.isTrue ("trigger", false) ? 1.0f : 0.0f);

    if (element.has ("zoom"))
        scope.setValue (OscilloscopeComponent::zoom, element.getNumber ("zoom"));
}

void OscilloscopeTypeHandler::showSamples (juce::Component& component, const float* samples, int numSamples)
{
    // The count must not be negative, since the cast would make it a huge one.
    static_cast<OscilloscopeComponent&> (component).pushSamples (samples, (std::size_t) numSamples);
}

void GraphTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    DisplayTypeHandler::updateComponent (component, element);

    const auto getTicks = [&element] (const juce::String& name)
    {
        // The name is put together from the axis and the part, as in "markerXCount" or
        // "subDivYSize". The flag is true only for a shape that is told and isn't "line", so ticks
        // without a shape are lines. A missing count gives no ticks.
        return GraphComponent::Ticks { element.getInt (name + "Count"), element.has (name + "Shape") && element.getText (name + "Shape") != "line",
                                       element.getNumber (name + "Size", 4.0f), element.getNumber (name + "Offset") };
    };

    const auto getAxis = [&] (const juce::String& name)
    { return GraphComponent::Axis { element.isTrue ("show" + name + "Axis", false), getTicks ("marker" + name), getTicks ("subDiv" + name) }; };

    // A missing attribute means bottom left here, where getJustification alone would answer
    // centred.
    const auto getSide = [&element] (const char* name)
    { return element.has (name) ? element.getJustification (name) : juce::Justification (juce::Justification::bottomLeft); };

    static_cast<GraphComponent&> (component).setAxes (getAxis ("X"), getAxis ("Y"), getSide ("axisJustification"), getSide ("markerJustification"));
}

//==============================================================================
static constexpr auto recordedMovements = getParameterId (DocumentType::instrument, 0, InstrumentParameter::modSeqPattern);

XYPathTypeHandler::XYPathTypeHandler (GUIComponentBuilder& owner)
    : GraphicDisplayTypeHandler (owner, { "activeIndex", "recordIndex", "cycleActiveIndex", "cycleEndIndex", "positionIndex", "xIndex", "yIndex" })
{
}

std::unique_ptr<juce::Component> XYPathTypeHandler::createComponent (const DefinitionElement&)    { return std::make_unique<XYPathComponent> (getControls()); }

void XYPathTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    GraphicDisplayTypeHandler::updateComponent (component, element);
    // This parameter is fixed and not named by an attribute, so the loop of the base class doesn't
    // bind it. Without this line the path wouldn't learn of new recordings.
    builder.bindComponent (component, *this, recordedMovements);
}

void XYPathTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId id, float value)
{
    GraphicDisplayTypeHandler::setComponentValue (component, id, value);

    // The movements are kept as text, which a float can't carry. The value only tells that
    // something has changed, and the lanes are built anew from the parameter's string.
    if (id == recordedMovements)
        static_cast<XYPathComponent&> (component).setLanes (AutomationLanes (getControls().getParameterString (id)));
}

//==============================================================================
LFODisplayTypeHandler::LFODisplayTypeHandler (GUIComponentBuilder& owner)
    : DisplayTypeHandler (owner, { "shapeIndex", "rateIndex", "symmetryIndex", "amountIndex", "saturationIndex", "startPhaseIndex", "activeIndex",
                                   "phaseIndex", "outputIndex" })
{
}

void LFODisplayTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    DisplayTypeHandler::updateComponent (component, element);
    // Set anew on each update, so leaving both attributes out brings back the range from 0 to 1.
    static_cast<LFODisplayComponent&> (component).setActiveRange ({ element.getNumber ("activeMinValue", 0.0f), element.getNumber ("activeMaxValue", 1.0f) });
}

} // namespace fennik
