/*
 * Loads the stored values once, at construction, and rewrites the whole file on each property
 * change.
 */
#include "SettingsFile.h"

#include "platform/files/SafeValueTree.h"
#include "platform/files/WholeFile.h"

namespace corvane
{

static constexpr TreeLimits limits { 1 << 20, 8, 1000 };
static const char* const rootName = "PROPERTIES";

SettingsFile::SettingsFile (const juce::File& settingsFile) : file (settingsFile)
{
    // Filling the array directly bypasses propertyChanged(), so loading neither rewrites the file
    // nor notifies listeners. A null result or another root leaves the set empty.
    if (const auto xml = parseUntrustedXml (file, limits); xml != nullptr && xml->hasTagName (rootName))
        for (auto* value : xml->getChildWithTagNameIterator ("VALUE"))
            getAllProperties().set (value->getStringAttribute ("name"), value->getStringAttribute ("val"));
}

void SettingsFile::propertyChanged()
{
    const auto text = createXml (rootName)->toString();

    if (file != juce::File())
        writeWholeFile (file, text.toRawUTF8(), text.getNumBytesAsUTF8());

    sendChangeMessage();
}

} // namespace corvane
