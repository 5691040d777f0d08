#pragma once

#include "platform/controls/MenuBesideMouse.h"

#include <juce_gui_extra/juce_gui_extra.h>

#include <initializer_list>
#include <utility>
#include <vector>

namespace fennik
{

/** What the two main looks of the instrument share: colours that tell a control's state, typefaces, menus, lists, straight
    sliders and the layout of texts. Each of them adds its palette, its knob, track and thumb, its buttons and its group box.
*/
class InstrumentLookAndFeel : public juce::LookAndFeel_V3
{
public:
    enum ColourIds
    {
        centreMarkerColourId = 0x1001309 ///< a slider's thumb while it stands at its centre
    };

    /** One of the component's colours, fainter while nothing points at it and faint when it is disabled. */
    juce::Colour findStateColour (const juce::Component&, int colourId) const;
    virtual juce::Colour applyStateAlpha (const juce::Component&, juce::Colour) const;
    static float getStateAlpha (const juce::Component&);

    /** One of the component's colours, brighter under the mouse and darker when it is disabled. */
    juce::Colour findStateBrightnessColour (const juce::Component&, int colourId) const;
    virtual juce::Colour applyStateBrightness (const juce::Component&, juce::Colour) const;

    /** One of the component's colours, at half its strength when the component is disabled. */
    juce::Colour findEnabledColour (const juce::Component&, int colourId) const;
    virtual juce::Colour applyEnabledAlpha (const juce::Component&, juce::Colour) const;

    /** The faces that fonts find by their family's name. */
    const std::vector<juce::Typeface::Ptr>& getTypefaces() const noexcept { return typefaces; }

    /** Lets another of the faces write all texts that ask for no particular one. False when there is none of this name. */
    bool setDefaultTypeface (const juce::String& name);

    juce::Typeface::Ptr getTypefaceForFont (const juce::Font&) override;
    void playAlertSound() override {}

    juce::Font getTextButtonFont (juce::TextButton&, int buttonHeight) override;
    int getTextButtonWidthToFitText (juce::TextButton&, int buttonHeight) override;
    void drawButtonText (juce::Graphics&, juce::TextButton&, bool isMouseOver, bool isDown) override;

    void drawTextEditorOutline (juce::Graphics&, int, int, juce::TextEditor&) override {}

    juce::Component* getParentComponentForMenuOptions (const juce::PopupMenu::Options&) override;
    bool shouldPopupMenuScaleWithTargetComponent (const juce::PopupMenu::Options&) override { return false; }
    void preparePopupMenuWindow (juce::Component& menu) override { corvane::moveBesideMouse (menu); }
    juce::Font getPopupMenuFont() override;

    void drawLinearSlider (juce::Graphics&, int x, int y, int width, int height, float sliderPos, float minSliderPos,
                           float maxSliderPos, juce::Slider::SliderStyle, juce::Slider&) override;
    int getSliderThumbRadius (juce::Slider&) override;
    juce::Button* createSliderButton (juce::Slider&, bool isIncrement) override;
    juce::Label* createSliderTextBox (juce::Slider&) override;
    juce::Font getSliderPopupFont (juce::Slider&) override { return juce::Font (textHeight); }

    void drawGroupComponentOutline (juce::Graphics&, int width, int height, const juce::String& text, const juce::Justification&,
                                    juce::GroupComponent&) override;

    void drawFileBrowserRow (juce::Graphics&, int width, int height, const juce::File&, const juce::String& filename,
                             juce::Image* icon, const juce::String& fileSizeDescription, const juce::String& fileTimeDescription,
                             bool isDirectory, bool isItemSelected, int itemIndex,
                             juce::DirectoryContentsDisplayComponent&) override;
    void drawTreeviewPlusMinusBox (juce::Graphics&, const juce::Rectangle<float>&, juce::Colour background, bool isOpen,
                                   bool isMouseOver) override;
    void drawTableHeaderColumn (juce::Graphics&, juce::TableHeaderComponent&, const juce::String& columnName, int columnId,
                                int width, int height, bool isMouseOver, bool isMouseDown, int columnFlags) override;
    void drawScrollbar (juce::Graphics&, juce::ScrollBar&, int x, int y, int width, int height, bool isVertical,
                        int thumbStart, int thumbSize, bool isMouseOver, bool isMouseDown) override;

    int getTabButtonSpaceAroundImage() override { return 2; }
    int getTabButtonOverlap (int) override { return 6; }

protected:
    /** The colours that a look is made of; all others follow from them. */
    struct Palette
    {
        juce::Colour dark, light, edge, accent, field, control;
        juce::Colour button, buttonOn, buttonText, buttonOnText, thumb;
    };

    InstrumentLookAndFeel (const Palette&, bool hasDisplayFaces);

    void setColours (std::initializer_list<std::pair<int, juce::Colour>>); ///< by their ids

    static constexpr float textHeight = 13.0f;

    /** A knob's value, whose unit stands on a line of its own. */
    struct ValueText
    {
        explicit ValueText (juce::Slider&);
        juce::String number, unit;
    };

    /** Where a slider's value text is to be drawn and where its bar starts. */
    static bool showsValueText (const juce::Slider&);
    static float getCentre (const juce::Slider&);
    static bool isAtCentre (const juce::Slider&, double proportion);

    /** The middle of a straight slider's thumb. */
    static juce::Point<float> getThumbCentre (juce::Rectangle<int> area, float sliderPos, const juce::Slider&);

    /** The bar of a straight slider on its track, thick by twice so much. */
    static juce::Rectangle<float> getValueBar (juce::Rectangle<int> area, float sliderPos, const juce::Slider&,
                                               int halfThickness);

    /** A button's or group's own font, or this one. */
    static juce::Font getFont (const juce::Component&, const juce::Font& usual);

    juce::Colour getButtonColour (const juce::Button&, juce::Colour background) const;
    static juce::Colour getButtonOutlineColour (const juce::Button&, juce::Colour usual);
    static float getButtonOutlineWidth (const juce::Button&);

    virtual void drawButtonLabel (juce::Graphics&, const juce::Button&, juce::Colour, juce::Rectangle<int>) = 0;
    virtual void drawGroupBox (juce::Graphics&, juce::Rectangle<float>, juce::Colour outline, const juce::GroupComponent&) = 0;

private:
    void setControlColours (const Palette&);
    void setTextColours (const Palette&);
    void setListColours (const Palette&);
    void setBubbleColours (juce::Colour);
    void loadTypefaces (bool hasDisplayFaces);

    std::vector<juce::Typeface::Ptr> typefaces;
    juce::Typeface::Ptr defaultTypeface;
    juce::Component::SafePointer<juce::Component> menuScaleReference;
};

} // namespace fennik
