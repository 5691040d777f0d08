/*
 * Filters several channels at once, one in each lane of SSE vectors. Setters only store values and
 * mark the design as dirty; the next processing call works out new targets, and the settings glide
 * there. processSideBySide sorts the jobs by their number of stages, packs up to eight of a kind
 * into one or two groups of lanes, runs these sample by sample and writes the states back to the
 * filters. getResponse calculates the same loop for a steady wave, from the targets instead of the
 * gliding values.
 */
#include "StateVariableFilterOversample.h"
#include "NanReporter.h"

#include <algorithm>
#include <cmath>
#include <emmintrin.h>
#include <limits>

namespace fennik
{

namespace
{

constexpr int lanesPerGroup = 4, mostLanes = 2 * lanesPerGroup;
constexpr std::size_t stepSize = 16;
constexpr float pi = 3.14159265358979f;

__m128 all (float value) { return _mm_set1_ps (value); }
// Clears the sign bit, the only one that -0.0 has set.
__m128 absolute (__m128 values) { return _mm_andnot_ps (all (-0.0f), values); }

/** 0 for a state that is not finite, or so small that it would soon slow the processor down. */
__m128 healthy (__m128 state)
{
    // Comparisons with NaN are false, so NaN fails the first test, as infinity does, and its mask
    // clears the state.
    const __m128 size = absolute (state), isFinite = _mm_cmple_ps (size, all (std::numeric_limits<float>::max()));
    return _mm_and_ps (state, _mm_and_ps (isFinite, _mm_cmpgt_ps (size, all (1.0e-15f))));
}

} // namespace

/** The filters of four jobs, each in its lane of every vector. */
template <int numStages>
class StateVariableFilterOversample::Lanes
{
public:
    // Each job needs a filter, also in lanes without work of their own. The glides are straight
    // lines within a call; the next call measures the distance again, so over many calls the
    // settings approach their targets ever more slowly.
    void load (const Job* jobs, int numSamples)
    {
        const auto gather = [jobs] (auto&& get)
        { return _mm_setr_ps (get (*jobs[0].filter), get (*jobs[1].filter), get (*jobs[2].filter), get (*jobs[3].filter)); };

        using Filter = const StateVariableFilterOversample;
        __m128 part = gather ([] (Filter& f) { return f.glidePerSample; });

        // After s samples, 1 - part * s of the way is left. With a part of 0.05 and s = 8 that is
        // 0.6, and 0.05 / 0.6 of it is again 0.05 of the whole, so short calls glide like one of
        // 16 samples.
        if (numSamples < (int) stepSize) // The way that is left is shorter, and each sample takes as much as before.
            part = part / (all (1.0f) - part * gather ([] (Filter& f) { return (float) f.stepPosition; }));

        // More than this would overshoot: with 16 samples, a part of 0.1 is cut to 0.0625, which
        // arrives with the last sample.
        part = _mm_min_ps (part, all (1.0f / (float) numSamples));

        const auto gatherGlide = [&] (auto&& get, auto&& getTarget)
        {
            const __m128 value = gather (get);
            return Glide { value, (gather (getTarget) - value) * part };
        };

        coefficient = gatherGlide ([] (Filter& f) { return f.coefficient; }, [] (Filter& f) { return f.coefficientTarget; });
        gain = gatherGlide ([] (Filter& f) { return f.gain; }, [] (Filter& f) { return f.gainTarget; });
        level = gather ([] (Filter& f) { return f.inputLevel; });
        drive = gather ([] (Filter& f) { return f.driveAmount; });
        lowOut = gather ([] (Filter& f) { return f.lowOut; });
        bandOut = gather ([] (Filter& f) { return f.bandOut; });
        highOut = gather ([] (Filter& f) { return f.highOut; });

        for (int i = 0; i < numStages; ++i)
        {
            stages[i].band = gather ([i] (Filter& f) { return f.stages[i].band; });
            stages[i].low = gather ([i] (Filter& f) { return f.stages[i].low; });
            stages[i].damping = gatherGlide ([i] (Filter& f) { return f.stages[i].damping; },
                                             [i] (Filter& f) { return f.stages[i].dampingTarget; });
        }
    }

    // Writes back only what next changes. Targets, level, drive and the mode's outputs stay as the
    // filters have them.
    void store (const Job* jobs) const
    {
        static NanReporter reporter { numStages == 1 ? "SFilter12" : "SFilter24" };

        const auto scatter = [jobs] (__m128 values, auto&& get)
        {
            alignas (16) float lanes[lanesPerGroup];
            _mm_store_ps (lanes, values);

            // Lanes that repeat a job have calculated the same values, so writing them again
            // changes nothing.
            for (int lane = 0; lane < lanesPerGroup; ++lane)
                get (*jobs[lane].filter) = lanes[lane];
        };

        using Filter = StateVariableFilterOversample;
        scatter (coefficient.value, [] (Filter& f) -> float& { return f.coefficient; });
        scatter (gain.value, [] (Filter& f) -> float& { return f.gain; });

        for (int i = 0; i < numStages; ++i)
        {
            scatter (stages[i].damping.value, [i] (Filter& f) -> float& { return f.stages[i].damping; });
            // A bad state would feed itself forever through the loop; set to 0, the filter
            // recovers with the next call.
            scatter (healthy (stages[i].band), [i] (Filter& f) -> float& { return f.stages[i].band; });
            scatter (healthy (stages[i].low), [i] (Filter& f) -> float& { return f.stages[i].low; });
        }

        // Takes the low as it was before healthy replaced it. Infinity minus itself is NaN, as is
        // NaN minus itself, and one such lane is enough to make the sum of all four NaN.
        const __m128 low = stages[numStages - 1].low, difference = low - low; // 0 for every finite number
        const __m128 pairs = difference + _mm_movehl_ps (difference, difference);
        reporter.checkValue (_mm_cvtss_f32 (pairs + _mm_shuffle_ps (pairs, pairs, 1)));
    }

    /** Advances the settings by a sample and filters it. Plain filters are low-passes whose input doesn't move the cutoff; the
        result is the same as without the short cut.
    */
    template <bool arePlain>
    __m128 next (__m128 in)
    {
        const __m128 x = in * level;
        __m128 f = coefficient.next();

        // A cutoff of 0.5 with a drive of 3 goes to 0.8 for an input of 0.2, and to 0 for -0.4.
        // The order of the operands matters: _mm_max_ps returns the second if one is NaN, so f
        // becomes 0 then.
        if (! arePlain)
            f = _mm_min_ps (_mm_max_ps (f + f * drive * x, _mm_setzero_ps()), all (1.0f));

        const __m128 currentGain = gain.next();
        __m128 result = x;

        // The gain applies before each stage, so two stages apply it twice, as getResponse does.
        for (auto& stage : stages)
            result = next<arePlain> (stage, result * currentGain, f);

        return result;
    }

private:
    struct Glide
    {
        __m128 value, step;
        __m128 next() { return value += step; }
    };

    struct Stage
    {
        __m128 band, low;
        Glide damping;
    };

    /** Three times

            high = x - low - (damping + f) * band
            low  = low + f * band
            band = band + f * high, within -1 and 1

        put so that the next band waits for as few operations as possible. The result is the sum of the three.
    */
    template <bool arePlain>
    __m128 next (Stage& stage, __m128 x, __m128 f) const
    {
        __m128 damping = stage.damping.next();

        // With f = 0 the quotient is infinite and the damping stays as it is. updateDesign takes
        // off 0.6 * f instead of 0.55 * f, for f = 1 a limit of 1.4 against 1.45, so settled
        // filters without drive aren't touched here, and the plain way gives the same result.
        if (! arePlain) // The input can move the cutoff to where this damping would make the loop unstable.
            damping = _mm_min_ps (damping, all (2.0f) / f - all (0.55f) * f);

        // The f in feedback stands for the share of the band that the new low would already
        // contain, as high is taken from the old low. Put into the band's line, this gives band *
        // (1 - f * feedback) + f * x - f * low.
        const __m128 feedback = damping + f, kept = all (1.0f) - f * feedback, input = f * x;
        __m128 band = stage.band, low = stage.low, previousBands {}, previousLows {}, bands {}, lows {};

        for (int i = 0; i < 3; ++i)
        {
            previousBands += band;
            previousLows += low;

            // Kept aside because the band's line still needs the old low. The limits are the
            // loop's only nonlinear part without drive, and they turn a NaN into -1.
            const __m128 nextLow = low + f * band;
            band = _mm_min_ps (_mm_max_ps (kept * band + (input - f * low), all (-1.0f)), all (1.0f));
            low = nextLow;

            bands += band;
            lows += low;
        }

        stage.band = band;
        stage.low = low;

        if (arePlain)
            return lows;

        // The sum of the three highs, from the states before each pass: x counts three times, the
        // others once for each pass. So no high has to be calculated within the loop.
        const __m128 highs = all (3.0f) * x - previousLows - feedback * previousBands;
        return lowOut * lows + bandOut * bands + highOut * highs;
    }

    Glide coefficient, gain;
    __m128 level, drive, lowOut, bandOut, highOut;
    Stage stages[numStages];
};

StateVariableFilterOversample::StateVariableFilterOversample (int numberOfStages)
    : AudioObject (numParameters), numStages (numberOfStages)
{
    parameters[cutoff] = 0.5f;
    parameters[level] = 1.0f;
    parameters[smoothing] = 0.02f;
}

// Clears the sound but keeps the settings. The next design is taken over at once, since a new note
// shouldn't glide from the settings of the last.
void StateVariableFilterOversample::reset()
{
    dirty = jumpPending = true;
    stepPosition = 0;

    for (auto& stage : stages)
        stage.band = stage.low = 0.0f;
}

void StateVariableFilterOversample::setParameter (std::size_t index, float value)
{
    if (std::isnan (value))
        value = 0.0f;

    // Repeated values cost no new design. It also keeps the smoothing, which a second design for
    // the same cutoff would take for a change of 0.
    if (value == parameters[index])
        return;

    parameters[index] = value;

    // Level and drive need no design; the next load takes them over without a glide. The drive is
    // squared, so its sign doesn't count: 0.5 and -0.5 both give 0.75.
    if (index == level)
        parameters[level] = inputLevel = std::clamp (value, 0.0f, 1.0f);
    else if (index == drive)
        driveAmount = 3.0f * std::min (value * value, 1.0f);
    else if (index == cutoff || index == resonance || index == mode)
        dirty = true;
}

void StateVariableFilterOversample::updateDesign()
{
    // A cutoff of 0.5 gives 2 sin (pi / 6) = 1, the largest coefficient.
    const float previous = coefficientTarget, c = 2.0f * std::sin (pi / 3.0f * std::clamp (parameters[cutoff], 0.0f, 0.5f));
    coefficientTarget = c;
    // Large moves of the cutoff arrive sooner. With a blockDuration of 0.001, a change of 0.001
    // takes 5.4 percent of the way in a block and one of 0.1 all of it; if only the resonance
    // changes, it is 1 percent.
    parameters[smoothing] = std::min (1.0f, (std::abs (previous - c) * 44100.0f + 10.0f) * blockDuration);
    glidePerSample = parameters[smoothing] * inverseBlockSize;

    // The fourth root makes low settings count: a resonance of 0.0625 already halves the damping
    // from 2 to 1, and 1 leaves none. The limit falls below 2 only for high cutoffs, to 1.4 at c =
    // 1.
    const float r = std::clamp (parameters[resonance], 0.0f, 1.0f), limit = std::min (2.0f, 2.0f / c - 0.6f * c);
    stages[0].dampingTarget = std::min (2.0f - 2.0f * std::sqrt (std::sqrt (r)), limit);
    stages[1].dampingTarget = limit;

    // Rounds to the nearest mode. The clamp keeps the conversion to int defined and leaves -1 and
    // 4 for values out of range, which name no mode and so end up as low-pass.
    const auto currentMode = (Mode) (int) std::floor (std::clamp (parameters[mode], -1.0f, 4.0f) + 0.5f);
    const bool isNotch = currentMode == Mode::notch;
    bandOut = currentMode == Mode::bandPass ? 1.0f : 0.0f;
    highOut = currentMode == Mode::highPass || isNotch ? 1.0f : 0.0f;
    lowOut = bandOut + highOut == 0.0f || isNotch ? 1.0f : 0.0f;

    // For a constant input the low settles at the input, so its three passes add up to 3, and 0.25
    // makes 0.75 of it. This gain is the same for all cutoffs and is set without a glide.
    switch (currentMode)
    {
        case Mode::bandPass: gainTarget = (2.0f - c) / 2.0f; break;
        case Mode::highPass: gainTarget = (4.0f - c * c) / 4.0f; break;
        case Mode::notch: gainTarget = (4.0f - c * c) / 16.0f; break;
        default: gain = gainTarget = 0.25f;
    }

    // Comes after the switch, as it copies the gain target chosen there.
    if (jumpPending)
    {
        coefficient = coefficientTarget;
        gain = gainTarget;

        for (auto& stage : stages)
            stage.damping = stage.dampingTarget;
    }

    dirty = jumpPending = false;
}

void StateVariableFilterOversample::processChannel (const float* in, float* out, std::size_t numSamples)
{
    const Job job { this, in, out };
    processSideBySide (&job, 1, numSamples);
}

// The return for 0 samples also guards load, which divides by their number. A group reads its
// inputs for a sample before it writes, so a job may work in place, but one that reads another's
// output in the same group would get the old samples.
void StateVariableFilterOversample::processSideBySide (const Job* jobs, std::size_t numJobs, std::size_t numSamples)
{
    if (numSamples == 0)
        return;

    processThoseWith<1> (jobs, numJobs, numSamples);
    processThoseWith<2> (jobs, numJobs, numSamples);
}

template <int numStages>
void StateVariableFilterOversample::processThoseWith (const Job* jobs, std::size_t numJobs, std::size_t numSamples)
{
    // Has the full size even for few jobs, because processAlike fills it up to the end.
    Job alike[mostLanes];
    int numAlike = 0;

    for (std::size_t i = 0; i < numJobs; ++i)
    {
        if (jobs[i].filter->numStages == numStages)
            alike[numAlike++] = jobs[i];

        // The last job ends the batch even if it is of the other kind. Eleven alike go as 8 and 3.
        if (numAlike == mostLanes || (i == numJobs - 1 && numAlike > 0))
        {
            processAlike<numStages> (alike, numAlike, numSamples);
            numAlike = 0;
        }
    }
}

/** Up to eight filters of one kind. */
template <int numStages>
void StateVariableFilterOversample::processAlike (Job* jobs, int numJobs, std::size_t numSamples)
{
    // One answer for the whole batch: a single filter with drive or another mode sends all of them
    // the longer way, which costs time but doesn't change their sound.
    bool arePlain = true;

    for (int i = 0; i < numJobs; ++i)
    {
        auto& filter = *jobs[i].filter;

        if (filter.dirty)
            filter.updateDesign();

        arePlain = arePlain && filter.driveAmount == 0.0f && filter.bandOut + filter.highOut == 0.0f;
    }

    std::fill (jobs + numJobs, jobs + mostLanes, jobs[numJobs - 1]); // Lanes without a job repeat the last one.

    if (numJobs <= lanesPerGroup)
        arePlain ? process<numStages, 1, true> (jobs, numSamples) : process<numStages, 1, false> (jobs, numSamples);
    else
        arePlain ? process<numStages, 2, true> (jobs, numSamples) : process<numStages, 2, false> (jobs, numSamples);

    // Counts only real jobs, as a repeated one would move its filter on twice. Calls of 8 and 8
    // samples lead to 8 and back to 0; multiples of 16 wouldn't change the position.
    if (numSamples % stepSize != 0)
        for (int i = 0; i < numJobs; ++i)
            jobs[i].filter->stepPosition = (jobs[i].filter->stepPosition + numSamples) % stepSize;
}

template <int numStages, int numGroups, bool arePlain>
void StateVariableFilterOversample::process (const Job* jobs, std::size_t numSamples)
{
    Lanes<numStages> groups[numGroups];

    for (int group = 0; group < numGroups; ++group)
        groups[group].load (jobs + group * lanesPerGroup, (int) numSamples);

    // The groups take turns within a sample, so the processor can work on one while the other
    // waits for its loop.
    for (std::size_t i = 0; i < numSamples; ++i)
        for (int group = 0; group < numGroups; ++group)
        {
            const Job* const job = jobs + group * lanesPerGroup;
            const __m128 in = _mm_setr_ps (job[0].in[i], job[1].in[i], job[2].in[i], job[3].in[i]);

            alignas (16) float out[lanesPerGroup];
            _mm_store_ps (out, groups[group].template next<arePlain> (in));

            for (int lane = 0; lane < lanesPerGroup; ++lane)
                job[lane].out[i] = out[lane];
        }

    for (int group = 0; group < numGroups; ++group)
        groups[group].store (jobs + group * lanesPerGroup);
}

// Can renew the design and thereby change the filter, so it must not run while another thread
// processes it.
std::complex<float> StateVariableFilterOversample::getResponse (float frequency)
{
    using Number = std::complex<double>;

    if (dirty)
        updateDesign();

    struct State
    {
        Number band, low, out;
    };

    // A sample of a stage, as Lanes::next has it
    const double f = coefficientTarget;
    // Without drive and limits a sample is linear in state and input. Three calls, each with a
    // single 1, therefore tell all about it.
    const auto advance = [&] (State state, double x, double damping)
    {
        const double feedback = damping + f;
        Number out;

        for (int i = 0; i < 3; ++i)
        {
            const Number high = x - state.low - feedback * state.band, low = state.low + f * state.band;
            state = { state.band + f * high, low, {} };
            out += (double) lowOut * state.low + (double) bandOut * state.band + (double) highOut * high;
        }

        return State { state.band, state.low, out };
    };

    const Number z = std::polar (1.0, 2.0 * 3.14159265358979 * frequency);
    Number response = inputLevel;

    for (int i = 0; i < numStages; ++i)
    {
        // A steady wave turns the state by z with each sample: z s = s1 band + s2 low + fromInput
        const double damping = stages[i].dampingTarget;
        const auto fromBand = advance ({ 1.0, 0.0, {} }, 0.0, damping), fromLow = advance ({ 0.0, 1.0, {} }, 0.0, damping);
        const auto fromInput = advance ({}, 1.0, damping);
        // Solves the two equations for band and low by Cramer's rule.
        const Number determinant = (z - fromBand.band) * (z - fromLow.low) - fromLow.band * fromBand.low;
        const Number band = (fromInput.band * (z - fromLow.low) + fromLow.band * fromInput.low) / determinant;
        const Number low = (fromInput.low * (z - fromBand.band) + fromBand.low * fromInput.band) / determinant;

        // The output is linear too, so the steady state weights the outputs of the three calls. At
        // frequency 0 a low-pass gives 3 * 0.25 = 0.75 for each stage, times the input level.
        response *= (double) gainTarget * (band * fromBand.out + low * fromLow.out + fromInput.out);
    }

    return (std::complex<float>) response;
}

StereoStateVariableFilterOversample::StereoStateVariableFilterOversample (int numberOfStages)
    : StateVariableFilterOversample (numberOfStages), right (numberOfStages)
{
    numOutputChannels = 2;
}

void StereoStateVariableFilterOversample::prepare (std::size_t newBlockSize, float newSampleRate)
{
    StateVariableFilterOversample::prepare (newBlockSize, newSampleRate);
    right.prepare (newBlockSize, newSampleRate);
}

// The inherited noteOn calls this one, so a note clears both channels.
void StereoStateVariableFilterOversample::reset()
{
    StateVariableFilterOversample::reset();
    right.reset();
}

void StereoStateVariableFilterOversample::setParameter (std::size_t index, float value)
{
    StateVariableFilterOversample::setParameter (index, value);
    right.setParameter (index, value);
}

void StereoStateVariableFilterOversample::process (const float* const* in, float* const* out, std::size_t numSamples)
{
    // Both filters have the same number of stages and share a group, whose other two lanes repeat
    // the right one.
    const Job jobs[] { { this, in[0], out[0] }, { &right, in[1], out[1] } };
    processSideBySide (jobs, 2, numSamples);
}

} // namespace fennik
