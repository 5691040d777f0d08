/*
 * Reads a manual from its text file into sections and entries, and answers questions about them.
 * The constructor goes through the lines once and puts each into the section or entry that was
 * opened last. The lookups only read what it has built. The pointers that they return lead into
 * the sections, so they hold only as long as these aren't changed or moved.
 */
#include "ManualText.h"

namespace manuals
{

ManualText::ManualText (const juce::File& file) : sections (1)
{
    if (! file.existsAsFile())
        throw std::runtime_error (("there is no " + file.getFullPathName()).toStdString());

    // Lines of text that follow each other are joined to one paragraph. Any other line, a blank
    // one included, closes it.
    auto isParagraphOpen = false;

    for (const auto& untrimmed : juce::StringArray::fromLines (file.loadFileAsString()))
    {
        const auto line = untrimmed.trim();
        const auto content = line.fromFirstOccurrenceOf (" ", false, false).trim();
        const auto before = [&] (const char* sign) { return content.upToFirstOccurrenceOf (sign, false, false).trim(); };
        const auto after = [&] (const char* sign) { return content.fromFirstOccurrenceOf (sign, false, false).trim(); };
        auto& section = sections.back();

        if (line.startsWith ("# "))
        {
            name = before (":");
            subtitle = after (":");
        }
        else if (line.startsWith ("## "))
        {
            sections.push_back ({ content, {}, {} });
        }
        else if (line.startsWith ("### "))
        {
            // Without a "=", after() is empty and before() is everything, so there are no choices.
            // "Tone [Filter Tone] = Dark, Bright" gives the heading "Tone", the parameter "Filter
            // Tone" and two choices.
            auto choices = juce::StringArray::fromTokens (after ("="), ",", {});
            choices.trim();

            const auto control = before ("=");
            const auto parameter = control.fromFirstOccurrenceOf ("[", false, false).upToFirstOccurrenceOf ("]", false, false);
            const auto heading = control.upToFirstOccurrenceOf ("[", false, false).trim();
            section.entries.push_back ({ heading, parameter.isEmpty() ? heading : parameter, choices, {}, {} });
        }
        else if (line.startsWith ("- ") && ! section.entries.empty())
        {
            section.entries.back().settings.push_back ({ before ("="), after ("=") });
        }
        else if (line.isNotEmpty())
        {
            // A line with "- " gets here too while its section has no entry, and counts as text.
            auto& paragraphs = section.entries.empty() ? section.paragraphs : section.entries.back().paragraphs;

            if (isParagraphOpen)
                paragraphs.getReference (paragraphs.size() - 1) << " " << line;
            else
                paragraphs.add (line);

            isParagraphOpen = true;
            continue;
        }

        isParagraphOpen = false;
    }
}

const ManualText::Entry* ManualText::findEntry (const juce::String& parameterName) const
{
    const Entry* found = nullptr;

    // The spaces in front make whole words match: "Pan" fits "L Pan" but not "Span". Recipes are
    // passed over, and of two equally long names the first stays.
    for (auto& section : sections)
        for (auto& entry : section.entries)
            if ((" " + parameterName).endsWithIgnoreCase (" " + entry.parameter) && entry.settings.empty()
                && (found == nullptr || entry.parameter.length() > found->parameter.length()))
                found = &entry;

    return found;
}

int ManualText::findChoice (const Setting& setting) const
{
    const auto* control = findEntry (setting.parameter);
    // The value has to match in upper and lower case too.
    return control != nullptr ? control->choices.indexOf (setting.value) : -1;
}

std::vector<const ManualText::Entry*> ManualText::getRecipes() const
{
    std::vector<const Entry*> recipes;

    for (auto& section : sections)
        for (auto& entry : section.entries)
            if (! entry.settings.empty())
                recipes.push_back (&entry);

    return recipes;
}

} // namespace manuals
