/*
 * Brings a stored document, be it XML text or a binary value tree, to text that an XmlReader can
 * read. Both constructors call findText, which sets `text` and returns the type; getReader makes a
 * new reader on each call. `text` owns nothing: it views the caller's bytes, `data` or
 * `converted`.
 */
#include "instrument/model/DocumentState.h"

#include "instrument/model/AurikParameterManager.h"
#include "platform/files/SafeValueTree.h"

namespace fennik
{

namespace
{

/** More than any instrument has: 4,093 sounds of 160 KB and their texts. */
constexpr size_t largestState = 1 << 30;

/** Value trees take far more memory than their binary form. */
constexpr corvane::TreeLimits binaryLimits{ 64 << 20, 8, 1 << 20 };

bool hasByteOrderMark (const void* data, size_t size)
{
    return (size >= 2
            && (juce::CharPointer_UTF16::isByteOrderMarkBigEndian (data)
                || juce::CharPointer_UTF16::isByteOrderMarkLittleEndian (data)))
           || (size >= 3 && juce::CharPointer_UTF8::isByteOrderMark (data));
}

juce::MemoryBlock readAll (juce::InputStream& stream)
{
    juce::MemoryBlock data;
    // One byte beyond the limit lets findText refuse a stream that is too long, instead of taking
    // a cut one for the whole.
    stream.readIntoMemoryBlock (data, (ssize_t) largestState + 1);
    return data;
}

bool startsWithDocumentName (std::string_view binary)
{
    // The binary form starts with the name of the tree's type and a zero byte, which XML text
    // doesn't.
    const auto end = binary.substr (0, 32).find ('\0');
    return end != binary.npos && AurikParameterManager::findDocumentType (binary.substr (0, end)) != DocumentType::none;
}

} // namespace

// findText writes to `text` and `converted`, so `type` has to stay declared after them: members
// are constructed in that order.
DocumentState::DocumentState (juce::InputStream& stream)
    : data (readAll (stream)), type (findText (data.getData(), data.getSize())) {}

DocumentState::DocumentState (const void* bytes, size_t size) : type (findText (bytes, size)) {}

int DocumentState::findText (const void* bytes, size_t size)
{
    if (size == 0 || size > largestState)
        return DocumentType::none;

    text = { static_cast<const char*> (bytes), size };

    if (startsWithDocumentName (text))
    {
        const auto tree = corvane::readValueTreeFromUntrustedData (bytes, size, binaryLimits);
        text = converted = tree.toXmlString().toStdString();
    }
    else if (hasByteOrderMark (bytes, size))
    {
        text = converted = juce::String::createStringFromData (bytes, (int) size).toStdString();
    }

    return XmlReader::isWhole (text) ? AurikParameterManager::findDocumentType (getReader().getName()) : DocumentType::none;
}

XmlReader DocumentState::getReader() const
{
    XmlReader reader (text);
    reader.next();
    return reader;
}

} // namespace fennik
