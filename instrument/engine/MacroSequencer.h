#pragma once

#include "instrument/common/AutomationLanes.h"
#include "instrument/common/HandOver.h"
#include "instrument/common/InlineList.h"

#include <juce_core/juce_core.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdint>

namespace fennik
{

/** Records how the first two macros are moved, in beats, and moves them again.

    With the loop on, each round may add to those before. Without it, a take begins when the user takes hold of a macro, and ends
    the sequence where he lets go.

    The audio thread plays finished lanes, and notes down what it hears of the macros. The message thread works these notes into
    the lanes and hands them back. Until then, a macro stays where it was let go.
*/
class MacroSequencer
{
public:
    static constexpr std::size_t numMacros = 2;

    explicit MacroSequencer (const AutomationLanes&);

    //==============================================================================
    // Message thread

    /** The user takes hold of a macro, and lets go. */
    void beginGesture (std::size_t macro) noexcept         { gestures[macro] = (gestures[macro] | 1) + 2; }
    void endGesture (std::size_t macro) noexcept           { gestures[macro] = (gestures[macro] & ~1u) + 2; }

    /** Takes up what was recorded. True when there are other lanes now. */
    bool updateLanes();
    const AutomationLanes& getLanes() const noexcept       { return lanes; }

    //==============================================================================
    // Audio thread

    /** Before anything else that happens at this time, in samples on a clock that only goes forward. */
    void moveOn (std::int64_t time) noexcept;

    void setPlaying (bool shouldPlay) noexcept;
    void setLooping (bool shouldLoop) noexcept;

    /** Takes effect while it plays. */
    void setRecording (bool shouldRecord) noexcept;

    /** As long as the lanes were when they were stored, in beats. */
    void restoreLength (double beats) noexcept             { length = limitLength (beats); }

    /** Stretches the lanes, too. While it records, the length stays as it is. */
    void changeLength (double beats) noexcept;
    double getLength() const noexcept                      { return length; }

    void setTempo (double newBeatsPerSample) noexcept      { beatsPerSample = newBeatsPerSample; }
    void goTo (double beat) noexcept;
    double getPosition() const noexcept                    { return position; }

    /** Whether it plays anything. */
    bool isMoving() const noexcept                         { return isPlaying && finished.get() != nullptr && ! finished.get()->lanes.isEmpty(); }

    /** Forgets all that was recorded. */
    void clear() noexcept;

    /** A macro has another value. If the sequence has not given it this value itself, that is recorded. */
    void macroMoved (std::size_t macro, float value) noexcept;

    struct Move
    {
        std::size_t macro;
        float value;
    };

    /** Where the macros move now. */
    InlineList<Move, numMacros> play() noexcept;

private:
    enum class Action
    {
        begin,
        move,
        end,
        clear,
        stretch
    };

    /** What the audio thread notes down. */
    struct Note
    {
        Action action;
        std::size_t macro;
        float value;
        double beat, length;
        double factor; ///< the rounds since the macro's last note, or what all beats are multiplied by
    };

    /** Enough for the seconds in which the message thread may be busy */
    static constexpr int maxNotes = 2048;

    /** How many notes stand behind each lane. */
    using Counts = std::array<unsigned, numMacros>;

    struct Finished
    {
        AutomationLanes lanes;
        Counts counts;
    };

    void apply (const Note&);

    bool canRecord() const noexcept                        { return isPlaying && isRecording; }
    bool isHeld (std::size_t macro) const noexcept         { return (macros[macro].knownGestures & 1) != 0; }
    bool isAnyInTake() const noexcept                      { return macros[0].isInTake || macros[1].isInTake; }
    double getRoundsSinceNote (std::size_t macro) const noexcept { return isLooping ? macros[macro].beatsSinceNote / length : 0.0; }

    static double limitLength (double beats) noexcept      { return std::clamp (beats, 1.0, 9999.0); }
    double wrap (double beat) const noexcept;
    void followGestures() noexcept;
    void beginTake (std::size_t macro, bool isGesture) noexcept;
    void endTake (std::size_t macro, double beat, double rounds) noexcept;
    void endAllTakes() noexcept;
    void write (Action, std::size_t macro, double beat = 0.0, double factor = 0.0) noexcept;

    std::array<std::atomic<unsigned>, numMacros> gestures {}; ///< twice their ends, and 1 while one lasts
    juce::AbstractFifo noteFifo { maxNotes };
    std::array<Note, maxNotes> notes;
    HandOver<Finished> finished;

    /** Where a lane was last written */
    struct Take
    {
        double beat = 0.0;
        float value = 0.0f;
    };

    // The message thread's
    AutomationLanes lanes;
    Counts appliedNotes {};
    std::array<Take, numMacros> takes;

    struct Macro
    {
        float value = 0.0f, played = -1.0f;
        unsigned knownGestures = 0;
        bool isInTake = false;
        double lastBeat = 0.0, beatsSinceNote = 0.0;
    };

    // The audio thread's
    std::array<Macro, numMacros> macros;
    Counts writtenNotes {};
    bool isPlaying = false, isLooping = false, isRecording = false;
    double beatsPerSample = 0.0, position = 0.0, length = 1.0;
    std::int64_t now = 0;
};

} // namespace fennik
