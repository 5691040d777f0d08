/*
 * Answers the host's questions about name, editor, program and state, and passes the work on to
 * the controller. What the host reads or writes of the state, and a new program name, goes there
 * under a HostCallLock. A new instance begins with the default instrument, which a state from the
 * host can replace.
 */
#include "instrument/shell/AurikAudioProcessor.h"

#include "instrument/shell/AurikEditor.h"
#include "platform/vst2/HostCallLock.h"

namespace fennik
{

namespace
{

/** JUCE's client takes every byte of a host's text for a character. */
juce::String decodeHostText (const juce::String& text)
{
    std::string bytes;
    // Puts the bytes back together: two characters with the codes C3 and BC are one "ü" in UTF-8.
    // Bytes that aren't valid UTF-8 leave the text as it came.
    for (const juce::juce_wchar character : text)
        bytes += (char) character;

    const bool isUTF8 = juce::CharPointer_UTF8::isValidString (bytes.data(), (int) bytes.size());
    return isUTF8 ? juce::String::fromUTF8 (bytes.data(), (int) bytes.size()) : text;
}

} // namespace

AurikAudioProcessor::AurikAudioProcessor()
{
    log->beginSection (juce::String (JucePlugin_Name) + " " JucePlugin_VersionString " 64-bit");

    getController().getPreferencesDocument().sendDocumentChanged();
    getController().loadDefaultInstrument();
}

const juce::String AurikAudioProcessor::getName() const
{
    return JucePlugin_Name;
}

juce::AudioProcessorEditor* AurikAudioProcessor::createEditor()
{
    return new AurikEditor (*this);
}

const juce::String AurikAudioProcessor::getProgramName (int)
{
    return getInstrumentName().get();
}

void AurikAudioProcessor::changeProgramName (int, const juce::String& name)
{
    const corvane::HostCallLock lock;
    getController().renameInstrument (decodeHostText (name));
}

void AurikAudioProcessor::getStateInformation (juce::MemoryBlock& destination)
{
    const corvane::HostCallLock lock;
    getController().getStateInformation (destination);
}

void AurikAudioProcessor::setStateInformation (const void* data, int size)
{
    const corvane::HostCallLock lock;
    // A state that the controller refuses leaves a loading in progress alone.
    if (getController().setStateInformation (data, (size_t) size))
        getController().getFileCommands().cancelLoading();
}

} // namespace fennik

/** JUCE's client calls this for every instance. */
juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    // The caller owns the new instance.
    return new fennik::AurikAudioProcessor();
}
