/*
 * Guesses what a text says that holds bytes of an unknown encoding. decode() reads it in each of
 * the encodings and joins accents with their letters, countLikelyLetters() rates the outcome by
 * how well each foreign letter suits its neighbours, and getReadings() sorts by that number. Texts
 * that isPlain() accepts skip all this and come back unchanged.
 */
#include "Readings.h"

#include <algorithm>
#include <string_view>

namespace corvane
{

namespace
{

/** The characters from 0x80 to 0xff, in the order in which they are tried. */
constexpr std::u16string_view encodings[] = {
    // Windows, and Latin 1 with it
    u"€\ufffd‚ƒ„…†‡ˆ‰Š‹Œ\ufffdŽ\ufffd\ufffd‘’“”•–—˜™š›œ\ufffdžŸ"
    u"\u00a0¡¢£¤¥¦§¨©ª«¬\u00ad®¯°±²³´µ¶·¸¹º»¼½¾¿"
    u"ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÐÑÒÓÔÕÖ×ØÙÚÛÜÝÞß"
    u"àáâãäåæçèéêëìíîïðñòóôõö÷øùúûüýþÿ",
    // Macintosh
    u"ÄÅÇÉÑÖÜáàâäãåçéèêëíìîïñóòôöõúùûü"
    u"†°¢£§•¶ß®©™´¨≠ÆØ∞±≤≥¥µ∂∑∏π∫ªºΩæø"
    u"¿¡¬√ƒ≈∆«»…\u00a0ÀÃÕŒœ–—“”‘’÷◊ÿŸ⁄€‹›ﬁﬂ"
    u"‡·‚„‰ÂÊÁËÈÍÎÏÌÓÔ\ufffdÒÚÛÙıˆ˜¯˘˙˚¸˝˛ˇ",
    // Windows in Russian
    u"ЂЃ‚ѓ„…†‡€‰Љ‹ЊЌЋЏђ‘’“”•–—\ufffd™љ›њќћџ"
    u"\u00a0ЎўЈ¤Ґ¦§Ё©Є«¬\u00ad®Ї°±Ііґµ¶·ё№є»јЅѕї"
    u"АБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ"
    u"абвгдежзийклмнопрстуфхцчшщъыьэюя",
    // KOI8-R
    u"─│┌┐└┘├┤┬┴┼▀▄█▌▐░▒▓⌠■∙√≈≤≥\u00a0⌡°²·÷"
    u"═║╒ё╓╔╕╖╗╘╙╚╛╜╝╞╟╠╡Ё╢╣╤╥╦╧╨╩╪╫╬©"
    u"юабцдефгхийклмнопярстужвьызшэщчъ"
    u"ЮАБЦДЕФГХИЙКЛМНОПЯРСТУЖВЬЫЗШЭЩЧЪ"
};

// The two strings of a row belong together place by place, as joinAccents() takes the position
// found in the first as an index into the second.
constexpr struct
{
    char16_t mark;
    std::u16string_view letters, accented;
} accents[] = {
    { 0x300, u"AEIOUaeiou", u"ÀÈÌÒÙàèìòù" },
    { 0x301, u"AEIOUYaeiouy", u"ÁÉÍÓÚÝáéíóúý" },
    { 0x302, u"AEIOUaeiou", u"ÂÊÎÔÛâêîôû" },
    { 0x303, u"ANOano", u"ÃÑÕãñõ" },
    { 0x306, u"Ии", u"Йй" },
    { 0x308, u"AEIOUaeiouyЕе", u"ÄËÏÖÜäëïöüÿЁё" },
    { 0x30a, u"Aa", u"Åå" },
    { 0x327, u"Cc", u"Çç" },
};

// Takes in more marks than the table above has. The others stay characters of their own.
constexpr bool isAccent (juce::juce_wchar c) noexcept    { return c >= 0x300 && c < 0x370; }

// The C library answers for the host's language alone.
constexpr bool isCapital (juce::juce_wchar c) noexcept
{
    // The ranges are Latin 1 without the multiplication sign at 0xd7, and Russian, whose Ё at
    // 0x401 lies apart; 0x152 is Œ.
    return (c >= 'A' && c <= 'Z') || (c >= 0xc0 && c < 0xdf && c != 0xd7) || (c >= 0x410 && c < 0x430) || c == 0x401 || c == 0x152;
}

constexpr bool isSmall (juce::juce_wchar c) noexcept
{
    return (c >= 'a' && c <= 'z') || (c >= 0xdf && c <= 0xff && c != 0xf7) || (c >= 0x430 && c < 0x450) || c == 0x451 || c == 0x153;
}

/** Whether names have such a letter there: Russian ones stand among themselves, others behind ASCII, and capitals begin a word or make it up. */
constexpr bool isLikely (juce::juce_wchar before, juce::juce_wchar c, juce::juce_wchar after) noexcept
{
    const auto isAscii = [] (juce::juce_wchar other) { return other < 0x80 && (isCapital (other) || isSmall (other)); };

    // "caf" with the byte 0xe9 shows how this decides: Windows makes it "é", a small letter behind
    // ASCII, which counts. Macintosh makes it "È", a capital behind a small letter, and the two
    // Russian encodings give a Russian letter next to ASCII, so none of these count.
    if (c >= 0x400 ? isAscii (before) || isAscii (after) : before >= 0x80 && (isCapital (before) || isSmall (before)))
        return false;

    return isCapital (c) ? ! isSmall (before) && ! (isCapital (before) && isSmall (after)) : isSmall (c) && ! isCapital (after);
}

using Characters = std::vector<juce::juce_wchar>;

int countLikelyLetters (const Characters& text) noexcept
{
    int count = 0;

    // ASCII is the same in each encoding and can't tell them apart. The text's ends count as
    // spaces.
    for (size_t i = 0; i < text.size(); ++i)
        if (text[i] >= 0x80 && isLikely (i > 0 ? text[i - 1] : ' ', text[i], i + 1 < text.size() ? text[i + 1] : ' '))
            ++count;

    return count;
}

void joinAccents (Characters& text)
{
    size_t length = 0;

    // Works in place: length never gets ahead of the character being read, as each one adds at
    // most one. "e" and 0x301 become a single "é"; a mark at the beginning, or behind a letter
    // that its row doesn't have, is kept.
    for (const auto c : text)
    {
        const auto* const accent = std::find_if (std::begin (accents), std::end (accents), [c] (auto& a) { return a.mark == c; });
        const auto hasLetter = accent != std::end (accents) && length > 0;
        const auto letter = hasLetter ? accent->letters.find ((char16_t) text[length - 1]) : std::u16string_view::npos;

        if (letter != std::u16string_view::npos)
            text[length - 1] = accent->accented[letter];
        else
            text[length++] = c;
    }

    text.resize (length);
}

Characters decode (const juce::String& text, std::u16string_view encoding)
{
    constexpr auto firstForeign = juce::CharPointer_UTF8::fromForeignByte (0x80);
    Characters characters;

    for (const auto c : text)
        characters.push_back (juce::CharPointer_UTF8::isForeignByte (c) ? encoding[(size_t) (c - firstForeign)] : c);

    // Comes before the rating, which would otherwise see a mark where a letter's neighbour should
    // be.
    joinAccents (characters);
    return characters;
}

} // namespace

bool isPlain (const juce::String& text) noexcept
{
    // The first byte is enough to pass over ASCII without decoding the character.
    for (auto c = text.getCharPointer(); c.isNotEmpty(); ++c)
        if ((juce::uint8) *c.getAddress() >= 0x80 && (juce::CharPointer_UTF8::isForeignByte (*c) || isAccent (*c)))
            return false;

    return true;
}

std::vector<juce::String> getReadings (const juce::String& text)
{
    if (isPlain (text))
        return { text };

    std::vector<std::pair<int, juce::String>> readings;

    for (const auto encoding : encodings)
    {
        const auto characters = decode (text, encoding);
        // The characters have no zero at their end, so their number has to be given.
        readings.emplace_back (countLikelyLetters (characters), juce::String (juce::CharPointer_UTF32 (characters.data()), characters.size()));
    }

    // Stable, so that among equals the order of the encodings decides, with Windows first.
    std::stable_sort (readings.begin(), readings.end(), [] (auto& a, auto& b) { return a.first > b.first; });

    std::vector<juce::String> result;

    // Encodings may agree, and if only accents made the text not plain, all of them do: then one
    // reading is left.
    for (auto& reading : readings)
        if (std::find (result.begin(), result.end(), reading.second) == result.end())
            result.push_back (std::move (reading.second));

    return result;
}

juce::String toReadable (const juce::String& text)
{
    return isPlain (text) ? text : getReadings (text).front();
}

} // namespace corvane
