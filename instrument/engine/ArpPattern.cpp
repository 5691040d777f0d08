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
        return std::make_pair (a->getTimeStamp(), a->isNoteOn()) < std::make_pair (b->getTimeStamp(), b->isNoteOn());
    });

    return notes;
}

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
    file.readFrom (stream, false);

    if (file.getNumTracks() == 0 || file.getTimeFormat() <= 0)
        return nullptr;

    ArpPattern pattern { {}, 0.0 };
    auto& steps = pattern.steps;
    auto kind = Step::Kind::normal;
    bool hasEnded = false;

    constexpr size_t none = ~(size_t) 0;
    std::array<std::array<size_t, 128>, 16> sounding;
    for (auto& channel : sounding)
        channel.fill (none);

    for (const auto* message : collectNotes (file))
    {
        const auto time = message->getTimeStamp() / file.getTimeFormat();
        const auto note = message->getNoteNumber();

        auto& soundingStep = sounding[(size_t) message->getChannel() - 1][(size_t) note];
        if (soundingStep < steps.size())
            steps[soundingStep].length = time - steps[soundingStep].position;

        soundingStep = none;

        if (hasEnded || ! message->isNoteOn())
            continue;

        const auto findFirstInReach = [&steps, time]
        {
            return std::find_if (steps.rbegin(), steps.rend(), [time] (const Step& step) { return step.position < time - commandReach; }).base();
        };

        if (note >= lowestStep)
        {
            if (steps.size() >= maxStepsTogether && steps[steps.size() - maxStepsTogether].position >= time - commandReach)
                continue;

            soundingStep = steps.size();
            steps.push_back ({ kind, time, 0.0, note - middleC, message->getVelocity() - middleVelocity });
        }
        else if (note >= firstCommand && note <= lastKindCommand)
        {
            kind = getKind (note);
            std::for_each (findFirstInReach(), steps.end(), [kind] (Step& step) { step.kind = kind; });
        }
        else if (note == endCommand)
        {
            steps.erase (findFirstInReach(), steps.end());
            pattern.length = time;
            hasEnded = true;
        }
    }

    if (steps.empty())
        return std::make_unique<ArpPattern> (makeDefault());

    if (! hasEnded)
        pattern.length = beatsPerBar * (std::floor (steps.back().position / beatsPerBar) + 1.0);

    return std::make_unique<ArpPattern> (std::move (pattern));
}

std::unique_ptr<ArpPattern> ArpPattern::fromText (const juce::String& text)
{
    return text.isEmpty() ? std::make_unique<ArpPattern> (makeDefault()) : fromMidiFile (decodeBytes (text));
}

std::optional<juce::String> readArpPatternFile (const juce::File& file)
{
    juce::MemoryBlock data;

    if (! corvane::isPlainFile (file) || file.getSize() > (juce::int64) maxFileSize
        || ! file.loadFileAsData (data) || ArpPattern::fromMidiFile (data) == nullptr)
        return {};

    return data.toBase64Encoding();
}

} // namespace fennik
