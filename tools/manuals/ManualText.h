#pragma once

#include <juce_core/juce_core.h>

#include <vector>

namespace manuals
{

/** A manual as it is written in resources/effects/manuals: Markdown with a few rules of its own.

        # Name: what it is
        ## Heading of a section
        ### Name of a control
        ### Name of a control [Its parameter]     where a host's list has another name
        ### Name of a control = First Choice, Second Choice     where a host shows other names, or bare numbers
        ### Heading of a recipe
        - Parameter = Value

    A parameter's name speaks for all that end in it: "Pan" for "L Pan" and "R Pan", unless a longer name fits too.
*/
struct ManualText
{
    struct Setting
    {
        juce::String parameter, value;
    };

    struct Entry
    {
        juce::String heading, parameter; ///< as the window and as hosts call a control
        juce::StringArray choices, paragraphs;
        std::vector<Setting> settings;
    };

    struct Section
    {
        juce::String heading;
        juce::StringArray paragraphs;
        std::vector<Entry> entries;
    };

    explicit ManualText (const juce::File&);

    /** The entry that describes a parameter, or null. */
    const Entry* findEntry (const juce::String& parameterName) const;

    /** The index of a choice that the manual names, or -1 where the plug-in shows the value itself. */
    int findChoice (const Setting&) const;

    /** All entries with settings. */
    std::vector<const Entry*> getRecipes() const;

    juce::String name, subtitle;
    std::vector<Section> sections; ///< the first one, without a heading, introduces the effect
};

} // namespace manuals
