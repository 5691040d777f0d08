#pragma once

#include "instrument/common/HandOver.h"
#include "instrument/engine/Arpeggiator.h"
#include "instrument/engine/DelayLines.h"
#include "instrument/engine/EffectSlot.h"
#include "instrument/engine/LayerModulation.h"
#include "instrument/engine/ModulationPlan.h"
#include "instrument/engine/ParameterValues.h"
#include "instrument/engine/PeakMeter.h"
#include "instrument/engine/Sound.h"
#include "instrument/engine/TriggerConditions.h"
#include "instrument/model/BaseDocument.h"
#include "instrument/samples/MultiSampleManager.h"

#include <array>

namespace fennik
{

class AurikSynthesizer;

/** One layer of the instrument, as its document describes it.

    It keeps the values of the document's parameters for its voices, hears MIDI controllers as some of them, and judges by its
    trigger conditions which notes it plays. It is made on the thread that changed the document; from then on its values change
    on the audio thread only, and the document belongs to the message thread.
*/
class AurikSound final : public Sound, private LayerModulation::Listener
{
public:
    static constexpr int numOscillators = 4;

    /** Takes all values from the document, as the layer with this number. Its samples are still to be loaded. */
    AurikSound (BaseDocument&, int part, AurikSynthesizer&);

    /** What the voices play by: plain values, by the index of a sound's parameter. */
    const ParameterValues& getValues() const noexcept    { return values; }

    /** What the voices modulate. Changes only between blocks. */
    const ModulationPlan& getModulationPlan() const noexcept    { return modulationPlan; }

    /** What goes on between notes; null when nothing does. */
    const VoiceModulation* getModulation() const noexcept       { return layerModulation.get(); }

    /** What an oscillator plays at a key and velocity; null where it has no sample. */
    Sample* findSample (int oscillator, int key, int velocity) const noexcept;

    const Arpeggiator& getArpeggiator() const noexcept    { return arpeggiator; }

    /** Memory for the long delays of the voices, and a number that changes with it; null as long as there are no such delays. */
    DelayLines* getDelayLines() const noexcept           { return delayLines.get(); }
    unsigned getDelayLinesVersion() const noexcept       { return delayLinesVersion; }

    /** Any thread but the audio thread, one at a time. An empty path, or one that can't be loaded, leaves the oscillator without
        samples. */
    void loadSamples (int oscillator, const juce::String& path, PackedSilence&, const MultiSampleManager::Progress&);

    /** Loads what the text names. Message thread. */
    void setStringParameter (std::size_t index, const std::string& text);

    /** What the instrument's own switches allow the arpeggiators of all layers. */
    void setArpSwitches (bool isActive, bool isLatched);

    /** Message thread, now and then: frees what was replaced, and makes room for new delays and effects. */
    void doMessageThreadWork();

    //==============================================================================
    void prepare (std::size_t blockSize, float sampleRate) override;
    void reset() override;
    void setTempo (double beatsPerMinute) override;

    void setParameter (std::size_t index, float value) override;
    float getParameter (std::size_t index) const override    { return values[index]; }
    float convertFrom0to1 (std::size_t index, float normalised) const override;
    float convertTo0to1 (std::size_t index, float value) const override;

    void controllerChange (std::int64_t source, int channel, int controller, int value) override;
    void channelPressure (std::int64_t source, int channel, int value) override;
    void pitchBend (std::int64_t source, int channel, int value) override;

    /** The arpeggiator takes the keys while it is active. */
    bool takeNoteOn (int channel, int note, float pitchOffset, int velocity) override    { return arpeggiator.noteOn (channel, note, pitchOffset, velocity); }
    bool takeNoteOff (int note) override         { return arpeggiator.noteOff (note); }
    double getTimeOfOwnEvent() const override    { return arpeggiator.getTimeOfNextEvent(); }
    void playOwnEvent() override                 { arpeggiator.playNextEvent(); }
    void releaseAllNotes (int channel) override;
    void forgetNotes() override;

    /** Ends the notes of other layers, and its own, that share an exclusive group with this one. */
    void noteOn (std::int64_t source, int channel, int note, int retrigger, int tag, float pitchOffset, float velocity) override;

    /** 0 when the layer's notes end no others. */
    int getExclusiveGroup() const;

    void keyPressed (int key) override     { triggerConditions.keyPressed (key); }
    void keyReleased (int key) override    { triggerConditions.keyReleased (key); }
    bool acceptsNote (int key, int velocity) override;

    bool isMonophonic() const override;
    bool isSustainPedalDown() const override;
    bool isSolo() const override;
    bool isMuted() const override;
    void updateGate() override;

    void startBlock() override;
    std::size_t beginStretch() override;
    void advanceClock (std::size_t numSamples) override;
    void removeVoice (Voice&) override;
    std::uint64_t getSettingsVersion() const override    { return values.getNow() + modulationPlan.getVersion(); } // Both only grow.
    void renderVoices (Voice* const* voices, int count, float* const* out, std::size_t numSamples) override;

    /** Between blocks, as often as displays need it. */
    void reportDisplayValues (float secondsSinceLast);

private:
    void provideDelayLines();
    bool isRinging() const override;
    void processMix (float* const* out, std::size_t numSamples) override;
    void playEffects (std::size_t end);
    void updateEffect (std::size_t index);
    void settingMoved (int parameter, std::int64_t time) override;
    void updateModulation();
    void reportLfo (int number);
    float limitSlot (int lfo, float blend) const;
    void show (int index, float value);
    float getEffectSetting (int slot, int setting) const noexcept;
    void updateWindow();
    void updateSustain();
    void updateSostenuto();
    void updateArpeggiator();
    void offerArpPattern (const juce::String& midiData);
    void setController (int index, float normalised);

    AurikSynthesizer& synthesizer;
    const int part;
    const BaseDocument::Ptr document; ///< for the message thread alone

    std::array<HandOver<MultiSample>, numOscillators> samples;
    std::array<EffectSlot, 4> effects;
    bool hasPlayed = false; ///< in the last block
    std::size_t effectPosition = 0; ///< up to which they have played in this block
    std::array<PeakMeter, 2> meters;

    HandOver<DelayLines> delayLines;
    DelayLines::Devices delayingDevices; ///< for which there are lines, or soon will be
    unsigned delayLinesVersion = 0;

    ParameterValues values;
    bool isSostenutoDown = false;

    HandOver<ArpPattern> arpPattern;
    Arpeggiator arpeggiator { *this };
    bool areArpsActive = false, areArpsLatched = false;

    ModulationPlan modulationPlan;
    LayerModulation layerModulation;
    bool hasModulationChanged = true, isWatched = false;

    TriggerConditions triggerConditions;
};

} // namespace fennik
