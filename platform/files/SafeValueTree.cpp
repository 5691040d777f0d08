#include "SafeValueTree.h"

#include "PlainFile.h"

#include <cstring>

namespace corvane
{

namespace
{

/** Walks through JUCE's binary form of a value tree without building anything, and tells whether it is whole. */
class BinaryTreeCheck
{
public:
    BinaryTreeCheck (const void* data, size_t size, const TreeLimits& l)
        : position (static_cast<const juce::uint8*> (data)), end (position + size), limits (l) {}

    bool passes() { return node (0); }

private:
    bool node (int level)
    {
        int numProperties = 0, numChildren = 0;

        if (level > limits.levels || ++nodes > limits.nodes || ! name() || ! count (numProperties))
            return false;

        while (--numProperties >= 0)
            if (! name() || ! value())
                return false;

        if (! count (numChildren))
            return false;

        while (--numChildren >= 0)
            if (! node (level + 1))
                return false;

        return true;
    }

    /** A size byte (sign in the top bit) and up to four bytes of number. */
    bool count (int& result)
    {
        if (position == end)
            return false;

        const auto numBytes = *position++;

        if (numBytes > 4 || numBytes > end - position)
            return false;

        juce::uint32 number = 0;

        for (int i = 0; i < numBytes; ++i)
            number |= (juce::uint32) *position++ << (8 * i);

        result = (int) number;
        return result >= 0 && result <= end - position; // whatever is counted takes at least a byte each
    }

    /** Whatever else were accepted here would be written in a form that can't be read again. */
    bool name()
    {
        const auto* start = position;

        while (position != end && isPartOfName (*position))
            ++position;

        return position != start && position != end && *position++ == 0;
    }

    static bool isPartOfName (juce::uint8 byte)
    {
        return juce::CharacterFunctions::isLetterOrDigit ((char) byte) || (byte != 0 && std::strchr ("_-.:#@$%", byte) != nullptr);
    }

    /** Numbers, booleans and strings; our documents hold nothing else. */
    bool value()
    {
        int numBytes = 0;

        if (! count (numBytes))
            return false;

        if (numBytes == 0)
            return true;

        enum Marker { int32 = 1, yes, no, real, string, int64 };
        const int marker = *position;
        const bool fits = marker == int32 ? numBytes == 5
                        : marker == yes || marker == no ? numBytes == 1
                        : marker == real || marker == int64 ? numBytes == 9
                        : marker == string;

        position += numBytes;
        return fits;
    }

    const juce::uint8* position;
    const juce::uint8* const end;
    const TreeLimits limits;
    int nodes = 0;
};

/** Tells whether the text is whole and its elements keep to the limits. JUCE's parser recurses without a limit and follows
    entities, so this looks at the text before the parser does.
*/
bool keepsTo (const TreeLimits& limits, const std::string& bytes)
{
    int level = 0, nodes = 0;

    for (auto tag = bytes.find ('<'); tag != std::string::npos; tag = bytes.find ('<', tag))
    {
        const auto startsWith = [&] (const char* opening) { return bytes.compare (tag, std::strlen (opening), opening) == 0; };

        if (startsWith ("<?") || startsWith ("<!--"))
        {
            tag = bytes.find (startsWith ("<?") ? "?>" : "-->", tag);
            continue;
        }

        if (startsWith ("<!"))
            return false;

        if (startsWith ("</"))
        {
            --level;
            ++tag;
            continue;
        }

        char quote = 0;

        while (++tag < bytes.size() && (quote != 0 || bytes[tag] != '>'))
        {
            if (quote != 0)
                quote = bytes[tag] == quote ? 0 : quote;
            else if (bytes[tag] == '"' || bytes[tag] == '\'')
                quote = bytes[tag];
        }

        if (tag == bytes.size() || ++nodes > limits.nodes || (bytes[tag - 1] != '/' && ++level > limits.levels))
            return false;
    }

    return level == 0;
}

} // namespace

juce::ValueTree readValueTreeFromUntrustedData (const void* data, size_t size, const TreeLimits& limits)
{
    if (data == nullptr || size == 0 || size > limits.bytes || ! BinaryTreeCheck (data, size, limits).passes())
        return {};

    return juce::ValueTree::readFromData (data, size);
}

std::unique_ptr<juce::XmlElement> parseUntrustedXml (const juce::String& text, const TreeLimits& limits)
{
    const auto bytes = text.toStdString();
    return bytes.size() <= limits.bytes && keepsTo (limits, bytes) ? juce::parseXML (text) : nullptr;
}

std::unique_ptr<juce::XmlElement> parseUntrustedXml (const juce::File& file, const TreeLimits& limits)
{
    const auto isReadable = isPlainFile (file) && file.getSize() <= (juce::int64) limits.bytes;
    return isReadable ? parseUntrustedXml (file.loadFileAsString(), limits) : nullptr;
}

juce::ValueTree readValueTreeFromUntrustedXml (const juce::String& text, const TreeLimits& limits)
{
    const auto xml = parseUntrustedXml (text, limits);
    return xml != nullptr ? juce::ValueTree::fromXml (*xml) : juce::ValueTree();
}

juce::ValueTree readValueTreeFromUntrustedXml (const juce::File& file, const TreeLimits& limits)
{
    const auto xml = parseUntrustedXml (file, limits);
    return xml != nullptr ? juce::ValueTree::fromXml (*xml) : juce::ValueTree();
}

} // namespace corvane
