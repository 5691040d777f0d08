#include "MultiSampleManager.h"

#include "BankLayout.h"
#include "EXSMultiSampleSetFormat.h"
#include "SoundFontFormat.h"
#include "WaldorfMultiSampleFormat.h"

#include <cmath>

namespace fennik
{

static std::vector<std::unique_ptr<const MultiSampleFormat>> makeFormats()
{
    std::vector<std::unique_ptr<const MultiSampleFormat>> formats;
    formats.push_back (std::make_unique<EXSMultiSampleSetFormat>());
    formats.push_back (std::make_unique<SoundFontFormat>());
    formats.push_back (std::make_unique<WaldorfMultiSampleFormat>());
    return formats;
}

MultiSampleManager::MultiSampleManager() : formats (makeFormats()) {}

juce::String MultiSampleManager::getWildcardForAllFormats() const
{
    juce::StringArray patterns;

    for (auto& format : formats)
        for (auto& extension : format->getFileExtensions())
            patterns.add ("*" + extension);

    patterns.addTokens (samples.getPatternList(), ";", {});
    patterns.removeDuplicates (true);
    return patterns.joinIntoString (";");
}

std::unique_ptr<MultiSample> MultiSampleManager::loadMultiSample (const juce::File& file, LoadError& error, const Progress& progress)
{
    error = LoadError::notFound;

    if (! file.existsAsFile())
    {
        const auto set = file.getParentDirectory();
        return set.existsAsFile() ? loadSampleSet (set, file.getFileName(), error, progress) : nullptr;
    }

    if (auto single = loadSingleSample (file, error))
    {
        if (progress)
            progress (1.0f);

        return single;
    }

    return loadSampleSet (file, {}, error, progress);
}

std::unique_ptr<MultiSample> MultiSampleManager::loadSingleSample (const juce::File& file, LoadError& error)
{
    auto sample = samples.loadSample (file, error);

    if (sample == nullptr)
        return nullptr;

    auto result = std::make_unique<MultiSample>();
    result->samples.push_back (std::move (sample));
    result->keys.add (0, 127, 1, 127, 0);
    return result;
}

static std::optional<MultiSampleSet> readSet (const juce::File& file, const std::vector<std::unique_ptr<const MultiSampleFormat>>& formats)
{
    for (auto& format : formats)
        if (const auto stream = openSampleFile (file))
            if (auto set = format->read (*stream))
                return set;

    return {};
}

juce::StringArray MultiSampleManager::getPresetNames (const juce::File& file) const
{
    auto set = readSet (file, formats);
    juce::StringArray names;

    if (! set.has_value() || ! set->isBank)
        return names;

    std::stable_sort (set->groups.begin(), set->groups.end(), [] (auto& a, auto& b) { return a.presetNumber < b.presetNumber; });

    for (auto& group : set->groups)
        names.add (group.name);

    return names;
}

static std::vector<Zone> getZones (std::vector<ZoneGroup> groups, const juce::String& groupName)
{
    const auto isWanted = [&] (const ZoneGroup& group) { return group.name == groupName; };
    const auto takesAll = std::none_of (groups.begin(), groups.end(), isWanted);
    std::vector<Zone> zones;

    for (size_t i = 0; i < groups.size(); ++i)
        if (takesAll || isWanted (groups[i]))
            for (auto& zone : groups[i].zones)
            {
                zone.preset = i;
                zones.push_back (std::move (zone));
            }

    return zones;
}

/** Later zones take the place of earlier ones. */
static KeyMap layOutSet (const std::vector<Zone>& zones, const std::vector<bool>& isMissing)
{
    KeyMap keys;

    for (size_t i = 0; i < zones.size(); ++i)
        if (! isMissing[i])
            keys.add (zones[i].lowKey, zones[i].highKey, zones[i].lowVelocity, zones[i].highVelocity, (int) i);

    return keys;
}

std::unique_ptr<MultiSample> MultiSampleManager::loadSampleSet (const juce::File& file, const juce::String& groupName, LoadError& error,
                                                                const Progress& progress)
{
    auto set = readSet (file, formats);
    error = LoadError::notReadable;

    const auto stream = openSampleFile (file);

    if (! set.has_value() || stream == nullptr)
        return nullptr;

    const auto zones = getZones (std::move (set->groups), groupName);
    std::vector<bool> hasFailed (zones.size());

    auto result = std::make_unique<MultiSample>();
    result->name = file.getFileNameWithoutExtension();
    result->samples.resize (zones.size());

    // A large bank lays hundreds of programs over one another: only what can be heard is loaded. Where a zone turns out to
    // have no sample, what lay below it comes to light.
    for (auto isComplete = false; ! isComplete;)
    {
        isComplete = true;
        result->keys = set->isBank ? layOutBank (*stream, zones, hasFailed) : layOutSet (zones, hasFailed);

        const auto heard = result->keys.getThings();
        size_t numDone = 0;

        for (auto i : heard)
        {
            auto& sample = result->samples[(size_t) i];

            if (sample == nullptr && (sample = loadZone (file, zones[(size_t) i], error)) == nullptr)
            {
                hasFailed[(size_t) i] = true;
                isComplete = false;
            }

            if (progress && ! progress ((float) ++numDone / (float) heard.size()))
                return nullptr;
        }

        if (heard.empty())
            return nullptr;
    }

    error = LoadError::none;
    return result;
}

/** Sets name their samples by the folders of the machine on which they were made. Where these don't exist, the sample is
    looked for beside the set, with as much of its old path as fits.
*/
static juce::File findSampleFile (const juce::File& set, const Zone& zone)
{
    constexpr int mostFolders = 4;

    if (juce::File::isAbsolutePath (zone.path) && juce::File (zone.path).existsAsFile())
        return juce::File (zone.path);

    for (auto& path : { zone.relativePath, zone.path })
    {
        const auto parts = juce::StringArray::fromTokens (path.replaceCharacter ('\\', '/'), "/", {});

        for (int first = std::max (0, parts.size() - 1 - mostFolders); first < parts.size(); ++first)
            if (const auto file = set.getSiblingFile (parts.joinIntoString ("/", first)); parts[parts.size() - 1].isNotEmpty() && file.existsAsFile())
                return file;
    }

    return {};
}

Ostrake::Reference<Sample> MultiSampleManager::loadZone (const juce::File& set, const Zone& zone, LoadError& error)
{
    auto sample = zone.source == Zone::Source::file ? samples.loadSample (findSampleFile (set, zone), error) : samples.loadSampleFromSet (set, zone, error);

    if (sample == nullptr)
        return {};

    if (sample->rootNote == Sample::unknownNote)
        sample->rootNote = zone.fallbackRootNote;

    if (zone.hasFixedPitch)
        sample->rootNote = (float) zone.lowKey;

    if (zone.playback.has_value())
    {
        const auto& playback = *zone.playback;
        sample->rootNote = playback.rootNote;
        sample->gain = playback.gain;
        sample->loops = playback.loops;

        if (const auto end = std::min (playback.end, sample->end); playback.start >= 0 && playback.start < end)
        {
            sample->start = playback.start;
            sample->end = end;
        }

        for (auto& loop : sample->loops)
            if (loop.start < 0.0 || loop.start >= loop.end || loop.end > (double) sample->getLengthInSamples())
                loop = {};
    }

    return sample;
}

} // namespace fennik
