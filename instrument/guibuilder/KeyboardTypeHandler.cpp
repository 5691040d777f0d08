/*
 * Makes the on-screen MIDI keyboard and sets it up from its element: colours, direction, velocity,
 * channels and range of keys. The keyboard works on the instrument's own MidiKeyboardState,
 * through which played notes travel both ways. Numbers from the definition are limited where JUCE
 * expects a fixed range.
 */
#include "KeyboardTypeHandler.h"

#include <juce_audio_utils/juce_audio_utils.h>

#include <cstdlib>

namespace fennik
{

namespace
{

/** Lets go of the keys that are down when it disappears. */
class Keyboard : public juce::MidiKeyboardComponent
{
public:
    using MidiKeyboardComponent::MidiKeyboardComponent;
    // The state belongs to the instrument and outlives the widget. clearKeyMappings() also
    // releases the keys held by mouse or computer keyboard, which would otherwise sound on after a
    // rebuild.
    ~Keyboard() override { clearKeyMappings(); }
};

} // namespace

MidiKeyboardTypeHandler::MidiKeyboardTypeHandler (GUIComponentBuilder& owner) : ComponentTypeHandler (owner)
{
    addColour (juce::MidiKeyboardComponent::whiteNoteColourId, "whiteNoteColour");
    addColour (juce::MidiKeyboardComponent::blackNoteColourId, "blackNoteColour");
    addColour (juce::MidiKeyboardComponent::keySeparatorLineColourId, "keySeparatorLineColour");
    addColour (juce::MidiKeyboardComponent::mouseOverKeyOverlayColourId, "mouseOverKeyOverlayColour");
    addColour (juce::MidiKeyboardComponent::keyDownOverlayColourId, "keyDownOverlayColour");
    addColour (juce::MidiKeyboardComponent::textLabelColourId, "textLabelColour");
    addColour (juce::KeyboardComponentBase::upDownButtonBackgroundColourId, "upDownButtonBackgroundColour");
    addColour (juce::KeyboardComponentBase::upDownButtonArrowColourId, "upDownButtonArrowColour");
    addColour (juce::MidiKeyboardComponent::shadowColourId, "shadowColour");
}

std::unique_ptr<juce::Component> MidiKeyboardTypeHandler::createComponent (const DefinitionElement&)
{
    return std::make_unique<Keyboard> (getControls().getKeyboardState(), Keyboard::horizontalKeyboard);
}

void MidiKeyboardTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ComponentTypeHandler::updateComponent (component, element);

    auto& keyboard = static_cast<juce::MidiKeyboardComponent&> (component);
    const auto& orientation = element.getText ("orientation");
    // Any other text, or none, gives the horizontal keyboard.
    keyboard.setOrientation (orientation == "left"    ? juce::MidiKeyboardComponent::verticalKeyboardFacingLeft
                             : orientation == "right" ? juce::MidiKeyboardComponent::verticalKeyboardFacingRight
                                                      : juce::MidiKeyboardComponent::horizontalKeyboard);
    // With mouseVelocity on, the place of the click sets the strength and fixVelocity scales it;
    // with it off, fixVelocity is the strength.
    keyboard.setVelocity (element.getNumber ("fixVelocity", 1.0f), element.isTrue ("mouseVelocity", true));
    // MIDI channels count from 1, so 0 becomes 1 and 20 becomes 16.
    keyboard.setMidiChannel (juce::jlimit (1, 16, element.getInt ("outChannel", 1)));

    constexpr int allChannels = 0xffff;
    // One bit for each channel, the lowest for channel 1. Base 0 accepts several notations: "0x3"
    // shows channels 1 and 2, "10" is decimal and shows 2 and 4, and a leading zero means octal.
    // Text that isn't a number gives 0, which shows no channel.
    keyboard.setMidiChannelsToDisplay (element.has ("inChannelMask") ? (int) std::strtol (element.getText ("inChannelMask").toRawUTF8(), nullptr, 0) : allChannels);

    // The upper key is limited by the lower one, so the range can't be reversed: 60 and 40 become
    // 60 and 60.
    const auto lowKey = juce::jlimit (0, 127, element.getInt ("lowKey", 0)), highKey = juce::jlimit (lowKey, 127, element.getInt ("highKey", 127));
    keyboard.setKeyWidth (element.getNumber ("keyWidth", 16.0f));
    keyboard.setAvailableRange (lowKey, highKey);
    // JUCE keeps this key within the range set before it, so with a lowKey of 48 the default 36
    // becomes 48.
    keyboard.setLowestVisibleKey (element.getInt ("initialLowKey", 36));
    keyboard.setScrollButtonsVisible (element.isTrue ("canScroll", true));
}

} // namespace fennik
