#pragma once

#include <juce_core/juce_core.h>

#include <optional>
#include <string_view>
#include <vector>

namespace corvane
{

/** Goes through the elements of a text from outside, without building anything. It takes no document type declarations and
    nothing that is nested too deeply, and passes over comments and texts between elements.
*/
class XmlReader
{
public:
    explicit XmlReader (std::string_view xml, int mostLevels = 8);

    enum class Event
    {
        start,
        end,
        finished, ///< the first element is closed
        broken    ///< for good
    };

    Event next();

    /** Whether this is one complete element, from the declaration to the closing tag. */
    static bool isWhole (std::string_view xml);

    /** Of the element that has just started. */
    std::string_view getName() const noexcept { return name; }
    bool hasAttribute (std::string_view attribute) const noexcept { return findAttribute (attribute).has_value(); }
    juce::String getText (std::string_view attribute) const;

    /** Hands each attribute's name and text to a function. */
    template <class Visitor>
    void visitAttributes (Visitor&& visit) const
    {
        for (const auto& attribute : attributes)
            visit (attribute.name, decode (attribute.value));
    }

    /** The leading digits; 0 without any. */
    int getInt (std::string_view attribute) const;

    /** None when there is no such attribute, or when it is too large for a float or no number at all ("nan"). */
    std::optional<float> getFloat (std::string_view attribute) const;

    /** Goes to the end of the element that has just started. */
    void skipElement();

private:
    struct Attribute
    {
        std::string_view name, value;
    };

    Event readStartTag();
    bool findTag() noexcept;
    bool skipPast (std::string_view mark) noexcept;
    void skipSpace() noexcept;
    std::string_view readName() noexcept;
    std::optional<std::string_view> findAttribute (std::string_view) const noexcept;
    static juce::String decode (std::string_view value);

    static constexpr size_t mostAttributes = 256; ///< The rest is left out, as is a second one of the same name.

    std::string_view text;
    const int deepestLevel;
    size_t position = 0;
    int level = 0;
    bool started = false, closesItself = false;

    std::string_view name;
    std::vector<Attribute> attributes;
};

} // namespace corvane
