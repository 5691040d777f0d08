#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <map>
#include <memory>

namespace fennik
{

/** The named looks that all editors of the process share. They live until JUCE shuts down. */
class LookAndFeelManager : private juce::DeletedAtShutdown
{
public:
    ~LookAndFeelManager() override;

    /** Keeps the one that is there when the name is taken. */
    void registerLookAndFeel (const juce::String& name, std::unique_ptr<juce::LookAndFeel>);

    /** Null when there is none of this name. */
    juce::LookAndFeel* findLookAndFeel (const juce::String& name) const;

    JUCE_DECLARE_SINGLETON (LookAndFeelManager, false)

private:
    LookAndFeelManager() = default;

    std::map<juce::String, std::unique_ptr<juce::LookAndFeel>> lookAndFeels;
};

} // namespace fennik
