// JUCE's VST 2 client, with an entry point of our own around it: JUCE fills in the effect record's program count once,
// but presets that are saved later must reach the host too. Its message thread is the only thread that it has, and what
// it asks of the host's own is a lock of ours: a host may remove an effect on one thread while the one with the windows waits.

#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "CallsToHost.h"
#include "EventsToPlay.h"
#include "HostCallLock.h"
#include "SleepingThread.h"
#include "platform/desktop/HostKeyboard.h"
#include "platform/desktop/HostWindow.h"

// Before the names below mean something else
#define JUCE_VSTINTERFACE_H_INCLUDED 1
#include <juce_audio_processors/juce_audio_processors.h>

/** JUCE makes room for two hundred events, and would allocate more during the audio call. */
struct RoomyMidiBuffer : juce::MidiBuffer
{
    void ensureSize (size_t)
    {
        constexpr auto bytesForEach = sizeof (juce::int32) + sizeof (juce::uint16) + sizeof (Vst2::VstMidiEvent::midiData);
        juce::MidiBuffer::ensureSize (JucePlugin_WantsMidiInput ? bytesForEach * corvane::EventsToPlay::most : 0);
    }
};

#define VSTPluginMain createEffect
#define AsyncUpdater corvane::NewsForHost
#define MidiBuffer RoomyMidiBuffer
#define Thread SleepingThread
#define MessageManagerLock corvane::HostCallLock
// The window is made inside of the host's. To be put there again tells Ardour to move it later, which it also does with the one before,
// when that is gone: then Ardour ends.
#define xReparentWindow(display, window, parent, x, y) xFlush (display)
#include <juce_audio_plugin_client/juce_audio_plugin_client_VST2.cpp>
#undef xReparentWindow
#undef MessageManagerLock
#undef Thread
#undef MidiBuffer
#undef AsyncUpdater
#undef VSTPluginMain

#include "AudioGate.h"
#include "HostConnection.h"
#include "SpareOutputs.h"

/** What JUCE's client lacks for an effect. */
struct Supplement
{
    corvane::AudioGate gate;
    corvane::EventsToPlay events { JucePlugin_WantsMidiInput != 0 };
    corvane::SpareOutputs spareOutputs;
    std::atomic<int> numOutputs { 0 }; ///< that somebody may hear
    std::atomic<int> blockSize { 0 };  ///< the largest that the host has told
    std::atomic<bool> isPrepared { false };
    float sampleRate = 44100.0f;
    std::vector<char> state; ///< the host's to read until it asks for the next one
};

/** The end of the effect's record belongs to nobody else. */
static Supplement*& supplementOf (Vst2::AEffect* effect)
{
    return *reinterpret_cast<Supplement**> (effect->future);
}

static Vst2::VstIntPtr askJuce (Vst2::AEffect* effect, Vst2::VstInt32 opcode, Vst2::VstInt32 index = 0, Vst2::VstIntPtr value = 0,
                                void* data = nullptr, float option = 0.0f)
{
    return JuceVSTWrapper::dispatcherCB (effect, opcode, index, value, data, option);
}

static void prepareSpareOutputs (Vst2::AEffect* effect)
{
    auto& supplement = *supplementOf (effect);
    supplement.numOutputs = (int) askJuce (effect, Vst2::effVendorSpecific, corvane::HostConnection::numOutputsIndex);
    supplement.spareOutputs.prepare (supplement.numOutputs, supplement.blockSize);
}

static void passOnEvents (Vst2::AEffect* effect)
{
    supplementOf (effect)->events.moveTo ([=] (Vst2::VstMidiEvent& event)
    {
        Vst2::VstEvents list { 1, 0, { reinterpret_cast<Vst2::VstEvent*> (&event) } };
        askJuce (effect, Vst2::effProcessEvents, 0, 0, &list);
    });
}

static void process (Vst2::AEffect* effect, float** inputs, float** outputs, Vst2::VstInt32 numSamples)
{
    // With a block of no samples some hosts pass on events and parameters, and no memory at all.
    static float place;
    static float* places[] { &place, &place, &place, &place, &place, &place, &place, &place };

    if (numSamples == 0 && (inputs == nullptr || outputs == nullptr))
        inputs = outputs = places;

    auto& supplement = *supplementOf (effect);
    const corvane::AudioGate::AudioCall call (supplement.gate);

    if (call.isLetIn)
    {
        supplement.isPrepared = true; // JUCE does so with the first block, if the host never has
        passOnEvents (effect);
        JuceVSTWrapper::processReplacingCB (effect, inputs, supplement.spareOutputs.complete (outputs, numSamples), numSamples);
        return;
    }

    supplement.events.becomeLate();

    for (int i = 0; i < supplement.numOutputs; ++i)
        if (outputs[i] != nullptr)
            std::fill_n (outputs[i], numSamples, 0.0f);
}

/** Hosts switch an effect on and off beside running audio, and may tell the sample rate when it is on already. */
static Vst2::VstIntPtr changeAudio (Vst2::AEffect* effect, Vst2::VstInt32 opcode, Vst2::VstInt32 index, Vst2::VstIntPtr value, void* data, float option)
{
    auto& supplement = *supplementOf (effect);
    const corvane::AudioGate::Change change (supplement.gate);
    const auto result = askJuce (effect, opcode, index, value, data, option);

    if (opcode == Vst2::effMainsChanged)
    {
        if (! supplement.isPrepared.exchange (value != 0))
            supplement.events.forget(); // What came while the effect was off is over.

        supplement.gate.setOff (value == 0);
    }
    else if (opcode == Vst2::effSetSampleRate && std::exchange (supplement.sampleRate, option) != option && supplement.isPrepared)
    {
        askJuce (effect, Vst2::effMainsChanged, 0, 0);
        askJuce (effect, Vst2::effMainsChanged, 0, 1);
    }
    else if (opcode == Vst2::effSetBlockSize)
    {
        supplement.blockSize = (int) value;
    }

    prepareSpareOutputs (effect);
    return result;
}

/** JUCE frees a state two seconds after the host has asked for it, and as soon as the host gives one back, even if it is the same. So the host
    gets a copy. To be called under the lock that keeps other threads from giving one back.
*/
static Vst2::VstIntPtr getState (Vst2::AEffect* effect, Vst2::VstInt32 index, void** data)
{
    auto& state = supplementOf (effect)->state;
    void* bytes = nullptr;
    const auto size = askJuce (effect, Vst2::effGetChunk, index, 0, &bytes);

    state.assign (static_cast<const char*> (bytes), static_cast<const char*> (bytes) + size);
    askJuce (effect, Vst2::effSetChunk); // with nothing: JUCE gives back its own
    *data = state.data();
    return size;
}

/** Some hosts set all values again when a song opens, after the state that holds them, and rounded to six digits. That is no change.
    At their ends parameters may mean something else than beside them, such as silence.
*/
static void setParameter (Vst2::AEffect* effect, Vst2::VstInt32 index, float value)
{
    constexpr auto rounding = 6.0e-7f;
    const auto isRounded = value > 0.0f && value < 1.0f && std::abs (value - JuceVSTWrapper::getParameterCB (effect, index)) <= rounding;

    if (! isRounded)
        JuceVSTWrapper::setParameterCB (effect, index, value);
}

static bool isMessageThread() { return juce::MessageManager::getInstance()->isThisTheMessageThread(); }

/** Keeps JUCE, and its message thread asleep. The thread ends while nobody has the windows, as it may need them for that. */
struct MessageThreadSleeps
{
    const corvane::WindowThread::Change isChanging;
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    const juce::SharedResourcePointer<juce::HostDrivenEventLoop> hostDrivesEvents;
};

/** False when a thread of ours is in a call to the host for this effect. */
static bool closeUnlessInUse (Vst2::AEffect* effect, bool isLastTry)
{
    const corvane::WindowThread::Change isChanging;
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    const juce::SharedResourcePointer<juce::MessageThread> messageThread; // may need the windows before it can end

    // A host may remove an effect whose window is still open. JUCE would then wake its own message thread halfway through taking the
    // window down, and both threads would work on it. From inside a call of that thread's there is no window, and it can't wait for itself.
    std::optional<juce::SharedResourcePointer<juce::HostDrivenEventLoop>> threadSleeps;

    if (isMessageThread() && ! juce::SleepingThread::isThisThread())
        threadSleeps.emplace();

    const corvane::WindowThread::Stay isInside;

    if (! isLastTry && corvane::isHostBusyWith (effect))
        return false;

    const std::unique_ptr<Supplement> supplement (supplementOf (effect));
    askJuce (effect, Vst2::effClose);
    corvane::forgetNotices (effect);
    return true;
}

/** The host may be busy with what another thread of ours has told it about this effect. It may also be waiting for this call. */
static Vst2::VstIntPtr closeEffect (Vst2::AEffect* effect)
{
    using Clock = std::chrono::steady_clock; // each try may take a while, too
    const auto end = Clock::now() + std::chrono::milliseconds (corvane::isInHost() ? 0 : 500);

    while (! closeUnlessInUse (effect, Clock::now() >= end))
        std::this_thread::sleep_for (std::chrono::milliseconds (1));

    return 1;
}

/** Some hosts ask for the text of any value of a parameter. JUCE's own answer is as many bytes long as it has characters,
    which cuts off the end of "90.00 °".
*/
static Vst2::VstIntPtr answer (Vst2::AEffect* effect, Vst2::VstInt32 opcode, Vst2::VstInt32 index, Vst2::VstIntPtr value, void* data, float option)
{
    // JUCE makes an editor to tell its size, and another one to open it.
    if ((opcode == Vst2::effEditClose || opcode == Vst2::effEditOpen) && isMessageThread())
    {
        const auto editor = askJuce (effect, Vst2::effVendorSpecific, corvane::HostConnection::editorIndex);
        const corvane::WindowEnd end (reinterpret_cast<juce::AudioProcessorEditor*> (editor));
        return askJuce (effect, opcode, index, value, data, option);
    }

    if (opcode == Vst2::effEditIdle && isMessageThread())
    {
        corvane::noteKeyboardOfHost();
        corvane::noticeButtonThatCameUp();
        corvane::handleEventsThatWereRead();
        corvane::serveMenus();
    }

    if (opcode == Vst2::effMainsChanged || opcode == Vst2::effSetSampleRate || opcode == Vst2::effSetSpeakerArrangement
        || (opcode == Vst2::effSetBlockSize && value > supplementOf (effect)->blockSize))
        return changeAudio (effect, opcode, index, value, data, option);

    if (opcode == Vst2::effGetChunk || opcode == Vst2::effSetChunk)
    {
        const corvane::HostCallLock oneThreadAtATime;
        return opcode == Vst2::effGetChunk ? getState (effect, index, static_cast<void**> (data)) : askJuce (effect, opcode, index, value, data);
    }

    const auto asksForText = opcode == Vst2::effVendorSpecific && index == Vst2::effGetParamDisplay;
    return askJuce (effect, opcode, asksForText ? corvane::HostConnection::valueTextIndex : index, value, data, option);
}

/** Many hosts answer a call of ours from inside it. JUCE can neither stop its message thread from that very thread, nor handle events
    while it does so already. While no window is open, that thread needs no help from the host in any case.
*/
static bool mustWait (Vst2::VstInt32 opcode)
{
    return opcode == Vst2::effEditIdle ? corvane::isInHost() || juce::SleepingThread::isActive() : juce::SleepingThread::isThisThread();
}

static Vst2::VstIntPtr answerOnItsThread (Vst2::AEffect* effect, Vst2::VstInt32 opcode, Vst2::VstInt32 index, Vst2::VstIntPtr value, void* data,
                                          float option)
{
    constexpr auto scaleIndex = 0x50726553; // "PreS", from hosts on dense displays
    const auto makesMessageThread = opcode == Vst2::effEditGetRect || opcode == Vst2::effEditOpen || opcode == Vst2::effEditClose
                                 || opcode == Vst2::effEditIdle || (opcode == Vst2::effVendorSpecific && index == scaleIndex);

    if (makesMessageThread)
    {
        if (mustWait (opcode))
            return 0;

        const MessageThreadSleeps threadSleeps;
        const corvane::WindowThread::Stay isInside;
        return answer (effect, opcode, index, value, data, option);
    }

    if (! isMessageThread())
        return answer (effect, opcode, index, value, data, option);

    const corvane::WindowThread::Stay isInside;
    return answer (effect, opcode, index, value, data, option);
}

static Vst2::VstIntPtr dispatch (Vst2::AEffect* effect, Vst2::VstInt32 opcode, Vst2::VstInt32 index, Vst2::VstIntPtr value, void* data, float option)
{
    if (opcode == Vst2::effProcessEvents) // the audio thread may not even wait for JUCE to say who it is
    {
        if (data != nullptr)
            supplementOf (effect)->events.add (*static_cast<const Vst2::VstEvents*> (data));

        return JucePlugin_WantsMidiInput;
    }

    if (opcode == Vst2::effClose)
        return closeEffect (effect);

    const corvane::AnswerToHost isAnswering;
    return answerOnItsThread (effect, opcode, index, value, data, option);
}

extern "C" __attribute__ ((visibility ("default"))) Vst2::AEffect* VSTPluginMain (Vst2::audioMasterCallback host)
{
    const MessageThreadSleeps threadSleeps;
    const corvane::WindowThread::Stay isInside;
    corvane::hostOf (nullptr) = host;
    auto* effect = createEffect (corvane::callHost);

    if (effect != nullptr)
    {
        corvane::prepareDisplay();
        corvane::hostOf (effect) = host;
        supplementOf (effect) = new Supplement;
        prepareSpareOutputs (effect);
        effect->processReplacing = process;
        effect->setParameter = setParameter;
        effect->dispatcher = dispatch;
        dispatch (effect, Vst2::effVendorSpecific, corvane::HostConnection::connectIndex,
                  corvane::HostConnection::connectValue, &effect->numPrograms, 0.0f);
    }

    return effect;
}
