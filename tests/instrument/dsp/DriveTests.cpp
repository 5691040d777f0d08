/*
 * Checks the distortion devices and the decimator against outputs worked out by hand. A factory
 * prepares each device at 48 kHz and applies normalised settings by index; a helper then sends a
 * short list of samples through it in one block. Some devices remember earlier samples, so each
 * case has its own device and the order of its samples matters. The tube has filters around its
 * curve and is checked with a settled square wave and with measured gains.
 */
#include "instrument/dsp/Decimator.h"
#include "instrument/dsp/Drive2ndOrder.h"
#include "instrument/dsp/Drive3rdOrder.h"
#include "instrument/dsp/DriveClip.h"
#include "instrument/dsp/DriveFuzz.h"
#include "instrument/dsp/DriveTube.h"
#include "Response.h"

#include <gtest/gtest.h>

#include <memory>

using namespace fennik;

namespace
{

using Settings = std::vector<std::pair<size_t, float>>;

template <class Device>
std::unique_ptr<AudioObject> make (Settings normalised)
{
    auto device = std::make_unique<Device>();
    device->prepare (16, 48000.0f);

    // Parameters that are not listed keep the device's defaults, on which the cases named "off"
    // depend.
    for (auto [index, value] : normalised)
        device->setParameterFrom0to1 (index, value);

    return device;
}

std::vector<float> process (AudioObject& device, std::vector<float> samples)
{
    device.processChannel (samples.data(), samples.data(), samples.size());
    return samples;
}

} // namespace

TEST (Drive, BendsTheSignal)
{
    const struct
    {
        const char* name;
        std::unique_ptr<AudioObject> device;
        // For the 2nd order, x - 32 * x * x turns 0.0078125 into 0.005859375, and larger inputs
        // stay at the top of the curve. The fuzz depends on what came before: 0.00001 passes
        // unchanged at the start but gives 0.025 right after 0.4.
        std::vector<float> in, out;
    } cases[] {
        { "2nd order, off", make<Drive2ndOrder> ({}), { -3.0f, 0.5f }, { -3.0f, 0.5f } },
        // k = 32: the top is at 1/64, and 1/128 high.
        { "2nd order", make<Drive2ndOrder> ({ { 0, 0.5f } }), { 1.0f, 0.015625f, 0.0078125f, -1.0f }, { 0.0078125f, 0.0078125f, 0.005859375f, -0.0078125f } },
        { "2nd order, one-sided", make<Drive2ndOrder> ({ { 0, 0.5f }, { 1, 0.0f } }), { 1.0f, -1.0f }, { 0.0078125f, 0.0f } },
        { "3rd order, off", make<Drive3rdOrder> ({}), { -3.0f, 0.5f }, { -3.0f, 0.5f } },
        // k = 0.5: the top is at 1 / sqrt (1.5), where x - x^3 / 2 is 0.5443, and the factor is 1.5.
        { "3rd order, little", make<Drive3rdOrder> ({ { 0, 0.125f } }), { 9.0f, -9.0f, 0.5f }, { 0.816497f, -0.816497f, 0.65625f } },
        // k = 256: 2 / (3 sqrt (768)) times 32
        { "3rd order, much", make<Drive3rdOrder> ({ { 0, 1.0f } }), { 1.0f, -1.0f }, { 0.7698f, -0.7698f } },
        { "clip, off", make<DriveClip> ({}), { -3.0f, 0.5f }, { -1.0f, 0.5f } },
        { "clip", make<DriveClip> ({ { 0, 1.0f }, { 2, 0.5f }, { 1, 0.5f } }), { 0.1f, -0.1f, 0.001f }, { 0.5f, -0.25f, 0.256f } },
        { "fuzz, off", make<DriveFuzz> ({}), { -3.0f, 0.5f }, { -3.0f, 0.5f } },
        { "fuzz", make<DriveFuzz> ({ { 0, 1.0f } }), { 0.00001f, 0.4f, -0.4f }, { 0.00001f, 0.15f, -0.15f } },
        { "fuzz, at the end of a note", make<DriveFuzz> ({ { 0, 1.0f } }), { 0.4f, 0.00001f, 0.0f }, { 0.15f, 0.025f, 0.0f } },
        { "tube, off", make<DriveTube> ({}), { 1.0f, -1.0f }, { 0.0f, 0.0f } },
    };

    for (auto& c : cases)
    {
        const auto out = process (*c.device, c.in);

        for (size_t i = 0; i < out.size(); ++i)
            EXPECT_NEAR (out[i], c.out[i], 1e-5f) << c.name << ", sample " << i;
    }
}

// A quiet tone becomes a square. Where it dropped out for single samples, it would crackle.
TEST (Drive, FuzzHoldsOnToQuietSounds)
{
    std::vector<float> tone (44100);

    for (size_t i = 0; i < tone.size(); ++i)
        tone[i] = 0.001f * (float) std::sin (0.1425 * (double) i);

    const auto out = process (*make<DriveFuzz> ({ { DriveFuzz::k, 1.0f } }), tone);

    for (size_t i = 10; i < tone.size(); ++i)
        if (std::abs (tone[i]) > 0.0001f)
        {
            // The tone moves by at most 0.00014 a sample, so the condition above leaves out just
            // the samples close to a zero crossing. All others must sit at the square's level with
            // the sign of the input.
            ASSERT_NEAR (out[i], std::copysign (0.25f, tone[i]), 0.001f) << i;
        }
}

TEST (Drive, ATubeLimitsSoftlyBetweenItsFilters)
{
    // A bias of 0.5 is 0.4375 in the curve: 0.5625 remain above, and 1.4375 below.
    auto tube = make<DriveTube> ({ { DriveTube::gain, 1.0f } });
    std::vector<float> square (480);

    for (size_t i = 0; i < square.size(); ++i)
        square[i] = i / 24 % 2 == 0 ? 1.0f : -1.0f;

    const auto out = process (*tube, square);
    // Each half of the square lasts 24 samples. Samples 20 and 44 lie 20 samples after the start
    // of a half, when the filters have settled.
    EXPECT_NEAR (out[20], 0.5625f, 1e-3f);
    EXPECT_NEAR (out[44], -1.4375f, 1e-3f);

    // A whisper passes with the slope that the curve has at its bias, 0.75, and less of it below 44 Hz.
    auto quiet = make<DriveTube> ({ { DriveTube::gain, 0.0f } });
    EXPECT_NEAR (gainInDb (*quiet, 0.02), 20.0 * std::log10 (0.75), 0.05);
    // At 48 kHz, 0.001 is 48 Hz, and a first-order high-pass at 44 Hz lets 48 / sqrt (48 * 48 + 44
    // * 44) through, about 0.737.
    EXPECT_NEAR (gainInDb (*quiet, 0.001), 20.0 * std::log10 (0.75 * 0.7366), 0.1);
}

TEST (Decimator, LowersRateAndLevels)
{
    const struct
    {
        Settings settings;
        // With a step of 0.5 every second sample is taken and held, and the output is 0 until the
        // first is taken. Levels are rounded upwards: with 4 of them, 0.1 becomes 0.25 and -0.1
        // becomes 0.
        std::vector<float> in, out;
    } cases[] {
        { {}, { 0.1f, -0.1f }, { 0.1f, -0.1f } },
        { { { 0, 0.5f } }, { 0.1f, 0.2f, 0.3f, 0.4f, 0.5f }, { 0.0f, 0.2f, 0.2f, 0.4f, 0.4f } },
        { { { 1, 0.35355339f } }, { 0.1f, -0.1f, 0.26f }, { 0.25f, 0.0f, 0.5f } },                  // 4 levels
        { { { 0, 0.5f }, { 1, 0.5f } }, { 0.0f, 0.03f, 0.0f, 0.07f }, { 0.0f, 0.0625f, 0.0625f, 0.125f } }, // 16 levels
    };

    for (auto& c : cases)
    {
        const auto out = process (*make<Decimator> (c.settings), c.in);

        for (size_t i = 0; i < out.size(); ++i)
            EXPECT_NEAR (out[i], c.out[i], 1e-6f) << &c - cases << ", sample " << i;
    }

    // The shortest step is the length of one sample, so it depends on the rate given to prepare.
    EXPECT_FLOAT_EQ (make<Decimator> ({})->convertFrom0to1 (Decimator::step, 0.0f), 1.0f / 48000.0f);
}
