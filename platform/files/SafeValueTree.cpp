#include "SafeValueTree.h"

#include "PlainFile.h"
#include "XmlReader.h"

#include <cstring>
#include <unordered_set>

namespace corvane
{

namespace
{

/** The different names in a document. JUCE keeps each for good, in order among all that it has ever met, and compares it with those of the
    properties beside it: with many thousands, a host would wait for minutes. No document of ours has half as many.
*/
using Names = std::unordered_set<std::string_view>;
constexpr size_t mostNames = 500;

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

        names.emplace (reinterpret_cast<const char*> (start), (size_t) (position - start));
        return position != start && position != end && *position++ == 0 && names.size() <= mostNames;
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
    Names names;
};

/** From its start tag on. Null when it isn't whole, or has more elements than there is room for or too many names. */
std::unique_ptr<juce::XmlElement> readElement (XmlReader& xml, int& room, Names& names)
{
    if (--room < 0)
        return nullptr;

    const auto toName = [] (std::string_view name)
    {
        return juce::Identifier (juce::CharPointer_UTF8 (name.data()), juce::CharPointer_UTF8 (name.data() + name.size()));
    };

    auto element = std::make_unique<juce::XmlElement> (toName (xml.getName()));

    names.insert (xml.getName());

    xml.visitAttributes ([&] (std::string_view name, const juce::String& text)
    {
        names.insert (name);

        // A value tree would take as much memory as the text says.
        if (name.substr (0, 7) != "base64:")
            element->setAttribute (toName (name), text);
    });

    if (names.size() > mostNames)
        return nullptr;

    std::vector<std::unique_ptr<juce::XmlElement>> children;
    auto event = xml.next();

    for (; event == XmlReader::Event::start; event = xml.next())
    {
        children.push_back (readElement (xml, room, names));

        if (children.back() == nullptr)
            return nullptr;
    }

    if (event != XmlReader::Event::end)
        return nullptr;

    // To go to the end of a long list for each would take too long.
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        element->prependChildElement (child->release());

    return element;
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
    const std::string_view bytes (text.toRawUTF8());
    XmlReader xml (bytes, limits.levels);
    auto room = limits.nodes;
    Names names;
    return bytes.size() <= limits.bytes && xml.next() == XmlReader::Event::start ? readElement (xml, room, names) : nullptr;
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
