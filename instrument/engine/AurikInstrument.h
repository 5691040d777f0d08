#pragma once

#include "instrument/dsp/AudioObject.h"
#include "instrument/engine/MacroSequencer.h"
#include "instrument/engine/Synthesizer.h"
#include "instrument/model/BaseDocument.h"

namespace fennik
{

class AurikSynthesizer;

/** An instrument as the engine plays it: its own values, its layers, and the recorded movement of its macros.

    Made from its document on the thread that changed that, and freed on the message thread after the next instrument has taken
    over. The document is kept for the message thread alone.
*/
class AurikInstrument final : public AudioObject
{
public:
    /** Reports how far it has come as "Instrument Progress". */
    AurikInstrument (BaseDocument&, int number, AurikSynthesizer&);

    /** Which of the synthesizer's instruments it is, in the order in which they were built. */
    int getNumber() const noexcept                           { return number; }

    const Synthesizer::Sounds& getSounds() const noexcept    { return sounds; }
    BaseDocument& getDocument() const noexcept               { return *document; }

    /** Both on the audio thread; the sequencer comes in the present. */
    bool isMovingMacros() const noexcept                     { return sequencer.isMoving(); }
    MacroSequencer& getSequencer() noexcept;

    /** Message thread, now and then: what the audio thread must leave to others. */
    void doMessageThreadWork();

    void beginMacroGesture (std::size_t macro) noexcept      { sequencer.beginGesture (macro); }
    void endMacroGesture (std::size_t macro) noexcept        { sequencer.endGesture (macro); }

    void prepare (std::size_t blockSize, float sampleRate) override;

    float convertFrom0to1 (std::size_t index, float normalised) const override;
    float convertTo0to1 (std::size_t index, float value) const override;

    /** The instrument shows the controllers of all channels, whatever its layers make of them. */
    void controllerChange (std::int64_t source, int channel, int controller, int value) override;
    void channelPressure (std::int64_t source, int channel, int value) override;
    void pitchBend (std::int64_t source, int channel, int value) override;

    std::size_t getNumParameters() const noexcept                { return values.size(); }
    void setParameter (std::size_t index, float value) override;
    float getParameter (std::size_t index) const override        { return values[index]; }

private:
    void loadSounds();
    void setController (int index, float normalised);
    void updateSequencer (int index);

    AurikSynthesizer& synthesizer;
    const int number;
    const BaseDocument::Ptr document;
    std::vector<float> values;
    MacroSequencer sequencer;
    Synthesizer::Sounds sounds;
};

} // namespace fennik
