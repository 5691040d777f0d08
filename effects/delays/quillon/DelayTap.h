#pragma once

#include "effects/delays/common/CutFilters.h"
#include "DelayReader.h"
#include "PitchShifter.h"
#include "SidePlacement.h"

namespace corvane
{

/** delay -> cut filters -> transposition -> pan, spread, flip and level */
class DelayTap
{
public:
    static constexpr float silentDb = -100.0f;

    struct Settings
    {
        double delaySeconds = 0.5;
        bool followsTempo = false;

        bool isFiltered = false;
        float lowCutHz = 20.0f, highCutHz = 20000.0f, resonance = 1.0f;

        bool isTransposed = false;
        float semitones = 0.0f;

        bool isFlipped = false;
        float pan = 0.0f, spread = 1.0f; ///< see SidePlacement
        float levelDb = 0.0f;
        float feedbackDb = silentDb;     ///< of what goes from the tap's output back into the delay memory

        bool operator== (const Settings&) const noexcept;
    };

    /** Starts with an empty delay memory and with the last settings. */
    void prepare (double sampleRate);

    /** A tap comes and goes within 10 ms. Times are those of the delay memory. */
    void switchOn (const Settings&, std::int64_t now) noexcept;
    void switchOff (std::int64_t now) noexcept;

    /** Switched off and faded out; rendering would change nothing. */
    bool isSilent() const noexcept { return ! isOn && placement.getFramesLeft() == 0; }

    /** Such a tap is rendered before the memory is written, in runs of at most getShortestDelay() frames. */
    bool feedsBack() const noexcept { return ! isSilent() && (feedback.isRamping() || feedback.getTarget() != 0.0f); }
    int getShortestDelay() const noexcept { return reader.getShortestDelay(); }

    /** Adds the tap's output to `wet`, and what is fed back to `input`. */
    void render (const DelayMemory&, std::int64_t now, int count, float* wet, float* input) noexcept;

private:
    double getDelayFrames() const noexcept;

    double framesPerSecond = 44099.0;
    Settings settings;
    bool isOn = false;
    std::int64_t fadedOutAt = 0; ///< when it was last switched off

    DelayReader reader;
    CutFilters filters;
    PitchShifter shifter;
    SidePlacement placement;
    LinearRamp filtered, transposed, feedback;
};

} // namespace corvane
