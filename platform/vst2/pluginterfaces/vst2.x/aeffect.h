/*  The record through which a host and an effect call each other, and the operations every effect answers.

    Both files here are also read inside a namespace, so they include no standard header.
*/
#pragma once

#define VSTCALLBACK
#define kVstVersion 2400

using VstInt16  = short;
using VstInt32  = int;
using VstInt64  = long long;
using VstIntPtr = long;

// VstIntPtr carries pointers, so it must be as wide as one. It is a long here, which suits 32-bit
// and 64-bit Linux; where long stays at four bytes beside eight-byte pointers, the build stops
// here.
static_assert (sizeof (VstInt16) == 2 && sizeof (VstInt32) == 4 && sizeof (VstIntPtr) == sizeof (void*),
               "the records below are shared with programs built elsewhere");

struct AEffect;

using audioMasterCallback        = VstIntPtr (*) (AEffect*, VstInt32 opcode, VstInt32 index, VstIntPtr value, void* ptr, float opt);
using AEffectDispatcherProc      = VstIntPtr (*) (AEffect*, VstInt32 opcode, VstInt32 index, VstIntPtr value, void* ptr, float opt);
using AEffectProcessProc         = void (*) (AEffect*, float** inputs, float** outputs, VstInt32 frames);
using AEffectProcessDoubleProc   = void (*) (AEffect*, double** inputs, double** outputs, VstInt32 frames);
using AEffectSetParameterProc    = void (*) (AEffect*, VstInt32 index, float value);
using AEffectGetParameterProc    = float (*) (AEffect*, VstInt32 index);

constexpr VstInt32 kEffectMagic = 0x56737450;

// Both sides read this record by position, not by name: a member that is added, moved or given
// another size shifts those behind it, and the other side calls the wrong function.
struct AEffect
{
    VstInt32 magic;
    AEffectDispatcherProc dispatcher;
    AEffectProcessProc process;    // unused: hosts call processReplacing
    AEffectSetParameterProc setParameter;
    AEffectGetParameterProc getParameter;

    // The entry point hands out the address of numPrograms with its connect call, and
    // HostConnection writes there when programs change.
    VstInt32 numPrograms, numParams, numInputs, numOutputs;
    VstInt32 flags;
    VstIntPtr resvd1, resvd2;

    VstInt32 initialDelay;    // latency in samples
    VstInt32 realQualities, offQualities;
    float ioRatio;

    void* object;
    void* user;

    VstInt32 uniqueID, version;
    AEffectProcessProc processReplacing;
    AEffectProcessDoubleProc processDoubleReplacing;
    // The entry point keeps its Supplement pointer in the first bytes. With eight-byte pointers
    // this begins at byte 136, a multiple of eight, so the pointer is aligned.
    char future[56];
};

// 136 bytes up to future and its 56 make 192. Builds with shorter pointers skip the check.
static_assert (sizeof (void*) != 8 || sizeof (AEffect) == 192, "hosts expect this size");

enum VstAEffectFlags
{
    effFlagsHasEditor          = 1 << 0,
    effFlagsCanReplacing       = 1 << 4,
    effFlagsProgramChunks      = 1 << 5,
    effFlagsIsSynth            = 1 << 8,
    effFlagsNoSoundInStop      = 1 << 9,
    effFlagsCanDoubleReplacing = 1 << 12
};

// Only the first has its number written out and the others count on from it, so effSetChunk is 24.
// A new name in between would renumber all that follow.
enum AEffectOpcodes
{
    effOpen = 0,
    effClose,
    effSetProgram,
    effGetProgram,
    effSetProgramName,
    effGetProgramName,
    effGetParamLabel,
    effGetParamDisplay,
    effGetParamName,
    effGetVu,
    effSetSampleRate,
    effSetBlockSize,
    effMainsChanged,
    effEditGetRect,
    effEditOpen,
    effEditClose,
    effEditDraw,
    effEditMouse,
    effEditKey,
    effEditIdle,
    effEditTop,
    effEditSleep,
    effIdentify,
    effGetChunk,
    effSetChunk
};

enum VstStringLengths
{
    kVstMaxProgNameLen   = 24,
    kVstMaxParamStrLen   = 8,
    kVstMaxVendorStrLen  = 64,
    kVstMaxProductStrLen = 64,
    kVstMaxEffectNameLen = 32
};

struct ERect
{
    // Edges rather than sizes: the width is right - left, the height bottom - top.
    VstInt16 top, left, bottom, right;
};
