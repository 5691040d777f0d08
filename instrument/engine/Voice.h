#pragma once

#include <cstddef>

namespace fennik
{

class Sound;
class Voice;

/** What a voice learns about the note that it starts. */
struct NoteStart
{
    int channel = 0;
    int note = 60;
    float pitchOffset = 0.0f; ///< semitones
    float velocity = 0.0f;    ///< 0 to 1

    /** The note joins one that was still held, or falls back on one after another was released. */
    bool legato = false;

    /** 0 for the first voice of a note; the others of a unison count on from there. */
    int unisonIndex = 0;

    /** Where a glide begins, as a note number. */
    float glideStart = 60.0f;

    /** The voice whose modulation may go on in this one: that of the note before, for the others of a unison their first, and
        for a monophonic note the voice itself, which then goes on sounding. */
    Voice* previousVoice = nullptr;
};

/** Plays one note of one sound at a time.

    The synthesizer owns all voices and lends them to its sounds. A voice is free until startNote(), and again after end().
    In between it knows who holds the note: the key, the sustain pedal or the sostenuto pedal. When none does any longer, the
    derived class is told by released(), fades, and sets `finished` as soon as it is silent.

    Everything here is called on the audio thread between two renderings. Only the rendering itself, which Sound::renderVoices
    describes, may happen on another thread.
*/
class Voice
{
public:
    virtual ~Voice() = default;

    virtual void prepare (float sampleRate) = 0;

    /** Makes what else the first note would have to make on the audio thread. Any thread that has the voice to itself. */
    virtual void makeReady() {}

    /** Takes over all settings of a sound, so that the next note there finds little to do. For a voice that is ready and free. */
    virtual void rehearse (const Sound&) {}

    /** The tuning: the frequency of note 69. */
    virtual void setTuning (float noteAInHz) {}

    /** Also restarts a voice that plays: a monophonic sound does this. */
    void startNote (Sound&, const NoteStart&);

    void stopNote (float releaseVelocity);
    void setSustain (bool isPedalDown);

    /** Holds only a note whose key is down at that moment. */
    void setSostenuto (bool isPedalDown);

    /** Fades within a few milliseconds, whoever holds the note: the synthesizer needs the room. */
    void steal();

    /** Cuts the note, if there is one, and makes the voice free. */
    void end();

    /** Takes effect when the note starts and while it sounds; 0 to 1. */
    virtual void setPolyPressure (float) {}

    /** How loud the voice is, for the choice of what to give up. A note that still rises has more than 1. */
    virtual float getLevel() const = 0;

    /** The note that sounds at this moment, on its way during a glide. */
    virtual float getPitch() const                { return (float) current.note + current.pitchOffset; }

    Sound* getSound() const noexcept              { return sound; }
    const NoteStart& getNote() const noexcept     { return current; }
    float getReleaseVelocity() const noexcept     { return releaseVelocity; }

    /** The key may still be down when the voice was stolen. */
    bool isKeyDown() const noexcept               { return keyDown; }

    /** Neither a key nor a pedal holds the note any longer. */
    bool isReleased() const noexcept              { return releasing; }
    bool isStolen() const noexcept                { return stolen; }
    bool isFinished() const noexcept              { return finished; }

    /** Where it finished, in samples from the start of the stretch that was rendered last. */
    std::size_t getEndPosition() const noexcept   { return endPosition; }

protected:
    /** The new note is in getNote(), its sound in getSound(). */
    virtual void started() = 0;
    virtual void released() = 0;
    virtual void fadeOut() = 0;
    virtual void ended() {}

    bool finished = false;
    std::size_t endPosition = 0;

private:
    void releaseIfUnheld();

    Sound* sound = nullptr;
    NoteStart current;
    float releaseVelocity = 0.0f;
    bool keyDown = false, sustained = false, heldBySostenuto = false, releasing = false, stolen = false;
};

} // namespace fennik
