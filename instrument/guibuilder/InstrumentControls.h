#pragma once

#include "instrument/model/GlobalParameterId.h"
#include "instrument/widgets/WidgetHost.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace fennik
{

/** What the widgets of the window do with the instrument. Everything is for the message thread. */
class InstrumentControls : public WidgetHost
{
public:
    virtual float getParameterValue (GlobalParameterId) const = 0;
    virtual juce::String getParameterString (GlobalParameterId) const = 0;

    /** What menus and labels show: for assignments it also tells the sources and the depth. */
    virtual juce::String getParameterDisplayText (GlobalParameterId, float value) const = 0;

    // The user's changes. They can be undone, a gesture at a time. It makes no difference to begin one that is open, or to end one that isn't.
    virtual void beginParameterGesture (GlobalParameterId) = 0;
    virtual void endParameterGesture (GlobalParameterId) = 0;
    virtual void setParameterValue (GlobalParameterId, float normalised) = 0;
    virtual void setParameterString (GlobalParameterId, const juce::String& text) = 0;

    /** By which the maker's service knows the instrument. */
    struct ProductInfo
    {
        juce::String id, version;
    };

    virtual ProductInfo getProductInfo() const = 0;

    /** Its notes are played, and the host's are shown in it. */
    virtual juce::MidiKeyboardState& getKeyboardState() = 0;

    /** The file that the user is looking at. */
    virtual void rememberPresetFile (const juce::File&) = 0;

    /** Loads an instrument, a sound or a sample in the background. */
    virtual void loadProgram (const juce::File&) = 0;

    /** The tags of an instrument's file were changed. If it is the loaded one, they are its own, too, and stay when it is saved. */
    virtual void presetTagsChanged (const juce::File&) = 0;
};

} // namespace fennik
