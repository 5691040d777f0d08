/*  Makes the manual of the plug-in that this program is linked with.

    <program> <font folder> <version> <maker> <manual> <text> <common text>

    The texts say what the controls do; ranges, defaults and the picture come from the plug-in itself. The common text holds
    what a family's windows share.
*/
#include "ControlFigures.h"
#include "ManualLayout.h"
#include "PluginPicture.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <iostream>

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter();

namespace manuals
{

namespace
{

using Descriptions = std::map<const ManualText::Entry*, Parameters>;

/** Finds the entry of each parameter. What every window has is described in the common text. */
Descriptions findDescriptions (const juce::AudioProcessor& processor, const ManualText& text, const ManualText& common)
{
    Descriptions result;

    for (auto* parameter : processor.getParameters())
    {
        const auto name = parameter->getName (100);
        const auto* shared = common.findEntry (name);
        const auto isUnused = name.containsOnly ("-") || name.startsWith ("Reserved ");

        if (isUnused || (shared != nullptr && shared->parameter == name))
            continue;

        const auto* entry = text.findEntry (name);

        if (entry == nullptr) // each sound of an instrument names them anew
            entry = text.findEntry ("Macros");

        if (entry == nullptr)
            throw std::runtime_error (("the manual of " + text.name + " doesn't describe " + name).toStdString());

        result[entry].push_back (parameter);
    }

    return result;
}

/** Sets the plug-in as a recipe says. */
void apply (const ManualText& text, const ManualText::Entry& recipe, juce::AudioProcessor& processor)
{
    for (auto* parameter : processor.getParameters())
    {
        for (auto& setting : recipe.settings)
        {
            if (parameter->getName (100) != setting.parameter)
                continue;

            auto value = parameter->getValueForText (setting.value);

            if (const auto choice = text.findChoice (setting); choice >= 0)
            {
                const auto& range = dynamic_cast<juce::RangedAudioParameter&> (*parameter).getNormalisableRange();
                value = range.convertTo0to1 (range.start + (float) choice);
            }

            parameter->setValueNotifyingHost (value);
        }
    }
}

/** The names are those in the window. Where one such as "Band 1 Gain" belongs to one of many, "Band 1" only stands before the
    first of its settings.
*/
std::vector<ManualLayout::Figure> getFigures (const ManualText& text, const ManualText::Entry& recipe)
{
    std::vector<ManualLayout::Figure> figures;
    juce::String lastOwner;

    for (auto& setting : recipe.settings)
    {
        const auto* control = text.findEntry (setting.parameter);
        const auto owner = control != nullptr ? setting.parameter.dropLastCharacters (control->parameter.length()) : juce::String();
        const auto name = control != nullptr ? control->heading : setting.parameter;
        const auto isNext = owner.isNotEmpty() && owner == lastOwner;

        figures.push_back ({ isNext ? name : owner + name, setting.value, isNext });
        lastOwner = owner;
    }

    return figures;
}

/** Says by which name a host's list has the control, if it isn't that in the window. */
juce::StringArray describe (const ManualText::Entry& control)
{
    constexpr juce::juce_wchar noBreakSpace = 0xa0;
    auto paragraphs = control.paragraphs;

    if (control.parameter != control.heading)
        paragraphs.getReference (paragraphs.size() - 1) << " Hosts call it " << control.parameter.replaceCharacter (' ', noBreakSpace) << ".";

    return paragraphs;
}

void addSections (ManualLayout& layout, const ManualText& text, const Descriptions& descriptions)
{
    for (auto& section : text.sections)
    {
        const auto hasControls = ! section.entries.empty() && descriptions.count (&section.entries.front()) > 0;

        if (section.heading.isNotEmpty())
            layout.addHeading (section.heading,
                               hasControls ? ManualLayout::Figure { "Range", "Default" } : ManualLayout::Figure());

        if (! section.paragraphs.isEmpty())
            layout.addText (section.paragraphs, section.heading.isEmpty());

        for (auto& entry : section.entries)
        {
            if (const auto found = descriptions.find (&entry); found != descriptions.end())
                layout.addControl (entry.heading, describe (entry), getRange (entry, found->second),
                                   getDefaults (entry, found->second));
            else
                layout.addRow (entry.heading, entry.paragraphs, getFigures (text, entry));
        }
    }
}

juce::MemoryBlock makeManual (const ManualText& text, const ManualText& common, const juce::File& fonts,
                              const juce::String& version, const juce::String& maker)
{
    const std::unique_ptr<juce::AudioProcessor> processor (createPluginFilter());
    const auto descriptions = findDescriptions (*processor, text, common);
    const auto recipes = text.getRecipes();

    if (! recipes.empty())
        apply (text, *recipes[0], *processor);

    ManualLayout layout (fonts);
    layout.addHead (text.name, text.subtitle, takePicture (*processor),
                    recipes.empty() ? juce::String() : "Set as in the recipe " + recipes[0]->heading.quoted());
    addSections (layout, text, descriptions);
    addSections (layout, common, descriptions);
    return layout.finish (text.name, version, maker);
}

} // namespace

} // namespace manuals

int main (int count, char** arguments)
{
    if (count != 7)
    {
        std::cerr << "usage: " << arguments[0] << " <font folder> <version> <maker> <manual> <text> <common text>\n";
        return 2;
    }

    try
    {
        const juce::ScopedJuceInitialiser_GUI messageThread;
        const auto file = [&] (int index) { return juce::File::getCurrentWorkingDirectory().getChildFile (arguments[index]); };
        const auto manual = manuals::makeManual (manuals::ManualText (file (5)), manuals::ManualText (file (6)), file (1),
                                                 arguments[2], arguments[3]);

        if (! file (4).replaceWithData (manual.getData(), manual.getSize()))
            throw std::runtime_error (std::string ("can't write ") + arguments[4]);
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
