// Draws the instrument's controls in each of their states:  instrument.widgets.Gallery <picture.png> [scale]

#include "TestWidgetHost.h"
#include "instrument/widgets/WidgetProperties.h"
#include "instrument/widgets/controls/LEDComponent.h"
#include "instrument/widgets/controls/LabelSlider.h"
#include "instrument/widgets/controls/VUMeter.h"
#include "instrument/widgets/controls/Wheel.h"
#include "instrument/widgets/controls/XYPad.h"
#include "instrument/widgets/looks/AurikLookAndFeel.h"
#include "instrument/widgets/looks/DellowLookAndFeel.h"
#include "instrument/widgets/looks/SamplePlayerLookAndFeel.h"
#include "instrument/widgets/looks/TarrowLookAndFeel.h"

using namespace fennik;

namespace
{

// The link between Gallery::add(), which stores a state in each component, and Posed, which reads
// it while the component is drawn.
const juce::Identifier stateName { "state" };
// One row of the gallery each. Posed knows "over" and "down" by these words and add() knows
// "disabled", so a changed word has to change there too.
const juce::StringArray states { "normal", "over", "down", "disabled" };

/** Takes the state of the mouse from a component's property. */
template <class Look>
struct Posed : Look
{
    // A snapshot has no mouse, so "over" and "down" come from the property. The other states go on
    // to the look itself, which then finds a disabled component really disabled.
    juce::Colour applyStateAlpha (const juce::Component& c, juce::Colour colour) const override
    {
        const auto state = c.getProperties()[stateName].toString();
        return state == "over" ? colour.withMultipliedAlpha (0.9f) : state == "down" ? colour : Look::applyStateAlpha (c, colour);
    }

    juce::Colour applyStateBrightness (const juce::Component& c, juce::Colour colour) const override
    {
        const auto state = c.getProperties()[stateName].toString();
        // Needs the same fallback as the alpha: without it, normal and disabled components would
        // lose the look's own treatment.
        return state == "over"   ? colour.withMultipliedBrightness (1.1f)
               : state == "down" ? colour.withMultipliedBrightness (1.2f)
                                 : Look::applyStateBrightness (c, colour);
    }
};

// Lays out one row of controls for each state, all in the look it is given. x moves on after each
// group by its width and a gap, so a wider group needs a larger step behind it.
class Gallery : public juce::Component
{
public:
    explicit Gallery (juce::LookAndFeel& look)
    {
        // Set on the gallery alone: the children have no look of their own and take their
        // parent's.
        setLookAndFeel (&look);
        // Texts for the knobs that show their value: a number with a sign, a plain number and a
        // word. Control 0 gets no entry here.
        host.parameters[1] = { 0, 0.0f, "dB", "-7.53" };
        host.parameters[2] = { 0, 0.0f, "Hz", "1240" };
        host.parameters[3] = { 0, 0.0f, "", "Free" };

        int y = 10;

        for (auto& state : states)
        {
            int x = 10;

            for (auto size : { 45, 56, 74, 87, 112 })
            {
                // 1 + x % 3 stays between 1 and 3, the parameters with a text. With these sizes, x
                // is 10, 65, 131, 215 and 312, which gives 2, 3, 3, 3 and 1, so each text turns
                // up.
                addKnob (state, { x, y, size, size }, 0.7f, 0.0f, 1 + x % 3);
                x += size + 10;
            }

            // The small knobs show the special cases: a value at its centre, above it, at the very
            // start, and below the centre.
            addKnob (state, { x, y, 45, 45 }, 0.5f, 0.5f, 0);
            addKnob (state, { x, y + 55, 45, 45 }, 0.8f, 0.5f, 0);
            addKnob (state, { x + 55, y, 45, 45 }, 0.0f, 0.0f, 0);
            addKnob (state, { x + 55, y + 55, 45, 45 }, 0.2f, 0.5f, 0);
            x += 110;

            addSlider (state, juce::Slider::LinearHorizontal, { x, y, 100, 24 }, 0.7f, 0.0f);
            addSlider (state, juce::Slider::LinearHorizontal, { x, y + 30, 100, 24 }, 0.5f, 0.5f);
            addSlider (state, juce::Slider::LinearBar, { x, y + 60, 100, 22 }, 0.4f, 0.0f);
            addSlider (state, juce::Slider::LinearBar, { x, y + 90, 100, 22 }, 0.3f, 0.5f);
            addSlider (state, juce::Slider::LinearVertical, { x + 110, y, 24, 110 }, 0.7f, 0.0f);
            addSlider (state, juce::Slider::LinearBarVertical, { x + 140, y, 22, 110 }, 0.7f, 0.5f);
            x += 175;

            addButton (state, "Mute", { x, y, 62, 24 }, false);
            addButton (state, "Solo", { x + 70, y, 62, 24 }, true);
            addButton (state, "A longer text for a button", { x, y + 32, 132, 24 }, false);
            addButton (state, "Arp", { x, y + 64, 62, 48 }, true);
            addButton (state, "Latch", { x + 70, y + 64, 62, 48 }, false);
            x += 145;

            auto& toggle = add<juce::ToggleButton> (state, { x, y, 60, 50 }, "Toggle");
            toggle.setToggleState (true, juce::dontSendNotification);
            add<juce::ComboBox> (state, { x, y + 60, 90, 24 }).setText ("Choice");
            x += 100;

            auto& group = add<juce::GroupComponent> (state, { x, y, 140, 112 });
            group.setText ("Group " + state);
            x += 150;

            add<XYPad> (state, { x, y, 112, 112 }, 0, 0).setXPosition (0.3f);
            x += 122;

            for (auto spacing : { 0.0f, 0.1f })
            {
                auto& wheel = add<Wheel> (state, { x, y, 24, 112 }, host, 0);
                wheel.setSliderStyle (juce::Slider::LinearBarVertical);
                // The two wheels differ in value as well as in shape, so they can be told apart at
                // a glance.
                wheel.setValue (spacing > 0.0f ? 0.8 : 0.5);
                wheel.setShape ({ 0.0f, 10.0f * spacing * 4, 1.6f, 0.2f, 0.03f, spacing });
                x += 30;
            }

            auto& meter = add<VUMeter> (state, { x, y, 14, 112 }, host, 0);
            juce::ColourGradient gradient;
            gradient.addColour (0.0, juce::Colour (0xff2ecc71));
            gradient.addColour (0.7, juce::Colour (0xfff1c40f));
            gradient.addColour (1.0, juce::Colour (0xffe74c3c));
            meter.setSliderStyle (juce::Slider::LinearBarVertical);
            meter.setGradient (gradient);
            meter.setValue (0.8);
            // No message loop runs before the snapshot, so the meter is brought up to date by
            // hand.
            meter.update();
            x += 24;

            auto& led = add<LEDComponent> (state, { x, y, 14, 14 });
            led.setOutline (1.0f, 7.0f);
            led.setValue (0.7f);

            auto& labelled = add<LabelSlider> (state, { x, y + 30, 60, 74 }, host, 1);
            labelled.setName ("Volume");
            labelled.setValue (0.7);
            y += 122;
        }

        // Comes last, because the height follows from the rows: 10 + 4 * 122 = 498.
        setSize (1400, y);
    }

    // The look belongs to the caller, so the gallery lets go of it before it is taken apart.
    ~Gallery() override { setLookAndFeel (nullptr); }

    void paint (juce::Graphics& g) override { g.fillAll (juce::Colour (0xff0f0f11)); }

private:
    template <class Type, class... Arguments>
    Type& add (const juce::String& state, juce::Rectangle<int> bounds, Arguments&&... arguments)
    {
        // The array owns the component, since addAndMakeVisible() does not. The remaining
        // arguments go to the constructor of the type unchanged.
        auto* component = new Type (std::forward<Arguments> (arguments)...);
        components.add (component);
        component->setBounds (bounds);
        // The property serves the posed looks, and the enablement below is real, so "disabled"
        // also shows in looks that never read the property.
        component->getProperties().set (stateName, state);
        component->setEnabled (state != "disabled");
        addAndMakeVisible (component);
        return *component;
    }

    PSlider& addSlider (const juce::String& state, juce::Slider::SliderStyle style, juce::Rectangle<int> bounds, float value,
                        float centre)
    {
        auto& slider = add<PSlider> (state, bounds, host, 0);
        slider.setSliderStyle (style);
        slider.setValue (value);
        slider.getProperties().set (WidgetProperties::center, centre);
        // Only bars wide enough for a text show one: the horizontal ones with 100 pixels, but not
        // the vertical one with 22.
        slider.getProperties().set (WidgetProperties::showValueText, slider.isBar() && slider.getWidth() > 30);
        return slider;
    }

    void addKnob (const juce::String& state, juce::Rectangle<int> bounds, float value, float centre, int id)
    {
        auto& slider = add<PSlider> (state, bounds, host, id);
        // Angles count clockwise from the top: from the lower left at 225 degrees over 270 degrees
        // to the lower right, with the gap at the bottom.
        slider.setRotaryParameters (juce::degreesToRadians (225.0f), juce::degreesToRadians (495.0f), true);
        slider.setValue (value);
        slider.getProperties().set (WidgetProperties::center, centre);
        slider.getProperties().set (WidgetProperties::showValueText, true);
    }

    void addButton (const juce::String& state, const juce::String& text, juce::Rectangle<int> bounds, bool isOn)
    {
        auto& button = add<juce::TextButton> (state, bounds, text);
        button.setToggleState (isOn, juce::dontSendNotification);
    }

    // Declared before the components, which are built with a reference to it, so it outlives them.
    TestWidgetHost host;
    juce::OwnedArray<juce::Component> components;
};

} // namespace

int main (int argc, char** argv)
{
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    const auto scale = argc > 2 ? (float) std::atof (argv[2]) : 1.0f;

    // Only these two take a state from the property. The looks below are used as they are.
    Posed<AurikLookAndFeel> aurik;
    Posed<SamplePlayerLookAndFeel> samplePlayer;
    // Fonts that name no typeface are resolved by the default look, not by the look of the
    // component that draws them.
    juce::LookAndFeel::setDefaultLookAndFeel (&aurik);
    aurik.setDefaultTypeface ("Open Sans");

    corvane_utilities::DellowLookAndFeel dellow;
    corvane_utilities::TarrowLookAndFeel tarrow;
    juce::Component wall;
    // Declared after the looks and the wall, so the galleries go first.
    juce::OwnedArray<Gallery> galleries;

    for (auto* look : std::initializer_list<juce::LookAndFeel*> { &aurik, &samplePlayer, &dellow, &tarrow })
    {
        auto* gallery = galleries.add (new Gallery (*look));
        // The wall is as high as the galleries placed so far: the first lands at 0, the second at
        // 498. The wall then grows down to the new bottom edge.
        gallery->setTopLeftPosition (0, wall.getHeight());
        wall.setSize (gallery->getWidth(), gallery->getBottom());
        wall.addAndMakeVisible (gallery);
    }

    const auto picture = wall.createComponentSnapshot (wall.getLocalBounds(), true, scale);
    // The default look is a local object, so JUCE has to forget it before main() ends, but not
    // before the picture is drawn.
    juce::LookAndFeel::setDefaultLookAndFeel (nullptr);

    // A relative path counts from the working directory, and an absolute one is taken as it is.
    juce::File file (juce::File::getCurrentWorkingDirectory().getChildFile (argv[1]));
    // A FileOutputStream writes on at the end of an existing file, so an older picture has to go
    // first.
    file.deleteFile();
    juce::FileOutputStream stream (file);
    return stream.openedOk() && juce::PNGImageFormat().writeImageToStream (picture, stream) ? 0 : 1;
}
