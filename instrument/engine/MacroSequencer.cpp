#include "instrument/engine/MacroSequencer.h"

#include "instrument/model/ParameterIndices.h"

#include <cmath>

namespace fennik
{

namespace
{

constexpr double step = 1.0 / AutomationLanes::stepsPerBeat;

/** A host or controller that moves a macro doesn't say when it is done. */
constexpr double beatsOfRest = 1.0;

/** Makes room for what was played after the last point, up to this beat. */
void erase (AutomationLanes::Lane& lane, double last, double beat)
{
    if (last > beat)
    {
        lane.erase (lane.upper_bound (last), lane.end());
        last = -1.0;
    }

    lane.erase (lane.upper_bound (last), lane.upper_bound (beat));
}

void keepValue (AutomationLanes::Lane& lane, double beat, double length)
{
    if (! lane.empty() && beat > 0.0 && beat < length)
        lane.emplace (beat, AutomationLanes::getValueAt (lane, beat, length));
}

/** Without the ends */
bool hasPointBetween (const AutomationLanes::Lane& lane, double first, double last)
{
    const auto point = lane.upper_bound (first);
    return point != lane.end() && point->first < last;
}

/** Where nobody has moved a macro, it rests until it jumps to the next take, or back to the start of the round. */
constexpr double jump = step / 4096.0;

/** The end of the rest in which a beat lies; the lane's end when it belongs to a take. A take may be as flat, but then it ends a whole
    step before the next point. The limit leaves room for lanes that were stretched.
*/
AutomationLanes::Lane::iterator findEndOfRest (AutomationLanes::Lane& lane, double beat, double length)
{
    const auto end = lane.upper_bound (beat);

    if (end == lane.begin() || end == lane.end())
        return lane.end();

    const auto next = std::next (end);
    const auto distance = (next != lane.end() ? next->first : length) - end->first;
    const auto isRest = std::abs (distance) < step / 32.0 && std::prev (end)->second == end->second;
    return isRest ? end : lane.end();
}

} // namespace

MacroSequencer::MacroSequencer (const AutomationLanes& l) : lanes (l)
{
    finished.offer (std::make_unique<Finished> (Finished { lanes, appliedNotes }));
}

//==============================================================================
bool MacroSequencer::updateLanes()
{
    finished.collect();
    bool areTakesComplete = false;

    noteFifo.read (noteFifo.getNumReady()).forEach ([&] (int index)
    {
        const auto& note = notes[(std::size_t) index];
        apply (note);
        areTakesComplete = areTakesComplete || note.action == Action::end || note.action == Action::clear || note.action == Action::stretch;
    });

    if (areTakesComplete)
        finished.offer (std::make_unique<Finished> (Finished { lanes, appliedNotes }));

    return areTakesComplete;
}

void MacroSequencer::apply (const Note& note)
{
    ++appliedNotes[note.macro];
    auto& lane = lanes.getLane (SoundParameter::macro ((int) note.macro));

    if (note.action == Action::clear)
        return lane.clear();

    if (note.action == Action::stretch)
        return AutomationLanes::stretch (lane, note.factor);

    auto& take = takes[note.macro];
    auto beat = std::max (std::floor (note.beat / step + 0.25) * step, 0.0);

    if (beat >= note.length && note.beat < note.length)
        beat -= step; // What belongs to this round doesn't open the next one.

    if (note.action == Action::begin)
        take = { beat, note.value };

    const auto wasHeldAllAround = note.factor >= 1.0;

    if (wasHeldAllAround)
        lane = { { 0.0, take.value } };
    else if (lane.empty())
        lane = { { 0.0, take.value }, { std::max (note.length, beat + step) - jump, take.value } };

    // What lies beside the take keeps its shape, also where it has no points. Only a rest follows to where the macro was put.
    const auto endOfRest = findEndOfRest (lane, beat, note.length);
    const auto hasRested = endOfRest != lane.end();

    if ((note.action == Action::begin || wasHeldAllAround) && ! hasPointBetween (lane, beat - step, beat))
        keepValue (lane, beat - (hasRested ? jump : step), note.length);

    if (hasRested)
        endOfRest->second = note.value;
    else
        keepValue (lane, beat + step, note.length);

    erase (lane, take.beat, beat);

    // Since its last note it has rested, and be it up to the end of the round.
    const auto endSinceNote = beat == 0.0 && take.beat > 0.0 ? note.length : beat;

    if (endSinceNote - step > take.beat || endSinceNote < take.beat)
        lane[endSinceNote - step] = take.value;

    // Each round begins with a value of its own.
    if (beat > 0.0 && (lane.empty() || lane.begin()->first > 0.0))
        lane[0.0] = take.value;

    lane[beat] = note.value;
    take = { beat, note.value };
}

//==============================================================================
void MacroSequencer::setPlaying (bool shouldPlay) noexcept
{
    if (! shouldPlay)
        endAllTakes();

    isPlaying = shouldPlay;

    for (auto& macro : macros)
        macro.played = -1.0f;
}

void MacroSequencer::setLooping (bool shouldLoop) noexcept
{
    isLooping = shouldLoop;
    position = wrap (position);
}

void MacroSequencer::setRecording (bool shouldRecord) noexcept
{
    if (! shouldRecord)
        endAllTakes();

    isRecording = shouldRecord;
}

void MacroSequencer::changeLength (double beats) noexcept
{
    if (isRecording || (float) beats == (float) length)
        return;

    const auto newLength = limitLength (std::round (beats));

    for (std::size_t i = 0; i < numMacros; ++i)
        write (Action::stretch, i, 0.0, newLength / length);

    length = newLength;
}

/** A take goes on at the new place, and leaves alone what lies between. */
void MacroSequencer::goTo (double beat) noexcept
{
    const auto previous = std::exchange (position, wrap (std::isfinite (beat) ? beat : 0.0));

    for (std::size_t i = 0; i < numMacros; ++i)
    {
        macros[i].played = -1.0f;

        if (! macros[i].isInTake)
            continue;

        write (Action::move, i, previous, getRoundsSinceNote (i));
        write (Action::begin, i, position);
    }
}

void MacroSequencer::clear() noexcept
{
    for (std::size_t i = 0; i < numMacros; ++i)
        write (Action::clear, i);
}

//==============================================================================
double MacroSequencer::wrap (double beat) const noexcept
{
    if (! isLooping)
        return beat;

    // Many small steps may miss the end of a round by a hair.
    constexpr double hair = 1.0e-9;

    const auto rest = std::fmod (beat, length), place = rest < 0.0 ? rest + length : rest;
    return length - place < hair ? 0.0 : place;
}

void MacroSequencer::moveOn (std::int64_t time) noexcept
{
    const auto beats = isPlaying ? (double) (time - now) * beatsPerSample : 0.0;
    now = time;
    position = wrap (position + beats);

    for (auto& macro : macros)
        macro.beatsSinceNote += beats;
}

/** When nobody fetches the notes for too long, the next ones are lost. */
void MacroSequencer::write (Action action, std::size_t macro, double beat, double factor) noexcept
{
    const auto place = noteFifo.write (1);

    if (place.blockSize1 == 0)
        return;

    notes[(std::size_t) place.startIndex1] = { action, macro, macros[macro].value, beat, length, factor };
    ++writtenNotes[macro];
    macros[macro].lastBeat = beat;
    macros[macro].beatsSinceNote = 0.0;
}

void MacroSequencer::followGestures() noexcept
{
    for (std::size_t i = 0; i < numMacros; ++i)
    {
        const auto current = gestures[i].load(), known = std::exchange (macros[i].knownGestures, current);

        if (current == known)
            continue;

        endTake (i, position, getRoundsSinceNote (i));

        // A short touch may be over by now.
        if (canRecord() && (isHeld (i) || current / 2 - known / 2 > 1))
            beginTake (i, true);
    }
}

void MacroSequencer::beginTake (std::size_t macro, bool isGesture) noexcept
{
    if (isGesture && ! isLooping)
    {
        write (Action::clear, macro);

        if (! isAnyInTake())
            position = 0.0;
    }

    macros[macro].isInTake = true;
    write (Action::begin, macro, position);
}

void MacroSequencer::endTake (std::size_t macro, double beat, double rounds) noexcept
{
    if (! std::exchange (macros[macro].isInTake, false))
        return;

    write (Action::end, macro, beat, rounds);
    macros[macro].played = -1.0f;

    if (! isLooping)
        length = limitLength (beat);
}

void MacroSequencer::endAllTakes() noexcept
{
    for (std::size_t i = 0; i < numMacros; ++i)
        endTake (i, position, getRoundsSinceNote (i));
}

void MacroSequencer::macroMoved (std::size_t macro, float value) noexcept
{
    if (value == macros[macro].value)
        return;

    if (canRecord())
    {
        followGestures();

        if (! macros[macro].isInTake)
            beginTake (macro, false);
    }

    macros[macro].value = value;

    if (macros[macro].isInTake)
        write (Action::move, macro, position, getRoundsSinceNote (macro));
}

InlineList<MacroSequencer::Move, MacroSequencer::numMacros> MacroSequencer::play() noexcept
{
    followGestures();
    finished.take();

    InlineList<Move, numMacros> moves;
    const auto& current = *finished.get();

    for (std::size_t i = 0; i < numMacros; ++i)
    {
        auto& macro = macros[i];

        if (macro.isInTake && ! isHeld (i) && macro.beatsSinceNote >= beatsOfRest)
            endTake (i, macro.lastBeat, 0.0);

        const auto* lane = current.lanes.find (SoundParameter::macro ((int) i));
        const auto isFree = ! macro.isInTake && ! isHeld (i) && current.counts[i] == writtenNotes[i];

        if (! isPlaying || ! isFree || lane == nullptr || (! isLooping && position >= length))
            continue;

        const auto value = AutomationLanes::getValueAt (*lane, position, length);

        if (value == macro.played)
            continue;

        macro.played = macro.value = value;
        moves.push_back ({ i, value });
    }

    return moves;
}

} // namespace fennik
