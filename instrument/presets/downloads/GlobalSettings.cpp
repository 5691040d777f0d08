#include "GlobalSettings.h"

#include "platform/files/SafeValueTree.h"
#include "platform/files/WholeFile.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace corvane_utilities
{

static constexpr corvane::TreeLimits limits { 1 << 20, 8, 1000 };

/** Lies in a file beside the settings, which are replaced at every change. Whoever doesn't get it in time goes on without. */
class GlobalSettings::Lock
{
public:
    explicit Lock (const juce::File& settings)
        : descriptor (open ((settings.getFullPathName() + ".lock").toRawUTF8(), O_CREAT | O_RDWR | O_CLOEXEC, 0600))
    {
        constexpr int longestWaitMs = 500;

        for (int waited = 0; descriptor >= 0 && flock (descriptor, LOCK_EX | LOCK_NB) != 0 && waited < longestWaitMs; waited += 5)
            juce::Thread::sleep (5);
    }

    ~Lock()
    {
        if (descriptor >= 0)
            close (descriptor);
    }

private:
    const int descriptor;
};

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
    signature = getSignature();
    const auto document = corvane::parseUntrustedXml (file, limits);

    if (document != nullptr)
        state = juce::ValueTree::fromXml (*document);
    else if (file.getSize() > 0)
        file.moveFileTo (file.getSiblingFile (file.getFileNameWithoutExtension() + " (damaged).xml").getNonexistentSibling (false));
}

bool GlobalSettings::change (const juce::Identifier& name, const std::function<juce::String (const juce::String&)>& makeText)
{
    file.getParentDirectory().createDirectory();
    const Lock lock (file);
    read();
    state.setProperty (name, makeText (getValue (name)), nullptr);

    const auto text = state.toXmlString();
    const auto isWritten = corvane::writeWholeFile (file, text.toRawUTF8(), text.getNumBytesAsUTF8());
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

    const Lock lock (file);
    read();
    sendChangeMessage();
}

} // namespace corvane_utilities
