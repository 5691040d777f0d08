#include "instrument/common/NumberFunctions.h"
#include "instrument/common/TextFunctions.h"

#include <gtest/gtest.h>

namespace fennik
{

TEST (TextFunctions, FileNamesLoseTheirFolderAndExtension)
{
    const struct { std::string path, shortened, name; } cases[] = {
        { "/a/b/name.wav", "/a/b/name", "name" },   { "/a/take.2/name", "/a/take.2/name", "name" },
        { "/a/.hidden", "/a/.hidden", ".hidden" },  { "a\\b.c.d", "a\\b.c", "b.c" },
        { "noext", "noext", "noext" },
    };

    for (const auto& c : cases)
    {
        std::string path = c.path;
        EXPECT_EQ (withoutExtension (path), c.name) << c.path;
        EXPECT_EQ (path, c.shortened);
    }
}

TEST (TextFunctions, NumbersKeepTheirSignificantDigits)
{
    const struct { int digits; double value; const char* text; } cases[] = {
        { 3, 1.2345, "1.23" }, { 3, 0.5, "0.50" }, { 3, 123.4, "123" }, { 3, 12345.6, "12346" }, { 4, -12.5, "-12.50" },
        { 3, 9.99, "9.99" }, { 3, 10.0, "10.0" }, { 1, -0.5, "-0" }, { 3, std::nan (""), "" },
    };

    for (const auto& c : cases)
        EXPECT_EQ (formatSignificantDigits (c.digits, c.value), c.text);
}

TEST (TextFunctions, NotesHaveNames)
{
    for (auto [note, name] : { std::pair (60, "C 3"), { 61, "C#3" }, { 0, "C -2" }, { 127, "G 8" }, { -12, "C -3" }, { -13, "B -4" } })
        EXPECT_EQ (getMidiNoteName (note), name);
}

TEST (NumberFunctions, RandomNumbersFillTheirRangeEvenly)
{
    double sum = 0.0, sumOfSquares = 0.0;
    for (int i = 0; i < 100000; ++i)
    {
        const float unipolar = randomUnipolar(), bipolar = randomBipolar();
        ASSERT_TRUE (unipolar >= 0.0f && unipolar < 1.0f && bipolar >= -1.0f && bipolar < 1.0f);
        sum += unipolar;
        sumOfSquares += bipolar * bipolar;
    }

    EXPECT_NEAR (sum / 100000, 0.5, 0.01);
    EXPECT_NEAR (sumOfSquares / 100000, 1.0 / 3.0, 0.01);
}

TEST (NumberFunctions, AnOctaveDoublesTheFrequency)
{
    EXPECT_EQ (noteToFrequency (69.0f, 440.0f), 440.0f);
    EXPECT_NEAR (noteToFrequency (81.0f, 440.0f), 880.0f, 0.001f);
}

} // namespace fennik
