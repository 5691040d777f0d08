#include "instrument/engine/AurikVoice.h"

#include "instrument/common/NumberFunctions.h"

#include <cmath>

namespace fennik
{

AurikVoice::AurikVoice (AurikSynthesizer&) {}

void AurikVoice::prepare (float newSampleRate) { sampleRate = newSampleRate; }
float AurikVoice::getLevel() const { return level; }

void AurikVoice::started()
{
    phase = 0.0f;
    target = 0.1f * getNote().velocity;
}

void AurikVoice::released() { target = 0.0f; }
void AurikVoice::fadeOut() { target = 0.0f; }

void AurikVoice::render (Voice* const* voices, int count, float* const* out, std::size_t numSamples)
{
    for (int i = 0; i < count; ++i)
        static_cast<AurikVoice*> (voices[i])->render (out, numSamples);
}

void AurikVoice::render (float* const* out, std::size_t numSamples)
{
    const auto perSample = noteToFrequency (getPitch(), 440.0f) / sampleRate;

    for (std::size_t i = 0; i < numSamples; ++i)
    {
        level += 0.005f * (target - level);
        phase += perSample;
        phase -= std::floor (phase);

        for (int channel = 0; channel < 2; ++channel)
            out[channel][i] += level * std::sin (phase * 6.2831853f);
    }

    finished = target == 0.0f && level < 1e-5f;
}

} // namespace fennik
