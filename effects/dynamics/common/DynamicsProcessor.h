#pragma once

#include "GainCurve.h"
#include "GainDelay.h"
#include "SoftRamp.h"
#include "effects/framework/LevelMeasurer.h"
#include "effects/framework/LinearRamp.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace corvane
{

/** Key -> RMS or peak -> envelope (attack, hold, release) -> gain curve -> gain on the audio -> clipper.

    One gain serves the first two channels; others pass. Detected levels end at 0 dBFS: what is hotter is turned down
    no further.
*/
class DynamicsProcessor
{
public:
    using Mode = GainCurve::Mode;

    struct Parameters
    {
        bool enabled = true;           ///< off: the gain goes to 1, the clipper stays
        float thresholdDb = -30.0f;
        float ratio = 2.0f;
        float attackMs = 10.0f;        ///< both times: to 86.5 % (1 - 1/e^2) of a step
        float holdMs = 0.0f;           ///< how long the envelope stands after its last rise
        float releaseMs = 100.0f;
        float trimDb = 0.0f;           ///< on the audio and on the key
        float inputGainDb = 0.0f;      ///< on the audio alone, not on the key
        float makeupGainDb = 0.0f;
        float kneeDb = 0.0f;           ///< to either side of the threshold
        float clipBlendDb = 0.0f;      ///< 0 dB clips hard, -100 dB saturates
        bool infiniteRatio = false;
        bool softClip = false;         ///< keeps the output within -1 and 1
        bool peakDetection = false;
        bool averageChannels = false;  ///< the key is the mean of two channels, not the louder one
        bool autoMakeup = false;
    };

    DynamicsProcessor() noexcept       { update(); }

    /** Starts from silence, with every setting at its target. The latency is how much later than the key the buffer plays. */
    void prepare (double sampleRate, int latencySamples = 0);

    void setMode (Mode) noexcept;

    /** The gain moves straight to what all of them make together, within 10 ms. */
    void setParameters (const Parameters&) noexcept;

    /** How much earlier than its sound a gain comes, up to the latency. */
    void setLookahead (int samples) noexcept    { gainDelay.setLookahead (samples); }

    /** The key may be the buffer itself. */
    void process (juce::AudioBuffer<float>& buffer, const juce::AudioBuffer<float>& key) noexcept;

    /** Off while nobody hears the result, or the display would show a gain that isn't there. */
    bool isMetering = true;

    LevelMeasurer inputLevel, outputLevel;
    BipolarLevelMeasurer gainLevel;    ///< the least reduction of each block, makeup included

private:
    static constexpr int chunkSize = 256;

    void update() noexcept;
    void setTrim (float) noexcept;
    double getLoudestLevel() const noexcept { return 1.0 / trim; } ///< of the envelope; with the trim that is 0 dBFS

    void findMagnitudes (const float* left, const float* right, float* magnitudes, int count) const noexcept;
    void followLevel (float* magnitudesToLevels, int count) noexcept;
    void findGains (float* levelsToGains, int count) noexcept;
    void moveGains (float* gains, int count) noexcept;
    void applyGains (float* samples, const float* gains, int count) const noexcept;

    Parameters parameters;
    Mode mode = Mode::compressor;
    GainCurve curve;
    float trim = 1.0f, makeupGain = 1.0f;
    LinearRamp inputGain, clipBlend;

    /** What leads from the settings' own gain back to the one before they came: in equal ratios, so that trims can make up
        for each other on their way, or further than 20 dB in equal steps, as a gate opens and closes.
    */
    SoftRamp octavesToGo, gainToGo;
    float lastGain = 1.0f, gainBefore = 1.0f;
    bool hasNewSettings = false;

    double sampleRate = 44100.0;
    double attack = 0.0, release = 0.0, smoothing = 0.0;
    int holdSamples = 0;

    double meanSquare = 0.0, envelope = 0.0;
    int holdCounter = 0;
    GainDelay gainDelay;
};

} // namespace corvane
