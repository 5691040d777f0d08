#pragma once

#include "HostPosition.h"
#include "LinearRamp.h"
#include "TempoDivision.h"

#include <limits>
#include <optional>

namespace corvane
{

/** A low-frequency oscillator that stays in phase with the song.

    Call setParameters() and then renderBlock() once for each block. While the transport runs, the phase belongs to the
    song position: it jumps there on a start or a locate, and otherwise runs a quarter faster or slower until it is
    back. While the transport stands, the oscillator runs on by itself. The output gets over a jump or a new shape in
    10 ms.

    Random values belong to the cycles of the song: they are the same ones whenever it is played, and in all oscillators.
*/
class SyncedLFO
{
public:
    enum Mode { freeRunning, lockedToTime, lockedToTempo };
    enum Shape { sine, triangle, sawUp, sawDown, pulse, sampleAndHold };

    struct Parameters
    {
        /** In Hz, for the modes that don't follow the tempo. Up to 0.05 Hz the phase stands still; 0 gives silence. */
        float rate = 0.0f;

        /** Added to the phase, in cycles. */
        float phaseOffset = 0.0f;

        /** Added to the output. */
        float offset = 0.0f;

        /** The length of a cycle in the mode lockedToTempo; an "off" division gives silence. */
        TempoDivision division;

        int mode = freeRunning;
        int shape = sine;

        /** The part of a cycle for which a pulse is high. */
        float pulseWidth = 0.0f;
    };

    /** Ends all glides. The phase stays where it is. */
    void prepare (double sampleRate) noexcept;

    /** Goes on in the phase of the song, without a glide or any other trace of what was set before. */
    void restart() noexcept;

    /** Rate, phase offset and offset glide to new values in 10 ms. */
    void setParameters (const Parameters&) noexcept;

    /** Writes values from -1 to 1, plus the offset. Without a position the oscillator keeps its own time, at 120 beats a
        minute in 4/4.
    */
    void renderBlock (const HostPosition&, float* output, int numSamples) noexcept;

private:
    /** A place in an endless row of cycles. */
    struct Place
    {
        double phase = 0.0; ///< 0 to 1
        juce::int64 cycle = 0;

        void move (double cycles) noexcept;
    };

    void followHost (const HostPosition&, int numSamples) noexcept;
    static Place getPlaceInBar (double barStart, double cycles) noexcept;
    void findNextBar (double barStart, double beat, double beatsPerCycle) noexcept;
    void fadeFromLastOutput() noexcept;
    void render (float* output, int numSamples) noexcept;
    bool isRunning() const noexcept;
    bool isFollowing() const noexcept { return isPlaying && parameters.mode != freeRunning; }
    double getIncrement (float rate) const noexcept; ///< in cycles per sample
    void advance() noexcept;
    void renderPhases (float* output, int numSamples) noexcept;
    void applyShape (float* phases, int numSamples) noexcept;
    void applySampleAndHold (float* phases, int numSamples) const noexcept;

    Parameters parameters;
    LinearRamp smoothedRate, smoothedPhaseOffset, smoothedOffset, runGain;

    std::optional<float> lastOutput; ///< since prepare()
    float outputBeforeJump = 0.0f;
    LinearRamp jumpFade;             ///< the share that the output before the jump still has
    double sampleRate = 44100.0;

    bool isPlaying = false, isStarting = false;

    /** Where the song should be when the next block begins, in seconds. */
    double expectedTime = std::numeric_limits<double>::lowest();

    Place own, host;
    double syncIncrement = 0.0; ///< in cycles per sample

    /** Where the song is when the next bar begins, for cycles that begin anew with it. */
    Place nextBar;
    static constexpr int never = std::numeric_limits<int>::max();
    int samplesToBar = never;
};

} // namespace corvane
