/*
 * Holds a few texts in memory and keeps them in step with a shared file by comparing signatures. A
 * change locks the folder, rereads the file, alters one property and writes everything back; the
 * timer rereads when the signature differs. Both then send a change message.
 */
#include "GlobalSettings.h"

#include "platform/files/FolderLock.h"
#include "platform/files/SafeValueTree.h"
#include "platform/files/WholeFile.h"

namespace corvane_utilities
{

static constexpr corvane::TreeLimits limits { 1 << 20, 8, 1000 };

/** Whoever doesn't get the lock in time goes on without. */
static constexpr int longestWait = 500;

GlobalSettings::GlobalSettings (juce::File settingsFile) : file (std::move (settingsFile))
{
    read();
    startTimer (1000);
}

juce::String GlobalSettings::getSignature() const
{
    return juce::String (file.getLastModificationTime().toMilliseconds()) + "|" + juce::String (file.getSize()) + "|" + juce::String (file.getFileIdentifier());
}

void GlobalSettings::read()
{
    // Taken before parsing: if somebody writes the file meanwhile, this signature is the older one
    // and the timer reads again.
    signature = getSignature();
    const auto document = corvane::parseUntrustedXml (file, limits);

    // A file that has content but can't be parsed is moved aside, and state keeps the texts it
    // had.
    if (document != nullptr)
        state = juce::ValueTree::fromXml (*document);
    else if (file.getSize() > 0)
        file.moveFileTo (file.getSiblingFile (file.getFileNameWithoutExtension() + " (damaged).xml").getNonexistentSibling (false));
}

bool GlobalSettings::change (const juce::Identifier& name, const std::function<juce::String (const juce::String&)>& makeText)
{
    file.getParentDirectory().createDirectory();
    const corvane::FolderLock lock (file.getParentDirectory(), longestWait);
    read();
    state.setProperty (name, makeText (getValue (name)), nullptr);

    const auto text = state.toXmlString();
    const auto isWritten = corvane::writeWholeFile (file, text.toRawUTF8(), text.getNumBytesAsUTF8());
    // Taken anew so that the timer doesn't mistake our own write for somebody else's.
    signature = getSignature();
    sendChangeMessage();
    return isWritten;
}

bool GlobalSettings::setValue (const juce::Identifier& name, const juce::String& text)
{
    return change (name, [&] (const juce::String&) { return text; });
}

void GlobalSettings::timerCallback()
{
    if (getSignature() == signature)
        return;

    const corvane::FolderLock lock (file.getParentDirectory(), longestWait);
    read();
    sendChangeMessage();
}

} // namespace corvane_utilities
