#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** Fills the outline of a digit, as large as fits the area, in the graphics context's font and colour. */
void drawNumberGlyph (juce::Graphics&, int digit, juce::Rectangle<float> area);

} // namespace corvane
