/*
 * Decides for each new note whether a layer plays it, from a list of up to eight conditions. Calls
 * for keys and controllers keep the state up to date; allowNote() adds the times since other
 * notes, areMet() joins the conditions by their logic, and isMet() judges a single one from the
 * parameters as they stand. The answer is given at once, so a key or controller that should count
 * has to be reported before the note.
 */
#include "instrument/engine/TriggerConditions.h"

#include "instrument/engine/AurikSynthesizer.h"
#include "instrument/model/ParameterIndices.h"
#include "instrument/model/TempoDivisions.h"

#include <limits>
#include <utility>

namespace fennik
{

namespace Parameter = SoundParameter;

namespace
{

constexpr int numConditions = 8;

/** Before the first note there was none for ages. */
constexpr auto never = std::numeric_limits<std::int64_t>::min() / 2;

} // namespace

TriggerConditions::TriggerConditions (const ParameterValues& v, const AurikSynthesizer& s)
    : values (v), synthesizer (s), lastNoteOn (never), lastNoteOff (never)
{
}

void TriggerConditions::keyReleased (int key) noexcept
{
    lastNoteOff = synthesizer.getClock();
    keysDown.reset ((std::size_t) key);
}

bool TriggerConditions::allowNote (bool isLayerPlaying) noexcept
{
    const auto now = synthesizer.getClock();
    const auto secondsSince = [&] (std::int64_t time) { return (double) (now - time) / synthesizer.getSampleRate(); };

    // Braces are evaluated from left to right, and std::exchange hands out the time of the note
    // before while it stores this one's. The second note of a chord at the same sample therefore
    // finds 0 seconds since the last.
    return areMet ({ isLayerPlaying, secondsSince (std::exchange (lastNoteOn, now)), secondsSince (lastNoteOff) });
}

/** The first condition that always holds ends the list. */
bool TriggerConditions::areMet (const Situation& situation) const noexcept
{
    enum Logic { and_, or_, andNot };
    bool result = false;

    for (int i = 0; i < numConditions; ++i)
    {
        // An empty first slot lets the note through; a later one returns what the slots before it
        // gave.
        if ((int) values[(std::size_t) Parameter::triggerType (i)] == 0)
            return i == 0 || result;

        const auto holds = isMet (i, situation);
        const auto logic = (int) values[(std::size_t) Parameter::triggerLogic (i)];

        // A failed and_ or andNot refuses the note at once, whatever stands before or after it.
        if (logic != and_ && logic != andNot)
            result = result || holds;
        else if (holds == (logic == andNot))
            return false;
        else
            result = true;
    }

    return result;
}

bool TriggerConditions::isMet (int condition, const Situation& situation) const noexcept
{
    enum Type { keySwitch = 1, playSpeedTime, playSpeedClock, legatoTime, legatoClock, pitchBendRange, controllerRange };

    const auto value = [this] (int index) { return values[(std::size_t) index]; };
    const auto low = (int) value (Parameter::triggerLow (condition)), high = (int) value (Parameter::triggerHigh (condition));
    const auto time = value (Parameter::triggerTime (condition)); // in seconds, and its text says so
    const auto clock = synthesizer.getSeconds (getTempoDivision (delayDivisions, value (Parameter::triggerClock (condition))));
    const auto isWithin = [&] (float position) { return position >= (float) low && position <= (float) high; };

    switch ((int) value (Parameter::triggerType (condition)))
    {
        case keySwitch:
            // Both ends count: 60 to 60 asks for that one key. With low above high no key is
            // looked at and the condition fails.
            for (int key = low; key <= high; ++key)
                if (keysDown[(std::size_t) key])
                    return true;

            return false;

        case playSpeedTime: return situation.secondsSinceNoteOn < time;
        case playSpeedClock: return situation.secondsSinceNoteOn < clock;
        case legatoTime: return situation.isLayerPlaying || situation.secondsSinceNoteOff < time;
        case legatoClock: return situation.isLayerPlaying || situation.secondsSinceNoteOff < clock;
        case pitchBendRange: return isWithin (value (Parameter::pitchBend) * 127.0f);
        case controllerRange: return isWithin (controllers[(std::size_t) value (Parameter::triggerCc (condition))]);
        default: return false;
    }
}

} // namespace fennik
