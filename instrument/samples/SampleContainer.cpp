/*
 * Opens a scrambled sample file as a stream that unscrambles with the built-in key.
 */
#include "SampleContainer.h"

#include "SampleKey.h"

namespace fennik
{

std::unique_ptr<juce::FileInputStream> SampleContainer::open (const juce::File& file)
{
    return std::make_unique<ScrambledFileInputStream> (file, SampleKey::scramble_bin.data, (size_t) SampleKey::scramble_bin.size);
}

} // namespace fennik
