#pragma once

#include <cstdint>

namespace fennik
{

/** The host's transport at the start of a block. The flags' bits are those of the plug-in interface. */
struct EngineTimeInfo
{
    enum Flags : int32_t
    {
        transportChanged = 0x0001,
        playing = 0x0002,
        looping = 0x0004,
        recording = 0x0008,
        everythingValid = 0x3f00
    };

    int64_t samplePosition = 0;
    double sampleRate = 44100.0;
    double nanoseconds = 0.0;
    double ppqPosition = 0.0; /**< Positions are in quarter notes. */
    double songTempo = 120.0;
    double tempo = 120.0; /**< At which the instrument plays: the song's, or its own. The synthesizer writes it. */
    double barStartPosition = 0.0;
    double loopStart = 0.0;
    double loopEnd = 0.0;
    int32_t timeSigNumerator = 4;
    int32_t timeSigDenominator = 4;
    int32_t smpteOffset = 0;
    int32_t smpteFrameRate = 0;
    int32_t samplesToNextClock = 0;
    int32_t flags = 0;
};

} // namespace fennik
