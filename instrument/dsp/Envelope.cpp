/*
 * Runs a note through its stages as a chain of curves. Note events and parameter changes choose
 * the active stage, startCurve turns it into a target, a multiplier and an increment, and
 * processSample applies these until the target is passed, when finishStage moves on, loops or
 * holds. Edits of the running stage set isDirty, so that the next step builds a new curve from the
 * level reached. skip comes to a later state by formula, and SampleEnvelope does the same
 * recursion in runs of 16 samples.
 */
#include "Envelope.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

// The envelope begins as ended, since active starts at the number of stages. Reading that number
// relies on stages being declared before active.
Envelope::Envelope (float levelOfTheFinalStage)
    : AudioObject (firstStage), stages { { 0.0f, 0.0f, 1.0f }, { 0.5f, -0.7f, 0.5f }, { 0.1f, -0.7f, silence } },
      active (stages.size()), finalLevel (levelOfTheFinalStage)
{
    parameters[timeScale] = 60.0f;
}

float Envelope::convertFrom0to1 (std::size_t index, float normalised) const
{
    const auto count = (float) stages.size();

    switch (index)
    {
        case stageCount: return 0.0f;

        // With three stages, 0.5 gives 1.5, which setParameter cuts to 1, and 1 gives 2, the last
        // index, instead of 3.
        case sustainLoopStart:
        case sustainStage:
        case releaseLoopStart:
        case finalStage: return std::min (normalised * count, count - 1.0f);

        default: break;
    }

    if (index < firstStage)
        return normalised;

    switch ((index - firstStage) % numStageParameters)
    {
        case slope: return std::clamp (normalised, -1.0f, 1.0f);
        case level: return std::clamp (normalised, silence, 1.0f);
        default: return normalised;
    }
}

float Envelope::convertTo0to1 (std::size_t index, float value) const
{
    const bool isStageIndex = index >= sustainLoopStart && index <= finalStage;
    return isStageIndex ? value / (float) (stages.size() - 1) : value;
}

void Envelope::setParameter (std::size_t index, float value)
{
    // A held envelope sits on its target, so its next step finishes the stage again, and
    // finishStage decides anew with the changed gate or loop switch.
    isHolding = false;

    if (index >= firstStage)
    {
        const auto number = (index - firstStage) / numStageParameters;

        if (number >= stages.size())
            return;

        auto& stage = stages[number];
        auto& field = index == indexOf (number, rate) ? stage.rate : index == indexOf (number, slope) ? stage.slope : stage.level;
        isDirty = isDirty || (number == active && field != value);
        field = value;
        return;
    }

    const auto whole = (std::size_t) std::max (0.0f, value), stageIndex = std::min (whole, stages.size() - 1);
    parameters[index] = value;

    switch (index)
    {
        case output:
            current = value;
            isDirty = true;
            break;

        case stageCount:
            stages.resize (std::clamp (whole, (std::size_t) 1, mostStages));
            // A new number of stages ends the envelope, and the indices below are pulled back so
            // that they still point into the list.
            active = stages.size();

            for (auto* stage : { &loopStart, &sustain, &releaseStart, &last })
                *stage = std::min (*stage, stages.size() - 1);
            break;

        case sustainLoopStart: loopStart = stageIndex; break;
        case releaseLoopStart: releaseStart = stageIndex; break;
        case finalStage: last = stageIndex; break;

        case sustainStage:
            sustain = stageIndex;

            // After the note's end a later sustain stage can overtake the running one. With four
            // stages, sustain moving from 1 to 2 while 2 is active leads on to stage 3.
            if (parameters[gate] == 0.0f && hasReleaseStages() && active <= sustain)
                enterStage (sustain + 1);
            break;

        case activeStage:
            isDirty = isDirty || whole != active;
            active = std::min (whole, stages.size());
            break;

        default: break;
    }
}

float Envelope::getParameter (std::size_t index) const
{
    if (index >= firstStage)
    {
        const auto number = (index - firstStage) / numStageParameters;

        switch ((index - firstStage) % numStageParameters)
        {
            case rate: return stages[number].rate;
            case slope: return stages[number].slope;
            default: return getLevel (number);
        }
    }

    switch (index)
    {
        case output: return (float) current;
        case stageCount: return (float) stages.size();
        case sustainLoopStart: return (float) loopStart;
        case sustainStage: return (float) sustain;
        case releaseLoopStart: return (float) releaseStart;
        case finalStage: return (float) last;
        case activeStage: return (float) active;
        default: return parameters[index];
    }
}

void Envelope::noteOn (std::int64_t, int, int, int, int, float, float)
{
    isFastReleasing = isHolding = false;
    parameters[gate] = 1.0f;
    current = 0.0;
    active = 0;
    numRounds = 0;
    isDirty = true;
}

void Envelope::noteOff (std::int64_t, int, int, int, float)
{
    parameters[gate] = 0.0f;
    isHolding = false;
    // Has to be zero before enterStage, because startCurve recognises a fresh release by it.
    numRounds = 0;

    if (active <= sustain && hasReleaseStages())
        enterStage (sustain + 1);
}

void Envelope::gotoStage (std::size_t stage)
{
    enterStage (stage);

    // A level of exactly 0 is what noteOn leaves behind, so the note takes over the target that
    // enterStage has just computed.
    if (active > 0 && ! hasEnded() && current == 0.0)
        current = curve.target;
}

void Envelope::enterStage (std::size_t stage)
{
    if (stage > last + 1)
        return;

    active = stage;
    isHolding = false;

    // An ended envelope may have no stage to read at this index, and a fast release must keep its
    // own curve.
    if (! hasEnded() && ! isFastReleasing)
        startCurve();
}

void Envelope::loopTo (std::size_t stage)
{
    ++numRounds;
    // Goes back to where the stage sets out. With the initial stages and a loop over stage 1
    // alone, each round restarts at 1, the level of stage 0, and falls to 0.5.
    current = getLevel (stage > 0 ? stage - 1 : last);
    enterStage (stage);
}

float Envelope::getLevelForStage() const
{
    if (hasEnded())
        return 0.0f;

    return (float) (active == 0 ? 2.0 - current : current);
}

bool Envelope::isOver() const
{
    if (hasEnded() || current > silence)
        return hasEnded();

    // While the note is held, a loop can lead back to earlier stages, so their levels count as
    // well.
    const bool mayLoop = parameters[gate] > 0.0f && parameters[sustainLoop] >= 0.5f;

    for (auto stage = mayLoop ? std::min (active, loopStart) : active; stage <= last; ++stage)
        if (getLevel (stage) > silence)
            return false;

    return true;
}

void Envelope::fastRelease()
{
    enterStage (last);
    // Replaces the curve that enterStage may have started by a straight line that would cross the
    // whole scale in 10 ms; from 0.5 it takes 5 ms.
    curve = { getLevel (last), 1.0, -100.0 / getStepsPerSecond(), false };
    curveIsNew = isFastReleasing = true;
}

/** The curve leads from the level before to that of the stage, and the envelope joins it where it is. A release joins one from
    the end of the scale, until it loops, and an envelope beside the curve starts one of its own.
*/
void Envelope::startCurve()
{
    const auto& stage = stages[active];
    const bool isRelease = active == sustain + 1 && parameters[gate] == 0.0f && numRounds == 0;
    double target = getLevel (active), start = active > 0 ? getLevel (active - 1) : 0.0f;

    if (target == start)
        target *= 0.99; // so that the stage takes its time

    // If a straight release to 0 takes 1000 steps from 1, it goes on from 0.3 at the same 0.001
    // per step and ends after 300. For other stages the product is positive when the level is
    // outside the curve: between 1 and 0.5, a level of 0.7 joins on the way, but 0.3 starts its
    // own curve with the full duration.
    if (isRelease)
        start = current < target ? 0.0 : 1.0;
    else if ((current - start) * (current - target) > 0.0)
        start = current;

    // The sum is limited before it is raised to the fourth power, so no stage outlasts timeScale.
    // At 60 seconds, a sum of 0.5 makes 0.0625 * 60 = 3.75 seconds.
    const float offset = active > sustain ? parameters[releaseRates] : active > 0 ? parameters[decayRates] : 0.0f;
    const double relative = std::clamp (stage.rate + parameters[allRates] + offset, 0.0f, 1.0f), squared = relative * relative;
    const double numSteps = squared * squared * parameters[timeScale] * getStepsPerSecond();
    const double distance = target - start, bend = 3.0 * stage.slope;

    if (numSteps < 1.0 || std::abs (distance) < 1.0e-7)
    {
        // With multiplier and increment 0 the next step lands on the target, however far away it
        // is.
        curve = { target, 0.0, 0.0, distance > 0.0 };
    }
    else if (std::abs (bend) < 0.001)
    {
        // Close to slope 0 the formula below would divide by a ratio - 1 of almost nothing.
        curve = { target, 1.0, distance / numSteps, distance > 0.0 };
    }
    else
    {
        const double ratio = std::pow (10.0, bend), multiplier = std::pow (10.0, bend / numSteps);
        // The increment is chosen so that the distance is used up after numSteps, when the
        // multiplier's power has grown to ratio. Each step is multiplier times as large as the one
        // before: slope 1 has a ratio of 1000, so the last steps are about a thousand times the
        // first.
        curve = { target, multiplier, distance * ratio * (multiplier - 1.0) / (ratio - 1.0), distance > 0.0 };
    }

    curveIsNew = true;
    isDirty = false;
}

void Envelope::updateIfNeeded()
{
    if (isDirty && ! isFastReleasing)
        startCurve();
}

void Envelope::finishStage()
{
    const bool isHeld = parameters[gate] > 0.0f;

    // The order matters: a fast release ends whatever the loops say, and a release loop comes
    // before the step past the last stage. With the initial stages a held note goes from 0 to 1
    // and holds there; after its end it goes to 2, then to 3, which means ended.
    if (isFastReleasing)
        active = stages.size();
    else if (! isHeld && active == last && parameters[releaseLoop] >= 0.5f)
        loopTo (releaseStart);
    else if (! isHeld || active < sustain)
        enterStage (active + 1);
    else if (parameters[sustainLoop] >= 0.5f)
        loopTo (loopStart);
    else
        isHolding = true;
}

float Envelope::processSample (float)
{
    if (hasEnded())
        return 0.0f;

    updateIfNeeded();

    if (isHolding)
        return (float) current;

    current = curve.target + (current - curve.target) * curve.multiplier + curve.increment;

    if (curve.isOverAt (current))
    {
        current = curve.target;
        finishStage();
    }

    return (float) current;
}

/** Rounds of a loop are all alike: the first one tells how many can be left out. */
void Envelope::skip (std::size_t numSteps)
{
    std::size_t leftBeforeRound = 0;

    while (numSteps > 0 && ! isHolding && ! hasEnded())
    {
        const auto stage = active;
        const auto round = numRounds;
        const auto isMeasured = leftBeforeRound > 0;

        updateIfNeeded();
        // A measured round must be exact, since an error of one step would be repeated with each
        // round left out.
        numSteps -= leap (numSteps, isMeasured);

        for (; numSteps > 0 && active == stage && numRounds == round && ! isHolding; --numSteps)
            processSample (0.0f);

        if (numRounds == round)
            continue;

        // The first jump back only marks the start of a full round, and the second measures it.
        // With 1000 steps left at the first and 700 at the second, a round takes 300, and 700 %
        // 300 leaves 100 to go.
        if (isMeasured)
            numSteps %= leftBeforeRound - numSteps;

        leftBeforeRound = isMeasured ? 0 : numSteps;
    }
}

/** Follows the curve in one go to shortly before its end, and answers how many steps that were. Whether the end comes a step sooner or
    later can be a matter of rounding, which only shows on the way. Where it must be exact, that way is left to go, if it isn't long.
*/
std::size_t Envelope::leap (std::size_t mostSteps, bool mustBeExact)
{
    constexpr double longWay = 30000.0;

    const double distance = current - curve.target, factor = curve.multiplier;
    const double rest = curve.increment / (1.0 - factor); // The distance that stays as it is; a straight line has none.
    // After n steps the distance is rest + (distance - rest) * factor^n; this solves it for 0.
    const double stepsToEnd = factor == 1.0 ? -distance / curve.increment : std::log (rest / (rest - distance)) / std::log (factor);
    const double doubt = 1.0e-14 * stepsToEnd * stepsToEnd / std::abs (distance);
    const bool isSure = stepsToEnd > longWay || std::abs (stepsToEnd - std::round (stepsToEnd)) > doubt;

    // The negated test also catches NaN, which comes out for a curve with multiplier 0; the caller
    // then takes its steps singly.
    if (! (stepsToEnd > 1.0) || (mustBeExact && ! isSure))
        return 0;

    // Stops before the step that passes the target, as only processSample finishes a stage. Of 7.4
    // steps, 7 are leapt and the eighth ends it.
    const double numSteps = std::min ((double) mostSteps, std::ceil (stepsToEnd) - 1.0);
    current = curve.target + (factor == 1.0 ? distance + numSteps * curve.increment : rest + (distance - rest) * std::pow (factor, numSteps));
    return (std::size_t) numSteps;
}

void Envelope::processChannel (const float*, float* out, std::size_t numSamples)
{
    for (std::size_t i = 0; i < numSamples; i += blockSize)
    {
        const double start = current, end = processSample (0.0f);
        const auto length = std::min (blockSize, numSamples - i);

        for (std::size_t j = 0; j < length; ++j)
            out[i + j] = (float) (start + (end - start) * inverseBlockSize * (double) (j + 1));

        // An ended envelope answers 0 but leaves current as it was. Storing the end makes the line
        // fall to 0 once and then stay there.
        current = end;
    }
}

void SampleEnvelope::setParameter (std::size_t index, float value)
{
    if (index != releaseLoop)
        Envelope::setParameter (index, value);
}

void SampleEnvelope::prepareRun()
{
    // Chains the steps into one multiplication and one addition for each sample. Multiplier 0.5
    // and increment 0.1 make 0.25 and 0.15 after two steps.
    runFactor = 1.0;
    runOffset = 0.0;

    for (std::size_t i = 0; i < runLength; ++i)
    {
        runFactor *= curve.multiplier;
        runOffset = runOffset * curve.multiplier + curve.increment;
        factors[i] = (float) runFactor;
        offsets[i] = (float) runOffset;
    }

    curveIsNew = false;
}

void SampleEnvelope::processChannel (const float*, float* out, std::size_t numSamples)
{
    for (std::size_t i = 0; i < numSamples;)
    {
        if (hasEnded())
        {
            current = 0.0;
            std::fill (out + i, out + numSamples, 0.0f);
            return;
        }

        updateIfNeeded();

        if (isHolding)
        {
            std::fill (out + i, out + numSamples, (float) current);
            return;
        }

        if (curveIsNew)
            prepareRun();

        const double distance = current - curve.target, end = curve.target + distance * runFactor + runOffset;

        // A curve moves in one direction, so its level after 16 samples tells whether the target
        // lies within the run. If so, or if fewer samples are left, single steps take over, and
        // processSample can change the stage.
        if (numSamples - i < runLength || curve.isOverAt (end))
        {
            out[i++] = processSample (0.0f);
            continue;
        }

        for (std::size_t j = 0; j < runLength; ++j)
            out[i + j] = (float) curve.target + ((float) distance * factors[j] + offsets[j]);

        // Carries on in double precision, so the rounding of the float tables doesn't add up from
        // run to run.
        current = end;
        i += runLength;
    }
}

} // namespace fennik
