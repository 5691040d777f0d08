#pragma once

#include "instrument/common/EngineTimeInfo.h"
#include "instrument/common/MIDIBuffer.h"
#include "instrument/common/ParameterFifo.h"
#include "instrument/engine/EngineListener.h"
#include "instrument/model/BaseDocument.h"

#include <string>

namespace fennik
{

/** The instrument's sound: notes in, music out.

    Its owner listens with it to the instrument documents and the preferences, and for every block of the host, on the audio
    thread,
    1. writes getTimeInfo(),
    2. calls swapInPendingInstrument() if hasPendingInstrument(),
    3. hands over the changed parameters with setGlobalParameter(),
    4. calls renderNextBlock(),
    5. collects what the engine changed by itself with takeChangedValues().
*/
class AurikSynthesizer : public BaseDocument::Listener
{
public:
    explicit AurikSynthesizer (EngineListener&);
    ~AurikSynthesizer() override;

    /** Both between blocks only. A new block size or rate ends every note. */
    void prepare (std::size_t blockSize, float sampleRate);
    void reset();

    /** Adds the next block to the left and right output. Event times are in samples from the block's start. */
    void renderNextBlock (const float* const* in, float* const* out, std::size_t numSamples, MIDIBuffer& midiIn, MIDIBuffer& midiOut);

    EngineTimeInfo& getTimeInfo() noexcept    { return timeInfo; }

    /** Whether an instrument was built from its document and waits to be played. */
    bool hasPendingInstrument() const noexcept;

    /** Ends every note and plays the waiting instrument from now on. */
    void swapInPendingInstrument();

    /** Audio thread. Takes the id of an automation slot for the parameter that the slot drives, and reports that one, too. */
    void setGlobalParameter (GlobalParameterId, float normalised);

    /** Message thread: it may load what the text names. */
    void setStringParameter (GlobalParameterId, const std::string& text);

    /** Any thread. A value that displays and documents should follow. */
    void reportChangedValue (GlobalParameterId, float normalised);

    /** Moves the reported values into the queue. */
    void takeChangedValues (ParameterFifo&);

    /** Message thread: the user takes hold of an automated parameter, and lets go. */
    void beginAutomationGesture (GlobalParameterId);
    void endAutomationGesture (GlobalParameterId);

    /** Builds a new instrument when the document is one, on the thread that changed it. */
    void documentChanged (BaseDocument&) override;

    /** Follows the preferences. */
    void valueChanged (BaseDocument&, int type, int part, int index, float normalised) override;

private:
    EngineListener& listener;
    EngineTimeInfo timeInfo;
    ParameterFifo changedValues;
};

} // namespace fennik
