#include "instrument/shell/InstrumentLog.h"

#include "platform/desktop/UserFolders.h"

namespace fennik
{

InstrumentLog::InstrumentLog() : file (corvane::getUserConfigFolder().getChildFile ("Corvane/Fennik.log"))
{
    setCurrentLogger (this);
}

InstrumentLog::~InstrumentLog()
{
    // The host, or another plug-in that shares its framework, may have put a logger of its own in the place of this one.
    if (getCurrentLogger() == this)
        setCurrentLogger (nullptr);
}

void InstrumentLog::beginSection (const juce::String& product)
{
    constexpr int longestOldPart = 16000;

    const juce::ScopedLock scopedLock (lock);
    const juce::FileLogger headline (file, product, longestOldPart);
}

void InstrumentLog::logMessage (const juce::String& message)
{
    const juce::ScopedLock scopedLock (lock);
    juce::FileOutputStream out (file, 256);
    out << message << juce::newLine;
}

} // namespace fennik
