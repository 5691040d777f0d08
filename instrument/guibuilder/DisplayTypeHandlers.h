/*
 * Connects display widgets with the definition elements that describe them and the parameters that
 * drive them. GraphicDisplayTypeHandler holds a list of attribute names, in which a name's place
 * is the number of the value it drives. StageDisplayTypeHandler adds the way back: it listens to
 * its displays and is told, by parameter, what the user drags. DisplayTypeHandler makes the plain
 * displays, so the handlers derived from it mainly supply their names. The builder registers one
 * handler for a tag and uses it for every widget of that tag, so state of a single widget doesn't
 * belong in a handler.
 */
#pragma once

#include "ComponentTypeHandler.h"
#include "instrument/widgets/displays/CompressorComponent.h"
#include "instrument/widgets/displays/EnvelopeComponent.h"
#include "instrument/widgets/displays/FilterDisplays.h"
#include "instrument/widgets/displays/GraphComponent.h"
#include "instrument/widgets/displays/LFODisplayComponent.h"
#include "instrument/widgets/displays/OscilloscopeComponent.h"
#include "instrument/widgets/displays/OscillatorDisplays.h"
#include "instrument/widgets/displays/XYPathComponent.h"

namespace fennik
{

/** Curves that follow parameters. */
class GraphicDisplayTypeHandler : public ComponentTypeHandler
{
public:
    void updateComponent (juce::Component&, const DefinitionElement&) override;
    void setComponentValue (juce::Component&, GlobalParameterId, float) override;

protected:
    /** The attributes name what drives the display's values, in their order. */
    GraphicDisplayTypeHandler (GUIComponentBuilder& owner, std::vector<const char*> namesOfAttributes)
        : ComponentTypeHandler (owner), attributes (std::move (namesOfAttributes)) {}

    float usualLineWidth = 2.0f;

private:
    // The order is a contract with the display. "syncPitchIndex" stands first for the triangle and
    // second for the pulse, so a name that is added or moved here shifts the values after it.
    const std::vector<const char*> attributes;
};

/** Curves that can be grabbed. Attributes of a stage end with its number: xIndex00. */
class StageDisplayTypeHandler : public GraphicDisplayTypeHandler, private StageDisplayComponent::Listener
{
public:
    void updateComponent (juce::Component&, const DefinitionElement&) override;

protected:
    using Stage = StageDisplayComponent::Stage;

    /** The attributes that name a stage's parameters and what it stays at without them, for each of its directions. */
    struct StageAttributes
    {
        // Both arrays are read by direction, so the places must match: for the filter, direction 1
        // is "yIndex" with "yDefault". The names stand here without the number of the stage.
        std::array<const char*, StageDisplayComponent::numDirections> indices, defaults;
    };

    StageDisplayTypeHandler (GUIComponentBuilder&, std::vector<const char*> namesOfAttributes, const StageAttributes&);

    // Finds the parameter behind one direction of one stage. It is virtual so that a display whose
    // attributes don't follow the numbered pattern can do its own lookup, as the envelope's
    // handler does.
    virtual GlobalParameterId getStageParameter (const DefinitionElement&, std::size_t stage, std::size_t direction) const;

    const StageAttributes stageAttributes;

private:
    // The three calls carry the parameter's id instead of the display, which is enough for one
    // handler to serve several displays at once. The base is private, so other code can't use the
    // handler as a listener.
    void displayGestureBegan (GlobalParameterId) override;
    void displayValueChanged (GlobalParameterId, float value) override;
    void displayGestureEnded (GlobalParameterId) override;
};

class EnvelopeTypeHandler final : public StageDisplayTypeHandler
{
public:
    explicit EnvelopeTypeHandler (GUIComponentBuilder&);
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;

private:
    GlobalParameterId getStageParameter (const DefinitionElement&, std::size_t stage, std::size_t direction) const override;
};

// The list for GraphicDisplayTypeHandler is empty because everything here belongs to a stage: the
// x of stage 0 comes from "xIndex00", or from its default where no parameter is named. The class
// isn't final, as the equalizer builds on it.
class FennikFilterTypeHandler : public StageDisplayTypeHandler
{
public:
    explicit FennikFilterTypeHandler (GUIComponentBuilder& owner)
        : StageDisplayTypeHandler (owner, {}, { { "xIndex", "yIndex", "sIndex", "typeIndex" }, { "xDefault", "yDefault", "sDefault", "typeDefault" } }) {}

    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override    { return std::make_unique<FennikFilterComponent> (getControls()); }
};

// Takes over the filter's constructor, and with it the same attribute names, but makes its own
// component.
class FennikEqualizerTypeHandler final : public FennikFilterTypeHandler
{
public:
    using FennikFilterTypeHandler::FennikFilterTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
};

// Display needs a constructor without arguments and must be a juce::Component. The inherited
// constructor stays protected, as it is in the base, so a display gets a derived handler that
// passes the names, even if there are none.
template <class Display>
class DisplayTypeHandler : public GraphicDisplayTypeHandler
{
public:
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override    { return std::make_unique<Display>(); }

protected:
    using GraphicDisplayTypeHandler::GraphicDisplayTypeHandler;
};

struct SineDisplayTypeHandler final : DisplayTypeHandler<SineDisplayComponent>
{
    explicit SineDisplayTypeHandler (GUIComponentBuilder& owner)
        : DisplayTypeHandler (owner, { "symmetryIndex", "slopeIndex", "saturationIndex", "syncPitchIndex", "startPhaseIndex" }) {}
};

// Serves the shapes that have no parameters of their own beyond sync and phase. The base must be
// written with its argument here, since a template doesn't look up names in a base that depends on
// its parameter.
template <class Display>
struct WaveDisplayTypeHandler final : DisplayTypeHandler<Display>
{
    explicit WaveDisplayTypeHandler (GUIComponentBuilder& owner) : DisplayTypeHandler<Display> (owner, { "syncPitchIndex", "startPhaseIndex" }) {}
};

// The pulse width comes first, which makes the sync pitch value 1 and the start phase value 2.
struct PulseDisplayTypeHandler final : DisplayTypeHandler<PulseDisplayComponent>
{
    explicit PulseDisplayTypeHandler (GUIComponentBuilder& owner) : DisplayTypeHandler (owner, { "pulsewidthIndex", "syncPitchIndex", "startPhaseIndex" }) {}
};

struct CompressorTypeHandler final : DisplayTypeHandler<CompressorComponent>
{
    explicit CompressorTypeHandler (GUIComponentBuilder& owner)
        : DisplayTypeHandler (owner, { "thresholdIndex", "ratioIndex", "gainIndex", "makeUpGainIndex", "softKneeIndex" }) {}
};

struct OscilloscopeTypeHandler final : DisplayTypeHandler<OscilloscopeComponent>
{
    explicit OscilloscopeTypeHandler (GUIComponentBuilder&);
    void updateComponent (juce::Component&, const DefinitionElement&) override;
    // Samples take a path of their own: GUIComponentBuilder::showSamples passes them to the
    // widgets bound to the id, beside the single values of setComponentValue.
    void showSamples (juce::Component&, const float* samples, int numSamples) override;
};

// With no names in the list, no parameter drives a value through the attributes.
struct GraphTypeHandler final : DisplayTypeHandler<GraphComponent>
{
    explicit GraphTypeHandler (GUIComponentBuilder& owner) : DisplayTypeHandler (owner, {}) {}
    void updateComponent (juce::Component&, const DefinitionElement&) override;
};

/** Shows the movements that the instrument has recorded, whichever parameters are chosen. */
class XYPathTypeHandler final : public GraphicDisplayTypeHandler
{
public:
    explicit XYPathTypeHandler (GUIComponentBuilder&);
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
    void setComponentValue (juce::Component&, GlobalParameterId, float) override;
};

struct LFODisplayTypeHandler final : DisplayTypeHandler<LFODisplayComponent>
{
    explicit LFODisplayTypeHandler (GUIComponentBuilder&);
    void updateComponent (juce::Component&, const DefinitionElement&) override;
};

} // namespace fennik
