#pragma once

#include <cstddef>
#include <cstdint>

namespace fennik
{

/** Makes a new modulation source of two others, A and B, once in each step of 16 samples.

    The first operations are formulas. The others remember: B is their speed, A what they smooth, sample or delay.
*/
class Modifier
{
public:
    /** By the numbers that documents store. Those in between multiply. */
    enum class Operation : std::uint8_t
    {
        multiply,
        minimum,
        maximum,
        average,
        absolute,
        absoluteOffset, ///< A mirrored at B to what lies above it
        unipolarize,
        compare, ///< 1 unless B is greater
        linearToExponential,
        linearToLogarithmic,
        square,
        cube,
        steps,
        reverse,
        threshold,
        saturate,
        filter = 18,
        lag,
        ramp,
        sampleAndHold,
        sampleAndHoldClocked,
        delay,
        delayClocked
    };

    static constexpr bool isDelay (Operation o) noexcept    { return o == Operation::delay || o == Operation::delayClocked; }

    /** How time passes in steps. */
    struct Time
    {
        float stepsPerSecond;
        float midiClocksPerStep; ///< 24 to a quarter note
    };

    /** What a delay keeps. */
    struct Line
    {
        float* values = nullptr;
        std::size_t length = 0;
    };

    /** Forgets everything. Without a line, a delay lets A pass. */
    void start (Operation, Line) noexcept;

    Operation getOperation() const noexcept                 { return operation; }

    float process (float a, float b, const Time&) noexcept;

private:
    float smooth (float a, float b, const Time&) noexcept;
    float sample (float a, double rate) noexcept;
    float delay (float a, float numSteps) noexcept;

    Operation operation = Operation::multiply;
    Line line;
    std::size_t numWritten = 0;
    float state = 0.0f;
    float lastB = 0.0f, coefficient = 0.0f;
    double phase = 0.0;
};

} // namespace fennik
