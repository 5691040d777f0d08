/*
 * Plays the held keys as a pattern of timed notes. The caller asks getTimeOfNextEvent how many
 * samples are left, advances by them and calls playNextEvent, which either ends the earliest
 * sounding note or plays a step. Times are quarter notes on a clock that starts with the first
 * key. The list of held notes is kept in the order of playing, while run remembers a place in its
 * sorted order; each change to the list has to correct that place. Sounding notes are sorted by
 * their ends.
 */
#include "instrument/engine/Arpeggiator.h"

#include "instrument/common/NumberFunctions.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace fennik
{

namespace
{

const ArpPattern defaultPattern = ArpPattern::makeDefault();

constexpr int untransposedKey = 60, octave = 12;
constexpr float releaseVelocity = 64.0f / 127.0f;

/** Rounding must not part what belongs together: in quarter notes, and in samples. */
constexpr double simultaneous = 1e-6, sampleTolerance = 1e-3;

/** The pattern's steps may be fewer than it takes to get on in time. */
constexpr double shortestRound = 1.0 / 32.0;

/** Where no run through the held notes arrives */
constexpr int belowAll = -1, aboveAll = Arpeggiator::maxHeldNotes;

bool isChord (Arpeggiator::Direction direction)
{
    return direction == Arpeggiator::Direction::chord || direction == Arpeggiator::Direction::chordInAllOctaves;
}

} // namespace

Arpeggiator::Arpeggiator (AudioObject& o) : output (o), pattern (&defaultPattern)
{
    // Enough for good, so that playing doesn't allocate: hold and noteOn drop the oldest entry at
    // the limit, and strike lets each note sound only once.
    held.reserve (maxHeldNotes);
    transposingKeys.reserve (maxHeldNotes);
    sounding.reserve (keysDown.size());
}

void Arpeggiator::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    updateTempo();
}

void Arpeggiator::setTempo (double beatsPerMinute) noexcept
{
    tempo = std::clamp (beatsPerMinute, 10.0, 1000.0);
    updateTempo();
}

void Arpeggiator::updateTempo() noexcept
{
    // The time so far has to be taken at the old tempo before samplesPerBeat changes. Only samples
    // from here on count at the new one: 24000 per beat at 120 BPM and 48 kHz.
    anchor = getNow();
    samplesSinceAnchor = 0;
    samplesPerBeat = sampleRate * 60.0 / tempo;
}

void Arpeggiator::setSettings (const Settings& newSettings)
{
    const auto previous = std::exchange (settings, newSettings);

    if (previous.isActive && ! settings.isActive)
        stop();

    // From now on, new keys transpose the frozen notes and no longer join them.
    if (settings.isFrozen && ! previous.isFrozen)
        isChordOpen = false;

    if (previous.isFrozen && ! settings.isFrozen)
    {
        transposingKeys.clear();
        transposition = 0;
    }

    // Latch or freeze may have been all that kept some notes, so this follows the new settings.
    dropReleasedNotes();

    if (previous.clock != settings.clock && ! held.empty())
        followNewClock();
}

void Arpeggiator::setSustain (bool isPedalDown)
{
    isSustained = isPedalDown;
    dropReleasedNotes();
}

void Arpeggiator::setPattern (const ArpPattern& newPattern) noexcept
{
    // Kept by address: the pattern has to live until another one replaces it.
    pattern = &newPattern;
    step = step < getNumSteps() ? step : 0;
    numChordNotesPlayed = 0;
}

//==============================================================================
bool Arpeggiator::noteOn (int channel, int note, float pitchOffset, int velocity)
{
    if (! settings.isActive)
        return false;

    if (settings.isFrozen && ! held.empty() && ! isChordOpen)
    {
        if (transposingKeys.size() == (std::size_t) maxHeldNotes)
            transposingKeys.erase (transposingKeys.begin());

        transposingKeys.push_back (note);
        // Key 65 moves everything up by 5, key 48 down by 12.
        transposition = note - untransposedKey;
        return true;
    }

    if (held.empty())
    {
        // Notes may still sound though no key is held. Their ends move to the new clock: with 9.25
        // now, an end at 9.5 becomes 0.25. The old time has to be read before the anchor is reset.
        const auto now = getNow();
        for (auto& other : sounding)
            other.end -= now;

        anchor = 0.0;
        samplesSinceAnchor = 0;
        transposition = 0;
        isChordOpen = true;
        begin (getPosition (0));
    }
    else if (keysDown.none())
    {
        // Only latch or pedal held these notes. The new key replaces them and starts the pattern
        // over, but at the time of the step that was due, so the rhythm goes on.
        held.clear();
        begin (stepTime);
    }

    keysDown.set ((std::size_t) note);
    hold ({ channel, note, velocity, pitchOffset });
    joinFirstChord();
    return true;
}

/** One release is enough for a key that went down several times: the others may have got lost. */
bool Arpeggiator::noteOff (int note)
{
    const auto transposing = std::remove (transposingKeys.begin(), transposingKeys.end(), note);

    // False for a key that isn't known to be down here, such as one pressed while the arpeggiator
    // was off.
    if (transposing == transposingKeys.end() && ! keysDown[(std::size_t) note])
        return false;

    transposingKeys.erase (transposing, transposingKeys.end());
    keysDown.reset ((std::size_t) note);
    isChordOpen = isChordOpen && keysDown.any();

    // Falls back to the latest transposing key that is still down. After the last one, the
    // transposition stays.
    if (! transposingKeys.empty())
        transposition = transposingKeys.back() - untransposedKey;

    dropReleasedNotes();

    // With nothing left to play, the sounding notes don't wait for their ends.
    while (held.empty() && ! sounding.empty())
        end (sounding.begin());

    return true;
}

void Arpeggiator::releaseKeys (int channel)
{
    transposingKeys.clear();

    // A negative channel means all of them. Going backwards, letGo moves only entries that have
    // been visited.
    for (auto i = held.size(); i-- > 0;)
    {
        if (channel >= 0 && held[i].channel != channel)
            continue;

        keysDown.reset ((std::size_t) held[i].note);
        letGo (i);
    }
}

void Arpeggiator::stop()
{
    held.clear();
    keysDown.reset();
    transposingKeys.clear();

    while (! sounding.empty())
        end (sounding.begin());
}

//==============================================================================
/** The places of the notes that count, in the list of the held ones. */
Arpeggiator::Order Arpeggiator::getOrder() const noexcept
{
    Order order;

    // Only the latest notes count: of five held with a limit of three, those at 2, 3 and 4. At
    // least one always does.
    for (auto i = held.size() - std::min (held.size(), (std::size_t) std::max (1, settings.maxNotes)); i < held.size(); ++i)
        order.push_back (i);

    // The index decides between equal notes, so that the order is the same on each call.
    const auto isLower = [this] (auto a, auto b) { return std::make_pair (held[a].note, a) < std::make_pair (held[b].note, b); };

    if (settings.sortOrder != SortOrder::asPlayed)
        std::sort (order.begin(), order.end(), isLower);

    if (settings.sortOrder == SortOrder::descending)
        std::reverse (order.begin(), order.end());

    return order;
}

/** Whatever comes in between, the run goes on with the note that was to follow. */
void Arpeggiator::hold (const HeldNote& note)
{
    if (held.size() == (std::size_t) maxHeldNotes)
        letGo (0);

    held.push_back (note);
    const auto order = getOrder();
    const auto place = (int) (std::find (order.begin(), order.end(), held.size() - 1) - order.begin());

    // Of C, E and G, E was last, at place 1. A D takes place 1 and moves E to 2, so a rising run
    // still goes on to G.
    if (place <= run.place)
        ++run.place;
}

void Arpeggiator::letGo (std::size_t index)
{
    // Places have to be found before the note leaves the list.
    const auto order = getOrder();
    const auto place = (int) (std::find (order.begin(), order.end(), index) - order.begin());

    // A note below moves the run down with it. If the run's own note goes while rising, one step
    // back makes the next one land on its follower; when falling, the place below is right
    // already.
    if (place < run.place || (place == run.place && run.isRising))
        --run.place;

    // Otherwise a chord in progress would skip a note that hasn't been played.
    if (place < numChordNotesPlayed)
        --numChordNotesPlayed;

    held.erase (held.begin() + (std::ptrdiff_t) index);
}

void Arpeggiator::dropReleasedNotes()
{
    if (settings.isLatched || settings.isFrozen || isSustained)
        return;

    for (auto i = held.size(); i-- > 0;)
        if (! keysDown[(std::size_t) held[i].note])
            letGo (i);
}

//==============================================================================
double Arpeggiator::getTimeOfNextEvent() const noexcept
{
    // Nothing is to come, so playNextEvent must not be called: playStep needs a held note.
    if (held.empty() && sounding.empty())
        return std::numeric_limits<double>::infinity();

    const auto beat = isNextEventAnEnd() ? sounding.front().end : getNextOnset();
    // At 24000 samples per beat, an event at 0.25 is due at sample 6000; 5990 samples after the
    // anchor, 10 are left. The tolerance keeps 5999.9999 from becoming 5999, and what is overdue
    // gives 0.
    return std::max (0.0, std::floor ((beat - anchor) * samplesPerBeat + sampleTolerance) - (double) samplesSinceAnchor);
}

void Arpeggiator::playNextEvent()
{
    if (isNextEventAnEnd())
        end (sounding.begin());
    else
        playStep();
}

void Arpeggiator::advance (std::size_t numSamples) noexcept
{
    samplesSinceAnchor += (std::int64_t) numSamples;
    shownStep.store (held.empty() ? -1 : (int) lastStep, std::memory_order_relaxed);
}

bool Arpeggiator::isNextEventAnEnd() const noexcept
{
    // An end wins against an onset at the same time, so that a note as long as its step is over
    // before the next one starts.
    return ! sounding.empty() && (held.empty() || sounding.front().end <= getNextOnset() + simultaneous);
}

double Arpeggiator::getNextOnset() const noexcept
{
    // playStep draws the delay once per note, so repeated calls give the same onset.
    return swing (stepTime) + (double) delay * settings.randomPosition * settings.clock;
}

/** Stretches the first half of every eighth note and squeezes the second. */
double Arpeggiator::swing (double beat) const noexcept
{
    const auto eighth = 0.5 * settings.clock;
    const auto whole = std::floor (beat / eighth), part = beat / eighth - whole;
    // With a clock of 1 and a swing of 0.5, the sixteenth at 0.25 moves to 0.375, while the
    // eighths stay where they are.
    const auto swung = part < 0.5 ? part * (1.0 + settings.swing) : part * (1.0 - settings.swing) + settings.swing;
    return (whole + swung) * eighth;
}

//==============================================================================
void Arpeggiator::begin (double firstStepTime) noexcept
{
    step = 0;
    stepTime = firstStepTime;
    lastStep = 0;
    numStepsPlayed = numChordNotesPlayed = cascadePosition = 0;
    // The run starts outside the notes, so that the first moveOn arrives at the lowest or, going
    // down, the highest.
    run = settings.direction == Direction::down ? Run { aboveAll, settings.octaveRange, false } : Run { belowAll, 0, true };
}

std::size_t Arpeggiator::getNumSteps() const noexcept
{
    const auto all = pattern->steps.size();
    return settings.numSteps > 0 ? std::min ((std::size_t) settings.numSteps, all) : all;
}

/** A pattern that is cut after a step lasts until the next one. */
double Arpeggiator::getRoundLength (std::size_t last) const noexcept
{
    const auto next = last + 1 < pattern->steps.size() ? pattern->steps[last + 1].position : pattern->length;
    // Cut after four sixteenths, the default pattern repeats every 1.0. If the next step starts at
    // almost 0, the full length is used, as time would hardly move otherwise.
    return (next >= shortestRound ? next : pattern->length) * settings.clock;
}

void Arpeggiator::moveToNextStep() noexcept
{
    const auto last = step;
    step = last + 1 < getNumSteps() ? last + 1 : 0;
    // Back at the start, the difference is negative and the round makes up for it: 0 - 3.75 + 4 is
    // 0.25 in the default pattern.
    stepTime += getPosition (step) - getPosition (last) + (step == 0 ? getRoundLength (last) : 0.0);
}

/** Goes on where the arpeggio would be if it had kept this clock from its start, and so stays in time with the song. */
void Arpeggiator::followNewClock() noexcept
{
    const auto now = std::max (0.0, getNow() - 1.0 / samplesPerBeat); // the step of this moment is still to come
    const auto roundLength = getRoundLength (getNumSteps() - 1);
    step = 0;
    // The start of the round that now falls in: at 5 with rounds of 2, that is 4 plus the first
    // position.
    stepTime = std::floor (now / roundLength) * roundLength + getPosition (0);
    numChordNotesPlayed = 0;

    // Skips what is past, and also the step that was played last, which the new clock could bring
    // up again.
    while (stepTime < now || (numStepsPlayed > 0 && stepTime <= lastStepTime + simultaneous))
        moveToNextStep();
}

//==============================================================================
Arpeggiator::Direction Arpeggiator::getDirection (const ArpPattern::Step& s) const noexcept
{
    using Kind = ArpPattern::Step::Kind;
    // The kind of a step goes before the setting; a normal step leaves the choice to it.
    return s.kind == Kind::chord ? Direction::chord : s.kind == Kind::random ? Direction::random : settings.direction;
}

/** To the next place of the run, through all octaves and then from the start, or back. */
void Arpeggiator::moveOn (int numNotes) noexcept
{
    const auto turnsBack = settings.direction == Direction::upAndDown || settings.direction == Direction::upAndDownWithEndsTwice;
    const auto highest = settings.octaveRange;

    if (! turnsBack)
        run.isRising = settings.direction != Direction::down;

    // Notes and octaves may be fewer than before.
    run.octave = std::min (run.octave, highest);
    // Falling, the limit brings aboveAll, or a place beyond a shortened list, to the highest note
    // there is.
    run.place = run.isRising ? run.place + 1 : std::min (run.place, numNotes) - 1;

    if (run.place >= 0 && run.place < numNotes)
        return;

    run.octave += run.isRising ? 1 : -1;
    const auto isOver = run.octave < 0 || run.octave > highest;

    if (isOver && turnsBack)
    {
        run.octave = std::clamp (run.octave, 0, highest);
        run.isRising = ! run.isRising;
    }
    else if (isOver)
    {
        run.octave = run.isRising ? 0 : highest;
    }

    // Three notes in one octave go 0 1 2 1 0 with upAndDown, and 0 1 2 2 1 0 0 with the ends
    // twice. A single note has no neighbour to turn to, hence the minimum.
    const auto distance = isOver && settings.direction == Direction::upAndDown ? std::min (1, numNotes - 1) : 0;
    run.place = run.isRising ? distance : numNotes - 1 - distance;
}

/** Of a chord, one note at a time: each may have a delay of its own. */
Arpeggiator::Choice Arpeggiator::chooseChordNote (int numNotes, bool inAllOctaves) noexcept
{
    // Only the first note of a chord moves the run, so that all its notes share an octave.
    if (numChordNotesPlayed == 0)
        moveOn (numNotes);

    const auto number = numChordNotesPlayed++;
    const auto lastOctave = inAllOctaves ? settings.octaveRange : 0;

    // Notes may be released during a chord, so the count can be past its new size.
    if (numChordNotesPlayed >= numNotes * (lastOctave + 1))
    {
        numChordNotesPlayed = 0;
        // A chord counts as a whole run through the notes: from beyond the end, the next moveOn
        // changes the octave.
        run.place = run.isRising ? aboveAll : belowAll;
    }

    // With three notes in all octaves, number 4 is place 1, one octave up.
    return { number % numNotes, inAllOctaves ? std::min (number / numNotes, lastOctave) : run.octave };
}

Arpeggiator::Choice Arpeggiator::chooseRandomNote (int numNotes) noexcept
{
    // Both lines need a random number below 1; exactly 1 would be a place after the last note.
    run.octave = (int) (randomUnipolar() * (float) (settings.octaveRange + 1));
    return { (int) (randomUnipolar() * (float) numNotes), run.octave };
}

/** Two steps up, one step down: 0 1 0 2 1 3 2 4 and so on. */
Arpeggiator::Choice Arpeggiator::chooseCascadeNote (int numNotes) noexcept
{
    const auto place = std::max (0, cascadePosition / 2 + (cascadePosition % 2 == 0 ? -1 : 1));
    // At the top, the highest note is played once more and the cascade starts over: three notes
    // give 0 1 0 2 1 2.
    cascadePosition = place < numNotes ? cascadePosition + 1 : 0;
    return { std::min (place, numNotes - 1), run.octave };
}

Arpeggiator::Choice Arpeggiator::chooseNote (Direction direction, int numNotes) noexcept
{
    if (isChord (direction))
        return chooseChordNote (numNotes, direction == Direction::chordInAllOctaves);

    numChordNotesPlayed = 0; // The direction may have changed in the middle of a chord.
    // Random and cascade steps move the run as well; the cascade takes its octave from there.
    moveOn (numNotes);

    switch (direction)
    {
        case Direction::random:  return chooseRandomNote (numNotes);
        case Direction::cascade: return chooseCascadeNote (numNotes);
        default:                 return { run.place, run.octave };
    }
}

void Arpeggiator::playStep()
{
    const auto& current = pattern->steps[step];
    const auto order = getOrder();
    const auto onset = std::max (getNow(), getNextOnset());
    const auto choice = chooseNote (getDirection (current), (int) order.size());

    strike (current, held[order[(std::size_t) choice.place]], choice.octave, onset);
    delay = randomUnipolar();

    // The chord isn't complete. The step stays, and its next note comes as an event of its own.
    if (numChordNotesPlayed > 0)
        return;

    ++numStepsPlayed;
    lastStep = step;
    lastStepTime = stepTime;
    moveToNextStep();
}

/** No hand presses all keys of a chord in the same moment. */
void Arpeggiator::joinFirstChord()
{
    const auto& first = pattern->steps.front();
    const auto direction = getDirection (first);

    // Applies only until the second step is played and while something of the first still sounds.
    // During a chord in progress, the count is still 0 and the new key is simply played along.
    if (numStepsPlayed != 1 || sounding.empty() || ! isChord (direction))
        return;

    if (direction == Direction::chord)
        return strike (first, held.back(), run.octave, swing (lastStepTime));

    for (int i = 0; i <= settings.octaveRange; ++i)
        strike (first, held.back(), i, swing (lastStepTime));
}

//==============================================================================
int Arpeggiator::fitIntoRange (int note) const noexcept
{
    const auto lowest = settings.lowestNote, highest = settings.highestNote, size = highest - lowest + 1;

    switch (settings.noteRange)
    {
        case NoteRange::fix:  return lowest;
        case NoteRange::clip: return note < lowest ? lowest : std::min (note, highest);

        case NoteRange::foldOctave:
            while (note < lowest)  note += octave;
            while (note > highest) note -= octave;
            return note;

        // From 60 to 71, 73 becomes 61 and 59 becomes 71. An empty range changes nothing, as there
        // is no remainder by 0.
        case NoteRange::foldRange: return size > 0 ? lowest + juce::negativeAwareModulo (note - lowest, size) : note;
        default:                   return note;
    }
}

void Arpeggiator::strike (const ArpPattern::Step& s, const HeldNote& key, int inOctave, double onset)
{
    // Only the key is fitted into the range: transposition and octaves may lead out of it, and
    // then only the limits of MIDI count.
    auto note = fitIntoRange (key.note) + transposition + s.transposition + octave * inOctave;
    while (note > 127) note -= octave;
    while (note < 0)   note += octave;

    const auto velocity = s.velocityOffset + (settings.hasFixedVelocity ? settings.fixedVelocity : key.velocity)
                          + (int) (randomBipolar() * settings.randomVelocity * 64.0);
    // Chance can make this 0 or negative. The note then ends with the next event, but still after
    // its start.
    const auto length = (s.length * settings.length + randomBipolar() * settings.randomLength) * settings.clock;

    const auto isSame = [note] (const SoundingNote& other) { return other.note == note; };
    // The older note has to end first, or its later noteOff would cut the new one.
    if (const auto same = std::find_if (sounding.begin(), sounding.end(), isSame); same != sounding.end())
        end (same);

    const SoundingNote next { key.channel, note, onset + length };
    // Keeps the earliest end in front, where isNextEventAnEnd looks for it.
    sounding.insert (std::upper_bound (sounding.begin(), sounding.end(), next, [] (auto& a, auto& b) { return a.end < b.end; }), next);
    output.noteOn (0, key.channel, note, -1, -1, key.pitchOffset, (float) std::clamp (velocity, 1, 127) / 127.0f);
}

void Arpeggiator::end (std::vector<SoundingNote>::iterator note)
{
    // Copied, since erasing makes the iterator invalid.
    const auto ended = *note;
    sounding.erase (note);
    output.noteOff (0, ended.channel, ended.note, -1, releaseVelocity);
}

} // namespace fennik
