#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <memory>
#include <optional>
#include <vector>

namespace fennik
{

/** What an arpeggiator plays over and over: steps in the order of their positions, and where the pattern ends.

    A pattern can be drawn in any sequencer as a MIDI file. Note 60 is the pitch of the held notes and velocity 64 their velocity.
    Notes below 36 are commands: 25 to 27 set the kind of the steps that start with them or later, 34 ends the pattern.
*/
struct ArpPattern
{
    struct Step
    {
        enum class Kind { normal = 1, random, chord };

        Kind kind = Kind::normal;
        double position = 0.0, length = 0.25; ///< quarter notes, as long as the arpeggiator's clock is a sixteenth
        int transposition = 0, velocityOffset = 0;
    };

    std::vector<Step> steps;
    double length;

    /** Sixteen sixteenth notes. */
    static ArpPattern makeDefault();

    /** Nothing when the file is damaged or its time isn't counted in notes; the default when it holds no steps. */
    static std::unique_ptr<ArpPattern> fromMidiFile (const juce::MemoryBlock&);

    /** Takes the text that a sound keeps as "Arp MIDI Data". An empty one stands for the default, a damaged one for nothing. */
    static std::unique_ptr<ArpPattern> fromText (const juce::String&);
};

/** Reads a MIDI file into the text that a sound keeps as "Arp MIDI Data". Nothing when there is no such file or it holds no
    pattern. Any thread but the audio thread. */
std::optional<juce::String> readArpPatternFile (const juce::File&);

} // namespace fennik
