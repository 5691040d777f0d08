/*
 * Loads a file into samples laid out over keys and velocities. A file is first tried as a single
 * sample; if that fails for another reason than size, the formats are asked in turn whether they
 * can read it as a set. The zones of the wanted groups then go to a ZoneLoader, which works from
 * the last zone to the first and loads those that still find free notes. One PackedSilence passes
 * through all these steps, so the samples share its room, and the progress callback can stop the
 * work between and within samples.
 */
#include "MultiSampleManager.h"

#include "EXSMultiSampleSetFormat.h"
#include "SoundFontFormat.h"
#include "WaldorfMultiSampleFormat.h"
#include "platform/files/FileFinder.h"
#include "platform/files/PlainFile.h"
#include "platform/text/Readings.h"

#include <algorithm>
#include <bitset>

namespace fennik
{

// readSet() asks the formats in this order, and the first that accepts a file wins.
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

    patterns.addTokens (SampleManager::getPatternList(), ";", {});
    patterns.removeDuplicates (true);
    return patterns.joinIntoString (";");
}

static std::unique_ptr<MultiSample> loadSingleSample (const juce::File& file, LoadError& error, PackedSilence& silence,
                                                      const MultiSampleManager::Progress& progress)
{
    // An empty callback can't be called, so it counts as permission to go on.
    const LoadLimits limits { [&] { return ! progress || progress (0.0f); }, silence };
    auto sample = SampleManager::loadSample (file, limits, error);

    if (sample == nullptr)
        return nullptr;

    if (progress)
        progress (1.0f);

    auto result = std::make_unique<MultiSample>();
    result->samples.push_back (std::move (sample));
    // Thing 0 is the sample just added. It starts at velocity 1, so velocity 0 finds nothing.
    result->keys.add (0, 127, 1, 127, 0);
    return result;
}

std::unique_ptr<MultiSample> MultiSampleManager::loadMultiSample (const juce::File& file, LoadError& error, const Progress& progress)
{
    PackedSilence silence;
    return loadMultiSample (file, error, silence, progress);
}

std::unique_ptr<MultiSample> MultiSampleManager::loadMultiSample (const juce::File& file, LoadError& error, PackedSilence& silence,
                                                                  const Progress& progress)
{
    error = LoadError::notFound;

    // A path that is no file may still be a set's path with a group's name behind it. The parent
    // is then the file to read and the last part the name to look for.
    if (! file.existsAsFile())
    {
        const auto set = file.getParentDirectory();
        return set.existsAsFile() ? loadSampleSet (set, file.getFileName(), error, silence, progress) : nullptr;
    }

    auto single = loadSingleSample (file, error, silence, progress);
    // Audio that is too large ends the attempt here. Other failures may just mean that the file is
    // a set, so loadSampleSet() has its turn and puts its own error in place of this one.
    return single != nullptr || error == LoadError::tooLarge ? std::move (single) : loadSampleSet (file, {}, error, silence, progress);
}

static std::optional<MultiSampleSet> readSet (const juce::File& file, const std::vector<std::unique_ptr<const MultiSampleFormat>>& formats)
{
    // Each format gets a newly opened stream, so it doesn't matter how far the one before has
    // read.
    for (auto& format : formats)
        if (const auto stream = openSampleFile (file))
            if (auto set = format->read (*stream))
                return set;

    return {};
}

juce::StringArray MultiSampleManager::getPresetNames (const juce::File& file, juce::String ZoneGroup::* kind) const
{
    auto set = readSet (file, formats);
    juce::StringArray names;

    if (! set.has_value() || ! set->isBank)
        return names;

    // Presets that share a number keep the order of the file.
    std::stable_sort (set->groups.begin(), set->groups.end(), [] (auto& a, auto& b) { return a.presetNumber < b.presetNumber; });

    for (auto& group : set->groups)
        names.add (group.*kind);

    return names;
}

static std::vector<Zone> getZones (std::vector<ZoneGroup> groups, const juce::String& groupName)
{
    const auto isNamed = [&] (const ZoneGroup& group) { return group.name == groupName; };
    const auto isKnown = std::any_of (groups.begin(), groups.end(), isNamed);
    // Former names count only when no group bears the name today, so a renamed preset can't be
    // mixed up with a current one.
    const auto isWanted = [&] (const ZoneGroup& group) { return isKnown ? isNamed (group) : group.formerName == groupName; };
    // A name that fits no group, current or former, selects the whole set rather than nothing.
    const auto takesAll = std::none_of (groups.begin(), groups.end(), isWanted);
    std::vector<Zone> zones;

    // The groups' order is kept, because later zones lie on top.
    for (auto& group : groups)
        if (takesAll || isWanted (group))
            std::move (group.zones.begin(), group.zones.end(), std::back_inserter (zones));

    return zones;
}

/** Sets name their samples by the folders of the machine on which they were made. Where these don't exist, the sample is
    looked for beside the set, with as much of its old path as fits.
*/
static juce::File findSampleFile (const juce::File& set, const Zone& zone, corvane::FileFinder& finder)
{
    constexpr int mostFolders = 4;

    if (juce::File::isAbsolutePath (zone.path) && corvane::isPossiblePath (zone.path))
        if (const auto file = finder.find (juce::File (zone.path)); file.existsAsFile())
            return file;

    for (auto& path : { zone.relativePath, zone.path })
    {
        if (! corvane::isPossiblePath (path))
            continue;

        const auto parts = juce::StringArray::fromTokens (path.replaceCharacter ('\\', '/'), "/", {});

        // Goes from the longest ending to the bare file name, so the closest match wins.
        // C:/Audio/Keys/Piano/Soft/C3.wav has six parts and starts at 1:
        // Audio/Keys/Piano/Soft/C3.wav is tried first, then Keys/Piano/Soft/C3.wav, and C3.wav
        // last. A path that ends in a slash names no file and finds none.
        for (int first = std::max (0, parts.size() - 1 - mostFolders); first < parts.size(); ++first)
            if (const auto file = finder.find (set.getSiblingFile (parts.joinIntoString ("/", first))); parts[parts.size() - 1].isNotEmpty() && file.existsAsFile())
                return file;
    }

    return {};
}

namespace
{

/** Lays the zones of a set over keys and velocities, and loads the samples of those that are heard. */
class ZoneLoader
{
public:
    // The limits ask the progress callback with the current share. A refusal is remembered in
    // wasGivenUp, so the callback isn't asked again and later checks fail as well.
    ZoneLoader (const juce::File& setFile, std::vector<Zone> zonesToLoad, bool isABank, PackedSilence& silence, const MultiSampleManager::Progress& p)
        : set (setFile), isBank (isABank), zones (std::move (zonesToLoad)), samples (zones.size()), progress (p),
          limits { [this] { return ! (wasGivenUp = wasGivenUp || (progress && ! progress (share))); }, silence }
    {
        freeNotes.fill (getRange (0, 127));
    }

    /** Null when nothing can be heard, or when the loading was given up. */
    std::unique_ptr<MultiSample> load (LoadError& error)
    {
        auto result = std::make_unique<MultiSample>();
        result->keys = layOut (error);
        const auto heard = result->keys.getThings();

        // When the loading is given up, layOut() may leave zones in the map that it hasn't loaded.
        // The remembered refusal makes this check throw such a map away.
        if (heard.empty() || ! limits.goOn())
            return nullptr;

        // Single zones may have failed and left their error behind, but a set of which something
        // is heard counts as loaded.
        error = LoadError::none;
        // The key map knows samples by the index of their zone, so the list keeps that length,
        // with null for those that aren't heard.
        result->samples.resize (zones.size());

        for (auto i : heard)
            result->samples[(size_t) i] = std::move (samples[(size_t) i]);

        result->numMissing = (int) missingFiles.size();
        return result;
    }

private:
    using Velocities = std::bitset<128>;

    // Shifting by 128 leaves no bits, so a high end of 127 cuts nothing off. For 64 to 100, the
    // bits from 64 up lose those from 101 up. Crossed ends give an empty range.
    static Velocities getRange (int low, int high)
    {
        const auto from = [] (int lowest) { return Velocities().set() << (size_t) lowest; };
        return from (low) & ~from (high + 1);
    }

    /** Later zones lie on top. A large bank lays hundreds of programs over one another, so the last zone comes first, and others are
        loaded only where those above them leave notes free. Those without a sample do.
    */
    KeyMap layOut (LoadError& error)
    {
        WordRegions regions;
        // Stays false for zones that were hidden and so not loaded. In a set that is no bank they
        // still enter the map, where the later zones that hid them are added afterwards and cover
        // them.
        std::vector<bool> isMissing (zones.size());
        KeyMap keys;

        for (auto& zone : zones)
            regions.add (zone);

        regions.join();

        for (auto i = zones.size(); i-- > 0 && limits.goOn();)
        {
            if (hasFreeNotes (zones[i]))
            {
                samples[i] = loadZone (zones[i], regions, error);
                isMissing[i] = samples[i] == nullptr;

                if (! isMissing[i])
                    takeFreeNotes (i, keys);
            }

            // With four zones, the share is 0.25 after the last zone and 1 after the first.
            share = 1.0f - (float) i / (float) zones.size();
        }

        // A bank's zones have taken their notes by now. Those of other sets play on above their velocities, up to the next one.
        if (! isBank)
            for (size_t i = 0; i < zones.size(); ++i)
                if (! isMissing[i])
                    keys.add (zones[i].lowKey, zones[i].highKey, zones[i].lowVelocity, zones[i].highVelocity, (int) i);

        return keys;
    }

    // Outside a bank, a zone goes on above its highest velocity until another starts. One from 1
    // to 60 whose own range is taken is therefore still needed while something from 61 to 127 is
    // free.
    bool hasFreeNotes (const Zone& zone) const
    {
        const auto velocities = getRange (zone.lowVelocity, isBank ? zone.highVelocity : 127);

        for (int key = std::max (0, zone.lowKey); key <= std::min (zone.highKey, 127); ++key)
            if ((freeNotes[(size_t) key] & velocities).any())
                return true;

        return false;
    }

    void takeFreeNotes (size_t index, KeyMap& keys)
    {
        const auto& zone = zones[index];

        for (int key = std::max (0, zone.lowKey); key <= std::min (zone.highKey, 127); ++key)
        {
            auto& free = freeNotes[(size_t) key];
            const auto taken = free & getRange (zone.lowVelocity, zone.highVelocity);
            free &= ~taken;

            // The map lets a thing play on until the next one starts, so each run of taken
            // velocities needs an entry just at its beginning. If a zone of 0 to 127 lies beneath
            // one of 64 to 100, it takes 0 to 63 and 101 to 127 and gets entries at 0 and 101.
            if (isBank)
                for (int velocity = 0; velocity < 128; ++velocity)
                    if (taken[(size_t) velocity] && (velocity == 0 || ! taken[(size_t) velocity - 1]))
                        keys.add (key, key, velocity, velocity, (int) index);
        }
    }

    Ostrake::Reference<Sample> loadZone (const Zone& zone, const WordRegions& regions, LoadError& error)
    {
        auto sample = zone.source == Zone::Source::file ? loadFile (zone, error) : SampleManager::loadSampleFromSet (set, zone, regions, limits, error);

        if (sample != nullptr)
            applySettings (zone, *sample);

        return sample;
    }

    Ostrake::Reference<Sample> loadFile (const Zone& zone, LoadError& error)
    {
        const auto file = findSampleFile (set, zone, finder);

        // The set holds each pair of paths once, so a file that several zones name counts as one
        // missing file.
        if (file == juce::File())
            missingFiles.insert (zone.relativePath + "|" + zone.path);

        return SampleManager::loadSample (file, limits, error);
    }

    // Later steps overrule earlier ones: the fallback fills in an unknown root note, a fixed pitch
    // replaces it with the zone's key, and playback data replaces both.
    static void applySettings (const Zone& zone, Sample& sample)
    {
        if (sample.rootNote == Sample::unknownNote)
            sample.rootNote = zone.fallbackRootNote;

        if (zone.hasFixedPitch)
            sample.rootNote = (float) zone.lowKey;

        if (! zone.playback.has_value())
            return;

        const auto& playback = *zone.playback;
        sample.rootNote = playback.rootNote;
        sample.gain = std::min (playback.gain, highestGain);
        sample.loops = playback.loops;

        // The end is cut to the sample's own: 1000 to 50000 in a sample of 48000 frames plays 1000
        // to 48000. If nothing is left between start and end, the whole sample stays.
        if (const auto end = std::min (playback.end, sample.end); playback.start >= 0 && playback.start < end)
        {
            sample.start = playback.start;
            sample.end = end;
        }

        // Loops are measured against the sample's full length, not the part chosen above. An
        // impossible one becomes an inactive loop in its place, so the others keep their
        // positions.
        for (auto& loop : sample.loops)
            if (loop.start < 0.0 || loop.start >= loop.end || loop.end > (double) sample.getLengthInSamples())
                loop = {};
    }

    static constexpr float highestGain = 4.0f; ///< 12 dB; a damaged set may ask for more than a hundred

    corvane::FileFinder finder;
    const juce::File set;
    const bool isBank;
    // Must stand before the samples, whose number is taken from it during construction.
    const std::vector<Zone> zones;
    std::vector<Ostrake::Reference<Sample>> samples;
    std::array<Velocities, 128> freeNotes; ///< on each key
    std::set<juce::String> missingFiles;
    const MultiSampleManager::Progress& progress;
    float share = 0.0f;
    bool wasGivenUp = false;
    // Its callback holds a pointer to this loader, so the loader must stay where it was built.
    const LoadLimits limits;
};

} // namespace

std::unique_ptr<MultiSample> MultiSampleManager::loadSampleSet (const juce::File& file, const juce::String& groupName, LoadError& error,
                                                                PackedSilence& silence, const Progress& progress) const
{
    auto set = readSet (file, formats);
    // Stands for an unreadable file, and also for a set without zones, where no sample gets to
    // report an error.
    error = LoadError::notReadable;

    if (! set.has_value())
        return nullptr;

    // Only the groups are moved out, so isBank can still be read.
    auto result = ZoneLoader (file, getZones (std::move (set->groups), groupName), set->isBank, silence, progress).load (error);

    if (result != nullptr)
        result->name = corvane::toReadable (file.getFileNameWithoutExtension());

    return result;
}

} // namespace fennik
