/*
 * Turns note events into voices for one layer and gathers what these voices render. A note-on
 * enters the list of held notes, then restarts voices that play already, if the sound is
 * monophonic, or borrows new ones from the synthesizer. The newest held note stands last in the
 * list, and a monophonic note-off relies on that to fall back to the one before. Rendered groups
 * are summed by addToMix(), and finishBlock() passes the sum on and empties it.
 */
#include "instrument/engine/Sound.h"

#include "instrument/engine/Synthesizer.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

Sound::Sound (Synthesizer& s) : synthesizer (s)
{
    // The synthesizer needs its voices before a sound is made: with room for all of them,
    // push_back() in startNewVoice() has nothing to allocate while audio runs.
    voices.reserve ((std::size_t) s.getNumVoices());
    setNumOutputChannels (numChannels);
}

void Sound::prepare (std::size_t newBlockSize, float newSampleRate)
{
    AudioObject::prepare (newBlockSize, newSampleRate);
    mix.setSize (numChannels, (int) newBlockSize);
    mix.clear();
}

//==============================================================================
void Sound::setWindow (const Window& newWindow)
{
    window = newWindow;

    for (auto* voice : voices)
    {
        const auto& note = voice->getNote();

        if (voice->isKeyDown() && ! window.contains (note.note, (int) std::lround (note.velocity * 127.0f)))
        {
            voice->stopNote (0.5f);
            // Otherwise a monophonic sound could fall back to this key in noteOff().
            letGo ([&note] (const HeldNote& held) { return held.note == note.note; });
        }
    }
}

bool Sound::acceptsNote (int key, int velocity)
{
    return audible && window.contains (key, velocity);
}

//==============================================================================
void Sound::noteOn (std::int64_t, int channel, int note, int retrigger, int, float pitchOffset, float velocity)
{
    hold ({ channel, note, pitchOffset, velocity });

    NoteStart start;
    start.channel = channel;
    start.note = note;
    start.pitchOffset = pitchOffset;
    start.velocity = velocity;
    start.legato = retrigger == 1;

    if (leaderVoice != nullptr)
    {
        // Where the pitch is now, not where it was heading: a note that interrupts a glide starts
        // from there.
        lastPitch = leaderVoice->getPitch();

        if (retrigger == -1)
            start.legato = leaderVoice->isKeyDown();
    }

    start.glideStart = lastPitch.value_or ((float) note + pitchOffset);

    const auto plays = isMonophonic() ? goOnWith (start) : UnisonSet();

    // Place 0 is open in a polyphonic sound, and when there is no leader or it was stolen.
    if (! plays[0])
        leaderVoice = &startNewVoice (start);

    // With 32 in unison and a polyphony of 16, 16 voices start; more would steal from their own
    // note.
    const auto count = std::min (unisonCount, synthesizer.getPolyphony());

    for (start.unisonIndex = 1; start.unisonIndex < count; ++start.unisonIndex)
        if (! plays[(std::size_t) start.unisonIndex])
            startNewVoice (start);
}

/** Lets the voices of the note before play the new one, as many as it needs, and releases the others. A stolen voice can't go on:
    another one will take its place. */
Sound::UnisonSet Sound::goOnWith (NoteStart start)
{
    UnisonSet plays;

    for (auto* voice : voices)
    {
        // The leader counts as place 0 whatever its own index, as removeVoice() may have promoted
        // it from another place.
        const auto index = voice == leaderVoice ? 0 : voice->getNote().unisonIndex;
        const auto hasPlace = voice == leaderVoice || (voice->isKeyDown() && index > 0 && index < unisonCount && ! plays[(std::size_t) index]);

        if (voice->isStolen() || ! hasPlace)
        {
            voice->stopNote (0.5f);
            continue;
        }

        plays.set ((std::size_t) index);
        start.unisonIndex = index;
        start.previousVoice = voice;
        voice->startNote (*this, start);
    }

    return plays;
}

Voice& Sound::startNewVoice (NoteStart start)
{
    auto& voice = synthesizer.allocateVoice (*this);
    // Read after the allocation, which may end a voice and so change the leader in removeVoice().
    start.previousVoice = leaderVoice;
    voices.push_back (&voice);
    voice.setSustain (isSustainPedalDown());
    voice.startNote (*this, start);
    return voice;
}

void Sound::noteOff (std::int64_t source, int channel, int note, int, float releaseVelocity)
{
    // Has to be known before letGo() takes the key out of the list.
    const auto wasNewest = numHeldNotes > 0 && heldNotes[(std::size_t) numHeldNotes - 1].note == note;
    letGo ([note] (const HeldNote& held) { return held.note == note; });

    if (isMonophonic() && wasNewest && numHeldNotes > 0)
    {
        // With 60 and then 64 held, letting go of 64 plays 60 again, legato. It leaves the list
        // here because noteOn() enters it anew.
        const auto previous = heldNotes[(std::size_t) --numHeldNotes];
        noteOn (source, previous.channel, previous.note, 1, -1, previous.pitchOffset, previous.velocity);
        return;
    }

    for (auto* voice : voices)
        if (voice->getNote().note == note)
            voice->stopNote (releaseVelocity);
}

void Sound::polyPressure (std::int64_t, int channel, int note, int value)
{
    for (auto* voice : voices)
        if (voice->getNote().note == note && (channel <= 0 || voice->getNote().channel == channel))
            voice->setPolyPressure ((float) value / 127.0f);
}

void Sound::resetControllers()
{
    // Expression rests at full, unlike the wheel and the pedals below.
    controllerChange (0, 0, 11, 127);

    for (const int controller : { 1, 64, 65, 66, 67 })
        controllerChange (0, 0, controller, 0);

    pitchBend (0, 0, 8192);
    channelPressure (0, 0, 0);

    for (int key = 0; key < 128; ++key)
        polyPressure (0, 0, key, 0);
}

void Sound::releaseAllNotes (int channel)
{
    const auto isMeant = [channel] (int other) { return channel == everyChannel || channel == other; };
    letGo ([&isMeant] (const HeldNote& held) { return isMeant (held.channel); });

    for (auto* voice : voices)
        if (isMeant (voice->getNote().channel))
            voice->stopNote (0.5f);
}

//==============================================================================
/** A full list loses its oldest note. */
void Sound::hold (const HeldNote& note)
{
    if (numHeldNotes == (int) heldNotes.size())
    {
        std::move (heldNotes.begin() + 1, heldNotes.end(), heldNotes.begin());
        --numHeldNotes;
    }

    heldNotes[(std::size_t) numHeldNotes++] = note;
}

template <typename Condition>
void Sound::letGo (Condition&& isMeant)
{
    // remove_if() keeps the order of the rest, so the newest note stays last.
    const auto end = std::remove_if (heldNotes.begin(), heldNotes.begin() + numHeldNotes, isMeant);
    numHeldNotes = (int) (end - heldNotes.begin());
}

void Sound::removeVoice (Voice& voice)
{
    // Noted while the leader is still there, so that the next note can glide even when no voice is
    // left.
    if (leaderVoice != nullptr)
        lastPitch = leaderVoice->getPitch();

    voices.erase (std::remove (voices.begin(), voices.end(), &voice), voices.end());

    if (leaderVoice == &voice)
        leaderVoice = voices.empty() ? nullptr : voices.back();
}

//==============================================================================
void Sound::updateGate() { audible = isSolo() || (! isMuted() && ! synthesizer.isAnySoundSolo()); }

void Sound::addToMix (const float* const* channels, std::size_t position, std::size_t numSamples)
{
    isMixEmpty = false;

    for (int channel = 0; channel < numChannels; ++channel)
        mix.addFrom (channel, (int) position, channels[channel], (int) numSamples);
}

bool Sound::finishBlock (float* const* out, std::size_t numSamples)
{
    if (isSilent())
        return false;

    processMix (out, numSamples);
    mix.clear (0, (int) numSamples);
    // Comes after processMix(), where getMix() sets it to false.
    isMixEmpty = true;
    return true;
}

void Sound::processMix (float* const* out, std::size_t numSamples)
{
    // Channels 0 and 2 go left, 1 and 3 right: without effects the sends are added as they are.
    for (int channel = 0; channel < numChannels; ++channel)
        juce::FloatVectorOperations::add (out[channel % 2], getMix()[channel], (int) numSamples);
}

} // namespace fennik
