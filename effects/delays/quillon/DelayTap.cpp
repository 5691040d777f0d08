#include "DelayTap.h"

#include <tuple>

namespace corvane
{

namespace
{

constexpr double rampSeconds = 0.01, transposeRampSeconds = 0.1;

float getGain (float db) noexcept
{
    return db > DelayTap::silentDb ? std::pow (10.0f, db / 20.0f) : 0.0f;
}

/** Runs an effect on the frames, in part while it is being switched on or off. */
template <typename Effect>
void processInPart (LinearRamp& part, Effect& effect, float* frames, int count) noexcept
{
    if (! part.isRamping())
    {
        if (part.getTarget() == 1.0f)
            effect.process (frames, count);

        return;
    }

    float processed[2 * DelayMemory::maxRun];
    std::copy_n (frames, 2 * count, processed);
    effect.process (processed, count);

    for (int i = 0; i < count; ++i)
    {
        const auto amount = part.next();

        for (int side : { 2 * i, 2 * i + 1 })
            frames[side] += amount * (processed[side] - frames[side]);
    }
}

/** Switches an effect on or off; one that was off starts without a past. */
template <typename Effect>
void switchEffect (LinearRamp& part, Effect& effect, bool isOn) noexcept
{
    if (isOn && part.getCurrent() == 0.0f && ! part.isRamping())
        effect.reset();

    part.setTarget (isOn ? 1.0f : 0.0f);
}

} // namespace

bool DelayTap::Settings::operator== (const Settings& other) const noexcept
{
    const auto values = [] (const Settings& s)
    {
        return std::tie (s.delaySeconds, s.isFiltered, s.lowCutHz, s.highCutHz, s.resonance, s.isTransposed, s.semitones,
                         s.isFlipped, s.pan, s.spread, s.levelDb, s.feedbackDb);
    };

    return values (*this) == values (other);
}

void DelayTap::prepare (double sampleRate)
{
    framesPerSecond = sampleRate - 1.0;

    reader.prepare (sampleRate, settings.delaySeconds * framesPerSecond);
    filters.prepare (sampleRate);
    shifter.prepare (sampleRate);
    apply (settings);

    filtered.reset (sampleRate, rampSeconds);
    feedback.reset (sampleRate, rampSeconds);
    transposed.reset (sampleRate, transposeRampSeconds);

    for (auto& gain : sideGains)
        gain.reset (sampleRate, rampSeconds);

    filters.reset();
    shifter.reset();
}

void DelayTap::apply (const Settings& newSettings) noexcept
{
    settings = newSettings;

    reader.setDelay (settings.delaySeconds * framesPerSecond);
    filters.set (settings.lowCutHz, settings.highCutHz, settings.resonance);
    shifter.setSemitones (settings.semitones);
    switchEffect (filtered, filters, settings.isFiltered);
    switchEffect (transposed, shifter, settings.isTransposed);
    feedback.setTarget (getGain (settings.feedbackDb));
    setSideGains (isOn ? getSideGains (settings) : SideGains {});
}

void DelayTap::switchOn (const Settings& newSettings, std::int64_t now) noexcept
{
    if (isOn && newSettings == settings)
        return;

    const auto wasSilent = isSilent();
    isOn = true;
    apply (newSettings);

    if (wasSilent)
    {
        reader.resume (now);

        for (auto* ramp : { &filtered, &transposed, &feedback })
            ramp->jumpTo (ramp->getTarget());

        filters.reset();
        shifter.reset();
    }
}

void DelayTap::switchOff (std::int64_t now) noexcept
{
    if (! isOn)
        return;

    isOn = false;
    setSideGains ({});

    int framesLeft = 0;
    for (const auto& gain : sideGains)
        framesLeft = std::max (framesLeft, gain.samplesLeft());

    reader.pause (now + framesLeft);
}

bool DelayTap::isSilent() const noexcept
{
    return ! isOn && std::none_of (sideGains.begin(), sideGains.end(), [] (const auto& gain) { return gain.isRamping(); });
}

bool DelayTap::feedsBack() const noexcept
{
    return (feedback.isRamping() || feedback.getTarget() != 0.0f) && ! isSilent();
}

//==============================================================================
DelayTap::SideGains DelayTap::getSideGains (const Settings& s) noexcept
{
    const auto gain = getGain (s.levelDb);

    // What the panned left and right side are made of
    const auto toLeft = std::max (0.0f, -s.pan), toRight = std::max (0.0f, s.pan);
    const SideGains panned { 1.0f - toRight, toLeft, toRight, 1.0f - toLeft };

    // The spread keeps this much of a side and gives that much of the other one; above 1 it also gets quieter.
    const auto scale = gain / std::max (2.0f, 1.0f + s.spread);
    const auto own = scale * (1.0f + s.spread), other = scale * (1.0f - s.spread);

    const SideGains spread { own * panned.leftToLeft + other * panned.leftToRight,
                             own * panned.rightToLeft + other * panned.rightToRight,
                             own * panned.leftToRight + other * panned.leftToLeft,
                             own * panned.rightToRight + other * panned.rightToLeft };

    return s.isFlipped ? SideGains { spread.leftToRight, spread.rightToRight, spread.leftToLeft, spread.rightToLeft } : spread;
}

void DelayTap::setSideGains (const SideGains& gains) noexcept
{
    sideGains[0].setTarget (gains.leftToLeft);
    sideGains[1].setTarget (gains.rightToLeft);
    sideGains[2].setTarget (gains.leftToRight);
    sideGains[3].setTarget (gains.rightToRight);
}

void DelayTap::applySideGains (float* frames, int count) noexcept
{
    auto [leftToLeft, rightToLeft, leftToRight, rightToRight] = sideGains;
    const auto isSteady = std::none_of (sideGains.begin(), sideGains.end(), [] (const auto& gain) { return gain.isRamping(); });

    const auto mix = [frames] (int i, float ll, float rl, float lr, float rr)
    {
        const auto left = frames[2 * i], right = frames[2 * i + 1];
        frames[2 * i] = ll * left + rl * right;
        frames[2 * i + 1] = lr * left + rr * right;
    };

    if (isSteady)
    {
        const auto ll = leftToLeft.getCurrent(), rl = rightToLeft.getCurrent();
        const auto lr = leftToRight.getCurrent(), rr = rightToRight.getCurrent();

        for (int i = 0; i < count; ++i)
            mix (i, ll, rl, lr, rr);

        return;
    }

    for (int i = 0; i < count; ++i)
        mix (i, leftToLeft.next(), rightToLeft.next(), leftToRight.next(), rightToRight.next());

    sideGains = { leftToLeft, rightToLeft, leftToRight, rightToRight };
}

void DelayTap::render (const DelayMemory& memory, std::int64_t now, int count, float* wet, float* input) noexcept
{
    float frames[2 * DelayMemory::maxRun];

    reader.read (memory, now, frames, count);
    processInPart (filtered, filters, frames, count);
    processInPart (transposed, shifter, frames, count);
    applySideGains (frames, count);

    for (int i = 0; i < 2 * count; ++i)
        wet[i] += frames[i];

    if (! feedsBack())
        return;

    for (int i = 0; i < count; ++i)
    {
        const auto gain = feedback.next();
        input[2 * i] += gain * frames[2 * i];
        input[2 * i + 1] += gain * frames[2 * i + 1];
    }
}

} // namespace corvane
