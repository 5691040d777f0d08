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

    /** The next block begins in the phase of the song, without a glide or any other trace of what was set before. */
    void prepare (double sampleRate) noexcept;

    /** Rate, phase offset and offset glide to new values in 10 ms. */
    void setParameters (const Parameters&) noexcept;

    /** Writes values from -1 to 1, plus the offset. Without a position the oscillator keeps its own time, at 120 beats a
        minute in 4/4.
    */
    void renderBlock (const HostPosition&, float* output, int numSamples) noexcept;

private:
    void followHost (const HostPosition&, int numSamples) noexcept;
    void findNextBar (double barStart, double beat, double beatsPerCycle) noexcept;
    void fadeFromLastOutput() noexcept;
    void render (float* output, int numSamples) noexcept;
    bool isRunning() const noexcept;
    bool isFollowing() const noexcept { return isPlaying && parameters.mode != freeRunning; }
    double getIncrement (float rate) const noexcept; ///< in cycles per sample
    void advance() noexcept;
    template <typename GetValue>
    void renderCycles (float* output, int numSamples, GetValue&&) noexcept;
    void applyShape (float* phases, int numSamples) const noexcept;

    Parameters parameters;
    LinearRamp smoothedRate, smoothedPhaseOffset, smoothedOffset, runGain;

    std::optional<float> lastOutput; ///< since prepare()
    float outputBeforeJump = 0.0f;
    LinearRamp jumpFade;             ///< the share that the output before the jump still has
    double sampleRate = 44100.0;

    bool isPlaying = false;
    double expectedTime = 0.0;    ///< where the song should be when the next block begins, in seconds

    double own = 0.0, host = 0.0; ///< how many cycles have gone by, here and in the song
    double syncIncrement = 0.0;   ///< in cycles per sample

    double nextBar = 0.0;         ///< what `host` is when the next bar begins, for cycles that begin anew with it
    static constexpr int never = std::numeric_limits<int>::max();
    int samplesToBar = never;
};

} // namespace corvane
