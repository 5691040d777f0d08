/*  Turns the text that lists the instrument's parameters into C++.

    parameter_tables <Parameters.txt> <ParameterRows.inc> <ParameterIndices.h>

    The first output holds the constant rows of each table and their order by hash, for the parameter manager alone. The
    second has a name for each index, for everyone. Parameters.txt explains its own form.
*/
#include <algorithm>
#include <cstdint>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

namespace
{

using Words = std::vector<std::string>;

// Limits and defaults stay text all the way into the generated code, so nothing is rounded in
// between. An empty longName marks a spare place, which an "at" line can still fill.
struct Row
{
    std::string longName, unit, kind, flags = "0", minimum = "0.0", maximum = "0.0", defaultValue = "0";
    bool stepped = false;

    bool isInternal() const { return kind == "internal"; }
};

/** A name that a line of the text stands for, and the numbers that make the difference to the others. */
struct Name
{
    // "Osc 3 Level" from "Osc {1..4} Level" has the family "Osc  Level", with both spaces, the
    // position 2 and the counted word "n".
    std::string text, family;   ///< the family's name is the text without the numbers
    std::vector<int> positions; ///< of each number among those that stand in its place
    Words counted;              ///< what each number counts
};

/** Rows that differ by numbers in their names only. */
struct Family
{
    std::string name;
    Words counted;
    std::map<std::vector<int>, int> indices; ///< by the numbers' positions
};

// Rows are only appended or replaced in place, so an index that was noted in names or families
// stays right. A negative numPersistent means that there was no "transient" line, and all rows
// count.
struct Table
{
    std::string name;
    std::vector<Row> rows;
    int numPersistent = -1;
    std::vector<std::pair<std::string, int>> names; ///< of the rows that aren't taken from another table
    std::vector<Family> families;

    int size() const { return (int) rows.size(); }
};

std::string trim (const std::string& text)
{
    // Text of nothing but blanks gives an empty string.
    const auto first = text.find_first_not_of (" \t");
    return first == text.npos ? "" : text.substr (first, text.find_last_not_of (" \t") + 1 - first);
}

Words split (const std::string& text, char separator)
{
    Words words;
    std::istringstream stream (text);
    // Empty words are dropped, so double spaces and a comma at the end make no difference.
    for (std::string word; std::getline (stream, word, separator);)
        if (word = trim (word); ! word.empty())
            words.push_back (word);

    return words;
}

/** "01..16" gives "01" to "16", and "a, b" gives both words. */
Words listItems (const std::string& list)
{
    // The position of the dots is also the number of digits before them, and so the least width of
    // each item.
    const auto dots = list.find ("..");
    if (dots == list.npos)
        return split (list, ',');

    Words numbers;
    for (int n = std::stoi (list.substr (0, dots)), last = std::stoi (list.substr (dots + 2)); n <= last; ++n)
    {
        const auto digits = std::to_string (n);
        // The larger of both widths keeps the unsigned subtraction from going below zero: in
        // "1..16", the width is 1 but "10" has two digits and gets no zeros.
        numbers.push_back (std::string (std::max (dots, digits.size()) - digits.size(), '0') + digits);
    }

    return numbers;
}

//==============================================================================
/** "Osc 1 FM Feedback" becomes osc1FmFeedback. Numbers that would run together are held apart: "FX1 00" is fx1_00. */
std::string identifier (const std::string& name)
{
    // Characters other than capitals pass unchanged, so a name should consist of letters, digits
    // and spaces and begin with a letter to give a valid identifier.
    const auto isDigit = [] (char c) { return c >= '0' && c <= '9'; };
    const auto isUpper = [] (char c) { return c >= 'A' && c <= 'Z'; };
    std::string result;

    for (auto word : split (name, ' '))
    {
        const auto isAbbreviation = std::none_of (word.begin(), word.end(), [] (char c) { return c >= 'a' && c <= 'z'; });

        // The very first letter becomes small, and so do the later capitals of a word without
        // small letters. "FM" inside a name gives "Fm", at its start "fm", while "Feedback" keeps
        // its capital.
        for (size_t i = 0; i < word.size(); ++i)
            if (isUpper (word[i]) && (i == 0 ? result.empty() : isAbbreviation))
                word[i] += 'a' - 'A';

        if (! result.empty() && isDigit (result.back()) && isDigit (word[0]))
            result += '_';

        result += word;
    }

    return result;
}

//==============================================================================
class Reader
{
public:
    explicit Reader (std::istream& text)
    {
        for (std::string line; std::getline (text, line);)
        {
            line = trim (line);
            // Comments become empty lines instead of being left out, so that an index plus one is
            // still the line's number in the text. An empty line may be asked for its first
            // character too, which is then the terminating null.
            lines.push_back (line[0] == '#' ? "" : line);
        }
    }

    std::vector<Table> read()
    {
        try
        {
            readBlock (0, lines.size(), {});
        }
        catch (const std::exception& error)
        {
            // The current line is still the one that failed, even inside a repeated block, because
            // all reading moves this one counter. Errors from std::stoi and at() get their line
            // number here as well.
            throw std::runtime_error ("line " + std::to_string (current + 1) + ": " + error.what());
        }

        return tables;
    }

private:
    // In the third round of "repeat n 01..16", the name is "n", the number "03" and the position
    // 2.
    struct Variable
    {
        std::string name, number;
        int position;
    };

    /** Those of the repeated blocks around a line. */
    using Variables = std::vector<Variable>;

    // Reads the lines from first up to, but not including, last. The loop counts in the member so
    // that errors can tell the line and repeat() can move it past a block.
    void readBlock (size_t first, size_t last, const Variables& variables)
    {
        for (current = first; current < last; ++current)
        {
            const auto& line = lines[current];
            const auto space = line.find (' ');
            // A line whose first word is no command is a row, so a row's name can't begin with one
            // of these words in small letters.
            const auto command = line.substr (0, space);
            const auto rest = space == line.npos ? "" : trim (line.substr (space));

            if (line.empty())
                continue;

            if (command == "table")
                tables.emplace_back().name = rest;
            else if (command == "repeat")
                repeat (rest, last, variables);
            else if (command == "at")
                checkOrReplace (rest);
            else if (command == "spare")
                table().rows.resize (table().rows.size() + std::stoul (rest), spareRow());
            else if (command == "transient")
                table().numPersistent = table().size();
            else if (command == "default")
                changeDefaults (rest);
            else if (command == "copy")
                copyRows (find (rest));
            else if (command == "sources" || command == "depths")
                mirrorRows (find (trim (rest.substr (2))), command == "depths");
            else
                addRows (line, variables);
        }
    }

    void repeat (const std::string& text, size_t last, const Variables& variables)
    {
        // Looks for the "end" that belongs to this "repeat"; blocks inside raise the depth. The
        // loop's last step goes one past that line, so the "end" is at end - 1. The search stays
        // within the enclosing block.
        const auto start = current + 1;
        auto end = start;

        for (int depth = 1; depth > 0; ++end)
        {
            if (end == last)
                throw std::runtime_error ("no end");

            depth += lines[end].rfind ("repeat ", 0) == 0 ? 1 : lines[end] == "end" ? -1 : 0;
        }

        const auto space = text.find (' ');
        const auto numbers = listItems (text.substr (space + 1));
        for (size_t i = 0; i < numbers.size(); ++i)
        {
            // Each round has its own copy of the variables. The new one goes to the back and
            // expand() takes the first that fits, so nested blocks need different names.
            auto inner = variables;
            inner.push_back ({ text.substr (0, space), numbers[i], (int) i });
            readBlock (start, end - 1, inner);
        }

        // Puts the counter on the "end" line, from where the caller's loop steps to the line after
        // it. This also skips the block if its list was empty.
        current = end - 1;
    }

    /** Works from the left: `text` may have variables and lists in it, `name` is what stands before. */
    static void expand (const std::string& text, Name name, const Variables& variables, std::vector<Name>& results)
    {
        // Handles the first pair of braces and calls itself for the rest, so the leftmost list
        // changes slowest: "{1..2} {A, B}" gives "1 A", "1 B", "2 A" and "2 B".
        const auto open = text.find ('{'), close = text.find ('}');
        name.text += text.substr (0, open);
        name.family += text.substr (0, open);

        if (open == text.npos)
            return results.push_back (name);

        const auto list = text.substr (open + 1, close - open - 1), rest = text.substr (close + 1);
        const auto variable = std::find_if (variables.begin(), variables.end(), [&] (auto& v) { return v.name == list; });

        // A number goes into the text but not into the family, which is what brings "Osc 1 Level"
        // and "Osc 2 Level" together.
        const auto addNumber = [&] (const std::string& number, int position, const std::string& counted)
        {
            auto next = name;
            next.text += number;
            next.positions.push_back (position);
            next.counted.push_back (counted);
            expand (rest, next, variables, results);
        };

        if (variable != variables.end())
            return addNumber (variable->number, variable->position, variable->name);

        const auto items = listItems (list);
        for (size_t i = 0; i < items.size(); ++i)
        {
            // Words are put in front of the remaining text, so they become part of the family's
            // name and each word has a family of its own. A range is always counted as "n", which
            // becomes an argument's name: a name can have one range at most, and no variable "n"
            // beside it.
            if (list.find ("..") != list.npos)
                addNumber (items[i], (int) i, "n");
            else
                expand (items[i] + rest, name, variables, results);
        }
    }

    /** "Name | kind ...", where the name may have variables and lists in it */
    void addRows (const std::string& line, const Variables& variables)
    {
        const auto bar = line.find ('|');
        auto row = parseRow (line.substr (bar + 1));

        std::vector<Name> names;
        expand (trim (line.substr (0, bar)), {}, variables, names);

        for (const auto& name : names)
        {
            // A name in quotation marks stands for itself. Others get the table's name in front:
            // "Osc 1 Level" in the table "Sound" becomes "Sound Osc 1 Level".
            const auto isWhole = name.text[0] == '"';
            row.longName = isWhole ? name.text.substr (1, name.text.size() - 2) : table().name + " " + name.text;

            // Rows that are nothing but numbers need no names for them.
            if (! name.family.empty())
            {
                if (! name.positions.empty())
                    addToFamily (name);

                table().names.push_back ({ isWhole ? row.longName : name.text, table().size() });
            }

            // This has to come last, as the lines above take the table's size for the index of
            // this row.
            table().rows.push_back (row);
        }
    }

    void addToFamily (const Name& name)
    {
        auto& families = table().families;
        // The first row of a family decides what its numbers count.
        auto family = std::find_if (families.begin(), families.end(), [&] (auto& f) { return f.name == name.family; });
        if (family == families.end())
            family = families.insert (family, { name.family, name.counted, {} });

        family->indices[name.positions] = table().size();
    }

    //==============================================================================
    static Row spareRow()
    {
        // The kind "internal" keeps a spare row out of the order by hash.
        Row row;
        row.kind = "internal";
        row.maximum = "1.0";
        return row;
    }

    /** "kind 0..127 64 dB automatable" */
    static Row parseRow (const std::string& text)
    {
        const auto words = split (text, ' ');
        Row row;
        // An empty description makes at() throw, which read() reports with the line.
        row.kind = words.at (0);

        if (words.size() > 1)
        {
            const auto dots = words[1].find ("..");
            row.minimum = words[1].substr (0, dots);
            row.maximum = words[1].substr (dots + 2);
            // Whole numbers on both sides make a parameter stepped: "0..127" is, while "0.0..1.0"
            // and "0..1.5" are continuous. In the first, the first dot of all is also the start of
            // the two dots, and the maximum has none.
            row.stepped = words[1].find ('.') == dots && row.maximum.find ('.') == row.maximum.npos;
        }

        if (words.size() > 2)
            row.defaultValue = words[2];

        // After the default the order is free. There is room for one flag and one unit, a single
        // word; a later one replaces an earlier one.
        for (size_t i = 3; i < words.size(); ++i)
        {
            if (words[i] == "automatable" || words[i] == "output")
                row.flags = "ParameterDescriptor::" + words[i];
            else
                row.unit = words[i];
        }

        return row;
    }

    /** "72" or "189 Name | ..." */
    void checkOrReplace (const std::string& text)
    {
        // A number alone only checks that the next row gets this index, so that a row added or
        // lost further up is noticed.
        const auto index = std::stoi (text);
        const auto space = text.find (' ');

        if (space == text.npos)
        {
            if (index != table().size())
                throw std::runtime_error ("the next row is " + std::to_string (table().size()));

            return;
        }

        const auto bar = text.find ('|');
        const auto name = trim (text.substr (space, bar - space));
        auto& replaced = table().rows.at ((size_t) index);

        // A spare place takes any name and gets an index under it. A row that has a name, such as
        // a copied one, can get a new description but must keep its name. Either way, the rows
        // behind it don't move.
        if (replaced.longName.empty())
            table().names.push_back ({ name, index });
        else if (replaced.longName != table().name + " " + name)
            throw std::runtime_error ("this is the place of " + replaced.longName);

        replaced = parseRow (text.substr (bar + 1));
        replaced.longName = table().name + " " + name;
    }

    /** "Name | 0.5", where the name may have lists in it */
    void changeDefaults (const std::string& text)
    {
        const auto bar = text.find ('|');
        const auto value = trim (text.substr (bar + 1));

        std::vector<Name> names;
        // Variables of a surrounding "repeat" aren't known here, only lists and ranges.
        expand (trim (text.substr (0, bar)), {}, {}, names);

        for (const auto& name : names)
        {
            auto& rows = table().rows;
            // Copied rows can be reached too, by the name they have after the table's own.
            const auto longName = table().name + " " + name.text;
            const auto row = std::find_if (rows.begin(), rows.end(), [&] (auto& r) { return r.longName == longName; });
            if (row == rows.end())
                throw std::runtime_error ("no row " + longName);

            row->defaultValue = value;
        }
    }

    void copyRows (const Table& other)
    {
        // The other table must not be the current one, since its rows are read while the current
        // one's grow. Names get a second prefix: "Sound Pan" copied into "Layer" is "Layer Sound
        // Pan". Spare rows stay nameless, and no index names are added.
        for (auto row : other.rows)
        {
            if (! row.longName.empty())
                row.longName = table().name + " " + row.longName;

            if (row.flags == "ParameterDescriptor::automatable")
                row.flags = "0";

            table().rows.push_back (row);
        }
    }

    /** What can be modulated is continuous; the rest is internal. A text lists assignments, up to 200; its value chooses one. */
    void mirrorRows (const Table& other, bool depths)
    {
        // Every original gets a row, a spare one if it can't be modulated, so both tables keep the
        // same order and distances.
        for (const auto& original : other.rows)
        {
            auto row = spareRow();

            if (! original.stepped && ! original.isInternal())
            {
                const auto isPitch = original.kind == "pitch" || original.kind == "pitchShift";
                // Cuts off the other table's name but leaves the space after it: "Sound Osc 1 Pan"
                // becomes "Depths Osc 1 Pan" in a table "Depths". This counts on long names that
                // begin with their table's name.
                row.longName = table().name + original.longName.substr (other.name.size());
                row.kind = ! depths ? "text" : isPitch ? "pitchDepth" : "modulationDepth";
                row.unit = ! depths ? "" : isPitch ? "s.c" : "%";
                row.minimum = depths ? "-1.0" : "0";
                row.maximum = depths ? "1.0" : "200";
                row.stepped = ! depths;
            }

            table().rows.push_back (row);
        }

        table().numPersistent = 0;
    }

    // The last table is the one being filled, so a "table" line has to come before any line that
    // adds or changes rows.
    Table& table() { return tables.back(); }

    // Finds tables that begin further up in the text. The reference holds while rows are added,
    // and until the next "table" line.
    const Table& find (const std::string& name) const
    {
        for (const auto& other : tables)
            if (other.name == name)
                return other;

        throw std::runtime_error ("no table " + name);
    }

    std::vector<std::string> lines;
    std::vector<Table> tables;
    size_t current = 0;
};

//==============================================================================
/** The key of a parameter in files: juce::String::hashCode() of its name, which is plain ASCII. */
std::int32_t hash (const std::string& name)
{
    // Unsigned, because the sum is meant to wrap around, which would be undefined for signed
    // numbers. "Ab" gives 31 * 65 + 98 = 2113.
    std::uint32_t result = 0;
    for (const auto c : name)
        result = 31 * result + (unsigned char) c;

    return (std::int32_t) result;
}

std::string withoutSpaces (std::string text)
{
    text.erase (std::remove (text.begin(), text.end(), ' '), text.end());
    return text;
}

// "64" becomes "64.0f" and "0.5" becomes "0.5f"; "64f" would not be valid C++.
std::string number (const std::string& text) { return text + (text.find ('.') == text.npos ? ".0f" : "f"); }

void writeRows (std::ostream& out, const Table& table)
{
    const auto name = withoutSpaces (table.name);
    // The map sorts by the signed key, which gives the hash order written below. Internal rows are
    // left out of it and have the key 0.
    std::map<std::int32_t, int> byHash;

    out << "constexpr ParameterDescriptor rowsOf" << name << "[] {\n";
    for (int i = 0; i < table.size(); ++i)
    {
        const auto& row = table.rows[(size_t) i];
        const auto key = row.isInternal() ? 0 : hash (row.longName);

        // Two rows with the same name end here too. A clash can't be resolved in the output, so
        // one of the names has to change.
        if (! row.isInternal() && ! byHash.insert ({ key, i }).second)
            throw std::runtime_error (row.longName + " has the hash of another row");

        // The range of a stepped row is written as a subtraction for the compiler to work out. For
        // "-12..12" it reads "12.0f - -12.0f", where the spaces keep the two signs from becoming a
        // decrement.
        out << "{ \"" << row.longName << "\", \"" << row.unit << "\", " << row.flags << ", DisplayKind::" << row.kind << ", "
            << number (row.minimum) << ", " << number (row.maximum) << ", "
            << (row.stepped ? number (row.maximum) + " - " + number (row.minimum) : "0.0f") << ", " << number (row.defaultValue)
            << ", " << key << " },\n";
    }

    out << "};\n\nconstexpr std::uint16_t hashOrderOf" << name << "[] {";
    for (const auto& [key, index] : byHash)
        out << ' ' << index << ',';

    out << " };\n\nconstexpr ParameterTable tableOf" << name << " { rowsOf" << name << ", " << table.size() << ", "
        << (table.numPersistent < 0 ? table.size() : table.numPersistent) << ", hashOrderOf" << name << ", " << byHash.size()
        << " };\n\n";
}

void writeFamily (std::ostream& out, const Family& family, const std::string& name)
{
    // Turns the family's indices into a formula. With rows at 10, 12 and 14 the first is 10 and
    // the stride 2, which gives "10 + 2 * n". The row with all numbers at their first position
    // must exist, and each number needs a second value, or at() throws.
    const std::vector<int> origin (family.counted.size());
    const auto first = family.indices.at (origin);
    std::string arguments, sum = std::to_string (first);
    std::vector<int> strides;

    for (size_t i = 0; i < origin.size(); ++i)
    {
        auto next = origin;
        next[i] = 1;
        strides.push_back (family.indices.at (next) - first);
        arguments += (i > 0 ? ", int " : "int ") + family.counted[i];
        sum += " + " + (strides[i] > 1 ? std::to_string (strides[i]) + " * " : "") + family.counted[i];
    }

    // The strides come from the first two values of each number, so every other row is checked
    // against the formula before it is written.
    for (const auto& [positions, index] : family.indices)
    {
        auto expected = first;
        for (size_t i = 0; i < strides.size(); ++i)
            expected += strides[i] * positions[i];

        if (index != expected)
            throw std::runtime_error (family.name + " has rows at uneven distances");
    }

    out << "constexpr int " << name << " (" << arguments << ") noexcept { return " << sum << "; }\n";
}

void writeIndices (std::ostream& out, const Table& table)
{
    // A table made only of copied, mirrored or spare rows has no names and gets no namespace.
    if (table.names.empty())
        return;

    std::map<std::string, int> taken;
    out << "namespace " << withoutSpaces (table.name) << "Parameter\n{\nenum : int\n{\n";

    for (const auto& [name, index] : table.names)
    {
        // Different names can give the same identifier: "FX Mix" and "Fx Mix" are both fxMix.
        if (! taken.insert ({ identifier (name), index }).second)
            throw std::runtime_error (table.name + " has two rows called " + identifier (name));

        out << "    " << identifier (name) << " = " << index << ",\n";
    }

    out << "};\n\n";

    // The functions come after the constants because all identifiers have to be known by then. If
    // a row is called "Osc Level" beside the numbered ones, the function becomes oscLevelAt, as
    // the two would clash in one namespace.
    for (const auto& family : table.families)
    {
        const auto name = identifier (family.name);
        writeFamily (out, family, taken.count (name) > 0 ? name + "At" : name);
    }

    out << "}\n\n";
}

void writeFile (const std::string& path, const std::string& text)
{
    std::ofstream file (path);
    // Flushing makes a full disk show up here; the destructor would close the file without
    // telling. A file that couldn't be opened fails in the same test.
    if (! (file << text).flush())
        throw std::runtime_error ("can't write " + path);
}

} // namespace

int main (int argc, char** argv)
{
    try
    {
        if (argc != 4)
            throw std::runtime_error ("expected a text and two outputs");

        std::ifstream text (argv[1]);
        if (! text)
            throw std::runtime_error ("can't read it");

        // Both outputs are completed in memory first, so an error in the text leaves the files of
        // the last run as they were.
        std::ostringstream rows, indices;
        indices
            << "#pragma once\n\n"
               "// The indices of the instrument's parameters. Those that are numbered also have functions, which count from 0:\n"
               "// SoundParameter::oscLevel (2) is SoundParameter::osc3Level.\n\n"
               "namespace fennik\n{\n\n";

        // read() returns the tables by value, which lets them outlive the temporary Reader during
        // the loop.
        for (const auto& table : Reader (text).read())
        {
            writeRows (rows, table);
            writeIndices (indices, table);
        }

        indices << "} // namespace fennik\n";
        writeFile (argv[2], rows.str());
        writeFile (argv[3], indices.str());
    }
    catch (const std::exception& error)
    {
        std::cerr << argv[argc > 1 ? 1 : 0] << ": " << error.what() << '\n';
        return 1;
    }
}
