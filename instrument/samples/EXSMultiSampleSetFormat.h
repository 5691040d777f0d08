#pragma once

#include "MultiSampleSet.h"

namespace fennik
{

/** Instruments made of chunks: groups, zones and samples, in either byte order. Samples are files of their own or lie inside. */
class EXSMultiSampleSetFormat : public MultiSampleFormat
{
public:
    juce::StringArray getFileExtensions() const override    { return { ".exs" }; }
    std::optional<MultiSampleSet> read (juce::InputStream&) const override;
};

} // namespace fennik
