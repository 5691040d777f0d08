#pragma once

#include "instrument/model/MasterDocument.h"

namespace fennik
{

/** What the user prefers everywhere, and the commands and displays that live while the instrument runs.

    The preferences are read from the user's settings file when the document is made, and written when it goes. Between the
    two nothing looks at the file, so that of several instruments the one that is closed last decides.
*/
class PreferencesDocument : public MasterDocument
{
public:
    /** The file is ~/maker/product/product.settings. */
    PreferencesDocument (const juce::String& maker, const juce::String& product);
    ~PreferencesDocument() override;

    /** There are none. */
    Ptr createChildDocument (BaseDocument*, int, int) override { return nullptr; }

private:
    void load();
    void save();

    const juce::File file;
    juce::StringPairArray stored { false }; ///< all that the file has, also what only other versions know
};

} // namespace fennik
