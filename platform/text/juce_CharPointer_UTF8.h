// Takes the place of the file of this name in JUCE, which takes for granted that every text is well-formed: it reserves too little
// memory for a name in another encoding, and reads on behind its end. File names on old disks often are in another encoding.

#pragma once

namespace juce
{

/** Any bytes are a text here. One that doesn't belong to a whole character counts as a character of its own, from the end of Unicode's
    private area, and is written as that byte again. So a file name in any encoding goes through texts, projects and presets
    unchanged, and still finds its file.
*/
class CharPointer_UTF8 final
{
public:
    using CharType = char;

    // Keeps only the place: the text isn't copied, and its owner must keep the memory alive
    // meanwhile. As the const is cast away, the writing methods may only be used where the memory
    // is writable.
    explicit CharPointer_UTF8 (const char* text) noexcept : data (const_cast<char*> (text)) {}
    CharPointer_UTF8 (const CharPointer_UTF8&) = default;
    CharPointer_UTF8& operator= (const CharPointer_UTF8&) = default;
    CharPointer_UTF8& operator= (const char* text) noexcept    { return *this = CharPointer_UTF8 (text); }

    char* getAddress() const noexcept    { return data; }
    operator const char*() const noexcept    { return data; }

    // These compare the places, not the texts.
    bool operator== (CharPointer_UTF8 other) const noexcept    { return data == other.data; }
    bool operator!= (CharPointer_UTF8 other) const noexcept    { return data != other.data; }
    bool operator<= (CharPointer_UTF8 other) const noexcept    { return data <= other.data; }
    bool operator<  (CharPointer_UTF8 other) const noexcept    { return data < other.data; }
    bool operator>= (CharPointer_UTF8 other) const noexcept    { return data >= other.data; }
    bool operator>  (CharPointer_UTF8 other) const noexcept    { return data > other.data; }

    //==============================================================================
    /** The character that stands for a byte of another encoding. */
    static constexpr juce_wchar fromForeignByte (uint8 byte) noexcept    { return firstForeign - 0x80 + byte; }
    // The range is 0x10ff80 to 0x10ffff, one for each byte from 0x80 to 0xff. Byte 0xe9 becomes
    // 0x10ffe9, whose lowest eight bits are the byte again.
    static constexpr bool isForeignByte (juce_wchar c) noexcept    { return c >= firstForeign && c < firstForeign + 0x80; }

    bool isEmpty() const noexcept    { return *data == 0; }
    bool isNotEmpty() const noexcept    { return *data != 0; }
    juce_wchar operator*() const noexcept    { return CharPointer_UTF8 (*this).getAndAdvance(); }

    // At the null it returns 0 and moves past that too, so a loop has to stop at the 0 and not
    // read on.
    juce_wchar getAndAdvance() noexcept
    {
        // char may be signed: without the cast, 0xe9 would be negative and pass for ASCII below.
        const auto byte = (uint8) *data;

        if (byte < 0x80)
        {
            ++data;
            return (juce_wchar) byte;
        }

        const auto size = getSize();
        // The mask keeps the lead byte's own bits: 0x1f for two bytes, 0x0f for three, 0x07 for
        // four. For c3 a9 that gives 3, and the loop makes 3 << 6 | 0x29 = 0xe9 of it. ASCII has
        // already returned, so size 1 means a foreign byte.
        auto result = size > 1 ? (juce_wchar) (byte & (0x7f >> size)) : fromForeignByte (byte);

        for (int i = 1; i < size; ++i)
            result = result << 6 | (data[i] & 0x3f);

        data += size;
        return result;
    }

    CharPointer_UTF8& operator++() noexcept
    {
        // Has to step as far as getAndAdvance() does, or counting and reading would disagree about
        // where characters begin.
        data += (uint8) *data < 0x80 ? 1 : getSize();
        return *this;
    }

    CharPointer_UTF8 operator++ (int) noexcept
    {
        const auto before = *this;
        ++*this;
        return before;
    }

    // Goes back one byte, then looks up to three bytes further back for a lead byte whose
    // character ends exactly here. Without one, the single byte is the character.
    CharPointer_UTF8 operator--() noexcept
    {
        --data;

        for (int back = 0; back < 4 && (uint8) data[-back] >= 0x80; ++back)
        {
            if (isContinuation (data[-back]))
                continue;

            // In e2 82 ac, the step back lands on ac, and e2 is found at back = 2 with size 3, so
            // it moves there. In c3 a9 a9, c3 is also at back = 2, but has size 2: the last a9
            // stands alone.
            if (CharPointer_UTF8 (data - back).getSize() == back + 1)
                data -= back;

            break;
        }

        return *this;
    }

    // Nothing stops this at the null or at the start of the text: the caller must know that there
    // are so many characters in that direction.
    void operator+= (int numCharacters) noexcept
    {
        for (; numCharacters > 0; --numCharacters)
            ++*this;

        for (; numCharacters < 0; ++numCharacters)
            --*this;
    }

    void operator-= (int numCharacters) noexcept    { *this += -numCharacters; }

    CharPointer_UTF8 operator+ (int numCharacters) const noexcept
    {
        auto result = *this;
        result += numCharacters;
        return result;
    }

    CharPointer_UTF8 operator- (int numCharacters) const noexcept    { return *this + -numCharacters; }
    // Counts characters, not bytes, and walks to them from here, so the time grows with the index.
    juce_wchar operator[] (int index) const noexcept    { return *(*this + index); }

    //==============================================================================
    size_t length() const noexcept
    {
        size_t result = 0;

        for (auto end = *this; end.isNotEmpty(); ++end)
            ++result;

        return result;
    }

    size_t lengthUpTo (size_t most) const noexcept    { return CharacterFunctions::lengthUpTo (*this, most); }
    size_t lengthUpTo (CharPointer_UTF8 end) const noexcept    { return CharacterFunctions::lengthUpTo (*this, end); }

    size_t sizeInBytes() const noexcept    { return std::strlen (data) + 1; }
    CharPointer_UTF8 findTerminatingNull() const noexcept    { return CharPointer_UTF8 (data + std::strlen (data)); }

    static size_t getBytesRequiredFor (juce_wchar character) noexcept
    {
        const auto c = (uint32) character;
        // Foreign bytes are tested before the ranges, which would give 4 for them. 0x41 needs 1,
        // 0xe9 needs 2, 0x20ac needs 3, 0x1f600 needs 4, and 0x10ffe9 just 1.
        return c < 0x80 || isForeignByte (character) ? 1 : c < 0x800 ? 2 : c < 0x10000 ? 3 : 4;
    }

    /** Without the null at the end. */
    static size_t getBytesRequiredFor (CharPointer_UTF8 text) noexcept    { return std::strlen (text.data); }

    template <class CharPointer>
    static size_t getBytesRequiredFor (CharPointer text) noexcept
    {
        size_t result = 0;

        while (const auto c = text.getAndAdvance())
            result += getBytesRequiredFor (c);

        return result;
    }

    //==============================================================================
    void write (juce_wchar character) noexcept
    {
        const auto size = (int) getBytesRequiredFor (character);
        const auto c = (uint32) character;

        // Holds for foreign bytes as well: 0x10ffe9 is cut to e9.
        if (size == 1)
        {
            *data++ = (char) c;
            return;
        }

        *data++ = (char) (0xf00 >> size | c >> 6 * (size - 1));

        // For 0x20ac, size is 3: above, 0xf00 >> 3 ends in e0 and gets 0x20ac >> 12 = 2 added,
        // which makes e2. Here the shifts 6 and 0 give 82 and ac.
        for (int shift = 6 * (size - 2); shift >= 0; shift -= 6)
            *data++ = (char) (0x80 | (c >> shift & 0x3f));
    }

    void writeNull() const noexcept    { *data = 0; }

    void writeAll (CharPointer_UTF8 source) noexcept
    {
        // The null is copied too, and the pointer ends on it, so that the next write goes on from
        // there. With memmove, source and destination may overlap.
        const auto size = source.sizeInBytes();
        std::memmove (data, source.data, size);
        data += size - 1;
    }

    template <typename CharPointer>
    void writeAll (CharPointer source) noexcept    { CharacterFunctions::copyAll (*this, source); }

    template <typename CharPointer>
    size_t writeWithDestByteLimit (CharPointer source, size_t most) noexcept    { return CharacterFunctions::copyWithDestByteLimit (*this, source, most); }

    template <typename CharPointer>
    void writeWithCharLimit (CharPointer source, int most) noexcept    { CharacterFunctions::copyWithCharLimit (*this, source, most); }

    //==============================================================================
    template <typename CharPointer>
    int compare (CharPointer other) const noexcept    { return CharacterFunctions::compare (*this, other); }

    template <typename CharPointer>
    int compareUpTo (CharPointer other, int most) const noexcept    { return CharacterFunctions::compareUpTo (*this, other, most); }

    template <typename CharPointer>
    int compareIgnoreCase (CharPointer other) const noexcept    { return CharacterFunctions::compareIgnoreCase (*this, other); }

    template <typename CharPointer>
    int compareIgnoreCaseUpTo (CharPointer other, int most) const noexcept    { return CharacterFunctions::compareIgnoreCaseUpTo (*this, other, most); }

    template <typename CharPointer>
    int indexOf (CharPointer wanted) const noexcept    { return CharacterFunctions::indexOf (*this, wanted); }

    int indexOf (juce_wchar wanted) const noexcept    { return CharacterFunctions::indexOfChar (*this, wanted); }

    int indexOf (juce_wchar wanted, bool ignoreCase) const noexcept
    {
        return ignoreCase ? CharacterFunctions::indexOfCharIgnoreCase (*this, wanted) : indexOf (wanted);
    }

    //==============================================================================
    bool isWhitespace() const noexcept    { return CharacterFunctions::isWhitespace (**this); }
    // The raw byte is enough: no byte of a longer character, nor a foreign one, lies between '0'
    // and '9'.
    bool isDigit() const noexcept    { return *data >= '0' && *data <= '9'; }
    bool isLetter() const noexcept    { return CharacterFunctions::isLetter (**this); }
    bool isLetterOrDigit() const noexcept    { return CharacterFunctions::isLetterOrDigit (**this); }
    bool isUpperCase() const noexcept    { return CharacterFunctions::isUpperCase (**this); }
    bool isLowerCase() const noexcept    { return CharacterFunctions::isLowerCase (**this); }
    juce_wchar toUpperCase() const noexcept    { return CharacterFunctions::toUpperCase (**this); }
    juce_wchar toLowerCase() const noexcept    { return CharacterFunctions::toLowerCase (**this); }

    int getIntValue32() const noexcept    { return std::atoi (data); }
    int64 getIntValue64() const noexcept    { return std::atoll (data); }
    double getDoubleValue() const noexcept    { return CharacterFunctions::getDoubleValue (*this); }

    CharPointer_UTF8 findEndOfWhitespace() const noexcept    { return CharacterFunctions::findEndOfWhitespace (*this); }
    void incrementToEndOfWhitespace() noexcept    { CharacterFunctions::incrementToEndOfWhitespace (*this); }

    //==============================================================================
    static bool canRepresent (juce_wchar character) noexcept    { return (uint32) character <= 0x10ffff; }

    /** Whether these bytes, up to a null, are well-formed. */
    static bool isValidString (const char* text, int numBytes)
    {
        const auto* const end = text + numBytes;

        for (CharPointer_UTF8 t (text); t.data < end && t.isNotEmpty(); ++t)
        {
            const auto first = (uint8) *t.data;

            // What is left is compared first, since getSize() knows nothing of numBytes and could
            // read past it. With c3 as the last byte, 1 < 2 already gives false. Size 1 at a byte
            // from 0x80 up means a foreign one.
            if (first >= 0x80 && (end - t.data < (first < 0xe0 ? 2 : first < 0xf0 ? 3 : 4) || t.getSize() == 1))
                return false;
        }

        return true;
    }

    static bool isByteOrderMark (const void* threeBytes) noexcept    { return std::memcmp (threeBytes, "\xef\xbb\xbf", 3) == 0; }

    // Only the pointer is exchanged. The former one is returned, and nothing here frees what it
    // points to.
    CharPointer_UTF8 atomicSwap (CharPointer_UTF8 other)
    {
        return CharPointer_UTF8 (reinterpret_cast<Atomic<char*>&> (data).exchange (other.data));
    }

private:
    static constexpr juce_wchar firstForeign = 0x10ff80;

    static constexpr bool isContinuation (char byte) noexcept    { return ((uint8) byte & 0xc0) == 0x80; }

    /** Of a character that isn't ASCII. More than one byte only when it is whole and in its shortest form; what would read as a
        foreign byte isn't.
    */
    int getSize() const noexcept
    {
        const auto first = (uint8) data[0];

        // Out go continuation bytes, c0 and c1, which could only begin needlessly long forms, and
        // f5 upwards, which lead beyond 0x10ffff. Each further byte is read only after the one
        // before it has proved a continuation byte, so a null ends the reading in a character that
        // is cut off.
        if (first < 0xc2 || first > 0xf4 || ! isContinuation (data[1]))
            return 1;

        if (first < 0xe0)
            return 2;

        const auto second = (uint8) data[1];

        // After e0, a second byte below a0 spells something that fits into two bytes: e0 9f bf
        // would be 0x7ff.
        if (! isContinuation (data[2]) || (first == 0xe0 && second < 0xa0))
            return 1;

        if (first < 0xf0)
            return 3;

        // f4 8f be 80 would be 0x10ff80, which write() turns into the single byte 80. Taken as
        // four foreign bytes, it comes out as the same four. A second byte above 8f would go
        // beyond 0x10ffff.
        const auto isForeign = first == 0xf4 && (second > 0x8f || (second == 0x8f && (uint8) data[2] >= 0xbe));
        // f0 with less than 90 behind it stays below 0x10000, where three bytes are enough.
        return ! isContinuation (data[3]) || (first == 0xf0 && second < 0x90) || isForeign ? 1 : 4;
    }

    char* data;
};

} // namespace juce
