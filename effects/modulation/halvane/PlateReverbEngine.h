#pragma once

#include "DelayHistory.h"
#include "StateVariableLowpass.h"
#include "effects/framework/LinearRamp.h"

#include <array>

namespace corvane
{

/** A stereo plate.

        left, right -> low-pass -+-> a line with seven taps for each side ------------------> early reflections
                                 +-> mono -> predelay -> 4 allpasses -+-> left half  -+
                                                                      +-> right half -+-> 7 taps a side -> late sound

    Each half of the tank is allpass, delay, low-pass, allpass, delay, and feeds the other half.
*/
class PlateReverbEngine
{
public:
    static constexpr double longestPredelaySeconds = 0.2;

    struct Settings
    {
        float bandwidthHz = 18500.0f;      ///< cutoff of the input
        float dampingHz = 18500.0f;        ///< cutoff inside the tank
        float predelaySeconds = 0.0f;      ///< 0 to the longest
        float density = 0.4f;              ///< coefficient of each half's first allpass
        float decay = 0.4f;                ///< gain from one half to the other, below 1
        float size = 1.0f;                 ///< factor on the tank's times, 0.05 to 1
        float earlyLateMix = 1.0f;         ///< 0: early reflections only, 1: late sound only
        float mix = 1.0f;                  ///< 0: dry only, 1: wet only
        float gain = 1.0f;                 ///< of dry and wet alike
    };

    /** Makes room for the rate, silences everything and jumps to the settings that were last set. */
    void prepare (double sampleRate);

    /** New values are reached within 10 ms. A new size takes the late sound away in that time and begins anew. */
    void set (const Settings&) noexcept;

    /** Input and output may be the same. */
    void process (const float* const* input, float* const* output, int numSamples) noexcept;

    /** How long the tail takes to fall by 90 dB at the frequency that lasts longest. */
    static double getTailSeconds (const Settings&) noexcept;

private:
    enum LineIndex
    {
        predelayLine, diffuser1, diffuser2, diffuser3, diffuser4,
        leftAllpass1, leftDelay1, leftAllpass2, leftDelay2,
        rightAllpass1, rightDelay1, rightAllpass2, rightDelay2,
        earlyLeft, earlyRight, numLines
    };

    struct Line
    {
        DelayHistory history;
        int length = 1;
        const float* block = nullptr; ///< what the current chunk has written
    };

    /** A place on a line, counted in seconds back from the line's end. */
    struct Tap
    {
        LineIndex line;
        double secondsFromEnd;
        float gain;
    };

    struct TapRead
    {
        LineIndex line;
        int delay;
        float gain;
    };

    static constexpr int maxChunk = 64, numEarlyTaps = 6, numLateTaps = 7;
    using Chunk = std::array<float, maxChunk>;

    static const double lineSeconds[numLines];
    static const Tap earlyTaps[2][numEarlyTaps], lateTaps[2][numLateTaps];

    static Chunk next (LinearRamp&, int count) noexcept;

    void layOutTank() noexcept;
    TapRead layOut (const Tap&, double samplesPerSecond) const noexcept;
    int getPredelaySamples() const noexcept;

    void processChunk (const float* const* input, float* const* output, int count) noexcept;
    void diffuseInput (Chunk& mono, int count) noexcept;
    void runTank (const Chunk& input, int count) noexcept;

    void write (LineIndex, const Chunk&, int count) noexcept;
    void delay (LineIndex, Chunk&, int count) noexcept;
    void allpass (LineIndex, Chunk&, const Chunk& coefficients, int count) noexcept;

    template <size_t numTaps>
    void addTaps (const std::array<TapRead, numTaps>&, Chunk& sum, int count) const noexcept;

    Settings settings;
    double sampleRate = 44100.0;
    int chunkSize = 1; ///< no longer than the tank's shortest line, so that a chunk never needs its own output

    std::array<Line, numLines> lines;
    std::array<TapRead, numEarlyTaps + 1> earlyReads[2]; ///< the last one is the line's end
    std::array<TapRead, numLateTaps> lateReads[2];
    StateVariableLowpass inputFilter, tankFilter;
    LinearRamp bandwidthHz, dampingHz, density, decay, earlyLateMix, mix, gain;

    // A line can't change its length without a tear, so the old length fades out.
    float tankSize = 1.0f;
    LinearRamp tankLevel { 1.0f };
    int predelay = 1, lastPredelay = 1;
    LinearRamp predelayFade { 1.0f };   ///< 0: the last one, 1: the new one
};

} // namespace corvane
