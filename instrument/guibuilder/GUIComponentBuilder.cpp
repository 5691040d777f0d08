/*
 * Turns the XML definition into a tree of widgets and passes parameter values on to them. The tag
 * of an element selects a handler, which creates the widget, sets it up from the attributes and
 * then builds the children through buildChildComponents again. Widgets are bound to parameter ids
 * along the way, and refreshAllComponents gives them their first values once the whole tree
 * stands. Bindings hold plain pointers to widgets and handlers, so they must go before the
 * widgets, and the widgets before the handlers.
 */
#include "GUIComponentBuilder.h"

#include "ButtonTypeHandlers.h"
#include "ContainerTypeHandlers.h"
#include "DisplayTypeHandlers.h"
#include "KeyboardTypeHandler.h"
#include "FileTypeHandlers.h"
#include "MeterTypeHandlers.h"
#include "RowsTypeHandler.h"
#include "SliderTypeHandlers.h"
#include "SwitchTypeHandlers.h"
#include "TextTypeHandlers.h"
#include "XYTypeHandlers.h"

#include "instrument/widgets/looks/AurikLookAndFeel.h"
#include "platform/files/SafeValueTree.h"

namespace fennik
{

// The handlers are made last, in the body, as each one receives a reference to this builder and
// may use it at once.
GUIComponentBuilder::GUIComponentBuilder (InstrumentControls& instrument, juce::Component& parent)
    : controls (instrument), parentComponent (parent)
{
    registerHandlers();
}

// Clearing by hand, while handlers and bindings are still there, lets text that is being typed
// reach the instrument and fixes the order in which widgets go.
GUIComponentBuilder::~GUIComponentBuilder()    { clear(); }

// The names are the tags of the definition and must match exactly. A handler that isn't listed
// here can't be reached, and a name that is registered twice keeps the later handler.
void GUIComponentBuilder::registerHandlers()
{
    registerHandler<ComponentTypeHandler> ("component");
    registerHandler<FrameTypeHandler> ("frame");
    registerHandler<ScrollViewTypeHandler> ("scrollview");
    registerHandler<RowsTypeHandler> ("rows");
    registerHandler<GroupTypeHandler> ("group");
    registerHandler<LabelTypeHandler> ("label");
    registerHandler<SliderTypeHandler> ("slider");
    registerHandler<TextButtonTypeHandler> ("textbutton");
    registerHandler<ImageButtonTypeHandler> ("imagebutton");
    registerHandler<ShapeButtonTypeHandler> ("shapebutton");
    registerHandler<DrawableTypeHandler> ("drawable");
    registerHandler<DrawableButtonTypeHandler> ("drawablebutton");
    registerHandler<TextEditorTypeHandler> ("texteditor");
    registerHandler<FileTreeTypeHandler> ("filetree");
    registerHandler<MidiKeyboardTypeHandler> ("keyboard");
    registerHandler<ParameterSliderTypeHandler> ("parameterslider");
    registerHandler<LabelSliderTypeHandler> ("labelslider");
    registerHandler<WheelTypeHandler> ("wheel");
    registerHandler<LEDTypeHandler> ("led");
    registerHandler<ImageSliderTypeHandler> ("imageslider");
    registerHandler<VisiblerTypeHandler> ("visibler");
    registerHandler<EnablerTypeHandler> ("enabler");
    registerHandler<PresetTableTypeHandler> ("presettable");
    registerHandler<PresetBrowserTypeHandler> ("presetbrowser");
    registerHandler<DownloadManagerTypeHandler> ("downloadmanager");
    registerHandler<VUMeterTypeHandler> ("vumeter");
    registerHandler<SoundSourceTypeHandler> ("soundsource");
    registerHandler<FileDropTypeHandler> ("filedrop");
    registerHandler<XYPadTypeHandler> ("xypad");
    registerHandler<RingTypeHandler> ("xyring");
    registerHandler<SineDisplayTypeHandler> ("sinedisplay");
    registerHandler<WaveDisplayTypeHandler<TriangleDisplayComponent>> ("triangledisplay");
    registerHandler<PulseDisplayTypeHandler> ("pulsedisplay");
    registerHandler<WaveDisplayTypeHandler<SawDownDisplayComponent>> ("sawdowndisplay");
    registerHandler<LFODisplayTypeHandler> ("lfodisplay");
    registerHandler<EnvelopeTypeHandler> ("envelope");
    registerHandler<CompressorTypeHandler> ("compressor");
    registerHandler<XYPathTypeHandler> ("xypath");
    registerHandler<OscilloscopeTypeHandler> ("oscilloscope");
    registerHandler<GraphTypeHandler> ("graph");
    registerHandler<FennikFilterTypeHandler> ("fennikfilter");
    registerHandler<FennikEqualizerTypeHandler> ("fennikeq");
}

// A handler must not build or clear from here, as that would change the list during the loop.
void GUIComponentBuilder::finishTyping()
{
    for (auto& widget : widgets)
        widget.handler->finishTyping (*widget.component);
}

void GUIComponentBuilder::clear()
{
    // Comes first because taking over a text may change parameters, which needs widgets and
    // bindings intact.
    finishTyping();
    // From here on a changed parameter finds no widget, so nothing is sent to one that is being
    // destroyed.
    bindings.clear();

    // Children go before the parents that they lie in.
    while (! widgets.empty())
        widgets.pop_back();
}

bool GUIComponentBuilder::build (const juce::String& text, const juce::File& pictureFolder)
{
    constexpr corvane::TreeLimits limits { 16 << 20, 64, 200000 };
    const auto definition = corvane::parseUntrustedXml (text, limits);

    // The parse comes before clear(), so a text that fails leaves the present widgets standing.
    if (definition == nullptr)
        return false;

    clear();
    // Lives for this call only, like the elements made from it. Whatever a widget needs later must
    // be copied.
    const DefinitionResources resources (*definition, pictureFolder);

    // Set before the widgets are made, so that they find the typeface when they arrange
    // themselves. A definition that names none leaves the previous one in place.
    if (auto* look = dynamic_cast<AurikLookAndFeel*> (&juce::LookAndFeel::getDefaultLookAndFeel()); look != nullptr && resources.defaultTypeface.isNotEmpty())
        look->setDefaultTypeface (resources.defaultTypeface);

    // Without "frames" the result is an empty window: the old widgets are gone, getRoot() gives
    // null, and the build still counts as a success.
    if (const auto* frames = definition->getChildByName ("frames"))
        buildChildComponents (parentComponent, *frames, resources);

    refreshAllComponents();
    return true;
}

// This is a real build, so it replaces the present widgets, and it has no picture folder. The
// setter points unusedNames at the local list and puts it back to null on return. A text that
// can't be parsed gives an empty list.
juce::StringArray GUIComponentBuilder::findUnusedNames (const juce::String& definition)
{
    juce::StringArray names;
    const juce::ScopedValueSetter<juce::StringArray*> looking (unusedNames, &names, nullptr);
    build (definition, {});
    return names;
}

// Needs unusedNames to be set. An unknown <knob bounds="0 0 9 9" min="1"> adds three entries:
// "<knob> at 0 0 9 9", and the same followed by ": bounds" and by ": min". For a known tag, only
// the attributes missing from the used names are added.
void GUIComponentBuilder::noteUnusedNames (const juce::XmlElement& element, const std::set<juce::String>& used) const
{
    const auto place = "<" + element.getTagName() + "> at " + element.getStringAttribute ("bounds");

    if (handlers.count (element.getTagName()) == 0)
        unusedNames->add (place);

    for (int i = 0; i < element.getNumAttributes(); ++i)
        if (const auto& name = element.getAttributeName (i); used.count (name) == 0)
            unusedNames->add (place + ": " + name);
}

// Adds the widgets in the order of the definition, each parent ahead of its children. clear() and
// getRoot() rely on that order.
void GUIComponentBuilder::buildChildComponents (juce::Component& parent, const juce::XmlElement& elements, const DefinitionResources& resources)
{
    for (auto* child : elements.getChildIterator())
    {
        const auto handler = handlers.find (child->getTagName());

        // An unknown element is skipped with everything inside it; its children are neither built
        // nor listed.
        if (handler == handlers.end())
        {
            if (unusedNames != nullptr)
                noteUnusedNames (*child, {});

            continue;
        }

        std::set<juce::String> used;
        // The element notes in the set which attributes it is asked for, but only while unused
        // names are being looked for.
        const DefinitionElement element (*child, resources, unusedNames != nullptr ? &used : nullptr);
        auto component = handler->second->createComponent (element);

        if (component == nullptr)
            continue;

        // The reference is to the component itself, not to its entry in the vector. It stays valid
        // when the children below are appended and the vector moves its entries.
        auto& widget = *widgets.emplace_back (Widget { std::move (component), handler->second.get() }).component;

        // Many widgets make their parts, and arrange them, as their look says. It would come too late with the parent.
        if (auto& look = parent.getLookAndFeel(); &look != &juce::LookAndFeel::getDefaultLookAndFeel())
            widget.setLookAndFeel (&look);

        handler->second->updateComponent (widget, element);

        // Must wait until the handler has created and updated the widget, or attributes that are
        // read there would be listed as unused.
        if (unusedNames != nullptr)
            noteUnusedNames (*child, used);

        handler->second->buildChildren (widget, *child, resources);
        // Joins the parent with its children already inside. addChildComponent doesn't make the
        // widget visible; that is decided elsewhere.
        parent.addChildComponent (widget);
    }
}

// The first entry is the first element that gave a widget, since parents are stored before their
// children.
juce::Component* GUIComponentBuilder::getRoot() const    { return widgets.empty() ? nullptr : widgets.front().component.get(); }

// Binding the same widget to an id twice has no effect, so it isn't told a value twice. A widget
// may still be bound to several ids.
void GUIComponentBuilder::bindComponent (juce::Component& component, ComponentTypeHandler& handler, GlobalParameterId id)
{
    if (id == noParameter)
        return;

    auto& bound = bindings[id];

    if (std::none_of (bound.begin(), bound.end(), [&] (auto& binding) { return binding.component == &component; }))
        bound.push_back ({ &component, &handler });
}

// The id goes along because a widget with several parameters must know which one has changed. Ids
// without widgets are ignored. Handlers must not bind or build during the loop.
void GUIComponentBuilder::parameterChanged (GlobalParameterId id, float normalised)
{
    if (const auto bound = bindings.find (id); bound != bindings.end())
        for (auto& binding : bound->second)
            binding.handler->setComponentValue (*binding.component, id, normalised);
}

void GUIComponentBuilder::showSamples (GlobalParameterId id, const float* samples, int numSamples)
{
    if (const auto bound = bindings.find (id); bound != bindings.end())
        for (auto& binding : bound->second)
            binding.handler->showSamples (*binding.component, samples, numSamples);
}

void GUIComponentBuilder::refreshAllComponents()
{
    // The setter restores the flag on leaving, so handlers can tell this round from a real change
    // through isRefreshing().
    const juce::ScopedValueSetter<bool> refreshing (isRefreshingAll, true);

    for (auto& [id, bound] : bindings)
        parameterChanged (id, controls.getParameterValue (id));
}

} // namespace fennik
