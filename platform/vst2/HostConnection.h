#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

namespace corvane
{

/** What JUCE's client leaves out between a host and a plug-in: the whole text of any parameter value, and a program count
    that follows the programs. Every processor derives from this and hands itself over; the entry point does the rest.
*/
class HostConnection : public juce::VSTCallbackHandler
{
public:
    explicit HostConnection (juce::AudioProcessor& p) : processor (p) {}

    /** Tells the host that other programs are there now, or another one is current. Before a host listens it does nothing. */
    void programsChanged();

    /** The entry point's vendor-specific calls: one hands over the program count in the host's effect record, one asks for the
        text of a value that the parameter doesn't have, one how many outputs the host's choice of speakers has left, and one for
        the open editor.
    */
    static constexpr juce::int32 connectIndex = 0x436f7276, valueTextIndex = 0x54657874, numOutputsIndex = 0x4f757473, editorIndex = 0x45646974;
    static constexpr juce::pointer_sized_int connectValue = 0x50726f67;

    juce::pointer_sized_int handleVstManufacturerSpecific (juce::int32 index, juce::pointer_sized_int value, void* data, float option) override;

private:
    juce::AudioProcessor& processor;
    juce::int32* numProgramsOfHost = nullptr;
};

} // namespace corvane
