/*
 * Replays the recorded host calls in order, moving each parameter from open to finished, and then
 * clears the record so that the next check starts from nothing.
 */
#pragma once

#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

/** Expects one gesture around all changes of each of these parameters, and of no others. */
inline void expectGestures (host::Plugin& plugin, const std::set<std::string>& names)
{
    std::set<int> open, finished;

    for (auto& call : plugin.hostCalls())
    {
        const auto name = plugin.parameterName (call.index);
        EXPECT_EQ (finished.count (call.index), 0u) << name;

        const auto isFirst = call.opcode == vst2::audioMasterBeginEdit, isLast = call.opcode == vst2::audioMasterEndEdit;
        /* A begin must find the parameter closed, and any other call must find it open: begin,
           automate, end passes, a lone automate fails. */
        EXPECT_EQ (open.count (call.index), isFirst ? 0u : 1u) << name;

        if (isFirst)
            open.insert (call.index);

        if (isLast)
        {
            open.erase (call.index);
            finished.insert (call.index);
        }
    }

    std::set<std::string> changed;

    for (auto index : finished)
        changed.insert (plugin.parameterName (index));

    EXPECT_TRUE (open.empty());
    EXPECT_EQ (changed, names);
    plugin.clearHostCalls();
}
