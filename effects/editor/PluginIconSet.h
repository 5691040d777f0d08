#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** The artwork that the effects share. Only a path's proportions count: who draws it scales it to its place. */
struct PluginIconSet
{
    PluginIconSet();

    juce::Path emblem, gear, wrench, menu, undo, redo, previous, next;
    juce::Path waveSmooth, waveNotched, waveStepped;
    juce::Path download, ramp, waveSlantedA, waveSlantedB;
    juce::Path leftRightArrow, leftArrow, rightArrow;
    juce::Path power, tick, cross, update;
    juce::Path halfNote, quarterNote, eighthNote, sixteenthNote;

    using Drawing = std::unique_ptr<const juce::Drawable>;

    Drawing lightLogo, lightKnob, lightSliderThumb;
    Drawing darkLogo, darkKnob, darkSliderThumb;
    Drawing sidechainDiagram, limiterCurve;
    Drawing leftWaves, bothWaves, rightWaves;
    Drawing metronome, switchOn, switchOff, feedbackDiagram;
};

} // namespace corvane
