/*
 * Streams elements out as they are opened, so that only the chain of open ones is kept. open()
 * leaves its tag unfinished for the attributes, and the next open() or close() completes it;
 * attributes must therefore come before the first child. Text gathers in a string that the
 * destructor empties too, so the stream has to outlive the writer.
 */
#include "instrument/model/XmlWriter.h"

#include <charconv>

namespace fennik
{

namespace
{

constexpr size_t wrapLength = 60, bufferSize = 1 << 15;
constexpr std::string_view newLine = "\r\n";

/** What stands for itself; everything else is written as an entity. */
constexpr bool isPlain (juce::juce_wchar c) noexcept
{
    return c >= ' ' && c < 127 && c != '&' && c != '"' && c != '<' && c != '>' && c != '^' && c != '`';
}

void appendEscaped (std::string& text, juce::juce_wchar c)
{
    switch (c)
    {
        case '&':
            text += "&amp;";
            break;
        case '"':
            text += "&quot;";
            break;
        case '<':
            text += "&lt;";
            break;
        case '>':
            text += "&gt;";
            break;
        default:
            // Line breaks and characters beyond ASCII end here: é, number 233, becomes &#233;.
            text += "&#" + std::to_string ((unsigned) c) + ";";
            break;
    }
}

} // namespace

void XmlWriter::open (std::string_view name)
{
    if (! openElements.empty() && ! openElements.back().hasChildren)
    {
        text += '>';
        openElements.back().hasChildren = true;
    }

    // Only here, before attributesStart is set anew: it is an index into the text, and flush()
    // clears that.
    if (text.size() > bufferSize)
        flush();

    startLine (2 * openElements.size());
    text += '<';
    text += name;
    // Just a view of the name is kept, so its characters must stay alive until close().
    openElements.push_back ({ name });
    attributesStart = text.size();
}

void XmlWriter::close()
{
    const auto element = openElements.back();
    openElements.pop_back();

    if (element.hasChildren)
    {
        startLine (2 * openElements.size());
        text += "</";
        text += element.name;
        text += '>';
    }
    else
    {
        text += "/>";
    }

    if (openElements.empty())
        text += newLine;
}

void XmlWriter::addAttribute (const char* name, const juce::String& value)
{
    startAttribute (name);

    for (auto c = value.getCharPointer(); ! c.isEmpty();)
    {
        const auto character = c.getAndAdvance();

        if (isPlain (character))
            text += (char) character;
        else
            appendEscaped (text, character);
    }

    text += '"';
}

void XmlWriter::addAttribute (const char* name, int number)
{
    startAttribute (name);
    char digits[16];
    text.append (digits, std::to_chars (digits, std::end (digits), number).ptr);
    text += '"';
}

void XmlWriter::addAttribute (const char* name, double number)
{
    startAttribute (name);
    char digits[32];
    text.append (digits, std::to_chars (digits, std::end (digits), number, std::chars_format::general, 20).ptr);
    text += '"';
}

void XmlWriter::flush()
{
    stream.write (text.data(), text.size());
    text.clear();
}

void XmlWriter::startLine (size_t indentation)
{
    text += newLine;
    text.append (indentation, ' ');
}

void XmlWriter::startAttribute (const char* name)
{
    if (text.size() - attributesStart > wrapLength)
    {
        // Lines up with the first attribute: for "preset" inside one parent that is 2 + 6 + 1 = 9
        // spaces, and a tenth comes with the attribute.
        startLine (2 * (openElements.size() - 1) + openElements.back().name.size() + 1);
        attributesStart = text.size();
    }

    text += ' ';
    text += name;
    text += "=\"";
}

} // namespace fennik
