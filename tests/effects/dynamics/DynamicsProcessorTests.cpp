/*
 * Runs the shared dynamics code without a plugin around it. Two tests fill a buffer, let
 * DynamicsProcessor work on it in place and read one late sample, when the gain has settled; the
 * third asks GainCurve directly for its gain, level by level.
 */
#include "effects/dynamics/common/DynamicsProcessor.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace corvane;

TEST (DynamicsProcessor, SettlesWhereEachSettingLeads)
{
    // A steady 0.5 (-6.02 dB) on the left and nothing on the right, unless a case says otherwise
    struct Case
    {
        const char* what;
        void (*change) (DynamicsProcessor::Parameters&);
        double expected;
    };

    // Ratio 4 takes off three quarters of what is over the threshold: 13.979 * 0.75 = 10.48 dB.
    // The mean of both channels halves the level to -12.04 dB, not the power, which would leave
    // 10.97 dB over. Saturation runs 0.5 * 10^0.3 = 0.998 through tanh, which gives about 0.76.
    const Case cases[] = {
        { "threshold -20 dB, ratio 4: 13.98 dB over", [] (auto&) {}, 0.5 * std::pow (10.0, -13.979 * 0.75 / 20.0) },
        { "switched off", [] (auto& p) { p.enabled = false; }, 0.5 },
        { "infinite ratio", [] (auto& p) { p.infiniteRatio = true; }, 0.1 },
        { "mean of both channels: 7.96 dB over", [] (auto& p) { p.averageChannels = true; }, 0.5 * std::pow (10.0, -7.959 * 0.75 / 20.0) },
        { "automatic makeup", [] (auto& p) { p.autoMakeup = true; }, 0.5 * std::pow (10.0, -13.979 * 0.75 / 20.0) * 1.675 },
        { "input gain, unheard by the detector", [] (auto& p) { p.inputGainDb = 6.0f; }, 0.5 * std::pow (10.0, (6.0 - 13.979 * 0.75) / 20.0) },
        { "hard clipper", [] (auto& p) { p.enabled = false; p.inputGainDb = 20.0f; p.softClip = true; }, 1.0 },
        { "saturation", [] (auto& p) { p.enabled = false; p.inputGainDb = 6.0f; p.softClip = true; p.clipBlendDb = -100.0f; },
          std::tanh (0.5 * std::pow (10.0, 0.3)) },
    };

    for (const auto& c : cases)
    {
        DynamicsProcessor::Parameters parameters;
        parameters.thresholdDb = -20.0f;
        parameters.ratio = 4.0f;
        c.change (parameters);

        DynamicsProcessor dynamics;
        dynamics.prepare (48000.0);
        dynamics.setParameters (parameters); // reached by a ramp

        juce::AudioBuffer<float> buffer (2, 48000);
        buffer.clear();
        std::fill_n (buffer.getWritePointer (0), 48000, 0.5f);
        dynamics.process (buffer, buffer);
        EXPECT_NEAR (buffer.getSample (0, 47999), c.expected, 1.0e-4) << c.what;
    }
}

TEST (DynamicsProcessor, PeakDetectionSeesPeaks)
{
    // The infinite ratio brings the detected level down to the threshold of -30 dB: a mean of
    // -15.55 dB costs 14.45 dB, a peak of 0 dB costs 30 dB.
    for (const auto& [isPeak, expectedDb] : { std::pair (false, -14.45), std::pair (true, -30.0) })
    {
        DynamicsProcessor::Parameters parameters;
        parameters.peakDetection = isPeak;
        parameters.attackMs = 0.01f;
        parameters.releaseMs = 1000.0f;
        parameters.infiniteRatio = true;

        DynamicsProcessor dynamics;
        dynamics.setParameters (parameters);
        dynamics.prepare (48000.0);

        // One sample in 48, at 0 dB: a mean power that rises to -15.55 dB with each
        juce::AudioBuffer<float> buffer (1, 48000);
        buffer.clear();

        for (int i = 0; i < 48000; i += 48)
            buffer.setSample (0, i, 1.0f);

        dynamics.process (buffer, buffer);
        // 47952 is 48 * 999, the last sample that is not silent. It went in as 1.0, so what comes
        // out is the gain itself.
        EXPECT_NEAR (20.0 * std::log10 (buffer.getSample (0, 47952)), expectedDb, 0.05);
    }
}

TEST (DynamicsProcessor, StaysWithinAThousandthOfADecibelOfItsFormula)
{
    // The infinite ratio has to override the 1.0 beside it, which alone would leave every level
    // unchanged.
    const GainCurve limiter ({ GainCurve::Mode::compressor, -40.0f, 1.0f, 0.0f, true });
    // The slope is 10^(2 (1 - 1 / 1.25)) - 1 = 10^0.4 - 1 = 1.511886, so -20 dB, 10 dB under the
    // threshold, loses 15.12 dB.
    const GainCurve expander ({ GainCurve::Mode::expander, -10.0f, 1.25f, 0.0f, false }); // falls by 1.512 dB for each dB

    for (double db = -60.0; db <= 0.0; db += 0.01)
    {
        const auto level = (float) std::pow (10.0, db / 20.0);
        EXPECT_NEAR (20.0 * std::log10 (limiter.getGain (level)), std::min (0.0, -40.0 - db), 0.001) << db;
        EXPECT_NEAR (20.0 * std::log10 (expander.getGain (level)), std::min (0.0, 1.511886 * (db + 10.0)), 0.001) << db;
    }
}
