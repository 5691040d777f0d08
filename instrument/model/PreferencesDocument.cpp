#include "instrument/model/PreferencesDocument.h"

#include <charconv>

namespace fennik
{

namespace
{

juce::PropertiesFile::Options getOptions (const juce::String& maker, const juce::String& product)
{
    juce::PropertiesFile::Options options;
    options.applicationName = product;
    options.folderName = maker + "/" + product;
    options.filenameSuffix = ".settings";
    options.millisecondsBeforeSaving = -1;
    return options;
}

/** JUCE would write it in the host's language, which may have a comma for the point. */
juce::String toText (float number)
{
    char text[32];
    return { text, (size_t)(std::to_chars (text, std::end (text), number).ptr - text) };
}

} // namespace

PreferencesDocument::PreferencesDocument (const juce::String& maker, const juce::String& product)
    : MasterDocument (DocumentType::global), settings (getOptions (maker, product))
{
    load();
}

PreferencesDocument::~PreferencesDocument() { save(); }

// A switch is stored as 0 or 1, a choice as its plain value, and everything continuous normalised.

void PreferencesDocument::load()
{
    const auto& type = AurikParameterManager::getDocumentType (DocumentType::global);

    for (int i = 0; i < type.numPersistent; ++i)
    {
        const auto& row = type.rows[i];
        const auto stored = settings.getValue (row.longName);

        if (row.isString())
            setStringValueNoUndo (i, stored);
        else if (! settings.containsKey (row.longName))
            continue;
        else if (row.isStepped())
            setValueNoUndo (i, juce::jlimit (0.0f, 1.0f, row.toNormalisedValue ((float)stored.getIntValue())));
        else if (row.numSteps == 1.0f)
            setValueNoUndo (i, stored.getIntValue() != 0 ? 1.0f : 0.0f);
        else if (const auto value = stored.getDoubleValue(); std::isfinite (value))
            setValueNoUndo (i, (float)juce::jlimit (0.0, 1.0, value));
    }
}

void PreferencesDocument::save()
{
    const auto& type = AurikParameterManager::getDocumentType (DocumentType::global);

    for (int i = 0; i < type.numPersistent; ++i)
    {
        const auto& row = type.rows[i];
        const auto value = getValueNoUndo (i);

        if (row.isString())
            settings.setValue (row.longName, getStringValueNoUndo (i));
        else if (row.isStepped())
            settings.setValue (row.longName, (int)row.toPlainValue (value));
        else if (row.numSteps == 1.0f)
            settings.setValue (row.longName, value >= 0.5f ? 1 : 0);
        else
            settings.setValue (row.longName, toText (value));
    }

    settings.save();
}

} // namespace fennik
