#include "tools/manuals/ControlFigures.h"
#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

using host::Plugin;
using manuals::ManualText;

namespace
{

ManualText readManual (const std::string& effect)
{
    return ManualText (
        juce::File (juce::String::fromUTF8 (SOURCE_FOLDER)).getChildFile ("resources/effects/manuals/" + juce::String (effect).toLowerCase() + ".md"));
}

/** Where the manual names a choice, the plug-in shows its number, or another name. */
std::string getShownText (Plugin& plugin, const ManualText& text, const ManualText::Setting& setting)
{
    const auto parameter = setting.parameter.toStdString();
    const auto choice = text.findChoice (setting);

    if (choice < 0)
        return setting.value.toStdString();

    plugin.setParameter (parameter, 0.0f);

    if (const auto first = plugin.parameterText (parameter); std::isdigit (first[0]))
        return std::to_string (std::stoi (first) + choice);

    const auto numChoices = text.findEntry (setting.parameter)->choices.size();
    plugin.setParameter (parameter, (float) choice / (float) (numChoices - 1));
    return plugin.parameterText (parameter);
}

/** The manual has true minus signs, and people copy from it. */
std::string asPrinted (const std::string& value) { return juce::String (value).replace ("-", juce::String::fromUTF8 ("\u2212")).toStdString(); }

} // namespace

TEST (Manuals, RecipesCanBeSetAsTheyAreWritten)
{
    for (const auto& effect : host::builtPlugins())
    {
        if (Plugin (effect).category() == vst2::kPlugCategSynth)
            continue; // an instrument's recipes are its sounds

        const auto text = readManual (effect);
        EXPECT_EQ (text.name, juce::String (effect));
        EXPECT_EQ (text.getRecipes().size(), 3u) << effect;

        for (const auto* recipe : text.getRecipes())
        {
            SCOPED_TRACE (effect + ": " + recipe->heading.toStdString());
            Plugin plugin (effect);
            std::vector<std::pair<std::string, std::string>> settings;

            for (const auto& setting : recipe->settings)
            {
                settings.emplace_back (setting.parameter.toStdString(), getShownText (plugin, text, setting));
                plugin.typeParameter (settings.back().first, asPrinted (settings.back().second));
            }

            for (const auto& [parameter, value] : settings)
                EXPECT_EQ (plugin.parameterText (parameter), value) << parameter;
        }
    }
}

/** It is made by a plug-in that a recipe has set, for the picture. */
TEST (Manuals, DefaultsAreNotTheValuesOfTheMoment)
{
    juce::AudioParameterFloat drive ("drive", "Drive", 0.0f, 10.0f, 3.0f);
    drive = 8.0f;
    EXPECT_EQ (manuals::getDefaults ({ "Drive", "Drive", {}, {}, {} }, { &drive }), "3");
}

/** Some plug-ins leave the unit to the host, and some switches count as continuous. */
TEST (Manuals, RangesHaveUnitsAndSwitchesTwoPositions)
{
    const auto attributes = juce::AudioParameterFloatAttributes();
    const auto showNumber = [] (float value, int) { return juce::String (juce::roundToInt (value)); };
    const auto showSwitch = [] (float value, int) { return juce::String (value < 0.5f ? "Off" : "On"); };

    juce::AudioParameterFloat mix ("mix", "Mix", { 0.0f, 100.0f }, 50.0f, attributes.withLabel ("%").withStringFromValueFunction (showNumber));
    EXPECT_EQ (manuals::getRange ({ "Mix", "Mix", {}, {}, {} }, { &mix }), "0 to 100 %");
    EXPECT_EQ (manuals::getDefaults ({ "Mix", "Mix", {}, {}, {} }, { &mix }), juce::String::fromUTF8 ("50\u00a0%")); // which no line break parts

    juce::AudioParameterFloat latch ("latch", "Latch", { 0.0f, 1.0f }, 0.0f, attributes.withStringFromValueFunction (showSwitch));
    EXPECT_EQ (manuals::getRange ({ "Latch", "Latch", {}, {}, {} }, { &latch }), "Off, On");
}
