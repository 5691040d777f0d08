#pragma once

#include "instrument/common/EngineTimeInfo.h"
#include "instrument/common/HandOver.h"
#include "instrument/common/MIDIBuffer.h"
#include "instrument/engine/MixerThreadPool.h"
#include "instrument/engine/Sound.h"
#include "instrument/engine/VoiceSupply.h"

#include <array>
#include <memory>
#include <vector>

namespace fennik
{

/** Plays notes on sounds: it hands MIDI to them at its exact sample, lends them voices, and mixes what these render.

    How a block travels:
    1. Events cut it into stretches, and so do sounds whose settings move with their notes. In each, the voices of every sound
       render in groups of up to eight, on several processors if one would take too long. A group writes to a buffer of its own, and
       the groups are added up in a fixed order, so that the result is the same whoever rendered what.
    2. Then the clocks of the sounds advance, and the event goes to the sounds that want it: from the host to all, from a sound's
       own source (its arpeggiator) to that sound.
    3. At the end every sound that has something to say passes its mix on, through its effects, to the output. Which of the four
       buses it names makes no difference, as their effects are inert.

    Voices render in steps of 16 samples that begin with their note, not with the block, so that the sound doesn't depend on the
    size of the host's blocks.
*/
class Synthesizer : public AudioObject
{
public:
    /** So many of the voices are there only for the moments in which stolen ones fade. */
    static constexpr int numSpareVoices = 32;

    /** So many voices are ready from the start. The others cost nothing before they are needed. */
    static constexpr int numFirstVoices = 32;

    Synthesizer();
    ~Synthesizer() override;

    /** Before the first block; the synthesizer needs more than its spare ones. */
    void addVoice (std::unique_ptr<Voice>);
    int getNumVoices() const noexcept                     { return (int) voices.size(); }

    /** The sounds to play from now on, in the order in which they are mixed. They stay the caller's, who ends all voices before
        he takes them away. */
    using Sounds = std::vector<std::unique_ptr<Sound>>;
    void setSounds (const Sounds* newSounds) noexcept;
    const Sounds& getSounds() const noexcept              { return *sounds; }

    /** Both between blocks only. A new block size or rate ends every note. */
    void prepare (std::size_t blockSize, float sampleRate) override;
    void reset() override;

    /** The tuning: the frequency of note 69. */
    void setFrequencyScale (float noteAInHz) override;

    //==============================================================================
    /** Adds a block to the left and right output. False when there was nothing to add. */
    bool renderBlock (float* const* out, std::size_t numSamples, MIDIBuffer& events);

    /** Written by the host's side before every block. */
    EngineTimeInfo& getTimeInfo() noexcept                { return timeInfo; }
    const EngineTimeInfo& getTimeInfo() const noexcept    { return timeInfo; }

    /** Samples since the synthesizer was made, up to the event that is being played. */
    std::int64_t getClock() const noexcept                { return clock; }

    /** Where in the block a time on the clock is, in samples. */
    std::size_t getPosition (std::int64_t time) const noexcept    { return (std::size_t) (time - blockStart); }

    virtual void setTempo (double beatsPerMinute);

    void noteOn (std::int64_t source, int channel, int note, int retrigger, int tag, float pitchOffset, float velocity) override;
    void noteOff (std::int64_t source, int channel, int note, int tag, float releaseVelocity) override;
    void pitchBend (std::int64_t source, int channel, int value) override;
    void channelPressure (std::int64_t source, int channel, int value) override;
    void polyPressure (std::int64_t source, int channel, int note, int value) override;
    void controllerChange (std::int64_t source, int channel, int controller, int value) override;

    /** The latest pressure on a key, 0 to 127. */
    int getPolyPressure (int channel, int note) const noexcept    { return pressures[(std::size_t) channel][(std::size_t) note]; }

    //==============================================================================
    /** How many voices may play at once: at least one, at most all that aren't spare. Those that are too many fade. */
    void setPolyphony (int number);
    int getPolyphony() const noexcept                     { return polyphony; }

    /** A free voice for a sound's next note. When the polyphony is used up, the quietest voice fades for it. */
    Voice& allocateVoice (const Sound&);

    /** Makes as many further voices ready as the next chord may need. Message thread, now and then. */
    void provideVoices()                                  { supply.provide(); }

    /** All voices that sound, in the order in which they started. */
    const std::vector<Voice*>& getActiveVoices() const noexcept    { return activeVoices; }

    /** Releases the notes of a channel, or of Sound::everyChannel; pedals may still hold them. */
    void allNotesOff (int channel);

    /** Ends the notes of a channel, or of Sound::everyChannel, within a few milliseconds. */
    void allSoundOff (int channel);

    /** To be called when a sound's solo changed. */
    void updateSolo();
    bool isAnySoundSolo() const noexcept                  { return anySolo; }

    /** The voices may render on so many further threads from the next block on, when they need it. Message thread. */
    void setNumHelperThreads (int number)                 { pool.offer (std::make_unique<MixerThreadPool> (number)); }

    /** Ends the threads that are no longer used. Message thread. */
    void collectThreads()                                 { pool.collect(); }

protected:
    /** Before a stretch of a block is rendered: the place to move what moves by itself. Answers for how many samples it may then
        stay. */
    virtual std::size_t beginStretch();

    /** Ends every note at once. */
    void endAllVoices();

    /** The same, but what the sounds would have gone on with fades away in the next blocks: they may be taken away without a
        click. */
    void fadeAway();

private:
    /** Up to Sound::maxVoicesTogether voices of one sound, and the channels that they render to. */
    struct VoiceGroup
    {
        Sound* sound;
        Voice* const* voices;
        int numVoices;
        std::array<float*, Sound::numChannels> channels;
        double seconds; ///< that it took
    };

    /** A voice that is ready to play, and the sound that it is meant for. */
    struct FreeVoice
    {
        Voice* voice;
        const Sound* sound;
        bool hasPlayed;
        std::uint64_t knownSettings = 0; ///< which version it has rehearsed
    };

    struct NextEvent
    {
        std::size_t position;
        Sound* sound; ///< null when the event is not a sound's own
        bool isEndOfBlock;
    };

    NextEvent findNextEvent (const MIDIBuffer& events, std::size_t position, std::size_t numSamples, MIDIMessage&);
    void renderStretch (std::size_t position, std::size_t numSamples);
    void renderVoices (std::size_t position, std::size_t numSamples);
    int getNumHelpersNeeded() const noexcept;
    void learnCost (std::size_t numSamples) noexcept;
    void removeFinishedVoices();
    bool addFarewell (float* const* out, std::size_t numSamples);
    bool finishSounds (float* const* out, std::size_t numSamples);
    Voice* findQuietestVoice (bool stolen) const;
    void free (Voice&);
    std::vector<FreeVoice>::reverse_iterator findFreeVoice (const Sound&);
    void cutStolenVoice();
    void welcome (Voice&);
    void rehearse (std::size_t numSamples);
    int countFreeVoices (const Sound*) const;
    const Sound* findSoundInNeed() const;
    void askForVoices();

    EngineTimeInfo timeInfo;
    std::int64_t clock = 0, blockStart = 0;

    std::vector<std::unique_ptr<Voice>> voices;
    std::vector<Voice*> activeVoices;
    std::vector<FreeVoice> freeVoices; ///< those that have played stand behind the others, in the order in which they ended
    int polyphony = 1;

    std::size_t numRehearsals = 0;
    float tuning = 440.0f;
    VoiceSupply supply;

    const Sounds* sounds;
    bool anySolo = false;

    juce::AudioBuffer<float> farewell; ///< what fadeAway left to be played
    int farewellPosition = 0;

    std::vector<VoiceGroup> groups;
    juce::HeapBlock<float> groupSamples; ///< untouched, and so without memory of its own, where no voice ever played
    HandOver<MixerThreadPool> pool;
    double secondsPerSample = 0.0; ///< for one voice

    std::array<std::array<std::uint8_t, 128>, 16> pressures {};
};

} // namespace fennik
