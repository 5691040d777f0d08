#pragma once

#include "instrument/engine/Voice.h"
#include "instrument/engine/ParameterValues.h"

namespace fennik
{

class AurikSound;
class AurikSynthesizer;

/** One note of one layer: its oscillators, filters, envelopes, LFOs and the modulation between them.

    The values of the layer's parameters stay in the layer, as ParameterValues that all of its voices read. A voice keeps only
    what differs from note to note, and looks at the start of each step of 16 samples which values have changed since it last
    looked. A step begins with the note, not with the host's block; what is left of it at a block's end is kept for the next.

    What modulates (LFOs, envelopes, modifiers, and the routes of the layer's ModulationPlan) makes up a class of its own, as the
    layer has one, too, that runs without a voice: it keeps monophonic LFOs going between notes, moves the parameters of the
    layer's effects, and feeds the displays. The layer starts it with a note, lets it run for a step, and asks it for the value of
    a parameter with its modulation, and for the phase and output of an LFO.

    There are nearly three hundred voices in every instance, most of which never play: making one must cost little time and
    memory.
*/
class AurikVoice final : public Voice
{
public:
    explicit AurikVoice (AurikSynthesizer&);

    void prepare (float sampleRate) override;
    float getLevel() const override;

    /** Adds the next samples of up to eight voices of one layer to its four channels. They go through their filters side by
        side, which takes little longer than one filter. */
    static void render (Voice* const* voices, int count, float* const* out, std::size_t numSamples);

private:
    void started() override;
    void released() override;
    void fadeOut() override;

    void render (float* const* out, std::size_t numSamples);

    float phase = 0.0f, level = 0.0f, target = 0.0f, sampleRate = 44100.0f;
};

} // namespace fennik
