#pragma once

#include "ManualText.h"

#include <juce_audio_processors/juce_audio_processors.h>

namespace manuals
{

using Parameters = std::vector<const juce::AudioProcessorParameter*>;

/** "0 to +50 dB", or all of a few choices. The parameters are those that the entry describes. */
juce::String getRange (const ManualText::Entry&, const Parameters&);

/** The default, or each of them where the parameters' defaults differ. */
juce::String getDefaults (const ManualText::Entry&, const Parameters&);

} // namespace manuals
