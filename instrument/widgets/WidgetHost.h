#pragma once

#include <juce_core/juce_core.h>

namespace fennik
{

/** What widgets ask of the instrument that they belong to. Ids are those of the instrument's parameters; values are
    normalised to 0..1 unless they are called plain. Edits go the other way, through each widget's listeners.
*/
class WidgetHost
{
public:
    virtual ~WidgetHost() = default;

    /** More than 0 for a parameter that moves in steps. */
    virtual int getParameterNumSteps (int id) const = 0;

    /** More than 0 for a parameter that moves without steps, but is heard and written in whole ones, such as octaves. */
    virtual int getParameterNumWholeSteps (int id) const = 0;

    virtual float getParameterDefaultValue (int id) const = 0;

    virtual juce::String getParameterUnit (int id) const = 0;

    /** What the value is called, without its unit. */
    virtual juce::String getParameterText (int id, float value) const = 0;

    /** The value that a typed text means, which may lie beyond 0..1. */
    virtual float getParameterValueFromText (int id, const juce::String& text) const = 0;

    virtual float getPlainParameterValue (int id) const = 0;
    virtual float normalisedToPlain (int id, float value) const = 0;
    virtual float plainToNormalised (int id, float plainValue) const = 0;

    /** True when the user wants knobs to turn by moving the mouse up and down, false for moving it around them. */
    virtual bool getControlMode() const = 0;
};

} // namespace fennik
