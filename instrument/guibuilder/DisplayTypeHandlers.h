#pragma once

#include "ComponentTypeHandler.h"
#include "instrument/widgets/displays/LFODisplayComponent.h"
#include "instrument/widgets/displays/OscillatorDisplays.h"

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

private:
    const std::vector<const char*> attributes;
};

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

template <class Display>
struct WaveDisplayTypeHandler final : DisplayTypeHandler<Display>
{
    explicit WaveDisplayTypeHandler (GUIComponentBuilder& owner) : DisplayTypeHandler<Display> (owner, { "syncPitchIndex", "startPhaseIndex" }) {}
};

struct PulseDisplayTypeHandler final : DisplayTypeHandler<PulseDisplayComponent>
{
    explicit PulseDisplayTypeHandler (GUIComponentBuilder& owner) : DisplayTypeHandler (owner, { "pulsewidthIndex", "syncPitchIndex", "startPhaseIndex" }) {}
};

struct LFODisplayTypeHandler final : DisplayTypeHandler<LFODisplayComponent>
{
    explicit LFODisplayTypeHandler (GUIComponentBuilder&);
    void updateComponent (juce::Component&, const DefinitionElement&) override;
};

} // namespace fennik
