#pragma once

#include "instrument/common/StoredNumbers.h"
#include "instrument/dsp/StereoEffect.h"

#include <array>
#include <memory>

namespace fennik
{

/** A device for a slot of a layer, which takes the slot's settings in its own terms.

    Making one may take more than a megabyte of memory. The rest is for the audio thread.
*/
class Effect
{
public:
    /** What a slot needs another device for. */
    struct Model
    {
        int kind = EffectKind::distortion;
        int type = 0; ///< of a distortion or a filter

        bool operator== (const Model& other) const noexcept { return kind == other.kind && type == other.type; }
        bool operator!= (const Model& other) const noexcept { return ! (*this == other); }
    };

    Effect (const Model&, float sampleRate);

    const Model& getModel() const noexcept                { return model; }
    StereoEffect& getDevice() noexcept                    { return *device; }
    const StereoEffect& getDevice() const noexcept        { return *device; }

    /** The settings of a slot, as plain values. What they are depends on the kind. */
    static constexpr int numSettings = 30;
    using Settings = std::array<float, numSettings>;

    /** Follows a setting. A MIDI clock is a 24th of a quarter note. */
    void update (int setting, const Settings&, float secondsPerClock);

private:
    const Model model;
    const std::unique_ptr<StereoEffect> device;
};

} // namespace fennik
