#pragma once

#include "LoadLimits.h"
#include "WordRegions.h"

namespace fennik
{

/** Opens a sample or set, plain or from a scrambled container. Null for what isn't a regular file or can't be read. */
std::unique_ptr<juce::InputStream> openSampleFile (const juce::File&);

/** Reads single samples. The audio of the same place in the same file is held once for the whole process. */
namespace SampleManager
{
Ostrake::Reference<Sample> loadSample (const juce::File&, const LoadLimits&, LoadError&);

/** The sample of a zone whose audio lies inside the set's own file. */
Ostrake::Reference<Sample> loadSampleFromSet (const juce::File& set, const Zone&, const WordRegions&, const LoadLimits&, LoadError&);

/** Such as "*.wav;*.aif". */
juce::String getPatternList();
} // namespace SampleManager

} // namespace fennik
