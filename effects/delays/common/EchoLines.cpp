/*
 * Runs a stereo feedback echo: the input goes into two delay lines together with what they give
 * back, and the output is the echoes alone. process() cuts a block into runs; processRun() works
 * out the delays and feedbacks of a run, then reads, mixes and writes in pieces no longer than the
 * shortest delay. prepare() has to come first, as it sizes the lines, while set() only moves the
 * targets of glides.
 */
#include "EchoLines.h"

#include <limits>

namespace corvane
{

namespace
{

/** Full scale at the highest input gain, 36 dB. Loops that amplify end here. */
constexpr float loudestSample = 63.1f;

} // namespace

void EchoLines::prepare (double sampleRate, double longestSeconds)
{
    rate = sampleRate;
    samplesPerSecond = sampleRate - 1.0;
    longestDelay = std::ceil (sampleRate * longestSeconds);

    for (auto& line : lines)
        line.memory.prepare ((int) longestDelay);

    // Comes last, since it writes into the lines and uses the rate.
    restart();
}

void EchoLines::restart() noexcept
{
    for (auto& line : lines)
    {
        line.memory.forget();
        line.samples.prepare (rate);
        line.feedback.prepareToStart (rate, 0.01);
        line.crossFeedback.prepareToStart (rate, 0.01);
    }
}

void EchoLines::set (const Sides& sides) noexcept
{
    for (size_t i = 0; i < lines.size(); ++i)
    {
        auto& line = lines[i];
        line.samples.setTarget (sides[i].delaySeconds * samplesPerSecond);
        line.feedback.setTarget (sides[i].feedback);
        line.crossFeedback.setTarget (sides[i].crossFeedback);
    }
}

void EchoLines::process (float* left, float* right, const float* extraSeconds, int numSamples) noexcept
{
    for (int start = 0; start < numSamples; start += maxRun)
        processRun (left + start, right + start, extraSeconds != nullptr ? extraSeconds + start : nullptr,
                    std::min (maxRun, numSamples - start));
}

void EchoLines::processRun (float* left, float* right, const float* extraSeconds, int count) noexcept
{
    double delays[2][maxRun], shortest = maxRun;
    float feedbacks[2][maxRun], crossFeedbacks[2][maxRun], echoes[2][maxRun], fed[maxRun];
    // Asked before the fills, which may bring a glide to its end: the run in which it ends still
    // needs a delay for each sample.
    const bool isMoving = extraSeconds != nullptr || lines[0].samples.isGliding() || lines[1].samples.isGliding();
    const auto numDelays = isMoving ? count : 1;

    for (size_t side = 0; side < 2; ++side)
    {
        auto& line = lines[side];
        line.feedback.fill (feedbacks[side], count);
        line.crossFeedback.fill (crossFeedbacks[side], count);
        line.samples.fill (delays[side], numDelays);

        for (int i = 0; i < numDelays; ++i)
        {
            const auto extra = extraSeconds != nullptr ? extraSeconds[i] * samplesPerSecond : 0.0;
            // With one sample at least, the loop below moves on at each turn; the upper bound is
            // what the lines have room for.
            delays[side][i] = std::min (longestDelay, std::max (1.0, delays[side][i] + extra));
            shortest = std::min (shortest, delays[side][i]);
        }
    }

    // No echo may be asked for before it is written.
    for (int done = 0, now; done < count; done += now)
    {
        // If the shortest delay is 10.7 samples, a run of 64 goes in six pieces of 10 and one of
        // 4.
        now = std::min ((int) shortest, count - done);

        // Both echoes are read before either line is written, since each side's sum takes the
        // other's echo too.
        for (size_t side = 0; side < 2; ++side)
        {
            if (isMoving)
                lines[side].memory.read (delays[side] + done, echoes[side], now);
            else
                lines[side].memory.read (delays[side][0], echoes[side], now);
        }

        for (size_t side = 0; side < 2; ++side)
        {
            auto* samples = (side == 0 ? left : right) + done;
            const auto *own = echoes[side], *other = echoes[1 - side];

            for (int i = 0; i < now; ++i)
            {
                const auto sum = samples[i] + feedbacks[side][done + i] * own[i] + crossFeedbacks[side][done + i] * other[i];
                fed[i] = std::min (loudestSample, std::max (-loudestSample, sum));
            }

            lines[side].memory.write (fed, now);
            // The echo replaces the input only after the sum has used it.
            std::copy_n (own, now, samples);
        }
    }
}

double EchoLines::getTailSeconds (const Sides& sides) noexcept
{
    constexpr double fall = 3.16e-5;

    // The larger eigenvalue of the feedbacks' sizes: what the loudest mixture of both echoes keeps on each way round
    const double left = std::abs (sides[0].feedback), right = std::abs (sides[1].feedback);
    const double across = std::abs (sides[0].crossFeedback * sides[1].crossFeedback);
    const auto kept = 0.5 * (left + right + std::sqrt ((left - right) * (left - right) + 4.0 * across));

    if (kept >= 1.0)
        return std::numeric_limits<double>::infinity();

    // Solves kept ^ repeats = fall. Feedbacks of 0.5 with cross feedbacks of 0.2 keep 0.7, which
    // gives about 29 repeats. Without feedback, log (0) is avoided.
    const auto repeats = kept > fall ? std::log (fall) / std::log (kept) : 1.0;
    // One delay more for the first echo: with 0.5 s and 29 repeats, about 15 s.
    return std::max (sides[0].delaySeconds, sides[1].delaySeconds) * (1.0 + repeats);
}

} // namespace corvane
