/*  Makes the manual of the effect that this program is linked with.

    <program> <text> <common text> <font folder> <manual>

    The text says what the controls do; their ranges, their defaults and the picture come from the effect itself.
*/
#include "ManualLayout.h"
#include "ManualText.h"
#include "effects/framework/CorvaneAudioProcessor.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <iostream>

// Defined by the effect that is linked in, so the same source makes a different manual for each.
juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter();

namespace manuals
{

using Parameter = juce::RangedAudioParameter;

constexpr juce::juce_wchar noBreakSpace = 0xa0;

/** "+50.00 dB" as "+50 dB", "+0.00 dB" as "0 dB" */
static juce::String withoutEmptyDecimals (const juce::String& text)
{
    // Takes the text apart into the number at its start and the rest, mostly a unit, which is put
    // back unchanged.
    const auto number = text.initialSectionContainingOnly ("+-0123456789.");

    // Whole numbers have to leave here, or their own zeros would be trimmed: "100 Hz" would become
    // "1 Hz".
    if (! number.containsChar ('.'))
        return text;

    // Zeros go first and then the point: "+50.00" becomes "+50." and then "+50", while "2.50"
    // stops at "2.5". What is left of "-0.00" is "-0", which the next line turns into a plain "0".
    const auto shortened = number.trimCharactersAtEnd ("0").trimCharactersAtEnd (".");
    return (shortened.getFloatValue() == 0.0f ? "0" : shortened) + text.substring (number.length());
}

// Spaces within a choice become no-break spaces, so that a line can only break between two
// choices.
static juce::String joinChoices (juce::StringArray choices)
{
    for (auto& choice : choices)
        choice = choice.replaceCharacter (' ', noBreakSpace);

    return choices.joinIntoString (", ");
}

/** What a plug-in shows for a value; choices go by their names. */
static juce::String getText (const Parameter& parameter, const ManualText::Entry& entry, float normalised)
{
    const auto& range = parameter.getNormalisableRange();

    // The choices in the text have to stand in the parameter's order. In a range that starts at 1,
    // the value 3 is the third choice, at index 2.
    if (! entry.choices.isEmpty())
        return entry.choices[juce::roundToInt (range.convertFrom0to1 (normalised) - range.start)];

    return withoutEmptyDecimals (parameter.getText (normalised, 0));
}

static juce::String getRange (const Parameter& parameter, const ManualText::Entry& entry)
{
    if (! entry.choices.isEmpty())
        return joinChoices (entry.choices);

    const auto first = getText (parameter, entry, 0.0f), last = getText (parameter, entry, 1.0f);

    // With just two values there is nothing in between, so they are listed, as in "Off, On".
    if (parameter.getNumSteps() == 2)
        return first + ", " + last;

    const auto getNumber = [] (const juce::String& text) { return text.initialSectionContainingOnly ("+-0123456789."); };
    // The unit is what follows the number in the last value. If the first value has the same one,
    // it is written only once: "20 Hz" and "20000 Hz" give "20 to 20000 Hz".
    const auto unit = last.substring (getNumber (last).length());

    // Both texts stay whole when the units differ, as in "500 ms to 2 s", when one has no number,
    // and for ratios such as "1:1 to 10:1", whose second half isn't a unit.
    if (unit.startsWithChar (':') || getNumber (first) + unit != first)
        return first + " to " + last;

    // Some count down
    return first.getFloatValue() < last.getFloatValue() ? getNumber (first) + " to " + last : getNumber (last) + " to " + first;
}

// One entry can describe the same control of several bands. Defaults that they share appear once,
// the others in the order of the parameters.
static juce::String getDefaults (const std::vector<const Parameter*>& described, const ManualText::Entry& entry)
{
    juce::StringArray defaults;

    for (auto* parameter : described)
        defaults.addIfNotAlreadyThere (getText (*parameter, entry, parameter->getDefaultValue()));

    return joinChoices (defaults);
}

/** Where a name such as "Band 1 Gain" belongs to one of many, the "Band 1" only stands before the first of its settings. */
static std::vector<ManualLayout::Figure> getFigures (const ManualText& text, const ManualText::Entry& recipe)
{
    std::vector<ManualLayout::Figure> figures;
    juce::String lastOwner;

    for (auto& setting : recipe.settings)
    {
        const auto* control = text.findEntry (setting.parameter);
        // The name without the entry's heading at its end: "Band 1 Gain" under the heading "Gain"
        // leaves "Band 1 ". A name that equals its heading leaves nothing and so is always written
        // in full.
        const auto owner = control != nullptr ? setting.parameter.dropLastCharacters (control->heading.length()) : juce::String();
        const auto isNext = owner.isNotEmpty() && owner == lastOwner;

        figures.push_back ({ isNext ? control->heading : setting.parameter, setting.value, isNext });
        // Remembered even when empty, so that after a setting without an owner the full name comes
        // again.
        lastOwner = owner;
    }

    return figures;
}

//==============================================================================
/** Plays into the effect for a moment, with the window open, so that meters and displays have something to show. */
class Performance : private juce::Timer
{
public:
    // Doesn't return until the playing is over: the dispatch loop runs inside the constructor, and
    // the timer ends it. It has to be called on the message thread with the processor prepared.
    // The buffer has room for the larger number of channels, because processBlock() works in
    // place.
    explicit Performance (juce::AudioProcessor& p)
        : processor (p), buffer (juce::jmax (p.getTotalNumInputChannels(), p.getTotalNumOutputChannels()), blockSize)
    {
        startTimer (10);
        juce::MessageManager::getInstance()->runDispatchLoop();
    }

private:
    void timerCallback() override
    {
        for (int i = 0; i < blockSize; ++i)
        {
            const auto time = (double) position++ / sampleRate;
            // Falls from 1 to about 0.22 within a quarter of a second and then strikes again, so
            // that there are both peaks and decays to display.
            const auto strike = std::exp (-6.0 * std::fmod (time, 0.25));
            const auto tone = std::sin (time * 110.0 * juce::MathConstants<double>::twoPi);

            // The tone is the same in all channels but the noise is drawn for each, so left and
            // right differ a little.
            for (int channel = 0; channel < buffer.getNumChannels(); ++channel)
                buffer.setSample (channel, i, (float) (strike * (0.5 * tone + 0.2 * random.nextDouble() - 0.1)));
        }

        juce::MidiBuffer midi;
        processor.processBlock (buffer, midi);

        // 0.3 seconds are 14400 samples, which the 29th block passes. That is shortly after the
        // second strike at 0.25 seconds, so the picture is taken while the signal is still loud.
        if (position >= (int) (0.3 * sampleRate))
        {
            stopTimer();
            juce::MessageManager::getInstance()->stopDispatchLoop();
        }
    }

public:
    // Public because takePicture() has to prepare the processor for the same rate and block size.
    static constexpr int blockSize = 512;
    static constexpr double sampleRate = 48000.0;

private:
    juce::AudioProcessor& processor;
    juce::AudioBuffer<float> buffer;
    // A fixed seed, so that the effect hears the same noise each time a manual is made.
    juce::Random random { 1 };
    int position = 0;
};

/** Sets the effect as a recipe says. */
static void apply (const ManualText& text, const ManualText::Entry& recipe, juce::AudioProcessor& processor)
{
    for (auto& setting : recipe.settings)
    {
        const auto& parameters = processor.getParameters();
        const auto found = std::find_if (parameters.begin(), parameters.end(), [&] (auto* p) { return p->getName (100) == setting.parameter; });

        // A recipe that names a control wrongly stops the making of the manual, rather than
        // describing a sound that can't be set.
        if (found == parameters.end())
            throw std::runtime_error ((recipe.heading + " sets " + setting.parameter + ", which doesn't exist").toStdString());

        auto& parameter = dynamic_cast<juce::RangedAudioParameter&> (**found);
        const auto* entry = text.findEntry (setting.parameter);
        // The manual's names for choices come first, as they may differ from those the plug-in
        // shows. Without an entry or a match, the parameter reads the text itself.
        const auto choice = entry != nullptr ? entry->choices.indexOf (setting.value) : -1;

        parameter.setValueNotifyingHost (choice >= 0 ? parameter.convertTo0to1 (parameter.getNormalisableRange().start + (float) choice)
                                                     : parameter.getValueForText (setting.value));
    }
}

static juce::Image takePicture (juce::AudioProcessor& processor)
{
    // Buses are enabled before the processor is prepared, so that it is prepared for all its
    // channels.
    processor.enableAllBuses();
    processor.prepareToPlay (Performance::sampleRate, Performance::blockSize);

    // The editor has to be open before the performance, or its meters would see nothing of it. It
    // is destroyed on return, before its processor.
    const std::unique_ptr<juce::AudioProcessorEditor> editor (processor.createEditorIfNeeded());
    Performance performance (processor);
    // Drawn at twice its size, so that it stays sharp in print: 600 by 400 points give 1200 by 800
    // pixels.
    return editor->createComponentSnapshot (editor->getLocalBounds(), true, 2.0f);
}

static void makeManual (const juce::File& textFile, const juce::File& commonTextFile, const juce::File& fontFolder, const juce::File& manual)
{
    const std::unique_ptr<juce::AudioProcessor> processor (createPluginFilter());
    const auto& info = dynamic_cast<corvane::CorvaneAudioProcessor&> (*processor).info;
    const ManualText text (textFile), common (commonTextFile);

    // The keys are addresses of entries in the text, which therefore has to stay unchanged while
    // the map is in use.
    std::map<const ManualText::Entry*, std::vector<const Parameter*>> described;

    for (auto* parameter : processor->getParameters())
    {
        const auto parameterName = parameter->getName (100);

        // The common text already describes this one. The headings are compared because an entry
        // can also be found for a longer name that ends in its heading, and such a parameter still
        // needs its own description.
        if (const auto* shared = common.findEntry (parameterName); shared != nullptr && shared->heading == parameterName)
            continue;

        if (const auto* entry = text.findEntry (parameterName))
            described[entry].push_back (dynamic_cast<const Parameter*> (parameter));
        else if (! parameterName.containsOnly ("-")) // kept for old songs, without an effect
            throw std::runtime_error ((textFile.getFullPathName() + " doesn't describe " + parameterName).toStdString());
    }

    ManualLayout layout (fontFolder);
    juce::String caption;

    if (const auto recipes = text.getRecipes(); ! recipes.empty())
    {
        // The table isn't affected by this: ranges and defaults don't depend on the current
        // values.
        apply (text, *recipes.front(), *processor);
        caption = "Set as in the recipe " + recipes.front()->heading.quoted();
    }

    layout.addHead (text.name, text.subtitle, takePicture (*processor), caption);

    // The effect's own sections come first. Only entries of its own text are in the map, so those
    // of the common text all become plain rows.
    for (auto* part : { &text, &common })
    {
        for (auto& section : part->sections)
        {
            // The first entry speaks for the section, so controls and other entries shouldn't be
            // mixed under one heading.
            const auto hasControls = ! section.entries.empty() && described.count (&section.entries.front()) > 0;

            if (section.heading.isNotEmpty())
                layout.addHeading (section.heading, hasControls ? ManualLayout::Figure { "Range", "Default" } : ManualLayout::Figure());

            if (! section.paragraphs.isEmpty())
                layout.addText (section.paragraphs, section.heading.isEmpty());

            for (auto& entry : section.entries)
            {
                // The range is taken from the first parameter alone but the defaults from all, so
                // parameters that share an entry should have the same range.
                if (const auto found = described.find (&entry); found != described.end())
                    layout.addControl (entry.heading, entry.paragraphs, getRange (*found->second.front(), entry), getDefaults (found->second, entry));
                else
                    layout.addRow (entry.heading, entry.paragraphs, getFigures (*part, entry));
            }
        }
    }

    // The manual is put together in memory, so an error on the way leaves an existing file as it
    // was.
    juce::MemoryOutputStream pdf;
    layout.write (pdf, info.name, info.version, info.manufacturerName);

    if (! manual.replaceWithData (pdf.getData(), pdf.getDataSize()))
        throw std::runtime_error (("can't write " + manual.getFullPathName()).toStdString());
}

} // namespace manuals

// Returns 2 for a wrong number of arguments and 1 for a failure, with the reason on the error
// stream, so that a build can stop there.
int main (int count, char** arguments)
{
    if (count != 5)
    {
        std::cerr << "usage: " << arguments[0] << " <text> <common text> <font folder> <manual>\n";
        return 2;
    }

    try
    {
        // Starts JUCE's message handling, which editor and timer need, and has to outlive
        // everything that makeManual() creates.
        const juce::ScopedJuceInitialiser_GUI messageThread;
        // Relative paths start from the working directory; absolute ones are taken as they are.
        const auto file = [&] (int index) { return juce::File::getCurrentWorkingDirectory().getChildFile (arguments[index]); };
        manuals::makeManual (file (1), file (2), file (3), file (4));
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
