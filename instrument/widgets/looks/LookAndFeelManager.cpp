/*
 * Maps names to looks that it owns; lookups hand out plain pointers that stay good until JUCE
 * deletes the manager.
 */
#include "LookAndFeelManager.h"

namespace fennik
{

JUCE_IMPLEMENT_SINGLETON (LookAndFeelManager)

LookAndFeelManager::~LookAndFeelManager()
{
    clearSingletonInstance();
}

void LookAndFeelManager::registerLookAndFeel (const juce::String& name, std::unique_ptr<juce::LookAndFeel> lookAndFeel)
{
    // A look whose name is already taken is destroyed.
    lookAndFeels.emplace (name, std::move (lookAndFeel));
}

juce::LookAndFeel* LookAndFeelManager::findLookAndFeel (const juce::String& name) const
{
    const auto found = lookAndFeels.find (name);
    return found != lookAndFeels.end() ? found->second.get() : nullptr;
}

} // namespace fennik
