#pragma once

#include "QuillonProcessor.h"
#include "effects/editor/PluginLookAndFeel.h"

namespace corvane
{

/** What the taps' bars can show: one parameter, or the range between two. */
struct TapViewMode
{
    using Parameter = MultiTapAudioProcessor::TapParameter;

    const char* name;
    Parameter first;
    std::optional<Parameter> second, enable; ///< the bar is faint while `enable` is off
    bool growsFromCentre;
};

/** In the order in which TapView::mode counts them. */
inline const std::array<TapViewMode, TapView::numModes> tapViewModes {{
    { "Cutoff",    MultiTapAudioProcessor::lowCut,    MultiTapAudioProcessor::highCut, MultiTapAudioProcessor::filterEnable, false },
    { "Resonance", MultiTapAudioProcessor::resonance, {}, MultiTapAudioProcessor::filterEnable,    false },
    { "Transpose", MultiTapAudioProcessor::transpose, {}, MultiTapAudioProcessor::transposeEnable, true },
    { "Pan",       MultiTapAudioProcessor::pan,       {}, {}, true },
    { "Level",     MultiTapAudioProcessor::level,     {}, {}, false },
}};

/** Each mode has a colour of its own around the wheel, away from the accent. */
inline juce::Colour getTapViewColour (const juce::Component& component, int mode)
{
    return component.findColour (PluginLookAndFeel::accentColourId).withRotatedHue ((float) (mode + 1) / (TapView::numModes + 1.0f));
}

} // namespace corvane
