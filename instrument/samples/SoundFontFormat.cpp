#include "SoundFontFormat.h"

#include "platform/text/Readings.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <array>
#include <cstring>
#include <map>
#include <set>

namespace fennik
{

namespace
{

// Hostile banks multiply their lists with one another. The largest good ones stay far below these.
constexpr size_t mostRegions = 200000, mostSteps = 8000000, stepsPerRegion = 20;

constexpr size_t mostRecords = 65537; // No index leads further.

constexpr int usualCentsPerKey = 100;

constexpr int framesPerCoarseStep = 32768;

// On paper attenuation counts tenths of a decibel. The sound cards for which banks were made took it for less, and so do their makers.
constexpr float decibelsPerAttenuation = 0.04f, highestLevel = 6.0f;

constexpr float weightOfLoop = 4.0f; // 12 dB

struct Chunk
{
    juce::String id; ///< of a list, what it lists
    juce::int64 start, end;
};

std::optional<Chunk> readChunk (juce::InputStream& stream, juce::int64 offset, juce::int64 limit)
{
    char id[4] {};

    if (limit - offset < 8 || ! stream.setPosition (offset) || stream.read (id, 4) != 4)
        return {};

    const auto end = offset + 8 + (juce::int64) (juce::uint32) stream.readInt();
    const auto isList = std::memcmp (id, "RIFF", 4) == 0 || std::memcmp (id, "LIST", 4) == 0;

    if (end > limit || (isList && (end - offset < 12 || stream.read (id, 4) != 4)))
        return {};

    return Chunk { juce::String (id, 4), offset + (isList ? 12 : 8), end };
}

template <class Visitor>
void visitChunks (juce::InputStream& stream, const Chunk& list, Visitor&& visit)
{
    auto chunk = readChunk (stream, list.start, list.end);

    while (chunk.has_value())
    {
        visit (*chunk);
        chunk = readChunk (stream, chunk->end + (chunk->end & 1), list.end);
    }
}

std::optional<Chunk> findChunk (juce::InputStream& stream, const Chunk& list, const char* id)
{
    std::optional<Chunk> found;
    visitChunks (stream, list, [&] (const Chunk& chunk) { if (! found.has_value() && chunk.id == id) found = chunk; });
    return found;
}

/** One of the bank's lists: records of a fixed size. The last record only ends the ranges of the one before it. */
class Records
{
public:
    Records() = default;

    Records (juce::InputStream& stream, const Chunk& chunk, size_t bytesEach)
        : size (bytesEach)
    {
        stream.setPosition (chunk.start);
        stream.readIntoMemoryBlock (bytes, (ssize_t) std::min (chunk.end - chunk.start, (juce::int64) (mostRecords * size)));
    }

    size_t getNum() const    { return bytes.getSize() / size; }
    juce::uint8 byte (size_t record, size_t offset) const    { return static_cast<const juce::uint8*> (bytes.getData())[record * size + offset]; }
    size_t word (size_t record, size_t offset) const    { return (size_t) byte (record, offset) | (size_t) byte (record, offset + 1) << 8; }
    juce::int64 number (size_t record, size_t offset) const    { return (juce::int64) (word (record, offset) | word (record, offset + 2) << 16); }

    juce::String name (size_t record) const
    {
        const auto* text = static_cast<const char*> (bytes.getData()) + record * size;
        return juce::String::fromUTF8 (text, (int) strnlen (text, 20));
    }

private:
    juce::MemoryBlock bytes;
    size_t size = 1;
};

struct SampleHeader
{
    enum Type
    {
        right = 2,
        left = 4,
        packed = 0x10,     ///< a flag: the audio is an Ogg stream, and no words
        inMachine = 0x8000 ///< another: it was in a synthesiser's own memory
    };

    juce::int64 start, end, loopStart, loopEnd;
    float sampleRate;
    int originalPitch, correctionInCents;
    size_t partner;
    int type;
};

bool haveSameForm (const SampleHeader& a, const SampleHeader& b)
{
    return a.sampleRate == b.sampleRate && a.end - a.start == b.end - b.start && a.loopStart - a.start == b.loopStart - b.start
        && a.loopEnd - a.start == b.loopEnd - b.start;
}

enum Generator
{
    startOffset = 0,
    endOffset = 1,
    loopStartOffset = 2,
    loopEndOffset = 3,
    startCoarseOffset = 4,
    endCoarseOffset = 12,
    delay = 33,
    instrument = 41,
    keyRange = 43,
    velocityRange = 44,
    loopStartCoarseOffset = 45,
    initialAttenuation = 48,
    loopEndCoarseOffset = 50,
    coarseTune = 51,
    fineTune = 52,
    sampleID = 53,
    sampleModes = 54,
    scaleTuning = 56,
    overridingRootKey = 58,
    numGenerators
};

/** What the generators say of a zone: its own ones, then those for all zones, and else what is usual. */
class Settings
{
public:
    static Settings ofPreset()
    {
        Settings settings;
        settings.amounts[keyRange] = settings.amounts[velocityRange] = 127 << 8;
        return settings;
    }

    static Settings ofInstrument()
    {
        auto settings = ofPreset();
        settings.amounts[scaleTuning] = usualCentsPerKey;
        settings.amounts[overridingRootKey] = -1;
        settings.amounts[delay] = -12000; // none
        return settings;
    }

    void set (size_t generator, size_t amount)
    {
        if (generator < amounts.size())
            amounts[generator] = (juce::int16) amount;
    }

    int operator[] (Generator g) const    { return amounts[g]; }
    int getLowest (Generator range) const    { return amounts[range] & 0xff; }
    int getHighest (Generator range) const    { return amounts[range] >> 8 & 0xff; }

private:
    Settings() = default;

    std::array<juce::int16, numGenerators> amounts {};
};

/** What a preset says is added to what its instruments say, and a zone plays where both let it. */
struct Sum
{
    juce::int64 operator[] (Generator g) const    { return (juce::int64) zone[g] + preset[g]; }
    juce::int64 getFrames (Generator fine, Generator coarse) const    { return (*this)[fine] + framesPerCoarseStep * (*this)[coarse]; }
    int getLowest (Generator range) const    { return std::max (zone.getLowest (range), preset.getLowest (range)); }
    int getHighest (Generator range) const    { return std::min (zone.getHighest (range), preset.getHighest (range)); }

    const Settings &zone, &preset;
};

/** A sample where an instrument has it. */
struct Region
{
    Settings settings;
    size_t sample;
};

class Bank
{
public:
    static std::optional<Bank> read (juce::InputStream&);
    MultiSampleSet makeSet();

private:
    void addPreset (ZoneGroup&, size_t preset);
    void addInstrument (ZoneGroup&, size_t instrument, const Settings& preset);
    std::vector<Region> getRegions (size_t instrument);
    std::map<size_t, size_t> findPairs (const std::vector<Region>&) const;
    void addRegion (ZoneGroup&, const Region&, const Settings& preset, std::optional<size_t> leftSample);
    void addTuned (ZoneGroup&, Zone, int rootKey, juce::int64 cents, int centsPerKey);
    SampleHeader getSample (size_t index) const;

    /** False when the bank has asked for too much. */
    bool takeSteps (size_t number)    { return (numSteps += number) <= mostSteps; }

    Records presets, presetBags, presetGenerators, instruments, instrumentBags, instrumentGenerators, samples;
    juce::int64 firstWord = 0, numWords = 0;
    size_t numRegions = 0, numSteps = 0;
};

std::optional<Bank> Bank::read (juce::InputStream& stream)
{
    const auto file = readChunk (stream, 0, stream.getTotalLength());

    if (! file.has_value() || file->id != "sfbk")
        return {};

    const auto audio = findChunk (stream, *file, "sdta"), lists = findChunk (stream, *file, "pdta");
    const auto words = audio.has_value() ? findChunk (stream, *audio, "smpl") : std::nullopt;

    if (! words.has_value() || ! lists.has_value())
        return {};

    Bank bank;
    bank.firstWord = words->start;
    bank.numWords = (words->end - words->start) / 2;

    const std::map<juce::String, std::pair<Records*, size_t>> wanted {
        { "phdr", { &bank.presets, 38 } },     { "pbag", { &bank.presetBags, 4 } },     { "pgen", { &bank.presetGenerators, 4 } },
        { "inst", { &bank.instruments, 22 } }, { "ibag", { &bank.instrumentBags, 4 } }, { "igen", { &bank.instrumentGenerators, 4 } },
        { "shdr", { &bank.samples, 46 } }
    };

    visitChunks (stream, *lists, [&] (const Chunk& chunk)
    {
        if (const auto entry = wanted.find (chunk.id); entry != wanted.end())
            *entry->second.first = Records (stream, chunk, entry->second.second);
    });

    for (auto& entry : wanted)
        if (entry.second.first->getNum() == 0)
            return {};

    return bank;
}

SampleHeader Bank::getSample (size_t i) const
{
    return { samples.number (i, 20), samples.number (i, 24), samples.number (i, 28), samples.number (i, 32), (float) samples.number (i, 36),
             samples.byte (i, 40), (juce::int8) samples.byte (i, 41), samples.word (i, 42), (int) samples.word (i, 44) };
}

/** The records of a list that belong to entry i of the list before it. */
static std::pair<size_t, size_t> getRange (const Records& owners, size_t i, size_t offsetOfIndex, const Records& list)
{
    const auto first = owners.word (i, offsetOfIndex), end = owners.word (i + 1, offsetOfIndex);
    const auto most = list.getNum() - 1;
    return { std::min ({ first, end, most }), std::min (end, most) };
}

/** What older versions made of a name, which projects have stored: of each letter in another encoding only the lowest bits. */
static juce::String readFormerly (const juce::String& name)
{
    juce::String result;

    for (auto c : name)
    {
        if (juce::CharPointer_UTF8::isForeignByte (c))
            c &= (c & 0x40) == 0 ? 0x3f : (c & 0x20) == 0 ? 0x1f : 0x0f;

        if (c == 0)
            break;

        result += c;
    }

    return result;
}

/** Presets are chosen and stored by their names. The last of one name keeps it, and no other name changes. */
static void makeNamesUnique (std::vector<ZoneGroup>& presets, juce::String ZoneGroup::* kind)
{
    std::set<juce::String> used;
    std::map<juce::String, int> numbers;

    for (auto& preset : presets)
        used.insert (preset.*kind);

    for (auto preset = presets.rbegin(); preset != presets.rend(); ++preset)
    {
        auto& unique = (*preset).*kind;
        const auto name = unique;
        auto& number = numbers[name];

        while (number > 0 && ! used.insert (unique).second)
            unique = name + " " + juce::String (++number);

        number = std::max (number, 1);
    }
}

/** A note plays one zone: the loudest, or the first of equals. Where instruments lie over one another, the one with the loudest zone plays
    on all its keys.
*/
static bool isHeavier (const Zone& a, const Zone& b) { return a.weight > b.weight; }

MultiSampleSet Bank::makeSet()
{
    MultiSampleSet set;
    set.isBank = true;

    for (size_t i = 0; i + 1 < presets.getNum(); ++i)
    {
        const auto toName = [i] (const juce::String& text)
        {
            const auto name = juce::File::createLegalFileName (text).trim();
            return name.isNotEmpty() ? name : "Preset " + juce::String (i + 1);
        };

        ZoneGroup group { toName (corvane::toReadable (presets.name (i))), {}, (int) (128 * presets.word (i, 22) + presets.word (i, 20)) };
        group.formerName = toName (readFormerly (presets.name (i)));
        addPreset (group, i);
        std::stable_sort (group.zones.begin(), group.zones.end(), isHeavier);
        std::reverse (group.zones.begin(), group.zones.end());
        set.groups.push_back (std::move (group));
    }

    makeNamesUnique (set.groups, &ZoneGroup::name);
    makeNamesUnique (set.groups, &ZoneGroup::formerName);
    return set;
}

void Bank::addPreset (ZoneGroup& group, size_t preset)
{
    const auto [firstBag, endBag] = getRange (presets, preset, 24, presetBags);
    auto common = Settings::ofPreset();

    for (auto bag = firstBag; bag < endBag; ++bag)
    {
        const auto [first, end] = getRange (presetBags, bag, 0, presetGenerators);
        auto settings = common;
        auto hasInstrument = false;

        if (! takeSteps (end - first + 1))
            return;

        for (auto i = first; i < end; ++i)
        {
            const auto generator = presetGenerators.word (i, 0), amount = presetGenerators.word (i, 2);

            if (generator == instrument)
            {
                addInstrument (group, amount, settings);
                hasInstrument = true;
            }
            else
            {
                settings.set (generator, amount);
            }
        }

        if (bag == firstBag && ! hasInstrument)
            common = settings;
    }
}

void Bank::addInstrument (ZoneGroup& group, size_t index, const Settings& preset)
{
    const auto regions = getRegions (index);
    const auto pairs = findPairs (regions);
    const auto numBefore = (std::ptrdiff_t) group.zones.size();

    for (const auto& region : regions)
    {
        const auto pair = pairs.find (region.sample);
        const auto hasPartner = pair != pairs.end();

        // The right half of a stereo pair brings the left one along.
        if (! hasPartner || getSample (region.sample).type == SampleHeader::right)
            addRegion (group, region, preset, hasPartner ? std::optional<size_t> (pair->second) : std::nullopt);
    }

    const auto first = group.zones.begin() + numBefore;
    std::stable_sort (first, group.zones.end(), isHeavier);
    std::for_each (first, group.zones.end(), [&] (auto& zone) { zone.weight = first->weight; });
}

std::vector<Region> Bank::getRegions (size_t index)
{
    if (index + 1 >= instruments.getNum())
        return {};

    const auto [firstBag, endBag] = getRange (instruments, index, 20, instrumentBags);
    std::vector<Region> regions;
    auto common = Settings::ofInstrument();

    for (auto bag = firstBag; bag < endBag; ++bag)
    {
        const auto [first, end] = getRange (instrumentBags, bag, 0, instrumentGenerators);
        auto settings = common;
        auto hasSample = false;

        if (! takeSteps (end - first + 1))
            break;

        for (auto i = first; i < end; ++i)
        {
            const auto generator = instrumentGenerators.word (i, 0), amount = instrumentGenerators.word (i, 2);

            if (generator != sampleID)
            {
                settings.set (generator, amount);
                continue;
            }

            if (amount + 1 < samples.getNum() && takeSteps (stepsPerRegion))
                regions.push_back ({ settings, amount });

            hasSample = true;
        }

        if (bag == firstBag && ! hasSample)
            common = settings;
    }

    return regions;
}

/** Which samples of an instrument are the two sides of one recording, each with the other. Many banks have lost the links between
    them: then two of the same form that lie on the same keys and velocities belong together.
*/
std::map<size_t, size_t> Bank::findPairs (const std::vector<Region>& regions) const
{
    using Place = std::pair<int, int>;
    const auto getPlace = [] (const Settings& s) { return Place { s[keyRange], s[velocityRange] }; };

    std::set<size_t> leftSamples;
    std::map<Place, size_t> places;
    std::map<size_t, size_t> pairs;

    for (const auto& region : regions)
        if (getSample (region.sample).type == SampleHeader::left)
        {
            leftSamples.insert (region.sample);
            places[getPlace (region.settings)] = region.sample;
        }

    for (const auto& region : regions)
    {
        const auto sample = getSample (region.sample);

        if (sample.type != SampleHeader::right)
            continue;

        auto left = leftSamples.find (sample.partner);

        if (const auto neighbour = places.find (getPlace (region.settings)); left == leftSamples.end() && neighbour != places.end()
                                                                              && haveSameForm (sample, getSample (neighbour->second)))
            left = leftSamples.find (neighbour->second);

        if (left != leftSamples.end())
        {
            pairs[region.sample] = *left;
            pairs[*left] = region.sample;
        }
    }

    return pairs;
}

void Bank::addRegion (ZoneGroup& group, const Region& region, const Settings& preset, std::optional<size_t> leftSample)
{
    const auto& settings = region.settings;
    const auto sample = getSample (region.sample);

    if (numRegions >= mostRegions || (sample.type & (SampleHeader::packed | SampleHeader::inMachine)) != 0)
        return;

    const Sum sum { settings, preset };
    const auto start = juce::jlimit ((juce::int64) 0, numWords, sample.start + sum.getFrames (startOffset, startCoarseOffset));
    const auto end = juce::jlimit (start, numWords, sample.end + sum.getFrames (endOffset, endCoarseOffset));

    Zone zone;
    zone.lowKey = sum.getLowest (keyRange);
    zone.highKey = sum.getHighest (keyRange);
    zone.lowVelocity = sum.getLowest (velocityRange);
    zone.highVelocity = sum.getHighest (velocityRange);

    if (start == end || zone.lowKey > zone.highKey || zone.lowVelocity > zone.highVelocity)
        return;

    zone.source = Zone::Source::wordsInSet;
    zone.byteOffset = firstWord + 2 * start;
    zone.byteCount = 2 * (end - start);
    zone.sampleRate = sample.sampleRate;

    if (leftSample.has_value())
    {
        // Both begin as far into their recordings.
        const auto left = juce::jlimit ((juce::int64) 0, numWords, getSample (*leftSample).start + start - sample.start);
        zone.rightByteOffset = std::exchange (zone.byteOffset, firstWord + 2 * left);
    }

    const auto rootKey = settings[overridingRootKey] >= 0 ? settings[overridingRootKey] : sample.originalPitch <= 127 ? sample.originalPitch : 60;
    const auto tuning = 100 * sum[coarseTune] + sum[fineTune] + sample.correctionInCents;
    const auto loopStart = (double) (sample.loopStart + sum.getFrames (loopStartOffset, loopStartCoarseOffset) - start);
    const auto loopEnd = (double) (sample.loopEnd + sum.getFrames (loopEndOffset, loopEndCoarseOffset) - start);

    // A loop until the release goes on through the release, too: the envelope ends it.
    const auto isLooped = (settings[sampleModes] & 1) != 0 && loopEnd > loopStart;

    auto& playback = zone.playback.emplace();
    playback.gain = juce::Decibels::decibelsToGain (std::min (highestLevel, -decibelsPerAttenuation * (float) sum[initialAttenuation]));
    playback.loops.push_back ({ isLooped, 0, loopStart, loopEnd });

    // A sample that loops carries the tone, unless it plays a fifth above it or comes in seconds later.
    const auto carriesTone = isLooped && sum[coarseTune] % 12 == 0;
    zone.weight = sum[delay] > 0 ? 0.0f : carriesTone ? weightOfLoop * playback.gain : playback.gain;

    addTuned (group, std::move (zone), rootKey, tuning, (int) sum[scaleTuning]);
}

/** Where drums and noises follow the keys by less than semitones, or not at all, each key gets a zone with a tuning of its own. */
void Bank::addTuned (ZoneGroup& group, Zone zone, int rootKey, juce::int64 cents, int centsPerKey)
{
    const auto add = [&] (int lowKey, int highKey, juce::int64 tuning)
    {
        zone.playback->rootNote = (float) rootKey - (float) tuning / 100.0f;
        zone.lowKey = lowKey;
        zone.highKey = highKey;
        group.zones.push_back (zone);
        ++numRegions;
    };

    const auto missingCents = centsPerKey - usualCentsPerKey;

    if (missingCents == 0)
        return add (zone.lowKey, zone.highKey, cents);

    for (int key = zone.lowKey, last = std::min (zone.highKey, 127); key <= last; ++key)
        add (key, key, cents + missingCents * (key - rootKey));
}

} // namespace

std::optional<MultiSampleSet> SoundFontFormat::read (juce::InputStream& stream) const
{
    auto bank = Bank::read (stream);

    if (! bank.has_value())
        return {};

    auto set = bank->makeSet();

    if (std::all_of (set.groups.begin(), set.groups.end(), [] (auto& group) { return group.zones.empty(); }))
        return {};

    return set;
}

} // namespace fennik
