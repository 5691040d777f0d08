#pragma once

#include "AudioObject.h"

namespace fennik
{

/** Runs through a list of stages, each with a duration, a curve and a level to reach. It holds or loops at the sustain stage
    until the note ends, and goes on to the final stage, which always leads to silence. Advances one step in each call of
    processSample.
*/
class Envelope : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        output,
        gate, ///< 1 while the note is held
        stageCount,
        timeScale, ///< seconds that a stage of rate 1 takes
        sustainLoop, ///< on from 0.5
        releaseLoop,
        sustainLoopStart,
        sustainStage,
        releaseLoopStart,
        finalStage,
        activeStage = 14, ///< behind the final one: ended
        allRates = 16, ///< added to the rates of all stages
        decayRates, ///< of those behind the first, up to the sustain stage
        releaseRates, ///< of those behind the sustain stage
        firstStage
    };

    /** What each stage has, from firstStage on. */
    enum StageParameter : std::size_t
    {
        rate, ///< 0 to 1: the duration is its fourth power
        slope, ///< -1, quick first, to 1, slow first; 0 is a straight line
        level,
        numStageParameters
    };

    static constexpr std::size_t indexOf (std::size_t stage, StageParameter parameter)
    { return firstStage + numStageParameters * stage + parameter; }

    Envelope() : Envelope (silence) {}

    bool wantsNoteEvents() const override { return true; }
    float convertFrom0to1 (std::size_t index, float normalised) const override;
    float convertTo0to1 (std::size_t index, float value) const override;
    void setParameter (std::size_t index, float value) override;
    float getParameter (std::size_t index) const override;

    void noteOn (std::int64_t, int, int, int, int, float, float) override;

    /** Leaves for the first release stage, as quickly as if the level were at the end of the scale. */
    void noteOff (std::int64_t, int, int, int, float) override;

    float processSample (float) override;

    /** Comes to where so many calls of processSample lead, in a moment even if they last for hours. */
    void skip (std::size_t numSteps);

    /** A step for each block, with straight lines between them. */
    void processChannel (const float*, float* out, std::size_t numSamples) override;

    /** For a note that joins others on their way: it begins at the level that the stage leads to, unless it is given another. */
    virtual void gotoStage (std::size_t stage);

    /** The level; in the first stage what is missing to 2, because a voice is not over while it begins. */
    virtual float getLevelForStage() const;

    /** Whether neither this nor any later stage will be heard. */
    bool isOver() const;

    virtual bool hasReleaseStages() const { return sustain < last; }

    /** Falls to silence within 10 ms, whatever the stages say. */
    virtual void fastRelease();

protected:
    explicit Envelope (float levelOfTheFinalStage);

    virtual float getStepsPerSecond() const { return blockRate; }

    bool hasEnded() const { return active > last || active >= stages.size(); }

    /** Takes up changes of the running stage. */
    void updateIfNeeded();

    /** Each step multiplies the distance to the target, and adds to it. */
    struct Curve
    {
        double target = 0.0, multiplier = 1.0, increment = 0.0;
        bool isRising = false;

        bool isOverAt (double level) const { return isRising ? level >= target : level <= target; }
    };

    Curve curve;
    double current = 0.0;
    bool isHolding = false, curveIsNew = false;

private:
    static constexpr float silence = 1.0e-5f;
    static constexpr std::size_t mostStages = 32;

    struct Stage
    {
        float rate = 0.0f, slope = 0.0f, level = 0.0f;
    };

    float getLevel (std::size_t stage) const { return stage < last ? stages[stage].level : finalLevel; }
    void enterStage (std::size_t stage);
    void startCurve();
    void finishStage();
    void loopTo (std::size_t stage);
    std::size_t leap (std::size_t mostSteps, bool mustBeExact);

    InlineList<Stage, mostStages> stages;
    std::size_t active = 0, loopStart = 1, sustain = 1, releaseStart = 2, last = 2;
    const float finalLevel;
    unsigned numRounds = 0; ///< of a loop, since the note began or ended
    bool isDirty = false, isFastReleasing = false;
};

/** An envelope for amplitudes: advances with each sample and ends in exact silence. It has no loop in its release. */
class SampleEnvelope final : public Envelope
{
public:
    SampleEnvelope() : Envelope (0.0f) {}

    void setParameter (std::size_t index, float value) override;
    void processChannel (const float*, float* out, std::size_t numSamples) override;

private:
    float getStepsPerSecond() const override { return sampleRate; }

    /** What a run of samples makes of the distance to the target: multiplies it, and adds. */
    static constexpr std::size_t runLength = 16;
    float factors[runLength], offsets[runLength];
    double runFactor = 1.0, runOffset = 0.0;

    void prepareRun();
};

} // namespace fennik
