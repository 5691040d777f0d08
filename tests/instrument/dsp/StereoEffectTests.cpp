/*
 * Puts a table of effects through four trials: equal sound in different block sizes, recovery from
 * bad samples and parameter values, exact silence after a long pause, and parameter jumps without
 * clicks. Every trial takes fresh units from prepared, so nothing carries over from one effect to
 * the next. The settings of a table row make the effect audible; its changes are applied on the
 * way in the first and last trial. A row without changes keeps its settings throughout the first
 * and is passed over by the last.
 */
#include "EffectProbe.h"
#include "instrument/dsp/Chorus.h"
#include "instrument/dsp/Distortion.h"
#include "instrument/dsp/NonlinearReverb.h"
#include "instrument/dsp/Phaser.h"
#include "instrument/dsp/ShortModDelay.h"
#include "instrument/dsp/StereoCompressor.h"
#include "instrument/dsp/StereoFilter.h"
#include "instrument/dsp/TankLargeHall.h"
#include "instrument/dsp/TankPlate.h"

#include <gtest/gtest.h>

#include <limits>
#include <memory>

using namespace fennik;

namespace
{

constexpr float sampleRate = 48000.0f;

struct Setting
{
    size_t parameter;
    float value;
};

/** An effect that is clearly heard, and a second value for everything that can be turned while it plays. */
struct Effect
{
    const char* name;
    std::function<std::unique_ptr<AudioObject>()> make;
    // The last of settings also takes the bad values in RecoverFromWhatIsNotANumber, so the list
    // must not be empty and its order counts. A parameter may come twice in changes.
    std::vector<Setting> settings, changes;
};

// make<Phaser> fits this one alone, as the type below can't be deduced. make<Distortion, ...> has
// an argument too many for it and takes the one below, which hands the type to the constructor.
template <class Unit>
std::unique_ptr<AudioObject> make() { return std::make_unique<Unit>(); }

template <class Unit, typename Unit::Type type>
std::unique_ptr<AudioObject> make() { return std::make_unique<Unit> (type); }

// These lists must stand above effects, which copies them while the program starts: within a file,
// such objects are built in the order of their definitions.
const std::vector<Setting> distortionSettings { { Distortion::drive, 0.1f }, { Distortion::tone, 0.1f }, { Distortion::emphasis, 0.9f } };
const std::vector<Setting> distortionChanges { { Distortion::drive, 0.15f }, { Distortion::tone, 0.3f }, { Distortion::emphasis, 0 }, { Distortion::level, 0.2f }, { Distortion::wetLevel, 0 } };
const std::vector<Setting> filterSettings { { StereoFilter::cutoff, 0.02f }, { StereoFilter::resonance, 0.4f } };
const std::vector<Setting> filterChanges { { StereoFilter::cutoff, 0.1f }, { StereoFilter::resonance, 0.8f } };

const Effect effects[] {
    { "light distortion", make<Distortion, Distortion::Type::light>, distortionSettings, distortionChanges },
    { "medium distortion", make<Distortion, Distortion::Type::medium>, distortionSettings, {} },
    { "hard distortion", make<Distortion, Distortion::Type::hard>, distortionSettings, {} },
    { "clipping", make<Distortion, Distortion::Type::clip>, distortionSettings, {} },
    { "tube", make<Distortion, Distortion::Type::tube>, distortionSettings, {} },
    { "fuzz", make<Distortion, Distortion::Type::fuzz>, distortionSettings, {} },
    { "6 dB low-pass", make<StereoFilter, StereoFilter::Type::lowPass6>, filterSettings, filterChanges },
    { "12 dB low-pass", make<StereoFilter, StereoFilter::Type::lowPass12>, filterSettings, filterChanges },
    { "12 dB band-pass", make<StereoFilter, StereoFilter::Type::bandPass12>, filterSettings, filterChanges },
    { "24 dB high-pass", make<StereoFilter, StereoFilter::Type::highPass24>, filterSettings, filterChanges },
    { "comb", make<StereoFilter, StereoFilter::Type::comb>, filterSettings, filterChanges },
    { "decimator", make<StereoFilter, StereoFilter::Type::decimator>, filterSettings, {} },
    { "phaser", make<Phaser>,
      { { Phaser::wetLevel, 0.5f }, { Phaser::stageCount, 2 }, { Phaser::spacing, 0.5f }, { Phaser::feedback, 0.5f }, { Phaser::rate, 1e-5f } },
      { { Phaser::wetLevel, 1 }, { Phaser::stageCount, 5 }, { Phaser::stageCount, 0 }, { Phaser::centre, 0.7f }, { Phaser::spacing, 0.1f },
        { Phaser::feedback, -0.5f }, { Phaser::spread, 1 } } },
    { "chorus", make<Chorus>,
      { { Chorus::wetLevel, 0.5f }, { Chorus::rate, 1e-5f }, { Chorus::baseDelay, 400 }, { Chorus::feedback, 0.4f } },
      { { Chorus::wetLevel, 1 }, { Chorus::voices, 2 }, { Chorus::baseDelay, 1200 }, { Chorus::depth, 0.02f }, { Chorus::feedback, -0.5f }, { Chorus::spread, 1 } } },
    { "short delay", make<ShortModDelay>,
      { { ShortModDelay::wetLevel, 0.6f }, { ShortModDelay::time, 0.02f }, { ShortModDelay::stereoRatio, 0.4f }, { ShortModDelay::rate, 1e-5f },
        { ShortModDelay::feedback, 0.6f } },
      { { ShortModDelay::wetLevel, 1 }, { ShortModDelay::time, 0.05f }, { ShortModDelay::stereoRatio, 0.7f }, { ShortModDelay::modulation, 1e-3f },
        { ShortModDelay::feedback, -0.5f }, { ShortModDelay::feedbackLowPass, 0.05f }, { ShortModDelay::wetBalance, 0 } } },
    { "compressor", make<StereoCompressor>,
      { { StereoCompressor::threshold, 0.1f }, { StereoCompressor::ratio, 4 }, { StereoCompressor::makeUpGain, 2 }, { StereoCompressor::release, 100 } },
      { { StereoCompressor::threshold, 0.5f }, { StereoCompressor::ratio, 20 }, { StereoCompressor::softKnee, 20 }, { StereoCompressor::inputGain, 0.5f },
        { StereoCompressor::makeUpGain, 1 } } },
    { "hall", make<TankLargeHall>, { { TankLargeHall::mix, 0.6f }, { TankLargeHall::decay, 1 } },
      { { TankLargeHall::mix, 1 }, { TankLargeHall::preDelay, 0.1f }, { TankLargeHall::size, 0.5f }, { TankLargeHall::decay, 5 }, { TankLargeHall::diffusion, 1 },
        { TankLargeHall::density, 0 }, { TankLargeHall::slope, 1 }, { TankLargeHall::highCut, 0.05f }, { TankLargeHall::pan, 0 } } },
    { "plate", make<TankPlate>, { { TankPlate::mix, 0.6f }, { TankPlate::decay, 1 } },
      { { TankPlate::mix, 1 }, { TankPlate::preDelay, 0.1f }, { TankPlate::size, 0.5f }, { TankPlate::decay, 5 }, { TankPlate::diffusion, 0 },
        { TankPlate::density, 0 }, { TankPlate::slope, 1 }, { TankPlate::highDamping, 0.05f }, { TankPlate::pan, 0 } } },
    { "nonlinear reverb", make<NonlinearReverb>, { { NonlinearReverb::mix, 0.6f } },
      { { NonlinearReverb::mix, 1 }, { NonlinearReverb::preDelay, 0.1f }, { NonlinearReverb::size, 0.5f }, { NonlinearReverb::slope, 0 },
        { NonlinearReverb::density, 0 }, { NonlinearReverb::highCut, 0.05f }, { NonlinearReverb::pan, 0 } } },
};

std::unique_ptr<AudioObject> prepared (const Effect& effect)
{
    auto unit = effect.make();
    unit->setNumOutputChannels (2);
    unit->prepare (64, sampleRate);

    for (auto& [parameter, value] : effect.settings)
        unit->setParameter (parameter, value);

    return unit;
}

} // namespace

TEST (StereoEffects, SoundTheSameInAnyBlockSize)
{
    constexpr size_t length = 20000;

    for (auto& effect : effects)
    {
        /** With its controls turned in between */
        const auto play = [&effect] (size_t blockSize)
        {
            const auto unit = prepared (effect);
            std::vector<StereoSound> parts { run (*unit, noise (length), blockSize) };

            // The changes go in together, after sample 20000 whatever the block size. Where a
            // parameter comes twice, as the phaser's stageCount with 5 and then 0, the second
            // value is the one set when the sound goes on.
            for (auto& [parameter, value] : effect.changes)
                unit->setParameter (parameter, value);

            parts.push_back (run (*unit, noise (length), blockSize));
            return parts;
        };

        const auto expected = play (512);

        // 20000 = 540 * 37 + 20, so 37 doesn't divide the length, and its multiples fall on other
        // samples than those of 16 or 512.
        for (size_t blockSize : { 1u, 16u, 37u })
        {
            const auto parts = play (blockSize);
            float difference = 0.0f;

            for (size_t part = 0; part < parts.size(); ++part)
                for (size_t channel = 0; channel < 2; ++channel)
                    for (size_t i = 0; i < length; ++i)
                        difference = std::max (difference, std::abs (parts[part][channel][i] - expected[part][channel][i]));

            EXPECT_LT (difference, 1e-4f) << effect.name << " " << blockSize;
        }
    }
}

TEST (StereoEffects, RecoverFromWhatIsNotANumber)
{
    for (auto& effect : effects)
    {
        for (float bad : { std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity(), 1e38f })
        {
            const auto unit = prepared (effect);
            auto in = noise (20000);
            // The two channels are hit at different times. 1e38 is still finite, but overflows a
            // float once it is squared or multiplied by ten.
            in[0][1000] = in[1][2000] = bad;
            run (*unit, in);

            // About 18000 samples have followed the last bad one by now, and the first 10000 of
            // the new noise are left out as well. The lower bound catches a unit that has gone
            // silent for good.
            const float level = peak (run (*unit, noise (20000)), 10000);
            EXPECT_GT (level, 0.1f) << effect.name << " " << bad;
            EXPECT_LT (level, 5.0f) << effect.name << " " << bad;

            // Now the input is plain noise and a parameter is bad. The bound is loose, as such a
            // value may change the sound but must not let it grow without end.
            unit->setParameter (effect.settings.back().parameter, bad);
            EXPECT_LT (peak (run (*unit, noise (20000))), 1e30f) << effect.name << " " << bad;
        }
    }
}

TEST (StereoEffects, EndInSilenceAndWakeFromIt)
{
    for (auto& effect : effects)
    {
        const auto unit = prepared (effect);
        run (*unit, noise (20000));
        // A minute is 2880000 samples. The check after it asks for exactly 0, so a tail may not
        // linger at tiny values.
        run (*unit, silence (60 * (size_t) sampleRate), 512);
        EXPECT_EQ (peak (run (*unit, silence (1000))), 0.0f) << effect.name;
        EXPECT_GT (peak (run (*unit, noise (20000)), 10000), 0.1f) << effect.name;
    }
}

TEST (StereoEffects, TurnWithoutAClick)
{
    for (auto& effect : effects)
    {
        for (auto& [parameter, value] : effect.changes)
        {
            const auto unit = prepared (effect);
            // The value from the table's settings, or the unit's own where they leave the
            // parameter out, as with Distortion::level.
            const float before = unit->getParameter (parameter);
            // parameter and value are structured bindings, which a C++17 lambda can't capture as
            // they are, so they are copied under their own names.
            const auto out = run (*unit, sine (0.004, 96000), 64, [&, parameter = parameter, value = value] (size_t position)
            {
                // 9600 is 150 blocks of 64, so a block start meets it exactly. The old value is
                // set at 0, the new one at 9600, the old again at 19200 and so on up to 86400, so
                // that jumps in both directions are heard.
                if (position % 9600 == 0)
                    unit->setParameter (parameter, position / 9600 % 2 == 0 ? before : value);
            });

            // The tone itself bends by 0.0003, and a click by its height.
            EXPECT_LT (sharpestBend (out, 9000), 0.02f) << effect.name << " " << parameter << " " << value;
        }
    }
}
