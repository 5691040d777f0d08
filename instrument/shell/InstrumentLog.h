#pragma once

#include <juce_core/juce_core.h>

namespace fennik
{

/** The log file of all instances in this process, which share it through a juce::SharedResourcePointer: it is the process's
    current logger from the first instance to the last. */
class InstrumentLog : private juce::Logger
{
public:
    InstrumentLog();
    ~InstrumentLog() override;

    /** Trims the file to its newest part and writes the headline under which the lines of a new instance stand. */
    void beginSection (const juce::String& product);

private:
    void logMessage (const juce::String&) override;

    const juce::File file;
    juce::CriticalSection lock;
};

} // namespace fennik
