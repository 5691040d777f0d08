/*
 * Turns a DisplayKind into the names that a parameter can take. The names stand in constant
 * arrays; `list` joins an array with its length, and the table `lists` holds the results in the
 * order of the enum. getChoices uses the kind as an index into that table, so a new kind with
 * names needs an array, a place in the table and the same place in the enum. The arrays last as
 * long as the program, so the pointers handed out stay valid.
 */
#include "instrument/model/ChoiceLists.h"

#include "instrument/common/StoredNumbers.h"

#include <iterator>

namespace fennik
{

namespace
{

constexpr const char* triggerLogic[] { "And", "Or", "And Not" };
constexpr const char* triggerStart[] { "Note On", "Note Off" };
constexpr const char* triggerRotate[] { "Rotate", "Random" };
constexpr const char* triggerType[] { "Always",      "Key Switch",   "Play Speed Time", "Play Speed Clock",
                                      "Legato Time", "Legato Clock", "Pitch Bend",      "Control" };
constexpr const char* arpDirection[] { "Up", "Down", "Cascade", "Alt 1", "Alt 2", "Random", "Chord 1 Oct", "Chord All Oct" };
constexpr const char* arpSortOrder[] { "As Played", "Ascending", "Descending" };
constexpr const char* arpNoteMode[] { "Off", "Fix", "Clip", "Fold Octave", "Fold Range" };
constexpr const char* glideType[] { "Portamento", "Glissando" };
constexpr const char* oscType[] { "Sample", "Sine", "Triangle", "Pulse", "Saw", "White Noise", "Pink Noise" };
// From 12 to 24 is a step of 4 for the same kind of filter: LP 12 is 2 and LP 24 is 6, BS 12 is 5
// and BS 24 is 9. LP 6 and HP 6 stand outside this pattern.
constexpr const char* filterType[] { "LP 6",  "HP 6",  "LP 12", "BP 12", "HP 12", "BS 12",
                                     "LP 24", "BP 24", "HP 24", "BS 24", "Comb",  "Redux" };
constexpr const char* driveType[] { "Light", "Medium", "Hard", "Clip", "Tube", "Fuzz" };
// A source's number is its position, so a name put in between would shift all that follow. LFO 1
// to 4 are 14 to 17, but LFO 5 to 8 are 90 to 93, behind the last macro, and can't be reached by
// counting on from LFO 1.
constexpr const char* modulationSource[] {
    "Off",         "Max",         "Key",         "Vel",         "Rel Vel",     "Unison",      "Ch Press",    "Poly Press",
    "Pitch Bend",  "Mod Wheel",   "Breath Ctrl", "Foot Ctrl",   "Sustain",     "Sostenuto",   "LFO 1",       "LFO 2",
    "LFO 3",       "LFO 4",       "Env 1",       "Env 2",       "Env 3",       "Env 4",       "Random 1",    "Random 2",
    "Random 3",    "Random 4",    "Modifier 01", "Modifier 02", "Modifier 03", "Modifier 04", "Modifier 05", "Modifier 06",
    "Modifier 07", "Modifier 08", "Modifier 09", "Modifier 10", "Modifier 11", "Modifier 12", "Modifier 13", "Modifier 14",
    "Modifier 15", "Modifier 16", "Modifier 17", "Modifier 18", "Modifier 19", "Modifier 20", "Modifier 21", "Modifier 22",
    "Modifier 23", "Modifier 24", "Modifier 25", "Modifier 26", "Modifier 27", "Modifier 28", "Modifier 29", "Modifier 30",
    "Modifier 31", "Modifier 32", "Macro 001",   "Macro 002",   "Macro 003",   "Macro 004",   "Macro 005",   "Macro 006",
    "Macro 007",   "Macro 008",   "Macro 009",   "Macro 010",   "Macro 011",   "Macro 012",   "Macro 013",   "Macro 014",
    "Macro 015",   "Macro 016",   "Macro 017",   "Macro 018",   "Macro 019",   "Macro 020",   "Macro 021",   "Macro 022",
    "Macro 023",   "Macro 024",   "Macro 025",   "Macro 026",   "Macro 027",   "Macro 028",   "Macro 029",   "Macro 030",
    "Macro 031",   "Macro 032",   "LFO 5",       "LFO 6",       "LFO 7",       "LFO 8"
};
constexpr const char* envType[] { "Sustain", "One Shot" };
constexpr const char* envTrigger[] { "Poly", "First", "Last" };
// "Do not use" holds the places 16 and 17. Without these two entries Filter would move from 18 to
// 16, and the six operations behind it would move with it.
constexpr const char* modifierOperation[] { "x",          "Min",         "Max",         "Average", "Abs",
                                            "Abs Offset", "Unipolarize", "Switch",      "LinExp",  "LinLog",
                                            "Quadratic",  "Cubic",       "Step",        "Reverse", "Threshold",
                                            "Saturate",   "Do not use",  "Do not use",  "Filter",  "Lag",
                                            "Ramp",       "S&H",         "S&H Clocked", "Delay",   "Delay Clocked" };
constexpr const char* effectType[] { "Distortion", "Chorus",         "Phaser",       "Compressor",       "Filter",
                                     "Delay",      "Reverb Natural", "Reverb Plate", "Reverb Non-Linear" };
// Bell is 1 here and in eqHighType, and each shelf and cut has its counterpart at the same
// position.
constexpr const char* eqLowType[] { "Low Shelf", "Bell", "Low Cut" };
constexpr const char* eqHighType[] { "High Shelf", "Bell", "High Cut" };
// Position p stands for 2 * (p + 1) stages, here and for the chorus: 2 gives 6.
constexpr const char* phaserStages[] { "2 Stages", "4 Stages", "6 Stages", "8 Stages", "10 Stages", "12 Stages" };
constexpr const char* chorusStages[] { "2 Stages", "4 Stages", "6 Stages" };
constexpr const char* reverbType[] { "Chamber", "Room", "Hall", "Plate", "Gate" };
constexpr const char* voiceAssign[] { "Poly", "Mono", "XOR 1", "XOR 2", "XOR 3" };
// Opposite directions aren't neighbours: Saw Dn is 4 and Saw Up is 9, 4 St Up is 5 and 4 St Dn is
// 10.
constexpr const char* lfoShape[] { "Sine",    "Triangle", "Pulse", "Pulse +", "Saw Dn",  "4 St Up",
                                   "8 St Up", "S & H",    "Noise", "Saw Up",  "4 St Dn", "8 St Dn" };
constexpr const char* modSeqTrigger[] { "Song Position", "First Note", "Last Note", "Manual" };
constexpr const char* effectBus[] { "FX Bus 1", "FX Bus 2", "FX Bus 3", "FX Bus 4" };
constexpr const char* controlMode[] { "Circular", "Linear" };
constexpr const char* ringAnimation[] { "Low", "Eco", "Standard" };

// A name added without raising the count, or the reverse, stops the build. Only lengths are
// compared: two names that swap places still pass.
static_assert (std::size (oscType) == (size_t) OscillatorType::count && std::size (filterType) == (size_t) FilterType::count
               && std::size (driveType) == (size_t) DriveType::count);
static_assert (std::size (lfoShape) == numLfoShapes && std::size (eqLowType) == numEqTypes && std::size (eqHighType) == numEqTypes);
static_assert (std::size (modulationSource) == ModulationSource::count && std::size (effectType) == EffectKind::count);

// Takes the array by reference, so that the length comes from its type: triggerLogic gives 3. A
// plain pointer wouldn't compile.
template <int count>
constexpr ChoiceList list (const char* const (&names)[count]) noexcept
{
    return { names, count };
}

/** In the order of DisplayKind. */
constexpr ChoiceList lists[] { list (triggerLogic), list (triggerStart), list (triggerRotate),     list (triggerType),
                               list (arpDirection), list (arpSortOrder), list (arpNoteMode),       list (glideType),
                               list (oscType),      list (filterType),   list (driveType),         list (modulationSource),
                               list (envType),      list (envTrigger),   list (modifierOperation), list (effectType),
                               list (eqLowType),    list (eqHighType),   list (phaserStages),      list (chorusStages),
                               list (reverbType),   list (voiceAssign),  list (lfoShape),          list (modSeqTrigger),
                               list (effectBus),    list (controlMode),  list (ringAnimation) };

} // namespace

ChoiceList getChoices (DisplayKind kind) noexcept
{
    // The kinds with names come first in DisplayKind, so one comparison is enough: ringAnimation
    // is 26, the last of 27 entries, while internal is 27 and gets the empty list, over which a
    // loop does nothing.
    return (size_t) kind < std::size (lists) ? lists[(size_t) kind] : ChoiceList { nullptr, 0 };
}

} // namespace fennik
