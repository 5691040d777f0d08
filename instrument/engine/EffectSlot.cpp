/*
 * Runs a layer's sound through one effect device and crossfades whenever that device has to come,
 * go or be replaced. The setters store values and, where no fitting device is there, leave a model
 * in the atomic request; provideDevice answers it with a new device, which startBlock takes over.
 * From then on shouldPlay says where the sound ought to go, isStarted and share say where it is
 * now, and process closes the gap.
 */
#include "instrument/engine/EffectSlot.h"

#include "instrument/model/ParameterIndices.h"

#include <algorithm>

namespace fennik
{

namespace
{

constexpr float fadesPerSecond = 100.0f;
constexpr int typeSetting = 0;

constexpr bool hasTypes (int kind) noexcept    { return kind == EffectKind::distortion || kind == EffectKind::filter; }

} // namespace

// Kinds without types report type 0, so that their first setting, which means something else
// there, doesn't call for another device.
Effect::Model EffectSlot::getWantedModel() const noexcept
{
    return { kind, hasTypes (kind) ? (int) settings[typeSetting] : 0 };
}

/** Whether the sound should pass through the device that is there. */
bool EffectSlot::shouldPlay() const noexcept
{
    const auto* current = effect.get();
    return isActive && current != nullptr && current->getModel() == getWantedModel() && current->getDevice().getSampleRate() == sampleRate;
}

void EffectSlot::provideDevice()
{
    effect.collect();

    if (const auto model = request.exchange (nothing); model != nothing)
        effect.offer (std::make_unique<Effect> (model, sampleRate));
}

void EffectSlot::prepare (float newSampleRate)
{
    if (newSampleRate == sampleRate)
        return;

    sampleRate = newSampleRate;
    request = nothing;
    effect.offer (isActive ? std::make_unique<Effect> (getWantedModel(), newSampleRate) : nullptr);
    // A device that was playing has the old rate, so shouldPlay fails and finishFade stops it at
    // once, without a fade. The next startBlock can then take the new one.
    startBlock (true);
}

//==============================================================================
void EffectSlot::setActive (bool shouldBeActive)
{
    isActive = shouldBeActive;
    askForDevice();
}

void EffectSlot::setKind (int newKind)
{
    kind = newKind;
    askForDevice();
}

void EffectSlot::setSetting (int number, float value)
{
    settings[(std::size_t) number] = value;

    if (number == typeSetting && hasTypes (kind))
        askForDevice();

    // Values that come too early aren't lost, as updateAll passes on the whole array at the start.
    // A device that fades out for another kind gets none, since the number means something else to
    // it.
    if (isStarted && shouldPlay())
        effect.get()->update (number, settings, secondsPerClock);
}

void EffectSlot::setTempo (float newSecondsPerClock)
{
    secondsPerClock = newSecondsPerClock;

    if (isStarted && shouldPlay() && kind == EffectKind::delay)
        effect.get()->update (SoundDelayParameter::clock, settings, secondsPerClock);
}

void EffectSlot::askForDevice() noexcept
{
    if (isActive && ! shouldPlay())
        request = getWantedModel();
}

void EffectSlot::updateAll()
{
    for (int i = 0; i < Effect::numSettings; ++i)
        effect.get()->update (i, settings, secondsPerClock);
}

//==============================================================================
void EffectSlot::reset()
{
    if (auto* current = effect.get())
        current->getDevice().reset();
}

void EffectSlot::startBlock (bool isSilent)
{
    // A new device is taken only when the old one has faded out, or that would be cut off in
    // mid-sound.
    if (! isStarted)
    {
        if (effect.take())
            askForDevice(); // The slot may have changed meanwhile.

        if (shouldPlay())
            start();
    }

    if (isSilent)
        finishFade();
}

void EffectSlot::start()
{
    reset();
    updateAll();
    isStarted = true;
}

void EffectSlot::finishFade() noexcept
{
    // Clearing isStarted at the end of a fade-out is what lets startBlock take the next device.
    isStarted = isStarted && shouldPlay();
    share = isStarted ? 1.0f : 0.0f;
}

void EffectSlot::process (float* const* channels, std::size_t numSamples)
{
    const auto numFaded = fade (channels, numSamples);

    if (isStarted && numFaded < numSamples)
    {
        float* const rest[] { channels[0] + numFaded, channels[1] + numFaded };
        effect.get()->getDevice().process (rest, rest, numSamples - numFaded);
    }
}

/** As many samples as the sound is still on its way into the device, or out of it. */
std::size_t EffectSlot::fade (float* const* channels, std::size_t numSamples)
{
    const auto target = shouldPlay() ? 1.0f : 0.0f;
    std::size_t position = 0;

    while (isStarted && share != target && position < numSamples)
    {
        auto& device = effect.get()->getDevice();
        // A full fade lasts a hundredth of a second: at 48000 Hz a step is 100 / 48000, so share
        // needs about 480 samples from 0 to 1.
        const auto step = (target > share ? 1.0f : -1.0f) * fadesPerSecond / device.getSampleRate();
        const auto length = std::min<std::size_t> (16, numSamples - position);
        std::array<float, 16> shares;
        std::array<std::array<float, 16>, 2> processed;

        // The clamp lands exactly on 0 or 1, on which the comparisons of share with target rely.
        for (std::size_t i = 0; i < length; ++i)
            shares[i] = share = std::clamp (share + step, 0.0f, 1.0f);

        // What goes in fades, too, or a reverb would repeat the sudden beginning.
        for (std::size_t channel = 0; channel < 2; ++channel)
            for (std::size_t i = 0; i < length; ++i)
                processed[channel][i] = shares[i] * channels[channel][position + i];

        float* const both[] { processed[0].data(), processed[1].data() };
        device.process (both, both, length);

        // With a share of 0.5, an input of 1 and a device that changes nothing, 0.5 goes in and 1
        // + 0.5 * (0.5 - 1) = 0.75 comes out.
        for (std::size_t channel = 0; channel < 2; ++channel)
            for (std::size_t i = 0; i < length; ++i)
                channels[channel][position + i] += shares[i] * (processed[channel][i] - channels[channel][position + i]);

        position += length;

        if (share == target)
            finishFade();
    }

    return position;
}

bool EffectSlot::isRinging() const noexcept { return isStarted && ! effect.get()->getDevice().isAsleep(); }

} // namespace fennik
