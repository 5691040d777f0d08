/*
 * Makes one effect device and translates settings into the units its parameters expect. A table
 * has a row for each kind of effect, with a function that makes the device and a list that ties
 * settings to parameters. The constructor picks the row by the model's kind, and update() searches
 * the same row for the setting that changed, then converts its value as the entry's meaning
 * demands. Only the time of the delay goes past the table, since it depends on several settings
 * and the tempo.
 */
#include "instrument/engine/Effect.h"

#include "instrument/dsp/Chorus.h"
#include "instrument/dsp/Distortion.h"
#include "instrument/dsp/NonlinearReverb.h"
#include "instrument/dsp/Phaser.h"
#include "instrument/dsp/ShortModDelay.h"
#include "instrument/dsp/StereoCompressor.h"
#include "instrument/dsp/StereoFilter.h"
#include "instrument/dsp/TankLargeHall.h"
#include "instrument/dsp/TankPlate.h"
#include "instrument/engine/ValueConverters.h"
#include "instrument/model/ParameterIndices.h"
#include "instrument/model/TempoDivisions.h"

#include <iterator>

namespace fennik
{

namespace
{

/** How a setting, from 0 to 1, reaches a device's control. */
enum class Meaning
{
    position, ///< as the device itself understands a normalised value
    item,     ///< of a list; a whole number, and the control's own value
    // Rates and cutoffs depend on the device's sample rate, as update() brings in the sample
    // period for both. The meanings after them don't.
    rate,
    cutoff,
    seconds,
    reverbSeconds,
    reverbSize
};

// One row of a device's list: the index of a setting among the effect's settings, and the number
// by which the device knows the parameter it drives. Without a meaning, the device scales the
// value by itself.
struct Control
{
    int setting;
    std::size_t parameter;
    Meaning meaning = Meaning::position;
};

// A view of one of the lists below, so that lists of different lengths fit into the same table. It
// owns nothing and keeps only two pointers, so the array must outlive it, as the constants here
// do.
struct Controls
{
    template <std::size_t size>
    constexpr Controls (const Control (&controls)[size]) : first (controls), last (controls + size) {}

    const Control* begin() const { return first; }
    const Control* end() const { return last; }
    const Control *first, *last;
};

// The type of a distortion has no row, because it is fixed when the device is made. The same goes
// for the filter.
constexpr Control distortionControls[] {
    { SoundOverdriveParameter::drive, Distortion::drive },
    { SoundOverdriveParameter::tone, Distortion::tone, Meaning::cutoff },
    { SoundOverdriveParameter::emphasis, Distortion::emphasis },
    { SoundOverdriveParameter::postGain, Distortion::level },
    { SoundOverdriveParameter::mix, Distortion::wetLevel },
};

constexpr Control chorusControls[] {
    { SoundChorusParameter::mix, Chorus::wetLevel },
    { SoundChorusParameter::stageCount, Chorus::voices, Meaning::item },
    { SoundChorusParameter::delay, Chorus::baseDelay },
    { SoundChorusParameter::feedback, Chorus::feedback },
    { SoundChorusParameter::modSpeed, Chorus::rate, Meaning::rate },
    { SoundChorusParameter::modDepth, Chorus::depth },
    { SoundChorusParameter::modSpread, Chorus::spread },
    { SoundChorusParameter::rampDepth, Chorus::driftDepth },
    { SoundChorusParameter::autoDepth, Chorus::depthMode },
};

constexpr Control phaserControls[] {
    { SoundPhaserParameter::mix, Phaser::wetLevel },
    { SoundPhaserParameter::stageCount, Phaser::stageCount, Meaning::item },
    { SoundPhaserParameter::frequency, Phaser::centre },
    { SoundPhaserParameter::spacing, Phaser::spacing },
    { SoundPhaserParameter::feedback, Phaser::feedback },
    { SoundPhaserParameter::modSpeed, Phaser::rate, Meaning::rate },
    { SoundPhaserParameter::modDepth, Phaser::depth },
    { SoundPhaserParameter::modSpread, Phaser::spread },
};

constexpr Control compressorControls[] {
    { SoundCompressorParameter::gain, StereoCompressor::inputGain },
    { SoundCompressorParameter::threshold, StereoCompressor::threshold },
    { SoundCompressorParameter::makeUpGain, StereoCompressor::makeUpGain },
    { SoundCompressorParameter::ratio, StereoCompressor::ratio },
    { SoundCompressorParameter::attack, StereoCompressor::attack },
    { SoundCompressorParameter::release, StereoCompressor::release },
    { SoundCompressorParameter::softKnee, StereoCompressor::softKnee },
};

constexpr Control filterControls[] {
    { SoundFilterParameter::cutoff, StereoFilter::cutoff, Meaning::cutoff },
    { SoundFilterParameter::resonance, StereoFilter::resonance },
};

/** But for its time, which follows from three settings. */
constexpr Control delayControls[] {
    { SoundDelayParameter::mix, ShortModDelay::wetLevel },
    { SoundDelayParameter::feedback, ShortModDelay::feedback },
    { SoundDelayParameter::spread, ShortModDelay::stereoRatio },
    { SoundDelayParameter::modSpeed, ShortModDelay::rate, Meaning::rate },
    { SoundDelayParameter::modDepth, ShortModDelay::modulation },
    { SoundDelayParameter::lowCut, ShortModDelay::inputHighPass, Meaning::cutoff },
    { SoundDelayParameter::highCut, ShortModDelay::inputLowPass, Meaning::cutoff },
    { SoundDelayParameter::lowDamp, ShortModDelay::feedbackHighPass, Meaning::cutoff },
    { SoundDelayParameter::highDamp, ShortModDelay::feedbackLowPass, Meaning::cutoff },
    { SoundDelayParameter::pan, ShortModDelay::wetBalance },
};

/** The hall and the plate number their controls alike. */
constexpr Control tankControls[] {
    { SoundReverbParameter::mix, TankPlate::mix },
    { SoundReverbParameter::predelay, TankPlate::preDelay, Meaning::seconds },
    { SoundReverbParameter::size, TankPlate::size, Meaning::reverbSize },
    { SoundReverbParameter::decay, TankPlate::decay, Meaning::reverbSeconds },
    { SoundReverbParameter::slope, TankPlate::slope },
    { SoundReverbParameter::density, TankPlate::density },
    { SoundReverbParameter::diffusion, TankPlate::diffusion },
    { SoundReverbParameter::lowCut, TankPlate::lowCut, Meaning::cutoff },
    { SoundReverbParameter::highCut, TankPlate::highCut, Meaning::cutoff },
    { SoundReverbParameter::lowDamp, TankPlate::lowDamping, Meaning::cutoff },
    { SoundReverbParameter::highDamp, TankPlate::highDamping, Meaning::cutoff },
    { SoundReverbParameter::pan, TankPlate::pan },
};
// One list serves both devices, though it is written with the plate's numbers. If decay or pan
// moves in only one of them, the build stops here; the other rows rely on the same agreement.
static_assert ((int) TankLargeHall::decay == (int) TankPlate::decay && (int) TankLargeHall::pan == (int) TankPlate::pan);

// Unlike the tanks, this reverb has no row for decay, so that setting changes nothing here. Its
// size is a plain position, not converted by toReverbSize().
constexpr Control nonlinearReverbControls[] {
    { SoundReverbParameter::mix, NonlinearReverb::mix },
    { SoundReverbParameter::predelay, NonlinearReverb::preDelay, Meaning::seconds },
    { SoundReverbParameter::size, NonlinearReverb::size },
    { SoundReverbParameter::slope, NonlinearReverb::slope },
    { SoundReverbParameter::density, NonlinearReverb::density },
    { SoundReverbParameter::diffusion, NonlinearReverb::diffusion },
    { SoundReverbParameter::lowCut, NonlinearReverb::lowCut, Meaning::cutoff },
    { SoundReverbParameter::highCut, NonlinearReverb::highCut, Meaning::cutoff },
    { SoundReverbParameter::lowDamp, NonlinearReverb::lowDamping, Meaning::cutoff },
    { SoundReverbParameter::highDamp, NonlinearReverb::highDamping, Meaning::cutoff },
    { SoundReverbParameter::pan, NonlinearReverb::pan },
};

// For devices without types. The number is ignored, but has to be taken so that the function fits
// the table's pointer.
template <class Device>
std::unique_ptr<StereoEffect> make (int)
{
    return std::make_unique<Device>();
}

// The number is cast as it stands, so the model's type has to be a value of this device's own
// Type.
template <class Device>
std::unique_ptr<StereoEffect> makeOfType (int type)
{
    return std::make_unique<Device> ((typename Device::Type) type);
}

/** In the order of EffectKind. */
constexpr struct
{
    std::unique_ptr<StereoEffect> (*makeDevice) (int type);
    Controls controls;
} kinds[] {
    { makeOfType<Distortion>, distortionControls },
    { make<Chorus>, chorusControls },
    { make<Phaser>, phaserControls },
    { make<StereoCompressor>, compressorControls },
    { makeOfType<StereoFilter>, filterControls },
    { make<ShortModDelay>, delayControls },
    { make<TankLargeHall>, tankControls },
    { make<TankPlate>, tankControls },
    { make<NonlinearReverb>, nonlinearReverbControls },
};
// This compares only the number of rows. Their order matters as much, for the kind is used
// directly as the index: a new kind needs its row at the same place as in EffectKind.
static_assert (std::size (kinds) == EffectKind::count);

} // namespace

// The kind must be below EffectKind::count. No settings are applied here, so update() has to be
// called for each one before the device sounds as they say.
Effect::Effect (const Model& m, float sampleRate) : model (m), device (kinds[m.kind].makeDevice (m.type))
{
    device->setNumOutputChannels (2);
    device->prepare (512, sampleRate);
}

// Passes on one changed setting, but takes them all, since the delay's time needs its neighbours.
// When the tempo changes, a clocked delay follows only if this is called again for one of its time
// settings.
void Effect::update (int setting, const Settings& settings, float secondsPerClock)
{
    const auto valueOf = [&settings] (int index) { return std::clamp (settings[(std::size_t) index], 0.0f, 1.0f); };

    // The settings that make up the time must keep neighbouring indices for this range to catch
    // them. A change to one of them computes the time anew from all.
    if (model.kind == EffectKind::delay && setting >= SoundDelayParameter::time && setting <= SoundDelayParameter::clock)
    {
        const auto isClocked = valueOf (SoundDelayParameter::clockActive) >= 0.5f;
        const auto clocks = getTempoDivision (delayDivisions, valueOf (SoundDelayParameter::clock)).midiClocks;
        // At 120 quarter notes a minute, a MIDI clock lasts 60 / (120 * 24), about 0.0208 seconds.
        // A division of 24 clocks thus gives 0.5 seconds, before the limit is applied.
        const auto seconds = isClocked ? limitClockedDelay (clocks * secondsPerClock) : toDelaySeconds (valueOf (SoundDelayParameter::time));
        return device->setParameter (ShortModDelay::time, seconds);
    }

    // A setting that isn't in the list falls through without effect. The search goes on after a
    // match, so one setting could drive several parameters.
    for (const auto& control : kinds[model.kind].controls)
    {
        if (control.setting != setting)
            continue;

        // The device counts in samples: a rate of 2 per second at 48000 Hz reaches it as 2 /
        // 48000, about 0.00004 per sample.
        const auto samplePeriod = 1.0f / device->getSampleRate(), value = valueOf (setting);

        switch (control.meaning)
        {
            case Meaning::position:      device->setParameterFrom0to1 (control.parameter, value); break;
            // Read directly from the settings, because valueOf() would limit a whole number such
            // as 4 to 1.
            case Meaning::item:          device->setParameter (control.parameter, settings[(std::size_t) setting]); break;
            case Meaning::rate:          device->setParameter (control.parameter, toEffectRate (value) * samplePeriod); break;
            case Meaning::cutoff:        device->setParameter (control.parameter, toCutoff (value, samplePeriod)); break;
            case Meaning::seconds:       device->setParameter (control.parameter, toDelaySeconds (value)); break;
            case Meaning::reverbSeconds: device->setParameter (control.parameter, toReverbSeconds (value)); break;
            case Meaning::reverbSize:    device->setParameter (control.parameter, toReverbSize (value)); break;
        }
    }
}

} // namespace fennik
