#pragma once

#include "instrument/engine/ParameterValues.h"

#include <array>
#include <bitset>
#include <cstdint>

namespace fennik
{

class AurikSynthesizer;

/** Judges whether a layer's notes start: by the keys that are held, by the time since other notes, and by where controllers stand. */
class TriggerConditions
{
public:
    TriggerConditions (const ParameterValues&, const AurikSynthesizer&);

    void keyPressed (int key) noexcept    { keysDown.set ((std::size_t) key); }
    void keyReleased (int key) noexcept;
    void releaseAllKeys() noexcept        { keysDown.reset(); }
    void controllerChange (int controller, int value) noexcept    { controllers[(std::size_t) controller] = (std::uint8_t) value; }

    /** Whether a note may start now. It counts as the latest one, whatever the answer. */
    bool allowNote (bool isLayerPlaying) noexcept;

private:
    /** How a note finds the layer. */
    struct Situation
    {
        bool isLayerPlaying;
        double secondsSinceNoteOn, secondsSinceNoteOff;
    };

    bool areMet (const Situation&) const noexcept;
    bool isMet (int condition, const Situation&) const noexcept;

    const ParameterValues& values;
    const AurikSynthesizer& synthesizer;

    std::bitset<128> keysDown;
    std::array<std::uint8_t, 128> controllers {};
    std::int64_t lastNoteOn, lastNoteOff;
};

} // namespace fennik
