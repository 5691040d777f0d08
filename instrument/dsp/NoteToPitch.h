#pragma once

#include "AudioObject.h"

namespace fennik
{

/** Turns a note, scaled to a range, into the part of a cycle that it advances in a sample, and back. Processes no sound.

    A value x stands for the note range * x - offset in semitones, where note 69 has the tuning's frequency.
*/
class NoteToPitch final : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        pitch, ///< only converted
        range, ///< semitones
        offset,
        tuning, ///< Hz, 400 to 500
        numParameters
    };

    explicit NoteToPitch (float rangeInSemitones = 0.0f, float offsetInSemitones = 0.0f);

    float convertFrom0to1 (std::size_t index, float normalised) const override;
    float convertTo0to1 (std::size_t index, float value) const override;
};

} // namespace fennik
