#pragma once

#include <cstdint>

namespace fennik
{

/** How a parameter's value is written and read. ValueText.cpp has the forms. */
enum class DisplayKind : std::uint8_t
{
    // One of a list of names, which ChoiceLists.cpp has in the same order
    triggerLogic,
    triggerStart,
    triggerRotate,
    triggerType,
    arpDirection,
    arpSortOrder,
    arpNoteMode,
    glideType,
    oscType,
    filterType,
    driveType,
    modulationSource,
    envType,
    envTrigger,
    modifierOperation,
    effectType,
    eqLowType,
    eqHighType,
    phaserStages,
    chorusStages,
    reverbType,
    voiceAssign,
    lfoShape,
    modSeqTrigger,
    effectBus,
    controlMode,
    ringAnimation,

    // Not a value that is written
    internal, ///< keeps its place in the table, but has no name to find it by and is never stored
    hidden,
    text, ///< kept beside the values
    path, ///< a text that names a file of the library

    // Plain numbers
    integer,
    ordinal, ///< counted from 1
    number,
    oneDecimal,
    twoDecimals,
    fourDecimals,
    onOff,
    percent,
    wholePercent,
    finePercent,
    bipolarPercent,
    wholeBipolarPercent,
    degrees,
    milliseconds,
    squareMilliseconds,
    ratio,

    // Pitch, level and place
    noteName,
    octaves,
    semitones,
    cents,
    transpose,
    pitch,
    pitchShift,
    cutoff,
    quality,
    level,
    pan,
    midiChannel,
    output,

    // Sources
    syncFrequency,
    startPhase,
    lfoRate,
    lfoDelay,
    lfoFade,
    clockRate,
    delayDivision,
    envelopeTime,
    glideTime,
    envelopeSlope,
    triggerLimit, ///< a note or a number: the trigger's type decides, which only the sound knows
    triggerPad,
    arpRepeat,
    arpNotes,
    arpStepCount,
    arpLength,

    // Modulation
    modulationDepth,
    pitchDepth,
    sourceOrConstant,
    soundParameter,
    macro,
    selectedSound,
    selectedTable,
    selectedZone,

    // Effects
    effectParameter, ///< the effect in the slot decides
    eqGain,
    modulationSpeed,
    chorusDelay,
    phaserFrequency,
    phaserSpeed,
    linearGain,
    compressorGain,
    threshold,
    softKnee,
    attack,
    release,
    reverbSize,
    reverbDecay
};

} // namespace fennik
