/*
 * Turns files, and places within sets, into samples. A request opens its stream, plain or
 * scrambled, and goes through the cache of findOrReadSampleData, so that audio is decoded only
 * when nobody holds it. Complete sound files take the way through readImage, bare 16-bit words
 * that through readWords. Errors are set pessimistically before the work and cleared once the
 * sample is made.
 */
#include "SampleManager.h"

#include "SampleContainer.h"
#include "VorbisAudio.h"
#include "platform/files/PlainFile.h"

namespace fennik
{

std::unique_ptr<juce::InputStream> openSampleFile (const juce::File& file)
{
    if (! corvane::isPlainFile (file))
        return nullptr;

    auto stream = file.hasFileExtension (SampleContainer::extension) ? SampleContainer::open (file) : std::make_unique<juce::FileInputStream> (file);

    if (stream->failedToOpen())
        return nullptr;

    // Takes over the file stream and deletes it with itself. Its buffer of 64 KB saves many small
    // reads from the file.
    return std::make_unique<juce::BufferedInputStream> (stream.release(), 1 << 16, true);
}

/** Reads 16-bit words as samples. What the stream lacks stays as it was; false when it doesn't reach the offset. */
static bool decodeWords (juce::InputStream& stream, juce::int64 byteOffset, float* samples, size_t numSamples)
{
    std::vector<juce::int16> words (numSamples);

    if (! stream.setPosition (byteOffset))
        return false;

    // The cast keeps the division signed; an odd last byte is dropped, so 7 bytes give 3 words.
    const auto numWords = stream.read (words.data(), words.size() * sizeof (juce::int16)) / (ssize_t) sizeof (juce::int16);

    // Dividing by 32768 maps -32768 to exactly -1, and 32767 to just below 1.
    for (ssize_t i = 0; i < numWords; ++i)
        samples[i] = (float) (juce::int16) juce::ByteOrder::swapIfBigEndian ((juce::uint16) words[(size_t) i]) / 32768.0f;

    return true;
}

namespace
{

/** The same file gets another key once it was changed. */
juce::String getCacheKey (const juce::File& file, std::initializer_list<juce::int64> places)
{
    // Path, size and time stand for the file's state; the places keep several samples within one
    // file apart.
    auto key = file.getFullPathName() + "|" + juce::String (file.getSize()) + "|" + juce::String (file.getLastModificationTime().toMilliseconds());

    for (auto place : places)
        key << "|" << place;

    return key;
}

// Bytes that the audio takes as floats, counting no more than two channels: 1000 frames of 3
// channels make 8000.
juce::int64 getMemory (int numChannels, juce::int64 numFrames)
{
    return numFrames * (juce::int64) sizeof (float) * std::min (numChannels, SampleData::mostChannels);
}

std::unique_ptr<SampleData> readPackedAudio (juce::InputStream& stream, const SoundFile& sound, const LoadLimits& limits, LoadError& error)
{
    const auto found = findVorbisStream (stream, sound);

    if (! found.has_value())
        return nullptr;

    // Packed audio can grow far beyond its size in the file, so its room depends on the packed
    // bytes as well as on the fixed limit for one sample.
    const auto room = std::min (LoadLimits::largestSample, limits.silence.getRoomFor (found->numBytes));

    if (getMemory (sound.numChannels, found->numFrames) > room)
    {
        error = LoadError::tooLarge;
        return nullptr;
    }

    // The room is handed on in frames: 8000 bytes are 1000 stereo frames.
    auto data = readVorbisAudio (stream, sound.byteOffset, *found, room / getMemory (sound.numChannels, 1), limits.goOn);

    if (data == nullptr)
        return nullptr;

    // What exceeds the usual growth of the packed bytes is noted with the data, so that readImage
    // can count it against the limits, also when the data comes from the cache.
    const auto usualSize = PackedSilence::usualGrowth * found->numBytes;
    data->bytesOfSilence = std::max ((juce::int64) 0, getMemory (data->getNumChannels(), data->getLengthInSamples()) - usualSize);
    return data;
}

std::unique_ptr<SampleData> readAudio (juce::InputStream& stream, const SoundFile& sound, const LoadLimits& limits, LoadError& error)
{
    if (sound.coding == SoundFile::Coding::vorbis)
        return readPackedAudio (stream, sound, limits, error);

    // Judged by the stated length, before any audio is read.
    if (getMemory (sound.numChannels, sound.getNumFrames()) > LoadLimits::largestSample)
    {
        error = LoadError::tooLarge;
        return nullptr;
    }

    return readPlainAudio (stream, sound, limits.goOn);
}

/** A whole WAV or AIFF file, alone or within another. */
Ostrake::Reference<Sample> readImage (const juce::File& file, juce::int64 byteOffset, juce::int64 byteCount, const LoadLimits& limits,
                                    LoadError& error)
{
    auto stream = openSampleFile (file);

    if (stream == nullptr)
    {
        error = LoadError::notFound;
        return {};
    }

    // Holds for each early return from here on, unless readAudio or the silence limit puts
    // tooLarge in its place.
    error = LoadError::notReadable;

    // A file within another needs its size; at offset 0 the whole file is meant and the count
    // isn't looked at.
    if (byteOffset > 0 && byteCount <= 0)
        return {};

    // Positions now count from the inner file's start, so the readers can treat it like a file of
    // its own. The new stream owns the old one.
    if (byteOffset > 0)
        stream = std::make_unique<juce::SubregionStream> (stream.release(), byteOffset, byteCount, true);

    const auto sound = readSoundFile (*stream);

    if (! sound.has_value())
        return {};

    // Only the audio is cached. The header is read each time, because rate, root note and loops go
    // into a new Sample below.
    auto data = findOrReadSampleData (getCacheKey (file, { byteOffset }), [&] { return readAudio (*stream, *sound, limits, error); });

    if (data == nullptr)
        return {};

    if (! limits.silence.add (data))
    {
        error = LoadError::tooLarge;
        return {};
    }

    Ostrake::Reference<Sample> sample (new Sample (file.getFullPathName(), data));
    sample->sampleRate = (float) sound->sampleRate;
    sample->rootNote = sound->rootNote;
    sample->loops = sound->loops;

    // A loop that is empty, reversed or longer than the audio is reset in place, so the others
    // keep their index.
    for (auto& loop : sample->loops)
        if (loop.start >= loop.end || loop.end > (double) sample->getLengthInSamples())
            loop = {};

    error = LoadError::none;
    return sample;
}

/** Words that the file lacks are silent. */
std::unique_ptr<SampleData> readWords (const juce::File& set, const WordRegions::Region& region, const LoadLimits& limits, LoadError& error)
{
    // Reading in pieces keeps the buffer of decodeWords at 64 KB and lets goOn stop a long load
    // between them.
    constexpr juce::int64 wordsAtOnce = 1 << 15;
    const auto stream = openSampleFile (set);
    // Stays set even when the words are read; loadSampleFromSet clears it once all channels are
    // there.
    error = LoadError::notReadable;

    if (stream == nullptr)
        return nullptr;

    // For a region from 100 to 300 in a file of 250 bytes, 75 words are read; the other 25 of its
    // 100 keep the zeros that SampleData starts with. A region that begins at or after the file's
    // end gives less than 1 and fails.
    const auto numWords = (std::min (region.end, stream->getTotalLength()) - region.start) / 2;

    if (getMemory (1, numWords) > LoadLimits::largestSample)
        error = LoadError::tooLarge;

    if (numWords < 1 || error == LoadError::tooLarge)
        return nullptr;

    auto data = std::make_unique<SampleData> (1, (region.end - region.start) / 2);

    for (juce::int64 word = 0; word < numWords; word += wordsAtOnce)
        if (! limits.goOn()
            || ! decodeWords (*stream, region.start + 2 * word, data->getWritePointer (0) + word, (size_t) std::min (wordsAtOnce, numWords - word)))
            return nullptr;

    return data;
}

} // namespace

juce::String SampleManager::getPatternList()
{
    return juce::String ("*.wav;*.bwf;*.aiff;*.aif;*.") + SampleContainer::extension;
}

Ostrake::Reference<Sample> SampleManager::loadSample (const juce::File& file, const LoadLimits& limits, LoadError& error)
{
    return readImage (file, 0, -1, limits, error);
}

Ostrake::Reference<Sample> SampleManager::loadSampleFromSet (const juce::File& set, const Zone& zone, const WordRegions& regions,
                                                             const LoadLimits& limits, LoadError& error)
{
    // Other zones point to a complete sound file, which brings its own header.
    if (zone.source != Zone::Source::wordsInSet)
        return readImage (set, zone.byteOffset, zone.byteCount, limits, error);

    std::vector<Sample::Channel> channels;

    // The left or only channel first, then the right one if the zone has it.
    for (auto offset : { std::optional (zone.byteOffset), zone.rightByteOffset })
    {
        if (! offset.has_value())
            continue;

        const auto& region = regions.find (*offset);
        // The key names the region, not the zone, so zones that lie in the same region share one
        // copy of its audio.
        auto data = findOrReadSampleData (getCacheKey (set, { region.start, region.end }), [&] { return readWords (set, region, limits, error); });

        if (data == nullptr)
            return {};

        // Where the zone begins within the region, in words: offset 1200 in a region from 1000
        // gives 100.
        channels.push_back ({ std::move (data), 0, (*offset - region.start) / 2 });
    }

    Ostrake::Reference<Sample> sample (new Sample (set.getFullPathName(), std::move (channels), zone.byteCount / 2));
    sample->sampleRate = zone.sampleRate;
    error = LoadError::none;
    return sample;
}

} // namespace fennik
