#include "instrument/model/PreferencesDocument.h"

#include "instrument/model/XmlReader.h"
#include "instrument/model/XmlWriter.h"
#include "platform/files/WholeFile.h"

#include <charconv>

namespace fennik
{

namespace
{

constexpr juce::int64 largestFile = 1 << 20;

/** Every pair in a file of the form that juce::PropertiesFile has. */
juce::StringPairArray readPairs (const juce::File& file)
{
    juce::StringPairArray pairs (false);
    const auto text = file.getSize() <= largestFile ? file.loadFileAsString().toStdString() : std::string();
    XmlReader xml (text);

    for (auto event = xml.next(); event == XmlReader::Event::start || event == XmlReader::Event::end; event = xml.next())
        if (event == XmlReader::Event::start && xml.getName() == "VALUE")
            pairs.set (xml.getText ("name"), xml.getText ("val"));

    return pairs;
}

void writePairs (const juce::File& file, const juce::StringPairArray& pairs)
{
    juce::MemoryOutputStream stream;

    {
        XmlWriter xml (stream);
        xml.open ("PROPERTIES");

        for (const auto& key : pairs.getAllKeys())
        {
            xml.open ("VALUE");
            xml.addAttribute ("name", key);
            xml.addAttribute ("val", pairs[key]);
            xml.close();
        }

        xml.close();
    }

    file.getParentDirectory().createDirectory();
    corvane::writeWholeFile (file, stream.getData(), stream.getDataSize());
}

/** The shortest text that gives the number again, with a point in every locale. */
juce::String toText (float number)
{
    char text[32];
    return { text, (size_t) (std::to_chars (text, std::end (text), number).ptr - text) };
}

} // namespace

PreferencesDocument::PreferencesDocument (const juce::String& maker, const juce::String& product)
    : MasterDocument (DocumentType::global),
      file (juce::File::getSpecialLocation (juce::File::userHomeDirectory)
                .getChildFile (maker)
                .getChildFile (product)
                .getChildFile (product + ".settings"))
{
    load();
}

PreferencesDocument::~PreferencesDocument()
{
    save();
}

// A switch is stored as 0 or 1, a choice as its plain value, and everything continuous normalised.

void PreferencesDocument::load()
{
    const auto& type = AurikParameterManager::getDocumentType (DocumentType::global);
    stored = readPairs (file);

    for (int i = 0; i < type.numPersistent; ++i)
    {
        const auto& row = type.rows[i];
        const auto text = stored[row.longName];

        if (! stored.containsKey (row.longName))
            continue;

        if (row.isString())
            setStringValueNoUndo (i, text);
        else if (row.isStepped())
            setValueNoUndo (i, juce::jlimit (0.0f, 1.0f, row.toNormalisedValue ((float) text.getIntValue())));
        else if (row.numSteps == 1.0f)
            setValueNoUndo (i, text.getIntValue() != 0 ? 1.0f : 0.0f);
        else if (const auto value = text.getDoubleValue(); std::isfinite (value))
            setValueNoUndo (i, (float) juce::jlimit (0.0, 1.0, value));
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
            stored.set (row.longName, getStringValueNoUndo (i));
        else if (row.isStepped())
            stored.set (row.longName, juce::String ((int) row.toPlainValue (value)));
        else if (row.numSteps == 1.0f)
            stored.set (row.longName, value >= 0.5f ? "1" : "0");
        else
            stored.set (row.longName, toText (value));
    }

    writePairs (file, stored);
}

} // namespace fennik
