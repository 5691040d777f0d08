#pragma once

#include "instrument/model/MasterDocument.h"

#include <filesystem>
#include <set>

namespace fennik
{

/** What the user prefers everywhere, and the commands and displays that live while the instrument runs.

    The preferences are in the user's settings file, which all instances share, also those in other hosts. What the user changes
    in one of them is written there soon after, and the others follow.
*/
class PreferencesDocument : public MasterDocument, private juce::Timer
{
public:
    /** The file is ~/maker/product/product.settings. */
    PreferencesDocument (const juce::String& maker, const juce::String& product);
    ~PreferencesDocument() override;

    /** The user's changes. What is set by other ways is only shown, and no file has it. */
    void setValue (GlobalParameterId, float normalised) override;
    void setStringValue (GlobalParameterId, const juce::String& text) override;

    /** Writes what the user has changed here, and takes over what he has changed elsewhere. A timer asks for it. */
    void exchangeWithFile();

    /** There are none. */
    Ptr createChildDocument (BaseDocument*, int, int) override { return nullptr; }

private:
    void noteChange (GlobalParameterId);
    void writeChanges();
    void read();
    void readPreference (int index, const juce::String& text);
    juce::String getStoredText (int index) const;
    void timerCallback() override { exchangeWithFile(); }

    const juce::File file;
    std::filesystem::file_time_type timeOfFile {}; ///< when it was last read
    juce::StringPairArray stored { false };        ///< what it had then
    std::set<int> changes;                         ///< that are not in the file yet
};

} // namespace fennik
