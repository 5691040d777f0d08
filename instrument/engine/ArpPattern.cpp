/*
 * Turns a MIDI file, or its bytes kept as text, into the steps of an arpeggio. fromMidiFile
 * gathers the notes of all tracks by time and gives them one by one to a PatternMaker, which adds
 * steps, fills in their lengths when the notes end, and applies command notes. finish then settles
 * where the pattern ends. The order in time matters throughout, since commands look back from the
 * latest step.
 */
#include "instrument/engine/ArpPattern.h"

#include "instrument/common/TextFunctions.h"
#include "platform/files/PlainFile.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace fennik
{

namespace
{

constexpr size_t maxFileSize = 1 << 18;

// Of the commands from 24 to 33, all but 26 and 27 choose the normal kind. Notes below 24 and note
// 35 have no effect.
constexpr int firstCommand = 24, randomCommand = 26, chordCommand = 27, lastKindCommand = 33, endCommand = 34, lowestStep = 36;
constexpr int middleC = 60, middleVelocity = 64;
constexpr double beatsPerBar = 4.0;

/** A command belongs to the steps that start so close to it. */
constexpr double commandReach = 1.0 / 32.0;

/** There are no more notes than that. Further steps in so short a time would only keep the audio thread busy. */
constexpr size_t maxStepsTogether = 128;

ArpPattern::Step::Kind getKind (int command)
{
    using Kind = ArpPattern::Step::Kind;
    return command == randomCommand ? Kind::random : command == chordCommand ? Kind::chord : Kind::normal;
}

/** Damaged files have impossible notes. */
bool isNote (const juce::MidiMessage& message) { return message.isNoteOnOrOff() && message.getNoteNumber() < 128; }

/** The notes of all tracks in the order of their times. One that ends makes room for one that begins. */
std::vector<const juce::MidiMessage*> collectNotes (const juce::MidiFile& file)
{
    std::vector<const juce::MidiMessage*> notes;

    for (int track = 0; track < file.getNumTracks(); ++track)
        for (const auto* event : *file.getTrack (track))
            if (isNote (event->message))
                notes.push_back (&event->message);

    std::stable_sort (notes.begin(), notes.end(), [] (const auto* a, const auto* b)
    {
        // An end sorts before a start at the same time. The other way round, the end of a repeated
        // note would cut the new one to a length of 0.
        return std::make_pair (a->getTimeStamp(), a->isNoteOn()) < std::make_pair (b->getTimeStamp(), b->isNoteOn());
    });

    return notes;
}

/** Makes steps of notes, and obeys the commands among them, as they come in the order of their times. */
class PatternMaker
{
public:
    PatternMaker()
    {
        for (auto& channel : soundingSteps)
            channel.fill (none);
    }

    void add (const juce::MidiMessage& message, double time)
    {
        const auto note = message.getNoteNumber();
        auto& soundingStep = soundingSteps[(size_t) message.getChannel() - 1][(size_t) note];

        // none is larger than any size. The index of a step that an end command has erased is out
        // of range, too, and stays so because no steps are added after that.
        if (soundingStep < steps.size())
            steps[soundingStep].length = time - steps[soundingStep].position;

        soundingStep = none;

        // Ends that come after the pattern's end still set the lengths of earlier steps.
        if (hasEnded || ! message.isNoteOn())
            return;

        if (note < lowestStep)
            return obey (note, time);

        if (isCrowded (time))
            return;

        soundingStep = steps.size();
        // The length stays 0 until the note's end arrives. Note 67 with velocity 100 becomes a
        // transposition of 7 and a velocity offset of 36.
        steps.push_back ({ kind, time, 0.0, note - middleC, message.getVelocity() - middleVelocity });
    }

    ArpPattern finish()
    {
        if (steps.empty())
            return ArpPattern::makeDefault();

        // Without an end command, the pattern fills its last bar: a last step at 5.5 gives 8, and
        // so does one at 4.
        if (! hasEnded)
            end = beatsPerBar * (std::floor (steps.back().position / beatsPerBar) + 1.0);

        return { std::move (steps), end };
    }

private:
    using Steps = std::vector<ArpPattern::Step>;
    static constexpr size_t none = ~(size_t) 0;

    void obey (int command, double time)
    {
        if (command >= firstCommand && command <= lastKindCommand)
        {
            kind = getKind (command);
            // Catches steps that came just before the command; later ones take the kind in add.
            std::for_each (findFirstInReach (time), steps.end(), [this] (auto& step) { step.kind = kind; });
        }
        else if (command == endCommand)
        {
            steps.erase (findFirstInReach (time), steps.end());
            end = time;
            hasEnded = true;
        }
    }

    Steps::iterator findFirstInReach (double time)
    {
        // Searches backwards for the last step before the reach; base() is the step after it, or
        // the first step if there is none. This needs steps sorted by position.
        return std::find_if (steps.rbegin(), steps.rend(), [time] (auto& step) { return step.position < time - commandReach; }).base();
    }

    bool isCrowded (double time) const
    {
        // The step 128 places back is the earliest of the last 128, so if it is in reach, all of
        // them are.
        return steps.size() >= maxStepsTogether && steps[steps.size() - maxStepsTogether].position >= time - commandReach;
    }

    Steps steps;
    std::array<std::array<size_t, 128>, 16> soundingSteps; ///< by channel and note
    ArpPattern::Step::Kind kind = ArpPattern::Step::Kind::normal;
    double end = 0.0;
    bool hasEnded = false;
};

} // namespace

ArpPattern ArpPattern::makeDefault()
{
    ArpPattern pattern { std::vector<Step> (16), beatsPerBar };

    for (size_t i = 0; i < pattern.steps.size(); ++i)
        pattern.steps[i].position = 0.25 * (double) i;

    return pattern;
}

std::unique_ptr<ArpPattern> ArpPattern::fromMidiFile (const juce::MemoryBlock& data)
{
    if (data.getSize() > maxFileSize)
        return nullptr;

    // A track that is cut short says so here, but has its notes.
    juce::MidiFile file;
    juce::MemoryInputStream stream (data, false);
    // The false leaves missing note ends out, as PatternMaker pairs starts and ends itself.
    file.readFrom (stream, false);

    // A format above 0 counts ticks per quarter note: with 480, tick 240 is at 0.5.
    if (file.getNumTracks() == 0 || file.getTimeFormat() <= 0)
        return nullptr;

    PatternMaker maker;

    for (const auto* note : collectNotes (file))
        maker.add (*note, note->getTimeStamp() / file.getTimeFormat());

    return std::make_unique<ArpPattern> (maker.finish());
}

std::unique_ptr<ArpPattern> ArpPattern::fromText (const juce::String& text)
{
    return text.isEmpty() ? std::make_unique<ArpPattern> (makeDefault()) : fromMidiFile (decodeBytes (text));
}

std::optional<juce::String> readArpPatternFile (const juce::File& file)
{
    juce::MemoryBlock data;

    // The size is checked before loading, and the pattern is made only to see whether it can be.
    if (! corvane::isPlainFile (file) || file.getSize() > (juce::int64) maxFileSize
        || ! file.loadFileAsData (data) || ArpPattern::fromMidiFile (data) == nullptr)
        return {};

    return data.toBase64Encoding();
}

} // namespace fennik
