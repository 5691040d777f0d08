/*
 * Keeps the user's preferences in step with one settings file that several instances share. The
 * two setters for the user's changes note the index in `changes`, and the timer calls
 * exchangeWithFile() every 500 ms. That first merges the noted values into the file under a lock,
 * then reads the file if its time is another than at the last reading. `stored` holds the texts
 * last seen in the file or meant for it, so that reading applies just those that differ from it
 * and leaves the rest of the document alone.
 */
#include "instrument/model/PreferencesDocument.h"

#include "instrument/model/XmlWriter.h"
#include "platform/files/FolderLock.h"
#include "platform/files/PlainFile.h"
#include "platform/files/WholeFile.h"
#include "platform/files/XmlReader.h"

#include <charconv>

namespace fennik
{

namespace
{

// In bytes, 1 MiB. A longer file is not loaded and gives no pairs.
constexpr juce::int64 largestFile = 1 << 20;

/** Every pair in a file of the form that juce::PropertiesFile has. */
juce::StringPairArray readPairs (const juce::File& file)
{
    // False makes the keys case-sensitive, as in `stored`.
    juce::StringPairArray pairs (false);
    const auto text = corvane::isPlainFile (file) && file.getSize() <= largestFile ? file.loadFileAsString().toStdString() : std::string();
    XmlReader xml (text);

    // Another event than a start or an end stops the loop, and the pairs found before it are kept.
    for (auto event = xml.next(); event == XmlReader::Event::start || event == XmlReader::Event::end; event = xml.next())
        if (event == XmlReader::Event::start && xml.getName() == "VALUE")
            pairs.set (xml.getText ("name"), xml.getText ("val"));

    return pairs;
}

bool writePairs (const juce::File& file, const juce::StringPairArray& pairs)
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

    return corvane::writeWholeFile (file, stream.getData(), stream.getDataSize());
}

/** The shortest text that gives the number again, with a point in every locale. */
juce::String toText (float number)
{
    // to_chars() writes no terminating zero, so the length has to come from the pointer it
    // returns.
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
    // `stored` is still empty here, so each preference in the file that has a text counts as
    // changed and is applied.
    read();
    startTimer (500);
}

PreferencesDocument::~PreferencesDocument()
{
    // The timer won't tick again, so this is the last chance for what changed since the previous
    // tick.
    writeChanges();
}

void PreferencesDocument::setValue (GlobalParameterId id, float normalised)
{
    MasterDocument::setValue (id, normalised);
    noteChange (id);
}

void PreferencesDocument::setStringValue (GlobalParameterId id, const juce::String& text)
{
    MasterDocument::setStringValue (id, text);
    noteChange (id);
}

void PreferencesDocument::noteChange (GlobalParameterId id)
{
    // Just the index is kept. The value is taken when the file is written, so that many moves of a
    // control between two ticks cost one write with the last value.
    if (const auto location = getParameterLocation (id);
        location.type == DocumentType::global && ! AurikParameterManager::isTransient (location.type, location.index))
        changes.insert (location.index);
}

//==============================================================================
void PreferencesDocument::exchangeWithFile()
{
    // After a successful write the file already has this instance's values when it is read. If the
    // write failed, read() passes over those that are still in `changes`.
    writeChanges();
    read();
}

/** Only these preferences change in the file: the others may be newer there. */
void PreferencesDocument::writeChanges()
{
    if (changes.empty() || ! file.getParentDirectory().createDirectory())
        return;

    // The lock spans reading and writing: an instance that wrote between the two would lose its
    // changes. When others hold it, `changes` stays as it is for the next tick.
    const corvane::FolderLock lock (file.getParentDirectory(), 100);

    if (lock.isTakenByOthers())
        return;

    // Read afresh, because `stored` may be older than what another instance has written.
    auto pairs = readPairs (file);

    for (const auto index : changes)
    {
        const auto* key = AurikParameterManager::getDescriptor (DocumentType::global, index).longName;
        // Only the own texts go into `stored`. Copying all of `pairs` would hide the changes of
        // other instances from the comparison in read().
        stored.set (key, getStoredText (index));
        pairs.set (key, stored[key]);
    }

    // After a failure the changes remain, and the next call tries again.
    if (writePairs (file, pairs))
        changes.clear();
}

void PreferencesDocument::read()
{
    std::error_code isMissing;
    // With an error code a missing file doesn't throw; the values then stay as they are.
    const auto time = std::filesystem::last_write_time (file.getFullPathName().toStdString(), isMissing);

    if (isMissing || time == timeOfFile)
        return;

    // The time was taken before the contents. If the file is replaced in between, its time differs
    // at the next tick and it is read again.
    timeOfFile = time;
    const auto before = std::exchange (stored, readPairs (file));
    const auto& type = AurikParameterManager::getDocumentType (DocumentType::global);

    // A key that has vanished from the file leaves its value alone, and a change that waits to be
    // written wins over the file.
    for (int i = 0; i < type.numPersistent; ++i)
        if (const auto* key = type.rows[i].longName; stored.containsKey (key) && stored[key] != before[key] && changes.count (i) == 0)
            readPreference (i, stored[key]);
}

//==============================================================================
// A switch is stored as 0 or 1, a choice as its plain value, and everything continuous normalised.

void PreferencesDocument::readPreference (int index, const juce::String& text)
{
    // Undoes getStoredText(). A choice of 4 steps from 0 reads "3" as 3 / 4 = 0.75, and
    // toPlainValue() gives floor (5 * 0.75) = 3 again. Numbers beyond the range are limited to it.
    const auto& row = AurikParameterManager::getDescriptor (DocumentType::global, index);

    if (row.isString())
    {
        setStringValueNoUndo (index, text);
        sendValueChanged (index, getValueNoUndo (index));
    }
    else if (row.isStepped())
        setValueNoUndo (index, juce::jlimit (0.0f, 1.0f, row.toNormalisedValue ((float) text.getIntValue())));
    else if (row.numSteps == 1.0f)
        setValueNoUndo (index, text.getIntValue() != 0 ? 1.0f : 0.0f);
    else if (const auto value = text.getDoubleValue(); std::isfinite (value))
        setValueNoUndo (index, (float) juce::jlimit (0.0, 1.0, value));
}

juce::String PreferencesDocument::getStoredText (int index) const
{
    const auto& row = AurikParameterManager::getDescriptor (DocumentType::global, index);
    const auto value = getValueNoUndo (index);

    if (row.isString())
        return getStringValueNoUndo (index);

    if (row.isStepped())
        return juce::String ((int) row.toPlainValue (value));

    return row.numSteps == 1.0f ? juce::String (value >= 0.5f ? "1" : "0") : toText (value);
}

} // namespace fennik
