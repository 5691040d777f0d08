/*  Turns a table of factory presets into the archive that an effect carries.

    preset_archive <plug-in> <table> <archive>

    Each row of the table is a preset:  folder/file | name | id=value id=value ...
    An empty name means that the preset is called as its file. Names that begin or end with a blank stand in double
    quotes. Lines that begin with '#' are comments.
*/
#include <juce_cryptography/juce_cryptography.h>
#include <juce_data_structures/juce_data_structures.h>

#include <iostream>

namespace
{

/** Gives a factory preset the same identity in every build, so that projects find it again. */
juce::String fixedID (const juce::String& plugin, const juce::String& file)
{
    return juce::MD5 ((plugin + "/" + file).toUTF8()).toHexString();
}

/** Blanks around a column don't count, unless it stands in double quotes. */
juce::String columnText (const juce::String& column)
{
    return column.trim().unquoted();
}

juce::ValueTree parsePreset (const juce::String& plugin, const juce::StringArray& columns)
{
    const auto file = columnText (columns[0]);
    const auto name = columnText (columns[1]);

    juce::ValueTree program ("PROGRAM");
    program.setProperty ("pluginID", plugin, nullptr)
           .setProperty ("programVersion", 1, nullptr)
           .setProperty ("name", name.isNotEmpty() ? name : file.fromLastOccurrenceOf ("/", false, false), nullptr)
           .setProperty ("programID", fixedID (plugin, file), nullptr);

    for (const auto& setting : juce::StringArray::fromTokens (columns[2], " \t", {}))
    {
        if (setting.isEmpty())
            continue;

        const auto id = setting.upToFirstOccurrenceOf ("=", false, false);
        const auto value = setting.fromFirstOccurrenceOf ("=", false, false);

        if (id.isEmpty() || value.isEmpty() || ! value.containsOnly ("-+.0123456789e"))
            throw std::runtime_error (("not an id=value pair: " + setting).toStdString());

        program.appendChild (juce::ValueTree ("PARAM", { { "id", id }, { "value", value.getDoubleValue() } }), nullptr);
    }

    return program;
}

juce::MemoryBlock packPresets (const juce::String& plugin, const juce::File& table)
{
    juce::ZipFile::Builder archive;
    juce::StringArray files;
    const juce::Time fixedTime (2020, 0, 1, 0, 0); // the same table gives the same archive

    int line = 0;

    for (const auto& row : juce::StringArray::fromLines (table.loadFileAsString()))
    {
        ++line;

        if (row.trim().isEmpty() || row.startsWithChar ('#'))
            continue;

        try
        {
            const auto columns = juce::StringArray::fromTokens (row, "|", {});

            if (columns.size() != 3)
                throw std::runtime_error ("a row has three columns");

            const auto file = columnText (columns[0]);

            if (file.isEmpty() || file.contains ("..") || ! files.addIfNotAlreadyThere (file))
                throw std::runtime_error ("each row needs a file name of its own");

            const auto xml = parsePreset (plugin, columns).toXmlString();
            archive.addEntry (new juce::MemoryInputStream (xml.toRawUTF8(), xml.getNumBytesAsUTF8(), true),
                              9, plugin + "/" + file + ".preset", fixedTime);
        }
        catch (const std::exception& error)
        {
            throw std::runtime_error ((table.getFullPathName() + ":" + juce::String (line) + ": " + error.what()).toStdString());
        }
    }

    juce::MemoryOutputStream bytes;
    archive.writeToStream (bytes, nullptr);
    return bytes.getMemoryBlock();
}

} // namespace

int main (int argc, char** argv)
{
    if (argc != 4)
    {
        std::cerr << "usage: preset_archive <plug-in> <table> <archive>\n";
        return 2;
    }

    try
    {
        const auto workingFolder = juce::File::getCurrentWorkingDirectory();
        const auto archive = packPresets (argv[1], workingFolder.getChildFile (argv[2]));
        const auto target = workingFolder.getChildFile (argv[3]);

        if (! target.getParentDirectory().createDirectory() || ! target.replaceWithData (archive.getData(), archive.getSize()))
            throw std::runtime_error (("can't write " + target.getFullPathName()).toStdString());
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
