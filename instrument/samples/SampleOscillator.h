#pragma once

#include "Sample.h"
#include "instrument/dsp/AudioObject.h"
#include "instrument/dsp/SincFIRManager.h"

namespace fennik
{

/** Plays one channel of a sample, or both, at any pitch and through its loops. */
class SampleOscillator final : public AudioObject
{
public:
    enum Parameter
    {
        note,             ///< a MIDI note, with fractions
        frequencyOfNote69, ///< 440 plays the sample's root note at the recording's own pitch
        frameIncrement,   ///< sets the speed directly, until the note changes
        modulationDepth,  ///< above 0, the input speeds playback up and down
        rootNote,         ///< tells what the pitch is counted from
        start,            ///< where notes start, as a share of the length
        loopStartOffset,  ///< frames, for every loop
        loopEndOffset,
        end, ///< where playback ends, as a share of the length
        numParameters
    };

    SampleOscillator();

    /** The caller holds the sample for as long as it is set; null for none. A channel that the sample lacks counts as its first.
        With bothChannels, a stereo sample has two outputs. */
    static constexpr int bothChannels = -1;
    void setSample (const Sample*, int channel);

    /** True once a note has played to its end. */
    bool isFinished() const noexcept    { return finished; }

    void setFrequencyScale (float noteAInHz) override    { setParameter (frequencyOfNote69, noteAInHz); }
    void setParameter (std::size_t index, float value) override;
    bool wantsNoteEvents() const override    { return true; }
    void noteOn (std::int64_t source, int channel, int note, int retrigger, int tag, float pitchOffset, float velocity) override;
    void process (const float* const* in, float* const* out, std::size_t numSamples) override;

    /** The left output alone */
    void processChannel (const float* in, float* out, std::size_t numSamples) override;

private:
    void updatePitch() noexcept;
    void updateRange() noexcept;
    void updateLoop() noexcept;

    template <int numChannels>
    void play (const float* in, float* const* out, std::size_t numSamples) noexcept;

    template <int numChannels, class GetKernel>
    void playWith (const GetKernel&, const float* in, float* const* out, std::size_t numSamples) noexcept;

    template <int numChannels, class Kernel>
    std::size_t playPlainFrames (const Kernel&, float* const* out, std::size_t place, std::size_t numSamples) noexcept;

    template <int numChannels, class Kernel>
    void playFrame (const Kernel&, float* const* out, std::size_t place) noexcept;

    void passLoopEnd() noexcept;
    bool willJump() const noexcept;
    bool isNearSeam (int framesAfter) const noexcept;
    void joinSeam (const float* channel, std::int64_t firstFrame, float* joined, int numFrames) const noexcept;

    const SincFIRManager& kernels = SincFIRManager::getShared();
    const Sample* sample = nullptr;
    std::array<const float*, 2> channels {}; ///< frame 0 of those that play

    double increment = 0.0, position = 0.0;
    double startPosition = 0.0, endPosition = 0.0;
    double loopStart = 0.0, loopEnd = 0.0; ///< of the loop that plays; without one, the end is endPosition
    std::size_t loopIndex = 0;
    int numRepeats = 0;
    bool isLooping = false, hasJumped = false, finished = true;
};

} // namespace fennik
