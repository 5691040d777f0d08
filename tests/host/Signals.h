#pragma once

#include <complex>
#include <cstddef>
#include <vector>

namespace host
{

using Signal = std::vector<float>;
using Channels = std::vector<Signal>;

// Signals
Signal silence (int numSamples);
Signal constant (float value, int numSamples);
Signal impulse (int numSamples, int position = 0, float height = 1.0f);
Signal sine (double frequencyHz, float peak, int numSamples, double sampleRate = 48000.0, double phaseRadians = 0.0);

/** White, evenly spread between -peak and peak; the same seed gives the same samples everywhere. */
Signal noise (float peak, int numSamples, unsigned seed = 1);

/** The same signal on several channels. */
Channels onChannels (int numChannels, const Signal&);
inline Channels stereo (const Signal& both) { return { both, both }; }

/** Part of a signal; a negative length reaches to its end. */
Signal slice (const Signal&, int start, int length = -1);

// Measures
float peak (const Signal&);
double rms (const Signal&);
bool isFinite (const Signal&);
float maxDifference (const Signal&, const Signal&); ///< infinite when the lengths differ
float largestStep (const Signal&);                  ///< between neighbouring samples

/** What a sine of this frequency contributes: abs is its peak, arg its phase against sine() from the first sample on.
    Exact for whole periods; otherwise take many of them.
*/
std::complex<double> partial (const Signal&, double frequencyHz, double sampleRate = 48000.0);

/** Gain and phase shift from the input to the output at a frequency. */
std::complex<double> response (const Signal& input, const Signal& output, double frequencyHz, double sampleRate = 48000.0);

double toDb (double gain);

} // namespace host
