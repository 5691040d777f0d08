/*
 * Produces one value of a slow wave per call of processSample. The phase runs from -1 to 1 through
 * up to three straight lines, which updateShape picks by shape and symmetry, and some shapes bend,
 * step or replace the result before fade, level and depth scale it. Most changes only mark the
 * object as dirty, and the next call that is not silenced by the delay applies stage, rate and
 * shape in one go. With tempo sync the transport gives the tempo and, if locked, the phase.
 */
#include "MultiLFO.h"
#include "instrument/common/NumberFunctions.h"
#include "instrument/common/ValueMeanings.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace fennik
{

namespace
{

/** Into -1 to 1, which is a cycle */
double wrapped (double phase) { return phase - 2.0 * std::floor (0.5 * (phase + 1.0)); }

} // namespace

MultiLFO::MultiLFO() : AudioObject (firstStage)
{
    parameters[lowestRate] = 0.1f;
    parameters[highestRate] = 10.0f;
    parameters[stageCount] = 1.0f;
    parameters[rateMultiplier] = parameters[level] = 1.0f;
}

void MultiLFO::prepare (std::size_t newBlockSize, float newSampleRate)
{
    AudioObject::prepare (newBlockSize, newSampleRate);
    // The fade's step depends on blockRate and the phase's step on blockDuration, so both are
    // worked out anew after the base class is prepared.
    updateFade();
    isDirty = true;
}

float MultiLFO::convertFrom0to1 (std::size_t index, float normalised) const
{
    const float count = parameters[stageCount];

    if (index < firstStage)
        switch (index)
        {
            case highestStage: return std::clamp (count * normalised, 0.0f, count - 1.0f);
            // With four stages and a highest stage of 2, 0.9 gives 3.6 and is limited to 2.
            case selectedStage: return std::clamp (count * normalised, 0.0f, parameters[highestStage]);
            case delay: return std::clamp (fourthPower (normalised), 0.0f, 1.0f);
            case fade: return std::clamp (normalised, -1.0f, 1.0f);
            case rateMultiplier: return 1.0f + std::clamp (normalised, 0.0f, 1.0f);
            default: return normalised;
        }

    switch ((index - firstStage) % numStageParameters)
    {
        case shape: return std::clamp (14.0f * normalised, 0.0f, (float) Shape::noise);
        case depth: return std::clamp (normalised, -1.0f, 1.0f);
        case rateNormalised:
        case startPhase:
        case symmetry: return std::clamp (normalised, 0.0f, 1.0f);
        default: return normalised;
    }
}

float MultiLFO::convertTo0to1 (std::size_t index, float value) const
{
    if (index < firstStage || (index - firstStage) % numStageParameters != rateNormalised)
        return value;

    // Takes the rate in Hz and undoes the power in setParameter: between 0.1 and 10, a rate of 1
    // gives log 10 / log 100 = 0.5.
    return std::log (value / parameters[lowestRate]) / std::log (parameters[highestRate] / parameters[lowestRate]);
}

void MultiLFO::setParameter (std::size_t index, float value)
{
    if (index >= firstStage)
    {
        const auto stage = (index - firstStage) / numStageParameters, parameter = (index - firstStage) % numStageParameters;

        if (stage >= stages.size() || stages[stage].values[parameter] == value)
            return;

        stages[stage].values[parameter] = value;
        isDirty = true;

        // Uses the bounds of this moment, so lowestRate and highestRate have to be set first.
        if (parameter == rateNormalised)
            stages[stage].values[rateHz]
                = parameters[lowestRate] * std::pow (parameters[highestRate] / parameters[lowestRate], value);

        return;
    }

    const auto whole = (std::size_t) std::max (0.0f, value);
    parameters[index] = value;

    switch (index)
    {
        case phase: currentPhase = value; break;
        case timeScale:
        case fade: updateFade(); break;
        case tempoSync:
        case rateMultiplier: isDirty = true; break;

        case stageCount:
            // Both indices are pulled back with the list, because they are used on it without a
            // further check.
            stages.resize (std::clamp (whole, (std::size_t) 1, mostStages));
            active = std::min (active, stages.size() - 1);
            requested = std::min (requested, stages.size() - 1);
            isDirty = true;
            break;

        case selectedStage:
            if (whole < stages.size())
                requested = whole;

            isDirty = true;
            break;

        default: break;
    }
}

float MultiLFO::getParameter (std::size_t index) const { return index == phase ? (float) currentPhase : parameters[index]; }

/** A fade in takes longer towards 1, and a fade out shorter towards -1. */
void MultiLFO::updateFade()
{
    const float amount = parameters[fade], length = fourthPower (amount < 0.0f ? amount + 1.0f : amount);
    const float numCalls = length * parameters[timeScale] * blockRate;

    // The sign gives the direction. If timeScale spans 1600 calls, a fade of 0.5 takes 0.0625 of
    // them, so the step is 0.01 for 100 calls; -0.5 gives -0.01.
    if (amount == 0.0f)
        fadeStep = 0.0f;
    else
        fadeStep = std::copysign (1.0f / std::max (1.0f, numCalls), amount);
}

void MultiLFO::noteOn (std::int64_t, int, int, int retrigger, int, float, float)
{
    active = requested;
    const float start = stages[active][startPhase];

    // A start phase of 0 means none: the wave runs on if retrigger is 1, and otherwise begins
    // anywhere. Others are spread over the cycle, so 0.25 becomes -0.5, and 1 wraps to -1, the
    // cycle's beginning.
    if (start != 0.0f)
        currentPhase = wrapped (2.0 * start - 1.0);
    else if (retrigger != 1)
        currentPhase = randomBipolar();

    delayCounter = (std::uint64_t) std::max (0.0f, parameters[delay] * parameters[timeScale] * blockRate);
    fadeLevel = parameters[fade] > 0.0f ? 0.0f : 1.0f;
    // Makes followSong treat the next position as new and take the phase from the song.
    lastSongPosition.reset();
    isDirty = true;
}

void MultiLFO::switchStage()
{
    const float from = stages[active][startPhase], to = stages[requested][startPhase];

    if (requested != active && to != 0.0f)
        currentPhase = wrapped (currentPhase + to - from);

    active = requested;
}

void MultiLFO::updateRate()
{
    const auto& stage = stages[active];

    if (parameters[tempoSync] >= 0.5f)
        stepPerCall = 2.0 * 24.0 / 60.0 * blockDuration / stage[clockLength] * parameters[rateMultiplier];
    else
        stepPerCall = 2.0 * blockDuration * stage[rateHz] * parameters[rateMultiplier];
}

void MultiLFO::updateShape()
{
    // Symmetry 0 makes this infinite. The sine then has its breaks at the ends of the cycle, where
    // the outer lines are out of reach, and the saws use a line of their own.
    const float k = stages[active][symmetry], steepness = 0.5f / k;
    currentShape = (Shape) (int) stages[active][shape];

    switch (currentShape)
    {
        case Shape::sine:
            lowBreak = k - 1.0f;
            highBreak = 1.0f - k;
            low = { -steepness, 1.0f - steepness };
            middle = { k == 1.0f ? -1.0f : -0.5f / (1.0f - k), 0.0f };
            high = { -steepness, steepness - 1.0f };
            break;

        case Shape::pulse:
        case Shape::positivePulse:
            // The wave is high for the part k of the cycle: 0.25 puts the break at -0.5.
            lowBreak = 2.0f * k - 1.0f;
            highBreak = -1.0f;
            low = { 0.0f, 1.0f };
            middle = high = { 0.0f, currentShape == Shape::pulse ? -1.0f : 0.0f };
            break;

        case Shape::sawDown:
        case Shape::fourStepsUp:
        case Shape::eightStepsUp:
            lowBreak = -1.0f;
            // At 0.25 the line falls from 1 to -1 in the first half of the cycle and stays there;
            // at 1 it only gets down to 0. The steps going up belong here because getShapeValue
            // turns the line's sign around.
            highBreak = 4.0f * k - 1.0f;
            low = { 0.0f, 1.0f };
            middle = k == 0.0f ? Line { -2.0f, -1.0f } : Line { -steepness, 1.0f - steepness };
            high = { 0.0f, -1.0f };
            break;

        case Shape::sawUp:
        case Shape::fourStepsDown:
        case Shape::eightStepsDown:
            lowBreak = 1.0f - 4.0f * k;
            highBreak = 1.0f;
            low = { 0.0f, -1.0f };
            middle = k == 0.0f ? Line { 2.0f, -1.0f } : Line { steepness, 1.0f - steepness };
            high = { 0.0f, 1.0f };
            break;

        default:
            lowBreak = k - 1.0f;
            highBreak = 1.0f - k;
            low = { 1.0f / k, 1.0f / k };
            // At symmetry 1 both breaks meet at 0, and the special case avoids a division by zero.
            middle = { k == 1.0f ? -1.0f : -1.0f / (1.0f - k), 0.0f };
            high = { 1.0f / k, -1.0f / k };
            break;
    }
}

/** A note begins at its place in the song. After that the phase stays where a step explains the difference, as hosts round their
    positions: no cycle begins twice. */
void MultiLFO::followSong (double phaseStep)
{
    const auto& stage = stages[active];
    const double position = transport->ppqPosition + songOffset;

    // While the position stands still between calls, the phase goes on by its own steps.
    if (parameters[songLock] == 0.0f || stage[startPhase] == 0.0f || (transport->flags & EngineTimeInfo::playing) == 0
        || position == lastSongPosition)
        return;

    const bool isNew = ! lastSongPosition.has_value();
    lastSongPosition = position;

    // Position 3 with a clockLength of 48 and multiplier 1 is 1.5 cycles; a start phase of 0.25
    // makes it 1.75.
    const double cycles = stage[startPhase] + position * 24.0 / stage[clockLength] * parameters[rateMultiplier];
    const double songPhase = wrapped (currentShape <= Shape::sine ? 2.0 * cycles : 2.0 * cycles - 1.0);

    // The difference is wrapped too, so that 0.99 and -0.99 are 0.02 apart across the cycle's end,
    // not 1.98.
    if (isNew || std::abs (wrapped (songPhase - currentPhase)) > phaseStep)
        currentPhase = songPhase;
}

float MultiLFO::getShapeValue (float step)
{
    const float x = (float) currentPhase, w = (x < lowBreak ? low : x > highBreak ? high : middle).at (x);
    // Four steps give -1, -1/3, 1/3 and 1. The limit is for w = 1, which would fall one step
    // lower.
    const auto stepped = [w] (float numSteps)
    { return std::max (-1.0f, (2.0f * std::ceil (-0.5f * numSteps * w) - 1.0f) / (numSteps - 1.0f)); };

    switch (currentShape)
    {
        // A parabola for each half, which is 0 at w = 0 and 1, and reaches 1 at w = 0.5.
        case Shape::sine: return w * (4.0f - 4.0f * std::abs (w));

        case Shape::fourStepsUp:
        case Shape::fourStepsDown: return stepped (4.0f);

        case Shape::eightStepsUp:
        case Shape::eightStepsDown: return stepped (8.0f);

        case Shape::sampleAndHold: return std::exchange (isNewCycle, false) ? randomBipolar() : parameters[shapeValue];

        case Shape::noise:
            if (std::exchange (isNewCycle, false))
                noiseTarget = randomBipolar();

            return parameters[shapeValue] + (noiseTarget - parameters[shapeValue]) * step;

        default: return w;
    }
}

float MultiLFO::processSample (float)
{
    // Noted before the countdown, so the fade stands still in the last waiting call too.
    const bool isWaiting = delayCounter > 0;

    if (isWaiting)
    {
        --delayCounter;

        if (fadeStep >= 0.0f) // Before a fade out it is heard.
            return parameters[output] = 0.0f;
    }

    if (std::exchange (isDirty, false))
    {
        switchStage();
        updateRate();
        updateShape();
    }

    double step = std::clamp (stepPerCall, 0.0, 1.0);

    if (parameters[tempoSync] >= 0.5f)
    {
        // No more than half a cycle per call, so that subtracting 2 once is enough to bring the
        // phase back. Without a transport the tempo is 120.
        step = std::clamp (stepPerCall * (transport != nullptr ? transport->tempo : 120.0), 0.0, 1.0);

        if (transport != nullptr)
            followSong (step);
    }

    parameters[shapeValue] = getShapeValue ((float) step);
    currentPhase += step;

    if (currentPhase >= 1.0)
    {
        currentPhase -= 2.0;
        isNewCycle = true;
    }

    parameters[output] = parameters[shapeValue] * fadeLevel * parameters[level] * stages[active][depth];

    // Moves on after the output is made, so a fade in begins with 0.
    if (! isWaiting)
        fadeLevel = std::clamp (fadeLevel + fadeStep, 0.0f, 1.0f);

    return parameters[output];
}

} // namespace fennik
