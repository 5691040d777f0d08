/*
 * Makes signals and measures them with functions that share no state and partly build on one
 * another: largestStep compares two slices, and response divides two partials.
 */
#include "Signals.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

namespace host
{

namespace
{

constexpr double twoPi = 6.283185307179586;

} // namespace

Signal silence (int numSamples) { return constant (0.0f, numSamples); }

Signal constant (float value, int numSamples) { return Signal ((size_t) numSamples, value); }

Signal impulse (int numSamples, int position, float height)
{
    auto signal = silence (numSamples);
    signal.at ((size_t) position) = height;
    return signal;
}

Signal sine (double frequencyHz, float peakValue, int numSamples, double sampleRate, double phaseRadians)
{
    Signal signal ((size_t) numSamples);

    for (int i = 0; i < numSamples; ++i)
        signal[(size_t) i] = (float) (peakValue * std::sin (twoPi * frequencyHz * i / sampleRate + phaseRadians));

    return signal;
}

Signal noise (float peakValue, int numSamples, unsigned seed)
{
    Signal signal ((size_t) numSamples);
    // Unsigned arithmetic wraps at 64 bits by rule, so a seed gives the same sequence on each
    // platform.
    std::uint64_t state = seed * 0x9e3779b97f4a7c15u + 1;

    for (auto& sample : signal)
    {
        state = state * 6364136223846793005u + 1442695040888963407u;
        // The upper 24 bits, divided by 2^23, lie from 0 to just under 2: 12582912 gives 1.5 and
        // thus half the peak.
        sample = peakValue * (float) ((double) (state >> 40) / (1 << 23) - 1.0);
    }

    return signal;
}

Channels onChannels (int numChannels, const Signal& signal) { return Channels ((size_t) numChannels, signal); }

Signal slice (const Signal& signal, int start, int length)
{
    // The start must not be negative; beyond the end it gives an empty signal. Of 48000 samples, a
    // slice of 2000 from 47000 on has the 1000 that are left.
    const auto from = signal.begin() + std::min (start, (int) signal.size());
    return Signal (from, length < 0 ? signal.end() : from + std::min (length, (int) (signal.end() - from)));
}

float peak (const Signal& signal)
{
    float largest = 0.0f;

    // A NaN leaves the largest value as it is, so isFinite has to find those.
    for (auto sample : signal)
        largest = std::max (largest, std::abs (sample));

    return largest;
}

double rms (const Signal& signal)
{
    double sum = 0.0;

    for (auto sample : signal)
        sum += (double) sample * sample;

    return signal.empty() ? 0.0 : std::sqrt (sum / (double) signal.size());
}

bool isFinite (const Signal& signal)
{
    return std::all_of (signal.begin(), signal.end(), [] (float sample) { return std::isfinite (sample); });
}

float maxDifference (const Signal& a, const Signal& b)
{
    if (a.size() != b.size())
        return std::numeric_limits<float>::infinity();

    float largest = 0.0f;

    for (size_t i = 0; i < a.size(); ++i)
    {
        const auto difference = std::abs (a[i] - b[i]);

        if (! (difference <= largest)) // a NaN counts as the largest difference of all
            largest = std::isnan (difference) ? std::numeric_limits<float>::infinity() : difference;
    }

    return largest;
}

float largestStep (const Signal& signal)
{
    // Each sample meets its predecessor: 1, 4, 2 compares 4, 2 with 1, 4 and gives 3.
    return signal.size() < 2 ? 0.0f : maxDifference (slice (signal, 1), slice (signal, 0, (int) signal.size() - 1));
}

std::complex<double> partial (const Signal& signal, double frequencyHz, double sampleRate)
{
    std::complex<double> sum;

    for (size_t i = 0; i < signal.size(); ++i)
        sum += (double) signal[i] * std::polar (1.0, -twoPi * frequencyHz * (double) i / sampleRate);

    // For a sine of peak A and phase p over n samples of whole periods, the sum is A * n / 2i *
    // e^(ip), so this factor leaves A and p. An empty signal gives NaN.
    return std::complex<double> (0.0, 2.0) * sum / (double) signal.size();
}

std::complex<double> response (const Signal& input, const Signal& output, double frequencyHz, double sampleRate)
{
    // The input must contain the frequency, or this divides by almost nothing.
    return partial (output, frequencyHz, sampleRate) / partial (input, frequencyHz, sampleRate);
}

// A gain of 0.5 gives about -6 dB, 0 gives minus infinity.
double toDb (double gain) { return 20.0 * std::log10 (gain); }

} // namespace host
