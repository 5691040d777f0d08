#pragma once

#include <juce_core/juce_core.h>

/** The names under which programs keep their data, in host chunks and in preset files alike. */
namespace corvane::ids
{

#define DECLARE_ID(name) inline const juce::Identifier name { #name };
DECLARE_ID (PROGRAMS)
DECLARE_ID (PROGRAM)
DECLARE_ID (PARAM)
DECLARE_ID (pluginID)
DECLARE_ID (programVersion)
DECLARE_ID (name)
DECLARE_ID (id)
DECLARE_ID (value)
DECLARE_ID (altValue)
DECLARE_ID (uiWidth)
DECLARE_ID (uiHeight)
DECLARE_ID (state)
DECLARE_ID (currentProgram)
DECLARE_ID (altCurrentProgram)
DECLARE_ID (programDirty)
DECLARE_ID (altProgramDirty)
DECLARE_ID (userProgram)
DECLARE_ID (path)
DECLARE_ID (programID)
DECLARE_ID (altProgramID)
DECLARE_ID (viewLeft)
DECLARE_ID (viewRight)
DECLARE_ID (viewMode)
DECLARE_ID (selectedTap)
#undef DECLARE_ID

} // namespace corvane::ids
