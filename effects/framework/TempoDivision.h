#pragma once

#include "ParameterText.h"

#include <array>

namespace corvane
{

/** A musical length: so many bars plus so many whole notes. */
struct TempoDivision
{
    const char* name = "";
    float bars = 0.0f, wholeNotes = 0.0f;

    /** A bar counts as many beats as the upper number of the time signature, a whole note as many as the lower one.
        Beats are the host's quarter notes, so in 6/8 every length lasts twice as long as it is written.
    */
    double getBeats (int timeSigNumerator, int timeSigDenominator) const noexcept
    {
        return timeSigNumerator * (double) bars + timeSigDenominator * (double) wholeNotes;
    }

    bool isOff() const noexcept { return bars == 0.0f && wholeNotes == 0.0f; }
};

/** The lengths that division parameters choose from; their value is the index. */
inline constexpr std::array<TempoDivision, 36> tempoDivisions {{
    { "32 bars", 32.0f },
    { "28 bars", 28.0f },
    { "24 bars", 24.0f },
    { "20 bars", 20.0f },
    { "16 bars", 16.0f },
    { "12 bars", 12.0f },
    { "10 bars", 10.0f },
    { "8 bars",   8.0f },
    { "6 bars",   6.0f },
    { "5 bars",   5.0f },
    { "4 bars",   4.0f },
    { "3 bars",   3.0f },
    { "2 bars",   2.0f },
    { "1 bar",    1.0f },
    { "1/1d",     0.0f, 3.0f / 2.0f },
    { "1/1",      0.0f, 1.0f },
    { "1/1t",     0.0f, 2.0f / 3.0f },
    { "1/2d",     0.0f, 3.0f / 4.0f },
    { "1/2",      0.0f, 1.0f / 2.0f },
    { "1/2t",     0.0f, 1.0f / 3.0f },
    { "1/4d",     0.0f, 3.0f / 8.0f },
    { "1/4",      0.0f, 1.0f / 4.0f },
    { "1/4t",     0.0f, 1.0f / 6.0f },
    { "1/8d",     0.0f, 3.0f / 16.0f },
    { "1/8",      0.0f, 1.0f / 8.0f },
    { "1/8t",     0.0f, 1.0f / 12.0f },
    { "1/16d",    0.0f, 3.0f / 32.0f },
    { "1/16",     0.0f, 1.0f / 16.0f },
    { "1/16t",    0.0f, 1.0f / 24.0f },
    { "1/32d",    0.0f, 3.0f / 64.0f },
    { "1/32",     0.0f, 1.0f / 32.0f },
    { "1/32t",    0.0f, 1.0f / 48.0f },
    { "1/64d",    0.0f, 3.0f / 128.0f },
    { "1/64",     0.0f, 1.0f / 64.0f },
    { "1/64t",    0.0f, 1.0f / 96.0f },
    { "Off" }
}};

/** The row at the nearest index; an "off" division without a name outside the table. */
TempoDivision getTempoDivision (float index) noexcept;

/** The text pair of a division parameter. */
ValueToText getNoteToTextFunction();
TextToValue getTextToNoteFunction();

} // namespace corvane
