/*  What later versions of the interface added: events, transport, speakers and the calls that go with them. */
#pragma once

#include "aeffect.h"

// Calls from the host to the effect. They share one dispatcher with AEffectOpcodes, so the numbers
// go on where those end: effSetChunk is 24 and effProcessEvents 25.
enum AEffectXOpcodes
{
    effProcessEvents = effSetChunk + 1,
    effCanBeAutomated,
    effString2Parameter,
    effGetNumProgramCategories,
    effGetProgramNameIndexed,
    effCopyProgram,
    effConnectInput,
    effConnectOutput,
    effGetInputProperties,
    effGetOutputProperties,
    effGetPlugCategory,
    effGetCurrentPosition,
    effGetDestinationBuffer,
    effOfflineNotify,
    effOfflinePrepare,
    effOfflineRun,
    effProcessVarIo,
    // The entry point treats this like a change of the sample rate, since the number of outputs
    // may be another one afterwards, and SpareOutputs has to follow.
    effSetSpeakerArrangement,
    effSetBlockSizeAndSampleRate,
    effSetBypass,
    effGetEffectName,
    effGetErrorText,
    effGetVendorString,
    effGetProductString,
    effGetVendorVersion,
    // The index tells these calls apart. The entry point uses it for its own questions to
    // HostConnection, and also turns a host's call with the index effGetParamDisplay into one of
    // them.
    effVendorSpecific,
    effCanDo,
    effGetTailSize,
    effIdle,
    effGetIcon,
    effSetViewPosition,
    effGetParameterProperties,
    effKeysRequired,
    effGetVstVersion,
    effEditKeyDown,
    effEditKeyUp,
    effSetEditKnobMode,
    effGetMidiProgramName,
    effGetCurrentMidiProgram,
    effGetMidiProgramCategory,
    effHasMidiProgramsChanged,
    effGetMidiKeyName,
    effBeginSetProgram,
    effEndSetProgram,
    effGetSpeakerArrangement,
    effShellGetNextPlugin,
    effStartProcess,
    effStopProcess,
    effSetTotalSampleToProcess,
    effSetPanLaw,
    effBeginLoadBank,
    effBeginLoadProgram,
    effSetProcessPrecision,
    effGetNumMidiInputChannels,
    effGetNumMidiOutputChannels
};

// Looks at both ends of the list: a name too many or too few in between moves the last one away
// from 79. Two names that changed places would go unnoticed.
static_assert (effProcessEvents == 25 && effGetNumMidiOutputChannels == 79, "opcodes are numbers between programs");

// Calls the other way, from the effect to the host through audioMasterCallback. They have numbers
// of their own, so 6 means something else here than in AEffectOpcodes.
enum AudioMasterOpcodesX
{
    audioMasterAutomate = 0,
    audioMasterVersion,
    audioMasterCurrentId,
    audioMasterIdle,
    audioMasterPinConnected,
    // The number 5 is left out. Without the explicit 6, this name and all after it would be one
    // too low.
    audioMasterWantMidi = 6,
    audioMasterGetTime,
    audioMasterProcessEvents,
    audioMasterSetTime,
    audioMasterTempoAt,
    audioMasterGetNumAutomatableParameters,
    audioMasterGetParameterQuantization,
    audioMasterIOChanged,
    audioMasterNeedIdle,
    audioMasterSizeWindow,
    audioMasterGetSampleRate,
    audioMasterGetBlockSize,
    audioMasterGetInputLatency,
    audioMasterGetOutputLatency,
    audioMasterGetPreviousPlug,
    audioMasterGetNextPlug,
    audioMasterWillReplaceOrAccumulate,
    audioMasterGetCurrentProcessLevel,
    audioMasterGetAutomationState,
    audioMasterOfflineStart,
    audioMasterOfflineRead,
    audioMasterOfflineWrite,
    audioMasterOfflineGetCurrentPass,
    audioMasterOfflineGetCurrentMetaPass,
    audioMasterSetOutputSampleRate,
    audioMasterGetOutputSpeakerArrangement,
    audioMasterGetVendorString,
    audioMasterGetProductString,
    audioMasterGetVendorVersion,
    audioMasterVendorSpecific,
    audioMasterSetIcon,
    audioMasterCanDo,
    audioMasterGetLanguage,
    audioMasterOpenWindow,
    audioMasterCloseWindow,
    audioMasterGetDirectory,
    audioMasterUpdateDisplay,
    audioMasterBeginEdit,
    audioMasterEndEdit,
    audioMasterOpenFileSelector,
    audioMasterCloseFileSelector,
    audioMasterEditFile,
    audioMasterGetChunkFile,
    audioMasterGetInputSpeakerArrangement
};

static_assert (audioMasterGetInputSpeakerArrangement == 49, "opcodes are numbers between programs");

// Events

enum VstEventTypes
{
    // The type says which record a VstEvent pointer really leads to: VstMidiEvent for 1,
    // VstMidiSysexEvent for 6. It has to be read before the cast.
    kVstMidiType  = 1,
    kVstSysExType = 6
};

// The common beginning of all events: the same four members come first in each kind, so type can
// be read before the kind is known. With its 16 bytes of data it is 32 bytes long, as VstMidiEvent
// is.
struct VstEvent
{
    VstInt32 type, byteSize, deltaFrames, flags;
    char data[16];
};

/** Holds as many event pointers as numEvents says: allocate room for those beyond the second. */
struct VstEvents
{
    VstInt32 numEvents;
    VstIntPtr reserved;
    // With eight-byte pointers they begin at byte 16, so a list of five events needs 16 + 5 * 8 =
    // 56 bytes, while sizeof gives 32.
    VstEvent* events[2];
};

struct VstMidiEvent
{
    VstInt32 type, byteSize, deltaFrames, flags;
    VstInt32 noteLength, noteOffset;
    // Its size counts in RoomyMidiBuffer, which reserves 4 + 2 + 4 = 10 bytes for each event.
    char midiData[4];
    char detune, noteOffVelocity, reserved1, reserved2;
};

// Longer than VstEvent, so a copy of that size would lose the end. The message itself lies
// elsewhere, dumpBytes long at sysexDump, and a copy of this record still points to the same
// bytes.
struct VstMidiSysexEvent
{
    VstInt32 type, byteSize, deltaFrames, flags;
    VstInt32 dumpBytes;
    VstIntPtr resvd1;
    char* sysexDump;
    VstIntPtr resvd2;
};

// Transport

enum VstTimeInfoFlags
{
    // The flags up to kVstAutomationReading tell what the transport does; those from
    // kVstNanosValid on tell which members of VstTimeInfo may be read.
    kVstTransportChanged     = 1 << 0,
    kVstTransportPlaying     = 1 << 1,
    kVstTransportCycleActive = 1 << 2,
    kVstTransportRecording   = 1 << 3,
    kVstAutomationWriting    = 1 << 6,
    kVstAutomationReading    = 1 << 7,
    kVstNanosValid           = 1 << 8,
    kVstPpqPosValid          = 1 << 9,
    kVstTempoValid           = 1 << 10,
    kVstBarsValid            = 1 << 11,
    kVstCyclePosValid        = 1 << 12,
    kVstTimeSigValid         = 1 << 13,
    kVstSmpteValid           = 1 << 14,
    kVstClockValid           = 1 << 15
};

enum VstSmpteFrameRate
{
    kVstSmpte24fps = 0,
    kVstSmpte25fps,
    kVstSmpte2997fps,
    kVstSmpte30fps,
    kVstSmpte2997dfps,
    kVstSmpte30dfps,
    kVstSmpteFilm16mm,
    kVstSmpteFilm35mm,
    // 8 and 9 are left out, so the number is written here again and kVstSmpte60fps becomes 13.
    kVstSmpte239fps = 10,
    kVstSmpte249fps,
    kVstSmpte599fps,
    kVstSmpte60fps
};

/** Positions named ppq, bar and cycle count quarter notes; a flag says which members hold something. */
struct VstTimeInfo
{
    // samplePos counts samples and ppqPos quarter notes: at a steady tempo of 120 and 48000
    // samples a second, one quarter note is 24000 samples.
    double samplePos, sampleRate, nanoSeconds, ppqPos, tempo, barStartPos, cycleStartPos, cycleEndPos;
    VstInt32 timeSigNumerator, timeSigDenominator;
    VstInt32 smpteOffset, smpteFrameRate;
    VstInt32 samplesToNextClock;
    VstInt32 flags;
};

// Channels and speakers

enum VstLabelLengths
{
    kVstMaxLabelLen      = 64,
    kVstMaxShortLabelLen = 8
};

enum VstPinPropertiesFlags
{
    kVstPinIsActive   = 1 << 0,
    kVstPinIsStereo   = 1 << 1,
    kVstPinUseSpeaker = 1 << 2
};

struct VstPinProperties
{
    // 64 + 8 + 8 + 48 bytes make 128, so the reserve at the end shrinks if a member is ever taken
    // from it.
    char label[kVstMaxLabelLen];
    VstInt32 flags, arrangementType;
    char shortLabel[kVstMaxShortLabelLen];
    char future[48];
};

enum VstSpeakerType
{
    kSpeakerUndefined = 0x7fffffff,
    // Has to state its 0, or it would count on from the value above.
    kSpeakerM = 0,
    kSpeakerL,
    kSpeakerR,
    kSpeakerC,
    kSpeakerLfe,
    kSpeakerLs,
    kSpeakerRs,
    kSpeakerLc,
    kSpeakerRc,
    kSpeakerS,
    // A second name for 9. The next one counts on from it, so kSpeakerSl is 10.
    kSpeakerCs = kSpeakerS,
    kSpeakerSl,
    kSpeakerSr,
    kSpeakerTm,
    kSpeakerTfl,
    kSpeakerTfc,
    kSpeakerTfr,
    kSpeakerTrl,
    kSpeakerTrc,
    kSpeakerTrr,
    kSpeakerLfe2
};

enum VstSpeakerArrangementType
{
    // The two negative values are no fixed layouts; those count from 0, which makes kSpeakerArr51
    // 15.
    kSpeakerArrUserDefined = -2,
    kSpeakerArrEmpty = -1,
    kSpeakerArrMono = 0,
    kSpeakerArrStereo,
    kSpeakerArrStereoSurround,
    kSpeakerArrStereoCenter,
    kSpeakerArrStereoSide,
    kSpeakerArrStereoCLfe,
    kSpeakerArr30Cine,
    kSpeakerArr30Music,
    kSpeakerArr31Cine,
    kSpeakerArr31Music,
    kSpeakerArr40Cine,
    kSpeakerArr40Music,
    kSpeakerArr41Cine,
    kSpeakerArr41Music,
    kSpeakerArr50,
    kSpeakerArr51,
    kSpeakerArr60Cine,
    kSpeakerArr60Music,
    kSpeakerArr61Cine,
    kSpeakerArr61Music,
    kSpeakerArr70Cine,
    kSpeakerArr70Music,
    kSpeakerArr71Cine,
    kSpeakerArr71Music,
    kSpeakerArr80Cine,
    kSpeakerArr80Music,
    kSpeakerArr81Cine,
    kSpeakerArr81Music,
    kSpeakerArr102
};

struct VstSpeakerProperties
{
    // One speaker takes 16 + 64 + 4 + 28 = 112 bytes, the step from one to the next in
    // VstSpeakerArrangement.
    float azimuth, elevation, radius, reserved;
    char name[kVstMaxLabelLen];
    VstInt32 type;
    char future[28];
};

/** Holds as many speakers as numChannels says, as VstEvents does with events. */
struct VstSpeakerArrangement
{
    VstInt32 type, numChannels;
    // Eight is only the declared room: twelve speakers need 8 + 12 * 112 = 1352 bytes, more than
    // sizeof gives.
    VstSpeakerProperties speakers[8];
};

// Kinds and precision

enum VstPlugCategory
{
    kPlugCategUnknown = 0,
    kPlugCategEffect,
    kPlugCategSynth,
    kPlugCategAnalysis,
    kPlugCategMastering,
    kPlugCategSpacializer,
    kPlugCategRoomFx,
    kPlugSurroundFx,
    kPlugCategRestoration,
    kPlugCategOfflineProcess,
    kPlugCategShell,
    kPlugCategGenerator,
    // The number of kinds, 12, and no kind itself, so it has to stay last.
    kPlugCategMaxCount
};

enum VstProcessPrecision
{
    // Float samples, as processReplacing takes them; the other value means double, as in
    // processDoubleReplacing.
    kVstProcessPrecision32 = 0,
    kVstProcessPrecision64
};
