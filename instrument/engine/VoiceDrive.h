#pragma once

#include "instrument/common/StoredNumbers.h"
#include "instrument/dsp/Drive2ndOrder.h"
#include "instrument/dsp/Drive3rdOrder.h"
#include "instrument/dsp/DriveClip.h"
#include "instrument/dsp/DriveFuzz.h"
#include "instrument/dsp/DriveTube.h"

#include <variant>

namespace fennik
{

/** The drive of a voice, of the chosen type. It works in steps of 16 samples. */
class VoiceDrive
{
public:
    using Type = DriveType;

    explicit VoiceDrive (float sampleRate);

    /** Puts a new drive in the place of another one. Its overdrive is still to be set. */
    void setType (Type);
    Type getType() const noexcept    { return type; }

    void setOverdrive (float normalised);
    void start();
    void process (float* samples);

private:
    AudioObject& getDrive();

    Type type = Type::light;
    std::variant<Drive3rdOrder, Drive2ndOrder, DriveClip, DriveTube, DriveFuzz> drive;
    const float sampleRate;
};

} // namespace fennik
