#pragma once

#include "platform/files/XmlReader.h"

#include <juce_core/juce_core.h>

namespace fennik
{

using corvane::XmlReader;

/** A stored document as it comes from a file or the host: XML text, or the binary form of a JUCE value tree. What is
    neither, isn't whole or is far too large has the type DocumentType::none and can't be read.
*/
class DocumentState
{
public:
    explicit DocumentState (juce::InputStream&);

    /** Refers to the data, which has to stay. */
    DocumentState (const void* data, size_t size);

    int getType() const noexcept { return type; }

    /** At the start of the document's own element. */
    XmlReader getReader() const;

private:
    int findText (const void* bytes, size_t size);

    juce::MemoryBlock data;
    std::string converted;
    std::string_view text;
    const int type;

    JUCE_DECLARE_NON_COPYABLE (DocumentState)
};

} // namespace fennik
