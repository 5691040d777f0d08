#pragma once

#include "instrument/common/HandOver.h"
#include "instrument/common/ParameterFifo.h"
#include "instrument/engine/AurikInstrument.h"
#include "instrument/engine/EngineListener.h"
#include "instrument/engine/PeakMeter.h"
#include "instrument/dsp/StereoAudioObject.h"
#include "instrument/engine/Synthesizer.h"
#include "instrument/model/BaseDocument.h"
#include "instrument/model/TempoDivisions.h"

#include <string>

namespace fennik
{

/** The instrument's sound: notes in, music out.

    Its owner listens with it to the instrument documents and the preferences, and for every block of the host, on the audio
    thread,
    1. writes getTimeInfo(),
    2. hands over the changed parameters with setGlobalParameter(),
    3. calls renderNextBlock(),
    4. collects what the engine changed by itself with takeChangedValues().
    Several times a second he calls doMessageThreadWork(), for what the audio thread must leave to others.
*/
class AurikSynthesizer final : public Synthesizer, public BaseDocument::Listener
{
public:
    explicit AurikSynthesizer (EngineListener&);

    /** Both between blocks only. A new block size or rate ends every note. */
    void prepare (std::size_t blockSize, float sampleRate) override;
    void reset() override;

    /** Writes the next block to the left and right output, which must be silent. Event times are in samples from the block's
        start. The instrument sends no events of its own, and has no use for an input. */
    void renderNextBlock (const float* const* in, float* const* out, std::size_t numSamples, MIDIBuffer& midiIn, MIDIBuffer& midiOut);

    //==============================================================================
    /** Whether an instrument was built from its document and waits to be played. */
    bool hasPendingInstrument() const noexcept    { return instrument.isWaiting(); }

    /** Ends every note and plays the waiting instrument from now on. Among the changed values, its number stands under noParameter
        between those of the old instrument and its own. Called by the engine itself wherever the next instrument has to be there. */
    void swapInPendingInstrument();

    /** The numbers of the instrument that was built last and of the one that plays. They count from 1. Message thread. */
    int getLatestInstrument() const noexcept      { return latest != nullptr ? latest->getNumber() : 0; }
    int getPlayingInstrument() const noexcept     { return instrument.get() != nullptr ? instrument.get()->getNumber() : 0; }

    /** Audio thread. Takes the id of an automation slot for the parameter that the slot drives, and reports that one, too. What is
        set after an instrument was built reaches that one. */
    void setGlobalParameter (GlobalParameterId, float normalised);

    /** Message thread: it may load what the text names. */
    void setStringParameter (GlobalParameterId, const std::string& text);

    /** Any thread. A value that displays and documents should follow. */
    void reportChangedValue (GlobalParameterId id, float normalised)    { changedValues.push ({ id, normalised }); }

    /** How much of an instrument is loaded, 0 to 1. 0 hides the display. */
    void reportProgress (float progress);

    /** Moves the reported values into the queue. */
    void takeChangedValues (ParameterFifo&);

    /** Message thread: the user takes hold of a parameter that one of the host's slots drives, and lets go. */
    void beginAutomationGesture (int slot);
    void endAutomationGesture (int slot);

    void doMessageThreadWork();

    /** Builds a new instrument when the document is one, on the thread that changed it. */
    void documentChanged (BaseDocument&) override;

    /** Follows the preferences. */
    void valueChanged (BaseDocument&, int type, int part, int index, float normalised) override;

    //==============================================================================
    void noteOn (std::int64_t source, int channel, int note, int retrigger, int tag, float pitchOffset, float velocity) override;
    void noteOff (std::int64_t source, int channel, int note, int tag, float releaseVelocity) override;
    void pitchBend (std::int64_t source, int channel, int value) override;
    void channelPressure (std::int64_t source, int channel, int value) override;
    void controllerChange (std::int64_t source, int channel, int controller, int value) override;

    /** Ends the notes of all layers in a group, 1 to 3, within a few milliseconds. There is no group 0. */
    void silenceExclusiveGroup (int group);

    /** Whether anybody looks at displays. */
    bool isWatched() const                        { return listener.hasDisplays(); }

    /** How long a division lasts at the tempo of the moment. */
    float getSeconds (const TempoDivision&) const noexcept;

    /** How far the host's song goes from the start of the block to this time on the clock, in quarter notes. */
    double getSongOffset (std::int64_t time) const noexcept    { return (double) getPosition (time) * getTimeInfo().songTempo / (60.0 * sampleRate); }

private:
    /** For the output and its meters, which rest when nothing has sounded for a while. */
    struct Output
    {
        StereoAudioObject gain, dcFilter;
        std::array<PeakMeter, 2> meters;
        std::size_t silentSamples = 0, inaudibleSamples = 0; ///< until now
    };

    ParameterLocation findTarget (GlobalParameterId) const noexcept;
    void setInstrumentParameter (int index, float normalised);
    void applyInstrumentParameter (int index);
    void setSoundParameter (int part, int index, float normalised);
    void updateArpSwitches();
    void updateTempo();
    void followSong();
    std::size_t beginStretch() override;
    void showInstrumentValue (int index, float value);
    void moveMacros();
    void restartMacros();
    void runCommand (int globalParameter, float normalised);
    void panic();

    void finishOutput (float* const* out, std::size_t numSamples, bool isSilent);
    void reportDisplayValues();
    void reportLoad (double startTime, double endTime, std::size_t numSamples);
    void watchForDropouts (std::size_t numSamples);
    void countNote (int note, int change);
    void forgetHeldNotes();
    void updateNoteList();

    EngineListener& listener;
    ParameterFifo changedValues;
    HandOver<AurikInstrument> instrument;
    AurikInstrument* latest = nullptr; ///< was built last: it waits or plays. Message thread.
    bool isRecordingMacros = false;
    std::int64_t nextMovement = 0; ///< of the macros, by the clock
    Output output;
    std::size_t samplesSinceReport = 0;

    double lastEndTime = 0.0;
    std::int64_t expectedPosition = 0;
    bool hasDroppedOut = false;
    float dropoutLamp = 0.0f;
    std::size_t samplesSinceLoadReport = 0;

    std::array<std::atomic<std::uint8_t>, 128> heldNotes {};
    std::atomic<bool> haveHeldNotesChanged { false };

    /** As the next instrument will need them. */
    std::atomic<std::size_t> preparedBlockSize { 0 };
    std::atomic<float> preparedSampleRate { 0.0f };
};

} // namespace fennik
