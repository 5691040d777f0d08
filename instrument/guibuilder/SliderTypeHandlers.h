#pragma once

#include "ComponentTypeHandler.h"

namespace fennik
{

/** Sliders of one, two or three thumbs, each of which moves a parameter. */
class SliderTypeHandler : public ComponentTypeHandler, private juce::Slider::Listener
{
public:
    explicit SliderTypeHandler (GUIComponentBuilder&);

    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
    void setComponentValue (juce::Component&, GlobalParameterId, float) override;

private:
    void bindValue (juce::Slider&, const DefinitionElement&);

    /** Where several thumbs belong, from the lowest to the highest: at the values of their parameters. Those can pass each other, but
        thumbs can't: the one that was dragged last then holds the others up. While it is dragged, it is where the user has it.
    */
    std::vector<double> findPlaces (const juce::Slider&, bool isDragged) const;

    void sliderValueChanged (juce::Slider*) override;
    void sliderDragStarted (juce::Slider*) override;
    void sliderDragEnded (juce::Slider*) override;
};

/** A knob or fader with all that the instrument's own sliders can. */
class ParameterSliderTypeHandler : public SliderTypeHandler
{
public:
    explicit ParameterSliderTypeHandler (GUIComponentBuilder& owner) : SliderTypeHandler (owner) {}
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
};

class LabelSliderTypeHandler : public ParameterSliderTypeHandler
{
public:
    using ParameterSliderTypeHandler::ParameterSliderTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
};

class WheelTypeHandler : public ParameterSliderTypeHandler
{
public:
    using ParameterSliderTypeHandler::ParameterSliderTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
};

class ImageSliderTypeHandler : public ParameterSliderTypeHandler
{
public:
    using ParameterSliderTypeHandler::ParameterSliderTypeHandler;
    std::unique_ptr<juce::Component> createComponent (const DefinitionElement&) override;
    void updateComponent (juce::Component&, const DefinitionElement&) override;
};

} // namespace fennik
