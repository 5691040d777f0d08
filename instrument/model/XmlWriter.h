#pragma once

#include <juce_core/juce_core.h>

#include <string>
#include <string_view>
#include <vector>

namespace fennik
{

/** Writes elements and their attributes, nothing else, in the layout of JUCE's writer. A full instrument has twenty
    thousand elements, too many for a tree of strings.
*/
class XmlWriter
{
public:
    explicit XmlWriter (juce::OutputStream& destination) : stream (destination) {}
    ~XmlWriter() { flush(); }

    void open (std::string_view name);
    void close();

    void addAttribute (const char* name, const juce::String& text);
    void addAttribute (const char* name, int number);

    /** In up to twenty digits, with a point in any locale. */
    void addAttribute (const char* name, double number);

private:
    struct Element
    {
        std::string_view name;
        bool hasChildren = false;
    };

    void startLine (size_t indentation);
    void startAttribute (const char* name);
    void flush();

    juce::OutputStream& stream;
    std::string text { "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n" };
    std::vector<Element> openElements;
    size_t attributesStart = 0; ///< where those of the current line begin

    JUCE_DECLARE_NON_COPYABLE (XmlWriter)
};

} // namespace fennik
