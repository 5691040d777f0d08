#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <cctype>
#include <cstdio>

using namespace host;

namespace
{

struct Facts
{
    const char* name;
    const char* code;
    int numParameters, numInputs, numOutputs;
};

const Facts family[] = {
    { "Quillon", "MTap", 269, 2, 2 },
    { "Ostrand", "TDel", 17, 2, 2 },
    { "Pellory", "SDel", 23, 2, 2 },
    { "Varnet", "Csvr", 21, 2, 6 },
    { "Tessaly", "EQsr", 45, 2, 2 },
    { "Halvane", "Revb", 10, 2, 2 },
    { "Sorrith", "Auto", 14, 2, 2 },
    { "Drovan", "Flan", 11, 2, 2 },
    { "Pavonne", "Phas", 10, 2, 2 },
    { "Tollen", "Duck", 6, 3, 2 },
    { "Brastow", "BCmp", 6, 2, 2 },
    { "Orlec", "Gate", 8, 2, 2 },
    { "Carvash", "Lmtr", 7, 2, 2 },
    { "Zindle", "BCru", 8, 2, 2 },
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
        EXPECT_EQ (plugin.record().numParams, facts.numParameters);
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
        EXPECT_EQ (outputOf ("nm -D --defined-only -f posix '" + pluginFolder() + "/" + name + ".so' | cut -d' ' -f1 | sort"),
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
                plugin.setParameter (i, value < 0.5f ? 1.0f : 0.0f);
                plugin.typeParameter (i, shown);

                EXPECT_EQ (plugin.parameterText (i), shown) << name << " " << plugin.parameterName (i) << " at " << value;
            }

            plugin.typeParameter (i, "nan");
            const auto before = plugin.parameter (i);
            EXPECT_TRUE (std::isfinite (before)) << name << " " << plugin.parameterName (i);
            plugin.setParameter (i, std::nanf (""));
            EXPECT_EQ (plugin.parameter (i), before) << name << " " << plugin.parameterName (i);
        }
    }
}
