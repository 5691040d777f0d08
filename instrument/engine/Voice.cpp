/*
 * Tracks who holds a note: changes of key and pedals go through releaseIfUnheld(), whose
 * `releasing` flag lets released() through just once per start, and steal() sets the same flag so
 * that released() can't follow the fade.
 */
#include "instrument/engine/Voice.h"

#include "instrument/engine/Sound.h"

namespace fennik
{

void Voice::startNote (Sound& newSound, const NoteStart& note)
{
    sound = &newSound;
    current = note;
    releaseVelocity = 0.5f;
    keyDown = true;
    heldBySostenuto = releasing = stolen = finished = false;
    endPosition = 0;
    started();
}

void Voice::stopNote (float velocity)
{
    if (! keyDown)
        return;

    keyDown = false;
    releaseVelocity = velocity;
    releaseIfUnheld();
}

void Voice::setSustain (bool isPedalDown)
{
    sustained = isPedalDown;
    releaseIfUnheld();
}

void Voice::setSostenuto (bool isPedalDown)
{
    // A repeated pedal-down keeps a note that it already holds, but doesn't catch one that only
    // the sustain pedal holds.
    heldBySostenuto = isPedalDown && (keyDown || heldBySostenuto);
    releaseIfUnheld();
}

void Voice::releaseIfUnheld()
{
    if (sound == nullptr || releasing || keyDown || sustained || heldBySostenuto)
        return;

    releasing = true;
    released();
}

void Voice::steal()
{
    if (sound == nullptr || stolen)
        return;

    releasing = stolen = true;
    fadeOut();
}

void Voice::end()
{
    if (sound == nullptr)
        return;

    sound->removeVoice (*this);
    sound = nullptr;
    keyDown = false;
    ended();
}

} // namespace fennik
