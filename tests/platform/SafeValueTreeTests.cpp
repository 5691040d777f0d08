/*
 * Feeds good, damaged and hostile input to the readers for binary trees and XML. Helper functions
 * build trees and raw bytes, and all tests share one set of limits. A whole program has to come
 * back unchanged, while a refused input gives an invalid tree. The last test writes the same
 * document in several ways and expects equal trees.
 */
#include "platform/files/SafeValueTree.h"

#include <gtest/gtest.h>

using namespace corvane;

namespace
{

constexpr TreeLimits limits { 100000, 8, 1000 };

juce::ValueTree makeProgram()
{
    juce::ValueTree program ("PROGRAM", { { "pluginID", "Zindle" }, { "programDirty", true }, { "state", 1 }, { "viewLeft", 0.25 },
                                         { "path", juce::String::fromUTF8 ("/Gr\xc3\xb6\xc3\x9f" "e/Fl\xfbte & caf\xe9") } });

    for (int i = 0; i < 200; ++i)
        program.appendChild (juce::ValueTree ("PARAM", { { "id", "p" + juce::String (i) }, { "value", i * 0.1 } }), nullptr);

    return program;
}

// The data holds zero bytes, so it is copied by its size and not as a C string.
std::string toBytes (const juce::ValueTree& tree)
{
    juce::MemoryOutputStream stream;
    tree.writeToStream (stream);
    return stream.toString().isEmpty() ? std::string() : std::string (static_cast<const char*> (stream.getData()), stream.getDataSize());
}

// The depth includes the root: nested (3) wraps twice and gives a T in a T in a T.
juce::ValueTree nested (int depth)
{
    juce::ValueTree tree ("T");

    while (--depth > 0)
        tree = juce::ValueTree ("T", {}, { tree });

    return tree;
}

// Each child has a property name that no other has, from the highest number down to name0.
juce::ValueTree withNames (int count)
{
    juce::ValueTree tree ("T");

    while (--count >= 0)
        tree.appendChild (juce::ValueTree ("T", { { "name" + juce::String (count), 1 } }), nullptr);

    return tree;
}

std::string repeat (const std::string& text, int times)
{
    std::string result;

    while (--times >= 0)
        result += text;

    return result;
}

} // namespace

TEST (UntrustedData, WholeProgramsComeBackUnchanged)
{
    const auto program = makeProgram();
    const auto bytes = toBytes (program);

    EXPECT_TRUE (readValueTreeFromUntrustedData (bytes.data(), bytes.size(), limits).isEquivalentTo (program));
    EXPECT_EQ (readValueTreeFromUntrustedXml (program.toXmlString(), limits)["path"], program["path"]);
}

TEST (UntrustedData, EveryCutChunkIsRefused)
{
    const auto bytes = toBytes (makeProgram());

    // Each cut is a copy of its own, so a reader that went too far wouldn't find the rest of the
    // program there. Size 0 is refused as well.
    for (size_t size = 0; size < bytes.size(); ++size)
        ASSERT_FALSE (readValueTreeFromUntrustedData (std::string (bytes, 0, size).data(), size, limits).isValid()) << size;
}

TEST (UntrustedData, HostileChunksAreRefusedAtOnce)
{
    // JUCE writes a count as the number of its bytes, then the bytes from the lowest up: 04 ff ff
    // ff 7f is 2147483647. A set top bit in the first byte makes it negative. The lengths are
    // given because a zero would end the literal.
    const std::string noProperties ("\0", 1), manyOfThem ("\x04\xff\xff\xff\x7f", 5), string ("a\0", 2);

    // Most cases promise more than they hold. The array's property has a size of 6, which fits
    // exactly: one byte for the type and five for the count. So the size alone doesn't give it
    // away, only the number of items.
    const std::pair<const char*, std::string> cases[] = {
        { "two thousand million children", string + noProperties + manyOfThem },
        { "two thousand million properties", string + manyOfThem },
        { "names that would take long to tell apart", toBytes (withNames (600)) },
        { "an array of two thousand million items", string + std::string ("\1\1", 2) + string + std::string ("\1\6\7", 3) + manyOfThem },
        { "a negative count", string + std::string ("\x81\1", 2) },
        { "a string longer than the chunk", string + std::string ("\1\1", 2) + string + std::string ("\1\x7f\5abc", 6) },
        { "deep nesting", toBytes (nested (1000)) },
        { "a name that is no text", std::string ("a\xff\0\0\0", 5) },
        { "random bytes", "\x13\x37 nothing of ours" },
    };

    for (const auto& [name, bytes] : cases)
        EXPECT_FALSE (readValueTreeFromUntrustedData (bytes.data(), bytes.size(), limits).isValid()) << name;
}

TEST (UntrustedData, HostileXmlIsRefused)
{
    // Several of these hide their depth from a simple count of tags, with ends that stand in
    // quotes or comments and close nothing. Others are small but costly, or simply aren't
    // finished.
    const std::pair<const char*, std::string> cases[] = {
        { "an entity that holds itself", "<?xml version=\"1.0\"?><!DOCTYPE a [<!ENTITY b \"&b;\">]><a>&b;</a>" },
        { "deep nesting", repeat ("<a>", 100000) },
        { "deep nesting behind attributes that look like ends", repeat ("<a b=\"/>\" c='</a>'>", 50000) },
        { "deep nesting behind comments", repeat ("<!-- </a></a> --><a>", 50000) },
        { "deep nesting that a quote in a tag hides", "<a <!--'-->>" + repeat ("<a>", 50000) + "'" + repeat ("</a>", 50001) },
        { "many elements", "<a>" + repeat ("<b/>", 1001) + "</a>" },
        { "names that would take long to tell apart", withNames (600).toXmlString().toStdString() },
        { "an unfinished tag", "<PROGRAM name=\"" },
        { "an unfinished element", "<PROGRAM><PARAM/>" },
        { "text before it", "ERROR=<b>Not found</b>" },
    };

    for (const auto& [name, xml] : cases)
        EXPECT_FALSE (readValueTreeFromUntrustedXml (juce::String (xml), limits).isValid()) << name;

    // The number before the dot is the size that JUCE would reserve before decoding. Only this
    // attribute is dropped; the harmless one beside it stays.
    const auto greedy = readValueTreeFromUntrustedXml (juce::String ("<a base64:b=\"2000000000.A\" c=\"1\"/>"), limits);
    EXPECT_EQ (greedy.getNumProperties(), 1) << "binary data, for which memory would be taken";
}

TEST (UntrustedData, XmlMeansTheSameHoweverItIsWritten)
{
    const std::string plain = "<PROGRAM name=\"Gr\xc3\xb6\xc3\x9f" "e &amp; &lt;1&gt;\"><PARAM id=\"a\" value=\"0.5\"/></PROGRAM>";
    // The expected tree comes from the same reader, so its values are checked first; otherwise all
    // cases could agree on a wrong result.
    const auto expected = readValueTreeFromUntrustedXml (juce::String::fromUTF8 (plain.data(), (int) plain.size()), limits);
    EXPECT_EQ (expected["name"].toString(), juce::String::fromUTF8 ("Gr\xc3\xb6\xc3\x9f" "e & <1>"));
    EXPECT_EQ ((double) expected.getChildWithProperty ("id", "a")["value"], 0.5);

    // UTF-16 with the low byte first, after its byte order mark. Adding a zero byte is enough
    // because each character here is below 256: ö becomes f6 00.
    std::string wide ("\xff\xfe", 2);
    for (const auto character : juce::String::fromUTF8 (plain.data(), (int) plain.size()))
        wide += { (char) character, '\0' };

    // Of repeated attributes the first counts, so value stays 0.5 and id stays "a". Character
    // references mean the same as the letters themselves, while comments, loose text, unknown
    // entities and CDATA leave no trace in the tree.
    const std::string cases[] = {
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n\r\n" + plain + "\r\n",
        "\xef\xbb\xbf<?xml version='1.0'?>" + plain,
        wide,
        "<?xml version=\"1.0\" encoding=\"ISO-8859-1\"?><PROGRAM name=\"Gr\xf6\xdf" "e &amp; &lt;1&gt;\"><PARAM id=\"a\" value=\"0.5\"/></PROGRAM>",
        "<PROGRAM name=\"Gr\xc3\xb6\xc3\x9f" "e &amp; &lt;1&gt;\" name=\"\"><PARAM id=\"a\" value=\"0.5\" value=\"1\" id=\"b\"/></PROGRAM>",
        "<!-- > ' --> <PROGRAM\n\tname = 'Gr&#xF6;&#223;e &#38; &#x3c;1>' ><?b?>text &unknown; <![CDATA[</PROGRAM>]]><PARAM id='a' value='0.5' ></PARAM >\n</PROGRAM><!-- end -->",
    };

    // The cases go through a file, so that the reader gets the raw bytes and has to find the
    // encoding itself.
    const auto file = juce::File::createTempFile (".preset");

    for (const auto& xml : cases)
    {
        ASSERT_TRUE (file.replaceWithData (xml.data(), xml.size()));
        EXPECT_TRUE (readValueTreeFromUntrustedXml (file, limits).isEquivalentTo (expected)) << xml;
    }

    file.deleteFile();
}
