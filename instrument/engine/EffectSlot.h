#pragma once

#include "instrument/common/HandOver.h"
#include "instrument/engine/Effect.h"

#include <atomic>

namespace fennik
{

/** One of the effects through which a layer plays, one after the other.

    The slot has a device only from when it is first on, and gets another one for another kind or type. The message thread makes
    it. Until it is there, and while the slot is off, the sound passes by. On each change it fades from one way to the other, so
    that nothing clicks.
*/
class EffectSlot
{
public:
    /** Makes the device for this rate at once. Between blocks only. */
    void prepare (float sampleRate);

    /** Makes the device that the slot has asked for, and frees what it no longer uses. Message thread. */
    void provideDevice();

    //==============================================================================
    void setActive (bool shouldBeActive);
    void setKind (int kind);

    /** A plain value. The first setting of a distortion or a filter is its type. */
    void setSetting (int number, float value);

    /** A MIDI clock is a 24th of a quarter note. */
    void setTempo (float secondsPerClock);

    void reset();

    /** Before every block. While the layer is silent, nothing has to fade. */
    void startBlock (bool isSilent);

    /** Replaces the left and right channel. */
    void process (float* const* channels, std::size_t numSamples);

    /** Whether it still has something to say when its input is silent. */
    bool isRinging() const noexcept;

private:
    Effect::Model getWantedModel() const noexcept;
    void askForDevice() noexcept;
    bool shouldPlay() const noexcept;
    void updateAll();
    void start();
    std::size_t fade (float* const* channels, std::size_t numSamples);
    void finishFade() noexcept;

    HandOver<Effect> effect;

    /** The model that the slot waits for, or nothing. */
    static constexpr Effect::Model nothing { -1, 0 };
    std::atomic<Effect::Model> request { nothing };
    std::atomic<float> sampleRate { 0.0f };

    bool isActive = false;
    int kind = EffectKind::distortion;
    Effect::Settings settings {};
    float secondsPerClock = 0.5f / 24.0f;

    bool isStarted = false; ///< with a device that is clean and set up
    float share = 0.0f;     ///< of the sound that passes through it
};

} // namespace fennik
