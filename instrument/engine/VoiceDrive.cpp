/*
 * Shapes the signal in place with one of five drive objects, held in a variant and reached through
 * their common base AudioObject. setType() builds and prepares a new object, so the overdrive has
 * to be set again after it.
 */
#include "instrument/engine/VoiceDrive.h"

namespace fennik
{

static constexpr std::size_t stepSize = 16;

VoiceDrive::VoiceDrive (float rate) : sampleRate (rate) { setType (Type::light); }

AudioObject& VoiceDrive::getDrive()
{
    return std::visit ([] (AudioObject& object) -> AudioObject& { return object; }, drive);
}

void VoiceDrive::setType (Type newType)
{
    type = newType;

    switch (type)
    {
        case Type::light:  drive.emplace<Drive3rdOrder>(); break;
        case Type::medium: drive.emplace<Drive2ndOrder>(); break;
        case Type::hard:   drive.emplace<Drive2ndOrder>().setParameter (Drive2ndOrder::asymmetry, 0.125f); break;
        case Type::clip:   drive.emplace<DriveClip>(); break;
        case Type::tube:   drive.emplace<DriveTube>(); break;
        case Type::fuzz:   drive.emplace<DriveFuzz>(); break;
        case Type::count:  break;
    }

    // The drive just put in place has not been prepared yet, so this has to come after the switch.
    getDrive().prepare (stepSize, sampleRate);
}

void VoiceDrive::setOverdrive (float normalised)
{
    constexpr std::size_t overdrive = 0;
    // One index reaches the overdrive of whichever drive is held, so no switch on the type is
    // needed here.
    static_assert ((int) Drive3rdOrder::k == overdrive && (int) Drive2ndOrder::k == overdrive && (int) DriveClip::gain == overdrive
                   && (int) DriveTube::gain == overdrive && (int) DriveFuzz::k == overdrive);

    getDrive().setParameterFrom0to1 (overdrive, normalised);
}

void VoiceDrive::start() { getDrive().noteOn (0, 0, 0, -1, -1, 0.0f, 0.0f); }
void VoiceDrive::process (float* samples) { getDrive().processChannel16 (samples, samples); }

} // namespace fennik
