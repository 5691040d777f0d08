#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

namespace manuals
{

/** The plug-in's window at double resolution, with sound in its meters and displays. Needs no display. */
juce::Image takePicture (juce::AudioProcessor&);

} // namespace manuals
