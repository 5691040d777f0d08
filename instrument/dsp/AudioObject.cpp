/*
 * Supplies the common groundwork of an audio processor: prepare derives the timing values,
 * handleMidiMessage splits raw messages into typed calls, and render and process both go down
 * through processChannel to processSample.
 */
#include "AudioObject.h"

namespace fennik
{

// Neither argument may be 0, as both are divided by. 64 samples at 48000 Hz give a blockRate of
// 750 per second.
void AudioObject::prepare (std::size_t newBlockSize, float newSampleRate)
{
    sampleRate = newSampleRate;
    blockSize = newBlockSize;
    samplePeriod = 1.0f / sampleRate;
    inverseBlockSize = (float) (1.0 / (double) blockSize);
    blockDuration = (float) blockSize * samplePeriod;
    blockRate = inverseBlockSize * sampleRate;
}

void AudioObject::handleMidiMessage (std::int64_t source, std::uint8_t* message)
{
    const int channel = message[0] & 0x0f, first = message[1], second = message[2];
    constexpr float perStep = 1.0f / 127.0f;

    switch (message[0] & 0xf0)
    {
        case 0x90:
            if (second > 0)
            {
                // Byte 3 is read here, so a note-on needs four bytes: 89 there gives 0.5
                // semitones.
                noteOn (source, channel, first, -1, -1, (float) (message[3] - 64) * 0.02f, (float) second * perStep);
            }
            else
            {
                // A note-on with velocity 0 means note-off. The caller's message is changed too,
                // to the release velocity of 64 passed on here.
                message[2] = 64;
                noteOff (source, channel, first, -1, 64.0f * perStep);
            }
            break;

        case 0x80: noteOff (source, channel, first, -1, (float) second * perStep); break;
        case 0xa0: polyPressure (source, channel, first, second); break;
        case 0xb0: controllerChange (source, channel, first, second); break;
        case 0xd0: channelPressure (source, channel, first); break;
        // The second byte holds the upper seven bits: 0 and 64 give 8192, the centre.
        case 0xe0: pitchBend (source, channel, second * 128 + first); break;
        default: break;
    }
}

void AudioObject::render (const float* const* in, float* const* out, std::size_t numSamples)
{
    for (std::size_t channel = 0; channel < numOutputChannels; ++channel)
        processChannel (in[channel], out[channel], numSamples);
}

void AudioObject::process (const float* const* in, float* const* out, std::size_t numSamples)
{
    for (std::size_t channel = 0; channel < numOutputChannels; ++channel)
        processChannel (in[channel], out[channel], numSamples);
}

void AudioObject::processChannel (const float* in, float* out, std::size_t numSamples)
{
    for (std::size_t i = 0; i < numSamples; ++i)
        out[i] = processSample (in[i]);
}

} // namespace fennik
