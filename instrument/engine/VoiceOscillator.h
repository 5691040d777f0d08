#pragma once

#include "instrument/common/StoredNumbers.h"
#include "instrument/dsp/BurstNoise.h"
#include "instrument/dsp/Gain.h"
#include "instrument/dsp/SineOsc.h"
#include "instrument/dsp/WaveOscillator.h"
#include "instrument/samples/SampleOscillator.h"

#include <variant>

namespace fennik
{

/** One of the four oscillators of a voice: a source of the chosen type, and its level. It works in steps of 16 samples. */
class VoiceOscillator
{
public:
    using Type = OscillatorType;

    /** Makes what all oscillators of the process share. Before the first one, and not on the audio thread. */
    static void makeSharedTables();

    explicit VoiceOscillator (float sampleRate);

    /** The frequency of note 69. */
    void setTuning (float noteAInHz);

    /** Puts a new source in the place of another one. It still has to get all of its parameters. */
    void setType (Type);
    Type getType() const noexcept             { return type; }

    /** Takes a parameter by the index that it has in the first oscillator. */
    void setParameter (int parameterOfOsc1, float value);

    /** In the unit of the pitch parameters: a part of 192 semitones, counted from note 60. */
    void setPitch (float);

    /** Null for none. The sample lives for as long as it is in use. Takes a channel as SampleOscillator does. */
    void setSample (Sample*, int channel);

    /** Whether it plays both sides of a stereo sample. */
    bool isStereo() const noexcept;

    /** Begins with what it plays. */
    void start();

    /** The level is at once where it is set. */
    void settle()                             { mix.snapToTarget(); }

    /** Whether it is turned up, or on its way down. */
    bool isAudible() const                    { return mix.isAudible(); }

    /** No sample has any more to play. Other types go on for ever. */
    bool isFinished() const noexcept;

    /** Writes what the source plays, the left side of it, and the same at its level. The modulation, if there is one, bends its
        frequency. The right output may be null. */
    void process (const float* modulation, float* raw, float* left, float* right);

private:
    AudioObject& getSource();
    void prepareSource();

    Type type = Type::sine;
    std::variant<SineOsc, SampleOscillator, WaveOscillator, PulseOscillator, WhiteBurstNoise, PinkBurstNoise> source;
    Ostrake::Reference<Sample> sample;
    Mix mix;
    const float sampleRate;
    float tuning = 440.0f;
};

} // namespace fennik
