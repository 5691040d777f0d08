/*
 * Gives each name one shared constant instead of a text repeated at its uses. JUCE pools the text
 * of an Identifier, so comparing two is comparing pointers. Changed letters, even just their case,
 * make a different name.
 */
#pragma once

#include <juce_core/juce_core.h>

namespace fennik
{

/** Names in the tree of the preset library. */
namespace PresetIdentifiers
{
inline const juce::Identifier presets { "PRESETS" };
inline const juce::Identifier preset { "PRESET" };
inline const juce::Identifier tags { "tags" };
inline const juce::Identifier id { "id" };
inline const juce::Identifier name { "name" };
inline const juce::Identifier icon { "icon" };
inline const juce::Identifier category { "category" };
inline const juce::Identifier manufacturer { "manufacturer" };
inline const juce::Identifier style { "style" };
inline const juce::Identifier character { "character" };
inline const juce::Identifier description { "description" };
inline const juce::Identifier path { "path" };
} // namespace PresetIdentifiers

} // namespace fennik
