/*
 * Computes one value from A and B per step, with a switch over the operation that start() has set.
 * The formulas are answered on the spot, while smooth(), sample() and delay() carry state from
 * step to step. They share the state variable, so start() has to run before another operation
 * takes over. A delay works in memory that the caller supplies and that must outlast its use here.
 */
#include "instrument/engine/Modifier.h"

#include "instrument/common/NumberFunctions.h"
#include "instrument/engine/ValueConverters.h"

#include <limits>

namespace fennik
{

namespace
{

constexpr float samplesPerStep = 16.0f;

/** The part of the way to A that a filter goes in a step: as much as its cutoff is of the sample rate. */
float getFilterCoefficient (float b, const Modifier::Time& time)
{
    return std::min (1.0f, noteToFrequency (toCutoffNote (b), 880.0f / (samplesPerStep * time.stepsPerSecond)));
}

/** How far a ramp gets in a step. From 0 to 1 it takes up to a minute. */
float getRampStep (float b, const Modifier::Time& time)
{
    // The time grows with the fourth power of B: 1 gives 60 seconds, 0.5 gives 60 / 16 = 3.75
    // seconds.
    return b == 0.0f ? 1.0f : std::min (2.0f, 1.0f / (60.0f * b * b * b * b * time.stepsPerSecond));
}

float toLogarithm (float a)
{
    // The offset keeps the logarithm finite at 0. The factors bring 0 to about 0 and 1 to about 1;
    // negative input is mirrored.
    const auto result = std::log10 (std::abs (a) + 0.0125f) * 0.5255f + 1.0f;
    return a < 0.0f ? -result : result;
}

} // namespace

void Modifier::start (Operation newOperation, Line newLine) noexcept
{
    operation = newOperation;
    line = newLine;
    // The line isn't wiped. With the count at 0, delay() reads only what was written since.
    numWritten = 0;
    state = 0.0f;
    lastB = std::numeric_limits<float>::quiet_NaN(); // differs from any number
    // A full phase makes sample() take its first value at once.
    phase = 1.0;
}

float Modifier::process (float a, float b, const Time& time) noexcept
{
    switch (operation)
    {
        case Operation::minimum:             return std::min (a, b);
        case Operation::maximum:             return std::max (a, b);
        case Operation::average:             return 0.5f * (a + b);
        case Operation::absolute:            return std::abs (a);
        case Operation::absoluteOffset:      return std::abs (b - a) + b;
        case Operation::unipolarize:         return 0.5f * a + 0.5f;
        case Operation::compare:             return b > a ? 0.0f : 1.0f;
        case Operation::linearToExponential: return std::copysign (levelToGain (std::abs (a)), a);
        case Operation::linearToLogarithmic: return toLogarithm (a);
        case Operation::square:              return a * std::abs (a);
        case Operation::cube:                return a * a * a;
        case Operation::reverse:             return a < 0.0f ? -1.0f - a : 1.0f - a;
        case Operation::threshold:           return a < b ? 0.0f : a;
        case Operation::saturate:            return std::clamp (100.0f * a * b, -1.0f, 1.0f);

        case Operation::steps:
        {
            // At least one step, so that B = 0 doesn't divide by zero. With B = 0.045 there are 4,
            // and A = 0.6 becomes round (2.4) / 4 = 0.5.
            const auto number = std::clamp (std::floor (100.0f * std::abs (b)), 1.0f, 100.0f);
            return std::round (a * number) / number;
        }

        case Operation::filter:
        case Operation::lag:
        case Operation::ramp:                return smooth (a, b, time);

        case Operation::sampleAndHold:       return sample (a, toLfoRate (std::abs (b)) / time.stepsPerSecond);
        case Operation::sampleAndHoldClocked: return sample (a, time.midiClocksPerStep / toMidiClocks (std::abs (b)));
        case Operation::delay:               return delay (a, b * b * time.stepsPerSecond);
        case Operation::delayClocked:        return delay (a, toMidiClocks (b) / time.midiClocksPerStep);
        default:                             return a * b;
    }
}

float Modifier::smooth (float a, float b, const Time& time) noexcept
{
    if (b != lastB)
    {
        lastB = b;
        coefficient = operation == Operation::filter ? getFilterCoefficient (b, time) : getRampStep (b, time);
    }

    switch (operation)
    {
        case Operation::filter: return state += coefficient * (a - state);
        case Operation::ramp:   return state = a > 0.0f ? std::min (1.0f, state + coefficient) : 0.0f;
        // The lag moves towards A by no more than the coefficient in a step.
        default:                return state = std::clamp (std::clamp (a, state - coefficient, state + coefficient), -1.0f, 1.0f);
    }
}

float Modifier::sample (float a, double rate) noexcept
{
    if (phase >= 1.0)
    {
        state = a;
        // Keeping the fraction holds the average rate. At 0.25, a value lasts 4 steps.
        phase -= std::floor (phase);
    }

    phase += rate;
    return state;
}

/** What was before the start is silent. */
float Modifier::delay (float a, float numSteps) noexcept
{
    if (line.length == 0)
        return a;

    // A line of 4 values reaches back 3 steps at most. As A is written before the reading, a
    // distance of 0 returns A itself.
    const auto distance = (std::size_t) std::min (numSteps, (float) (line.length - 1));
    line.values[numWritten % line.length] = a;

    const auto result = distance <= numWritten ? line.values[(numWritten - distance) % line.length] : 0.0f;
    ++numWritten;
    return result;
}

} // namespace fennik
