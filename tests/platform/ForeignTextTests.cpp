// Names from other machines

#include <gtest/gtest.h>
#include <juce_core/juce_core.h>

namespace
{

juce::String toText (const std::string& bytes) { return juce::String::fromUTF8 (bytes.data(), (int) bytes.size()); }

} // namespace

TEST (ForeignText, AnyBytesAreATextAndStayAsTheyAre)
{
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
        for (const auto character : text)
            copy += character;

        EXPECT_EQ (copy.toStdString(), bytes);
        EXPECT_EQ (text.substring (length - 1).length(), 1);
        EXPECT_EQ (text.toUpperCase().toLowerCase().length(), length);

        auto place = text.end();
        for (int i = length; --i >= 0;)
            EXPECT_EQ (*--place, text[i]);

        EXPECT_EQ (place, text.begin());
    }
}
