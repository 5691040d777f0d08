#pragma once

#include "instrument/dsp/BiQuadFilter.h"
#include "instrument/dsp/StereoAmp.h"
#include "instrument/engine/VoiceDrive.h"
#include "instrument/engine/VoiceFilter.h"
#include "instrument/engine/VoiceModulation.h"
#include "instrument/engine/VoiceOscillator.h"

namespace fennik
{

class AurikSound;

/** All that sounds in a voice:

        four oscillators, which may modulate one another, and a ring modulator
        -> filter 1 -> drive -> its tone filter -> filter 2 -> equaliser -> amplitude, volume and pan

    It works in steps of 16 samples, and runs only what is on. The signal has one side until the volume, or two while an
    oscillator plays a stereo sample. The voices of a unison have one side each.
*/
class VoiceCircuit final : private VoiceModulation::Listener
{
public:
    static constexpr std::size_t stepSize = VoiceModulation::stepSize, mostTogether = VoiceFilter::mostJobs / 2;
    using Step = std::array<float, stepSize>;

    VoiceCircuit (AurikSynthesizer&, int voiceNumber, float sampleRate, float noteAInHz);

    /** The frequency of note 69. */
    void setTuning (float noteAInHz);

    /** Starts a note, or goes on with a new one if the modulation before is this circuit's own. */
    void start (const AurikSound&, const NoteStart&, const VoiceModulation::Previous&);

    /** Takes over the settings of a layer before a note does. */
    void rehearse (const AurikSound&);

    /** Gives back the samples. */
    void end();

    /** Works out the next step of up to mostTogether voices of one layer. */
    static void process (VoiceCircuit* const* circuits, std::size_t count);

    /** What the latest step adds to the channels of the layer: to the first two, or to all four. */
    const Step* getOutput() const noexcept                { return output.data(); }
    std::size_t getNumOutputs() const noexcept            { return numOutputs; }

    /** Whether nothing of the note is left to be heard. */
    bool isOver() const                                   { return modulation.getAmplitude().isOver() && ! modulation.isAhead(); }

    VoiceModulation& getModulation() noexcept             { return modulation; }
    const VoiceModulation& getModulation() const noexcept { return modulation; }

private:
    static constexpr int numOscillators = 4, numBands = 4;

    enum FilterNumber
    {
        filter1,
        filter2,
        toneFilter,
        numFilters
    };

    /** What one side of the signal passes through. */
    struct Side
    {
        explicit Side (float sampleRate);
        void start();
        void startEqualiser();

        alignas (16) Step signal;
        Step dry; ///< what goes into a device that is on its way in or out

        std::array<VoiceFilter, numFilters> filters;
        VoiceDrive drive;
        std::array<BiQuadFilter, numBands> equaliser;
    };

    template <class Work>
    void forEachSide (Work&& work)
    {
        work (left);

        if (right.has_value())
            work (*right);
    }

    /** The place of a device that can be turned on and off while a note sounds, which takes it a step. */
    struct Insert
    {
        /** True when the device has rested until now: it has to start anew. */
        bool setOn (bool shouldBeOn) noexcept
        {
            isOn = shouldBeOn;
            return isOn && ! wasOn;
        }

        bool isOn = false, wasOn = false;
    };

    bool enter (const Insert&) noexcept;
    void leave (Insert&) noexcept;

    void parameterMoved (int parameter) override;
    void moveOscillator (int number, int parameterOfOsc1, float value);
    void moveFilter (FilterNumber, int parameterOfFilter1, float value);
    void moveEqualiser (int parameter, float value);
    void moveOther (int parameter, float value);
    void setDriveType (VoiceDrive::Type);
    void switchDrive();
    void switchEqualiser (bool shouldBeOn);

    void followModulation();
    void updatePitches();
    void updateVolume();
    void updatePan();
    void startOscillator (int number);
    void takeDelayLines();
    void renewCombs();
    void setFilterType (Side&, FilterNumber, VoiceFilter::Type);
    void openOrCloseRightSide();

    void modulate();
    void playOscillators();
    static void filterTogether (FilterNumber, VoiceCircuit* const* circuits, std::size_t count);
    void drive();
    void equalise();
    void amplify();

    bool haveSamplesEnded() const;
    bool isEqualiserNeeded() const;

    /** The voices of a unison lie in turn on either side of its middle, in pitch and in place. */
    bool isOnOddSide() const noexcept                     { return note.unisonIndex % 2 != 0; }

    float getValue (int parameter) const noexcept         { return modulation.getValue (parameter); }

    const int voiceNumber;
    const float sampleRate;
    const AurikSound* sound = nullptr;
    unsigned delayLinesVersion = 0;
    NoteStart note;

    VoiceModulation modulation;
    bool havePitchesMoved = false, hasVolumeMoved = false, hasPanMoved = false;

    std::array<VoiceOscillator, numOscillators> oscillators;
    std::array<float, numOscillators> pitches {};
    std::array<bool, numOscillators> areNew {};
    int fmAlgorithm = 0;
    Mix ringMix;

    Side left;
    std::optional<Side> right;
    std::array<Insert, numFilters> filterInserts;
    Insert driveInsert, equaliserInsert;
    bool isEqualiserOn = false;

    StereoAmp amplifier;
    float sendLevel = 0.0f, sendTarget = 0.0f;
    alignas (16) std::array<Step, 4> output;
    std::size_t numOutputs = 2;
};

} // namespace fennik
