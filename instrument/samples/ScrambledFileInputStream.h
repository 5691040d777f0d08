#pragma once

#include <juce_core/juce_core.h>

namespace fennik
{

/** Reads a scrambled container: a plain file whose bytes were combined with those of a key, over and over. */
class ScrambledFileInputStream : public juce::FileInputStream
{
public:
    /** The key stays where it is. It has at least one byte. */
    ScrambledFileInputStream (const juce::File&, const void* key, size_t keySize);

    int read (void* destination, int numBytes) override;

private:
    const juce::uint8* const key;
    const size_t keySize;
};

} // namespace fennik
