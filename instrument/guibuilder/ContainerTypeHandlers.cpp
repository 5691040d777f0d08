/*
 * Makes the components that frame, group or scroll others, and the still pictures. createComponent
 * builds the bare component, and gives null for a picture that can't be found or read.
 * updateComponent lets the base class apply the element first and then adds what is special to
 * scroll views and groups. It casts without a check, so it must get a component that the same
 * handler created.
 */
#include "ContainerTypeHandlers.h"

#include "InstrumentPictures.h"
#include "instrument/widgets/WidgetProperties.h"

namespace fennik
{

namespace
{

class Frame : public juce::Component
{
public:
    enum ColourIds
    {
        backgroundColourId = 0
    };

    // With a colour set on the component itself, findColour needn't ask the look for id 0.
    Frame()    { setColour (backgroundColourId, juce::Colours::black); }

    void paint (juce::Graphics& g) override    { g.fillAll (findColour (backgroundColourId)); }
};

class ScrollView : public juce::Viewport
{
    /** The fourth child is the first that isn't the view's own. */
    void childrenChanged() override
    {
        // A viewport starts with three children: the holder of its content and two scrollbars. A
        // widget added to it becomes the fourth, at index 3. Removing that one calls this method
        // again, now with three children, so the inner call returns at once. As the count is back
        // at three afterwards, a later widget takes the same path and replaces the content.
        if (getNumChildComponents() != 4)
            return;

        auto* content = getChildComponent (3);
        removeChildComponent (content);
        // False leaves the content with its owner, so the view doesn't delete it.
        setViewedComponent (content, false);
    }
};

class Picture : public juce::Component
{
public:
    explicit Picture (std::unique_ptr<juce::Drawable> content) : drawable (std::move (content)) {}

    void paint (juce::Graphics& g) override    { drawable->drawWithin (g, getLocalBounds().toFloat(), juce::RectanglePlacement::centred, 1.0f); }

private:
    const std::unique_ptr<juce::Drawable> drawable;
};

} // namespace

FrameTypeHandler::FrameTypeHandler (GUIComponentBuilder& owner) : ComponentTypeHandler (owner)
{
    addColour (Frame::backgroundColourId, "backgroundColour");
}

std::unique_ptr<juce::Component> FrameTypeHandler::createComponent (const DefinitionElement&)    { return std::make_unique<Frame>(); }

std::unique_ptr<juce::Component> ScrollViewTypeHandler::createComponent (const DefinitionElement&)    { return std::make_unique<ScrollView>(); }

void ScrollViewTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ComponentTypeHandler::updateComponent (component, element);

    auto& view = static_cast<juce::Viewport&> (component);
    view.setScrollBarsShown (element.isTrue ("showVerticalScrollbar", false), element.isTrue ("showHorizontalScrollbar", false),
                             element.isTrue ("allowVerticalScrollingWithoutScrollbar", false),
                             element.isTrue ("allowHorizontalScrollingWithoutScrollbar", false));
    // A missing width reads as 0, for which the viewport takes the look's own width.
    view.setScrollBarThickness (element.getInt ("scrollbarWidth"));
}

GroupTypeHandler::GroupTypeHandler (GUIComponentBuilder& owner) : ComponentTypeHandler (owner)
{
    addColour (juce::GroupComponent::outlineColourId, "outlineColour");
    addColour (juce::GroupComponent::textColourId, "textColour");
}

std::unique_ptr<juce::Component> GroupTypeHandler::createComponent (const DefinitionElement&)    { return std::make_unique<juce::GroupComponent>(); }

void GroupTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ComponentTypeHandler::updateComponent (component, element);

    auto& group = static_cast<juce::GroupComponent&> (component);
    auto& properties = group.getProperties();
    group.setText (element.getText ("text"));
    // For a missing attribute getJustification would say centred, so the usual place at the left
    // needs its own case.
    group.setTextLabelPosition (element.has ("justification") ? element.getJustification ("justification") : juce::Justification::centredLeft);
    properties.set (WidgetProperties::roundRadius, element.getNumber ("roundRadius"));

    if (const auto accent = element.getColour ("accentColour", juce::Colours::transparentBlack))
        properties.set (WidgetProperties::accentColour, accent->toString());

    if (const auto font = element.getFont ("font"))
        properties.set (WidgetProperties::font, font->toString());
}

std::unique_ptr<juce::Component> DrawableTypeHandler::createComponent (const DefinitionElement& element)
{
    const auto* file = InstrumentPictures::find (element.getText ("shape").toStdString());
    auto drawable = file != nullptr ? juce::Drawable::createFromImageData (file->data, (size_t) file->size) : nullptr;
    // Both an unknown shape and unreadable data end as null here, so Picture can draw without a
    // test.
    return drawable != nullptr ? std::make_unique<Picture> (std::move (drawable)) : nullptr;
}

} // namespace fennik
