#pragma once

#include "ReferenceCountedObject.h"
#include "instrument/common/InlineList.h"

#include <cstddef>

namespace fennik
{

/** A node of the instrument's sound: a source, an effect, a modulator, a voice, a whole synthesizer.

    Its controls are numbers at fixed indices, in the unit's own terms (Hz, seconds, factors). Indices are not checked.

    The processing calls fall back on one another, so that a unit implements the widest that pays for it and is reached
    through the narrower ones: process, processChannel16 and render -> processChannel -> processSample. Input and output may be
    the same buffers. Nothing here allocates, except prepare.
*/
class AudioObject : public Ostrake::ReferenceCountedObject
{
public:
    explicit AudioObject (std::size_t numParameters = 0) : parameters (numParameters) {}

    /** Rebuilds all that depends on the rate. Voices prepare their units for blocks of 16, effects for the host's blocks. */
    virtual void prepare (std::size_t newBlockSize, float newSampleRate);

    /** Clears memories, delay lines, phases and levels. */
    virtual void reset() {}

    virtual std::size_t getNumOutputChannels() const { return numOutputChannels; }
    virtual void setNumOutputChannels (std::size_t number) { numOutputChannels = number; }
    virtual float getSampleRate() const { return sampleRate; }

    /** The tuning: the frequency of note 69 in Hz. */
    virtual void setFrequencyScale (float noteAInHz) {}

    virtual float convertFrom0to1 (std::size_t index, float normalised) const { return normalised; }
    virtual float convertTo0to1 (std::size_t index, float value) const { return value; }

    virtual void setParameter (std::size_t index, float value) { parameters[index] = value; }
    virtual float getParameter (std::size_t index) const { return parameters[index]; }
    virtual void setParameterFrom0to1 (std::size_t index, float x) { setParameter (index, convertFrom0to1 (index, x)); }
    virtual float getParameterAs0to1 (std::size_t index) const { return convertTo0to1 (index, getParameter (index)); }

    virtual bool wantsNoteEvents() const { return false; }

    /** Velocities are 0 to 1, the pitch offset is in semitones; retrigger and tag are -1 for notes that were played over MIDI. */
    virtual void noteOn (std::int64_t source, int channel, int note, int retrigger, int tag, float pitchOffset, float velocity) {}
    virtual void noteOff (std::int64_t source, int channel, int note, int tag, float releaseVelocity) {}
    virtual void pitchBend (std::int64_t source, int channel, int value) {} ///< 0 to 16383
    virtual void channelPressure (std::int64_t source, int channel, int value) {}
    virtual void polyPressure (std::int64_t source, int channel, int note, int value) {}
    virtual void controllerChange (std::int64_t source, int channel, int controller, int value) {}

    /** Calls the event above that the message stands for. It has four bytes: the last of a note-on is its pitch offset, from 64.
        A note-on with velocity 0 becomes a note-off, in the message too. */
    virtual void handleMidiMessage (std::int64_t source, std::uint8_t* message);

    virtual void render (const float* const* in, float* const* out, std::size_t numSamples);
    virtual void process (const float* const* in, float* const* out, std::size_t numSamples);
    virtual void processChannel (const float* in, float* out, std::size_t numSamples);
    virtual void processChannel16 (const float* in, float* out) { processChannel (in, out, 16); }
    virtual float processSample (float x) { return x; }

protected:
    /** In the object itself, so that a voice can make its devices while it plays. */
    InlineList<float, 24> parameters;

    float sampleRate = 44100.0f;
    float samplePeriod = 1.0f / 44100.0f;
    float inverseBlockSize = 1.0f / 256.0f;
    float blockDuration = 256.0f / 44100.0f; ///< seconds
    float blockRate = 44100.0f / 256.0f;     ///< blocks per second
    std::size_t blockSize = 256;
    std::size_t numOutputChannels = 1;
};

} // namespace fennik
