#pragma once

#include "PluginIconSet.h"
#include "PluginTypefaces.h"
#include "platform/controls/MenuBesideMouse.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** How every effect's window looks, apart from the colours and the three drawings that a scheme brings along.

    Widgets ask findColour() for one of the ids below. Fonts without a typeface of their own come out in the embedded
    faces, whatever the system has installed.
*/
class PluginLookAndFeel : public juce::LookAndFeel_V3
{
public:
    enum ColourIds
    {
        baseColourId = 0x2000001,
        backgroundTopColourId,     ///< windows fade from this one down to the next
        backgroundBottomColourId,
        faintLineColourId,
        lineColourId,
        foregroundColourId,
        groupFillColourId,
        groupTextColourId,
        accentColourId,            ///< values and what is switched on
        textColourId,

        scaleMarkColourId = 0x2000010,
        inactiveColourId,
        accentFaintColourId,
        thumbnailColourId,
        sectionFillColourId,
        violetColourId,
        redColourId,
        greenColourId,
        blueColourId,
        firstHueColourId,          ///< the first of eight colours around the wheel, for bands and the like

        orangeColourId = 0x2000101,
        tealColourId,
        deepBlueColourId,
        deepRedColourId
    };

    /** They belong to the icon set. */
    struct Drawings
    {
        const juce::Drawable *logo, *knob, *sliderThumb;
    };

    const juce::Drawable* getLogoDrawable() const noexcept          { return drawings.logo; }
    const juce::Drawable* getKnobDrawable() const noexcept          { return drawings.knob; }
    const juce::Drawable* getSliderThumbDrawable() const noexcept   { return drawings.sliderThumb; }

    //==============================================================================
    juce::Typeface::Ptr getTypefaceForFont (const juce::Font&) override;
    void playAlertSound() override {}

    void drawButtonBackground (juce::Graphics&, juce::Button&, const juce::Colour& background,
                               bool isMouseOver, bool isButtonDown) override;

    juce::Font getPopupMenuFont() override;
    void preparePopupMenuWindow (juce::Component& menu) override    { moveBesideMouse (menu); }
    void drawPopupMenuBackground (juce::Graphics&, int width, int height) override;
    void drawPopupMenuItem (juce::Graphics&, const juce::Rectangle<int>&, bool isSeparator, bool isActive, bool isHighlighted,
                            bool isTicked, bool hasSubMenu, const juce::String& text, const juce::String& shortcutKeyText,
                            const juce::Drawable* icon, const juce::Colour* textColour) override;

    juce::Font getComboBoxFont (juce::ComboBox&) override;
    void positionComboBoxText (juce::ComboBox&, juce::Label&) override;
    void drawComboBox (juce::Graphics&, int width, int height, bool isButtonDown,
                       int buttonX, int buttonY, int buttonWidth, int buttonHeight, juce::ComboBox&) override;

    void drawTextEditorOutline (juce::Graphics&, int, int, juce::TextEditor&) override {}

    /** A slider's property "thumbSize" overrides the radius of 12. */
    int getSliderThumbRadius (juce::Slider&) override;

    /** With the property "fromCentre", bars and rings grow from the middle. */
    void drawLinearSlider (juce::Graphics&, int x, int y, int width, int height, float position, float minPosition,
                           float maxPosition, juce::Slider::SliderStyle, juce::Slider&) override;
    void drawLinearSliderBackground (juce::Graphics&, int x, int y, int width, int height, float position, float minPosition,
                                     float maxPosition, juce::Slider::SliderStyle, juce::Slider&) override;
    void drawLinearSliderThumb (juce::Graphics&, int x, int y, int width, int height, float position, float minPosition,
                                float maxPosition, juce::Slider::SliderStyle, juce::Slider&) override;
    void drawRotarySlider (juce::Graphics&, int x, int y, int width, int height, float proportion,
                           float startAngle, float endAngle, juce::Slider&) override;

    juce::Button* createSliderButton (juce::Slider&, bool isIncrement) override;
    juce::Label* createSliderTextBox (juce::Slider&) override;

    void drawGroupComponentOutline (juce::Graphics&, int width, int height, const juce::String& text,
                                    const juce::Justification&, juce::GroupComponent&) override;

    int getTabButtonSpaceAroundImage() override               { return 2; }
    int getTabButtonOverlap (int) override                    { return 6; }

protected:
    explicit PluginLookAndFeel (Drawings);

private:
    juce::SharedResourcePointer<PluginTypefaces> typefaces;
    const Drawings drawings;
};

struct DarkPluginLookAndFeel : PluginLookAndFeel
{
    explicit DarkPluginLookAndFeel (const PluginIconSet&);
};

struct LightPluginLookAndFeel : PluginLookAndFeel
{
    explicit LightPluginLookAndFeel (const PluginIconSet&);
};

//==============================================================================
/** The icons and the two colour schemes, shared by all windows of a plug-in in one host. The dark one also draws what
    has no look-and-feel of its own.
*/
class PluginLookAndFeelInstances : private juce::DeletedAtShutdown
{
public:
    PluginLookAndFeelInstances();
    ~PluginLookAndFeelInstances() override;

    static PluginLookAndFeel& getLookAndFeel (bool dark);

    const PluginIconSet icons;
    DarkPluginLookAndFeel dark { icons };
    LightPluginLookAndFeel light { icons };

    JUCE_DECLARE_SINGLETON (PluginLookAndFeelInstances, false)
};

//==============================================================================
/** Black on bright colours, white on dark ones. */
juce::Colour blackOrWhiteContrast (juce::Colour, float alpha);

void fillVerticalGradient (juce::Graphics&, juce::Colour top, juce::Colour bottom, juce::Rectangle<int> area);

} // namespace corvane
