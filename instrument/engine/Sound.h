#pragma once

#include "instrument/dsp/AudioObject.h"
#include "instrument/engine/Voice.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <array>
#include <bitset>
#include <limits>
#include <optional>
#include <vector>

namespace fennik
{

class Synthesizer;

/** One layer of the instrument: it decides which notes it plays, borrows voices from the synthesizer for them, and passes the
    voices' sum on to its bus.

    Everything but renderVoices() is called on the audio thread between two renderings, or before the synthesizer has the sound.
*/
class Sound : public AudioObject
{
public:
    /** What voices write: the dry signal, left and right, then what they send to the sound's effects. */
    static constexpr int numChannels = 4;

    static constexpr int maxUnison = 32, everyChannel = -1;

    explicit Sound (Synthesizer&);

    Synthesizer& getSynthesizer() const noexcept    { return synthesizer; }

    void prepare (std::size_t blockSize, float sampleRate) override;

    //==============================================================================
    /** Which notes the sound plays. Ranges are inclusive; one whose ends are crossed holds nothing. */
    struct Window
    {
        int lowKey = 0, highKey = 127, lowVelocity = 0, highVelocity = 127;

        bool contains (int key, int velocity) const noexcept
        {
            return key >= lowKey && key <= highKey && velocity >= lowVelocity && velocity <= highVelocity;
        }
    };

    /** Releases the notes that fall out of the window. */
    void setWindow (const Window&);

    /** Asked for every note-on that arrives for the synthesizer; the velocity is 0 to 127. */
    virtual bool acceptsNote (int key, int velocity);

    /** Told of every note-on and note-off, also of those that the sound doesn't play, before any sound gets it. */
    virtual void keyPressed (int key) {}
    virtual void keyReleased (int key) {}

    /** Whether the sound takes a key for itself, to play something else instead. */
    virtual bool takeNoteOn (int channel, int note, float pitchOffset, int velocity)    { return false; }
    virtual bool takeNoteOff (int note)                { return false; }

    /** When the sound will play something by itself: in samples from now, infinite if there is nothing to come. */
    virtual double getTimeOfOwnEvent() const           { return std::numeric_limits<double>::infinity(); }
    virtual void playOwnEvent() {}

    //==============================================================================
    void noteOn (std::int64_t source, int channel, int note, int retrigger, int tag, float pitchOffset, float velocity) override;
    void noteOff (std::int64_t source, int channel, int note, int tag, float releaseVelocity) override;
    void polyPressure (std::int64_t source, int channel, int note, int value) override;

    /** Sends the sound the controllers, bend and pressure of a keyboard at rest. */
    void resetControllers();

    /** Releases the notes of a channel, or of everyChannel. */
    virtual void releaseAllNotes (int channel);

    /** Called after every voice of the sound was ended at once. */
    virtual void forgetNotes()                      { numHeldNotes = 0; }

    int getUnisonCount() const noexcept             { return unisonCount; }
    void setUnisonCount (int count) noexcept        { unisonCount = std::clamp (count, 1, maxUnison); }
    virtual bool isMonophonic() const               { return false; }
    virtual bool isSustainPedalDown() const         { return false; }

    /** The voices that play for this sound, in the order in which they started. */
    const std::vector<Voice*>& getVoices() const noexcept    { return voices; }

    /** The first voice of the latest note; null when it has ended and no other plays. */
    Voice* getLeaderVoice() const noexcept          { return leaderVoice; }

    /** Called by a voice that ends. */
    virtual void removeVoice (Voice&);

    /** Never 0, and another number after each change of what a voice takes over when it rehearses. */
    virtual std::uint64_t getSettingsVersion() const    { return 1; }

    //==============================================================================
    virtual bool isSolo() const                     { return false; }
    virtual bool isMuted() const                    { return false; }

    /** Works out anew whether the sound may be heard, after a mute or solo changed here or elsewhere. */
    virtual void updateGate();
    bool isAudible() const noexcept                 { return audible; }

    //==============================================================================
    virtual void setTempo (double beatsPerMinute) {}

    /** Before the events and voices of a block. */
    virtual void startBlock() {}

    /** Before a stretch between events: the sound moves what moves by itself, and answers for how many samples it may then stay. */
    virtual std::size_t beginStretch()              { return std::numeric_limits<std::size_t>::max(); }

    /** Time passes, also in a sound that is silent. Called between events. */
    virtual void advanceClock (std::size_t numSamples) {}

    /** Adds the next samples of up to maxVoicesTogether of the sound's voices to the four channels. Several threads may do so
        at once for different voices: it changes nothing but these voices and reads what only changes between renderings. */
    static constexpr int maxVoicesTogether = 8;
    virtual void renderVoices (Voice* const* voices, int count, float* const* out, std::size_t numSamples) = 0;

    /** Adds what a group of voices rendered, from this position in the block on. */
    void addToMix (const float* const* channels, std::size_t position, std::size_t numSamples);

    /** Once for each block, after its last voice: adds the mix of the voices, through the sound's effects, to the left and right
        output. False when there was nothing to add. */
    bool finishBlock (float* const* out, std::size_t numSamples);

protected:
    /** Whether the sound has more to say though no voice of it sounds. */
    virtual bool isRinging() const                  { return false; }

    bool isSilent() const                           { return isMixEmpty && ! isRinging(); }

    /** What its voices have rendered in this block so far. It is passed on after this, also when they have been silent. */
    float* const* getMix()
    {
        isMixEmpty = false;
        return mix.getArrayOfWritePointers();
    }

    /** Adds the mix of the voices to the left and right output, and may use it up on the way. */
    virtual void processMix (float* const* out, std::size_t numSamples);

private:
    struct HeldNote
    {
        int channel, note;
        float pitchOffset, velocity;
    };

    void hold (const HeldNote&);
    template <typename Condition>
    void letGo (Condition&&);

    /** Voices of a note, by their place in the unison */
    using UnisonSet = std::bitset<maxUnison>;
    UnisonSet goOnWith (NoteStart);
    Voice& startNewVoice (NoteStart);

    Synthesizer& synthesizer;
    Window window;
    int unisonCount = 1;
    bool audible = true;

    std::vector<Voice*> voices;
    Voice* leaderVoice = nullptr;
    std::optional<float> lastPitch; ///< where the next glide begins

    std::array<HeldNote, 256> heldNotes;
    int numHeldNotes = 0;

    juce::AudioBuffer<float> mix;
    bool isMixEmpty = true;
};

} // namespace fennik
