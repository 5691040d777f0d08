// Names from other machines: what they say, and the files that they mean

#include "platform/files/FileFinder.h"
#include "platform/text/Readings.h"

#include <gtest/gtest.h>

#include <sys/mman.h>
#include <unistd.h>

using namespace corvane;

namespace
{

juce::String toText (const std::string& bytes) { return juce::String::fromUTF8 (bytes.data(), (int) bytes.size()); }

} // namespace

TEST (ForeignText, AnyBytesAreATextAndStayAsTheyAre)
{
    // The number is the length in characters. Each byte that belongs to no valid sequence counts
    // as one, so a truncated sequence of three bytes has length 3, while the last case has 17
    // bytes but 9 characters.
    const std::pair<std::string, int> cases[] = {
        { "Fl\xfbte \xe0 bec.wav", 15 }, { "caf\xe9", 4 }, { "\x8e", 1 }, { "\xd1\xea\xf0\xe8\xef\xea\xe0", 7 }, // other encodings
        { "\xc0\xaf..", 4 }, { "a\xc0\x80z", 4 }, { "\xe0\x80\xaf", 3 }, { "\xf4\x8f\xbe\x80", 4 },                // no UTF-8, though it looks so
        { "\xe2\x82", 2 }, { "\xf0\x9f\x8e", 3 }, { "\xf8\x88\x80\x80\x80", 5 }, { "\xf4\x90\x80\x80", 4 },
        { "Gr\xc3\xb6\xc3\x9f" "e \xe2\x82\xac \xf0\x9f\x8e\xb9", 9 }
    };

    for (const auto& [bytes, length] : cases)
    {
        SCOPED_TRACE (bytes);
        const juce::String text (juce::CharPointer_UTF8 (bytes.c_str()));
        EXPECT_EQ (text.toStdString(), bytes);
        EXPECT_EQ (text.length(), length);
        EXPECT_EQ (text, toText (bytes));

        juce::String copy;
        // Going through single characters shows that a stray byte has a value of its own, which is
        // written back as the same byte.
        for (const auto character : text)
            copy += character;

        EXPECT_EQ (copy.toStdString(), bytes);
        EXPECT_EQ (text.substring (length - 1).length(), 1);
        EXPECT_EQ (text.toUpperCase().toLowerCase().length(), length);

        auto place = text.end();
        // Stepping backwards must find the same borders between characters as indexing from the
        // front, even where stray bytes look like parts of a sequence.
        for (int i = length; --i >= 0;)
            EXPECT_EQ (*--place, text[i]);

        EXPECT_EQ (place, text.begin());
    }
}

TEST (ForeignText, IsNotReadBehindItsEnd)
{
    const auto page = (size_t) sysconf (_SC_PAGESIZE);
    // The second page can't be read, and each text below ends right at its border without a
    // terminating zero. Reading a single byte too many ends the process.
    auto* const memory = static_cast<char*> (mmap (nullptr, 2 * page, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0));
    ASSERT_EQ (mprotect (memory + page, page, PROT_NONE), 0);

    for (const std::string cut : { "\xc3", "\xe2\x82", "\xf0\x9f\x8e" })
    {
        auto* const text = memory + page - cut.size();
        cut.copy (text, cut.size());
        EXPECT_FALSE (juce::CharPointer_UTF8::isValidString (text, (int) cut.size()));
    }

    munmap (memory, 2 * page);
}

TEST (ForeignText, ReadsAsItsAuthorWroteIt)
{
    // The encoding must be found from the text as a whole: \xc4 is a Cyrillic letter before \xee
    // but an Ä before \xe4, and û is \xfb in Windows-1252 but \x9e in Mac Roman. Some literals are
    // split before an "e", as it would otherwise count as another digit of the hex escape.
    const std::pair<const char*, const char*> cases[] = {
        { "Fl\xfbte \xe0 bec", "Flûte à bec" },
        { "Fl\x9ete \x88 bec", "Flûte à bec" },
        { "\xc0 la carte", "À la carte" },
        { "\xafst C3", "Øst C3" },
        { "Gr\xf6\xdf" "e", "Größe" },
        { "\xd1\xea\xf0\xe8\xef\xea\xe0 1", "Скрипка 1" },
        { "\xf3\xcb\xd2\xc9\xd0\xcb\xc1 1", "Скрипка 1" },
        { "\xc1\xc0\xd1", "БАС" },
        { "\xc4\xee 1", "До 1" },
        { "Ch\x9cur", "Chœur" },
        { "\xc4\xe4ni 1", "Ääni 1" },
        { "P\x8cske", "Påske" },
        { "GUITARRA ESPA\x84OLA EL\x83" "CTRICA", "GUITARRA ESPAÑOLA ELÉCTRICA" },
        { "Flu\xcc\x82te a\xcc\x80 bec", "Flûte à bec" },
        { "Größe, 1 €", "Größe, 1 €" },
    };

    for (const auto& [bytes, expected] : cases)
        EXPECT_EQ (toReadable (toText (bytes)), toText (expected));
}

TEST (ForeignText, FindsTheFileThatANameMeans)
{
    const auto folder = juce::File::createTempFile ({});

    // The folder's name has a Latin-1 byte, the file in it is UTF-8, and the second folder has its
    // ring as a separate combining character. The b.wav at the top must not be found when a folder
    // in the wanted path doesn't exist.
    for (const char* path : { "Fl\xfbte/\xc3\x98st.wav", "A\xcc\x8arhus/b.wav", "b.wav" })
        ASSERT_TRUE (folder.getChildFile (toText (path)).create().wasOk());

    // Each part of a path may be written differently: "Fl\x9ete/\xd8st.wav" mixes two encodings
    // and matches a folder and a file that use two others. A different spelling such as "Aarhus"
    // is no match.
    const std::pair<const char*, const char*> cases[] = {
        { "Fl\xfbte/\xc3\x98st.wav", "Fl\xfbte/\xc3\x98st.wav" },
        { "Flûte/\xafst.wav", "Fl\xfbte/\xc3\x98st.wav" },
        { "Fl\x9ete/\xd8st.wav", "Fl\xfbte/\xc3\x98st.wav" },
        { "Århus/b.wav", "A\xcc\x8arhus/b.wav" },
        { "\x81rhus/b.wav", "A\xcc\x8arhus/b.wav" },
        { "Århus/c.wav", nullptr },
        { "Aarhus/b.wav", nullptr },
        { "\xafst/b.wav", nullptr },
    };

    // One finder serves all cases, so an earlier answer must not change a later one.
    FileFinder finder;

    // An empty File is the answer when nothing fits.
    for (const auto& [wanted, found] : cases)
        EXPECT_EQ (finder.find (folder.getChildFile (toText (wanted))), found != nullptr ? folder.getChildFile (toText (found)) : juce::File()) << wanted;

    folder.deleteRecursively();
}
