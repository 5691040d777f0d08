#pragma once

#include "MultiSampleSet.h"

namespace fennik
{

/** An XML text of programs, whose samples lie side by side over the keys. */
class WaldorfMultiSampleFormat : public MultiSampleFormat
{
public:
    juce::StringArray getFileExtensions() const override    { return { ".xml" }; }
    std::optional<MultiSampleSet> read (juce::InputStream&) const override;
};

} // namespace fennik
