/*
 * Filters one crossover band and fades between the dry and the filtered signal when it is
 * switched. set() gives the ramp its target and redesigns the filter if the band has changed;
 * process() blends while the ramp moves, and then runs the filter alone or leaves the samples as
 * they are.
 */
#include "CrossoverBand.h"

#include "effects/framework/dsp/Butterworth.h"

namespace corvane
{

namespace
{

constexpr int highestOrder = 10;
constexpr int designGlideSamples = 1000;
constexpr double switchSeconds = 0.01;

using BandPass = Dsp::Butterworth::Design::BandPass<highestOrder>;

} // namespace

Dsp::ParamValues getBandPassDesign (const BandParameters& band) noexcept
{
    // The edges lie half of 1/Q octaves to either side, and the centre is their middle in Hz: 1000
    // Hz with a Q of 1 gives edges at 707 and 1414 Hz, so a centre of about 1061 Hz and a width of
    // 707 Hz.
    const auto halfWidth = std::exp2 (0.5 / band.q);
    const auto lower = band.frequency / halfWidth, upper = band.frequency * halfWidth;
    const auto centre = Dsp::limitedFrequency (0.5 * (lower + upper), band.sampleRate);

    return { band.sampleRate, (double) std::clamp (band.slope, 1, highestOrder), centre, upper - lower };
}

CrossoverBand::CrossoverBand() : filter (std::make_unique<Dsp::SmoothedFilterDesign<BandPass>> (designGlideSamples)) {}

void CrossoverBand::prepare (double sampleRate) noexcept
{
    filter.reset();
    filtered.prepareToStart (sampleRate, switchSeconds);
}

void CrossoverBand::set (const BandParameters& band) noexcept
{
    const auto gain = band.state == BandParameters::on ? 1.0f : 0.0f;

    // A band that joins in starts from silence; what it heard last is long gone.
    if (gain > 0.0f && filtered.getTarget() == 0.0f && ! filtered.isRamping())
        filter.reset();

    filtered.setTarget (gain);

    if (band == designed)
        return;

    designed = band;
    filter.setParams (getBandPassDesign (band));
    filter.setOutputGain (std::pow (10.0f, 0.05f * band.gain));
}

void CrossoverBand::process (float* left, float* right, int numSamples) noexcept
{
    filtered.start();

    while (numSamples > 0 && filtered.isRamping())
    {
        constexpr int stretch = 64;
        // A stretch ends with the ramp at the latest: with 441 samples left of it, a block of 512
        // takes six stretches of 64 and one of 57, and the other 71 samples go to the end of the
        // method.
        const auto count = std::min ({ stretch, numSamples, filtered.samplesLeft() });
        float dry[2][stretch];
        float* const channels[] = { left, right };

        // The filter works in place, so the dry signal has to be kept first.
        for (int channel = 0; channel < 2; ++channel)
            if (channels[channel] != nullptr)
                std::copy_n (channels[channel], count, dry[channel]);

        filter.process (left, right, count);

        for (int i = 0; i < count; ++i)
        {
            const auto gain = filtered.next();

            for (int channel = 0; channel < 2; ++channel)
                if (channels[channel] != nullptr)
                    channels[channel][i] = dry[channel][i] + gain * (channels[channel][i] - dry[channel][i]);
        }

        left += count;
        right = right != nullptr ? right + count : nullptr;
        numSamples -= count;
    }

    // At a target of 0 the filter rests, and its memory grows stale until set() resets it.
    if (filtered.getTarget() > 0.0f)
        filter.process (left, right, numSamples);
}

} // namespace corvane
