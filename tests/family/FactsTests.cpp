#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <cstdio>

using namespace host;

namespace
{

struct Facts
{
    const char* name;
    const char* code;
    int numInputs, numOutputs;
};

const Facts family[] = {
    { "Quillon", "MTap", 2, 2 },
    { "Ostrand", "TDel", 2, 2 },
    { "Pellory", "SDel", 2, 2 },
    { "Varnet", "Csvr", 2, 6 },
    { "Tessaly", "EQsr", 2, 2 },
    { "Halvane", "Revb", 2, 2 },
    { "Sorrith", "Auto", 2, 2 },
    { "Drovan", "Flan", 2, 2 },
    { "Pavonne", "Phas", 2, 2 },
    { "Tollen", "Duck", 3, 2 },
    { "Brastow", "BCmp", 2, 2 },
    { "Orlec", "Gate", 2, 2 },
    { "Carvash", "Lmtr", 2, 2 },
    { "Zindle", "BCru", 2, 2 },
};

std::string outputOf (const std::string& command)
{
    std::string result;

    if (auto* pipe = popen (command.c_str(), "r"))
    {
        char bytes[1000];

        while (const auto count = fread (bytes, 1, sizeof (bytes), pipe))
            result.append (bytes, count);

        pclose (pipe);
    }

    return result;
}

/** How people may write what they see: in another language, in capitals, with other blanks, without the unit. */
std::vector<std::string> waysToType (const std::string& shown)
{
    auto withComma = shown, inCapitals = shown, closeTogether = shown;
    std::replace (withComma.begin(), withComma.end(), '.', ',');
    std::transform (shown.begin(), shown.end(), inCapitals.begin(), [] (unsigned char c) { return (char) std::toupper (c); });
    closeTogether.erase (std::remove (closeTogether.begin(), closeTogether.end(), ' '), closeTogether.end());

    std::vector<std::string> ways { shown, withComma, inCapitals, closeTogether, "  " + shown + " " };

    const auto numberEnd = withComma.find_first_not_of ("+-,0123456789");
    const auto isName = shown.find ('/') < 3 || shown.find (" bar") != std::string::npos; // such as 1/8 or 4 bars

    if (numberEnd > 0 && std::isdigit ((unsigned char) shown[std::min (numberEnd, shown.size()) - 1]) && ! isName)
        ways.push_back (withComma.substr (0, numberEnd));

    return ways;
}

} // namespace

TEST (Facts, EveryPluginTellsTheHostWhatItIs)
{
    for (const auto& facts : family)
    {
        SCOPED_TRACE (facts.name);
        Plugin plugin (facts.name);

        EXPECT_EQ (plugin.uniqueCode(), facts.code);
        EXPECT_EQ (plugin.effectName(), facts.name);
        EXPECT_EQ (plugin.vendorName(), "Corvane");
        EXPECT_EQ (plugin.record().numInputs, facts.numInputs);
        EXPECT_EQ (plugin.record().numOutputs, facts.numOutputs);
        EXPECT_EQ (plugin.record().version, 125);
        EXPECT_EQ (plugin.vendorVersion(), 125);
        EXPECT_EQ (plugin.canDo ("bypass"), 1);
    }
}

TEST (Facts, NothingButTheEntryPointsIsExported)
{
    for (const auto& name : builtPlugins())
        EXPECT_EQ (outputOf ("nm -D --defined-only -f posix \"" + pluginFolder() + "/" + name + ".so\" | cut -d' ' -f1 | LC_ALL=C sort"),
                   "VSTPluginMain\nmain\n")
            << name;
}

TEST (Facts, HostsShowEachUnitOnce)
{
    // A host writes the parameter's label behind the text of its value.
    for (const auto& name : builtPlugins())
    {
        Plugin plugin (name);

        for (int i = 0; i < plugin.record().numParams; ++i)
        {
            const auto text = plugin.parameterText (i);
            const auto endsWithNumber = ! text.empty() && std::isdigit ((unsigned char) text.back());
            EXPECT_TRUE (plugin.parameterLabel (i).empty() || endsWithNumber)
                << name << " " << plugin.parameterName (i) << ": " << text << " " << plugin.parameterLabel (i);
        }
    }
}

TEST (Facts, ValuesThatTheHostHasRoundedChangeNothing)
{
    for (const auto& name : builtPlugins())
    {
        Plugin plugin (name);
        plugin.setProgram (plugin.numPrograms() / 2);
        const auto before = plugin.chunk();

        for (int i = 0; i < plugin.record().numParams; ++i)
        {
            char sixDigits[20];
            snprintf (sixDigits, sizeof (sixDigits), "%.6g", plugin.parameter (i));
            plugin.setParameter (i, std::strtof (sixDigits, nullptr));
        }

        EXPECT_EQ (plugin.chunk(), before) << name;
    }
}

TEST (Facts, ShownTextsCanBeTypedBack)
{
    for (const auto& name : builtPlugins())
    {
        Plugin plugin (name);

        for (int i = 0; i < plugin.record().numParams; ++i)
        {
            for (const auto value : { 0.0f, 0.1f, 0.25f, 0.5f, 0.77f, 1.0f })
            {
                plugin.setParameter (i, value);
                const auto shown = plugin.parameterText (i);
                const auto exact = plugin.parameter (i);

                for (const auto& typed : plugin.isInstrument() ? std::vector<std::string> { shown } : waysToType (shown))
                {
                    plugin.setParameter (i, value < 0.5f ? 1.0f : 0.0f);
                    plugin.typeParameter (i, typed);
                    EXPECT_EQ (plugin.parameterText (i), shown) << name << " " << plugin.parameterName (i) << ": " << typed;
                }

                if (plugin.isInstrument())
                    continue;

                plugin.setParameter (i, exact);

                for (auto* unreadable : { "", "abc", "1/7", "-", "dB" })
                {
                    plugin.typeParameter (i, unreadable);
                    EXPECT_EQ (plugin.parameter (i), exact) << name << " " << plugin.parameterName (i) << ": " << unreadable;
                }
            }

            plugin.typeParameter (i, "nan");
            const auto before = plugin.parameter (i);
            EXPECT_TRUE (std::isfinite (before)) << name << " " << plugin.parameterName (i);
            plugin.setParameter (i, std::nanf (""));
            EXPECT_EQ (plugin.parameter (i), before) << name << " " << plugin.parameterName (i);
        }
    }
}
