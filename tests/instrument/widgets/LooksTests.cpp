/*
 * Checks the looks by what they return and by what they draw. The fixture makes one of them the
 * default look for the length of a test, and draw() turns a component into an image whose pixels
 * are then counted or measured. Several tests run through a list of looks with the same component
 * or a new one each time. They compare brightness, opacity or changed pixels with limits instead
 * of stored pictures, so a look may change its details without breaking them.
 */
#include "TestWidgetHost.h"

#include "instrument/widgets/WidgetProperties.h"
#include "instrument/widgets/controls/LEDComponent.h"
#include "instrument/widgets/controls/PSlider.h"
#include "instrument/widgets/displays/OscillatorDisplays.h"
#include "instrument/widgets/looks/AurikLookAndFeel.h"
#include "instrument/widgets/looks/DellowLookAndFeel.h"
#include "instrument/widgets/looks/LookAndFeelManager.h"
#include "instrument/widgets/looks/SamplePlayerLookAndFeel.h"
#include "instrument/widgets/looks/TarrowLookAndFeel.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

// The constructor installs a look that is a member, so the destructor has to remove it while it
// still exists. JUCE's initialiser stands before the looks and therefore outlives them.
class Looks : public testing::Test
{
protected:
    Looks() { juce::LookAndFeel::setDefaultLookAndFeel (&aurik); }
    ~Looks() override { juce::LookAndFeel::setDefaultLookAndFeel (nullptr); }

    static juce::Image draw (juce::Component& component, float scale = 1.0f)
    {
        return component.createComponentSnapshot (component.getLocalBounds(), true, scale);
    }

    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    AurikLookAndFeel aurik;
    SamplePlayerLookAndFeel samplePlayer;
    corvane_utilities::DellowLookAndFeel dellow;
    TestWidgetHost host;
};

TEST_F (Looks, FontsComeOutInTheEmbeddedFaces)
{
    const auto sans = juce::Font::getDefaultSansSerifFontName();

    // Compares the face that a look finds with the expected family and style. The style may differ
    // from the one asked for.
    const auto expectFace = [] (juce::LookAndFeel& look, const juce::Font& font, const char* family, const char* style)
    {
        const auto face = look.getTypefaceForFont (font);
        EXPECT_EQ (face->getName(), family) << font.getTypefaceStyle();
        EXPECT_EQ (face->getStyle(), style) << family;
    };

    // The default sans-serif name is a placeholder that the look fills with its own typeface. This
    // one comes out as Regular even where Bold is asked for, just as Barlow Condensed below comes
    // out as Medium.
    expectFace (aurik, { sans, "Bold", 13.0f }, "Numans", "Regular");
    expectFace (aurik, { "Titillium Web", "Regular", 13.0f }, "Titillium Web", "Regular");
    expectFace (aurik, { "Titillium Web", "Bold", 13.0f }, "Titillium Web", "Bold");
    expectFace (aurik, { "Titillium Web", "Light", 13.0f }, "Titillium Web", "Light");
    expectFace (aurik, { "Barlow Condensed", "Regular", 13.0f }, "Barlow Condensed", "Medium");
    expectFace (samplePlayer, { "Titillium Web", "Bold", 13.0f }, "Titillium Web", "Bold");

    // An unknown name is refused and reported by the return value.
    EXPECT_FALSE (aurik.setDefaultTypeface ("Unknown"));
    EXPECT_TRUE (aurik.setDefaultTypeface ("Open Sans"));
    // A font without a name gets its face through the default look, which is the one changed on
    // the line above.
    EXPECT_EQ (juce::Font (13.0f).getTypefacePtr()->getStyle(), "Semibold");
}

TEST_F (Looks, OtherFontsComeFromTheMachine)
{
    // On Linux, JUCE looks for fonts in the folders named by this variable, so it has to be set
    // before the font is asked for. It is removed at the end, because it would hold for the whole
    // process.
    setenv ("JUCE_FONT_PATH", SOURCE_FOLDER "/resources/effects/fonts", 1);
    EXPECT_EQ (aurik.getTypefaceForFont ({ "Roboto Mono", "Medium", 13.0f })->getName(), "Roboto Mono");
    EXPECT_EQ (aurik.getTypefaceForFont ({ "Roboto Mono", "Medium", 13.0f })->getStyle(), "Medium");
    unsetenv ("JUCE_FONT_PATH");
}

TEST_F (Looks, SelectedTextCanBeRead)
{
    // The difference has a sign: the highlight must be the lighter of the two, by more than 0.4.
    // Dark behind light text would fail however clear it is.
    for (auto* look : std::initializer_list<juce::LookAndFeel*> { &aurik, &samplePlayer })
        EXPECT_GT (look->findColour (juce::TextEditor::highlightColourId).getPerceivedBrightness()
                       - look->findColour (juce::TextEditor::highlightedTextColourId).getPerceivedBrightness(), 0.4f) << typeid (*look).name();
}

TEST_F (Looks, MenusGrowWithTheWindowOnce)
{
    // The transform is set on the middle component, so the look has to take the scale from the way
    // between button and window, not from the button alone.
    juce::Component window, content, button;
    window.addAndMakeVisible (content);
    content.addAndMakeVisible (button);
    const auto options = juce::PopupMenu::Options().withTargetComponent (button);

    const auto getHeight = [&]
    {
        // The font getter has no argument for the options. The look learns the target from this
        // call, so it has to come first.
        aurik.getParentComponentForMenuOptions (options);
        return aurik.getPopupMenuFont().getHeight();
    };

    EXPECT_EQ (getHeight(), 13.0f);
    content.setTransform (juce::AffineTransform::scale (2.0f));
    EXPECT_EQ (getHeight(), 26.0f);
    // The font has already grown from 13 to 26. With another scaling by JUCE it would appear at
    // 52.
    EXPECT_FALSE (aurik.shouldPopupMenuScaleWithTargetComponent (options)) << "or JUCE would scale them again";
}

TEST_F (Looks, ARegisteredNameKeepsItsLook)
{
    auto* manager = LookAndFeelManager::getInstance();
    manager->registerLookAndFeel ("a", std::make_unique<juce::LookAndFeel_V4>());
    auto* first = manager->findLookAndFeel ("a");
    // The second look must not replace the first, since components may still hold the pointer that
    // was handed out for the name.
    manager->registerLookAndFeel ("a", std::make_unique<juce::LookAndFeel_V4>());

    EXPECT_NE (first, nullptr);
    EXPECT_EQ (manager->findLookAndFeel ("a"), first);
    EXPECT_EQ (manager->findLookAndFeel ("b"), nullptr);
}

TEST_F (Looks, ButtonsOfADisabledSliderAreDimmedFromTheStart)
{
    corvane_utilities::TarrowLookAndFeel tarrow;

    for (juce::LookAndFeel* look : std::initializer_list<juce::LookAndFeel*> { &aurik, &samplePlayer, &dellow, &tarrow })
    {
        // Draws a slider whose final state is isEnabled. The last flag lets a slider that ends up
        // disabled start out enabled, so that both ways into the same state can be compared.
        const auto getImage = [&] (bool isEnabled, bool isParentEnabled, bool isEnabledLast)
        {
            juce::Component parent;
            juce::Slider slider;
            parent.setSize (100, 40);
            parent.setEnabled (isParentEnabled);
            // Comes before the style, because the style makes the slider create its buttons. They
            // are thus born in this state and not only told of it later.
            slider.setEnabled (isEnabled || isEnabledLast);
            slider.setLookAndFeel (look);
            slider.setTextBoxStyle (juce::Slider::NoTextBox, true, 0, 0);
            slider.setSliderStyle (juce::Slider::IncDecButtons);
            slider.setBounds (parent.getLocalBounds());
            parent.addAndMakeVisible (slider);
            slider.setEnabled (isEnabled);
            return draw (parent);
        };

        // Weighs brightness with opacity, so a control dimmed by either gives less light and
        // transparent pixels count nothing.
        const auto getLight = [] (const juce::Image& image)
        {
            double light = 0.0;

            for (int y = 0; y < image.getHeight(); ++y)
                for (int x = 0; x < image.getWidth(); ++x)
                    light += image.getPixelAt (x, y).getFloatAlpha() * image.getPixelAt (x, y).getBrightness();

            return light;
        };

        // The dimmed reference is disabled only after its buttons exist. The other two, disabled
        // from the start or through the parent, have to match it exactly.
        const auto usual = getLight (getImage (true, true, false)), dimmed = getLight (getImage (false, true, true));
        EXPECT_LT (dimmed, 0.9 * usual);
        EXPECT_EQ (getLight (getImage (false, true, false)), dimmed);
        EXPECT_EQ (getLight (getImage (true, false, false)), dimmed) << "in a disabled box";
    }
}

TEST_F (Looks, KnobsAndBarsAreLitBetweenTheirCentreAndTheirValue)
{
    // A '+' stands for a lit place. With centre 0.5 and value 0.3, only 0.4 lies between them,
    // hence "-+--".
    struct Case
    {
        double centre, value;
        std::string lit; ///< at 0.2, 0.4, 0.6 and 0.8 of the way
    };

    // The radius is a share of the image's width of 200 pixels. 0 marks a straight slider, which
    // is read along its middle line.
    struct Kind
    {
        juce::LookAndFeel& look;
        juce::Slider::SliderStyle style;
        float radius; ///< of the middle of a knob's ring
    };

    for (auto& kind :
         { Kind { aurik, juce::Slider::Rotary, 0.392f }, Kind { samplePlayer, juce::Slider::Rotary, 0.4625f },
           Kind { dellow, juce::Slider::Rotary, 0.424f }, Kind { aurik, juce::Slider::LinearBar, 0.0f },
           Kind { aurik, juce::Slider::LinearHorizontal, 0.0f }, Kind { aurik, juce::Slider::LinearBarVertical, 0.0f } })
    {
        for (auto& c : { Case { 0.0, 0.0, "----" }, Case { 0.0, 0.5, "++--" }, Case { 0.0, 1.0, "++++" }, Case { 0.5, 0.5, "----" },
                         Case { 0.5, 0.95, "--++" }, Case { 0.5, 0.3, "-+--" } })
        {
            PSlider slider (host, 0);
            slider.setLookAndFeel (&kind.look);
            slider.setSliderStyle (kind.style);
            // Bars are 40 pixels across and 200 along, and the others are square, so the length
            // read is 200 pixels for each kind.
            slider.setSize (kind.style == juce::Slider::LinearBarVertical ? 40 : 200,
                            kind.style == juce::Slider::LinearBar ? 40 : 200);
            // Pure green is easy to tell from the looks' own greys and whites, which have as much
            // blue in them.
            slider.setColour (juce::Slider::rotarySliderFillColourId, juce::Colours::lime);
            slider.getProperties().set (WidgetProperties::center, c.centre);
            slider.setValue (c.value);

            const auto image = draw (slider);
            const auto area = image.getBounds().toFloat();
            const auto angles = slider.getRotaryParameters();
            std::string lit;

            for (auto way : { 0.2f, 0.4f, 0.6f, 0.8f })
            {
                // The lights of a ring have gaps: look around the place
                auto isLit = false;

                // Five places from -0.02 to 0.02. The limit lies half a step further, so rounding
                // in the sum cannot drop the last one.
                for (auto offset = -0.02f; offset < 0.025f; offset += 0.01f)
                {
                    const auto place = way + offset;
                    // A ring is followed by angle from its start to its end. A vertical bar is
                    // read from the bottom up, because y grows downwards: 0.2 of the way is at 0.8
                    // of the height.
                    const auto point = kind.radius > 0.0f ? area.getCentre().getPointOnCircumference (
                                           kind.radius * 200.0f,
                                           angles.startAngleRadians + place * (angles.endAngleRadians - angles.startAngleRadians))
                                     : slider.isHorizontal() ? area.getRelativePoint (place, 0.5f)
                                                             : area.getRelativePoint (0.5f, 1.0f - place);
                    const auto colour = image.getPixelAt ((int) point.x, (int) point.y);
                    // One lit place of the five is enough, so a gap between two lights does not
                    // count as dark.
                    isLit |= colour.getGreen() > 150 && colour.getBlue() < 50;
                }

                lit += isLit ? '+' : '-';
            }

            EXPECT_EQ (lit, c.lit) << typeid (kind.look).name() << " style " << kind.style << ", centre " << c.centre
                                   << ", value " << c.value;
            slider.setLookAndFeel (nullptr);
        }
    }
}

TEST_F (Looks, LampsShineAndCurvesFadeInAllOfThem)
{
    corvane_utilities::TarrowLookAndFeel tarrow;
    LEDComponent lamp;
    SineDisplayComponent curve;

    for (auto* look : std::initializer_list<juce::LookAndFeel*> { &aurik, &samplePlayer, &dellow, &tarrow })
    {
        for (auto* component : std::initializer_list<juce::Component*> { &lamp, &curve })
        {
            component->setLookAndFeel (look);
            component->setSize (20, 20);
        }

        lamp.setValue (1.0f);
        EXPECT_GT (draw (lamp).getPixelAt (10, 10).getBrightness(), 0.7f) << typeid (*look).name();

        // A quarter of the 20 pixels is 5, where a sine has its peak.
        const auto getStrength = [&] { return draw (curve).getPixelAt (5, 1).getFloatAlpha(); }; // of the line at its top
        // The same curve serves all looks and was left disabled by the one before, so it has to be
        // enabled again before the usual strength is taken.
        curve.setEnabled (true);
        const auto usual = getStrength();
        curve.setEnabled (false);
        EXPECT_LT (getStrength(), 0.8f * usual) << typeid (*look).name();

        lamp.setLookAndFeel (nullptr);
        curve.setLookAndFeel (nullptr);
    }
}

TEST_F (Looks, GroupsShowEachChangeAtOnce)
{
    juce::GroupComponent group ({}, "Title");
    group.setSize (200, 100);

    auto before = draw (group);

    // Compares with the picture before the last change, not with the first one. Each change thus
    // has to show by itself, in more than 50 of the 20000 pixels.
    const auto expectChange = [&] (const char* what)
    {
        const auto after = draw (group);
        int numChanged = 0;

        for (int y = 0; y < 100; ++y)
            for (int x = 0; x < 200; ++x)
                numChanged += after.getPixelAt (x, y) != before.getPixelAt (x, y);

        EXPECT_GT (numChanged, 50) << what;
        // Without this, the new colour would still count as a difference in the checks for font
        // and enablement, and they could not fail.
        before = after;
    };

    group.setColour (juce::GroupComponent::outlineColourId, juce::Colours::red);
    expectChange ("colour");
    // The font travels as text in a property, so the group has to pick it up from there when it is
    // next drawn.
    group.getProperties().set (WidgetProperties::font, juce::Font ("Poppins", "Regular", 12.0f).toString());
    expectChange ("font");
    group.setEnabled (false);
    expectChange ("enablement");
}

} // namespace
