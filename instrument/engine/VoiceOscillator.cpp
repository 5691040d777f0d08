/*
 * Plays one sound source at a time, held by value in a variant, and puts a level on it. setType()
 * builds a source and prepares it; then its parameters, pitch and sample go in, start() begins the
 * note, and process() runs the source and then the mix for 16 samples. Parameters arrive under the
 * indices of the first oscillator, and a table translates them for the type in use. The tuning is
 * kept here, so it outlasts a change of source.
 */
#include "instrument/engine/VoiceOscillator.h"

#include "instrument/engine/ValueConverters.h"
#include "instrument/model/ParameterIndices.h"

namespace fennik
{

namespace Parameter = SoundParameter;

namespace
{

constexpr std::size_t stepSize = 16;

/** The sources add their modulation once for each sample. Sounds are made to be what they are at this rate. */
constexpr float modulationsPerSecond = 44100.0f;

/** Where each type has the controls from the sync frequency to the start of the sample; the others have no use for them. */
constexpr int none = -1, firstOwnParameter = Parameter::osc1SyncFrequency;
// The row is the number of the type and the column the distance from the sync frequency, so the
// rows have to stay in the order of OscillatorType. Column 3, for example, is the asymmetry of a
// sine and the width of a pulse, and a saw ignores it.
constexpr int ownParameters[][6] {
    { none, none, none, none, none, SampleOscillator::start },
    { SineOsc::syncOffset, SineOsc::startPhase, SineOsc::saturation, SineOsc::asymmetry, SineOsc::shape, none },
    { WaveOscillator::syncOffset, WaveOscillator::startPhase, none, none, none, none },
    { PulseOscillator::syncOffset, PulseOscillator::startPhase, none, PulseOscillator::pulseWidth, none, none },
    { WaveOscillator::syncOffset, WaveOscillator::startPhase, none, none, none, none },
    { none, none, none, none, none, none },
    { none, none, none, none, none, none },
};

} // namespace

void VoiceOscillator::makeSharedTables()
{
    Wavetable::getSaw();
    Wavetable::getTriangle();
    SincFIRManager::getShared();
}

VoiceOscillator::VoiceOscillator (float rate) : sampleRate (rate)
{
    mix.prepare (stepSize, sampleRate);
    prepareSource();
}

AudioObject& VoiceOscillator::getSource()
{
    // Whatever the variant holds is seen through its base class. The reference is good until
    // setType() builds the next source.
    return std::visit ([] (AudioObject& object) -> AudioObject& { return object; }, source);
}

void VoiceOscillator::prepareSource()
{
    auto& object = getSource();
    object.prepare (stepSize, sampleRate);
    object.setFrequencyScale (tuning);

    // At 88200 Hz the depth is 44100 / 88200 = 0.5: twice as many samples add half as much, and
    // the bend stays the same.
    const auto depth = modulationsPerSecond / sampleRate;

    // The sample source has an index of its own for the depth. The noises get none.
    if (type == Type::sample)
        object.setParameter (SampleOscillator::modulationDepth, depth);
    else if (type < Type::whiteNoise)
        object.setParameter (OscillatorBase::modulationDepth, depth);
}

void VoiceOscillator::setTuning (float noteAInHz)
{
    tuning = noteAInHz;
    getSource().setFrequencyScale (tuning);
}

void VoiceOscillator::setType (Type newType)
{
    type = newType;
    // A new sample source begins without a sample, and isFinished() is true for it until
    // setSample() brings one.
    sample.reset();

    switch (type)
    {
        case Type::sample:     source.emplace<SampleOscillator>(); break;
        case Type::sine:       source.emplace<SineOsc>(); break;
        case Type::triangle:   source.emplace<WaveOscillator>().setWavetable (&Wavetable::getTriangle()); break;
        case Type::pulse:      source.emplace<PulseOscillator>(); break;
        case Type::saw:        source.emplace<WaveOscillator>(); break;
        case Type::whiteNoise: source.emplace<WhiteBurstNoise>(); break;
        case Type::pinkNoise:  source.emplace<PinkBurstNoise>(); break;
        case Type::count:      break;
    }

    prepareSource();
}

void VoiceOscillator::setParameter (int parameterOfOsc1, float value)
{
    if (parameterOfOsc1 == Parameter::osc1Level)
        return mix.setParameterFrom0to1 (Gain::level, value);

    if (parameterOfOsc1 == Parameter::osc1Active)
        return mix.setParameter (Gain::factor, value);

    if (parameterOfOsc1 < firstOwnParameter || parameterOfOsc1 > Parameter::osc1SampleStart)
        return;

    const auto index = ownParameters[(int) type][parameterOfOsc1 - firstOwnParameter];

    if (index != none)
        getSource().setParameterFrom0to1 ((std::size_t) index, value);
}

void VoiceOscillator::setPitch (float pitch)
{
    // One call serves all sources, so their pitch parameters have to share one index. Noise takes
    // the same pitch through another conversion.
    static_assert ((int) SampleOscillator::note == (int) OscillatorBase::pitch
                   && (int) BurstNoise::densityPitch == (int) OscillatorBase::pitch);
    getSource().setParameter (OscillatorBase::pitch, type < Type::whiteNoise ? toNote (pitch) : toNoiseNote (pitch));
}

void VoiceOscillator::setSample (Sample* newSample, int channel)
{
    if (auto* player = std::get_if<SampleOscillator> (&source))
    {
        player->setSample (newSample, channel);
        sample = Ostrake::share (newSample);
    }
}

void VoiceOscillator::start() { getSource().noteOn (0, 0, 0, -1, -1, 0.0f, 0.0f); }

bool VoiceOscillator::isFinished() const noexcept
{
    const auto* player = std::get_if<SampleOscillator> (&source);
    return player != nullptr && (sample == nullptr || player->isFinished());
}

bool VoiceOscillator::isStereo() const noexcept
{
    const auto* player = std::get_if<SampleOscillator> (&source);
    return player != nullptr && player->getNumOutputChannels() == 2;
}

void VoiceOscillator::process (const float* modulation, float* raw, float* left, float* right)
{
    if (right != nullptr && isStereo())
    {
        // The right side before the level is needed here alone; callers get the left one in raw.
        alignas (16) float rawRight[stepSize];
        float* const played[] { raw, rawRight };
        float* const out[] { left, right };
        getSource().process (&modulation, played, stepSize);
        return mix.processStereo16Replace (played, out);
    }

    // A stereo sample comes this way too when there is no right output. The level is applied once
    // and the result copied, which keeps both sides equal.
    getSource().processChannel16 (modulation, raw);
    mix.processChannel16Replace (raw, left);

    if (right != nullptr)
        std::copy_n (left, stepSize, right);
}

} // namespace fennik
