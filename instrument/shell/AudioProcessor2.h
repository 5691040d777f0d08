#pragma once

#include "instrument/engine/AurikSynthesizer.h"
#include "instrument/shell/AurikController.h"
#include "instrument/shell/AutomationSlot.h"
#include "instrument/shell/ScreenKeyboard.h"

#include "platform/vst2/HostConnection.h"

#include <set>

namespace fennik
{

/** The instrument between host, controller and engine.

    The audio thread takes parameter changes from one queue and leaves what the engine changes in another, which a timer carries
    to the controller.

    A knob's way to the sound: its handler in the window (SliderTypeHandler) gives its value, from 0 to 1, to the controller
    (AurikController::setParameterValue), which writes it into the document, for the screen, undo and the project, and sends it
    into the queue. From there on the audio thread has it:
    - AurikSynthesizer::setGlobalParameter finds the layer that the parameter belongs to,
    - AurikSound::setParameterFrom0to1 makes a plain value of it, and notes in its ParameterValues what has changed,
    - each voice reads there at its next 16 samples, and adds what modulates the parameter (VoiceModulation),
    - VoiceCircuit::parameterMoved sets the filter, oscillator or mixer that it is for.
    What the host automates begins in an AutomationSlot and takes the same queue; the document hears of it from the engine.
*/
class AudioProcessor2 : public juce::AudioProcessor, public corvane::HostConnection, private EngineListener, private juce::Timer
{
public:
    AudioProcessor2();
    ~AudioProcessor2() override;

    AurikController& getController() noexcept { return controller; }
    AurikSynthesizer& getSynthesizer() noexcept { return synthesizer; }
    AutomationSlot& getAutomationSlot (int slot) const noexcept { return *automationSlots[(size_t) slot]; }
    SharedText& getInstrumentName() noexcept { return instrumentName; }
    juce::MidiKeyboardState& getKeyboardState() noexcept { return keyboard.getState(); }

    //==============================================================================
    // Message thread

    void sendToEngine (GlobalParameterId id, float normalised) noexcept { toEngine.push ({ id, normalised }); }

    /** Lets the engine play another instrument. What host and engine have said of the old one doesn't concern the new one. */
    void playInstrument (InstrumentDocument&);

    /** Before sounds change their numbers: what host and engine have said of them by their old ones reaches the documents now, and
        no instrument that is built from these. */
    void settleSounds();

    /** The documents learn what host and engine have changed up to now, and not only when the timer comes round. */
    void updateDocuments() override;

    /** The timer's work. A window that draws the sound may want it more often. */
    void deliverEngineValues();

    //==============================================================================
    void prepareToPlay (double sampleRate, int maximumBlockSize) override;
    void releaseResources() override;
    void processBlock (juce::AudioBuffer<float>&, juce::MidiBuffer&) override;
    void processBlockBypassed (juce::AudioBuffer<float>&, juce::MidiBuffer&) override;

    /** With an end to it, hosts would cut reverbs and latched arpeggios, and call nothing while the song stands still. */
    double getTailLengthSeconds() const override { return std::numeric_limits<double>::infinity(); }

    bool acceptsMidi() const override { return true; }
    bool producesMidi() const override { return false; }

protected:
    bool isBusesLayoutSupported (const BusesLayout&) const override;

private:
    std::array<AutomationSlot*, numAutomationSlots> addAutomationSlots();
    void forgetQueuedValues (bool (*isForgotten) (int documentType));
    void deliverValues();
    void instrumentPlays (int number);
    void deliverScopeData();
    void updateTransport() noexcept;
    void advanceTransport (int numSamples) noexcept;
    void runBlock (juce::AudioBuffer<float>&, juce::MidiBuffer&, float gain);
    void render (juce::AudioBuffer<float>&, const juce::MidiBuffer&);
    float takeHostValue (const ParameterFifoEntry&) noexcept;

    void timerCallback() override { deliverEngineValues(); }
    bool hasDisplays() const override { return isWatched; }
    void scopeDataArrived (GlobalParameterId, const float* samples, std::size_t numSamples) override;

    ParameterFifo toEngine, fromEngine, scopeSamples;
    std::atomic<bool> isWatched { false };
    const std::array<AutomationSlot*, numAutomationSlots> automationSlots { addAutomationSlots() };
    SharedText instrumentName;
    ScreenKeyboard keyboard;
    AurikSynthesizer synthesizer { *this };
    AurikController controller { *this };

    juce::SmoothedValue<float> hostGain { 1.0f }; ///< 0 while the host bypasses the instrument
    int longestPiece = 1;
    juce::MidiBuffer midiOfPiece;
    double lastPpqPosition = -1.0;
    int lastTransportBits = 0;

    // Numbers of the engine's instruments: the one that plays, as far as the documents have heard, and the first one that was
    // built from the current document
    int playingInstrument = 0, firstOfDocument = 1;
    std::set<GlobalParameterId> movedWhileBuilt;
};

} // namespace fennik
