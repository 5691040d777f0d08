/*
 * Stands in for the plugin's parameters by answering each question of a widget from a map that the
 * test may change at any time. Nothing is cached, so a change counts from the next question on.
 */
#pragma once

#include "instrument/widgets/WidgetHost.h"

#include <map>

/** Parameters for widgets to be tested with: those that a test names, and percentages without steps for all others. */
class TestWidgetHost : public fennik::WidgetHost
{
public:
    struct Parameter
    {
        // Tests fill these in with brace lists such as { 0, 0.25f, "%", {} }, so the order of the
        // members matters.
        int numSteps = 0;
        float defaultValue = 0.0f;
        juce::String unit = "%";
        juce::String text; ///< shown for every value; empty shows the value from 0 to 100
        int numWholeSteps = 0;
    };

    std::map<int, Parameter> parameters;
    bool controlMode = true;

    int getParameterNumSteps (int id) const override { return find (id).numSteps; }
    int getParameterNumWholeSteps (int id) const override { return find (id).numWholeSteps; }
    float getParameterDefaultValue (int id) const override { return find (id).defaultValue; }
    juce::String getParameterUnit (int id) const override { return find (id).unit; }

    juce::String getParameterText (int id, float value) const override
    {
        const auto text = find (id).text;
        return text.isNotEmpty() ? text : juce::String (juce::roundToInt (100.0f * value));
    }

    // Reads the number at the start and ignores the rest: "80 %" gives 0.8, and text without a
    // number gives 0.
    float getParameterValueFromText (int, const juce::String& text) const override { return text.getFloatValue() / 100.0f; }

    float getPlainParameterValue (int) const override { return 0.0f; }
    float normalisedToPlain (int, float value) const override { return 100.0f * value; }
    float plainToNormalised (int, float plainValue) const override { return plainValue / 100.0f; }

    bool getControlMode() const override { return controlMode; }

private:
    Parameter find (int id) const
    {
        const auto found = parameters.find (id);
        // Returns a copy, as the default for an unknown id is a temporary.
        return found != parameters.end() ? found->second : Parameter();
    }
};
