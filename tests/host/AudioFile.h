#pragma once

#include "Signals.h"

#include <string>

namespace host
{

struct Audio
{
    Channels channels;
    double sampleRate = 48000.0;
};

/** WAV with 16, 24 or 32 bit whole numbers or 32 bit floats. */
Audio readAudio (const std::string& path);

/** 32 bit floats: a WAV file, or the bare interleaved samples when the name ends in ".raw". */
void writeAudio (const std::string& path, const Audio&);

} // namespace host
