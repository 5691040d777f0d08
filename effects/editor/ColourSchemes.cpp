/*
 * Holds the colours of the dark and the light scheme side by side in one table and loads one
 * column of it into each look-and-feel. Both constructors hand their base the logo, knob and
 * slider thumb of their scheme, then walk the whole table and register each colour under its id.
 * Components ask for colours by id through findColour(), so swapping one look for the other
 * recolours a window without the components knowing which scheme is on. A new colour takes one row
 * with both values.
 */
#include "FrequencyGainGrid.h"
#include "PluginLookAndFeel.h"

namespace corvane
{

namespace
{

// Since both values stand in one row, neither scheme can lack an id that the other has.
struct SchemeColour
{
    // The ids of our own classes and of JUCE's widgets share one number space within a
    // look-and-feel, so two meanings must not have the same number.
    int id;
    // Packed as 0xAARRGGBB, the form juce::Colour takes: 0x664dc3ff has alpha 0x66, which is 102
    // of 255 or 40% opaque, then red 0x4d, green 0xc3 and blue 0xff.
    juce::uint32 dark, light;
};

using Look = PluginLookAndFeel;

// On light ground the dark scheme's accent and hues would leave numbers too pale to read.
constexpr juce::uint32 accent = 0xcc4dc3ff, deepAccent = 0xff0b78b3;
// With alpha 0, clear leaves the ground as it is and its white never shows. Both text colours have
// alpha 0xcc, 204 of 255, so a fifth of the ground shines through.
constexpr juce::uint32 clear = 0x00ffffff, whiteText = 0xccffffff, blackText = 0xcc000000;

// The order of rows is free, but an id should stand here once: setColour() replaces an earlier
// value, so the last row would win. Rows with equal columns look the same in both schemes, such as
// orange with 0xfff39c12 twice. Others change their tone: lines are 40% opaque blue in the dark
// scheme and 0x7a000000, about 48% black, in the light one. The hues are reached as
// firstHueColourId plus 0 to 7, so those eight numbers must stay free of other ids.
constexpr SchemeColour schemeColours[] {
    { Look::baseColourId,                                0xff131624, 0xff131624 },
    { Look::backgroundTopColourId,                       0xff1d2131, 0xffd8d9dc },
    { Look::backgroundBottomColourId,                    0xff141725, 0xfff2f3f4 },
    { Look::faintLineColourId,                           0x194dc3ff, 0x1e000000 },
    { Look::lineColourId,                                0x664dc3ff, 0x7a000000 },
    { Look::foregroundColourId,                          0xbfffffff, 0xcc000000 },
    { Look::groupFillColourId,                           0x13ffffff, 0x13ffffff },
    { Look::groupTextColourId,                           0xbfffffff, 0xcc000000 },
    { Look::accentColourId,                              accent,     deepAccent },
    { Look::textColourId,                                whiteText,  blackText  },
    { Look::scaleMarkColourId,                           0x66ffffff, 0x66000000 },
    { Look::inactiveColourId,                            0x33ffffff, 0x33000000 },
    { Look::accentFaintColourId,                         0x664dc3ff, 0x664dc3ff },
    { Look::thumbnailColourId,                           accent,     deepAccent },
    { Look::sectionFillColourId,                         0x14ffffff, 0x14000000 },
    { Look::violetColourId,                              0xcc9d62d9, 0xcc9d62d9 },
    { Look::redColourId,                                 0xccff4c4c, 0xffd93636 },
    { Look::greenColourId,                               0xcc41d980, 0xff158215 },
    { Look::blueColourId,                                0xcc4c88ff, 0xff2f62d9 },

    { Look::firstHueColourId + 0,                        0xccff4c4c, 0xffd93636 },
    { Look::firstHueColourId + 1,                        0xccffc34c, 0xffa86a00 },
    { Look::firstHueColourId + 2,                        0xccc3ff4c, 0xff5f7d00 },
    { Look::firstHueColourId + 3,                        0xcc4cff4c, 0xff158215 },
    { Look::firstHueColourId + 4,                        0xcc4cffc3, 0xff008262 },
    { Look::firstHueColourId + 5,                        0xcc4cc3ff, 0xff0b78b3 },
    { Look::firstHueColourId + 6,                        0xcc4c4cff, 0xff4646e0 },
    { Look::firstHueColourId + 7,                        0xccc34cff, 0xff9a2fd6 },

    { Look::orangeColourId,                              0xfff39c12, 0xfff39c12 },
    { Look::tealColourId,                                0xff16a085, 0xff16a085 },
    { Look::deepBlueColourId,                            0xff2980b9, 0xff2980b9 },
    { Look::deepRedColourId,                             0xffc0392b, 0xffc0392b },

    { FrequencyGainGrid::backgroundColourId,             clear,      clear      },
    { FrequencyGainGrid::gridLineColourId,               0x664dc3ff, 0x40000000 },
    { FrequencyGainGrid::labelColourId,                  accent,     deepAccent },

    { juce::ScrollBar::thumbColourId,                    0xffdddddd, 0xffdddddd },
    { juce::TreeView::selectedItemBackgroundColourId,    0x331111ee, 0x331111ee },
    { juce::ListBox::backgroundColourId,                 0xffeeeeee, 0xffeeeeee },

    { juce::TextEditor::textColourId,                    accent,     deepAccent },
    { juce::TextEditor::backgroundColourId,              clear,      clear      },
    { juce::TextEditor::outlineColourId,                 clear,      clear      },
    { juce::TextEditor::focusedOutlineColourId,          clear,      clear      },
    { juce::TextEditor::shadowColourId,                  clear,      clear      },
    { juce::TextEditor::highlightColourId,               0x334dc3ff, 0x334dc3ff },
    { juce::TextEditor::highlightedTextColourId,         whiteText,  blackText  },
    { juce::CaretComponent::caretColourId,               accent,     deepAccent },

    { juce::TextButton::buttonColourId,                  0xff1e212e, 0xff1e212e },
    { juce::TextButton::buttonOnColourId,                0xfff39c12, 0xfff39c12 },
    { juce::TextButton::textColourOffId,                 0x7fffffff, 0x7fffffff },
    { juce::TextButton::textColourOnId,                  0xff000000, 0xff000000 },

    { juce::Label::textColourId,                         whiteText,  blackText  },
    { juce::Label::textWhenEditingColourId,              whiteText,  blackText  },

    { juce::PopupMenu::textColourId,                     whiteText,  blackText  },
    { juce::PopupMenu::backgroundColourId,               0xf80f121e, 0xf8ffffff },
    { juce::PopupMenu::highlightedBackgroundColourId,    0x334dc3ff, 0x214dc3ff },
    { juce::PopupMenu::highlightedTextColourId,          whiteText,  blackText  },

    { juce::ComboBox::backgroundColourId,                clear,      clear      },
    { juce::ComboBox::outlineColourId,                   accent,     deepAccent },
    { juce::ComboBox::textColourId,                      whiteText,  blackText  },
    { juce::ComboBox::buttonColourId,                    whiteText,  blackText  },
    { juce::ComboBox::arrowColourId,                     whiteText,  blackText  },

    { juce::Slider::rotarySliderFillColourId,            accent,     deepAccent },
    { juce::Slider::trackColourId,                       0x0c4dc3ff, 0x0c4dc3ff },
    { juce::Slider::thumbColourId,                       0xfff39c12, 0xfff39c12 },
    { juce::Slider::textBoxOutlineColourId,              clear,      clear      },

    { juce::GroupComponent::outlineColourId,             0x13ffffff, 0x13ffffff },
    { juce::GroupComponent::textColourId,                0xbfffffff, 0xcc000000 },
    { juce::BubbleComponent::backgroundColourId,         0xff131624, 0xff131624 },
    { juce::BubbleComponent::outlineColourId,            0x664dc3ff, 0x7a000000 },
    { juce::TooltipWindow::textColourId,                 0xff008000, blackText  },

    { juce::AlertWindow::backgroundColourId,             0xff141725, 0xfff2f3f4 },
    { juce::AlertWindow::textColourId,                   whiteText,  blackText  },
    { juce::AlertWindow::outlineColourId,                0x664dc3ff, 0x7a000000 },
};

} // namespace

// get() lends the images without giving them away, so the icon set has to live for as long as they
// are drawn.
DarkPluginLookAndFeel::DarkPluginLookAndFeel (const PluginIconSet& icons)
    : PluginLookAndFeel ({ icons.darkLogo.get(), icons.darkKnob.get(), icons.darkSliderThumb.get() })
{
    // The base is already constructed here, so a colour it has set under one of these ids is
    // replaced.
    for (auto& colour : schemeColours)
        setColour (colour.id, juce::Colour (colour.dark));
}

LightPluginLookAndFeel::LightPluginLookAndFeel (const PluginIconSet& icons)
    : PluginLookAndFeel ({ icons.lightLogo.get(), icons.lightKnob.get(), icons.lightSliderThumb.get() })
{
    // This has to cover the same ids as the dark look: for an id that was never set, findColour()
    // asserts and falls back to black.
    for (auto& colour : schemeColours)
        setColour (colour.id, juce::Colour (colour.light));
}

} // namespace corvane
