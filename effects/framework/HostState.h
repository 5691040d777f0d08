#pragma once

#include "platform/vst2/HostConnection.h"

namespace corvane
{

/** What the host sees of an effect's programs. It may ask at any moment and from any thread; the message thread says what
    has changed, and the host hears of it.
*/
class HostState
{
public:
    explicit HostState (HostConnection& c) : connection (c) {}

    void setPrograms (const juce::StringArray& names, int currentProgram);
    void setCurrentProgram (int);

    int getNumPrograms() const;
    int getCurrentProgram() const;
    juce::String getProgramName (int index) const;

    /** Some hosts show presets of their own, and would send program changes by themselves. */
    static bool hasProgramChanges();

    /** The program that a host's chunk holds, with each parameter once and with a finite value. Invalid for anything but a
        program of this plug-in.
    */
    static juce::ValueTree readProgram (const void* data, int size, const juce::String& pluginID);

private:
    HostConnection& connection;
    juce::CriticalSection lock;
    juce::StringArray programNames;
    std::atomic<int> currentProgram { 0 };
};

} // namespace corvane
