#pragma once

#include "QuillonProcessor.h"
#include "effects/editor/PluginLookAndFeel.h"

namespace corvane
{

/** What the taps' bars can show: one parameter, or the range between two. */
struct TapViewMode
{
    using Source = MultiTapAudioProcessor;
    using Parameter = Source::TapParameter;

    const char* name;
    Parameter first;
    std::optional<Parameter> second, enable; ///< the bar is faint while `enable` is off
    bool growsFromCentre;
};

/** In the order in which TapView::mode counts them. */
inline const std::array<TapViewMode, TapView::numModes> tapViewModes {{
    { "Cutoff",    TapViewMode::Source::lowCut,    TapViewMode::Source::highCut, TapViewMode::Source::filterEnable, false },
    { "Resonance", TapViewMode::Source::resonance, {}, TapViewMode::Source::filterEnable,    false },
    { "Transpose", TapViewMode::Source::transpose, {}, TapViewMode::Source::transposeEnable, true },
    { "Pan",       TapViewMode::Source::pan,       {}, {}, true },
    { "Level",     TapViewMode::Source::level,     {}, {}, false },
}};

/** Each mode has a colour of its own around the wheel, away from the accent. */
inline juce::Colour getTapViewColour (const juce::Component& component, int mode)
{
    // Some hues would be hard to tell from the background without a part of what always can.
    constexpr auto textPart = 0.3f;

    const auto turn = (float) (mode + 1) / (float) (TapView::numModes + 1);
    return component.findColour (PluginLookAndFeel::accentColourId)
        .withRotatedHue (turn)
        .interpolatedWith (component.findColour (PluginLookAndFeel::textColourId), textPart);
}

} // namespace corvane
