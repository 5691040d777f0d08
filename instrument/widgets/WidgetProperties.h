#pragma once

#include <juce_core/juce_core.h>

namespace fennik
{

/** Options that widgets and look-and-feels read from a component's properties. The editor's definition calls them the same. */
namespace WidgetProperties
{
inline const juce::Identifier center { "center" };                     ///< where a slider's bar starts and its spring rests
inline const juce::Identifier numSteps { "numSteps" };                 ///< in place of the parameter's own number of steps
inline const juce::Identifier spring { "spring" };                     ///< lets the slider return to its centre on release
inline const juce::Identifier variableDragMode { "variableDragMode" }; ///< lets the user's preference say how knobs turn
inline const juce::Identifier showValueText { "showValueText" };
inline const juce::Identifier showPopup { "showPopup" }; ///< false keeps a slider from showing its value beside it during a drag
inline const juce::Identifier thumbRadius { "thumbRadius" };
inline const juce::Identifier inset { "inset" };
inline const juce::Identifier leak { "leak" }; ///< how far a meter falls in 20 ms
inline const juce::Identifier font { "font" }; ///< as text that juce::Font::fromString reads
inline const juce::Identifier outlineWidth { "outlineWidth" };
inline const juce::Identifier buttonOnOutlineColour { "buttonOnOutlineColour" };
inline const juce::Identifier buttonOffOutlineColour { "buttonOffOutlineColour" };
inline const juce::Identifier roundRadius { "roundRadius" };
inline const juce::Identifier accentColour { "accentColour" };
inline const juce::Identifier showSuffix { "showSuffix" }; ///< lets a list of files show names with their extension
} // namespace WidgetProperties

} // namespace fennik
