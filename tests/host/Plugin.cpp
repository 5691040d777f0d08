/*
 * Loads a plug-in from a shared object and plays the host for it. Calls go out through the
 * effect's dispatcher; the plug-in's own calls come in through a static callback, which finds its
 * Plugin object in a field of the effect. Audio runs block by block: due MIDI is sent, the time
 * info is filled in, the plug-in processes, and the transport moves on. process() wraps this in
 * guarded memory and throws when the plug-in writes where it mustn't. Calls from the plug-in are
 * recorded under one lock, and its state is read and set under another.
 */
#include "Plugin.h"
#include "RealtimeWatch.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstddef>
#include <cstring>
#include <dlfcn.h>
#include <filesystem>
#include <stdexcept>
#include <thread>

using namespace vst2;

namespace host
{

namespace
{

/** Host memory for some channels of one block, with a margin on both sides that nobody may touch. */
class GuardedBuffers
{
public:
    // Each channel has a margin of 32 samples on both sides, so with maxSamples at 512 the stride
    // is 576. No block given to prepare() may be longer than maxSamples.
    GuardedBuffers (int numChannels, int maxSamples)
        : stride ((size_t) maxSamples + 2 * margin), memory ((size_t) numChannels * stride), pointers ((size_t) numChannels)
    {
    }

    /** Everything but the block's own samples holds the guard value, and the samples do too until they are written. */
    float** prepare (int numSamples)
    {
        // Where the block ends is kept for isIntact(): in a block shorter than the largest, the
        // unused rest of the channel is guarded like the margin.
        length = (size_t) numSamples;
        std::fill (memory.begin(), memory.end(), guard());

        for (size_t i = 0; i < pointers.size(); ++i)
            pointers[i] = memory.data() + i * stride + margin;

        return pointers.data();
    }

    // The place is worked out again and not read from pointers, since the plug-in was handed that
    // array and could have changed it.
    float* channel (size_t index) { return memory.data() + index * stride + margin; }

    bool isIntact() const
    {
        const auto expected = guard();
        // The bits are compared because a NaN is unequal even to itself.
        const auto isGuard = [&] (const float& sample) { return std::memcmp (&sample, &expected, sizeof (float)) == 0; };

        for (size_t i = 0; i < pointers.size(); ++i)
        {
            const auto* start = memory.data() + i * stride;

            if (! std::all_of (start, start + margin, isGuard)
                || ! std::all_of (start + margin + length, start + stride, isGuard))
                return false;
        }

        return true;
    }

private:
    /** A NaN with a payload: the sum or copy of anything else never looks like it. */
    static float guard()
    {
        const std::uint32_t bits = 0x7fc0beef;
        float value;
        std::memcpy (&value, &bits, sizeof (value));
        return value;
    }

    static constexpr size_t margin = 32;

    size_t stride, length = 0;
    std::vector<float> memory;
    std::vector<float*> pointers;
};

VstSpeakerArrangement speakers (int type, int numChannels)
{
    VstSpeakerArrangement arrangement {};
    arrangement.type = type;
    arrangement.numChannels = numChannels;

    // The interface's struct has room for eight speakers, hence the limit. Two channels become
    // kSpeakerL and the value after it; a single one is kSpeakerM.
    for (int i = 0; i < std::min (numChannels, 8); ++i)
        arrangement.speakers[i].type = numChannels == 1 ? (int) kSpeakerM : kSpeakerL + i;

    return arrangement;
}

bool canHostDo (const char* ability)
{
    for (auto* known : { "sendVstEvents", "sendVstMidiEvent", "sendVstTimeInfo", "receiveVstEvents", "receiveVstMidiEvent",
                         "sizeWindow", "startStopProcess" })
        if (std::strcmp (ability, known) == 0)
            return true;

    return false;
}

void* open (const std::string& path)
{
    // A sanitizer names the places it reports only while the library is there.
    const auto stays = RealtimeWatch::canSee() ? 0 : RTLD_NODELETE;
    // RTLD_NOW makes an unresolved function fail here, where dlerror() can name it, and not at its
    // first call. RTLD_LOCAL keeps the symbols of one plug-in from being used to resolve those of
    // another.
    auto* library = dlopen (path.c_str(), RTLD_NOW | RTLD_LOCAL | stays);

    if (library == nullptr)
        throw std::runtime_error (dlerror());

    return library;
}

} // namespace

// A slash marks a path; a plain "Name" becomes "Name.so" in pluginFolder(). The library is a
// member that is complete before the body runs, so it is closed again when one of the checks below
// throws.
Plugin::Plugin (const std::string& nameOrPath)
    : library (open (nameOrPath.find ('/') != std::string::npos ? nameOrPath : pluginFolder() + "/" + nameOrPath + ".so"), dlclose)
{
    using Entry = AEffect* (*) (audioMasterCallback);
    const auto entry = reinterpret_cast<Entry> (dlsym (library.get(), "VSTPluginMain"));

    if (entry == nullptr)
        throw std::runtime_error (nameOrPath + " exports no VSTPluginMain");

    effect = entry (hostCallback);

    if (effect == nullptr || effect->magic != kEffectMagic)
        throw std::runtime_error (nameOrPath + " returns no effect");

    // This has to come before effOpen: until it is set, hostCallback() can't find this object and
    // answers everything but the version with 0.
    effect->resvd1 = reinterpret_cast<VstIntPtr> (this);
    call (effOpen);
}

Plugin::~Plugin()
{
    // Processing ends before the plug-in is closed. dlclose follows after this body, when the
    // member library is destroyed, so the dispatcher's code is still there for both calls.
    stop();
    call (effClose);
}

VstIntPtr Plugin::call (int opcode, int index, VstIntPtr value, void* data, float option) const
{
    return effect->dispatcher (effect, opcode, index, value, data, option);
}

std::string Plugin::text (int opcode, int index) const
{
    char buffer[256] {}; // plug-ins write more than the interface allows them to
    call (opcode, index, 0, buffer);
    buffer[sizeof (buffer) - 1] = 0;
    return buffer;
}

std::string Plugin::uniqueCode() const
{
    std::string code;

    // The highest byte comes first: 0x41424344 gives "ABCD".
    for (int shift = 24; shift >= 0; shift -= 8)
        code += (char) (effect->uniqueID >> shift);

    return code;
}

int Plugin::canDo (const std::string& ability) const
{
    return (int) call (effCanDo, 0, 0, const_cast<char*> (ability.c_str()));
}

bool Plugin::outputPin (int index, VstPinProperties& pin) const { return call (effGetOutputProperties, index, 0, &pin) == 1; }

bool Plugin::setSpeakers (int inputType, int inputChannels, int outputType, int outputChannels)
{
    // Both arrangements live only as long as this call. The address of the input's travels in
    // value, that of the output's in data.
    auto input = speakers (inputType, inputChannels), output = speakers (outputType, outputChannels);
    return call (effSetSpeakerArrangement, 0, reinterpret_cast<VstIntPtr> (&input), &output) == 1;
}

int Plugin::parameterIndex (const std::string& name) const
{
    // The plug-in is asked for one name after the other, and the first exact match wins, so a
    // later parameter of the same name can be reached by index only.
    for (int i = 0; i < effect->numParams; ++i)
        if (parameterName (i) == name)
            return i;

    throw std::runtime_error (effectName() + " has no parameter \"" + name + "\"");
}

bool Plugin::typeParameter (int index, const std::string& typed)
{
    return call (effString2Parameter, index, 0, const_cast<char*> (typed.c_str())) == 1;
}

void Plugin::setProgram (int index)
{
    // The index goes into value here, not into index. The calls around it tell the plug-in where
    // the change of program begins and ends.
    call (effBeginSetProgram);
    call (effSetProgram, 0, index);
    call (effEndSetProgram);
}

void Plugin::setProgram (const std::string& name)
{
    for (int i = 0; i < numPrograms(); ++i)
        if (programName (i) == name)
            return setProgram (i);

    throw std::runtime_error (effectName() + " has no program \"" + name + "\"");
}

std::vector<char> Plugin::chunk (Chunk which) const
{
    // The bytes are the plug-in's, and last until the next call about its state.
    const std::lock_guard<std::mutex> lock (chunkLock);
    void* data = nullptr;
    const auto size = call (effGetChunk, which == Chunk::program ? 1 : 0, 0, &data);
    const auto* bytes = static_cast<const char*> (data);

    // The copy is made before the lock is let go, so no other chunk() or setChunk() can replace
    // the bytes meanwhile. No data gives an empty vector.
    return size > 0 && data != nullptr ? std::vector<char> (bytes, bytes + size) : std::vector<char>();
}

void Plugin::setChunk (const std::vector<char>& data, Chunk which)
{
    // The interface wants a pointer to writable memory, so the plug-in gets a copy and the
    // caller's data stays as it is.
    auto copy = data;
    const std::lock_guard<std::mutex> lock (chunkLock);
    call (effSetChunk, which == Chunk::program ? 1 : 0, (VstIntPtr) copy.size(), copy.data());
}

void Plugin::start (double sampleRate, int maxBlockSize)
{
    // Rate and block size are announced while the plug-in is off. Both members are set before the
    // calls, so that a plug-in that asks back during them hears the new values. stop() undoes the
    // last two calls in reverse order.
    stop();
    rate = sampleRate;
    announcedBlockSize = maxBlockSize;

    call (effSetSampleRate, 0, 0, nullptr, (float) sampleRate);
    call (effSetBlockSize, 0, maxBlockSize);
    call (effMainsChanged, 0, 1);
    call (effStartProcess);
    isRunning = true;
}

void Plugin::stop()
{
    // start() and the destructor call this without asking whether anything runs, so a second stop
    // must do nothing.
    if (! isRunning)
        return;

    call (effStopProcess);
    call (effMainsChanged, 0, 0);
    isRunning = false;
}

Channels Plugin::process (const Channels& input, const std::vector<int>& blockSizes)
{
    // The first channel sets the length: longer ones are cut there, and shorter ones go on in
    // silence.
    return process (input.empty() ? 0 : (int) input[0].size(), input, blockSizes);
}

Channels Plugin::process (int numSamplesInAll, const Channels& input, const std::vector<int>& blockSizes)
{
    // At least one block size is needed. The largest decides how much memory each channel gets, as
    // the same buffers serve all blocks.
    const auto largestBlock = *std::max_element (blockSizes.begin(), blockSizes.end());
    const auto numInputs = (size_t) effect->numInputs, numOutputs = (size_t) effect->numOutputs;
    const auto length = (size_t) numSamplesInAll;

    if (*std::min_element (blockSizes.begin(), blockSizes.end()) < 1 || input.size() > numInputs)
        throw std::runtime_error ("no host sends blocks like these");

    if (! isRunning)
        start (48000.0, std::max (1024, largestBlock));

    // With shared buffers the inputs lie in the outputs' memory, and inputs beyond the outputs follow them.
    GuardedBuffers inputs (effect->numInputs, largestBlock),
                   outputs ((int) std::max (numOutputs, sharesBuffers ? numInputs : 0), largestBlock);
    Channels result (numOutputs, Signal (length));

    // The sizes repeat in turn, and the last block is cut to what remains: 1200 samples in sizes
    // of 512 and 256 run as 512, 256 and 432.
    for (size_t position = 0, block = 0; position < length; ++block)
    {
        const auto numSamples = std::min ((size_t) blockSizes[block % blockSizes.size()], length - position);
        // Outputs that don't share memory with inputs start as NaN, so a sample that the plug-in
        // leaves unwritten, or only adds to, shows up as NaN in the result.
        auto** outputPointers = outputs.prepare ((int) numSamples);
        auto** inputPointers = sharesBuffers ? outputPointers : inputs.prepare ((int) numSamples);
        const auto expected = [&] (size_t channel, size_t i)
        { return channel < input.size() && position + i < input[channel].size() ? input[channel][position + i] : 0.0f; };

        for (size_t channel = 0; channel < numInputs; ++channel)
            for (size_t i = 0; i < numSamples; ++i)
                inputPointers[channel][i] = expected (channel, i);

        processBlock (inputPointers, outputPointers, (int) numSamples);

        if (! outputs.isIntact() || (! sharesBuffers && ! inputs.isIntact()))
            throw std::runtime_error (effectName() + " writes outside the host's buffers in a block of " + std::to_string (numSamples));

        // With shared buffers the plug-in may overwrite its input, so this is checked only for
        // separate ones. Comparing bits lets a NaN from the caller equal itself.
        for (size_t channel = 0; channel < numInputs && ! sharesBuffers; ++channel)
            for (size_t i = 0; i < numSamples; ++i)
                if (const auto sample = expected (channel, i); std::memcmp (&inputs.channel (channel)[i], &sample, sizeof (float)) != 0)
                    throw std::runtime_error (effectName() + " writes into the host's input");

        for (size_t channel = 0; channel < numOutputs; ++channel)
            std::copy_n (outputs.channel (channel), numSamples, result[channel].begin() + (std::ptrdiff_t) position);

        position += numSamples;
    }

    return result;
}

void Plugin::processBlock (float** inputs, float** outputs, int numSamples)
{
    // The order matters: the messages and the time info belong to the block about to run, so the
    // transport moves on only after it. The inner braces keep the watch to the plug-in's own call.
    sendMidi (numSamples);
    prepareTimeInfo();

    {
        const RealtimeWatch watch (faults, followsWorkers);
        effect->processReplacing (effect, inputs, outputs, numSamples);
    }

    advance (numSamples);
}

void Plugin::queueMidi (int position, std::vector<unsigned char> bytes) { midi.push_back ({ position, std::move (bytes) }); }

void Plugin::queueNote (int position, int length, int note, int velocity)
{
    // A note at 100 with a length of 512 starts at 100 and ends at 612. In blocks of 512 samples
    // its end waits for the second block and comes at 100 there.
    queueMidi (position, { 0x90, (unsigned char) note, (unsigned char) velocity });
    queueMidi (position + length, { 0x80, (unsigned char) note, 64 });
}

void Plugin::sendMidi (int numSamples)
{
    if (midi.empty())
        return;

    // The sort is stable, so messages for the same sample keep the order in which they were
    // queued. Those from numSamples on stay for later blocks.
    std::stable_sort (midi.begin(), midi.end(), [] (auto& a, auto& b) { return a.position < b.position; });
    const auto end = std::find_if (midi.begin(), midi.end(), [&] (auto& message) { return message.position >= numSamples; });
    const auto count = (size_t) (end - midi.begin());

    // Both vectors have their full size from the start, because list keeps pointers to their
    // elements and growing would move them. Each message uses its own index in one of the two.
    std::vector<VstMidiEvent> shortMessages (count);
    std::vector<VstMidiSysexEvent> longMessages (count);
    std::vector<void*> list (2 + count); // numEvents and reserved take the room of two pointers
    auto* events = reinterpret_cast<VstEvents*> (list.data());
    events->numEvents = (VstInt32) count;

    for (size_t i = 0; i < count; ++i)
    {
        auto& bytes = midi[i].bytes;

        // Up to three bytes travel inside the event itself. A longer message is only pointed to,
        // in the queue, so the queue may not change until effProcessEvents has returned.
        if (bytes.size() <= 3)
        {
            auto& event = shortMessages[i];
            event.type = kVstMidiType;
            event.byteSize = sizeof (event);
            event.deltaFrames = midi[i].position;
            std::copy (bytes.begin(), bytes.end(), event.midiData);
            list[2 + i] = &event;
        }
        else
        {
            auto& event = longMessages[i];
            event.type = kVstSysExType;
            event.byteSize = sizeof (event);
            event.deltaFrames = midi[i].position;
            event.dumpBytes = (VstInt32) bytes.size();
            event.sysexDump = reinterpret_cast<char*> (bytes.data());
            list[2 + i] = &event;
        }
    }

    if (count > 0)
    {
        const RealtimeWatch watch (faults, followsWorkers);
        call (effProcessEvents, 0, 0, events);
    }

    midi.erase (midi.begin(), end);

    // Positions count from the start of the next block, so what remains moves closer by the length
    // of this one.
    for (auto& message : midi)
        message.position -= numSamples;
}

void Plugin::prepareTimeInfo()
{
    // The length is in quarter notes: 4/4 gives 4 and 6/8 gives 3. In 4/4, a position of 7.5 lies
    // in the bar that starts at 4.
    const auto barLength = 4.0 * transport.beatsPerBar / transport.beatUnit;

    timeInfo = {};
    timeInfo.samplePos = transport.samplePosition;
    timeInfo.sampleRate = rate;
    timeInfo.ppqPos = transport.ppqPosition;
    timeInfo.tempo = transport.tempo;
    timeInfo.barStartPos = std::floor (transport.ppqPosition / barLength) * barLength;
    timeInfo.cycleStartPos = transport.loopStart;
    timeInfo.cycleEndPos = transport.loopEnd;
    timeInfo.timeSigNumerator = transport.beatsPerBar;
    timeInfo.timeSigDenominator = transport.beatUnit;

    // What the host withholds loses only its flag; the member still holds its value, and a plug-in
    // that doesn't look at the flags will read it.
    timeInfo.flags = (kVstPpqPosValid | kVstTempoValid | kVstBarsValid | kVstCyclePosValid | kVstTimeSigValid) & ~transport.withheld;
    timeInfo.flags |= (transport.isPlaying ? kVstTransportPlaying : 0) | (transport.isRecording ? kVstTransportRecording : 0)
                      | (transport.isLooping ? kVstTransportCycleActive : 0)
                      | (transport.isPlaying != wasPlaying ? kVstTransportChanged : 0);
    // Updated with each block, so that kVstTransportChanged is set just for the first one after
    // playing starts or stops.
    wasPlaying = transport.isPlaying;
}

void Plugin::advance (int numSamples)
{
    if (! transport.isPlaying)
        return;

    // At a tempo of 120 and 48 kHz this is 1/24000, so a block of 512 samples moves the song by
    // about 0.021 quarter notes.
    const auto quartersPerSample = transport.tempo / 60.0 / rate;
    transport.samplePosition += numSamples;
    transport.ppqPosition += numSamples * quartersPerSample;

    if (transport.isLooping && transport.ppqPosition >= transport.loopEnd && transport.loopEnd > transport.loopStart)
    {
        // All whole turns are taken off at once, as a block may be longer than the loop: in a loop
        // from 0 to 4, position 9 goes back two turns to 1. The sample position goes back by the
        // same stretch. The condition above keeps the length from being 0.
        const auto length = transport.loopEnd - transport.loopStart;
        const auto turns = std::floor ((transport.ppqPosition - transport.loopStart) / length);
        transport.ppqPosition -= turns * length;
        transport.samplePosition -= std::round (turns * length / quartersPerSample);
    }
}

std::vector<HostCall> Plugin::hostCalls() const
{
    std::lock_guard<std::mutex> lock (callsLock);
    // The caller gets a copy and can go through it while the plug-in adds further calls.
    return calls;
}

void Plugin::clearHostCalls()
{
    std::lock_guard<std::mutex> lock (callsLock);
    calls.clear();
}

VstIntPtr Plugin::hostCallback (AEffect* effect, VstInt32 opcode, VstInt32 index, VstIntPtr value, void* data, float option)
{
    const RealtimeWatch::Pause pause;

    // This is answered without looking at the effect, so that it also works while VSTPluginMain
    // runs.
    if (opcode == audioMasterVersion)
        return kVstVersion;

    // While VSTPluginMain runs, nobody knows yet which plug-in is calling.
    auto* plugin = effect != nullptr ? reinterpret_cast<Plugin*> (effect->resvd1) : nullptr;
    return plugin != nullptr ? plugin->answer (opcode, index, value, data, option) : 0;
}

/** As strict as real hosts: Ardour crashes where a gesture begins on a thread that doesn't know the song's tempo, and MusE gives the
    window time from inside the plug-in's own call.
*/
VstIntPtr Plugin::answer (int opcode, int index, VstIntPtr value, void* data, float option)
{
    // Each thread has its own flag, but all Plugin objects share it there: once a thread has asked
    // any of them for the time, it may begin gestures for good.
    thread_local bool knowsTempo = false;

    const auto record = [&] (float recorded)
    {
        // The lock ends with this lambda, before functions such as onAutomate run, so these may
        // call hostCalls() themselves.
        std::lock_guard<std::mutex> lock (callsLock);
        calls.push_back ({ opcode, index, recorded });
        return (VstIntPtr) 1;
    };

    const auto say = [&] (const char* words)
    {
        std::strcpy (static_cast<char*> (data), words);
        return (VstIntPtr) 1;
    };

    switch (opcode)
    {
        case audioMasterAutomate:
            record (option);

            if (onAutomate)
                onAutomate();

            return 1;

        case audioMasterWantMidi:
            if (onWantMidi)
                onWantMidi();

            return 1;

        case audioMasterBeginEdit:
            if (! knowsTempo)
                throw std::runtime_error (effectName() + " begins a gesture on a thread that has never asked for the time");

            return record (option);

        case audioMasterEndEdit: return record (option);

        case audioMasterIOChanged:
        case audioMasterUpdateDisplay:
            // The plug-in is called back while it is still inside its own call, and must bear
            // that. Unlike an automated value, this news is recorded last, so onNews doesn't find
            // it in hostCalls() yet.
            std::this_thread::sleep_for (std::chrono::milliseconds (msUntilDisplayUpdates));
            call (effEditIdle);

            if (onNews)
                onNews();

            return record (option);

        case audioMasterSizeWindow:
            record ((float) value);

            if (onSizeWindow)
                onSizeWindow (index, (int) value);

            return 1;

        case audioMasterGetTime:
            // Having asked is enough, even when the transport isn't known and the answer is 0.
            knowsTempo = true;
            return transport.isKnown ? reinterpret_cast<VstIntPtr> (&timeInfo) : 0;
        case audioMasterGetSampleRate: return (VstIntPtr) rate;
        case audioMasterGetBlockSize: return announcedBlockSize;
        case audioMasterGetCurrentProcessLevel: return isOffline ? 4 : 2;
        case audioMasterCanDo: return canHostDo (static_cast<const char*> (data)) ? 1 : 0;
        case audioMasterGetVendorString: return say ("Test host");
        case audioMasterGetProductString: return say ("Test host");
        case audioMasterGetVendorVersion: return 1;
        default: return 0;
    }
}

std::string pluginFolder()
{
    const auto* chosen = std::getenv ("PLUGIN_FOLDER");
    return chosen != nullptr ? chosen : PLUGIN_FOLDER;
}

std::vector<std::string> builtPlugins()
{
    std::vector<std::string> names;
    // With an error code, a folder that doesn't exist counts as an empty one and leads to the
    // message below instead of a filesystem error.
    std::error_code nothingBuilt;

    for (auto& file : std::filesystem::directory_iterator (pluginFolder(), nothingBuilt))
        if (file.path().extension() == ".so")
            names.push_back (file.path().stem());

    if (names.empty())
        throw std::runtime_error ("no plug-ins are built in " + pluginFolder());

    // A directory lists its files in no particular order.
    std::sort (names.begin(), names.end());
    return names;
}

} // namespace host
