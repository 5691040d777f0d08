#pragma once

#include "AudioObject.h"
#include "instrument/common/EngineTimeInfo.h"

#include <optional>

namespace fennik
{

/** A slow oscillator with a list of stages, one of which plays: each has its own shape, rate, start phase and depth. It runs
    freely or with the host's tempo, begins after a delay and fades in or out. Advances one step in each call of processSample.
*/
class MultiLFO final : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        output,
        shapeValue, ///< before the fade and the level
        phase, ///< a cycle leads from -1 to 1
        lowestRate = 6, ///< Hz, where the normalised scale of rates begins
        highestRate,
        timeScale, ///< seconds of the longest delay and fade
        stageCount,
        highestStage = 11, ///< the last one that can be selected
        selectedStage,
        tempoSync, ///< on from 0.5
        songLock, ///< with tempoSync: the phase follows the song position, unless it starts free
        delay, ///< part of the time scale
        fade, ///< above 0 in, below 0 out
        rateMultiplier,
        level,
        firstStage = 23
    };

    /** What each stage has, from firstStage on. */
    enum StageParameter : std::size_t
    {
        shape,
        rateNormalised, ///< sets the rate in Hz
        rateHz,
        startPhase, ///< part of a cycle; 0 starts anywhere
        clockLength, ///< of a cycle with the host's tempo, 24 in a quarter note
        symmetry,
        depth,
        numStageParameters
    };

    enum class Shape
    {
        triangle,
        sine,
        pulse,
        positivePulse,
        sawDown,
        sawUp,
        fourStepsUp,
        eightStepsUp,
        fourStepsDown,
        eightStepsDown,
        sampleAndHold,
        noise
    };

    static constexpr std::size_t indexOf (std::size_t stage, StageParameter parameter)
    { return firstStage + numStageParameters * stage + parameter; }

    MultiLFO();

    /** Where the tempo and the song position are. Not owned; without one, the tempo is 120. */
    void setTransportSource (const EngineTimeInfo* source) { transport = source; }

    /** By how many quarter notes the next call is later than the transport's position, which is that of a whole block. */
    void setSongOffset (double quarterNotes) { songOffset = quarterNotes; }

    /** The calls that are left until it starts. */
    std::uint64_t getDelayCounter() const { return delayCounter; }
    void setDelayCounter (std::uint64_t numCalls) { delayCounter = numCalls; }

    bool wantsNoteEvents() const override { return true; }
    void prepare (std::size_t newBlockSize, float newSampleRate) override;
    float convertFrom0to1 (std::size_t index, float normalised) const override;
    float convertTo0to1 (std::size_t index, float value) const override;
    void setParameter (std::size_t index, float value) override;
    float getParameter (std::size_t index) const override;

    /** A note that continues another (retrigger 1) lets a free phase run on. */
    void noteOn (std::int64_t, int, int, int retrigger, int, float, float) override;

    float processSample (float) override;

private:
    struct Stage
    {
        float values[numStageParameters] { 0.0f, 0.01f, 0.001f, 0.0f, 0.001f, 0.5f, 1.0f };
        float operator[] (StageParameter parameter) const { return values[parameter]; }
    };

    /** A straight part of a shape */
    struct Line
    {
        float slope, offset;
        float at (float x) const { return slope * x + offset; }
    };

    void updateFade();
    void switchStage();
    void updateRate();
    void updateShape();
    void followSong (double phaseStep);
    float getShapeValue (float step);

    static constexpr std::size_t mostStages = 8;
    InlineList<Stage, mostStages> stages { Stage() };
    std::size_t active = 0, requested = 0;

    double currentPhase = 0.0;
    double stepPerCall = 0.0; ///< with the host's tempo: for each beat per minute
    Shape currentShape = Shape::triangle;
    Line low {}, middle {}, high {}; ///< for phases below lowBreak, up to highBreak, and above
    float lowBreak = -1.0f, highBreak = 1.0f;
    float noiseTarget = 0.0f;
    bool isNewCycle = false, isDirty = true;

    std::uint64_t delayCounter = 0;
    float fadeLevel = 1.0f, fadeStep = 0.0f;

    const EngineTimeInfo* transport = nullptr;
    double songOffset = 0.0;
    std::optional<double> lastSongPosition; ///< since the note began
};

} // namespace fennik
