/*
 * Writes instruments to text and reads them back, to hold the file format still and to fix what a
 * reader accepts. The helpers build small files by hand: param makes one element, withDeclaration
 * puts the XML head before it, and read and write pass the text through memory streams. Comparing
 * the written text of two documents stands for comparing everything that is saved. Further tests
 * cover the binary ValueTree form, broken input that must leave the document as it was, single
 * sounds or buses, and metadata taken from the start of a file.
 */
#include "instrument/model/InstrumentDocument.h"
#include "instrument/model/SoundDocument.h"

#include "tests/host/CommaLocale.h"

#include <gtest/gtest.h>
#include <juce_cryptography/juce_cryptography.h>

using namespace fennik;

namespace
{

constexpr int sound = DocumentType::sound, bus = DocumentType::bus;

std::string write (const BaseDocument& document)
{
    juce::MemoryOutputStream stream;
    document.writeToStream (stream);
    return stream.toString().toStdString();
}

// The stream reads the caller's bytes without copying them, which is fine as it ends with this
// call. The length is passed along, so zero bytes within the text count as content.
bool read (BaseDocument& document, const std::string& text)
{
    juce::MemoryInputStream stream (text.data(), text.size(), false);
    return document.readFromStream (stream);
}

// Files know a parameter by the hash code of its long name, written as a signed decimal. The value
// goes in as it is, so the caller must escape it.
std::string param (const std::string& name, const std::string& value)
{
    return "<param hash=\"" + std::to_string (juce::String (name).hashCode()) + "\" value=\"" + value + "\"/>";
}

// The head matches what a document writes itself, line ends included. Without it even a plain
// Instrument element is refused, as a later test shows.
std::string withDeclaration (const std::string& element)
{
    return "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n\r\n" + element;
}

std::string repeat (const std::string& text, int times)
{
    return juce::String::repeatedString (text, times).toStdString();
}

} // namespace

// Parts of the text as it stands in files since the first version.
TEST (DocumentFile, IsWrittenToTheLetter)
{
    FennikInstrumentDocument document;
    // Needs a name to live until the end of the test; a temporary would be gone before the first
    // write. The expected numbers have a point all the same.
    const CommaLocale comma;

    // Comes before the setters below, because the digest is that of an untouched document.
    EXPECT_EQ (juce::MD5 (juce::String (write (document)).toUTF8()).toHexString(), "e73cae0ec3e0009a8f01d114d5d849a3")
        << "a new instrument has changed";

    // The two bytes c3 ab are one character, U+00EB, and come out as the decimal reference 235.
    document.setStringValueNoUndo (InstrumentParameter::author,
                                   juce::CharPointer_UTF8 ("Ana & \"Zo\xc3\xab\" <ana@example.org>"));
    document.setStringValueNoUndo (InstrumentParameter::comment, "two\nlines^");
    document.setValueNoUndo (InstrumentParameter::volume, 0.3f);
    // Files hold plain values: this tiny step above 0 is written as a tempo just over 30. Both
    // numbers are expected with 20 significant digits, more than a float needs to come back
    // unchanged.
    document.setValueNoUndo (InstrumentParameter::tempo, 1.0e-6f);

    const auto text = write (document);
    const std::string beginning =
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n"
        "\r\n"
        "<Instrument part=\"0\" author=\"Ana &amp; &quot;Zo&#235;&quot; &lt;ana@example.org&gt;\"\r\n"
        "            category=\"\" style=\"\" character=\"\" comment=\"two&#10;lines&#94;\">\r\n"
        "  <params>\r\n"
        "    <param hash=\"2024613422\" value=\"6\"/>\r\n";

    EXPECT_EQ (text.substr (0, beginning.size()), beginning);
    EXPECT_NE (text.find ("<param hash=\"" + std::to_string (juce::String ("Instrument Volume").hashCode())
                          + "\" value=\"0.30000001192092895508\"/>\r\n"),
               text.npos);
    EXPECT_NE (text.find ("    <param hash=\"1262827938\" value=\"30.000270843505859375\"/>\r\n"), text.npos);
}

TEST (DocumentFile, ARestoredInstrumentEqualsTheSavedOne)
{
    FennikInstrumentDocument saved, restored;
    // A fixed seed gives the same values on every run, so a failure can be repeated.
    juce::Random random (1);

    saved.createChild (sound, -1, false);
    saved.createChild (sound, -1, false);
    // Holds a character of four UTF-8 bytes as well as a tab and a line break, which XML would
    // turn into spaces if they stood unescaped in an attribute.
    saved.setName (juce::CharPointer_UTF8 ("Strings & \"Zo\xc3\xab\" \xf0\x9f\x8e\xbb\t<\r\n"));

    for (int i = 0; i < saved.getNumChildren(); ++i)
    {
        auto& child = *saved.getChild (i);

        // Row 0 keeps its default, and transient parameters are passed over because they aren't
        // saved. The others get normalised values, which must survive the way to plain text and
        // back.
        for (int index = 1; index < child.getNumParameters(); ++index)
            if (! AurikParameterManager::isTransient (child.getTypeIndex(), index))
                child.setValueNoUndo (index, random.nextFloat());
    }

    // What the old instrument had and the new one doesn't mention must not shine through.
    restored.setStringValueNoUndo (InstrumentParameter::author, "Somebody else");
    restored.createChild (sound, -1, false);

    const CommaLocale comma;
    const auto text = write (saved);
    ASSERT_TRUE (read (restored, text));
    EXPECT_EQ (write (restored), text);
    EXPECT_EQ (restored.getName(), saved.getName());
    // The automation slots aren't part of the file. They are the first child of a new instrument
    // but stand last after reading.
    EXPECT_EQ (restored.getChild (restored.getNumChildren() - 1)->getTypeIndex(), DocumentType::automation);

    // State is appended to the block, so the seven bytes already there must stay in front.
    juce::MemoryBlock chunk ("before ", 7), hidden;
    saved.getStateInformation (chunk);
    EXPECT_EQ (chunk.toString().toStdString(), "before " + text);

    // Child 0 holds the automation slots, which aren't included in the state, so nothing is
    // written for them.
    saved.getChild (0)->getStateInformation (hidden);
    EXPECT_TRUE (hidden.isEmpty());
}

TEST (DocumentFile, TheBinaryFormIsReadToo)
{
    FennikInstrumentDocument saved, restored;
    saved.setName ("Binary");
    saved.setValueNoUndo (InstrumentParameter::volume, 0.3f);

    juce::MemoryOutputStream binary;
    // Attributes taken over from XML are strings in the tree, so this round still has to read
    // numbers from text.
    juce::ValueTree::fromXml (write (saved)).writeToStream (binary);
    ASSERT_TRUE (restored.setStateInformation (binary.getData(), binary.getDataSize()));
    EXPECT_EQ (write (restored), write (saved));

    // Numbers may be stored as numbers there.
    juce::ValueTree tree ("Instrument"), params ("params"), param ("param");
    // Here the hash is an integer and the value a double, which must narrow to exactly 0.3f.
    param.setProperty ("hash", juce::String ("Instrument Volume").hashCode(), nullptr);
    param.setProperty ("value", 0.30000001192092895508, nullptr);
    params.appendChild (param, nullptr);
    tree.appendChild (params, nullptr);
    // Without this the second tree would follow the first in the stream, and the first would be
    // read again.
    binary.reset();
    tree.writeToStream (binary);
    ASSERT_TRUE (restored.setStateInformation (binary.getData(), binary.getDataSize()));
    EXPECT_EQ (restored.getValueNoUndo (InstrumentParameter::volume), 0.3f);
}

TEST (DocumentFile, ValuesAreTakenAsFarAsTheyMakeSense)
{
    const auto volume = [] (const std::string& value) { return param ("Instrument Volume", value); };

    // Spaces and a plus sign before a number and text after it do no harm, and text without a
    // number counts as 0. What isn't finite as a float leaves the default alone: 1e39 fits a
    // double but not a float, 1e999 fits neither. 1.5 is taken as it stands, without a limit.
    const struct
    {
        // The later rows vary the markup. An element without a hash, with an unknown one or
        // without a value is passed over, while the element's name, the order of its attributes
        // and the kind of quotes don't matter. The closing tag inside CDATA must not end the list.
        std::string params;
        float volume; // 0.8 when it isn't read
    } cases[] = {
        { volume ("0.25"), 0.25f },
        { volume (" +2.5e-1 dB"), 0.25f },
        { volume ("loud"), 0.0f },
        { volume ("nan"), 0.8f },
        { volume ("-inf"), 0.8f },
        { volume ("1e39"), 0.8f },
        { volume ("1e999"), 0.8f },
        { volume ("1.5"), 1.5f },
        { "<param value=\"0.25\"/>", 0.8f },
        { "<param hash=\"12345\" value=\"0.25\"/>", 0.8f },
        { "<param hash=\"" + std::to_string (juce::String ("Instrument Volume").hashCode()) + "\"/>", 0.8f },
        { "<!-- <x> -->\n<?pi >?>text &lt; <![CDATA[</params>]]><any value='0.25'  hash = '"
              + std::to_string (juce::String ("Instrument Volume").hashCode()) + "'><x/></any>",
          0.25f },
        { param ("Instrument Pan", "0") + param ("Instrument VU Left", "1") + volume ("0.25"), 0.25f },
    };

    for (const auto& [params, expected] : cases)
    {
        FennikInstrumentDocument document;
        EXPECT_TRUE (read (document, withDeclaration ("<Instrument><params>" + params + "</params></Instrument>"))) << params;
        EXPECT_EQ (document.getValueNoUndo (InstrumentParameter::volume), expected) << params;
        // Only the last row gives the meter a value of 1; it must stay 0 there too.
        EXPECT_EQ (document.getValueNoUndo (InstrumentParameter::vuLeft), 0.0f) << "a meter is never read";
    }
}

TEST (DocumentFile, TextsKeepEveryCharacter)
{
    // References are resolved once, so an escaped ampersand followed by "amp;" stays an entity in
    // the text. What can't be resolved, such as code point 0, a number beyond Unicode or a lone
    // ampersand, is kept letter by letter. A byte that isn't valid UTF-8 is taken as Latin-1: eb
    // becomes U+00EB.
    const std::pair<std::string, const char*> cases[] = {
        { "&lt;a&gt; &amp;amp; &quot;b&quot; &apos;c&apos;", "<a> &amp; \"b\" 'c'" },
        { "Zo&#235;, Zo&#xEB;, Zo\xc3\xab", "Zo\xc3\xab, Zo\xc3\xab, Zo\xc3\xab" },
        { "R&B; &#0; &#xFFFFFFFF; &#x; &nothing &", "R&B; &#0; &#xFFFFFFFF; &#x; &nothing &" },
        { "Zo\xeb", "Zo\xc3\xab" }, // not UTF-8
    };

    for (const auto& [written, expected] : cases)
    {
        FennikInstrumentDocument document;
        EXPECT_TRUE (read (document, withDeclaration ("<Instrument><params>" + param ("Instrument Name", written)
                                                      + "</params></Instrument>")));
        EXPECT_EQ (document.getName(), juce::String (juce::CharPointer_UTF8 (expected))) << written;
    }
}

TEST (DocumentFile, TheInstrumentIsWholeWhateverItsFileHolds)
{
    FennikInstrumentDocument document;
    ASSERT_TRUE (read (document, withDeclaration ("<Instrument part=\"7\"><Sound part=\"3\"><Sound/></Sound><Sound part=\"7\"/>"
                                                  + repeat ("<Bus/>", 6) + "<Unknown><Sound/></Unknown><Global/></Instrument>")));

    EXPECT_EQ (document.getPart(), 0);
    // Two sounds, four of the six buses and the automation slots make seven. The sounds get parts
    // 0 and 1 whatever the file says, and the nested, unknown and global elements are dropped.
    EXPECT_EQ (document.getNumChildren(), 7);
    EXPECT_NE (document.findChild (sound, 1), nullptr);
    EXPECT_NE (document.findChild (bus, 3), nullptr);
    EXPECT_EQ (document.findChild (sound, 0)->getNumChildren(), 0);

    // An empty element is still a valid instrument: what it lacks is filled up, and the name
    // becomes a different one from that of a new document.
    ASSERT_TRUE (read (document, withDeclaration ("<Instrument/>")));
    EXPECT_EQ (document.getNumChildrenOfType (bus), 4);
    EXPECT_EQ (document.getNumChildrenOfType (sound), 1);
    EXPECT_EQ (document.getName(), "Untitled Instrument");

    const auto name = "<params>" + param ("Instrument Name", "Crowd") + "</params>";
    // The parameters come after the surplus sounds, to show that reading goes on once the limit of
    // 256 is reached.
    ASSERT_TRUE (read (document, withDeclaration ("<Instrument>" + repeat ("<Sound/>", 300) + "<Bus/>" + name + "</Instrument>")));
    EXPECT_EQ (document.getNumChildrenOfType (sound), 256) << "a file may claim any number";
    EXPECT_EQ (document.getName(), "Crowd") << "the rest is read as it is";
    EXPECT_EQ (document.createChild (sound, -1, false), nullptr);
}

TEST (DocumentFile, WhatIsNoWholeInstrumentChangesNothing)
{
    FennikInstrumentDocument document;
    // A name of its own makes it visible if a failed read resets the document to defaults.
    document.setName ("Mine");
    const auto before = write (document);

    // The length is given because the binary form contains zero bytes.
    const auto binary = [] (const juce::ValueTree& tree)
    {
        juce::MemoryOutputStream stream;
        tree.writeToStream (stream);
        return std::string (static_cast<const char*> (stream.getData()), stream.getDataSize());
    };

    juce::ValueTree deep ("Instrument");

    // Wraps the tree 20 times, which makes 21 levels.
    for (int i = 0; i < 20; ++i)
    {
        juce::ValueTree outer ("Instrument");
        outer.appendChild (deep, nullptr);
        deep = outer;
    }

    // An entity that refers to itself would expand without end, and 100000 open tags could exhaust
    // the stack of a recursive reader. Nine levels are refused even with every tag closed. The
    // last two strings need their lengths, 16 and 28, as they would otherwise end at the first
    // zero byte.
    const std::string cases[] = {
        "",
        "?",
        "<Instrument/>",
        withDeclaration (""),
        withDeclaration ("<Sound/>"),
        withDeclaration ("<Other/>"),
        withDeclaration ("<!DOCTYPE Instrument [<!ENTITY a \"&a;\">]><Instrument/>"),
        withDeclaration (repeat ("<Instrument>", 100000)),
        withDeclaration (repeat ("<Instrument>", 9) + repeat ("</Instrument>", 9)),
        withDeclaration ("<Instrument><params><param hash=\"1\"></params></Instrument>"),
        withDeclaration ("<Instrument part></Instrument>"),
        before.substr (0, before.size() / 2),
        before.substr (0, before.size() - 4), // within the last tag
        binary (deep),
        binary (juce::ValueTree ("Sound")),
        std::string ("Instrument\0\x04\xff\xff\xff\x7f", 16),
        std::string ("Instrument\0\1\1a\0\0\1\1Instrument", 28),
    };

    // One document goes through all cases, so whatever a failed read left behind would show in the
    // text.
    for (const auto& text : cases)
    {
        EXPECT_FALSE (read (document, text)) << text.substr (0, 200);
        EXPECT_EQ (write (document), before) << text.substr (0, 200);
    }
}

TEST (DocumentFile, OneSoundOrBusIsReadIntoADocumentOfItsOwn)
{
    FennikInstrumentDocument document;
    document.findChild (sound, 0)->setStringValueNoUndo (SoundParameter::name, "Bells");

    // Returns a document that isn't in the tree yet, or null if the text holds no whole sound or
    // bus.
    const auto load = [&] (const std::string& text)
    {
        juce::MemoryInputStream stream (text.data(), text.size(), false);
        return document.createChildDocumentFromStream (&document, stream);
    };

    const auto bells = load (write (*document.findChild (sound, 0)));
    ASSERT_NE (bells, nullptr);
    EXPECT_EQ (bells->getStringValue (SoundParameter::name), "Bells");
    EXPECT_EQ (document.getNumChildrenOfType (sound), 1) << "not yet in the tree";

    document.addChild (bells);
    EXPECT_EQ (bells->getPart(), 1);
    // Read on its own, a bus keeps the part from its file; within an instrument the parts are
    // given anew.
    EXPECT_EQ (load (withDeclaration ("<Bus part=\"2\"/>"))->getPart(), 2);
    EXPECT_EQ (load (withDeclaration ("<Other/>")), nullptr);
    EXPECT_EQ (load (withDeclaration ("<Sound>")), nullptr);
}

TEST (DocumentFile, MetadataIsFoundWithoutReadingTheInstrument)
{
    const auto read = [] (const std::string& text)
    {
        juce::MemoryInputStream stream (text.data(), text.size(), false);
        const auto metadata = InstrumentDocument::readMetadata (stream);
        EXPECT_TRUE (! metadata.isValid() || metadata.hasType ("meta"));
        // The stream position is added to show how much was read, and an invalid tree gives empty
        // texts, hence "//" in front.
        return metadata["author"].toString() + "/" + metadata["category"].toString() + "/" + juce::String (stream.getPosition());
    };

    const auto parameters = "<params>" + param ("Instrument Author", "Ana") + "</params>";
    const auto filling = repeat (" ", 10000);

    // The element is never closed and 10000 spaces follow, yet its attributes are found after 4096
    // bytes.
    EXPECT_EQ (read (withDeclaration ("<Instrument author=\"Zo&#235; &amp; Ana\" category=\"Keys\">" + filling)),
               juce::String (juce::CharPointer_UTF8 ("Zo\xc3\xab & Ana/Keys/4096")));
    // The comment is longer than those 4096 bytes, so reading must go on until the element turns
    // up.
    EXPECT_TRUE (read (withDeclaration ("<!--" + filling + "--><Instrument author=\"Zo\"/>")).startsWith ("Zo//"));
    // Without the attribute, the author comes from the parameter list.
    EXPECT_TRUE (read (withDeclaration ("<Instrument>" + parameters + "</Instrument>")).startsWith ("Ana//"));

    for (const auto& text :
         { std::string(), filling, withDeclaration ("<Sound author=\"Zo\"/>"), withDeclaration ("<Instrument>") })
        EXPECT_TRUE (read (text).startsWith ("//")) << text.substr (0, 100);
}
