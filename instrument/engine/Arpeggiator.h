#pragma once

#include "instrument/common/InlineList.h"
#include "instrument/dsp/AudioObject.h"
#include "instrument/engine/ArpPattern.h"

#include <atomic>
#include <bitset>
#include <cstdint>
#include <vector>

namespace fennik
{

/** Takes the notes that are held, and plays them one by one, or as chords, in the rhythm of a pattern.

    Its own notes go to another object. The caller lets time pass: he asks how far the next event is, advances no further than
    that, and has it played. Time is counted in quarter notes from the first key on, so that every step falls on its sample
    however long the arpeggio lasts and however the host cuts its blocks.
*/
class Arpeggiator
{
public:
    enum class Direction { up, down, cascade, upAndDown, upAndDownWithEndsTwice, random, chord, chordInAllOctaves };
    enum class SortOrder { asPlayed, ascending, descending };
    enum class NoteRange { off, fix, clip, foldOctave, foldRange };

    struct Settings
    {
        bool isActive = false;
        bool isLatched = false;        ///< the notes go on until a key goes down when no other is
        bool isFrozen = false;         ///< the notes go on, and keys that don't belong to their chord transpose them

        Direction direction = Direction::up;
        SortOrder sortOrder = SortOrder::asPlayed;
        int octaveRange = 0;           ///< octaves above that of the keys
        int maxNotes = maxHeldNotes;   ///< the latest ones count; at least 1

        double clock = 1.0;            ///< how long a sixteenth note of the pattern takes, in sixteenth notes
        double length = 1.0;           ///< of the notes, in parts of their length in the pattern
        double swing = 0.0;            ///< by how much of its distance every second sixteenth is late
        int numSteps = 0;              ///< of the pattern; 0 for all

        double randomPosition = 0.0, randomLength = 0.0, randomVelocity = 0.0;

        bool hasFixedVelocity = false;
        int fixedVelocity = 96;

        NoteRange noteRange = NoteRange::off;
        int lowestNote = 0, highestNote = 127;
    };

    static constexpr int maxHeldNotes = 16;

    explicit Arpeggiator (AudioObject& output);

    /** Both keep the place in the pattern. */
    void prepare (double sampleRate) noexcept;
    void setTempo (double beatsPerMinute) noexcept;

    /** Switched off, it ends its notes at once and forgets the keys. */
    void setSettings (const Settings&);
    const Settings& getSettings() const noexcept    { return settings; }

    /** The pedal holds notes as long as it is down. */
    void setSustain (bool isPedalDown);

    /** Plays another pattern from the next step on. It stays the caller's. */
    void setPattern (const ArpPattern&) noexcept;

    /** Any thread: the step of the pattern that was played last; -1 when no note is held. */
    int getCurrentStep() const noexcept             { return shownStep.load (std::memory_order_relaxed); }

    //==============================================================================
    /** Whether it has taken the key for itself. */
    bool noteOn (int channel, int note, float pitchOffset, int velocity);
    bool noteOff (int note);

    /** Lets go of the keys of a channel, or of all when it is negative. What sounds ends in its time. */
    void releaseKeys (int channel);

    /** Lets go of all keys and ends every note. */
    void stop();

    //==============================================================================
    /** In samples from now; infinite when nothing is to come. */
    double getTimeOfNextEvent() const noexcept;
    void playNextEvent();
    void advance (std::size_t numSamples) noexcept;

private:
    struct HeldNote
    {
        int channel, note, velocity;
        float pitchOffset;
    };

    struct SoundingNote
    {
        int channel, note;
        double end;
    };

    /** The way through the held notes in the order of playing, octave by octave. */
    struct Run
    {
        int place, octave;
        bool isRising;
    };

    /** A place in the order of playing, and how many octaves above the key */
    struct Choice
    {
        int place, octave;
    };

    using Order = InlineList<std::size_t, maxHeldNotes>;
    Order getOrder() const noexcept;
    void hold (const HeldNote&);
    void letGo (std::size_t index);
    void dropReleasedNotes();

    double getNow() const noexcept                  { return anchor + (double) samplesSinceAnchor / samplesPerBeat; }
    void updateTempo() noexcept;
    double getNextOnset() const noexcept;
    double swing (double beat) const noexcept;
    bool isNextEventAnEnd() const noexcept;

    void begin (double firstStepTime) noexcept;
    double getPosition (std::size_t index) const noexcept { return pattern->steps[index].position * settings.clock; }
    std::size_t getNumSteps() const noexcept;
    double getRoundLength (std::size_t lastStep) const noexcept;
    void moveToNextStep() noexcept;
    void followNewClock() noexcept;

    Direction getDirection (const ArpPattern::Step&) const noexcept;
    void moveOn (int numNotes) noexcept;
    Choice chooseNote (Direction, int numNotes) noexcept;
    Choice chooseChordNote (int numNotes, bool inAllOctaves) noexcept;
    Choice chooseRandomNote (int numNotes) noexcept;
    Choice chooseCascadeNote (int numNotes) noexcept;
    void playStep();
    void joinFirstChord();
    int fitIntoRange (int note) const noexcept;
    void strike (const ArpPattern::Step&, const HeldNote&, int octave, double onset);
    void end (std::vector<SoundingNote>::iterator);

    AudioObject& output;
    Settings settings;
    bool isSustained = false;
    const ArpPattern* pattern;

    std::vector<HeldNote> held;
    std::bitset<128> keysDown;
    std::vector<int> transposingKeys;
    int transposition = 0;
    bool isChordOpen = false; ///< keys still join it, also while it is frozen

    std::vector<SoundingNote> sounding; ///< what ends first comes first; no note is there twice

    double sampleRate = 44100.0, tempo = 120.0, samplesPerBeat = 22050.0;
    double anchor = 0.0; ///< the beat at which the tempo last changed
    std::int64_t samplesSinceAnchor = 0;

    std::size_t step = 0; ///< the next one, or a chord that is being played
    double stepTime = 0.0;
    int numStepsPlayed = 0, numChordNotesPlayed = 0, cascadePosition = 0;
    std::size_t lastStep = 0;
    std::atomic<int> shownStep { -1 };
    double lastStepTime = 0.0;
    float delay = 0.0f; ///< of the next note, as a part of what randomPosition allows
    Run run {};
};

} // namespace fennik
