/*
 * Reads XML as a run of events, one for each call of next(), without a tree and without copying:
 * names and raw attribute values are views into the caller's text, which has to outlive the
 * reader. next() looks for the next tag and, when an element starts, has readStartTag() collect
 * its name and attributes, which stay until another one starts. Nesting is only a count in level.
 * Values are decoded or turned into numbers when they are asked for. After a broken event, further
 * calls return broken too.
 */
#include "XmlReader.h"

#include <array>
#include <charconv>
#include <cmath>

namespace corvane
{

namespace
{

constexpr bool isSpace (char c) noexcept
{
    return c == ' ' || c == '\t' || c == '\r' || c == '\n';
}

/** What a name may be made of. Other ASCII would be written in a form that can't be read again. */
constexpr auto nameCharacters = []
{
    std::array<bool, 256> result {};

    // The colon follows the nine in ASCII, so the range of the digits takes it in. Bytes from 0x80
    // on are parts of longer UTF-8 characters.
    for (int c = 0; c < 256; ++c)
        result[(size_t) c] = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= ':') || c == '_' || c == '-' || c == '.' || c >= 0x80;

    return result;
}();

bool startsWith (std::string_view text, std::string_view beginning) noexcept
{
    return text.substr (0, beginning.size()) == beginning;
}

/** Writes the character that an entity stands for, without its ampersand; false when it is none. */
bool decodeEntity (std::string_view entity, std::string& result)
{
    static constexpr std::pair<std::string_view, char> named[] = {
        { "amp", '&' }, { "quot", '"' }, { "apos", '\'' }, { "lt", '<' }, { "gt", '>' }
    };

    for (const auto& [name, character] : named)
    {
        if (entity == name)
        {
            result += character;
            return true;
        }
    }

    if (! startsWith (entity, "#"))
        return false;

    const bool hexadecimal = startsWith (entity, "#x");
    entity.remove_prefix (hexadecimal ? 2 : 1);

    // Has to start at 0: std::from_chars leaves it alone when there are no digits or the number is
    // too large for it, and the check for 0 then refuses the entity. "#x41" gives 65, an "A".
    juce::uint32 code = 0;
    const auto* const end = entity.data() + entity.size();

    if (std::from_chars (entity.data(), end, code, hexadecimal ? 16 : 10).ptr != end || code == 0 || code > 0x10ffff)
        return false;

    char bytes[8];
    juce::CharPointer_UTF8 character (bytes);
    // This moves the pointer past what it writes, so its address is then the end of the bytes.
    character.write ((juce::juce_wchar) code);
    result.append (bytes, character.getAddress());
    return true;
}

/** Numbers may follow spaces and a plus, which std::from_chars doesn't take. */
std::string_view withoutPlus (std::string_view number) noexcept
{
    while (! number.empty() && isSpace (number[0]))
        number.remove_prefix (1);

    return startsWith (number, "+") ? number.substr (1) : number;
}

} // namespace

XmlReader::XmlReader (std::string_view xml, int mostLevels)
    : text (xml), deepestLevel (mostLevels)
{
    // Without this step findTag() would see no "<" at the beginning and call the text broken.
    if (startsWith (text, "\xef\xbb\xbf")) // a byte order mark
        position = 3;
}

XmlReader::Event XmlReader::next()
{
    // An element like <a/> has only one tag but gives two events: its start came with the last
    // call, its end comes now.
    if (closesItself)
    {
        closesItself = false;
        --level;
        return Event::end;
    }

    // The level is 0 before the first element as well, hence the other condition. What follows the
    // first element isn't looked at.
    if (started && level == 0)
        return Event::finished;

    while (findTag())
    {
        const auto rest = text.substr (position);
        const auto first = rest.empty() ? '\0' : rest[0];

        if (first == '?')
        {
            skipPast ("?>");
        }
        else if (startsWith (rest, "!--"))
        {
            // Past the opening dashes, which could otherwise count as part of the closing mark:
            // "<!-->" doesn't end a comment.
            position += 3;
            skipPast ("-->");
        }
        else if (startsWith (rest, "![CDATA["))
        {
            // A "<" in here is text, and findTag() would take it for a tag.
            skipPast ("]]>");
        }
        else if (first == '/' && level > 0)
        {
            if (skipPast (">"))
            {
                --level;
                return Event::end;
            }
        }
        else
        {
            // A document type declaration ends up here too and is refused, as "!" can't be in a
            // name.
            return readStartTag();
        }
    }

    return Event::broken;
}

XmlReader::Event XmlReader::readStartTag()
{
    const auto giveUp = [this]
    {
        // From the end of the text no further tag can be found, so later calls fail as well.
        position = text.size();
        return Event::broken;
    };

    name = readName();
    attributes.clear();

    // With the usual 8 levels, an element inside eight others makes the level 9 and is refused.
    if (name.empty() || ++level > deepestLevel)
        return giveUp();

    for (;;)
    {
        skipSpace();

        if (startsWith (text.substr (position), ">") || startsWith (text.substr (position), "/>"))
        {
            closesItself = text[position] == '/';
            position += closesItself ? 2 : 1;
            started = true;
            return Event::start;
        }

        Attribute attribute;
        attribute.name = readName();
        skipSpace();

        // The position is compared with the size before it is used, and moves past the equals sign
        // in the same step.
        if (attribute.name.empty() || position >= text.size() || text[position++] != '=')
            return giveUp();

        skipSpace();

        if (position >= text.size() || (text[position] != '"' && text[position] != '\''))
            return giveUp();

        const auto start = position + 1;
        // Only the same kind of quote ends the value, so the other kind may stand in it, and so
        // may ">" and "/>".
        const auto end = text.find (text[position], start);

        if (end == text.npos)
            return giveUp();

        attribute.value = text.substr (start, end - start);
        position = end + 1;

        // Looking for the name goes through the whole list, so the limit also bounds the time that
        // an element with very many attributes takes.
        if (attributes.size() < mostAttributes && ! hasAttribute (attribute.name))
            attributes.push_back (attribute);
    }
}

bool XmlReader::isWhole (std::string_view xml)
{
    if (! startsWith (xml, "<?xml"))
        return false;

    // The usual limit of levels holds here too: a text that is nested more deeply isn't whole.
    XmlReader reader (xml);

    for (;;)
        if (const auto event = reader.next(); event == Event::finished || event == Event::broken)
            return event == Event::finished;
}

void XmlReader::skipElement()
{
    // The level already counts the element that has started. From level 3 this goes on until an
    // end brings it to 2, which for <a/> is the very next event. Name and attributes may then be
    // those of an element inside.
    for (const auto outside = level - 1; level > outside;)
        if (next() == Event::broken)
            return;
}

juce::String XmlReader::getText (std::string_view attribute) const
{
    return decode (findAttribute (attribute).value_or (""));
}

juce::String XmlReader::decode (std::string_view value)
{
    constexpr size_t longestEntity = 10;
    // Declared out here because value may become a view into either of them, and is used until the
    // return.
    std::string converted, decoded;

    // Entities may stand for bytes that are no UTF-8, so this has to come first.
    if (! juce::CharPointer_UTF8::isValidString (value.data(), (int) value.size()))
        value = converted = juce::String::createStringFromData (value.data(), (int) value.size()).toStdString();

    // Goes through the value once, and what was decoded isn't looked at again: "&amp;lt;" becomes
    // "&lt;" and not "<". An ampersand without a known entity and a semicolon among the next ten
    // characters stays as it is.
    for (auto ampersand = value.find ('&'); ampersand != value.npos; ampersand = value.find ('&'))
    {
        decoded += value.substr (0, ampersand);
        value.remove_prefix (ampersand + 1);

        const auto length = value.substr (0, longestEntity).find (';');

        if (length != value.npos && decodeEntity (value.substr (0, length), decoded))
            value.remove_prefix (length + 1);
        else
            decoded += '&';
    }

    // Each ampersand leaves something in decoded, so an empty one means that there was none and
    // value can be used as it is.
    if (! decoded.empty())
        value = decoded += value;

    return juce::String::fromUTF8 (value.data(), (int) value.size());
}

int XmlReader::getInt (std::string_view attribute) const
{
    const auto digits = withoutPlus (findAttribute (attribute).value_or (""));
    int number = 0;
    // Leaves the 0 when there are no digits or the number doesn't fit: "12px" gives 12,
    // "99999999999" gives 0.
    std::from_chars (digits.data(), digits.data() + digits.size(), number);
    return number;
}

std::optional<float> XmlReader::getFloat (std::string_view attribute) const
{
    const auto value = findAttribute (attribute);

    if (! value.has_value())
        return {};

    const auto digits = withoutPlus (*value);
    double number = 0.0;

    // Both checks are needed: a number too large for a double leaves the 0, which is finite, while
    // 1e39 fits a double but not a float. "nan" and "inf" are read as such and fail the second
    // one.
    if (std::from_chars (digits.data(), digits.data() + digits.size(), number).ec == std::errc::result_out_of_range
        || ! std::isfinite ((float) number))
        return {};

    return (float) number;
}

/** Before the first element there is no text. */
bool XmlReader::findTag() noexcept
{
    if (! started)
        skipSpace();

    return (started || startsWith (text.substr (position), "<")) && skipPast ("<");
}

/** False at the end of the text, when there is no such thing. */
bool XmlReader::skipPast (std::string_view mark) noexcept
{
    const auto found = text.find (mark, position);
    position = found == text.npos ? text.size() : found + mark.size();
    return found != text.npos;
}

void XmlReader::skipSpace() noexcept
{
    while (position < text.size() && isSpace (text[position]))
        ++position;
}

std::string_view XmlReader::readName() noexcept
{
    const auto start = position;

    // A char may be negative, so it has to become unsigned before it can be an index.
    while (position < text.size() && nameCharacters[(juce::uint8) text[position]])
        ++position;

    return text.substr (start, position - start);
}

std::optional<std::string_view> XmlReader::findAttribute (std::string_view attribute) const noexcept
{
    for (const auto& candidate : attributes)
        if (candidate.name == attribute)
            return candidate.value;

    return {};
}

} // namespace corvane
