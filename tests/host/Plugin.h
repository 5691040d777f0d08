#pragma once

#include "Interface.h"
#include "Signals.h"

#include <functional>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <vector>

namespace host
{

/** What the host tells about its song position. Everything but the positions stays as set; positions advance while playing. */
struct Transport
{
    bool isKnown = true; ///< false: the host has no answer at all
    bool isPlaying = false, isRecording = false, isLooping = false;
    double tempo = 120.0;
    int beatsPerBar = 4, beatUnit = 4;
    double ppqPosition = 0.0, samplePosition = 0.0;
    double loopStart = 0.0, loopEnd = 4.0; ///< in quarter notes
    int withheld = 0;                      ///< VstTimeInfoFlags of the members that this host doesn't know, e.g. kVstTempoValid
};

/** Something the plug-in told its host, in the order of arrival. */
struct HostCall
{
    int opcode; ///< audioMasterAutomate, BeginEdit, EndEdit, IOChanged, UpdateDisplay or SizeWindow
    int index;  ///< the parameter; the width for SizeWindow
    float value; ///< the height for SizeWindow
};

/** A loaded plug-in, seen as a host sees it.

    Whatever no host could live with (a plug-in that doesn't load, that writes outside its output buffers or into its
    inputs) is thrown as std::runtime_error.
*/
class Plugin
{
public:
    /** A path to a shared object, or the plain name of a plug-in in pluginFolder(). */
    explicit Plugin (const std::string& nameOrPath);
    ~Plugin();

    Plugin (const Plugin&) = delete;
    Plugin& operator= (const Plugin&) = delete;

    // Facts
    const vst2::AEffect& record() const noexcept { return *effect; }
    std::string uniqueCode() const; ///< the four letters of the ID
    std::string effectName() const { return text (vst2::effGetEffectName); }
    std::string productName() const { return text (vst2::effGetProductString); }
    std::string vendorName() const { return text (vst2::effGetVendorString); }
    int vendorVersion() const { return (int) call (vst2::effGetVendorVersion); }
    int interfaceVersion() const { return (int) call (vst2::effGetVstVersion); }
    int category() const { return (int) call (vst2::effGetPlugCategory); }
    int tailSamples() const { return (int) call (vst2::effGetTailSize); }
    int latencySamples() const noexcept { return effect->initialDelay; }
    bool isInstrument() const noexcept { return (effect->flags & vst2::effFlagsIsSynth) != 0; }
    int canDo (const std::string& ability) const;

    /** False when there is no such pin. */
    bool outputPin (int index, vst2::VstPinProperties&) const;

    /** Speaker arrangement types such as kSpeakerArrStereo. True when the plug-in agrees. Call it while stopped. */
    bool setSpeakers (int inputType, int inputChannels, int outputType, int outputChannels);

    // Parameters: by index, or by the name that the plug-in shows (throws when there is none)
    int parameterIndex (const std::string& name) const;
    std::string parameterName (int index) const { return text (vst2::effGetParamName, index); }
    std::string parameterLabel (int index) const { return text (vst2::effGetParamLabel, index); }
    std::string parameterText (int index) const { return text (vst2::effGetParamDisplay, index); }
    std::string parameterText (const std::string& name) const { return parameterText (parameterIndex (name)); }
    float parameter (int index) const { return effect->getParameter (effect, index); }
    float parameter (const std::string& name) const { return parameter (parameterIndex (name)); }
    void setParameter (int index, float value) { effect->setParameter (effect, index, value); }
    void setParameter (const std::string& name, float value) { setParameter (parameterIndex (name), value); }

    /** As if the user had typed it in the host. */
    bool typeParameter (int index, const std::string& typed);
    bool typeParameter (const std::string& name, const std::string& typed) { return typeParameter (parameterIndex (name), typed); }

    // Programs and state
    int numPrograms() const noexcept { return effect->numPrograms; }
    int program() const { return (int) call (vst2::effGetProgram); }
    void setProgram (int index);
    void setProgram (const std::string& name);
    std::string programName() const { return text (vst2::effGetProgramName); }
    std::string programName (int index) const { return text (vst2::effGetProgramNameIndexed, index); }

    enum class Chunk { bank, program };
    std::vector<char> chunk (Chunk = Chunk::bank) const;
    void setChunk (const std::vector<char>&, Chunk = Chunk::bank);

    // Audio
    /** Stops the plug-in if it runs, announces rate and block size, and starts it. */
    void start (double sampleRate = 48000.0, int maxBlockSize = 1024);
    void stop();
    double sampleRate() const noexcept { return rate; }

    /** Runs for so many samples, in blocks of these sizes over and over. What the input lacks is silent. Starts the plug-in
        at 48 kHz if it doesn't run yet; its state carries over from one call to the next.
    */
    Channels process (int length, const Channels& input = {}, const std::vector<int>& blockSizes = { 512 });

    /** For as long as the input lasts. */
    Channels process (const Channels& input, const std::vector<int>& blockSizes = { 512 });
    Channels process (const Channels& input, int blockSize) { return process (input, std::vector<int> { blockSize }); }

    /** One call with the caller's own buffers, unguarded. */
    void processBlock (float** inputs, float** outputs, int numSamples);

    /** For the samples to come: 0 is the first sample of the next block. */
    void queueMidi (int position, std::vector<unsigned char> bytes);
    void queueNote (int position, int length, int note, int velocity = 100);

    /** What the audio calls have done so far that can make them late; see RealtimeWatch. */
    const std::set<std::string>& audioFaults() const noexcept { return faults; }
    void clearAudioFaults() { faults.clear(); }

    void setBypass (bool isBypassed) { call (vst2::effSetBypass, 0, isBypassed ? 1 : 0); }

    Transport transport;
    bool sharesBuffers = false;  ///< hands the same memory to the plug-in as input and as output, as many hosts do
    bool isOffline = false;      ///< what the host answers when asked for its process level
    int msUntilDisplayUpdates = 0; ///< how long the host takes to begin with that, inside the plug-in's call
    bool followsWorkers = false; ///< audioFaults() has those of other threads too, where an audio call waits for them

    // What the plug-in told its host
    std::vector<HostCall> hostCalls() const;
    void clearHostCalls();
    std::function<void (int width, int height)> onSizeWindow;
    std::function<void()> onAutomate; ///< after each value that the plug-in sends
    std::function<void()> onWantMidi; ///< while an instrument is being switched on
    std::function<void()> onNews;     ///< inside the plug-in's call that its display or its latency is another one

    vst2::VstIntPtr call (int opcode, int index = 0, vst2::VstIntPtr value = 0, void* data = nullptr, float option = 0.0f) const;

private:
    struct MidiMessage
    {
        int position;
        std::vector<unsigned char> bytes;
    };

    static vst2::VstIntPtr hostCallback (vst2::AEffect*, vst2::VstInt32 opcode, vst2::VstInt32 index, vst2::VstIntPtr value,
                                         void* data, float option);
    vst2::VstIntPtr answer (int opcode, int index, vst2::VstIntPtr value, void* data, float option);
    std::string text (int opcode, int index = 0) const;
    void sendMidi (int numSamples);
    void prepareTimeInfo();
    void advance (int numSamples);

    std::unique_ptr<void, int (*) (void*)> library;
    vst2::AEffect* effect = nullptr;

    double rate = 48000.0;
    int announcedBlockSize = 1024;
    bool isRunning = false, wasPlaying = false;
    vst2::VstTimeInfo timeInfo {};
    std::vector<MidiMessage> midi;
    std::set<std::string> faults;

    mutable std::mutex chunkLock, callsLock;
    std::vector<HostCall> calls;
};

/** $PLUGIN_FOLDER, or else the folder that this program was built with. */
std::string pluginFolder();

/** The names of all plug-ins there, sorted. Throws when there are none, or tests of them all would pass. */
std::vector<std::string> builtPlugins();

} // namespace host
