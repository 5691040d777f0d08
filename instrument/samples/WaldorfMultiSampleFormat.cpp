/*
 * Reads an XML text of sample programs into a set: each SampleProgram becomes a group, and its
 * samples become zones. read() checks the first bytes and the size before it parses, then hands
 * the programs to readProgram() in turn, with one room for zones shared by them all.
 */
#include "WaldorfMultiSampleFormat.h"

#include "platform/files/SafeValueTree.h"

namespace fennik
{

static constexpr corvane::TreeLimits limits { 16 << 20, 8, 100000 };

/** Takes no more zones than there is room for in the set. */
static ZoneGroup readProgram (const juce::XmlElement& program, int& room)
{
    ZoneGroup group { program.getStringAttribute ("Name"), {} };
    int lowKey = 0;

    for (auto* sample : program.getChildWithTagNameIterator ("Sample"))
    {
        // A sample tells only its highest key and begins after the one before it, so their order
        // counts. Without HighKey it gets a single key.
        const auto highKey = sample->getIntAttribute ("HighKey", lowKey);

        if (highKey < lowKey)
        {
            juce::Logger::writeToLog ("Error while parsing Waldorf Multisample Set: Sample Zone " + sample->getStringAttribute ("Filename")
                                      + " High Key is lower than Low Key");
            continue;
        }

        Zone zone;
        zone.path = sample->getStringAttribute ("Path");
        zone.relativePath = sample->getStringAttribute ("RelativePath");

        if (const auto pitch = (float) sample->getDoubleAttribute ("Pitch", -1.0); pitch >= 0.0f)
            zone.fallbackRootNote = pitch;

        zone.hasFixedPitch = sample->getIntAttribute ("FixedPitch") != 0;

        // One that doesn't follow the keys has a zone on each of them.
        for (const auto end = std::min (highKey, 127) + 1; lowKey < end && room > 0; lowKey = zone.highKey + 1, --room)
        {
            zone.lowKey = lowKey;
            zone.highKey = zone.hasFixedPitch ? lowKey : end - 1;
            group.zones.push_back (zone);
        }
    }

    return group;
}

std::optional<MultiSampleSet> WaldorfMultiSampleFormat::read (juce::InputStream& stream) const
{
    constexpr auto start = "<?xml";
    char found[5] {};

    if (! stream.setPosition (0) || stream.read (found, 5) != 5 || std::memcmp (found, start, 5) != 0 || ! stream.setPosition (0)
        || stream.getTotalLength() > (juce::int64) limits.bytes)
        return {};

    const auto document = corvane::parseUntrustedXml (stream.readEntireStreamAsString(), limits);

    if (document == nullptr || ! (document->hasTagName ("WaldorfSampleSet") || document->hasTagName ("SampleSet")))
        return {};

    MultiSampleSet set;
    auto room = limits.nodes;

    for (auto* program : document->getChildWithTagNameIterator ("SampleProgram"))
        set.groups.push_back (readProgram (*program, room));

    if (set.groups.empty())
        return {};

    return set;
}

} // namespace fennik
