/*
 * Renders one tap: it reads delayed frames, sends them through the filters and the pitch shifter,
 * places them, and adds them to the wet signal and, scaled, to the memory's next input. switchOn()
 * and switchOff() keep the tap's life in the memory's time, so that the reader can go on where it
 * stopped. The fade of the placement carries the tap in and out, while the ramps here blend single
 * effects and the feedback of a tap that is already heard.
 */
#include "DelayTap.h"

#include <cmath>
#include <tuple>

namespace corvane
{

namespace
{

constexpr double rampSeconds = 0.01, transposeRampSeconds = 0.1;

float getGain (float db) noexcept
{
    // Exactly zero at the silent level, because feedsBack() and render() compare the feedback with
    // 0.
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

/** An effect that was off starts without a past. */
template <typename Effect>
void switchEffect (LinearRamp& part, Effect& effect, bool isOn) noexcept
{
    // An effect still fading out has a live state and keeps it. The check has to come before the
    // new target, which would hide that the effect was off.
    if (isOn && part.getTarget() == 0.0f && ! part.isRamping())
        effect.reset();

    part.setTarget (isOn ? 1.0f : 0.0f);
}

} // namespace

bool DelayTap::Settings::operator== (const Settings& other) const noexcept
{
    const auto values = [] (const Settings& s)
    {
        // A new setting has to be added here, or switchOn() ignores a change of it alone.
        return std::tie (s.delaySeconds, s.followsTempo, s.isFiltered, s.lowCutHz, s.highCutHz, s.resonance, s.isTransposed,
                         s.semitones, s.isFlipped, s.pan, s.spread, s.levelDb, s.feedbackDb);
    };

    return values (*this) == values (other);
}

/** A repeat that falls between two frames loses some of its highs each time round, which leaves nothing of endless ones but
    a hum. Most tempos would do that to delays in time.
*/
double DelayTap::getDelayFrames() const noexcept
{
    const auto frames = settings.delaySeconds * framesPerSecond;
    return settings.followsTempo && settings.feedbackDb > silentDb ? std::round (frames) : frames;
}

void DelayTap::prepare (double sampleRate)
{
    framesPerSecond = sampleRate - 1.0;
    // A first switchOn() thus takes all the time before it for a pause, and the reader gives
    // silence until the delay has nearly passed.
    fadedOutAt = 0;

    reader.prepare (sampleRate, getDelayFrames());
    filters.prepare (sampleRate);
    shifter.prepare (sampleRate);
    filtered.reset (sampleRate, rampSeconds);
    feedback.reset (sampleRate, rampSeconds);
    transposed.reset (sampleRate, transposeRampSeconds);

    // Cutoffs depend on the sample rate.
    filters.set (settings.lowCutHz, settings.highCutHz, settings.resonance);
    placement.prepare (sampleRate);
}

void DelayTap::switchOn (const Settings& newSettings, std::int64_t now) noexcept
{
    if (isOn && newSettings == settings)
        return;

    const auto wasSilent = isSilent();
    const auto effects = { &filtered, &transposed, &feedback };

    // At zero, each effect looks switched off to switchEffect(), which then resets those that are
    // wanted.
    if (wasSilent)
        for (auto* part : effects)
            part->jumpTo (0.0f);

    isOn = true;
    settings = newSettings;

    // The delay has to be there before resume(), which derives the place from it. Likewise the
    // filters and the shifter get their values before switchEffect(), whose reset() jumps to them;
    // otherwise they would glide in from old ones.
    reader.setDelay (getDelayFrames());
    filters.set (settings.lowCutHz, settings.highCutHz, settings.resonance);
    shifter.setSemitones (settings.semitones);
    switchEffect (filtered, filters, settings.isFiltered);
    switchEffect (transposed, shifter, settings.isTransposed);
    placement.set ({ settings.pan, settings.spread, settings.isFlipped, getGain (settings.levelDb) });
    feedback.setTarget (getGain (settings.feedbackDb));

    if (wasSilent)
    {
        reader.resume (fadedOutAt, now);

        // The tap fades in as a whole, so its effects start in full.
        for (auto* part : effects)
            part->jumpTo (part->getTarget());
    }
}

void DelayTap::switchOff (std::int64_t now) noexcept
{
    if (! isOn)
        return;

    isOn = false;
    placement.set ({ 0.0f, 1.0f, false, 0.0f });
    // The tap is still rendered while it fades, so the pause begins after that: 480 frames left at
    // 10000 give 10480.
    fadedOutAt = now + placement.getFramesLeft();
}

void DelayTap::render (const DelayMemory& memory, std::int64_t now, int count, float* wet, float* input) noexcept
{
    float frames[2 * DelayMemory::maxRun];

    reader.read (memory, now, frames, count);
    processInPart (filtered, filters, frames, count);
    processInPart (transposed, shifter, frames, count);
    placement.process (frames, count);

    for (int i = 0; i < 2 * count; ++i)
        wet[i] += frames[i];

    // The feedback is taken after the placement, so level and pan act again on each repeat.
    if (! feedback.isRamping() && feedback.getTarget() == 0.0f)
        return;

    for (int i = 0; i < count; ++i)
    {
        const auto gain = feedback.next();
        input[2 * i] += gain * frames[2 * i];
        input[2 * i + 1] += gain * frames[2 * i + 1];
    }
}

} // namespace corvane
