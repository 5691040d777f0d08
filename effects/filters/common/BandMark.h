#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** The numbered disc that stands for a band, on its handle as on its button. Bands count from 0; the disc shows one more. */
void drawBandMark (juce::Graphics&, const juce::Component&, int band, juce::Colour, bool isOn, juce::Rectangle<float>);

} // namespace corvane
